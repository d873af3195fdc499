#pragma once

#include "dialogs/vorlaith/menus/GuiMenuBasic.h"

// The menus that spend or give something themselves.

/// Clears wild land, in time or at once. Empty while the castle is too low.
class GuiMenuRegion final : public GuiMenuBasic
{
public:
    using GuiMenuBasic::GuiMenuBasic;

private:
    void AppendInfo(const GameBuilding&) override {}
    void AppendUpgrade(const GameBuilding&) override {}
    void AppendConsumable(const GameBuilding&) override {}
    void AppendFunctional(const GameBuilding& region) override;
    void AppendAdvertise(const GameBuilding&) override {}
    void AppendLabels(const GameBuilding&) override {}
};

/// Collects from a mine or farm, and speeds up all of them for an item.
class GuiMenuCollectable final : public GuiMenuBasic
{
public:
    using GuiMenuBasic::GuiMenuBasic;

private:
    void AppendFunctional(const GameBuilding& mine) override;
    void AppendBoostConsumable(const GameBuilding& mine);
};

/// Fills the stores for an item.
class GuiMenuWarehouse final : public GuiMenuBasic
{
public:
    using GuiMenuBasic::GuiMenuBasic;

private:
    void AppendFunctional(const GameBuilding& store) override;
};

/// Hands over what the stores had no room for. Has no buttons while the cart is empty.
class GuiMenuRewardCart final : public GuiMenuBasic
{
public:
    explicit GuiMenuRewardCart(const GameBuilding& cart);

private:
    void AppendInfo(const GameBuilding&) override;
    void AppendUpgrade(const GameBuilding&) override {}
    void AppendFunctional(const GameBuilding&) override;
    void AppendAdvertise(const GameBuilding&) override {}
    void AppendLabels(const GameBuilding&) override;
};

/// Opens the chest for a video.
class GuiMenuRubyChest final : public GuiMenuBasic
{
public:
    using GuiMenuBasic::GuiMenuBasic;
    void Show(IMenuPresenter& presenter) override;

private:
    void AppendInfo(const GameBuilding&) override {}
    void AppendUpgrade(const GameBuilding&) override {}
    void AppendFunctional(const GameBuilding&) override;
    void AppendAdvertise(const GameBuilding&) override {}
    void AppendLabels(const GameBuilding&) override;
};
