#include "game_views/OverlayView/HomeOverlay.h"

#include "common/utils/scene/LabelUtils.h"
#include "engine/text/Label.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "game_views/OverlayView/OverlayParts.h"
#include "game_views/effects/ObjectBars.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"

#include "schemas/buildings_generated.h"

using namespace engine;
using namespace OverlayParts;

namespace
{
std::string NameOf(const GameObject& building)
{
    return tr("T_BUILDING_" + std::to_string(building.GetTypeId()));
}

void ReportAnswer(const char* answer)
{
    gc()->GetStatManager()->Event("BuildingBubble", {{"action_info", answer}});
}
} // namespace

HomeOverlayGameObjectView::HomeOverlayGameObjectView(const GameObject& object, bool selected) : m_object(object)
{
    if (object.GetType() != GameObject::Type::Building)
        return;
    AddInfoBubble();
    if (!static_cast<const GameBuilding&>(object).IsBuilt())
        AddConfirmBubble();
    SetSelected(selected);
    scheduleUpdate();
}

void HomeOverlayGameObjectView::AddInfoBubble()
{
    m_info = Node::create();
    m_levelLabel = AddLabel(*m_info, " ", 26, {229, 172, 115, 255});
    m_nameLabel = AddLabel(*m_info, NameOf(m_object), 26);
    addChild(m_info);
}

void HomeOverlayGameObjectView::AddConfirmBubble()
{
    m_confirm = AddBubble(
        *this, {.top = 125, .right = 100, .leftColumn = {240, 330}, .lowerLeft = {265, 210}, .lowerRight = {265, 210}});
    AddLabel(*m_confirm, NameOf(m_object), 24)->setAnchor({0.5f, 0.75f});

    constexpr float c_buttonsY = 4;
    const bool mayCancel = SimpleGuiElement::IsVisible("HomeMap", "BuildingCancel");
    const auto accept = [typeId = m_object.GetTypeId()] {
        ReportAnswer("accept");
        Shop().BuyItemAsShown(typeId);
    };
    Node* yes = AddButton(*m_confirm, "yes.png", {mayCancel ? 1 : 0.5f, 0}, accept);
    yes->setPositionY(c_buttonsY);
    if (tutor::Enabled())
        AddTutorAnchor(*yes, "BuildingOk");
    if (!mayCancel)
        return;

    Node* no = AddButton(*m_confirm, "no.png", {0, 0}, [] {
        ReportAnswer("cancel");
        Home().CleanTempObjects();
    });
    no->setPositionY(c_buttonsY);
}

void HomeOverlayGameObjectView::SetSelected(bool selected)
{
    if (!m_info)
        return;
    m_info->setVisible(selected);
    if (m_confirm)
        m_confirm->setVisible(!selected);
    update(0);
}

void HomeOverlayGameObjectView::update(float)
{
    if (m_info->isVisible() && m_shownLevel != m_object.GetLevel())
        ShowLevel();
}

void HomeOverlayGameObjectView::ShowLevel()
{
    m_shownLevel = m_object.GetLevel();
    m_levelLabel->setVisible(m_shownLevel >= 2);
    UpdateLabel(m_levelLabel, FormatLevel(m_shownLevel));
    m_nameLabel->setPositionY(m_levelLabel->isVisible() ? 0.7f * m_levelLabel->contentSize().height : 0);
}

HomeRegionOverlay::HomeRegionOverlay(const GameBuilding& region) : m_region(region)
{
    scheduleUpdate();
}

void HomeRegionOverlay::update(float)
{
    const BuildingInfo& record = m_region.GetBuildingInfo();
    if (record.IsCompleted())
    {
        if (m_progress)
            std::exchange(m_progress, nullptr)->removeFromParent();
        return;
    }
    if (!m_progress)
    {
        const auto* level = BuildingTable().GetNearestBuildingLevel(record.GetTypeId(), record.GetLevel());
        m_progress = GameObjectProgress::create();
        m_progress->SetTotalTime(level ? int(level->buildTime()) : 0);
        addChild(m_progress);
    }
    m_progress->SetTimeLeft(int(gc()->GetTimeLeft(record.GetCompleteTime())));
}
