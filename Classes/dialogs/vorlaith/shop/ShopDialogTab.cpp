/*
 * Shows one shop category as a strip of cards, with the player's resources beside it, and reports
 * how the category is opened and left. Creation sets the type, which drops the old cards, runs the
 * filler for that category and lines up the result; only then can a card be scrolled to. The card
 * list owns the cards in strip order. Connections that belong to the present cards are kept apart
 * from those of the tab, so that a change of type ends only the former. A cancelled sale swaps a
 * single card, while a changed construction boost reopens the whole shop.
 */
#include "dialogs/vorlaith/shop/ShopDialogTab.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/Screen.h"
#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/shop/ShopItem.h"
#include "dialogs/vorlaith/shop/ShopItemProtection.h"
#include "dialogs/vorlaith/shop/ShopItemResources.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Strips.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/village/BuildingManager.h"
#include "schemas/buildings_generated.h"
#include "top_event/TopEventManager.h"

#include <algorithm>

CCB_CLASS(ShopDialogTab);

using engine::RefPtr;
using Lib::Buildings::Class;
using Lib::Buildings::ShopGroup;

namespace
{
constexpr int c_sandCastleLevel = 12; // from which sand is shown even without a store for it

/// Null for a building that isn't offered now.
ShopDialogTabElement* MakeBuildingCard(const Lib::Buildings::Type& type)
{
    const int id = type.id();
    const int voucher = TopEvent().GetResourceIdByBuildingTypeId(id);
    // A building tied to a voucher is offered only while the player holds at least one; an id of 0
    // or less means there is no such tie.
    if (voucher > 0 && gc()->GetGameInfo().GetResource(voucher) <= 0)
        return nullptr;
    if (type.buildingClass() == Class::Gift)
        return GiftBuildingShopItem::CreateAndFill(id);
    if (type.buildingClass() != Class::Builder)
        return ShopItem::CreateAndFill(id);

    // For builders the limit is checked here, and null lets FillBuildings go on to the next hut.
    if (!Buildings().CanHaveMoreBuildings(id))
        return nullptr;
    // The plain card also steps in when a sale is on but its card couldn't be made.
    ShopDialogTabElement* sale =
        Sl::Get<SaleDayManager>()->IsBuilderSaleActive() ? ShopItemAction::CreateAndFill(id) : nullptr;
    return sale ? sale : ShopItem::CreateAndFill(id);
}
} // namespace

ShopDialogTab* ShopDialogTab::CreateTab(const std::string& source, TabType type, int elementId)
{
    auto* tab = Dialogs().Create<ShopDialogTab>("shop_dialog2_tab.ccbi");
    if (!tab)
        return nullptr;
    // Source and type have to be set before Report, which sends both, and SetType has to build the
    // cards before one can be found and centred.
    tab->m_source = source;
    tab->SetType(type);
    tab->Report("open", {{"lot id", std::to_string(elementId)}});
    tab->ScrollToElement(elementId);
    return tab;
}

ShopDialogTab::~ShopDialogTab()
{
    // TryGet, because the tab may be destroyed when the manager is already gone. Categories
    // without a building group have nothing to mark.
    auto* markers = Sl::TryGet<BuildMarkersManager>();
    if (const ShopGroup group = Shop2Dialog::GetGroupByTab(m_type); markers && group != ShopGroup::None)
        markers->SetGroupAsShown(group);
}

void ShopDialogTab::OnLoaded()
{
    m_itemsScroll->setDelegate(this);
    m_labelResourcesCaption->setString(tr("T_YOUR_RES_SHOP"));
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) { UpdateResources(); }));
    UpdateResources();
}

void ShopDialogTab::OnAdded()
{
    utils::sound::PlayOpenSound();
    AddDelegateWithCloseWide();
}

void ShopDialogTab::UpdateResources()
{
    const BuildingManager& village = Buildings();
    ResourceMap held;
    for (const int id : {c_resourceStarMoney, c_resourceGold, c_resourceFood, c_resourceSand})
        held[id] = gc()->GetGameInfo().GetResource(id);
    // Sand disappears only if both conditions hold: at castle level 11 without a store it is
    // hidden, at level 11 with a store or from level 12 on it is shown.
    if (village.GetMaxResource(c_resourceSand) <= 0 && village.GetCastleLevel() < c_sandCastleLevel)
        held.erase(c_resourceSand);
    CostGuiHelper{.m_node = m_nodeResourcesHolder.GetNode(),
                  .m_cost = &held,
                  .m_fontSize = 24,
                  .m_formatter = FormatGrouped,
                  .m_spacing = int(30 * utils::GetResolutionScale())}
        .FitIntoNode();
}

