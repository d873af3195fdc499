#include "common/utils/scene/ImageUtils.h"
#include "consumables/Consumable.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/heroes/TavernDialog.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "dialogs/vorlaith/menus/SpendingMenus.h"
#include "dialogs/vorlaith/research/ForgeDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/home/HomeMapLayer.h"
#include "top_event/TopEventManager.h"
#include "utils/ResourceSprites.h"

#include "consumables/ConsumablesStorageDialog.h"
#include "dialogs/vorlaith/army/ArmyAdditionalUnitsDialog.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"

using namespace engine;
using Lib::Buildings::Class;
using Lib::Consumable::Effect;
using utils::image::CreateSpriteWithId;

namespace
{
// Armies and heroes

void ShowExtraArmy()
{
    ArmyAdditionalUnitsDialog::Show();
}

/// The source goes to the statistics.
void ShowArmies(const char* source)
{
    ArmyControlDialog::Show(source);
}

/// Of the barracks and the alchemist.
class GuiMenuTrain final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        const char* source = building.GetTypeId() == BuildingTypes::c_spellHouse ? "alchemist" : "barrack";
        AddButton(
            {"T_ARMIES_BTN", "ipad_icon_add_units.png", WithBuilding([source](auto&) { ShowArmies(source); }), true});
    }
};

class GuiMenuArmy final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override
    {
        AddButton({"T_EXTRA_ARMY_BTN", "ipad_icon_army_icon.png", ShowExtraArmy});
        AddButton({"T_ARMIES_BTN", "ipad_icon_add_units.png", [] { ShowArmies("staff"); }, true});
    }
};

class GuiMenuTavern final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override { AddButton({"T_HEROES", "ipad_icon_add_heroes.png", Open}); }
    static void Open()
    {
        TavernDialog::Show(true);
    }
};

class GuiMenuResearch final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override { AddButton({"T_RESEARCH", ChooseIcon(), WithBuilding(Open)}); }
    static void Open(GameBuilding& building) { ForgeDialog::ShowDialog(&building); }

    /// It tells of an item that would finish the research, or pay for the next.
    const char* ChooseIcon() const
    {
        constexpr const char* c_plain = "ipad_icon_upgrade_units.png";
        const auto& research = *Sl::Get<ResearchManager>();
        if (research.GetTimeLeft(GetServerId()) > 0)
            return Consumable::HaveConsumableToFinishResearch(research.GetResearchInfo(GetServerId())->type)
                       ? "consumable_skip_upgrade.png"
                       : c_plain;
        const auto& buildings = *Sl::Get<BuildingManager>();
        const bool units = buildings.IsUnitsUpgradeAvailable();
        const bool free = (units || buildings.IsSpellsUpgradeAvailable()) &&
                          Consumable::HaveConsumableForResearch(units ? ResearchType::Unit : ResearchType::Spell);
        return free ? "consumable_upgrade_units.png" : c_plain;
    }
};

class GuiMenuJeweler final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        if (!building.IsInConstruction() && Lib::Loc::Get<Lib::DiamondLib>()->CheckRequirements())
            AddButton({"T_DIAMONDS_MENU", "IconMukations.png", WithBuilding(Open)});
    }
    static void Open(GameBuilding&)
    {
        // TODO(DiamondDialog): Show(true).
    }
};

// The castle and the alliance

class GuiMenuTownhall final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override
    {
        if (!tutor::Enabled() && (Lib::Loc::Get<Lib::Consumables>()->IsAvailable() ||
                                  Sl::Get<ConsumablesManager>()->HaveConsumable(Effect::None)))
            AddButton({"T_CONSUMABLES_STORAGE", "MenuConsumables.png", ConsumablesStorageDialog::Show});
    }
};

class GuiMenuClanHall final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        if (building.GetLevel() > 0 && Sl::Get<ClanHelpManager>()->GetCapacityForLevel(building.GetLevel()) > 0)
            AddButton({"T_MY_CLAN_ARMY", "ipad_icon_clan_army.png", ShowExtraArmy, true});
        if (!building.GetBuildingInfo().IsCompleted())
            return;
        if (GuiMenuButton* button = AddButton({"T_ALLIANCES", "", Open}))
            button->SetContent(CreateFlag());
    }
    static void Open() { ClanDialog::ShowDialog(ClanDialog::Auto); }

    /// With the emblem of the player's alliance, if he has one.
    static Node* CreateFlag()
    {
        Sprite* flag = CreateSpriteWithId("ipad_icon_clan_flag.png");
        if (!flag)
            return nullptr;
        const GameInfo& player = gc()->GetGameInfo();
        Sprite* emblem = player.IsInClan() ? AddClanIcon(flag, player.GetClanInfo()->icon, false) : nullptr;
        if (emblem)
            emblem->setScale(0.6f * flag->contentSize().width / emblem->contentSize().width);
        else if ((emblem = CreateSpriteWithId("ipad_icon_clan_flag_element.png")))
            flag->addChild(emblem, 1);
        if (emblem)
            emblem->setPosition(flag->contentSize().width / 2, flag->contentSize().height * 0.56f);
        return flag;
    }
};

