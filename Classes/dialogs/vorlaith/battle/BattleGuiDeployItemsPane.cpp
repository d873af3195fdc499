#include "dialogs/vorlaith/battle/BattleGuiDeployItemsPane.h"

#include "battle_logic/BattleManager.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/battle/SpellAimGui.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/GameController.h"
#include "haxe/BattleData.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(BattleGuiDeployItemsPane);

namespace
{
constexpr float c_gap = 10;          // behind the army's row, and at both ends of the list
constexpr float c_columnMargin = 14; // above and below the spells

bool IsOfArmy(const DeployItemPtr& item)
{
    return item->mode == DeployMode::ArmyUnit || item->mode == DeployMode::ArmySpell;
}

bool IsOn(const Touch* touch, const Node* node)
{
    return IsTouched(node, touch) && IsVisibleRecursive(node);
}

struct DeployItemRSXCell final : TableCell
{
    DeployItemRSX* item = nullptr; // a child
};
} // namespace

BattleGuiDeployItemsPane* BattleGuiDeployItemsPane::CreatePane()
{
    auto* pane = Dialogs().CreateFromModel<BattleGuiDeployItemsPane>("Dialogs/GUI/BattleGuiDeployItemsPane.rsa",
                                                                     "BattleGuiDeployItemsPane");
    if (pane)
        pane->setPosition(0, 0);
    return pane;
}

void BattleGuiDeployItemsPane::OnLoaded()
{
    if (const DeployItemRSX* tile = DeployItemRSX::CreateItem())
        m_tileSize = tile->GetSize();
    m_unitsBaseX = m_nodeForArmyUnitsDeployItems->positionX();
    m_tableViewOtherDeloys->setDirection(ScrollView::Direction::Horizontal);
    m_tableViewOtherDeloys->setSource(this);
    m_tableViewOtherDeloys->setTableDelegate(this);
}

void BattleGuiDeployItemsPane::OnStarted()
{
    KeepTouchesFromMap();
    const float width = Director::instance().visibleSize().width / scaleX();
    m_spriteArmyBg->setContentSize({width + 40, m_spriteArmyBg->contentSize().height});
    AvoidScreenInsets();
}

void BattleGuiDeployItemsPane::KeepTouchesFromMap()
{
    m_touches.Add(*m_spriteArmyBg, true).began = [this](Touch* touch, Event*) {
        return IsOn(touch, m_spriteArmyBg.GetNode()) || IsOn(touch, m_spriteSpellsBg.GetNode());
    };
    // Tiles that have scrolled out of the list would still take taps.
    m_touches.Add(*m_nodeTouchBlocker, true).began = [this](Touch* touch, Event*) {
        const float x = m_tableViewOtherDeloys->toNode(touch->location()).x;
        return IsOn(touch, m_spriteArmyBg.GetNode()) && (x < 0 || x > m_tableViewOtherDeloys->viewSize().width);
    };
}

void BattleGuiDeployItemsPane::AvoidScreenInsets()
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (insets.state < 1)
        return;
    const float corner = insets.minSideInset / 2;
    m_shift.y = std::max(insets.bottomInset, corner);
    setPositionY(positionY() + m_shift.y);

    bool hitLeft = false, hitRight = false;
    GuiOrientationAdapter::GetShiftsBool(m_button_OnSwitchArmy.GetNode(), Orientation::Left, hitLeft, hitRight);
    const float zone = hitLeft || hitRight ? std::max(insets.zone0Depth, insets.zone1Depth) : 0;
    m_shift.x = std::max(zone, insets.bottomInset < corner ? corner : 0) / scaleX();
    m_button_OnSwitchArmy->setPositionX(m_button_OnSwitchArmy->positionX() + m_shift.x);
    m_nodeForArmyUnitsDeployItems->setPositionX(m_unitsBaseX + m_shift.x);
    ResizeCommonArmy();
}

