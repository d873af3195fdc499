/*
 * Turns a promo action into what the player sees of it: the picture and texts for the sales list,
 * and the content of the window that greets him with a sale. The functions branch on the action's
 * type, and a clover with an asset of its own takes its themed picture and texts before the
 * general ones are considered. For the window the managers are asked again whether the sale still
 * runs, the roulette excepted, and no content means no window. CreatePresentation then marks the
 * sale as pending in the controller, hides the promo button and lets the closing window hand
 * control back.
 */
#include "promo_actions/PromoActionLook.h"

#include "common/engine_extras/DialogAtlasLoader.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "consumables/SaleDayManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/gamelib/treasures/RouletteLib.h"
#include "game_logic/village/BuildingManager.h"
#include "promo_actions/PromoActionPresentation.h"
#include "promo_actions/PromoActionsController.h"
#include "promo_actions/PromoActionsManager.h"
#include "top_event/ElixirSaleManager.h"
#include "top_event/TopEventManager.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include "schemas/buildings_generated.h"

using namespace utils::string;

namespace
{
using Type = PromoAction::Type;
using Look = PromoActionPresentationType;
using Content = std::optional<PromoActionPresentation::Content>;

// The builder

std::string BuilderText(const BuilderSalePromoEventData& sale, const char* name, const char* fallback)
{
    // Both the key found in the event and the fallback are translation keys, so either way the
    // result goes through tr.
    const std::string* key = sale.GetString(name);
    return tr(key ? *key : fallback);
}

Content PresentBuilder()
{
    const BuilderSalePromoEventData* sale = Sl::Get<SaleDayManager>()->GetActiveBuilderSaleData();
    const Lib::BuildingLib& buildings = BuildingTable();
    for (const int typeId : Lib::Each(buildings.GetBuilderIds()))
    {
        // The first builder's house that the player can still build is the one presented. Without
        // a sale each house is skipped, and the loop ends in empty content just as when he owns
        // them all.
        if (!sale || !Buildings().CanHaveMoreBuildings(typeId))
            continue;
        std::string amount;
        if (const Lib::Buildings::Level* level = buildings.GetBuildingLevel(typeId, 1))
        {
            // The full price is the first level's cost converted to c_resourceStarMoney. A sale
            // price in another resource can't be compared with it, so full is then set against
            // full, which gives "0%".
            const Lib::Resources* cost = Lib::AtLevel(level->costs(), 1);
            const int64_t full = cost ? utils::gift::GetResourceValue(cost, c_resourceStarMoney, true) : 0;
            const bool inRubies = sale->upgradeCost.resourceId == c_resourceStarMoney;
            amount = promo::GetDiscountText(inRubies ? sale->upgradeCost.amount : full, full);
        }
        return {{Look::Builder, BuilderText(*sale, "title", "T_BUILDERS_DAY"), tr("T_SALE_ICON"), "", amount}};
    }
    return {};
}

// Clovers

void LoadFrames(const CloverData& clover)
{
    // For the asset "Spring" this asks for "CloverSpring,CloverSpring.sfli". It has to happen
    // before a sprite is made from the frames, so the callers load first and pass the picture's
    // name on afterwards.
    DialogAtlasLoader::LoadLists("Clover" + clover.asset + ",Clover" + clover.asset + ".sfli");
}

std::string ThemedText(const char* prefix, const CloverData& clover)
{
    // The key ends in the asset in capitals: "Spring" with "T_CLOVER_TITLE_" gives
    // "T_CLOVER_TITLE_SPRING". The multiplier goes along as the text's argument.
    return tr(prefix + ToUpper(clover.asset), FormatDecimal(clover.multiplier, 1));
}

promo::Texts PlainCloverTexts(Type type)
{
    if (type == Type::CloverNewbie)
        return {tr("T_NEWBIE_CLOVER_HEADER"), tr("T_NEWBIE_CLOVER_DESC")};
    if (type == Type::Clover44)
        return {tr("T_OLDIE_CLOVER_HEADER"), tr("T_OLDIE_CLOVER_DESC")};
    // What is left here is CloverMass, as the callers pass nothing but the three clover types.
    return {tr("T_SCROLL_CLOVER_HEADER"), tr("T_SCROLL_CLOVER_DESC")};
}

Content PresentClover(Type type)
{
    const CloverManager& clovers = Clovers();
    // Both newbie types are sold as NewbieBilling; what tells them apart is the pseudo newbie
    // check below.
    const CloverData* clover =
        clovers.GetActiveClover(type == Type::CloverMass ? CloverKind::EventBilling : CloverKind::NewbieBilling);
    if (!clover)
        return {};
    // Present passes a newbie's clover as CloverNewbie, and this turns it into Clover44 for a
    // pseudo newbie. He then gets the other plain title, and the look of CloverMass instead of
    // CloverNewbie.
    if (type == Type::CloverNewbie && clovers.IsPseudoNewbie(clover->typeId))
        type = Type::Clover44;

    const float factor = clover->multiplier;
    // From a factor of 2 on the gain is written as a multiple, below it as a percentage: 2.5
    // becomes "x2.5", while 1.5 becomes (1.5 - 1) * 100, so "+50%".
    PromoActionPresentation::Content content{
        .type = type == Type::CloverNewbie ? Look::CloverNewbie : Look::CloverMass,
        .title = clover->asset.empty() ? PlainCloverTexts(type).title : ThemedText("T_CLOVER_TITLE_", *clover),
        .discountText = tr("T_SALE"),
        .amountText = factor >= 2 ? "x" + FormatDecimal(factor, 1) : "+" + FormatDecimal((factor - 1) * 100, 0) + "%"};
    // Without an asset the icon name stays empty, and the window falls back on the animated clip
    // of its type.
    if (!clover->asset.empty())
    {
        LoadFrames(*clover);
        content.iconName = "clover_" + clover->asset;
    }
    return content;
}

// Bundles

std::shared_ptr<const Lib::BigBundleConfig> ConfigOf(const PromoAction& action)
{
    // For a big bundle the ident is its key in the table. The table knows its config whether or
    // not the bundle is on offer, so a caller who cares must check that separately.
    return SaleBundleTable().GetBigBundle(action.ident);
}

std::string BigBundleTitle(const PromoAction& action)
{
    // A title in the config wins. Otherwise the title is picked by number: id 3 gives
    // "T_BIG_BUNDLE_TITLE_3".
    if (const auto config = ConfigOf(action); config && !config->title.empty())
        return tr(config->title);
    return tr("T_BIG_BUNDLE_TITLE_" + std::to_string(SaleBundles().GetBigBundleTitleId(action.ident)));
}

Content PresentBigBundle(const PromoAction& action)
{
    static const std::map<std::string, Look> looks = {
        {"Hero11", Look::Hero11}, {"Hero12", Look::Hero12}, {"Hero13", Look::Hero13},     {"Hero14", Look::Hero14},
        {"Hero28", Look::Hero28}, {"Hero71", Look::Hero71}, {"Catalyst", Look::Catalyst},
    };
    // Only a bundle that the manager lists at present gets a window; its entry in the table is not
    // enough.
    const auto config = SaleBundles().GetBigBundles().contains(action.ident) ? ConfigOf(action) : nullptr;
    if (!config)
        return {};
    const auto look = looks.find(config->presentationTag);
    const std::string& header = config->presentationHeader;
    // A tag missing from the map gets the general Bundle look. The tag also names a picture,
    // "bundle_Hero11" for instance, and if that picture exists the window prefers it to the clip
    // of the look.
    return {{.type = look != looks.end() ? look->second : Look::Bundle,
             .title = BigBundleTitle(action),
             .shortText = tr(header.empty() ? "T_BIG_BUNDLE_DEFAULT_PRESENTATION_HEADER" : header),
             .iconName = "bundle_" + config->presentationTag}};
}

// The roulette

std::string RouletteAsset(const PromoAction& action)
{
    return RouletteTable().GetActiveAsset(action.ident);
}

/// That of the running roulette, if it has one of its own.
std::string RouletteText(const std::string& key, const PromoAction& action)
{
    const std::string asset = RouletteAsset(action);
    const std::string ownKey = key + "_" + asset;
    // When tr gives back the key itself, there is no such text. So "T_PROMO_ROUL_ICON" with the
    // asset "gold" first tries "T_PROMO_ROUL_ICON_gold" and then falls back on the general key.
    return tr(asset.empty() || tr(ownKey) == ownKey ? key : ownKey);
}

std::string GetPictureId(const PromoAction& action)
{
    // This has to come before the switch, whose clover cases would otherwise give a themed clover
    // the general picture.
    if (const CloverData* clover = promo::FindThemedClover(action))
    {
        LoadFrames(*clover);
        return "PromoClover" + clover->asset + ".png";
    }
    switch (action.type)
    {
    case Type::BuilderSale:
        return "promo_builder.png";
    case Type::CitadelRunesBilling:
        return "promo_citadel_runes.png";
    case Type::TopEventBilling:
        return "promo_top_event_resource.png";
    case Type::CloverNewbie:
    case Type::Clover44:
        return "promo_clover_newbie.png";
    case Type::CloverMass:
        return "promo_clover_mass.png";
    case Type::SaleBundleBig:
        // A big bundle without a config or an image shares the picture of the ordinary bundles
        // below.
        if (const auto config = ConfigOf(action); config && !config->image.empty())
            return config->image;
        [[fallthrough]];
    case Type::SaleBundle:
        return "promo_bundle.png";
    case Type::Offer:
        return "promo_offer.png";
    case Type::Roulette:
        return RouletteAsset(action).empty() ? "promo_roulette.png"
                                             : "promo_roulette_" + RouletteAsset(action) + ".png";
    case Type::PvpEvent:
        // The ident is part of the file name, so a new kind of event needs a picture named after
        // it.
        return "promo_pvp_" + action.ident + ".png";
    case Type::ElixirSale:
        return "promo_elixir.png";
    default:
        return {};
    }
}

Content Present(const PromoAction& action)
{
    // Serves the sales whose texts are fixed. The discount and the amount stay empty, and a sale
    // that doesn't run gives no content.
    const auto plain = [](bool runs, Look look, const char* title, const char* shortText, const char* icon = "") {
        return runs ? Content({look, tr(title), "", tr(shortText), "", icon}) : std::nullopt;
    };
    switch (action.type)
    {
    case Type::BuilderSale:
        return PresentBuilder();
    case Type::CitadelRunesBilling:
        return plain(Citadel().GetBillingInfo().CanShow(), Look::CitadelRunes, "T_RUNES_SALE_HEADER",
                     "T_RUNES_SALE_CTA");
    case Type::TopEventBilling:
        return plain(TopEvent().IsEventBillingAvailable(), Look::TopEvent, "T_EVENT_RES_SALE_HEADER",
                     "T_EVENT_RES_SALE_FLAG", "topevent_billing");
    case Type::CloverNewbie:
    case Type::CloverMass:
        return PresentClover(action.type);
    case Type::SaleBundle:
        // One bundle on offer is enough: the window speaks of bundles in general and doesn't look
        // at the action's id.
        return plain(!SaleBundles().GetBundles().empty(), Look::Bundle, "T_BUNDLE_TITLE_1",
                     "T_BIG_BUNDLE_DEFAULT_PRESENTATION_HEADER");
    case Type::SaleBundleBig:
        return PresentBigBundle(action);
    case Type::Offer: {
        const EventScheduleInfo* run = PromoCalendar().GetCurrentEvent(PromoTypes::Offer);
        return plain(run && run->eventId > 0 && run->IsActive(), Look::Offer, "T_PROMO_OFFER", "T_PROMO_OFFER_CTA",
                     "offer");
    }
    case Type::Roulette:
        // The roulette is presented without a check that it runs. Its icon name stays empty
        // without an asset, which leaves the Roulette clip.
        return {{.type = Look::Roulette,
                 .title = RouletteText("T_PROMO_ROULETTE_TITLE", action),
                 .shortText = RouletteText("T_PROMO_ROUL_ICON", action),
                 .iconName = RouletteAsset(action).empty() ? "" : "roulette_" + RouletteAsset(action)}};
    case Type::ElixirSale:
        // The TopEvent look is borrowed here. It has no clip, so the window has an icon only if
        // the picture for "topevent_elixir" exists.
        return plain(Sl::Get<ElixirSaleManager>()->GetActiveSale(), Look::TopEvent, "T_PROMO_ELIXIRSALE_TITLE",
                     "T_SALE_ICON", "topevent_elixir");
    // PvpEvent and Clover44 end here too and get no window of their own.
    default:
        return {};
    }
}
} // namespace

