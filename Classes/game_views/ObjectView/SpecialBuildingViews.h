#pragma once

#include "game_views/ObjectView/RSXObjectView.h"

enum class CrusadeTutorAction : int32_t;

// Buildings that show something which the map doesn't know.

/// A building whose state id is set from outside: how full a store is, whether a trap is armed.
class RSXAspectControlledView : public RSXBuildingView
{
public:
    /// Never null: without animations in the design data the view is empty.
    static RSXAspectControlledView* Create(const GameBuilding& building);
    using RSXBuildingView::RSXBuildingView;

    /// Shows the state with this id. A ruin or a building site only remembers it.
    void UpdateStateId(int stateId);
    void UpdateState(const GameObject& object) override;

protected:
    virtual void UpdateView() { UpdateAnimationForCurrentState(); }
};

// For all the following, Create gives null when the design data has no animations.

/// The cart with the player's rewards. It can be seen only while its state id is 1.
class RewardCartView final : public RSXAspectControlledView
{
public:
    static RewardCartView* Create(const GameBuilding& building);
    using RSXAspectControlledView::RSXAspectControlledView;

private:
    void UpdateView() override;
    void UpdateVisibility(bool animated);

    bool m_shownOnce = false;
    bool m_isShown = true; // or on its way there
};

/// A gift to be opened after its event. State ids: 0 closed while the event runs, 1 ready, 2 emptied.
class GiftBuildingView final : public RSXAspectControlledView
{
public:
    static GiftBuildingView* Create(const GameBuilding& building);
    explicit GiftBuildingView(const GameBuilding& building);

    void UpdateState(const GameObject& object) override;

private:
    static int GetStateId(const GameBuilding& building);

    ConnectionContainer m_connections;
};

/// The port of the crusade: the state ids 0 while the player can set sail, 1 while he can't, and 2 when the tutorial
/// lets the ship come in.
class CrusadePortView final : public RSXAspectControlledView
{
public:
    static CrusadePortView* Create(const GameBuilding& building);
    explicit CrusadePortView(const GameBuilding& building);

private:
    void UpdateEventState();
    void OnTutor(CrusadeTutorAction action);
    void UpdateView() override;

    bool m_isTutorPlaying = false; // while set, the tutorial's picture stays
    ConnectionContainer m_connections;
};

/// Flies the alliance's emblem, under its name.
class ClanHouseView final : public RSXAspectControlledView
{
public:
    static ClanHouseView* Create(const GameBuilding& building);
    explicit ClanHouseView(const GameObject& building);

    void SetClanInfo(const std::string& name, const std::string& emblem);
    void ClearClanInfo() { SetClanInfo({}, {}); }

    /// More than twenty letters go on two lines, broken at a space if one is near the middle.
    static std::string BreakName(const std::string& name);

private:
    void AddClanIcon(engine::Node& marker) const;

    std::string m_name;
    std::string m_emblem;
    ScopedConnection m_markerConnection;
};

/// The building of the running event. It looks as far grown as the event says.
class TopEventBuildingView final : public RSXBuildingView
{
public:
    static TopEventBuildingView* Create(const GameBuilding& building);
    using RSXBuildingView::RSXBuildingView;

    void UpdateState(const GameObject& object) override;
};

class StaffView final : public RSXBuildingView
{
public:
    static StaffView* Create(const GameBuilding& building);
    using RSXBuildingView::RSXBuildingView;
};
