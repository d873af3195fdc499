#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "engine/render/ClippingRectNode.h"

/// One figure of a building, unit or spell: its sign, name and value, and a bar that holds it against the best there
/// is. What the next step adds is shown in a second colour.
class InfoProgressbar final : public CCBLayer
{
public:
    enum class Type : int32_t
    {
        Attack,
        Health,
        Capacity, // of a resource, like Production, HireCost and RewardCart
        ArmySize,
        SpellsSize,
        Production, // an hour
        HireCost,
        RewardCart,
        Heal,
        TotalDamage,
        Range,
        ArsenalCapacity,
        RangeBonus,
        AttackBonus // percent
    };

    enum class Look
    {
        Plain,
        Trap,     // the gain is a charge's, and orange
        IdleTrap, // all grey
    };

    struct Stat
    {
        Type type;
        int64_t maximum;
        int64_t current;
        int64_t next = 0; // shown when it is above the current one
        int resourceId = -1;
    };

    void SetInfo(const Stat& stat, Look look = Look::Plain);

    /// The texts of the value and of the gain; the second is empty without a gain.
    static std::pair<std::string, std::string> Format(const Stat& stat);

protected:
    void OnLoaded() override;

private:
    void UpdateType(const Stat& stat, bool grey);
    void UpdateValues(const Stat& stat, Look look);
    void UpdateGain(const Stat& stat, bool orange);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelValue);
    CCB_MEMBER(engine::Label, m_labelValueNext);
    CCB_MEMBER(engine::ClippingRectNode, m_clippingNodeProgress);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeProgressSize);
    CCB_MEMBER(engine::Sprite, m_spriteProgressEdge);
    CCB_MEMBER(engine::Sprite, m_spriteProgressNext);
    CCB_MEMBER(engine::NineSlice, m_spriteOrangeNext);
    CCB_MEMBER(engine::Sprite, m_spriteOrangeEdge);

    ProgressBarController m_bar;
};

using Stats = std::vector<InfoProgressbar::Stat>;

/// Replaces what the holder has by a bar for each, from its origin downward. Returns the height of them all.
float StackStatBars(engine::Node* holder, const Stats& stats, InfoProgressbar::Look look = {});
