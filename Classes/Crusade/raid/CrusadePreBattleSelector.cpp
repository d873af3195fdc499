/*
 * Offers the packs for the selected slot in a grid and puts the chosen one into that slot. Attach
 * subscribes to the pane: a selection rebuilds the grid, while a change of the packs just recounts
 * what is left. A tap on an item runs the callback made in AddItems, which changes the slot and
 * reports it through onPacked. m_slot is the slot being served and is null while the grid is
 * hidden. On the way the tutor hears of selections and choices, so that advisers can come and go.
 */
#include "Crusade/raid/CrusadePreBattleSelector.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "utils/StatManager.h"

#include "schemas/crusadeMaps_generated.h"

#include <algorithm>
#include <functional>

using namespace engine;
using Lib::CrusadeMap::Pack;

// The name has to match the one that Create asks for, which is not the name of the class.
static const CCBClass<CrusadePreBattleSelectItem> s_classSelectItem("PreBattleSelectorItem");
CCB_CLASS(CrusadePreBattleSelector);

namespace
{
constexpr Size c_cell{105, 126};
constexpr float c_rowGap = 5;
constexpr float c_frame = 40; // left and right, or above and below, together

struct Grid
{
    int rows;
    int columns;
};

Grid ChooseGrid(int count)
{
    // Sorted by capacity, from 1 to 18, so the first grid that is large enough is also the
    // smallest: 5 packs get 2 rows of 3, 7 get 2 rows of 4. More than 18 fail the assertion and
    // fall back to the last grid.
    constexpr Grid c_grids[] = {{1, 1}, {1, 2}, {1, 3}, {1, 4}, {2, 3}, {2, 4}, {2, 5}, {3, 4}, {3, 5}, {3, 6}};
    for (const Grid& grid : c_grids)
        if (grid.rows * grid.columns >= count)
            return grid;
    QX_ASSERT(false, "too much total: %d", count);
    return c_grids[std::size(c_grids) - 1];
}

/// Until his first battle the player sees those that cost nothing, as far as there are any.
std::vector<const Pack*> GetOffer(int mapId, Lib::CrusadeLib::SlotType type)
{
    const int eventId = Voyage().GetCurrentEventId();
    std::vector<const Pack*> packs;
    // Without a current event the offer stays empty, and the selector hides.
    if (eventId > 0)
        for (const Pack* pack : Lib::Each(CrusadeTable().GetPacks(eventId, mapId, type)))
            packs.push_back(pack);
    // A pack is free when it has no cost record at all. The same test decides on the shade in
    // SetData.
    const auto isFree = [](const Pack* pack) { return !pack->cost(); };
    if (!Crusade::IsTutorStepCompleted(Crusade::FirstBattle) && std::ranges::any_of(packs, isFree))
        std::erase_if(packs, std::not_fn(isFree));
    return packs;
}
} // namespace

// One pack

CrusadePreBattleSelectItem* CrusadePreBattleSelectItem::Create()
{
    return Dialogs().CreatePart<CrusadePreBattleSelectItem>("Dialogs/Crusade/CrusadePreBattleGui.rsa",
                                                            "PreBattleSelectorItem");
}

void CrusadePreBattleSelectItem::OnStarted()
{
    m_tap.drop = TapArea::Drop::OnLeaving;
    m_tap.onTap = [this] {
        if (m_isUsedUp)
            return;
        const RefPtr<CrusadePreBattleSelectItem> kept(this); // the choice fills the grid anew
        utils::sound::PlayClickSound();
        m_onChosen();
    };
    m_tap.Listen(m_nodeSize.GetNode(), true);
}

void CrusadePreBattleSelectItem::SetData(const Pack& pack, SlotType type, int mapId, std::function<void()> onChosen)
{
    m_type = type;
    m_packId = pack.id();
    m_level = pack.level();
    // The skills are copied for OnInfo, which has no access to the pack. Clearing keeps a second
    // call from appending to the first hero's.
    m_skills.clear();
    for (const auto* skill : Lib::Each(pack.abilities()))
        m_skills.push_back({skill->id(), skill->level()});
    m_onChosen = std::move(onChosen);
    m_labelPackSize->setString(ArmyTile::FormatAmount(pack.amount()));
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), ArmyTile::GetAsset(m_packId, type == SlotType::Spell));

    m_spriteShade->setVisible(pack.cost() != nullptr);
    CostGuiHelper{.m_node = m_nodeForCost.GetNode(),
                  .m_flatCost = pack.cost(),
                  .m_textColor = Color3B::White,
                  .m_fontSize = 18,
                  .m_parentScale = utils::GetResolutionScale()}
        .FitIntoNode();
    ShowAsNew(Voyage().IsNewPack(mapId, type, m_packId));
    // Until ChangeUnits is completed, a priced pack also listens for the adviser on battle costs
    // and flashes when he appears, new or not.
    if (pack.cost() && !Crusade::IsTutorStepCompleted(Crusade::ChangeUnits))
        m_tutorConnection = Voyage().GetCrusadeTutorConnection().Connect([this](CrusadeTutorAction action) {
            if (action == CrusadeTutorAction::BattleCostAdviserShown)
                ShowAsNew(true);
        });
}

void CrusadePreBattleSelectItem::ShowAsNew(bool isNew)
{
    if (isNew)
        m_stateFlash->Play(0, RSX::StateNode::c_lastState, true, 30);
    else
        m_stateFlash->SetState(0);
}

void CrusadePreBattleSelectItem::SetAmount(int used, int limit)
{
    // With a limit of 5 and 3 in use the label reads "2/5"; with 6 in use it reads "0/5", never a
    // negative number. Heroes get no label but turn grey all the same.
    m_isUsedUp = used >= limit;
    (m_isUsedUp ? renderGrey : renderNormal)(m_nodeForIcon.GetNode(), true);
    m_labelPacksAmount->setString(
        m_type == SlotType::Hero ? "" : std::to_string(std::max(limit - used, 0)) + "/" + std::to_string(limit));
}

