#pragma once

#include "battle_pass/windows/BattlePassParts.h"
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"
#include "common/engine_extras/TileSprite.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/economy/Gift.h"

#include <map>

namespace Lib::BattlePass
{
struct BankLevel;
}

/// A bar of the bank tab: how far something has come, a mark for each of its levels, and a shade over those that are
/// still locked. Places are in its own space.
class BattlePassProgressBase : public CCBNode
{
public:
    /// Fills the bar. At the value `max` the filling covers the share `scale` of the whole bar.
    void SetProgressValue(int64_t value, int64_t max, float scale);
    void SetValueText(const std::string& text) { m_labelValue->SetText(text); }

protected:
    /// What a level's mark consists of; each part may be missing.
    struct Riska
    {
        bool check = false; // reached
        const char* tick = nullptr;
        bool greyTick = false;
        std::string value = {};
        bool brightValue = false;
        bool greyValue = false;
        std::string level = {};
    };

    void SetIcon(const std::string& picture, bool grey);
    /// Shows or hides the shade over what is locked, from `x` to the end of the bar.
    void SetOhraShadeVisible(bool visible, bool striped, float x);
    void RemoveMarks();
    void AddRiska(float share, const Riska& riska);
    /// Where a share of the bar ends.
    float PlaceOf(float share) const;

    static constexpr const char* c_tick = "BattlePass/BattlePassBankContent/riska.png";
    static constexpr const char* c_passedTick = "BattlePass/BattlePassBankContent/riskaG.png";

    CCB_MEMBER(label::BLLabel, m_labelValue);
    CCB_MEMBER(engine::Node, m_nodeForIcon);

private:
    void AddMark(engine::Node* mark, const engine::Vec2& anchor, const engine::Vec2& position, int z);

    CCB_MEMBER(engine::Sprite, m_spriteLockedOhra);
    CCB_MEMBER(engine::Sprite, m_spriteProgressEdge);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_spriteProgressFiller);
    CCB_MEMBER(engine::Node, m_nodeForStripes);
    CCB_MEMBER(engine::NineSlice, m_spriteProgressBg);
    CCB_MEMBER(engine::Node, m_nodeProgressSize); // from where to where it runs, and the height of the marks

    engine::RefPtr<TileSprite> m_strokeTile;
    std::vector<engine::RefPtr<engine::Node>> m_marks;
};

/// What the bank holds of one resource.
class BattlePassProgressBank final : public BattlePassProgressBase
{
public:
    using Levels = std::vector<const Lib::BattlePass::BankLevel*>;

    static int64_t GetCapacity(const Lib::BattlePass::BankLevel& level, int resourceId);
    /// `level` is the place in `levels` of the one that is open to the player.
    void SetData(int resourceId, int level, const ResourceMap& bank, const Levels& levels, bool goldPass);
};

/// How much quicker the rewards have made building or research.
class BattlePassProgressBoost final : public BattlePassProgressBase
{
public:
    enum class Type
    {
        Build,
        Research
    };

    /// Multipliers: the present one, and those that the levels give.
    void SetData(Type type, float multiplier, const std::vector<float>& levels, bool goldPass);
    void FillPopup(BattlePassPopup& popup) const;
    bool IsTouchInside(const engine::Touch* touch) const;

private:
    Type m_type = Type::Build;
};

/// How much less time a multiplier means.
int GetSavedPercent(float multiplier);
