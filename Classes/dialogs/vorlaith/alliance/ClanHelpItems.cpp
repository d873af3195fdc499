/*
 * Fills the unit items on a help card and turns a tap on a ClanHelpToGive into one call of its
 * callback. The card passes the touches in: a start claims the finger in m_touch, and a drift, the
 * end or a cancel lets go of it. A tap does not lower the amount here; that is left to
 * SetUnitAmount.
 */
#include "dialogs/vorlaith/alliance/ClanHelpItems.h"

#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "engine/input/Touch.h"

using engine::Touch;

CCB_CLASS(ClanHelpGifted);
CCB_CLASS(ClanHelpToGive);

namespace
{
template <class Item>
Item* CreateAtOrigin()
{
    // One model file serves both kinds of item; the class name tells them apart.
    Item* item = Dialogs().CreateFromModel<Item>("Dialogs/GUI/DeployItem.rsa", CCBClass<Item>::Name());
    if (item)
        item->setPosition(0, 0);
    return item;
}
} // namespace

void ClanHelpItem::SetUnit(int unitType, int level, int amount)
{
    m_unitType = unitType;
    m_level = level;
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), ArmyTile::GetAsset(unitType, false));
    m_stateNodeIcons->SetState(ArmyTile::HasSkillMark(unitType, level));
    SetUnitAmount(amount);
}

// Sets number and label together; the number also decides whether a tap gives anything.
void ClanHelpItem::SetUnitAmount(int amount)
{
    m_amount = amount;
    m_labelAmount->SetText(ArmyTile::FormatAmount(amount));
}

ClanHelpGifted* ClanHelpGifted::CreateItem()
{
    return CreateAtOrigin<ClanHelpGifted>();
}

void ClanHelpGifted::SetClanHelpUnit(int unitType, int level, int amount)
{
    m_spriteEmpty->setVisible(false);
    m_nodeItem->setVisible(true);
    SetUnit(unitType, level, amount);
}

ClanHelpToGive* ClanHelpToGive::CreateItem()
{
    return CreateAtOrigin<ClanHelpToGive>();
}

ClanHelpToGive::ClanHelpToGive() = default;
ClanHelpToGive::~ClanHelpToGive() = default;

void ClanHelpToGive::SetClanHelpUnit(int unitType, int level, int amount, int armyId)
{
    m_armyId = armyId;
    SetUnit(unitType, level, amount);
}

// Measures the straight distance from where the finger came down, not the path it took. The limit
// grows with the screen: 20 at scale 1, 30 at scale 1.5.
bool ClanHelpToGive::IsTap(const Touch* touch) const
{
    return (touch->location() - touch->startLocation()).length() <= 20 * utils::GetResolutionScale() &&
           IsTouchInBB(touch, m_nodeItem.GetNode());
}

bool ClanHelpToGive::OnItemTouchStarted(Touch* touch)
{
    // A second finger is refused while the first still presses.
    if (m_touch || !IsTouchInBB(touch, m_nodeItem.GetNode()))
        return false;
    m_touch = touch;
    setScale(1.07f * utils::GetResolutionScale());
    return true;
}

// Drifting off ends the press for good: coming back does not help, since m_touch is cleared by
// then.
void ClanHelpToGive::OnItemTouchMoved(Touch* touch)
{
    if (!IsTap(touch))
        OnItemTouchCancelled(touch);
}

void ClanHelpToGive::OnItemTouchEnded(Touch* touch)
{
    // Worked out before the cancel below, which clears m_touch.
    const bool gives = touch == m_touch.get() && IsTap(touch) && GetUnitAmount() > 0 && m_callback;
    OnItemTouchCancelled(touch);
    if (const engine::RefPtr<Node> self(this); gives) // giving may rebuild the card
        m_callback(GetUnitType());
}

// Every press ends here, a successful one too. Other fingers are ignored, so they cannot release
// the item.
void ClanHelpToGive::OnItemTouchCancelled(Touch* touch)
{
    if (touch != m_touch.get())
        return;
    m_touch = nullptr;
    setScale(utils::GetResolutionScale());
}
