#pragma once

#include "Crusade/CrusadeGuiInterface.h"
#include "Crusade/CrusadeState.h"
#include "common/RSX/RSXStateNode.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"

#include <memory>

class ChatDialog;
class CrusadeGuiProgress;
class CrusadeTextPopup;
class GuiOrientationAdapter;

/// What stands above the sea: the player and his stars, his alliance's place in the tournament, what he has for the
/// voyage, the daily quest, and the ways to the other screens.
class RSXCrusadeGuiLayer final : public CCBNode
{
public:
    /// Null without the layout.
    static RSXCrusadeGuiLayer* CreateGui();
    RSXCrusadeGuiLayer();

    // A finger on the stars or on a bar is told what they are, as long as it rests there.
    bool OnTouchStarted(engine::Touch* touch);
    void OnTouchEnded(const engine::Touch* touch);

    void TutorHideAll();
    void TutorAnimateShowHomeButton();
    /// Moves out of the screen's cut-outs.
    void PrepareOrientationAdapter(GuiOrientationAdapter& adapter);

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnHome);
    CCB_BUTTON(OnJournal);
    CCB_BUTTON(OnRank);
    CCB_BUTTON(OnQuest);

    void AddProgressBars();
    void UpdateStars();
    void UpdateClanInfo();
    void UpdateQuest();
    void ShowPopup(const std::string& text, const engine::Vec2& point, bool right);
    void HidePopup();

    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(label::BLLabel, m_labelClan);
    CCB_MEMBER(label::BLLabel, m_labelResourceStar);
    CCB_MEMBER(label::BLLabel, m_labelHome);
    CCB_MEMBER(engine::Node, m_nodeClanIcon);
    CCB_MEMBER(engine::Node, m_nodeProgress1);
    CCB_MEMBER(engine::Node, m_nodeProgress2);
    CCB_MEMBER(engine::Node, m_nodeMiddle);
    CCB_MEMBER(engine::Node, m_nodeForPopup);
    CCB_MEMBER(engine::Node, m_nodeMyRank);
    CCB_MEMBER(engine::Sprite, m_spriteResourceStar);
    CCB_MEMBER(RSX::StateNode, m_stateNodeRank);
    CCB_MEMBER(engine::ControlButton, m_button_OnJournal);
    CCB_MEMBER(engine::ControlButton, m_button_OnHome);
    CCB_MEMBER(engine::ControlButton, m_button_OnRank);
    CCB_MEMBER(label::BLLabel, m_labelMultiplier);
    CCB_MEMBER(engine::Sprite, m_spriteMultiplier);
    CCB_MEMBER(engine::ControlButton, m_button_OnQuest);
    CCB_MEMBER(label::BLLabel, m_labelQuestStars);
    CCB_MEMBER(RSX::StateNode, m_stateNodeShell);
    CCB_MEMBER(RSX::StateNode, m_stateNodeGlow);
    CCB_MEMBER(RSX::StateNode, m_stateNodeParticles);

    // Children; null without their layouts.
    CrusadeGuiProgress* m_progressTournament = nullptr;
    CrusadeGuiProgress* m_progressEnergy = nullptr;
    CrusadeTextPopup* m_popup = nullptr; // from its first use

    const engine::Touch* m_popupTouch = nullptr; // that keeps the popup open
    ConnectionContainer m_connections;
};

/// The GUI of the crusade's map. The tutorial shows it piece by piece.
class CrusadeGuiLayer final : public GuiLayerBase, public CrusadeGuiInterface
{
public:
    /// Null without its layout.
    static CrusadeGuiLayer* Create() { return engine::make<CrusadeGuiLayer>(); }
    CrusadeGuiLayer();
    ~CrusadeGuiLayer() override;
    bool init() override;

    CrusadeGuiInterface* GetCrusadeGui() override { return this; }

protected:
    void OnStarted() override;
    bool GoBack() override;

private:
    void ListenForPopups();
    void AwaitTutor();
    void OnTutor(CrusadeTutorAction action);
    void ShowTutorAdviser(CrusadeTutorAction action, const char* text);
    void OnAdviserButtonPressed(CrusadeTutorAction action);
    void LockTouches(float time);
    void UnlockTouches();
    void OnPromoEventNotify(const std::string& promoType);

    RSXCrusadeGuiLayer* m_hud = nullptr;     // a child, like the next
    ChatDialog* m_chat = nullptr;            // null without its layout
    engine::Node* m_tutorLockNode = nullptr; // takes all touches; null when no lock is up
    int m_tutorWaitCount = 0;                // for so many steps of the tutorial
    ScopedConnection m_tutorConnection;
    int64_t m_runStart = 0; // of the crusade that it was made for
    ScopedConnection m_promoConnection;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;
};
