#pragma once

#include "dialogs/vorlaith/heroes/TavernHeroActiveBoosts.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfoUpgradeButton.h"
#include "dialogs/vorlaith/heroes/TavernHeroLines.h"
#include "dialogs/vorlaith/heroes/TavernHeroSkillItem.h"

#include <array>

/// A hero's page: who he is, what he can, and what the player can do for him now.
class TavernHeroInfo final : public CCBDialog
{
public:
    /// Opens a hero's page, unless one is open already. `tavern`: the window that the player comes from, or null.
    static void Show(int heroId, bool closeCurrent, TavernDialog* tavern);

    struct Skill
    {
        int id = 0; // 0: none
        int level = 0;
    };

    /// Shows any hero at any level, to look at only. Null when a page is open already.
    static TavernHeroInfo* ShowStaticHero(int heroId, int level, const Skill& first, const Skill& second);

    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;

private:
    enum Card
    {
        Ready,
        Healing,
        NotHired,
        Back = 4
    };

    void OnLoaded() override;
    void OnStarted() override;
    void OnCloseInternal() override;
    CCB_BUTTON(OnInfo);
    CCB_BUTTON(OnFlip);
    CCB_BUTTON(OnHeal);
    CCB_BUTTON(OnSaleHire);

    void Report(const char* action, int skillId = 0) const;
    void SetHero(int heroId);
    void SetStaticHero(int heroId, int level, const Skill& first, const Skill& second);
    void ShowHero();
    void ShowFigures(int level, bool withGains, bool animated);
    void Update(bool animated);
    void ShowRise();
    void TurnToFront();
    bool CanUpgradeHero() const;
    void UpdateHealing();

    // The festival's hero
    void FollowEvent();
    void UpdateStay();

    // Boosts
    void AwaitBoosts();
    void SetBoosts(const BoostManager::BoostList& boosts);
    void OpenBoosts(bool open);

    // Skills, in TavernHeroInfoSkills.cpp
    const HeroInfoHelper::HeroSkillInfo& GetSkill(bool first) const;
    bool IsFirstShown() const { return m_stateNodeHeroSkills->GetState() == 0; }
    void ChangeSkill(bool first);
    void ShowSkill(bool first);
    bool HasGains(const HeroInfoHelper::HeroSkillInfo& skill) const;
    void ShowSkillLines(int skillId, int level, bool withGains);
    void UpdateSkillLines();
    /// A text's parts, worked out for a level.
    std::vector<std::string> ReadFigures(const char* key, int skillId, int level) const;

