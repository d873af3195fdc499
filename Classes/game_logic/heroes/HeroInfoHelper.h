#pragma once

#include "common/utils/Signals.h"
#include "game_logic/economy/Gift.h"

/// A member of every view that shows heroes. The hero manager keeps their display records while one of these lives.
class HeroInfoHelper
{
public:
    struct HeroSkillInfo
    {
        int32_t skillId = 0;
        int32_t level = 0; // 0: not learned
        int32_t maxLevel = 0;
        int32_t nextRequiredHeroLevel = 1;
        CostPair currentCost;
        CostPair nextCost; // at the top: that of the top level

        void CollectInfo(int skill, int heroId, bool owned);
    };

    struct HeroInfo
    {
        HeroSkillInfo firstSkill;
        HeroSkillInfo secondSkill;
        CostPair currentLevelCost;
        CostPair nextLevelCost; // at the top: that of the top level
        int32_t level = 0;      // 0: not owned
        int32_t maxLevel = 0;

        explicit HeroInfo(int heroId);
    };

    HeroInfoHelper();
    virtual ~HeroInfoHelper();
    HeroInfoHelper(const HeroInfoHelper&) = delete;
    HeroInfoHelper& operator=(const HeroInfoHelper&) = delete;

    /// Valid until GetHeroInfoChangedConnection names this hero.
    const HeroInfo& GetHeroInfo(int heroId) const;
    /// The id of a hero whose level or skills have changed.
    Connectable<int>& GetHeroInfoChangedConnection() const;
};
