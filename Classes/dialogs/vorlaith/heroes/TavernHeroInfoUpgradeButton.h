#pragma once

#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "game_logic/heroes/HeroInfoHelper.h"

class TavernDialog;

/// On a hero's page: the stones that he or one of his skills has and needs, what else is in the way, and the button
/// that hires, raises or teaches.
class TavernHeroInfoUpgradeButton final : public CCBNode
{
public:
    static TavernHeroInfoUpgradeButton* create() { return tavern::Create<TavernHeroInfoUpgradeButton>(); }

    TavernHeroInfoUpgradeButton();
    ~TavernHeroInfoUpgradeButton() override;

    // `ofEvent`: the hero belongs to the festival, and rises with its building.

    void SetHero(int heroId, bool ofEvent) { Serve(tavern::Stone::ForHero, heroId, ofEvent); }
    void SetSkill(int heroId, bool ofEvent, bool first)
    {
        Serve(first ? tavern::Stone::ForFirstSkill : tavern::Stone::ForSecondSkill, heroId, ofEvent);
    }
    /// Shows only why there is nothing to do, until SetHero or SetSkill is called again.
    void Rest(const std::string& reason);
    /// The window that the page was opened from, or null.
    void SetParentTavernDialog(TavernDialog* tavern);

private:
    enum Look // of the layout
    {
        CollectingBelow, // a condition that isn't met
        Collecting,
        Possible,
        Blocked,
        CompleteBelow,
        EventBuilding
    };

    /// What the next level asks for.
    struct Step
    {
        int level = 0;
        int maxLevel = 0;
        int skillId = 0;
        int heroLevel = 0; // that a skill needs
        CostPair reached;
        CostPair next;

        int64_t GetReached() const { return std::max<int64_t>(reached.amount, 0); }
        int64_t GetSpan() const { return next.amount - GetReached(); }
    };

    CCB_BUTTON(OnPlus);
    CCB_BUTTON(OnUpgrade);

    void Serve(tavern::Stone::Kind kind, int heroId, bool ofEvent);
    bool IsHeros() const { return m_kind == tavern::Stone::ForHero; }
    Step GetStep() const;

    void Update();
    void UpdateHero(const Step& step);
    void UpdateEventHero(const Step& step, const std::string& caption);
    void UpdateSkill(const Step& step);
    void SetLook(Look look) { m_stateNodeParent->SetState(look); }
    void Block(const std::string& reason);

    /// Counts up what has come since the player looked last.
    void UpdateStones(const Step& step, bool allowed);
    void OnResourceChanged();
    float CountUp(int64_t gained, int64_t from, int64_t total);
    void ShowStones(int64_t have, int64_t need);
    void Celebrate();

    void Act();
    void Unlock();

    CCB_MEMBER(engine::Label, m_labelRedRequirements);
    CCB_MEMBER(engine::Label, m_labelResourceAmount);
    CCB_MEMBER(engine::Label, m_labelRedRequirementsBig);
    CCB_MEMBER(engine::Label, m_labelUpgrade);
    CCB_MEMBER(engine::Label, m_labelUpgradeDisabled);
    CCB_MEMBER(engine::Label, m_labelProgressHint);
    CCB_MEMBER(engine::ControlButton, m_button_OnPlus);
    CCB_MEMBER(engine::ControlButton, m_button_OnUpgrade);
    CCB_MEMBER(RSX::StateNode, m_stateNodeParent);
    CCB_MEMBER(RSX::StateNode, m_stateNodeProgress);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResourceIcon);
    CCB_MEMBER(RSX::StateNode, m_stateNodeProgressAnim);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_sprite9Progress);

    int m_heroId = 0;
    tavern::Stone::Kind m_kind = tavern::Stone::ForHero;
    bool m_isOfEvent = false;
    bool m_isUpdateDue = false; // it came while the button rested
    engine::RefPtr<TavernDialog> m_tavern;
    HeroInfoHelper m_heroes;
    ScopedConnection m_buildingConnection;
    ScopedConnection m_heroConnection;
    ScopedConnection m_resourceConnection;
    ScopedConnection m_flourishConnection;
};
