#pragma once

#include "Crusade/CrusadeGuiInterface.h"
#include "Crusade/CrusadeState.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/menus/IGuiMenu.h"

class ChatDialog;
class GuiOrientationAdapter;
class RSXCrusadePreBattleGuiLayer;

/// The GUI of an island before its battle: the panel with the army, and the menu of a building that is touched. It
/// tells when the crusade ends, and advises the player in his first battles.
class CrusadePreBattleGuiLayer final : public GuiLayerBase, public IMenuPresenter, private CrusadeGuiInterface
{
public:
    /// Null when there is no layout for it.
    static CrusadePreBattleGuiLayer* Create(const std::shared_ptr<GameCore::Map>& map, int islandId);
    CrusadePreBattleGuiLayer();
    ~CrusadePreBattleGuiLayer() override;

    CrusadeGuiInterface* GetCrusadeGui() override { return this; }
    /// Null takes it away.
    void ShowPopupMenu(const GameBuilding* building) override;
    void ShowMenu(IGuiMenu& menu) override { menu.AttachTo(*m_nodeHolderMenu); }

private:
    void OnLoaded() override {}
    void OnAdded() override;
    void OnRemoved() override { m_popupConnection = {}; }
    bool GoBack() override;
    void OnPromoEventNotify(const std::string& promoType);
    void PrepareOrientationAdapter();

    // CrusadePreBattleGuiLayerTutor.cpp
    void ShowAdviserOnStart();
    void OnTutor(CrusadeTutorAction action);

    CCB_MEMBER(engine::Node, m_nodeHolderMenu);

    std::shared_ptr<GameCore::Map> m_map;
    RSXCrusadePreBattleGuiLayer* m_panel = nullptr; // a child
    ChatDialog* m_chat = nullptr;                   // one too, if there is a layout for it
    std::unique_ptr<IGuiMenu> m_menu;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;
    ScopedConnection m_popupConnection;
    int64_t m_runStart = 0; // of the crusade that it was made for
    ScopedConnection m_promoConnection;
    ScopedConnection m_tutorConnection;
};
