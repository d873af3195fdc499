/*
 * Shows what the player can deploy in a crusade battle as a row of spell, unit and hero slots.
 * SetItems gives each item a free slot of its kind, closes the gaps and makes a first choice; a
 * tapped slot hands its item to SelectInfo, and OnUnitDeployed counts down what has been used.
 * Pane and slots share the same item objects: a slot listens to its item's signal and redraws
 * itself. The order of the widgets must match the slot numbers of CrusadePack, since slots are
 * found by index.
 */
#include "Crusade/raid/CrusadeBattleDeployPane.h"

#include "Crusade/CrusadeManager.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/battle/SpellAimGui.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/Listener.h"
#include "haxe/IBattleWrapper.h"

#include <algorithm>
#include <span>

using namespace engine;

CCB_CLASS(CrusadeDeployItem);
CCB_CLASS(CrusadeBattleDeployPane);

namespace
{
DeployMode ModeOf(size_t slot)
{
    using enum Lib::CrusadeLib::SlotType;
    const auto type = CrusadePack::GetSlotType(slot);
    return type == Spell ? DeployMode::ExtraSpell : type == Unit ? DeployMode::ExtraUnit : DeployMode::Hero;
}

/// Hides what has no item, and lets the others close up. How much shorter the row has become.
Vec2 CloseUp(std::span<CrusadeDeployItem* const> slots)
{
    // Pretends a slot one step before the first, so that hiding the first also closes one step.
    // With places 0, 100, 200 and the first empty, the others move to 0 and 100 and the gap is
    // 100. Needs at least two slots.
    Vec2 gap, before = slots[0]->position() * 2 - slots[1]->position();
    for (CrusadeDeployItem* slot : slots)
    {
        const Vec2 place = slot->position();
        slot->setVisible(slot->GetInfo() != nullptr);
        // Only the gaps before this slot count; its own is added afterwards. Distances are taken
        // between the original places, not the moved ones.
        slot->setPosition(place - gap);
        if (!slot->isVisible())
            gap += place - before;
        before = place;
    }
    return gap;
}
} // namespace

// One slot

void CrusadeDeployItem::SetInfo(const DeployItemPtr& info)
{
    m_info = info;
    SetIconState(0);
    SetSignState(0);
    SetAsset(info->icon);
    m_infoConnection = info->changed.Connect([this] { Update(); });
    // The signal only tells of later changes, so the first state is drawn here.
    Update();
}

void CrusadeDeployItem::Update()
{
    SetSelected(m_info->selected);
    SetAmount(m_info->amount);
    SetGray(m_info->amount < 1);
}

void CrusadeDeployItem::OnItem()
{
    // An empty slot does nothing. A grey one still passes its item on.
    if (m_info && m_callback)
        m_callback(m_info);
}

// The pane

CrusadeBattleDeployPane* CrusadeBattleDeployPane::CreatePane()
{
    auto* pane = Dialogs().CreateFromModel<CrusadeBattleDeployPane>("Dialogs/Crusade/CrusadeBattleGui.rsa",
                                                                    "CrusadeBattleDeployPane");
    if (pane)
        pane->setPosition(0, 0);
    return pane;
}

/// A tap beside the slots deploys nothing.
void CrusadeBattleDeployPane::OnStarted()
{
    m_touches.Add(*this, true).began = [this](Touch* touch, Event*) {
        const auto isHit = [touch](const auto& back) {
            // A touch on a back is claimed here. The test for visibility matters because the
            // spells' back is hidden when there are none, and must not catch touches then.
            return IsTouched(back.GetNode(), touch) && IsVisibleRecursive(back.GetNode());
        };
        return isHit(m_spriteBg1) || isHit(m_spriteBg2);
    };
}

std::array<CrusadeDeployItem*, std::tuple_size_v<CrusadePack::Slots>> CrusadeBattleDeployPane::GetWidgets() const
{
    // Two spells, five units, three heroes. This order is relied on by FindSlot, which compares
    // index by index with the packs, and by HideUnusedSlots, which splits the row after the
    // second.
    return {m_deploySpell1.GetNode(), m_deploySpell2.GetNode(), m_deployUnit1.GetNode(), m_deployUnit2.GetNode(),
            m_deployUnit3.GetNode(),  m_deployUnit4.GetNode(),  m_deployUnit5.GetNode(), m_deployHero1.GetNode(),
            m_deployHero2.GetNode(),  m_deployHero3.GetNode()};
}

