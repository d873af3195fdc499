/*
 * Shows a skill's icon and level, and an arrow when it can rise. It either follows a hero's skill,
 * refreshing itself when that hero changes, or shows a fixed skill at a fixed level. m_id holds a
 * hero's id in the first case and a skill's in the second, so GetInfo and Update fit only the
 * first.
 */
#include "dialogs/vorlaith/heroes/TavernHeroSkillItem.h"

#include "common/utils/scene/ShaderUtils.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

static const CCBClass<TavernHeroSkillItem> s_classTavernHeroSkillItem("HeroSkillItem");

const HeroInfoHelper::HeroSkillInfo& TavernHeroSkillItem::GetInfo() const
{
    const HeroInfoHelper::HeroInfo& hero = m_heroes.GetHeroInfo(m_id);
    return m_isFirst ? hero.firstSkill : hero.secondSkill;
}

void TavernHeroSkillItem::SetSkill(int heroId, bool first)
{
    m_id = heroId;
    m_isFirst = first;
    tavern::ShowSkill(m_nodeForSkillIcon.GetNode(), GetInfo().skillId);
    // Not animated, as m_level may still belong to another skill.
    Update(false);
    m_heroConnection = m_heroes.GetHeroInfoChangedConnection().Connect([this](int changed) {
        if (changed == m_id)
            Update(true);
    });
}

void TavernHeroSkillItem::SetStaticSkill(int skillId, int level)
{
    // Otherwise a change of the hero whose id happens to equal this skill's would still run Update
    // here.
    m_heroConnection.Disconnect();
    m_id = skillId;
    tavern::ShowSkill(m_nodeForSkillIcon.GetNode(), skillId);
    ShowLevel(level);
    m_spriteArrow->setVisible(false);
}

void TavernHeroSkillItem::Update(bool animated)
{
    const HeroInfoHelper::HeroSkillInfo& skill = GetInfo();
    // Has to be worked out before ShowLevel overwrites m_level.
    const bool hasRisen = animated && m_level < skill.level;
    ShowLevel(skill.level);
    if (hasRisen)
    {
        tavern::PlaySound("sound/Dialog/TavernDialog/upgrade_hero.mp3");
        tavern::Play(*m_stateNodeLvlUpAnim);
        tavern::Flash(*m_labelSkillLevel);
    }
    // All three must hold: with enough stones but a hero of level 4 where 5 is required, the arrow
    // stays hidden.
    m_spriteArrow->setVisible(skill.level < skill.maxLevel &&
                              tavern::Held(skill.nextCost.resourceId) >= skill.nextCost.amount &&
                              m_heroes.GetHeroInfo(m_id).level >= skill.nextRequiredHeroLevel);
}

void TavernHeroSkillItem::ShowLevel(int level)
{
    m_level = level;
    m_stateNodeHeroSkill->SetState(level < 1 ? 1 : 0);
    m_labelSkillLevel->setString(FormatLevel(level));
    if (level < 1)
        renderGrey(m_nodeForSkillIcon.GetNode(), true);
    else
        renderNormal(m_nodeForSkillIcon.GetNode(), true);
}