    CCB_MEMBER(engine::Sprite, m_spriteBg);
    CCB_MEMBER(engine::ControlButton, m_button_OnInfo);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::ControlButton, m_button_OnFlip);
    CCB_MEMBER(engine::ControlButton, m_button_OnHeal);
    CCB_MEMBER(engine::ControlButton, m_button_OnSaleHire);
    CCB_MEMBER(TavernHeroInfoUpgradeButton, m_heroUpgradeButton);
    CCB_MEMBER(TavernHeroInfoUpgradeButton, m_skillUpgradeButton);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelHeroLevel);
    CCB_MEMBER(engine::Label, m_labelBoosts);
    CCB_MEMBER(engine::Node, m_nodeHeroPicture);
    CCB_MEMBER(RSX::StateNode, m_stateNodeHeroCard);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFrame);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFullFrame);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBoosts);
    CCB_MEMBER(RSX::MultiStateNode, m_stateSkillInfo);
    CCB_MEMBER(RSX::StateNode, m_stateNodeCardLvlUpAnim);
    CCB_MEMBER(engine::NineSlice, m_spriteBoostsBg);
    CCB_MEMBER(engine::Node, m_nodeCloseBoostsPannelArrow);
    CCB_MEMBER(TavernHeroParameterLine, m_layoutHealth);
    CCB_MEMBER(TavernHeroParameterLine, m_layoutAttack);
    CCB_MEMBER(engine::Label, m_labelHeroNotReady);
    CCB_MEMBER(engine::Label, m_labelWillBeReadyIn);
    CCB_MEMBER(engine::Label, m_labelHealTimer);
    CCB_MEMBER(engine::Label, m_labelCompleteHealCost);
    CCB_MEMBER(engine::Label, m_labelCompleteHeal);
    CCB_MEMBER(LinearLayoutNode, m_layoutHealButtonText);
    CCB_MEMBER(engine::Label, m_labelSaleTitle);
    CCB_MEMBER(engine::Label, m_labelBuyHeroNow);
    CCB_MEMBER(engine::Label, m_labelSaleTimeLeftText);
    CCB_MEMBER(engine::Label, m_labelSaleTimeLeftValue);
    CCB_MEMBER(engine::Label, m_labelHire);
    CCB_MEMBER(engine::Label, m_labelHirePrice);
    CCB_MEMBER(LinearLayoutNode, m_layoutHeroSalePrice);
    CCB_MEMBER(label::BLLabel, m_labelHeroDescription);
    CCB_MEMBER(engine::Label, m_labelHeroTypeTitle);
    CCB_MEMBER(engine::Label, m_labelHeroTypeValue);
    CCB_MEMBER(LinearLayoutNode, m_layoutParamType);
    CCB_MEMBER(engine::Label, m_labelHeroTargetTitle);
    CCB_MEMBER(engine::Label, m_labelHeroTargetValue);
    CCB_MEMBER(LinearLayoutNode, m_layoutParamTarget);
    CCB_MEMBER(engine::Label, m_labelHeroRangeTitle);
    CCB_MEMBER(engine::Label, m_labelHeroRangeValue);
    CCB_MEMBER(LinearLayoutNode, m_layoutParamRange);
    CCB_MEMBER(engine::Label, m_labelHeroSpeedTitle);
    CCB_MEMBER(engine::Label, m_labelHeroSpeedValue);
    CCB_MEMBER(LinearLayoutNode, m_layoutParamSpeed);
    CCB_MEMBER(engine::Label, m_labelHeroHealTimeTitle);
    CCB_MEMBER(engine::Label, m_labelHeroHealTimeValue);
    CCB_MEMBER(LinearLayoutNode, m_layoutParamHealTime);
    CCB_MEMBER(TavernHeroActiveBoosts, m_activeHeroBoosts);
    CCB_MEMBER(engine::Label, m_labelHeroSkillTitle);
    CCB_MEMBER(engine::Label, m_labelHeroSkillNameLvl);
    CCB_MEMBER(label::BLLabel, m_labelHeroSkillDescription);
    CCB_MEMBER(engine::Label, m_labelHeroSkillStatTitle);
    CCB_MEMBER(engine::Node, m_nodeForSkillLines);
    CCB_MEMBER(RSX::StateNode, m_stateNodeHeroSkills);
    CCB_MEMBER(TavernHeroSkillItem, m_heroSkillItemLeft);
    CCB_MEMBER(TavernHeroSkillItem, m_heroSkillItemRight);
    CCB_MEMBER(LinearLayoutNode, m_layoutEventTimer);
    CCB_MEMBER(label::BLLabel, m_labelEventStayTillText);
    CCB_MEMBER(label::BLLabel, m_labelEventTimeLeftText);
    CCB_MEMBER(engine::Label, m_labelEventTimeLeftValue);
    CCB_MEMBER(engine::NineSlice, m_spriteTimerBg);

    int m_heroId = -1;
    bool m_isStatic = false;
    bool m_isOfEvent = false;
    bool m_hasBoosts = false;
    bool m_areBoostsOpen = false;
    int m_shownLevel = 0;                    // a rise above it is celebrated
    std::array<int, 2> m_shownSkillLevels{}; // likewise
    Card m_front = Ready;
    std::vector<TavernHeroSkillInfoLine*> m_skillLines;
    HeroInfoHelper m_heroes;
    ScopedConnection m_boostsConnection;
    ScopedConnection m_heroConnection;
    ScopedConnection m_skillConnection;
    ScopedConnection m_eventConnection;
};