// Traps

void ShowTraps()
{
    Sl::Get<HomeMapController>()->SetTrapsOverlayActive(true);
}

/// The source goes to the statistics.
void ShowCreateCharges(const char*)
{
    // TODO(CreateChargesDialog): Show(source).
}

class GuiMenuArsenal final : public GuiMenuBasic
{
public:
    explicit GuiMenuArsenal(const GameBuilding& building) : GuiMenuBasic(building)
    {
        AddConnection(Sl::Get<TrapManager>()->GetAmountChangedConnection().Connect(RequestMenuRefresh));
    }

private:
    void AppendFunctional(const GameBuilding&) override
    {
        const auto& traps = *Sl::Get<TrapManager>();
        if (GuiMenuButton* button = AddButton({"T_MENU_MANAGE_CHARGES", "ipad_icon_charges.png", ManageCharges}))
            button->SetTopLabel(std::to_string(traps.GetUsedSlots()) + "/" + std::to_string(traps.GetMaxSlots()));
        AddButton({"T_MENU_CREATE_CHARGES", "ipad_icon_recharge.png", [] { ShowCreateCharges("GuiMenu_Arsenal"); }});
        AddButton({"T_MENU_SHOW_TRAPS_OVERLAY", "ipad_icon_show_traps.png", ShowOrOfferTraps, true});
    }

    static void ManageCharges()
    {
        // TODO(ChargesInventoryDialog): ShowDialog() when the trap manager's GetChargedTraps() and GetCharges() both
        // hold something, else ChargesStubDialog::ShowDialog().
    }

    static void ShowOrOfferTraps()
    {
        const auto& buildings = *Sl::Get<BuildingManager>();
        if (buildings.GetBuildingsCountOfClass(Class::Trap) > 0)
            return ShowTraps();
        const std::vector<uint16_t> types = Lib::Loc::Get<Lib::BuildingLib>()->BuildingTypeIdsFromClass(Class::Trap);
        if (!QX_ASSERT(!types.empty(), "No buildings of class trap found in lib"))
            return;
        const auto allowed =
            std::ranges::find_if(types, [&](int type) { return buildings.CanHaveMoreBuildings(type); });
        Shop2Dialog::ShowShopFind("GuiMenuArsenal", allowed != types.end() ? *allowed : types.front());
    }
};

class GuiMenuTrap final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding&) override
    {
        if (Sl::Get<TrapManager>()->GetTrapCharge(GetServerId()) < 1)
            AddButton({"T_MENU_RECHARGE_TRAP", "ipad_icon_recharge.png", Recharge});
        AddButton({"T_MENU_SHOW_TRAPS_OVERLAY", "ipad_icon_show_traps.png", ShowTraps, true});
    }
    static void Recharge()
    {
        if (Sl::Get<TrapManager>()->GetMaxSlots() > 0)
            return ShowCreateCharges("GuiMenu_ChargeTrap");
        Shop2Dialog::ShowArsenal("GuiMenu_ChargeTrap");
    }
};

// Events

class GuiMenuTopEvent final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendUpgrade(const GameBuilding&) override {}
    void AppendFunctional(const GameBuilding&) override
    {
        AddButton({"T_HERO_BUTTON", "ipad_icon_add_heroes.png", OpenHero});
        if (!Sl::Get<TopEventManager>()->IsEnabled())
            return;
        AddButton({"T_UPGRADE", "ipad_icon_build.png", WithBuilding([](GameBuilding& found) { ShowUpgrade(found); })});
        AddButton({"T_GIFTS", "ipad_icon_event_gift.png", OpenGifts});
        AddButton({"T_TOURNAMENT", "ipad_icon_event_tournament.png", OpenTournament});
    }
    static void OpenHero()
    {
        TavernHeroInfo::Show(Sl::Get<TopEventManager>()->GetTopEventInfo().heroId, false, nullptr);
    }
    static void OpenGifts()
    {
        // TODO(TopEventGifts): Show(false).
    }
    static void OpenTournament()
    {
        // TODO(TopEventTournamentDialog): Show() while the top event's IsTournamentActive() and
        // CanParticipateInTournament(), else TopEventStub::Show().
    }
};

