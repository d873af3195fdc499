#include "dialogs/vorlaith/editor/VillageSelectDialog.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/render/RenderTarget.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/village/map/Map.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "utils/StatManager.h"

using namespace engine;

CCB_CLASS(VillageSelectDialog);

namespace
{
void Report(const StatManager::Parameters& parameters)
{
    gc()->GetStatManager()->Event("VillageSelectDialog", parameters);
}

/// Adds the buildings that have a place in the layout. Gives the area that they cover.
Rect AddBuildings(Node& land, const TownEditManager::VillageInfo& village)
{
    Rect area;
    for (const auto& [id, building] : gc()->GetHomeMap()->GetBuildings())
    {
        const auto place = village.positions.find(id);
        if (!TownEditManager::IsEditable(*building) || (!village.isActive && place == village.positions.end()))
            continue;
        GuiBuildingView* view =
            CompositeViewFactory::CreateForGUI(building->GetTypeId(), std::max(building->GetLevel(), 1), nullptr);
        view->ViewNode::PlaceView(village.isActive ? building->GetIsoPos() : place->second, building->GetIsoSize());
        land.addChild(view);
        const Rect seen(view->GetRect().origin() + view->position(), view->GetSize());
        area = area == Rect() ? seen : area.unite(seen);
    }
    return area;
}

/// The village as the layout has it, as large as fits.
void ShowVillage(Node& holder, const TownEditManager::VillageInfo& village)
{
    constexpr int c_pixels = 1024;
    const RefPtr<Node> land = Node::create();
    const Rect area = AddBuildings(*land, village);
    RenderTarget* picture = area == Rect() ? nullptr : RenderTarget::create(c_pixels, c_pixels);
    if (!picture)
        return;
    const float drawn = c_pixels / std::max(area.width, area.height);
    land->setScale(drawn);
    land->setPosition(area.origin() * -drawn);
    picture->beginWithClear(0, 0, 0, 0);
    land->visit(Director::instance().renderer(), Mat4::Identity, TransformDirty);
    picture->end();
    picture->smoothenWhenSmall();

    const Size& room = holder.contentSize();
    const float shown = std::min(room.width / area.width, room.height / area.height);
    picture->setScale(shown / drawn);
    picture->setPosition((room.width - area.width * shown) / 2, (room.height - area.height * shown) / 2);
    holder.addChild(picture);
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
    m_buttonEdit->setEnabled(false);
    m_buttonSelect->setEnabled(false);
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
    m_labelLoading->setVisible(false);
    m_buttonEdit->setEnabled(true);
    m_buttonSelect->setEnabled(true);
    const auto slots = GetSlots();
    for (size_t i = 0; i < std::min(slots.size(), Editor().GetVillages().size()); ++i)
    {
        const TownEditManager::VillageInfo& village = Editor().GetVillages()[i];
        const auto [button, item] = slots[i];
        button->setVisible(true);
        item->SetNumber(village.id);
        item->SetActive(village.isActive);
        ShowVillage(item->GetImageHolder(), village);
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
