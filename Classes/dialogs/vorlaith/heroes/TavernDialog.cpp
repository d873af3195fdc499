/*
 * Runs the tavern's window, with heroes on one tab and a shop on the other. OnLoaded fills both
 * and then connects to the signals for resources, heroes and buildings, which refresh the counter
 * and, while the shop is in view, the resources. m_stateNodeBody holds the current tab; a new
 * touch, a resource change and the update of each frame ask it before they act. Once all that the
 * shop sells is held up to its cap, m_isShopFull is set, and the resources are no longer
 * refreshed.
 */
#include "dialogs/vorlaith/heroes/TavernDialog.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/Time.h"
#include "dialogs/vorlaith/heroes/TavernDialogItem.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "dialogs/vorlaith/heroes/TavernLockedPlugDialog.h"
#include "engine/input/Touch.h"
#include "engine/layout/Reader.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "schemas/rewards_generated.h"
#include "schemas/units_generated.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

using engine::Event;
using engine::Touch;
using engine::Vec2;
using std::to_string;
using tavern::Held;

CCB_CLASS(TavernDialog);

namespace
{
constexpr float c_margin = 14;    // before the first hero and after the last
constexpr float c_dragSlack = 20; // layout units that a finger may slip on a hero
constexpr float c_resourceGap = 20;

void Report(const StatManager::Parameters& parameters)
{
    gc()->GetStatManager()->Event("TavernDialogNew", parameters);
}

/// The heroes that the tavern may ever have, the plainest first.
std::vector<int> ListHeroes()
{
    std::vector<std::tuple<int, int, int>> heroes; // tier, stones, id
    const auto* units = Lib::Loc::Get<Lib::UnitLib>();
    for (const int id : ResearchManager::GetUnitsForBuildingType(BuildingTypes::c_tavern))
    {
        const Lib::Units::Type* type = units->GetUnitType(id);
        const Lib::Units::Level* first = units->GetUnitLevel(id, 1);
        if (type && type->hero() && !type->hero()->eventHero() && first)
            heroes.emplace_back(type->hero()->tier(), first->heroLevelResource(), id);
    }
    // Tuples compare by tier, then stones, then id, so heroes that are alike in the first two
    // still have a fixed order.
    std::ranges::sort(heroes);
    std::vector<int> ids;
    for (const auto& hero : heroes)
        ids.push_back(std::get<2>(hero));
    return ids;
}

bool HoldsEverything()
{
    using enum Lib::RewardSubtype;
    return std::ranges::all_of(Lib::Loc::Get<Lib::ResourceLib>()->GetResourceTypes(), [](const auto& entry) {
        const auto& [id, type] = entry;
        const bool isSold =
            type.group == HeroShard || type.group == HeroFirstSkillShard || type.group == HeroSecondSkillShard;
        // Types of other groups pass at once. A single sold shard below its cap is enough for
        // false, such as 9 held with a cap of 10.
        return !isSold || Held(id) >= type.cap;
    });
}

std::string FormatTimeLeft(int64_t seconds)
{
    constexpr int c_day = 24 * 60 * 60;
    if (seconds < 1)
        return "0:00:00";
    // From 86400 seconds on formatTime writes the text; 86399 still goes to formatTimeHMS.
    return seconds >= c_day ? utils::timeFormat::formatTime(seconds) : utils::timeFormat::formatTimeHMS(seconds);
}
} // namespace

// Opening and closing

void TavernDialog::Show(bool closeCurrent)
{
    if (Buildings().GetCastleLevel() < BuildingTable().GetTavernUnlockTHLevel())
        TavernLockedPlugDialog::Show();
    else
        Dialogs().PushDialog(tavern::CreateWindow<TavernDialog>(),
                             closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
}

TavernDialog::~TavernDialog() = default;

void TavernDialog::OnLoaded()
{
    m_button_OnTabInactive->setZoomOnTouchDown(false);
    // Must be read before UpdateCounter first stretches the background, as it is the least size
    // from then on.
    m_counterSize = m_spriteCounterBg->contentSize();
    AddHeroes();
    AddResources();
    const std::array portals{&m_tavernShopItem1, &m_tavernShopItem2, &m_tavernShopItem3};
    const std::array slots{&m_shopItem1, &m_shopItem2, &m_shopItem3};
    // Portals count from 1 and shop items from 0, for the same three places.
    for (size_t i = 0; i < slots.size(); ++i)
    {
        (*portals[i])->SetSlot(int(i) + 1);
        (*slots[i])->SetIndex(i);
    }
    UpdateResources();
    // The window isn't running yet, so UpdateResources leaves the check for a full shop to this
    // line, which shows the end state without the animation.
    if (HoldsEverything())
        ShopFull(false);

    // Changes that come while the heroes are in view skip the resources; SelectShopTab catches up
    // on them.
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) {
        if (m_stateNodeBody->GetState() == Shop)
            UpdateResources();
        UpdateCounter();
    });
    m_heroesConnection = ::Heroes().GetNotifySignal().Connect([this] { UpdateCounter(); });
    m_buildingConnection = BuildingManager::GetUpdateSignal().Connect([this] { UpdateCounter(); });
    UpdateCounter();
}

