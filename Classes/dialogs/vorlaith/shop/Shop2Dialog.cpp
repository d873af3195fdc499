#include "dialogs/vorlaith/shop/Shop2Dialog.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Shop2PagePearl.h"
#include "dialogs/vorlaith/shop/ShopDialogTab.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "schemas/buildings_generated.h"
#include "shop/LotsLib.h"
#include "utils/StatManager.h"

#include <algorithm>

CCB_CLASS(Shop2Dialog);
CCB_CLASS(Shop2PageMain);

using Lib::Buildings::ShopGroup;

namespace
{
struct Category
{
    ShopTab tab;
    const char* selector;
    std::string name; // ends the names of its button and caption
    ShopGroup group = ShopGroup::None;
    std::string marker = {}; // ends the names of its count and its mark
};

const Category c_categories[] = {{ShopTab::Resources, "OnResTab", "Resources"},
                                 {ShopTab::Economy, "OnEcoTab", "Economics", ShopGroup::Economy, "Econ"},
                                 {ShopTab::Decor, "OnDecTab", "Decors", ShopGroup::Decor, "Decors"},
                                 {ShopTab::Army, "OnArmTab", "Army", ShopGroup::Army, "Army"},
                                 {ShopTab::Defence, "OnDefTab", "Defences", ShopGroup::Defense, "Def"},
                                 {ShopTab::Shields, "OnShiTab", "Shields"}};

template <class Key, class Field>
const Category* FindCategory(const Key& key, Field field)
{
    const Category* found =
        std::ranges::find_if(c_categories, [&](const Category& each) { return each.*field == key; });
    return found == std::end(c_categories) ? nullptr : found;
}
} // namespace

ShopTab Shop2Dialog::GetTabByBuildingId(int typeId)
{
    const Lib::BuildingLib& lib = BuildingTable();
    const Lib::Buildings::Type* type = lib.GetBuildingType(typeId);
    const ShopGroup group = type ? lib.GetShopGroupByClass(type->buildingClass()) : ShopGroup::None;
    const Category* category = group == ShopGroup::None ? nullptr : FindCategory(group, &Category::group);
    return category ? category->tab : ShopTab::Main;
}

ShopGroup Shop2Dialog::GetGroupByTab(ShopTab tab)
{
    const Category* category = FindCategory(tab, &Category::tab);
    return category ? category->group : ShopGroup::None;
}

std::string Shop2Dialog::GetCaption(ShopTab tab)
{
    return tr("T_SHOP_CATALOG_ITEM_" + std::to_string(int(tab)));
}

bool Shop2Dialog::IsLockedByTutorial(const std::string& window, const std::string& button)
{
    return tutor::Enabled() &&
           Sl::Get<GuiAccessibilityManager>()->GetElementState(window, button) != GuiElementState::Enabled;
}

Shop2Dialog* Shop2Dialog::Push(const std::string& source)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<Shop2Dialog>("shop2_dialog.ccbi");
    if (!Dialogs().PushDialog(dialog, DialogAction::CloseCurrent))
        return nullptr;
    dialog->m_source = source;
    return dialog;
}

Shop2Dialog* Shop2Dialog::ShowShopDialog(const std::string& source, ShopTab tab, int typeId)
{
    Shop2Dialog* dialog = Push(source);
    if (!dialog)
        return nullptr;
    dialog->ActivateTab(MainPage);
    if (tab == ShopTab::Main)
        dialog->Report("open");
    else
        dialog->OpenTab(source, tab, typeId);
    return dialog;
}

Shop2Dialog* Shop2Dialog::ShowShopFind(const std::string& source, int typeId)
{
    return ShowShopDialog(source, GetTabByBuildingId(typeId), typeId);
}

Shop2Dialog* Shop2Dialog::ShowPerlShopDialog(const std::string& source, Lib::RewardSubtype subtype)
{
    if (!LotsTable().IsPearlShopUnlocked())
        return ShowShopAny(source);
    Shop2Dialog* dialog = Push(source);
    if (!dialog)
        return nullptr;
    dialog->m_defaultSubtype = subtype;
    dialog->ActivateTab(PearlPage);
    return dialog;
}

void Shop2Dialog::OnLoaded()
{
    UpdateLabel(m_labelCaption, tr("T_SHOP_CATALOG_HEADER"));
    m_pearlShopLocked = !LotsTable().IsPearlShopUnlocked();
    SetTab(nullptr);
}

