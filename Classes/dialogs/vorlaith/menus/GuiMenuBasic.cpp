/*
 * Fills the row of buttons and the title for a selected building, and keeps it up to date. Fill
 * lets each Append method add its entries, arranges them and adds the title. Refresh sets the old
 * items aside and fills again; AddButton and AddTitle then take back items with the same key, and
 * what nobody took back leaves the scene. Actions hold a building's server id, not the building,
 * and look it up when they run.
 */
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"

#include "ads/AdController.h"
#include "common/utils/scene/Screen.h"
#include "consumables/Consumable.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "top_event/TopEventManager.h"
#include "utils/NumberFormat.h"

#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"

using GameBuildingHelpers::BuildingHasOneOfClasses;
using Lib::Buildings::Class;
using Lib::Consumable::Effect;

namespace
{
int MaxButtons()
{
    return utils::IsSquareDevice() ? 4 : 5;
}

// Meaningful only after ArrangeItems has set the visibility.
bool StandsInRow(const engine::RefPtr<GuiMenuBaseItem>& item)
{
    return item->NeedLayout() && item->isVisible();
}

ResourceMap PriceToFinish(const GameBuilding& building)
{
    const int64_t left = gc()->GetTimeLeft(building.GetBuildingInfo().GetCompleteTime());
    return {{c_resourceStarMoney, ShopController::TimeToStarmoney(left)}};
}

/// Asks whether to finish a building's work at once, with a consumable above 0, else for premium currency.
void AskToFinish(const GameBuilding& building, int consumableId)
{
    // The player may take a while to answer, so the building is looked up again by its id when the
    // answer is yes.
    const int id = building.GetServerId();
    const auto pay = [id, consumableId] {
        if (const GameBuilding* site = gc()->GetHomeMap()->GetBuildingByServerId(id))
            Shop().AccelerateItem(site, consumableId);
    };
    CloseWithWork(Question{.title = tr("T_TITLE_FINISH_BUILDING"),
                           .message = tr("T_CONFIRM_FINISH_BUILDING"),
                           .price = PriceToFinish(building),
                           .consumableId = consumableId,
                           .onYes = pay}
                      .Ask(),
                  building);
}

/// The first of which the player holds an item, or none.
Effect FirstHeld(std::initializer_list<Effect> effects)
{
    // The order of the list is the order of preference: callers name the narrower effect first, so
    // that the one for anything is spent last.
    const auto held =
        std::ranges::find_if(effects, [](Effect effect) { return Consumables().GetConsumable(effect) > 0; });
    return held != effects.end() ? *held : Effect::None;
}

/// When a building that doesn't stay for ever goes; else 0 or less.
int64_t ExpiryOf(const GameBuilding& building)
{
    const auto* level = BuildingTable().GetNearestBuildingLevel(building.GetTypeId(), building.GetLevel());
    // A level's own lifetime comes first: built at 1000 with a lifetime of 500, it goes at 1500.
    // Otherwise only the event's building has an end.
    if (level && level->lifetime() != 0)
        return building.GetBuildingInfo().GetConstructedTimestamp() + level->lifetime();
    const auto& event = TopEvent();
    return building.GetTypeId() == event.GetEventBuildingId() ? event.GetEventBuildingExpireTimestamp() : 0;
}
} // namespace

void CloseWithWork(CCBDialog* question, const GameBuilding& building)
{
    // Remembers whether the building was idle when the question was made. A question about
    // speeding up work therefore closes when that work ends, one asked of an idle building when
    // work starts, and either when the building disappears.
    CloseWhen(question, [wasIdle = building.GetBuildingInfo().IsCompleted(), id = building.GetServerId()] {
        const GameBuilding* site = gc()->GetHomeMap()->GetBuildingByServerId(id);
        return !site || site->GetBuildingInfo().IsCompleted() != wasIdle;
    });
}

GuiMenuBasic::GuiMenuBasic(const GameBuilding& building) : m_serverId(building.GetServerId()) {}

// The row

void GuiMenuBasic::Fill(const GameBuilding& building)
{
    // The order of the calls is the order in the row, from left to right. The title comes after
    // ArrangeItems, so here it is neither counted nor placed among the buttons.
    AppendInfo(building);
    AppendUpgrade(building);
    AppendConsumable(building);
    AppendFunctional(building);
    AppendAdvertise(building);
    ArrangeItems();
    AppendLabels(building);
}

void GuiMenuBasic::Refresh()
{
    // A selected row of buildings has no single building to look up by this id, so its menu stays
    // as it was filled.
    if (m_serverId == GameBuildingGroup::c_serverId)
        return;
    // Holding the old items here keeps them alive while Fill looks for those it can use again. The
    // counter restarts so that the buttons are numbered from 1 again.
    m_lastItems = std::exchange(m_items, {});
    m_buttonCounter = 0;
    if (const GameBuilding* building = m_map ? m_map->GetBuildingByServerId(m_serverId) : nullptr)
        Fill(*building);
    // Also empties m_lastItems, so FindKept finds nothing outside a refresh. If the building is
    // gone, nothing was filled and all the old items are removed.
    for (const auto& item : std::exchange(m_lastItems, {}))
    {
        if (std::ranges::none_of(m_items, [&](const auto& kept) { return kept.get() == item.get(); }))
            item->removeFromParent();
    }
}