void BattleGuiDeployItemsPane::PrepareOrientationAdapter(GuiOrientationAdapter* adapter, SpellAimGui* spellAim)
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (!adapter || insets.state < 1)
        return;
    bool hitLeft = false, hitRight = false;
    GuiOrientationAdapter::GetShiftsBool(m_nodeSpells.GetNode(), Orientation::Left, hitLeft, hitRight);
    const Vec2 left(hitLeft ? insets.zone0Depth : 0, 0), right(hitRight ? insets.zone1Depth : 0, 0);
    adapter->AddElementShift(m_nodeSpells.GetNode(), left / scaleX(), right / scaleX());
    if (QX_ASSERT(spellAim, "PrepareOrientationAdapter: spell aim gui is null"))
        spellAim->PrepareOrientationAdapter(adapter, left, right, {0, m_shift.y});
}

void BattleGuiDeployItemsPane::SetBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    DeployItemsPaneBase::SetBattle(battle);
    ClearConnections();
    if (!battle)
        return;
    Battle::IEvents& events = battle->GetEvents();
    AddConnection(events.OnArmySelected().Connect([this](int army) { SelectArmy(army, false); }));
    AddConnection(events.OnSpellBought().Connect([this](int spellId) { OnSpellBought(spellId); }));
    AddConnection(events.OnBattleStarted().Connect([this] { OfferArmySwitch(false); }));
}

void BattleGuiDeployItemsPane::SetItems(const DeployItems& items)
{
    m_bastionBattle = m_battle && m_battle->GetData().type == Battle::BattleType::Bastion;
    m_items.clear();
    m_otherItems.clear();
    for (const DeployItemPtr& item : items)
        if (item && item->mode != DeployMode::None)
            (IsOfArmy(item) ? m_items : m_otherItems).push_back(item);
    if (m_bastionBattle) // its own units lead
        std::ranges::stable_partition(m_otherItems, [](auto& item) { return item->mode == DeployMode::ExtraUnit; });
    for (const DeployItemPtr& item : m_items)
        m_armies.insert(item->army);
    UpdateStarmoney();

    if (m_currentArmy < 1 && m_battleManager)
        m_currentArmy = m_battleManager->GetSelectedArmy();
    OfferArmySwitch(CanSwitchArmy());
    if (CanSwitchArmy())
    {
        const int last = Armies().GetLastBattleArmy();
        const int preferred = last > 0 ? last : GetStrongestArmy();
        if (preferred != m_currentArmy && m_armies.contains(preferred))
        {
            SelectArmy(preferred, false);
            return m_battle->SelectArmy(preferred);
        }
    }
    UpdateItems(false);
}

bool BattleGuiDeployItemsPane::CanSwitchArmy() const
{
    return m_battle && !m_battle->IsStarted() && m_armies.size() > 1;
}

void BattleGuiDeployItemsPane::OfferArmySwitch(bool offer)
{
    m_spriteArmyArrows->setVisible(offer);
    m_button_OnSwitchArmy->setEnabled(offer);
}

/// By the room that its units take, then its spells; the first of equals.
int BattleGuiDeployItemsPane::GetStrongestArmy() const
{
    std::map<int, std::pair<int64_t, int64_t>> strengths;
    for (const DeployItemPtr& item : m_items)
    {
        const bool isSpell = item->mode == DeployMode::ArmySpell;
        auto& [units, spells] = strengths[item->army];
        (isSpell ? spells : units) += int64_t(ArmyManager::GetCapacity(item->typeId, isSpell)) * item->amount;
    }
    const auto strongest = std::ranges::max_element(strengths, {}, [](const auto& army) { return army.second; });
    return strongest == strengths.end() ? 0 : strongest->first;
}

void BattleGuiDeployItemsPane::OnSwitchArmy()
{
    if (!CanSwitchArmy())
        return;
    const auto later = m_armies.upper_bound(m_currentArmy);
    const int next = later != m_armies.end() && m_armies.contains(m_currentArmy) ? *later : *m_armies.begin();
    SelectArmy(next, true);
    m_battle->SelectArmy(next);
    gc()->GetStatManager()->Event("ChangeArmy", {{"army", std::to_string(next)}});
}

void BattleGuiDeployItemsPane::SelectArmy(int army, bool animated)
{
    if (!m_armies.empty())
        Armies().SetLastBattleArmy(army);
    if (std::exchange(m_currentArmy, army) != army)
        UpdateItems(animated);
}

