#include "dialogs/vorlaith/editor/VillageSelectDialog.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/render/DrawNode.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Map.h"
#include "utils/StatManager.h"

#include "schemas/buildings_generated.h"

using namespace engine;

CCB_CLASS(VillageSelectDialog);

namespace
{
void Report(const StatManager::Parameters& parameters)
{
    gc()->GetStatManager()->Event("VillageSelectDialog", parameters);
}

Color4F ColorOnPlan(const GameBuilding& building)
{
    if (building.IsWall())
        return {0.36f, 0.34f, 0.32f, 1};
    if (building.GetTypeId() == BuildingTypes::c_castle)
        return {0.8f, 0.27f, 0.22f, 1};
    if (GameBuildingHelpers::IsDefense(GameBuildingHelpers::GetBuildingType(building)->buildingClass()))
        return {0.25f, 0.47f, 0.7f, 1};
    return {0.96f, 0.84f, 0.5f, 1};
}

/// The meadow from above, with the footprints of the buildings that have a place in the layout.
void DrawPlan(Node& holder, const TownEditManager::VillageInfo& village)
{
    DrawNode* plan = DrawNode::create();
    holder.addChild(plan);
    const Size& room = holder.contentSize();
    const Vec2 scale(room.width / Isometry::GetBound().x, room.height / Isometry::GetBound().y);
    const auto fill = [&](const Vec2& cell, const Size& size, const Color4F& color) {
        const auto corner = [&](float x, float y) {
            const Vec2 point = Isometry::PositionForIsoAt(cell + Vec2(x, y));
            return Vec2(point.x * scale.x, point.y * scale.y);
        };
        const Vec2 corners[] = {corner(0, 0), corner(size.width, 0), corner(size.width, size.height),
                                corner(0, size.height)};
        plan->drawPolygon(corners, std::size(corners), color, 0, color);
    };

    fill({}, {Isometry::c_cells, Isometry::c_cells}, {0.6f, 0.74f, 0.38f, 1});
    for (const auto& [id, building] : gc()->GetHomeMap()->GetBuildings())
    {
        const auto place = village.positions.find(id);
        if (TownEditManager::IsEditable(*building) && (village.isActive || place != village.positions.end()))
            fill(village.isActive ? building->GetIsoPos() : place->second, building->GetIsoSize(),
                 ColorOnPlan(*building));
    }
}
} // namespace

VillageSelectDialog* VillageSelectDialog::ShowDialog()
{
    auto* dialog = Dialogs().CreateAtHome<VillageSelectDialog>("village_select.ccbi");
    if (dialog)
        Dialogs().OpenDialog(dialog, DialogAction::CloseAll);
    return dialog;
}

std::array<VillageSelectDialog::Slot, 3> VillageSelectDialog::GetSlots() const
{
    return {{{m_button1.GetNode(), m_villageItem1.GetNode()},
             {m_button2.GetNode(), m_villageItem2.GetNode()},
             {m_button3.GetNode(), m_villageItem3.GetNode()}}};
}

void VillageSelectDialog::OnLoaded()
{
    m_labelActive->setVisible(false);
    for (const Slot& slot : GetSlots())
        slot.button->setVisible(false);
    if (Editor().AreVillagesLoaded())
        FillVillages();
    else
        m_gotVillages = Editor().GotVillagesInfoSignal().Connect([this] { FillVillages(); });
    Editor().RequestVillages();
}

void VillageSelectDialog::OnAdded()
{
    Report({{"action", "open"}});
}

void VillageSelectDialog::FillVillages()
{
    const auto slots = GetSlots();
    for (size_t i = 0; i < std::min(slots.size(), Editor().GetVillages().size()); ++i)
    {
        const TownEditManager::VillageInfo& village = Editor().GetVillages()[i];
        const auto [button, item] = slots[i];
        button->setVisible(true);
        item->SetNumber(village.id);
        item->SetActive(village.isActive);
        DrawPlan(item->GetImageHolder(), village);
        if (!village.isActive)
            continue;
        Pick(i);
        m_labelActive->setVisible(true);
        m_labelActive->setPosition(button->position().x, m_labelActive->position().y);
    }
    m_gotVillages = {};
}

void VillageSelectDialog::OnSelect1()
{
    OnSlotPressed(0);
}

void VillageSelectDialog::OnSelect2()
{
    OnSlotPressed(1);
}

void VillageSelectDialog::OnSelect3()
{
    OnSlotPressed(2);
}

void VillageSelectDialog::OnSlotPressed(size_t index)
{
    Report({{"action", "presetClick"}, {"index", std::to_string(index + 1)}});
    Pick(index);
}

void VillageSelectDialog::Pick(size_t index)
{
    m_picked = index;
    for (size_t i = 0; const Slot& slot : GetSlots())
        slot.item->SetSelected(i++ == index);
}

const TownEditManager::VillageInfo* VillageSelectDialog::GetPicked() const
{
    return m_picked < Editor().GetVillages().size() ? &Editor().GetVillages()[m_picked] : nullptr;
}

void VillageSelectDialog::OnSelect()
{
    const TownEditManager::VillageInfo* village = GetPicked();
    if (village)
        Report({{"action", "presetSetActive"}});
    if (village && !village->isActive)
    {
        if (!village->isValid)
            return gc()->AddNotification(tr("T_VILLAGE_INVALID"));
        Editor().ActivateVillage(village->id);
    }
    Close();
}

void VillageSelectDialog::OnEdit()
{
    const TownEditManager::VillageInfo* village = GetPicked();
    if (!village)
        return;
    Report({{"action", "presetEdit"}});
    Editor().StartEditVillage(village->id);
    Sl::Get<GuiSignals>()->m_hideGui.Call(); // the home GUI slides out, and opens the editor
    Close();
}