void GuiMenuBasic::ArrangeItems()
{
    // Counts the items beyond the limit. With 7 in the row and room for 5, the excess is 2, and
    // the first two that may hide do so. With 4 it is -1 and nothing gives way; the count is
    // signed, so this doesn't wrap around.
    auto excess =
        std::ranges::count_if(m_items, [](auto& item) { return item->NeedLayout() && !item->IsHiddenByEvent(); });
    excess -= MaxButtons();
    float width = 0;
    for (const auto& item : m_items)
    {
        const bool givesWay = excess > 0 && item->CanHide() && !item->IsHiddenByEvent();
        excess -= givesWay;
        item->setVisible(!givesWay && !item->IsHiddenByEvent());
        width += StandsInRow(item) ? item->contentSize().width : 0;
    }
    // Fails when too few items may hide; the row is then laid out wider than intended.
    QX_ASSERT(excess <= 0, "Too many gui menu items");

    // Centres the row on 0: three items of 100 start at -150 and get their middles at -100, 0 and
    // 100.
    float x = -width / 2;
    for (const auto& item : m_items)
    {
        if (!StandsInRow(item))
            continue;
        item->setAnchor({0.5f, 0});
        item->setPosition(x + item->contentSize().width / 2, 0);
        x += item->contentSize().width;
    }
}

bool GuiMenuBasic::IsFullScreenWidthTaken() const
{
    // True as soon as there is room for one more item at most: with a limit of 5, from 4 visible
    // items on.
    return std::ranges::count_if(m_items, StandsInRow) + 1 >= MaxButtons();
}

GuiMenuBaseItem* GuiMenuBasic::FindKept(const std::string& key) const
{
    const auto kept = std::ranges::find_if(m_lastItems, [&](const auto& item) { return item->name() == key; });
    return kept != m_lastItems.end() ? kept->get() : nullptr;
}

GuiMenuButton* GuiMenuBasic::AddButton(const Button& entry)
{
    const std::string key = entry.GetKey();
    // The cast relies on titles and buttons not sharing a key. A kept button retains its caption,
    // icon, hidable flag and press action; a change to these takes effect only if it changes the
    // key too. What varies under the same key, such as a cost, the caller must set on the returned
    // button.
    auto* button = static_cast<GuiMenuButton*>(FindKept(key));
    if (!button)
    {
        if (!(button = GuiMenuButton::CreateButton()))
            return nullptr;
        button->setName(key);
        button->SetLabel(tr(entry.caption));
        button->SetSprite(entry.icon);
        button->SetHidable(entry.hidable);
        AddConnection(button->GetSignal().Connect(entry.press));
    }
    m_items.emplace_back(button);
    // Kept buttons are renumbered too, since their place in the order may have changed.
    if (tutor::Enabled())
        button->SetButtonId(++m_buttonCounter);
    return button;
}

void GuiMenuBasic::AddTitle(const std::string& name, const std::string& level, const std::string& timer, int64_t expiry)
{
    // A new level or expiry makes a new key and thus a new title: "Farm", " (3)" and 0 give "Farm
    // (3) 0". The timer's text isn't part of it.
    const std::string key = name + level + " " + std::to_string(expiry);
    auto* title = static_cast<GuiMenuTitle*>(FindKept(key));
    if (!title)
    {
        if (!(title = GuiMenuTitle::CreateTitle()))
            return;
        title->setName(key);
        title->SetLabels(name, level, timer, expiry);
    }
    m_items.emplace_back(title);
}

GuiMenuBasic::Action GuiMenuBasic::WithBuilding(std::function<void(GameBuilding&)> action) const
{
    // Captures copies rather than `this`, so the action doesn't depend on the menu still being
    // there. A press after the building has gone does nothing.
    return [map = m_map, id = m_serverId, action = std::move(action)] {
        if (GameBuilding* building = map ? map->GetBuildingByServerId(id) : nullptr)
            action(*building);
    };
}

// The entries

void GuiMenuBasic::AppendInfo(const GameBuilding& building)
{
    using enum Class;
    // For these classes the info button may give way when the row is too full.
    AddInfoButton(true, BuildingHasOneOfClasses(building, {TopEvent, Tavern, Lab, Townhall, Staff, Arsenal}));
}

void GuiMenuBasic::AddInfoButton(bool withBonuses, bool hidable)
{
    const auto show = [=](GameBuilding& found) { InfoGameObjectDialog::ShowBuildingInfo(&found, withBonuses); };
    AddButton({"T_INFORMATION", "ipad_icon_info.png", WithBuilding(show), hidable});
}

void GuiMenuBasic::AppendUpgrade(const GameBuilding& building)
{
    if (building.GetBuildingInfo().IsCompleted())
        AppendUpgradeButton(building);
    else
        AppendAccelerateButton(building);
}