void CrusadeBattleDeployPane::SetItems(const DeployItems& items)
{
    m_items = items;
    for (const DeployItemPtr& item : items)
    {
        CrusadeDeployItem* slot = FindSlot(*item);
        // An item without a slot isn't shown but stays in m_items, where OnUnitDeployed can still
        // find it.
        if (!slot)
            continue;
        slot->SetInfo(item);
        slot->SetCallback([this](const DeployItemPtr& chosen) { SelectInfo(chosen); });
    }
    HideUnusedSlots();
    // Comes after all slots are filled. Without units this passes null.
    SelectInfo(m_deployUnit1->GetInfo());
}

/// The free one in which the player had put that pack, else any for its kind.
CrusadeDeployItem* CrusadeBattleDeployPane::FindSlot(const DeployItemInfo& item) const
{
    const CrusadePack::Slots packs = Voyage().GetLastBattlePacks();
    const auto widgets = GetWidgets();
    CrusadeDeployItem *own = nullptr, *other = nullptr;
    // Runs from last to first, so the lowest fitting slot remains in both variables. A slot with
    // an item counts as taken, which is why SetItems must fill each one before it asks for the
    // next. The result is null if no slot of the kind is free.
    for (size_t slot = widgets.size(); slot-- > 0;)
    {
        if (widgets[slot]->GetInfo() || ModeOf(slot) != item.mode)
            continue;
        other = widgets[slot];
        if (packs[slot] == item.typeId)
            own = other;
    }
    return QX_ASSERT(own, "Deploy mode not found") ? own : other;
}

void CrusadeBattleDeployPane::HideUnusedSlots()
{
    const auto widgets = GetWidgets();
    const auto shrink = [](const CCBMember<NineSlice>& back, const Vec2& by) {
        back->setContentSize({back->contentSize().width - by.x, back->contentSize().height - by.y});
    };
    shrink(m_spriteBg1, CloseUp(std::span(widgets).first(2)));
    // Units and heroes close up as one row, so heroes move into the places of missing units.
    shrink(m_spriteBg2, CloseUp(std::span(widgets).subspan(2)));
    // After CloseUp, which decides what is visible.
    m_spriteBg1->setVisible(m_deploySpell1->isVisible() || m_deploySpell2->isVisible());
}

void CrusadeBattleDeployPane::SelectInfo(const DeployItemPtr& item)
{
    const auto replaces = [this](const DeployItemPtr& other) {
        return other->amount > 0 && other->mode == m_selected->mode && other->typeId == m_selected->typeId;
    };
    // Only a cleared choice whose item is used up gets special care: another item of the same mode
    // and type with something left takes over. If two slots hold the same unit, the second follows
    // when the first is empty; if there is none, nothing is selected.
    if (item || !m_selected || m_selected->amount > 0)
        return DeployItemsPaneBase::SelectInfo(item);
    const auto next = std::ranges::find_if(m_items, replaces);
    DeployItemsPaneBase::SelectInfo(next != m_items.end() ? *next : nullptr);
}

void CrusadeBattleDeployPane::OnUnitDeployed(int army, int typeId)
{
    if (!m_battle || !m_battle->IsActive())
        return;
    // The chosen item comes first, so that with the same unit in two slots the one that the player
    // picked is counted down.
    if (m_selected && m_selected->typeId == typeId)
        return DecreaseItem(m_selected);
    // Spells are left out, so one with the same type number isn't used up by a unit.
    const auto found = std::ranges::find_if(m_items, [typeId](const DeployItemPtr& item) {
        return item->typeId == typeId && item->amount > 0 &&
               (item->mode == DeployMode::ExtraUnit || item->mode == DeployMode::Hero);
    });
    if (QX_ASSERT(found != m_items.end(), "Deploy item not found. Unit army(%d) type(%d)", army, typeId))
        DecreaseItem(*found);
}

void CrusadeBattleDeployPane::PrepareOrientationAdapter(GuiOrientationAdapter* adapter, SpellAimGui* spellAim)
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (!adapter || insets.state < 1)
        return;
    const float corner = insets.minSideInset / 2;
    // The bottom gets the larger of its own inset and the corner: a side inset of 40 and a bottom
    // of 34 give (20, 34), a bottom of 10 gives (20, 20).
    const Vec2 margin(corner, std::max(insets.bottomInset, corner));
    setPosition(position() + margin);

    bool hitLeft = false, hitRight = false;
    // Asked after the pane has moved, so the answer holds for its new place. Only a side that is
    // hit gets a shift.
    GuiOrientationAdapter::GetShiftsBool(this, Orientation::Left, hitLeft, hitRight);
    const Vec2 left(hitLeft ? insets.zone0Depth : 0, 0), right(hitRight ? insets.zone1Depth : 0, 0);
    adapter->AddElementShift(this, left, right);
    // The spell aim gets the same shifts and margin, so that it stays in line with the pane.
    if (QX_ASSERT(spellAim, "PrepareOrientationAdapter: spell aim gui is null"))
        spellAim->PrepareOrientationAdapter(adapter, left, right, margin);
}