void BattleGuiDeployItemsPane::UpdateItems(bool animated)
{
    const DeployItems units = GetArmyItems(DeployMode::ArmyUnit), spells = GetArmyItems(DeployMode::ArmySpell);
    ShowItems(units, m_armyUnitItems, m_nodeForArmyUnitsDeployItems.GetNode(), {1, 0}, animated);
    ShowItems(spells, m_armySpellItems, m_nodeForArmySpellsDeployItems.GetNode(), {0, -1}, animated);
    FitSpellColumn(spells.size());
    m_button_OnSwitchArmy->setVisible(!m_armies.empty());
    if (m_currentArmy > 0)
        m_labelSwitchArmy->SetText(tr("T_ARMY_TAB_" + std::to_string(m_currentArmy)));

    if (!m_selected || (m_selected->army > 0 && m_selected->army != m_currentArmy))
    {
        const DeployItems& choice = !units.empty()                        ? units
                                    : !spells.empty() && !m_bastionBattle ? spells
                                                                          : m_otherItems;
        SelectInfo(choice.empty() ? nullptr : choice.front());
    }

    m_armyRowEnd = m_armies.empty() ? 0 : m_unitsBaseX + m_tileSize.width * (float(units.size()) - 0.5f) + c_gap;
    m_nodeArmyEdge->stopAllActions();
    if (animated && units.size() < m_armyUnitItems.size()) // the list follows when the tiles have shrunk away
        m_nodeArmyEdge->runAction(Sequence::create(Delay::create(0.25f), Call::create([this] { ResizeCommonArmy(); })));
    else
        ResizeCommonArmy();
}

/// Spells are shown even when there are none: they can be bought.
DeployItems BattleGuiDeployItemsPane::GetArmyItems(DeployMode mode) const
{
    DeployItems found;
    for (const DeployItemPtr& item : m_items)
        if (item->mode == mode && item->army == m_currentArmy && (item->amount > 0 || mode == DeployMode::ArmySpell))
            found.push_back(item);
    return found;
}

void BattleGuiDeployItemsPane::ShowItems(const DeployItems& items, Views& views, Node* parent, const Vec2& direction,
                                         bool animated)
{
    while (views.size() < items.size())
    {
        DeployItemRSX* view = DeployItemRSX::CreateItem();
        if (!QX_ASSERT(view && parent, "No tile for a deploy item"))
            break;
        view->setPosition(direction * m_tileSize.width * float(views.size()));
        view->SetCallback([this](const DeployItemPtr& item) {
            if (item->army == m_currentArmy) // else its tile is about to go
                SelectInfo(item);
        });
        view->SetBuyCallback([this](const DeployItemPtr& item) { BuySpell(*item); });
        view->SetInfo(items[views.size()]);
        view->setScale(0);
        parent->addChild(view);
        views.push_back(view);
    }
    for (size_t index = 0; index < views.size(); ++index)
    {
        DeployItemRSX& view = *views[index];
        if (index < items.size())
            animated ? view.SetInfoAnimated(items[index]) : view.SetInfo(items[index]);
        else if (animated)
            view.HideItemAnimated();
        else
            view.HideItem();
    }
}

void BattleGuiDeployItemsPane::FitSpellColumn(size_t count)
{
    m_nodeSpells->setVisible(count > 0);
    const float height = m_tileSize.height * float(count);
    m_spriteSpellsBg->setContentSize({m_spriteSpellsBg->contentSize().width, height + 2 * c_columnMargin});
    m_nodeForArmySpellsDeployItems->setPositionY(m_spriteSpellsBg->positionY() + c_columnMargin + height -
                                                 m_tileSize.height / 2);
}

/// The list takes what the army's row leaves of the screen.
void BattleGuiDeployItemsPane::ResizeCommonArmy()
{
    m_nodeArmyEdge->setPositionX(m_armyRowEnd + m_shift.x);
    const float right = m_nodeArmyEdge->toNode({Director::instance().visibleSize().width, 0}).x;
    m_nodeScrollRight->setPositionX(right);

    TableView& table = *m_tableViewOtherDeloys;
    table.setViewSize({std::max(right - table.positionX(), 0.0f), table.viewSize().height});
    table.reload();
    table.setScrollingEnabled(right < table.contentSize().width);
    scrollViewDidScroll(&table);
}

