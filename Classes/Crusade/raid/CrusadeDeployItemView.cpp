/*
 * Draws the picture, amount and price of a slot, and hands a tap on to the subclass through
 * OnItem.
 */
#include "Crusade/raid/CrusadeDeployItemView.h"

#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"

void CrusadeDeployItemView::OnStarted()
{
    m_tap.drop = TapArea::Drop::OnLeaving;
    m_tap.onTap = [this] { OnItem(); };
    m_tap.Listen(m_nodeSize.GetNode(), true);
}

void CrusadeDeployItemView::SetAsset(const std::string& asset)
{
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), asset);
    // SetGray does nothing when the flag stays the same, so a new picture for a slot that is
    // already grey has to be tinted here.
    if (m_isGray)
        renderGrey(m_nodeForIcon.GetNode(), true);
}

void CrusadeDeployItemView::SetAmount(int amount)
{
    m_labelAmount->setString(ArmyTile::FormatAmount(amount));
}

void CrusadeDeployItemView::SetGray(bool gray)
{
    if (std::exchange(m_isGray, gray) != gray)
        (gray ? renderGrey : renderNormal)(m_nodeForIcon.GetNode(), true);
}

void CrusadeDeployItemView::SetUnlockCost(const CostPair& cost)
{
    m_nodeForCost->removeAllChildren();
    // Has to live until FitIntoNode is done, because the helper gets only its address.
    const ResourceMap price = utils::gift::ResourceMapFromPair(cost);
    CostGuiHelper{.m_node = m_nodeForCost.GetNode(),
                  .m_cost = &price,
                  .m_textColor = engine::Color3B::White,
                  .m_available = PlayerResources(),
                  .m_fontSize = 20,
                  .m_parentScale = utils::GetResolutionScale()}
        .FitIntoNode();
}
