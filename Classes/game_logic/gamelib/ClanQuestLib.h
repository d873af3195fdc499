#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <vector>

namespace Lib
{
/// How many stars open a chest of the alliance's daily quest.
struct ClanChestStars
{
    int32_t chestId = 0;
    int32_t stars = 0;

    void FromJson(const JsonValue& value);
};

/// The daily quests of alliances.
class ClanQuestLib
{
public:
    /// Which players see the window that tells of the daily quests.
    struct PromoWindowRules
    {
        int32_t THlevel = 0;
        int64_t updateDate = 0; // players who came before this moment of server time
    };

    void LoadFromJson(const JsonValue& root);

    const std::vector<ClanChestStars>& GetChestStars() const { return m_chestStars; }
    const PromoWindowRules& GetPromoWindowRules() const { return m_promoWindowRules; }

private:
    std::vector<ClanChestStars> m_chestStars;
    PromoWindowRules m_promoWindowRules;
};
} // namespace Lib