void TavernDialog::OnStarted()
{
    Report({{"action", "open"}});
    SelectHeroesTab("dialogOpen");
    scheduleUpdate();
}

void TavernDialog::OnCloseInternal()
{
    Report({{"action", "close"}});
}

// Tabs

void TavernDialog::SelectTab(Tab tab)
{
    m_stateNodeBody->SetState(tab);
    m_labelTabActive->setString(tr(tab == Heroes ? "T_HEROES" : "T_SHOP"));
    m_labelTabInactive->setString(tr(tab == Heroes ? "T_SHOP" : "T_HEROES"));
    const bool showsTimer = tab == Shop && !m_isShopFull;
    m_stateNodePlashka->SetState(showsTimer ? 0 : m_stateNodePlashka->GetStateCount() - 1);
}

void TavernDialog::SelectHeroesTab(const char* source)
{
    Report({{"action", "tab"}, {"tab", "heroes"}, {"source", source}});
    SelectTab(Heroes);
}

void TavernDialog::SelectShopTab(const char* source, int id)
{
    // The tab comes first because update returns early outside the shop. The report comes last,
    // since UpdateResources may just have found the shop full.
    SelectTab(Shop);
    update(0);
    UpdateResources();
    Report({{"action", "tab"},
            {"tab", "shop"},
            {"source", source},
            {"id", to_string(id)},
            {"full", m_isShopFull ? "1" : "0"}});
}

void TavernDialog::OnTabInactive()
{
    utils::sound::PlayClickSound();
    if (m_stateNodeBody->GetState() == Heroes)
        SelectShopTab("tabClick", 0);
    else
        SelectHeroesTab("tabClick");
}

// Heroes

void TavernDialog::AddHeroes()
{
    const engine::Size view = m_scrollView->viewSize();
    float x = c_margin;
    float width = 0; // of a column
    for (const int heroId : ListHeroes())
    {
        TavernDialogItem* item = TavernDialogItem::CreateItem(heroId);
        if (!item)
            continue;
        // Heroes fill columns of two: the first of a pair goes up, the second below it, and x
        // moves on after the lower one.
        const bool isLower = m_heroItems.size() % 2 != 0;
        width = width > 0 ? width : item->GetCellSize().width;
        item->setScale(1);
        item->setPosition(x, isLower ? view.height / 2 : view.height);
        m_scrollView->addChild(item);
        m_heroItems.emplace_back(heroId, item);
        x += isLower ? width : 0;
    }
    // An odd count leaves the last column half filled, and x hasn't passed it yet. With five
    // heroes in columns 200 wide, x is 14 + 400 = 414 and the whole is 414 + 14 + 200 = 628.
    const float whole = x + c_margin + (m_heroItems.size() % 2 != 0 ? width : 0);
    m_scrollView->setContentSize({whole, view.height});
    const bool scrolls = whole - view.width > 1;
    m_scrollView->setScrollingEnabled(scrolls);
    m_spriteScrollLeft->setVisible(scrolls);
    m_spriteScrollRight->setVisible(scrolls);
}

void TavernDialog::UpdateCounter()
{
    const int count = ::Heroes().GetUpgradableItemsCount(false);
    m_nodeCounter->setVisible(count > 0);
    if (count < 1)
        return;
    m_labelCounter->setString(to_string(count));
    const float text = m_labelCounter->textSize().width * m_labelCounter->scaleX();
    // Grows once the text is wider than half the background: at 40 wide, a text of 10 keeps 40 and
    // one of 30 makes it 50.
    m_spriteCounterBg->setContentSize(
        {std::max(m_counterSize.width, m_counterSize.width / 2 + text), m_counterSize.height});
    m_labelCounter->setPositionX(m_spriteCounterBg->boundingBox().midX());
}

TavernDialogItem* TavernDialog::FindItem(const Vec2& place) const
{
    const Vec2 point = m_scrollView->container()->toNode(place);
    const Vec2 offset = m_scrollView->contentOffset();
    const engine::Size view = m_scrollView->viewSize();
    // The container moves by the offset, so at -300 with a view 800 wide the part in sight runs
    // from 300 to 1100. Heroes scrolled out of it can't be hit.
    if (!engine::Rect(-offset.x, -offset.y, view.width, view.height).contains(point))
        return nullptr;
    const auto found = std::ranges::find_if(
        m_heroItems, [&](const auto& entry) { return entry.second->boundingBox().contains(point); });
    return found == m_heroItems.end() ? nullptr : found->second.get();
}

