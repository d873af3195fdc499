#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/perks/PerkWidgets.h"

#include <array>
#include <memory>

/// One player's perks: how far he is with the tasks, altogether and of each bookmark, and what he has.
class PerksCompareSide final : public CCBNode
{
public:
    void SetTitle(const std::string& title) { m_labelTitle->setString(title); }
    void SetPerks(PerksInfo& perks, PerksTooltip& tooltip);
    void ShowLoading();
    engine::ScrollView& GetView() const { return *m_scrollViewPerks; }

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress0);
    CCB_MEMBER(engine::Label, m_labelProgress0);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress1);
    CCB_MEMBER(engine::Label, m_labelProgress1);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress2);
    CCB_MEMBER(engine::Label, m_labelProgress2);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress3);
    CCB_MEMBER(engine::Label, m_labelProgress3);
    CCB_MEMBER(engine::ScrollView, m_scrollViewPerks);
    CCB_MEMBER(engine::Sprite, m_spriteLoader);

    std::array<PerksProgress, 4> m_progress; // all tasks, then those of each bookmark
};

/// The player's perks beside those of somebody else.
class PerksCompare final : public CCBNode
{
public:
    /// Asks for the perks unless they are given.
    void SetUser(const std::string& name, const std::string& userId, const std::shared_ptr<PerksInfo>& perks);

private:
    void OnLoaded() override;
    void OnAdded() override;

    CCB_MEMBER(PerksCompareSide, m_compareSideSelf);
    CCB_MEMBER(PerksCompareSide, m_compareSideOther);
    CCB_MEMBER(PerksTooltip, m_tooltipSelf);
    CCB_MEMBER(PerksTooltip, m_tooltipOther);

    ScopedConnection m_perksConnection;
};