Size BattleGuiDeployItemsPane::tableCellSizeForIndex(TableView*, int index)
{
    const bool isAtEnd = index == 0 || index == int(m_otherItems.size()) - 1;
    return {m_tileSize.width + (isAtEnd ? c_gap : 0), m_tileSize.height};
}

TableCell* BattleGuiDeployItemsPane::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = static_cast<DeployItemRSXCell*>(table->dequeueCell());
    if (!cell)
    {
        cell = make<DeployItemRSXCell>();
        cell->item = DeployItemRSX::CreateItem();
        if (!cell->item)
            return nullptr;
        cell->item->SetDropTouch(true);
        cell->item->SetCallback([this](const DeployItemPtr& item) { SelectInfo(item); });
        cell->addChild(cell->item);
    }
    cell->item->setPosition(cell->item->anchorInPoints() + Vec2(index == 0 ? c_gap : 0, 0));
    cell->item->SetInfo(m_otherItems.at(size_t(index)), m_bastionBattle);
    return cell;
}

void BattleGuiDeployItemsPane::scrollViewDidScroll(ScrollView* view)
{
    const auto showEnd = [half = m_tileSize.width / 2](auto& shade, auto& arrow, float beyond) {
        const float part = half > 0 ? std::clamp(beyond / half, 0.0f, 1.0f) : 0;
        shade->setScaleX(part);
        arrow->setVisible(part >= 1);
    };
    showEnd(m_spriteShadeLeft, m_spriteArrowLeft, -view->contentOffset().x);
    showEnd(m_spriteShadeRight, m_spriteArrowRight, view->contentOffset().x - view->minOffset().x);
}

void BattleGuiDeployItemsPane::OnUnitDeployed(int army, int typeId)
{
    if (!m_battle || !m_battle->IsActive())
        return;
    const auto matches = [=](const DeployItemPtr& item) {
        if (item->typeId != typeId)
            return false;
        return army > 0 ? item->mode == DeployMode::ArmyUnit && item->army == army
                        : item->mode == DeployMode::ExtraUnit || item->mode == DeployMode::Hero;
    };
    if (m_selected && matches(m_selected))
        return DecreaseItem(m_selected);
    const DeployItems& items = army > 0 ? m_items : m_otherItems;
    const auto found = std::ranges::find_if(items, matches);
    if (QX_ASSERT(found != items.end(), "Deploy item not found. Unit army(%d) type(%d)", army, typeId))
        DecreaseItem(*found);
}

void BattleGuiDeployItemsPane::SetSpellAimMode(bool aiming)
{
    for (DeployItemRSX* view : m_armySpellItems)
        view->SetSpellAimMode(aiming);
}

void BattleGuiDeployItemsPane::BuySpell(const DeployItemInfo& spell)
{
    if (!m_battleManager || spell.price < 1)
        return;
    m_battleManager->BuyMagic(spell.typeId, spell.price);
    UpdateStarmoney();
}

void BattleGuiDeployItemsPane::OnSpellBought(int spellId)
{
    if (m_battleManager)
        m_battleManager->SpellBought(spellId);
    for (const DeployItemPtr& item : m_items)
    {
        if (item->mode != DeployMode::ArmySpell || item->typeId != spellId)
            continue;
        ++item->amount;
        ++item->bought;
        item->changed.Call();
        if (item == m_selected && item->amount == 1) // now there is something to cast
            AnnounceSelection();
    }
}

void BattleGuiDeployItemsPane::UpdateStarmoney()
{
    const int64_t left =
        QX_ASSERT(m_battleManager, "BattleManager not set!") ? m_battleManager->GetBattleStarmoney() : 0;
    for (const DeployItemPtr& item : m_items)
    {
        if (item->mode != DeployMode::ArmySpell)
            continue;
        item->starmoney = int(std::min<int64_t>(left, INT32_MAX));
        if (left < item->price)
            item->changed.Call();
    }
}
