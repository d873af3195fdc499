#pragma once

#include "common/ccb/CCBDialog.h"
#include "game_logic/economy/Gift.h"

class GameBuilding;

/// What it takes to clear a region. While that is under way, only the price of the time left.
struct ClearingTerms
{
    explicit ClearingTerms(const GameBuilding& region);

    ResourceMap cost;
    int64_t seconds = 0;
    int price = 0; // premium currency, for doing it at once
};

/// Shows a piece of wild land and the two ways to clear it.
class CleanDialog final : public CCBDialog
{
public:
    static void Show(const GameBuilding& region);

private:
    void OnLoaded() override;
    void OnStarted() override { AddRenderedMap(); }
    void OnCloseInternal() override;

    void SetRegion(const GameBuilding& region);
    /// Null when the server has taken it away meanwhile.
    const GameBuilding* FindRegion() const;
    void AddRenderedMap();
    void Clean(bool instant);

    CCB_BUTTON(OnClean);
    CCB_BUTTON(OnCleanInstant);
    CCB_MEMBER(engine::Node, m_nodeImageHolder);
    CCB_MEMBER(engine::Label, m_labelCleanTitle);
    CCB_MEMBER(engine::Label, m_labelClean);
    CCB_MEMBER(engine::ControlButton, m_buttonClean);
    CCB_MEMBER(engine::Label, m_labelTimeClean);
    CCB_MEMBER(engine::Node, m_nodeCleanCost);
    CCB_MEMBER(engine::Label, m_labelCleanInstant);
    CCB_MEMBER(engine::ControlButton, m_buttonCleanInstant);
    CCB_MEMBER(engine::Label, m_labelTimeCleanInstant);
    CCB_MEMBER(engine::Node, m_nodeCleanCostInstant);

    int m_regionId = 0;
};