class GiftBuildingGuiMenu final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        const bool closed = Sl::Get<GiftBuildingsManager>()->IsPromoEventActive();
        if (!closed && GiftBuildingsManager::IsBuildingFarmed(&building))
            return;
        if (GuiMenuButton* button = AddButton({"T_COLLECT", "gift_icon.png", WithBuilding(Open)}))
            button->SetEnabled(!closed);
    }
    static void Open(GameBuilding&)
    {
        // TODO(PromoRewardDialog): ShowGiftBuildingGift with the building's server id.
    }
};

// Walls

/// Of one wall, or of a row that is selected as a whole.
class GuiMenuWall final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    bool IsRow() const { return GetServerId() == GameBuildingGroup::c_serverId; }

    void AppendInfo(const GameBuilding& wall) override
    {
        if (!IsRow())
            GuiMenuBasic::AppendInfo(wall);
    }
    void AppendUpgrade(const GameBuilding& wall) override
    {
        if (!IsRow() && !wall.IsInConstruction())
            AppendUpgradeButton(wall);
    }
    void AppendFunctional(const GameBuilding&) override
    {
        AddButton({IsRow() ? "T_SELECT_ROW2" : "T_SELECT_ROW", "select_row.png", OnMap(&HomeMapLayer::SelectGroup)});
        if (IsRow())
            AddButton({"T_ROTATE", "rotate_row.png", OnMap(&HomeMapLayer::RotateGroup)});
    }
    void AppendAdvertise(const GameBuilding&) override {}
    void AppendLabels(const GameBuilding& wall) override
    {
        if (!IsRow())
            GuiMenuBasic::AppendLabels(wall);
    }

    static Action OnMap(void (CustomizableMapLayer::*command)())
    {
        return [command] {
            if (HomeMapLayer* layer = gc()->GetHomeMapLayer())
                (layer->*command)();
        };
    }
};

template <class Menu>
std::unique_ptr<IGuiMenu> Make(const GameBuilding& building)
{
    return std::make_unique<Menu>(building);
}
} // namespace

std::unique_ptr<IGuiMenu> GuiLayerMenus::Create(const GameBuilding& building)
{
    using namespace BuildingTypes;
    const int type = building.GetTypeId();
    const bool raised = building.GetLevel() > 0;
    const bool completed = building.GetBuildingInfo().IsCompleted();
    const bool hasProduced =
        building.GetBuildingInfo().GetVolume() > 0 && BuildingManager::GetResourceProduction(type, building.GetLevel());
    const auto is = [&](Class wanted) { return GameBuildingHelpers::BuildingHasClass(building, wanted); };

    // The first that suits.
    const std::pair<bool, decltype(&Make<GuiMenuBasic>)> menus[] = {
        {type == c_wall, Make<GuiMenuWall>},
        {type == c_clanHouse, Make<GuiMenuClanHall>},
        {type == c_tavern && raised, Make<GuiMenuTavern>},
        {is(Class::RubyChest), Make<GuiMenuRubyChest>},
        {is(Class::RewardCart), Make<GuiMenuRewardCart>},
        {is(Class::Lab) && completed, Make<GuiMenuResearch>},
        {is(Class::Staff), Make<GuiMenuArmy>},
        {hasProduced && completed, Make<GuiMenuCollectable>},
        {is(Class::Region) && type < 1000, Make<GuiMenuRegion>},
        {is(Class::Trap) && completed, Make<GuiMenuTrap>},
        {is(Class::Arsenal) && completed, Make<GuiMenuArsenal>},
        {is(Class::TopEvent) && raised, Make<GuiMenuTopEvent>},
        {is(Class::Warehouse), Make<GuiMenuWarehouse>},
        {is(Class::Townhall), Make<GuiMenuTownhall>},
        {is(Class::Jeweler), Make<GuiMenuJeweler>},
        {is(Class::Gift) && completed && !GiftBuildingsManager::IsBuildingFarmed(&building), Make<GiftBuildingGuiMenu>},
        {(type == c_spellHouse || is(Class::Barracks)) && completed, Make<GuiMenuTrain>},
    };
    for (const auto& [suits, make] : menus)
    {
        if (suits)
            return make(building);
    }
    return Make<GuiMenuBasic>(building);
}

std::unique_ptr<IGuiMenu> GuiLayerMenus::CreatePtr(const GameBuilding& building, std::shared_ptr<GameCore::Map> map)
{
    std::unique_ptr<IGuiMenu> menu = Create(building);
    menu->SetMap(std::move(map));
    menu->Fill(building);
    return menu;
}