// The cards

void ShopDialogTab::SetType(TabType type)
{
    // Stored first, since FillBuildings reads the group from m_type.
    m_type = type;
    UpdateLabel(m_labelCaption, Shop2Dialog::GetCaption(type));
    // Connections go before the cards they belong to. The list and the scroll view both hold the
    // old cards, so both are emptied.
    m_cardConnections.ClearConnections();
    m_cards.clear();
    m_itemsScroll->removeAllChildren();

    if (type == TabType::Resources)
        FillResources();
    else if (type == TabType::Shields)
        FillProtection();
    else if (Shop2Dialog::GetGroupByTab(type) != ShopGroup::None)
        FillBuildings();

    // The text is chosen by type but shown only if the filler added no card. For resources that
    // means no pack fitted.
    const char* whyEmpty = type == TabType::Resources ? "T_RESOURCE_STORE_FULL" : "T_SHOP_NOTHING_HERE";
    m_labelNoContent->setString(m_cards.empty() ? tr(whyEmpty) : "");
    LineUpInStrip(*m_itemsScroll, m_cards);
}

void ShopDialogTab::FillBuildings()
{
    const Lib::BuildingLib& lib = BuildingTable();
    const auto* classes = lib.GetTypesForGroup(Shop2Dialog::GetGroupByTab(m_type));
    // Without the library the list stays empty, and SetType shows its text for an empty category.
    if (!QX_ASSERT(classes && lib.GetAllBuildings(), "Buildings Lib is not inited"))
        return;
    ShopController& shop = Shop();
    // Kept with the card connections, so that only a building category listens and the next
    // SetType ends it.
    m_cardConnections.AddConnection(shop.GetBpBoostMismatchConnection().Connect([this] { OnBoostMismatch(); }));
    shop.ExpectNewBuildingBoost(Boosts().GetBoostedConstructionPercent());

    for (const Lib::Buildings::Info* building : *lib.GetAllBuildings())
    {
        const Lib::Buildings::Type* type = building->type();
        if (!type || type->hiddenInShop() ||
            std::find(classes->begin(), classes->end(), type->buildingClass()) == classes->end())
            continue;
        // Builders are hired one after the other: a dearer hut waits until the cheaper one stands.
        if (type->buildingClass() == Class::Builder &&
            std::ranges::any_of(m_cards, [](const auto& card) { return card->IsBuilder(); }))
            continue;
        // Null also matters for the builder rule above: a hut that was refused adds no card, so
        // the next builder in the library still gets its chance.
        ShopDialogTabElement* card = MakeBuildingCard(*type);
        if (!card)
            continue;
        m_cards.emplace_back(card);
        // The id is captured rather than the card, and the card is looked up again when it is
        // needed.
        m_cardConnections.AddConnection(
            card->GetActionCanceledSignal().Connect([this, id = type->id()] { OnActionCanceled(id); }));
    }

    // False sorts before true, hence the negations: available cards first, then builders, the
    // event's building, free ones and at last the lower id. An available event building 40 with a
    // price therefore stands before an available free building 5, because the event field is
    // compared first. The id settles ties, so the order doesn't depend on the sort being stable.
    std::ranges::sort(m_cards, {}, [eventBuilding = TopEvent().GetEventBuildingId()](const auto& card) {
        return std::tuple(!card->IsAvailable(), !card->IsBuilder(), card->GetTypeId() != eventBuilding, !card->IsFree(),
                          card->GetTypeId());
    });
}

void ShopDialogTab::FillResources()
{
    for (const Lib::ResourcePack& pack : Lib::Loc::Get<Lib::ResourceLib>()->GetResourcePacks())
    {
        // Packs that don't fit get no card; the others keep the library's order.
        if (!ShopItemResources::Fits(pack))
            continue;
        if (auto* card = Dialogs().Create<ShopItemResources>("shop_item_resources.ccbi"))
        {
            card->SetLot(pack);
            m_cards.emplace_back(card);
        }
    }
}

