#pragma once

#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "game_logic/heroes/HeroInfoHelper.h"

/// A skill on a hero's page: one of the player's hero, or any at a given level.
class TavernHeroSkillItem final : public CCBNode
{
public:
    static TavernHeroSkillItem* create() { return tavern::Create<TavernHeroSkillItem>(); }

    /// Follows the first or the second skill of a hero.
    void SetSkill(int heroId, bool first);
    void SetStaticSkill(int skillId, int level);

    // What SetStaticSkill has set.

    int GetStaticId() const { return m_id; }
    int GetLevel() const { return m_level; }

private:
    const HeroInfoHelper::HeroSkillInfo& GetInfo() const;
    void Update(bool animated);
    void ShowLevel(int level);

    CCB_MEMBER(RSX::StateNode, m_stateNodeHeroSkill);
    CCB_MEMBER(engine::Label, m_labelSkillLevel);
    CCB_MEMBER(engine::Node, m_nodeForSkillIcon);
    CCB_MEMBER(RSX::StateNode, m_stateNodeLvlUpAnim);
    CCB_MEMBER(engine::Sprite, m_spriteArrow);

    int m_id = -1; // of the hero, or of the static skill
    bool m_isFirst = true;
    int m_level = 0;
    HeroInfoHelper m_heroes;
    ScopedConnection m_heroConnection;
};