void CrusadePreBattleSelectItem::OnInfo()
{
    if (m_type == SlotType::Spell)
        InfoGameObjectDialog::ShowSpellInfo(m_packId, m_level, true, false, true);
    else if (!Units().IsHero(m_packId))
        InfoGameObjectDialog::ShowUnitInfo(m_packId, m_level, true, false, true);
    else
    {
        QX_ASSERT(m_skills.size() >= 2, "Hero must have two abilities");
        // Two skills are read by index below. A shorter list is padded with default ones, a longer
        // one is cut.
        m_skills.resize(2);
        TavernHeroInfo::ShowStaticHero(m_packId, m_level, m_skills[0], m_skills[1]);
    }
}

// The grid

void CrusadePreBattleSelector::Attach(CrusadeDeployPane& pane)
{
    Hide();
    // The handler refers to the pane and asks it for its packs at each selection, so the pane must
    // exist as long as this connection does.
    m_connections.AddConnection(
        pane.GetSelectionSignal().Connect([this, &pane](Slot* slot) { OnSelection(slot, pane.GetCrusadePacks()); }));
    m_connections.AddConnection(
        pane.GetPacksSignal().Connect([this](const CrusadePack::Slots& packs) { OnPacks(packs); }));
}

void CrusadePreBattleSelector::Hide()
{
    setVisible(false);
    m_slot = nullptr;
}

void CrusadePreBattleSelector::OnSelection(Slot* slot, const CrusadePack::Slots& packs)
{
    // Emptied together with the node's children, so that OnPacks can't reach an item that has left
    // the grid.
    m_items.clear();
    m_nodeForItems->removeAllChildren();
    if (!slot || slot->IsLocked() || !AddItems(*slot))
        return Hide();

    // The exchange returns the old value, so the event is sent for the first successful selection
    // of this selector and not again.
    if (!std::exchange(m_isUsageReported, true))
        gc()->GetStatManager()->Event("UnitChange");
    setVisible(true);
    // The same slot can be selected again, for instance to refresh the grid; then the items are
    // new but the animation is left out. OnPacks needs both the visibility and m_slot, so it comes
    // after them.
    const bool isOther = std::exchange(m_slot, slot) != slot;
    OnPacks(packs);
    // Sent when the items exist, since priced ones may have to hear the adviser's answer to it.
    if (!Crusade::IsTutorStepCompleted(Crusade::ChangeUnits | Crusade::BattleCostRaise))
        Voyage().CallCrusadeTutor(CrusadeTutorAction::PackSelected);
    if (!isOther)
        return;
    stopAllActions();
    // Starts 3 units short of full height and springs back to it. For a single row that is 163 /
    // 166, or about 0.98. Earlier actions are stopped first, as they would also change the scale.
    setScale((m_spriteBackground->contentSize().height - 3) / m_spriteBackground->contentSize().height);
    runAction(easeElasticOut(ScaleTo::create(0.3f, 1), 1.0471976f));
}

/// False when there is nothing to offer.
bool CrusadePreBattleSelector::AddItems(Slot& slot)
{
    const std::vector<const Pack*> offer = GetOffer(slot.GetMapId(), slot.GetSlotType());
    const auto [rows, columns] = ChooseGrid(int(offer.size()));
    // For 5 packs in 2 rows of 3 this gives a width of 3 * 105 + 40 = 355 and a height of 2 * 126
    // + 5 + 40 = 297.
    m_spriteBackground->setContentSize(
        {c_cell.width * float(columns) + c_frame, c_cell.height * float(rows) + c_rowGap * float(rows - 1) + c_frame});
    for (size_t i = 0; i < offer.size(); ++i)
    {
        auto* item = CrusadePreBattleSelectItem::Create();
        if (!item)
            continue;
        // The place follows from the index in the offer, so an item that could not be made leaves
        // a gap and the others don't move up.
        const int row = int(i) / columns, column = int(i) % columns;
        // Gives the centre of the cell. Y grows upwards, so the rows are turned round to fill from
        // the top: with two rows, row 0 lies at 131 * 1.5 = 196.5 and row 1 at 65.5.
        item->setPosition(c_cell.width * (float(column) + 0.5f),
                          (c_cell.height + c_rowGap) * (float(rows - row) - 0.5f));
        // The slot is held by reference and must outlive the item. The tutor is told before the
        // slot changes, because onPacked may lead to a new grid.
        const auto choose = [&slot, packId = offer[i]->id()] {
            if (!Crusade::IsTutorStepCompleted(Crusade::BattleCostRaise))
                Voyage().CallCrusadeTutor(CrusadeTutorAction::PackItemRefresh);
            slot.SetPack(packId);
            slot.onPacked();
        };
        item->SetData(*offer[i], slot.GetSlotType(), slot.GetMapId(), choose);
        m_nodeForItems->addChild(item);
        m_items.push_back(item);
    }
    return !m_items.empty();
}

void CrusadePreBattleSelector::OnPacks(const CrusadePack::Slots& packs)
{
    if (!isVisible() || m_items.empty())
        return;
    const Slot& slot = *m_slot;
    // Use is looked up within the slot's own type, and the limit belongs to the island, the pack
    // and that type.
    auto amounts = CrusadePack::GetSortedPacks(packs)[slot.GetSlotType()];
    for (CrusadePreBattleSelectItem* item : m_items)
        item->SetAmount(amounts[item->GetPack()],
                        Voyage().GetPacksLimit(slot.GetMapId(), item->GetPack(), slot.GetSlotType()));
}