void GuiMenuBasic::ShowUpgrade(const GameBuilding& building, int consumableId)
{
    UpgradeDialog::ShowUpgradeDialog(&building, DialogAction::CloseAll, consumableId);
}

void GuiMenuBasic::AppendUpgradeButton(const GameBuilding& building)
{
    const auto* levels = BuildingTable().GetBuildingLevels(building.GetTypeId());
    // A building at the last level has nothing to upgrade to: with 10 levels in the table, level 9
    // still gets the button and level 10 doesn't.
    if (!levels || building.GetLevel() >= int(levels->size()) ||
        BuildingHasOneOfClasses(building, {Class::Builder, Class::Decor}))
        return;
    const Action show = WithBuilding([](GameBuilding& found) { ShowUpgrade(found); });
    // The cost is set on a kept button too, so each refresh brings it up to date.
    if (GuiMenuButton* button = AddButton({"T_UPGRADE", "ipad_icon_build.png", show}))
        button->SetCost(Shop().GetUpgradeBuildingCost(&building, -1));
}

void GuiMenuBasic::AppendAccelerateButton(const GameBuilding& building)
{
    // Work that has already been sped up isn't offered for it again.
    if (Home().IsBuildingAccelerated(m_serverId))
        return;
    const Action ask = WithBuilding([](GameBuilding& site) { AskToFinish(site, 0); });
    if (GuiMenuButton* button = AddButton({"T_BOOST", "ipad_icon_accel.png", ask}))
        button->SetCost(PriceToFinish(building));
}

void GuiMenuBasic::AppendConsumable(const GameBuilding& building)
{
    // Work under way calls for an item that skips it, an idle building below its highest available
    // level for one that makes the upgrade free. Walls get no free upgrade here, and accelerated
    // work gets no button.
    const bool inConstruction = building.IsInConstruction();
    Effect effect = Effect::None;
    if (inConstruction && !Home().IsBuildingAccelerated(m_serverId))
        effect = FirstHeld({Effect::SkipBuilding, Effect::SkipAnything});
    else if (!inConstruction && !building.IsWall() &&
             building.GetLevel() < Buildings().GetMaxAvailableBuildingLevel(building.GetTypeId()))
        effect = FirstHeld({Effect::FreeBuilding, Effect::FreeAnything});
    if (effect == Effect::None)
        return;

    const auto spend = [effect, inConstruction](GameBuilding& found) {
        // Checked again at the press: since the button was made, the item may have been spent, or
        // the work may have started or ended, which would make this the wrong window.
        const int item = Consumables().GetConsumable(effect);
        if (item > 0 && found.IsInConstruction() == inConstruction)
            (inConstruction ? AskToFinish : ShowUpgrade)(found, item);
    };
    AddButton({inConstruction ? "T_SKIP_UPGRADE" : "T_FREE_UPGRADE",
               Consumable::GetIconNameByEffect(effect, Consumable::Menu), WithBuilding(spend)});
}

void GuiMenuBasic::AppendAdvertise(const GameBuilding& building)
{
    AdController& ads = *Ad::Controller();
    const bool available = ads.CanBeAccelerated(&building) && ads.IsPlacementAvailable(Ad::Placement::Boost);
    const auto log = [&ads](Ad::Log what, const GameBuilding& target) {
        ads.SendLog(what, Ad::Format::RewardedVideo, "boost", ads.GetBuildingBoostIntention(&target));
    };
    const auto play = [&ads, log](GameBuilding& target) {
        log(Ad::Log::Click, target);
        ads.PlayAd(Ad::Placement::Boost, &target);
        // Lets the button show whether another ad can follow.
        RequestMenuRefresh();
    };
    const Button entry{"T_FYBER_ACCELERATE", "ipad_icon_youtube.png", WithBuilding(play)};

    // The row doesn't shift under the player's finger: the button comes and goes only when work starts or ends.
    const bool completed = building.GetBuildingInfo().IsCompleted();
    // When work has started or ended since the last fill, availability decides whether the button
    // is there. Otherwise a button that was shown stays, merely disabled if no ad is available,
    // and one that wasn't doesn't appear, even if an ad has become available.
    const bool mayChange = std::exchange(m_advertisedCompleted, completed) != completed;
    const bool wasShown = FindKept(entry.GetKey());
    if (mayChange ? !available : !wasShown)
        return;
    if (GuiMenuButton* button = AddButton(entry))
        button->SetEnabled(available);
    // Counted when the button appears, not at each refresh that keeps it.
    if (!wasShown)
        log(Ad::Log::Impression, building);
}

void GuiMenuBasic::AppendLabels(const GameBuilding& building)
{
    const int level = building.GetLevel();
    // Level 1 and below go unmentioned. The leading space belongs to the level, so a title without
    // one ends with the name.
    AddTitle(tr("T_BUILDING_" + std::to_string(building.GetTypeId())), level < 2 ? "" : " (" + FormatLevel(level) + ")",
             tr("T_BUILDING_EXPIRES_IN"), ExpiryOf(building));
}
