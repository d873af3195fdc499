#include "common/ccb/IScriptManager.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "script/ScriptHandlers.h"
#include "top_event/TopEventManager.h"

#include <algorithm>

namespace
{
// Sets of the panel's states.
enum Panel
{
    Leaving = 1,
    Coming
};
} // namespace

const HeroInfoHelper::HeroSkillInfo& TavernHeroInfo::GetSkill(bool first) const
{
    const HeroInfoHelper::HeroInfo& hero = m_heroes.GetHeroInfo(m_heroId);
    return first ? hero.firstSkill : hero.secondSkill;
}

void TavernHeroInfo::ChangeSkill(bool first)
{
    utils::sound::PlayClickSound();
    m_skillConnection.Disconnect();
    m_stateNodeHeroSkills->SetState(first ? 0 : 1);
    m_stateSkillInfo->SetMulti(Leaving);
    m_skillConnection = m_stateSkillInfo->GetAnimationEndedConnection().Connect([this] { ShowSkill(IsFirstShown()); });
    tavern::Play(*m_stateSkillInfo);
}

void TavernHeroInfo::ShowSkill(bool first)
{
    m_skillConnection.Disconnect();
    m_stateNodeHeroSkills->SetState(first ? 0 : 1);
    const TavernHeroSkillItem& item = first ? *m_heroSkillItemLeft : *m_heroSkillItemRight;
    const int skillId = m_isStatic ? item.GetStaticId() : GetSkill(first).skillId;
    const int level = item.GetLevel();
    Report("skill", skillId);
    m_labelHeroSkillNameLvl->setString(TextFor("T_SKILL_", skillId));
    std::string description = TextFor("T_SKILL_DESCRIPTION_", skillId);
    Sl::Get<IScriptManager>()->ParseString(description);
    m_labelHeroSkillDescription->SetText(description);
    m_labelHeroSkillStatTitle->setString("");
    if (!m_isStatic)
    {
        m_shownSkillLevels = {GetSkill(true).level, GetSkill(false).level};
        m_skillUpgradeButton->SetSkill(m_heroId, m_isOfEvent, first);
    }

    ShowSkillLines(skillId, level, !m_isStatic && HasGains(GetSkill(first)));
    m_stateSkillInfo->SetMulti(Coming);
    tavern::Play(*m_stateSkillInfo);
}

bool TavernHeroInfo::HasGains(const HeroInfoHelper::HeroSkillInfo& skill) const
{
    if (skill.level < 1 || skill.level >= skill.maxLevel)
        return false;
    return !m_isOfEvent || TopEvent().IsEnabled() ||
           tavern::CanStillLearn(m_heroId, skill.nextCost, skill.nextRequiredHeroLevel);
}

std::vector<std::string> TavernHeroInfo::ReadFigures(const char* key, int skillId, int level) const
{
    auto* scripts = Sl::Get<IScriptManager>();
    if (const auto context = scripts->GetContext(GetElementId()))
        context->SetInt("lvl", std::max(level, 1));
    std::vector<std::string> figures = utils::string::split(TextFor(key, skillId), '|');
    for (std::string& figure : figures)
        scripts->ParseString(figure);
    return figures;
}

void TavernHeroInfo::ShowSkillLines(int skillId, int level, bool withGains)
{
    m_nodeForSkillLines->removeAllChildren();
    m_skillLines.clear();
    if (m_isStatic && level < 1)
        return;
    const auto titles = ReadFigures("T_HERO_SKILL_PARAMETERS_TITLE_", skillId, level);
    auto values = ReadFigures("T_HERO_SKILL_PARAMETERS_VALUE_", skillId, level);
    auto gains = withGains ? ReadFigures("T_HERO_SKILL_PARAMETERS_BONUS_", skillId, level) : std::vector<std::string>();
    values.resize(titles.size());
    gains.resize(titles.size());
    engine::Vec2 place = m_nodeForSkillLines->anchorInPoints();
    for (size_t i = 0; i < titles.size(); ++i)
    {
        TavernHeroSkillInfoLine* line = TavernHeroSkillInfoLine::create();
        if (!line)
            continue;
        line->SetInfo(titles[i], values[i], gains[i]);
        line->setScale(1);
        line->setPosition(place);
        m_nodeForSkillLines->addChild(line);
        m_skillLines.push_back(line);
        place.y -= line->contentSize().height;
    }
}

/// Celebrates a skill that has risen while it is shown; after a refusal it is back at its old figures.
void TavernHeroInfo::UpdateSkillLines()
{
    constexpr float c_delay = 0.67f; // after the skill's own flash
    const bool first = IsFirstShown();
    const HeroInfoHelper::HeroSkillInfo& skill = GetSkill(first);
    if (m_shownSkillLevels[first ? 0 : 1] < skill.level)
    {
        auto values = ReadFigures("T_HERO_SKILL_PARAMETERS_VALUE_", skill.skillId, skill.level);
        auto gains = HasGains(skill) ? ReadFigures("T_HERO_SKILL_PARAMETERS_BONUS_", skill.skillId, skill.level)
                                     : std::vector<std::string>();
        values.resize(m_skillLines.size());
        gains.resize(m_skillLines.size());
        for (size_t i = 0; i < m_skillLines.size(); ++i)
            m_skillLines[i]->LvlUpAnimated(c_delay, values[i], gains[i]);
    }
    else if (m_shownSkillLevels[first ? 0 : 1] > skill.level)
        ShowSkillLines(skill.skillId, skill.level, HasGains(skill));
    m_shownSkillLevels = {GetSkill(true).level, GetSkill(false).level};
}