void ShopDialogTab::FillProtection()
{
    for (const Protection& shield : gc()->GetGameLib()->GetProtectionTypes())
    {
        // A shield without an asset key isn't offered.
        if (shield.assetKey.empty())
            continue;
        if (auto* card = Dialogs().Create<ShopItemProtection>("shop_item_protection.ccbi"))
        {
            card->SetLot(shield);
            m_cards.emplace_back(card);
        }
    }
}

// Gives the first card with that id, or null. The pointer doesn't own the card; m_cards does.
ShopDialogTabElement* ShopDialogTab::FindCard(int id) const
{
    const auto found = std::ranges::find(m_cards, id, [](const auto& card) { return card->GetTypeId(); });
    return found == m_cards.end() ? nullptr : found->get();
}

void ShopDialogTab::ScrollToElement(int id)
{
    ShopDialogTabElement* card = FindCard(id);
    if (!card)
        return;
    CentreInStrip(*m_itemsScroll, *card);
    // Only plain building cards can blink; the other kinds are just centred.
    if (auto* plain = dynamic_cast<ShopItem*>(card))
        plain->Blink();
}

void ShopDialogTab::scrollViewDidScroll(engine::ScrollView* view)
{
    // A remainder of up to 1 counts as the end of the strip, so a rounding error doesn't light an
    // arrow.
    m_spriteMoreLeft->setVisible(HiddenAtLeft(*view) > 1);
    m_spriteMoreRight->setVisible(HiddenAtRight(*view) > 1);
}

void ShopDialogTab::OnActionCanceled(int typeId)
{
    // Put off because the signal comes from the card that is to be replaced. The id in the timer's
    // name keeps two cards cancelled in the same frame apart.
    scheduleOnce([this, typeId](float) { ReplaceSaleCard(typeId); }, 0,
                 "ShopDialogTab::OnActionCanceled" + std::to_string(typeId));
}

void ShopDialogTab::ReplaceSaleCard(int typeId)
{
    // If the card is gone or no plain one can be made, the strip stays as it is.
    ShopDialogTabElement* old = FindCard(typeId);
    ShopItem* plain = old ? ShopItem::CreateAndFill(typeId) : nullptr;
    if (!plain)
        return;
    old->setZ(999); // it hides itself in a moment
    // The strip isn't lined up again, so the new card takes over the old one's place by hand. It
    // starts 3 percent too large and settles within 0.1 seconds.
    plain->setPosition(old->position());
    plain->setScale(1.03f);
    plain->runAction(engine::easeOut(engine::ScaleTo::create(0.1f, 1), 2));
    m_itemsScroll->addChild(plain);
    // Keeps the index in the list, so FindCard gives the new card from now on. The old one lives
    // on as a child of the scroll view until it is removed there.
    std::ranges::replace(m_cards, RefPtr<ShopDialogTabElement>(old), RefPtr<ShopDialogTabElement>(plain));
}

void ShopDialogTab::OnBoostMismatch()
{
    // A tab that isn't on stage must not close the windows that are.
    if (!isRunning())
        return;
    Dialogs().CloseAllDialogs();
    Shop2Dialog::ShowShopDialog("Reopen", m_type, -1);
}

// Leaving

void ShopDialogTab::Report(const char* action, StatManager::Parameters parameters) const
{
    // Inserting into a map doesn't overwrite, so a key given by the caller wins over the common
    // one.
    parameters.insert({{"info_action", action}, {"tab type", std::to_string(int(m_type))}, {"source", m_source}});
    gc()->GetStatManager()->Event("ShopDialogTab", parameters);
}

void ShopDialogTab::OnParentClose(Connectable<>& parentClosed)
{
    m_connections.AddConnection(parentClosed.Connect([this] {
        // Leaving by the back button was already reported by OnBack, and the shop closing
        // afterwards must not count as a second exit.
        if (!m_closedByBack)
            Report("close");
    }));
}

void ShopDialogTab::OnBack()
{
    Report("back");
    m_closedByBack = true;
    Close();
}

void ShopDialogTab::onKeyBackPressed()
{
    // During a tutorial the back key obeys the same lock as the back button on screen.
    if (!Shop2Dialog::IsLockedByTutorial(GetWindowName(), "m_backButton"))
        Close();
}

void ShopDialogTab::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
    m_backSignal.Call();
}
