/*
 * Draws what the cards of units and spells have in common, and fits a window of such cards to the
 * screen. A derived card calls ShowPicture and ShowCost with its data, and the signal connected in
 * OnStarted keeps the price's colour up to date afterwards. The two free functions serve the
 * windows around the tables: one widens the window, the other hints at columns out of sight.
 */
#include "dialogs/vorlaith/army/ArmyCard.h"

#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/scene/Director.h"
#include "game_logic/economy/ResourceManager.h"
#include "utils/Localization.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr float c_pressedScale = 1.07f;
constexpr float c_pressTime = 0.07f;
constexpr float c_costFontSize = 20;
constexpr float c_plateAboveCost = 6;
constexpr uint8_t c_lockedOpacity = 127;
constexpr float c_widest = 1467.7333f;
constexpr float c_fullShadeScale = 0.25f;
} // namespace

void ArmyCard::OnStarted()
{
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) { m_cost.Recolour(); });
}

void ArmyCard::ShowPicture(int typeId, bool isSpell, bool locked, bool grey)
{
    m_labelName->SetText(tr((isSpell ? "T_SPELL_" : "T_UNIT_") + std::to_string(typeId)));
    m_spriteLocked->setVisible(locked);
    m_spriteLongLight->setVisible(!locked);
    m_spriteLongShadow->setVisible(!locked);
    m_nodeForIcon->removeAllChildren();
    Sprite* icon = utils::image::CreateSpriteWithId(army_gui::IconId(typeId, isSpell));
    // Without a picture the name and the lock are right all the same, as they are set above.
    if (!icon)
        return;
    icon->setAnchor({0, 0});
    m_nodeForIcon->addChild(icon);
    if (locked || grey)
        renderGrey(icon, false);
    if (locked)
        icon->setOpacity(c_lockedOpacity);
}

void ArmyCard::ShowCost(const ResourceMap& cost)
{
    m_cost.Show(*m_nodeCostHolder, cost, ResourceSpriteSize::Small, c_costFontSize, Color3B::White);
    m_spriteCostShade->setVisible(!cost.empty());
    // Read once the price is in the holder. The holder is centred on the plate, and the plate then
    // grows to cover it: with the plate at y 20 and a holder at y 30 that is 40 high, it becomes
    // 30 - 20 + 40 + 6 = 56 high.
    const Size size = m_nodeCostHolder->contentSize();
    const Vec2 plate = m_spriteCostShade->position();
    const float plateWidth = m_spriteCostShade->contentSize().width;
    m_nodeCostHolder->setPositionX(plate.x + (plateWidth - size.width) / 2);
    m_spriteCostShade->setPreferredSize(
        {plateWidth, m_nodeCostHolder->position().y - plate.y + size.height + c_plateAboveCost});
}

void ArmyCard::ShowPressed(bool pressed)
{
    // However short the tap, the card grows fully before it shrinks.
    const float toGrow = std::max(0.0f, (c_pressedScale - m_nodeParent->scaleX()) / (c_pressedScale - 1));
    // The time shrinks with the way left to grow, so the speed stays the same: from 1.035 it is
    // half of 0.07 seconds.
    Action* press = ScaleTo::create(c_pressTime * toGrow, c_pressedScale);
    motion::Restart(m_nodeParent, pressed ? press : Sequence::create(press, ScaleTo::create(c_pressTime, 1)));
}

army_gui::Widening army_gui::WidenToScreen(CCBLayer& window)
{
    const ScreenOffset& offset = utils::screen::GetOffset();
    const float inset = offset.state > 0 ? std::max({offset.zone0Depth, offset.zone1Depth, offset.minSideInset}) : 0;
    const float screenWidth = Director::instance().visibleSize().width;
    // In layout units, hence the division: a screen of 800 with insets of 50 and a scale of 0.5
    // gives 1400. The larger inset counts on both sides, which keeps the window in the middle.
    const float room = (screenWidth - 2 * inset) / window.scaleX();
    const Widening widening{std::min(room, c_widest) - window.contentSize().width, room > c_widest};
    window.setPositionX(screenWidth / 2);
    window.setContentSize(widening.Grown(window.contentSize()));
    window.FillBackgound(window.GetElement("m_spriteBgBlack")); // it has moved along
    return widening;
}

void army_gui::ShowScrollHint(Node& shade, Node& arrow, float hidden, float columnWidth)
{
    // Reaches 1 at half a column: with columns of 160, 40 hidden gives 0.5, a shade of 0.125 and
    // no arrow; 80 gives the full shade and the arrow.
    const float share = columnWidth > 0 ? 2 * hidden / columnWidth : 0;
    shade.setScaleX(c_fullShadeScale * std::clamp(share, 0.0f, 1.0f));
    arrow.setVisible(share >= 1);
}
