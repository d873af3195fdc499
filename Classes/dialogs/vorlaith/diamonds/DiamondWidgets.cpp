#include "dialogs/vorlaith/diamonds/DiamondWidgets.h"

#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"

#include <algorithm>

CCB_CLASS(DiamondItem);
CCB_CLASS(DiamondStatLine);
CCB_CLASS(DiamondAbilityStatLine);

DiamondItem* DiamondItem::CreateItem(std::function<void(int)> onTap)
{
    auto* item = Dialogs().CreatePart<DiamondItem>("Dialogs/Diamonds/DiamondDialog.rsa", "DiamondItem2");
    if (item)
        item->m_onTap = std::move(onTap);
    return item;
}

void DiamondItem::SetInfo(bool isUnit, int typeId, bool isLocked)
{
    m_typeId = typeId;
    m_spriteLock->setVisible(isLocked);
    m_labelName->setString(TextFor(isUnit ? "T_UNIT_" : "T_BUILDING_", typeId));
    ShowDiamondTarget(*m_nodeIcon, isUnit, typeId);
    if (isLocked)
        renderGrey(m_nodeIcon.GetNode(), true);
}

void DiamondItem::SetSelected(bool selected)
{
    m_spritePlain->setVisible(!selected);
    m_spriteSelected->setVisible(selected);
}

void ShowDiamondTarget(engine::Node& node, bool isUnit, int typeId)
{
    node.removeAllChildren();
    if (isUnit)
    {
        utils::image::StretchImageIntoNode(&node, Units().GetPrototypeAssetIfNeeded(typeId) + "_128x128.png");
        return;
    }
    const int level = std::max(Buildings().GetBuildingMaxLevel(typeId), 1);
    if (GuiBuildingView* view = CompositeViewFactory::CreateForGUI(typeId, level, &node, false))
        view->PauseView();
}

void DiamondStatLine::CentreValue(bool centred)
{
    if (centred)
        LinearLayoutNode::RepositionLabel(m_labelBefore.GetNode(),
                                          (contentSize().width - m_labelBefore->textSize().width) / 2);
    else
        m_labelBefore->setPositionX(m_valueX);
}

void DiamondStatLine::SetText(const std::string& before, const std::string& after, bool animate)
{
    const bool hasChanged = animate && m_labelBefore->string() != before;
    m_labelBefore->stopAllActions();
    m_labelBefore->setScale(1);
    m_labelBefore->setString(before);
    m_labelAfter->setString(after);
    m_labelAfter->setVisible(!after.empty());
    m_spriteArrow->setVisible(!after.empty());
    for (engine::Node* node :
         {static_cast<engine::Node*>(m_labelAfter.GetNode()), static_cast<engine::Node*>(m_spriteArrow.GetNode())})
    {
        node->stopAllActions();
        node->setOpacity(255);
        if (hasChanged)
            motion::FadeIn(node, 0.2f, 0.2f);
    }
    if (hasChanged)
        motion::Bump(m_labelBefore, 1.3f, 0.15f, 0.2f);
}
