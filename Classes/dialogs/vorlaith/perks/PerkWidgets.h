#pragma once

#include "dialogs/vorlaith/widgets/NewItemsPopup.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"
#include "dialogs/vorlaith/widgets/touch/TooltipPopup.h"
#include "engine/ui/ScrollView.h"

#include <cstdint>

class PerksInfo;

namespace Lib
{
struct PerkState;
struct PerkTask;
} // namespace Lib

/// A perk's seal at a grade from 1 to 3.
std::string GetPerkPicture(int perkId, int grade);
/// What a task asks for, and what it gives.
std::string GetTaskDescription(const Lib::PerkTask& task);
std::string GetTaskBonus(const Lib::PerkTask& task);

/// A bar that tells how much of something is done. It keeps the two nodes.
class PerksProgress
{
public:
    void Init(engine::NineSlice* filling, engine::Label* label);
    /// Shows `value` of `maximum`. When `animated`, the bar fills from empty, at a second for its whole length.
    void SetProgress(int64_t value, int64_t maximum, bool animated = false);
    int GetPercent() const { return m_percent; }

private:
    engine::RefPtr<engine::NineSlice> m_filling;
    engine::RefPtr<engine::Label> m_label;
    engine::Size m_full;
    int m_percent = 0;
};

/// The hint on a perk while a finger rests there: what it gives, or how to earn it.
class PerksTooltip final : public TooltipPopup
{
public:
    void AddPerk(engine::Node* node, int perkId, int value);

private:
    void Fill(int perkId, int value);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelText);
};

/// One perk of a player: its seal, grey as long as he lacks it, and what it gives.
class PerksBonus final : public CCBNode
{
public:
    void SetPerk(int perkId, const Lib::PerkState& state);

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Sprite, m_spriteAttack);
    CCB_MEMBER(engine::Sprite, m_spriteDefence);
};

/// Fills a view with a player's perks, three side by side, and shows the top. The caller limits the tooltip to the
/// view, with SetTouchBoundaries.
void ShowPerks(engine::ScrollView& view, PerksInfo& perks, PerksTooltip& tooltip);

/// A bookmark of the perk book, with the number of tasks to collect there.
class PerksTab final : public CCBNode
{
public:
    void SetTab(int tab, std::function<void()> onChosen);
    /// Marks the bookmark as that of the open page: it sticks out further.
    void SetEnabled(bool enabled);
    void UpdateCount();

private:
    void MoveOut(bool out);

    CCB_MEMBER(engine::Node, m_nodeRibbon);
    CCB_MEMBER(engine::Sprite, m_spriteRibbon);
    CCB_MEMBER(engine::Node, m_nodeIcon);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(NewItemsPopup, m_popupRequests);

    int m_tab = 0;
    bool m_isEnabled = false;
    TapArea m_tap;
};