void Shop2Dialog::ActivateTab(Page page)
{
    if (page == std::exchange(m_currentPage, page))
        return;
    utils::sound::PlayClickSound();
    m_nodeActiveTab1->setVisible(page == MainPage);
    m_nodeInactiveTab1->setVisible(page != MainPage);
    m_nodeActiveTab2->setVisible(page == PearlPage);
    m_nodeInactiveTab2->setVisible(page != PearlPage);

    m_nodeForPages->removeAllChildren(false);
    engine::RefPtr<Node>& node = m_pages[page];
    if (!node && page == MainPage)
        node = Shop2PageMain::Create(*this);
    else if (!node)
        node = Shop2PagePearl::Create(m_defaultSubtype);
    if (node)
        m_nodeForPages->addChild(node.get());
}

void Shop2Dialog::OnMainPage()
{
    ActivateTab(MainPage);
}

void Shop2Dialog::OnPearlPage()
{
    ActivateTab(PearlPage);
}

void Shop2Dialog::OpenTab(const std::string& source, ShopTab tab, int typeId)
{
    ShopDialogTab* opened = m_tab ? nullptr : ShopDialogTab::CreateTab(source, tab, typeId);
    if (!opened)
        return;
    SetTab(opened);
    m_nodeTabHolder->addChild(opened);
    m_tabBackConnection = opened->GetOnBackSignal().Connect([this] { SetTab(nullptr); });
    opened->OnParentClose(m_closing);
    Sl::Get<GuiAccessibilityManager>()->WindowShown(opened);
}

/// Shows an open category in place of the pages and their caption; null brings those back.
void Shop2Dialog::SetTab(ShopDialogTab* tab)
{
    m_tab = tab;
    m_nodeForPages->setVisible(!tab);
    m_labelCaption->setVisible(!tab && m_pearlShopLocked);
    m_nodeHeaders->setVisible(!tab && !m_pearlShopLocked);
    engine::TouchDispatcher::instance().breakDoubleTap();
}

void Shop2Dialog::onKeyBackPressed()
{
    if (m_tab)
        m_tab->onKeyBackPressed();
    else if (!IsLockedByTutorial("Shop2Dialog", "m_closeButton"))
        Close();
}

void Shop2Dialog::OnClose()
{
    Close();
}

void Shop2Dialog::OnCloseInternal()
{
    if (!m_tab)
        Report("close");
    m_closing.Call();
}

void Shop2Dialog::Report(const char* action) const
{
    gc()->GetStatManager()->Event("ShopDialog", {{"info_action", action}, {"source", m_source}});
}

Shop2PageMain* Shop2PageMain::Create(Shop2Dialog& dialog)
{
    auto* page = Dialogs().Create<Shop2PageMain>("shop2_page_main.ccbi");
    if (page)
        page->m_dialog = &dialog;
    return page;
}

void Shop2PageMain::OnLoaded()
{
    for (const Category& category : c_categories)
        UpdateLabel(dynamic_cast<engine::Label*>(GetElement("m_label" + category.name)),
                    Shop2Dialog::GetCaption(category.tab));
    m_markerConnection =
        Sl::Get<BuildMarkersManager>()->GetUpdateMarkerConnection().Connect([this](ShopGroup) { UpdateNewMarkers(); });
}

void Shop2PageMain::OnAdded()
{
    Sl::Get<GuiAccessibilityManager>()->WindowShown(this);
    UpdateNewMarkers();
}

std::function<void()> Shop2PageMain::FindHandler(const std::string& selector)
{
    const Category* category = FindCategory(selector, &Category::selector);
    if (!category)
        return {};
    return [this, category] {
        if (m_dialog)
            m_dialog->OpenTab("ShopDialog", category->tab, -1);
    };
}

void Shop2PageMain::UpdateNewMarkers()
{
    const BuildMarkersManager& markers = *Sl::Get<BuildMarkersManager>();
    const bool teaching = tutor::Enabled();
    const auto isTaught = [](const std::string& name) { return SimpleGuiElement::IsEnabled("Shop2PageMain", name); };
    for (const Category& category : c_categories)
    {
        if (category.group == ShopGroup::None)
            continue;
        const std::string label = "m_labelCount" + category.marker, mark = "m_spriteNew" + category.marker;
        const int count =
            teaching && !isTaught("m_button" + category.name) ? 0 : markers.GetAvailableCountInGroup(category.group);
        UpdateLabel(dynamic_cast<engine::Label*>(GetElement(label)), std::to_string(count));
        SetElementVisible(label, count > 0);
        SetElementVisible("m_spriteCount" + category.marker + "BG", count > 0);
        SetElementVisible(mark, count > 0 && (teaching ? isTaught(mark) : markers.GroupHasNew(category.group)));
    }
}