std::string promo::GetDiscountText(int64_t price, int64_t fullPrice)
{
    // The price is first turned into a whole percentage of the full one, rounded down: 30 of 40 is
    // 75, which gives "25%", and 1 of 3 is 33, which gives "67%". A full price of 0 skips the
    // division and gives "100%".
    return std::to_string(100 - (fullPrice == 0 ? 0 : price * 100 / fullPrice)) + "%";
}

const CloverData* promo::FindThemedClover(const PromoAction& action)
{
    // Other sales use the id for something else, a bundle for its own number, so it must not be
    // looked up among the clovers unless the type is one of these.
    if (action.type != Type::CloverNewbie && action.type != Type::Clover44 && action.type != Type::CloverMass)
        return nullptr;
    const CloverData* clover = Clovers().GetCloverByTypeId(action.id);
    return clover && !clover->asset.empty() ? clover : nullptr;
}

promo::Texts promo::GetTexts(const PromoAction& action)
{
    if (const CloverData* clover = FindThemedClover(action))
        return {ThemedText("T_CLOVER_TITLE_", *clover), ThemedText("T_CLOVER_DESC_", *clover)};
    switch (action.type)
    {
    case Type::BuilderSale: {
        // The sale of the second builder has no event, and speaks in the general words.
        const BuilderSalePromoEventData* sale = Sl::Get<SaleDayManager>()->GetActiveBuilderSaleData();
        if (!sale)
            return {tr("T_BUILDERS_DAY"), tr("T_BUILDERS_DAY_DESCR")};
        return {BuilderText(*sale, "title", "T_BUILDERS_DAY"),
                BuilderText(*sale, "description", "T_BUILDERS_DAY_DESCR")};
    }
    case Type::CitadelRunesBilling:
        return {tr("T_RUNES_SALE_HEADER"), tr("T_RUNES_SALE_DESC")};
    case Type::TopEventBilling:
        return {tr("T_EVENT_RES_SALE_HEADER"), tr("T_EVENT_RES_SALE_DESC")};
    case Type::CloverNewbie:
    case Type::Clover44:
    case Type::CloverMass:
        return PlainCloverTexts(action.type);
    case Type::SaleBundle:
        return {tr("T_BUNDLE_TITLE_1"), tr("T_BUNDLE_PROMO_DESC")};
    case Type::SaleBundleBig: {
        const auto config = ConfigOf(action);
        // The config may be null here: BigBundleTitle looks it up for itself, and the description
        // falls back on the general one.
        return {BigBundleTitle(action),
                tr(config && !config->promoHeader.empty() ? config->promoHeader : "T_BUNDLE_PROMO_DESC")};
    }
    case Type::Offer:
        return {tr("T_PROMO_OFFER_TITLE"), tr("T_PROMO_OFFER_DESC")};
    case Type::Roulette:
        return {RouletteText("T_PROMO_ROULETTE_TITLE", action), RouletteText("T_PROMO_ROULETTE_DESC", action)};
    case Type::PvpEvent:
        // The ident is part of both keys: an ident "X" needs the texts "T_PROMO_X_TITLE" and
        // "T_PROMO_X_DESC".
        return {tr("T_PROMO_" + action.ident + "_TITLE"), tr("T_PROMO_" + action.ident + "_DESC")};
    case Type::ElixirSale:
        return {tr("T_PROMO_ELIXIRSALE_TITLE"), tr("T_PROMO_ELIXIRSALE_DESC")};
    default:
        return {};
    }
}

engine::Sprite* PromoActionsController::GetActionSprite(const PromoAction& action) const
{
    return utils::image::CreateSpriteWithId(GetPictureId(action));
}

PromoActionPresentation* PromoActionsController::CreatePresentation(const PromoAction& action)
{
    const Content content = Present(action);
    // Null comes either from a sale with nothing to present or from a window that couldn't be
    // made. In both cases the controller's state stays as it was and the button keeps its turn.
    PromoActionPresentation* window = content ? PromoActionPresentation::Create(*content) : nullptr;
    if (!window)
        return nullptr;
    // While this is set, UpdateAction shows no sale on the button. OnPresentationClosed clears it,
    // so it may be set only once a window exists that will call back.
    m_pendingPresentation = action;
    // The action is captured by value, since the caller's object may be gone by the time the
    // window closes.
    window->SetCloseCallback([action] {
        if (auto* controller = Sl::TryGet<PromoActionsController>()) // a window may outlive the game
            controller->OnPresentationClosed(action);
    });
    // An empty action has the type Undefined, which makes the button hide itself until the window
    // has handed over.
    m_actionSignal.Call({});
    return window;
}