bool TavernDialog::onTouchBegan(Touch* touch, Event*)
{
    Press(m_stateNodeBody->GetState() == Heroes ? FindItem(touch->location()) : nullptr);
    return true;
}

/// Lets go of the one before.
void TavernDialog::Press(TavernDialogItem* item)
{
    if (TavernDialogItem* old = std::exchange(m_pressedItem, item))
        old->ZoomOut();
    if (item)
        item->ZoomIn();
}

void TavernDialog::onTouchMoved(Touch* touch, Event*)
{
    // At a scale of 2 the finger may move just under 40 before the press is dropped. From then on
    // the touch counts as a drag, and its end opens nothing.
    const float slack = c_dragSlack * engine::Reader::resolutionScale;
    if (touch->startLocation().distance(touch->location()) >= slack)
        Press(nullptr);
}

void TavernDialog::onTouchEnded(Touch* touch, Event*)
{
    TavernDialogItem* pressed = m_pressedItem;
    Press(nullptr);
    // After a drag pressed is null, which matches no entry, as AddHeroes stores no null items.
    // Otherwise the finger must also leave the screen on the same hero.
    const auto hero = std::ranges::find(m_heroItems, pressed, [](const auto& entry) { return entry.second.get(); });
    if (hero == m_heroItems.end() || FindItem(touch->location()) != pressed)
        return;
    utils::sound::PlayClickSound();
    TavernHeroInfo::Show(hero->first, false, this);
}

// The shop

void TavernDialog::AddResources()
{
    m_labelShopResourcesTitle->setDimensions({0, 0});
    m_labelShopResourcesTitle->setString(tr("T_MY_RESOURCES"));
    m_nodeForShopResources->removeAllChildren();
    for (const int id : {c_resourceStarMoney, tavern::GetScrollId()})
    {
        TavernShopResourceItem* item = TavernShopResourceItem::create();
        if (!item)
            continue;
        item->setScale(1);
        m_nodeForShopResources->addChild(item);
        m_resourceItems[id] = item;
    }
}

void TavernDialog::UpdateResources()
{
    if (m_isShopFull)
        return;
    float x = 0;
    int icon = 0;
    // The icon's number follows the order in which m_resourceItems yields its entries.
    for (const auto& [id, item] : m_resourceItems)
    {
        item->SetResource(icon++, Held(id));
        item->setPosition(x, m_nodeForShopResources->contentSize().height / 2);
        x += item->contentSize().width + c_resourceGap;
    }
    // Title and items are centred as one block. With a layout 600 wide, two items of 100 and a
    // title of 120, x is 240, title is 140 and left is 110, so the items start at 250.
    const float title = m_labelShopResourcesTitle->boundingBox().width + c_resourceGap;
    const float left = (m_nodeShopResourcesLayout->contentSize().width - x - title) / 2;
    m_labelShopResourcesTitle->setPositionX(left);
    m_nodeForShopResources->setPositionX(left + title);
    if (isRunning() && HoldsEverything())
        ShopFull(true);
}

void TavernDialog::ShopFull(bool animated)
{
    m_isShopFull = true;
    m_labelFull->SetText(tr("T_HERO_SHOP_FULL"));
    if (!animated)
        return m_stateNodePortals->SetState(m_stateNodePortals->GetStateCount() - 1);
    m_stateNodePortals->SetState(0);
    tavern::Play(*m_stateNodePlashka);
    // A time other than 0 tells update that the animation is under way.
    m_fullSince = uint64_t(utils::time::TimeMilliseconds());
}

void TavernDialog::update(float)
{
    if (m_stateNodeBody->GetState() != Shop)
        return;
    if (m_fullSince != 0)
    {
        const int last = m_stateNodePortals->GetStateCount() - 1;
        const auto elapsed = int64_t(uint64_t(utils::time::TimeMilliseconds()) - m_fullSince);
        // Shows 30 states a second by the clock, not by frames: after 500 ms it is state 15. Time
        // spent on the heroes tab counts as well, so on return the animation has moved ahead or
        // goes straight to its last state.
        m_stateNodePortals->SetState(int(std::min<int64_t>(elapsed * 30 / 1000, last)));
        if (elapsed * 30 / 1000 >= last)
            m_fullSince = 0;
    }
    UpdateShopTimer();
}

void TavernDialog::UpdateShopTimer()
{
    const int64_t left = gc()->GetTimeLeft(::Heroes().GetShopEndTime());
    // This runs in each frame while the shop is in view, so the text is made anew just when the
    // number of seconds differs from the one shown.
    if (left == std::exchange(m_shownTimeLeft, left))
        return;
    m_labelShopTimer->SetText(tr("T_HERO_SHOP_TIMER", FormatTimeLeft(left)));
}
