#pragma once

#include "common/ccb/CCBElement.h"

namespace engine
{
class TableView;
}

class RatingsDialog;

/// What the ratings show below their tabs.
class RatingsPage : public CCBNode
{
public:
    /// To be called before the page is shown. The window outlives its pages.
    void SetOwner(RatingsDialog* owner) { m_owner = owner; }
    /// The list of players or alliances; null when it has none.
    virtual engine::TableView* GetTable() const { return nullptr; }
    /// Opens the menu of another player at his row: to visit him, or to compare skills.
    void ShowPlayerPopup(const engine::Node& row, const std::string& userId, const std::string& name);

protected:
    void OnRemoved() override;

    // What buttons of several pages do.

    /// Tells the statistics; false without an owner.
    bool Pressed(const char* button);
    void ShowLadder();
    void ShowLegendaryRules();
    /// Opens the choice of battles. Asks first while the battles against players are locked.
    void GoToArena();

    RatingsDialog* m_owner = nullptr;
};
