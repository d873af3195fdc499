#include "dialogs/vorlaith/heroes/TavernHeroActiveBoosts.h"

#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "engine/input/Touch.h"
#include "utils/Localization.h"

#include <algorithm>

using engine::Size;
using engine::Vec2;

static const CCBClass<TavernHeroActiveBoosts> s_classTavernHeroActiveBoosts("ActiveBoostsScroll");
static const CCBClass<TavernHeroBoostInfo> s_classTavernHeroBoostInfo("HeroBonusItem");

TavernHeroBoostInfo* TavernHeroBoostInfo::CreatePanel(int heroId, const ActiveBoostInfo& boost)
{
    auto* panel = tavern::Create<TavernHeroBoostInfo>();
    if (panel)
        panel->SetInfo(boost, heroId, 1, false, 0);
    return panel;
}

void TavernHeroActiveBoosts::OnLoaded()
{
    m_labelActiveBoosts->setString(tr("T_ACTIVE_BOOSTS"));
    m_scrollViewBoosts->setDirection(engine::ScrollView::Direction::Horizontal);
    tavern::ListenForHints(m_touches, *this, m_labelTooltip.GetNode(),
                           [this](const engine::Touch* touch) { return ShowHint(touch); });
}

void TavernHeroActiveBoosts::SetBoosts(int heroId, const BoostManager::BoostList& boosts)
{
    const Size view = m_scrollViewBoosts->viewSize();
    m_scrollViewBoosts->removeAllChildren();
    float x = 0;
    for (const ActiveBoostInfo& boost : *boosts)
    {
        TavernHeroBoostInfo* panel = TavernHeroBoostInfo::CreatePanel(heroId, boost);
        if (!panel)
            continue;
        panel->setScale(1);
        panel->setPosition(x, view.height);
        m_scrollViewBoosts->addChild(panel);
        x += panel->contentSize().width;
    }
    m_scrollViewBoosts->setContentSize({x, view.height});
    const bool scrolls = x > view.width;
    m_scrollViewBoosts->setScrollingEnabled(scrolls);
    m_spriteBoostScrollLeftArrow->setVisible(scrolls);
    m_spriteBoostScrollRightArrow->setVisible(scrolls);
    m_scrollViewBoosts->setContentOffset({std::max((view.width - x) / 2, 0.f), m_scrollViewBoosts->contentOffset().y});
}

bool TavernHeroActiveBoosts::ShowHint(const engine::Touch* touch)
{
    const engine::Node* strip = m_scrollViewBoosts->container();
    const Vec2 point = strip->toNode(touch->location());
    const Vec2 offset = m_scrollViewBoosts->contentOffset();
    const Size view = m_scrollViewBoosts->viewSize();
    if (!isVisibleOnStage() || !engine::Rect(-offset.x, -offset.y, view.width, view.height).contains(point))
        return false;
    for (const auto& child : strip->children())
    {
        const auto* panel = dynamic_cast<TavernHeroBoostInfo*>(child.get());
        if (!panel || !panel->boundingBox().contains(point))
            continue;
        m_labelTooltip->SetString(utils::string::replace(TextFor("T_BOOST_HINT_", panel->GetBoostInfo().id), "%param%",
                                                         panel->GetValuePercent()));
        m_labelTooltip->setPositionX(toNode(panel->toWorld(Vec2(panel->contentSize()) / 2)).x);
        return true;
    }
    return false;
}
