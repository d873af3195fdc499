#pragma once

#include "battle_pass/windows/BattlePassProgress.h"
#include "common/RSX/RSXStateNode.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

namespace Lib
{
enum class BoostScope : int32_t;
}

/// What the bank holds until the season ends, and the bonuses that the rewards have brought.
class BattlePassBankContent final : public CCBNode
{
public:
    /// Null without its model.
    static BattlePassBankContent* Create(float width);

    /// The bonus whose icon is touched; null beside the icons.
    const BattlePassProgressBoost* GetProgressBarFromTouch(const engine::Touch* touch) const;

private:
    /// How many of the levels are reached.
    struct Progress
    {
        int reached = 0;
        int count = 0;

        bool IsComplete() const { return reached >= count; }
    };

    struct Bonus
    {
        float multiplier;
        std::vector<float> levels; // the multipliers they give
        Progress progress;
    };

    void OnLoaded() override;
    void AddFlag(engine::Node& holder) const;
    void OnBankUpdated();
    void OnBonusUpdated();
    void UpdateHint();
    /// Shows how many levels are reached, between a lock and a check mark. All three are centred on `centre`.
    void SetLevelLabel(engine::Label& label, engine::Node& lock, engine::Node& check, float centre,
                       const Progress& progress, const char* key, const char* topKey) const;
    void ShowPopup(const engine::Node& section, const std::string& title, const std::string& text);
    static Bonus GetBonus(Lib::BoostScope scope);

    CCB_BUTTON(OnBankInfo);
    CCB_BUTTON(OnBonusInfo);
    CCB_MEMBER(engine::Node, m_nodeMid);
    CCB_MEMBER(engine::Node, m_nodeForBg);
    CCB_MEMBER(engine::Node, m_nodeHint);
    CCB_MEMBER(label::BLLabel, m_labelHint);
    CCB_MEMBER(engine::Node, m_nodePopup);
    CCB_MEMBER(label::BLLabel, m_labelPopupTitle);
    CCB_MEMBER(label::BLLabel, m_labelPopupDesc);
    CCB_MEMBER(engine::NineSlice, m_spritePopupBg);
    CCB_MEMBER(engine::Label, m_labelBankTitle);
    CCB_MEMBER(engine::Sprite, m_spriteBankLock);
    CCB_MEMBER(engine::Label, m_labelBankLevel);
    CCB_MEMBER(engine::Sprite, m_spriteBankV);
    CCB_MEMBER(engine::Label, m_labelBankDesc);
    CCB_MEMBER(engine::Node, m_nodeForBankFlag);
    CCB_MEMBER(BattlePassProgressBank, m_progressGold);
    CCB_MEMBER(BattlePassProgressBank, m_progressFood);
    CCB_MEMBER(BattlePassProgressBank, m_progressSand);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBankBg);
    CCB_MEMBER(engine::Label, m_labelBonusTitle);
    CCB_MEMBER(engine::Sprite, m_spriteBonusLock);
    CCB_MEMBER(engine::Label, m_labelBonusLevel);
    CCB_MEMBER(engine::Sprite, m_spriteBoostV);
    CCB_MEMBER(engine::Label, m_labelBonusDesc);
    CCB_MEMBER(engine::Node, m_nodeForBonusFlag);
    CCB_MEMBER(BattlePassProgressBoost, m_progressBuild);
    CCB_MEMBER(BattlePassProgressBoost, m_progressResearch);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBonusBg);

    const battle_pass::Pictures m_pictures;
    Progress m_bankProgress;
    Progress m_bonusProgress; // of both kinds together
    NodeTouches m_touches;
    ConnectionContainer m_connections;
};
