#pragma once

#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "dialogs/vorlaith/info/InfoBonusPanel.h"
#include "engine/ui/ScrollView.h"

/// One boost that acts on a hero.
class TavernHeroBoostInfo final : public InfoBonusPanelItem
{
public:
    static TavernHeroBoostInfo* CreatePanel(int heroId, const ActiveBoostInfo& boost);

private:
    void SetText(const std::string& text) override { m_labelBonus->setString(text); }
};

/// All boosts that act on a hero, in a strip where a touch explains them.
class TavernHeroActiveBoosts final : public CCBNode
{
public:
    static TavernHeroActiveBoosts* create() { return tavern::Create<TavernHeroActiveBoosts>(); }
    void SetBoosts(int heroId, const BoostManager::BoostList& boosts);

private:
    void OnLoaded() override;
    bool ShowHint(const engine::Touch* touch);

    CCB_MEMBER(engine::Label, m_labelActiveBoosts);
    CCB_MEMBER(engine::Sprite, m_spriteBoostScrollLeftArrow);
    CCB_MEMBER(engine::Sprite, m_spriteBoostScrollRightArrow);
    CCB_MEMBER(engine::ScrollView, m_scrollViewBoosts);
    CCB_MEMBER(LabelTooltip, m_labelTooltip);

    NodeTouches m_touches;
};
