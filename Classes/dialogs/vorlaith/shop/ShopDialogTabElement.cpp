/*
 * Holds what the shop's cards have in common: turning between front and info side, drawing art and
 * price, asking before a purchase and flying to the HUD. One flag says which side is up and so
 * whether a tap buys or turns back. Another blocks touches while the card turns, and for good once
 * it leaves the shop. For the flight the card is moved out of its window into the GUI layer, the
 * dialogs are closed, and it removes itself at the end.
 */
#include "dialogs/vorlaith/shop/ShopDialogTabElement.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"

using namespace engine;

namespace
{
constexpr int c_aboveWindows = 10;

// Enters only the direct parent of the kept node and fades everything beside it. The kept node
// must therefore be a child or grandchild of the first parent; any deeper, its whole branch would
// fade.
void FadeAllBut(const Node& parent, const Node* kept)
{
    for (const RefPtr<Node>& child : parent.children())
    {
        if (child.get() == kept->parent())
            FadeAllBut(*child, kept);
        else if (child.get() != kept)
            child->runAction(RecursiveFadeTo::create(0.2f, 0));
    }
}
} // namespace

bool ShopDialogTabElement::isTouchInsideControl(Touch* touch)
{
    return !m_busy && IsTouchInBB(touch, this);
}

void ShopDialogTabElement::onClick(Touch*)
{
    // With the info side up, a tap anywhere on the card only turns it back.
    if (!m_infoShown)
        return OnTap();
    Report("close info");
    Switch();
}

void ShopDialogTabElement::OnInfo()
{
    // Sent before the check, so a press during a turn is counted although it does nothing.
    Report("open info");
    if (m_busy)
        return;
    // Fired before the turn, so that listeners can act while the reverse is still hidden.
    m_info.Call();
    Switch();
}

void ShopDialogTabElement::Switch()
{
    // Reads the old value and sets the lock in one step. Only the last call of the sequence below
    // releases it, so stopping the card's actions during a turn would leave it locked.
    if (std::exchange(m_busy, true))
        return;
    m_infoShown = !m_infoShown;
    // A press animation still running would pull at the same scale.
    stopAllActions();
    // Called in the middle of the turn, when the card's width is 0 and the change of sides can't
    // be seen.
    const auto turnSides = [this] {
        m_nodeReverse->setVisible(m_infoShown);
        m_nodeObverse->setVisible(!m_infoShown);
    };
    runAction(easeInOut(Sequence::create(ScaleTo::create(m_halfFlipTime, 0, 1), Call::create(turnSides),
                                         ScaleTo::create(m_halfFlipTime, 1), Call::create([this] { m_busy = false; })),
                        2));
}

void ShopDialogTabElement::Report(const char* action, StatManager::Parameters parameters) const
{
    // Keys the caller has already set are kept, as insert doesn't replace them.
    parameters.insert(
        {{"info_action", action}, {"tab", std::to_string(int(GetTab()))}, {"type", std::to_string(m_typeId)}});
    gc()->GetStatManager()->Event("ShopLot", parameters);
}

void ShopDialogTabElement::ShowArt(const std::string& picture)
{
    utils::image::StretchImageIntoNode(m_nodeArtHolder.GetNode(), picture + ".png");
}

void ShopDialogTabElement::ShowPrice(const ResourceMap& price, const ResourceMap* available)
{
    // One resource gets the larger icon and font; several are stacked and drawn smaller so as to
    // fit.
    const bool single = price.size() == 1;
    CostGuiHelper{.m_node = m_nodePriceHolder.GetNode(),
                  .m_cost = &price,
                  .m_spriteSize = single ? ResourceSpriteSize::Medium : ResourceSpriteSize::Small,
                  .m_textColor = Color3B::White,
                  .m_available = available,
                  .m_fontSize = single ? 32.0f : 30.0f,
                  .m_formatter = FormatGrouped,
                  .m_align = Layout::HAlign::Left,
                  .m_horizontal = false}
        .FitIntoNode();
}

void ShopDialogTabElement::SetGrey(bool grey)
{
    (grey ? renderGrey : renderNormal)(this, true);
    // Has to follow the line above, which greys the button with the rest of the card; information
    // stays on offer even for a grey card.
    renderNormal(m_buttonInfo.GetNode(), true);
}

void ShopDialogTabElement::PressThen(std::function<void()> next)
{
    runAction(Sequence::create(ScaleTo::create(0.15f, 1.05f), ScaleTo::create(0.15f, 1)));
    // Doesn't wait for the 0.3 seconds of animation; the timer only lets the tap handler finish
    // first. Taking the card off its parent before then would drop the call.
    scheduleOnce([next = std::move(next)](float) { next(); }, 0, "Buy protection item from shop");
}

bool ShopDialogTabElement::Confirm(const std::string& message, const CostPair& price,
                                   const StatManager::Parameters& lot, std::function<void()> accept,
                                   std::function<void()> decline)
{
    // Both answers hold this reference, since they need the card for the report or for what
    // follows the purchase. Declining may come without a callback, but accept must be set.
    const RefPtr<ShopDialogTabElement> card(this); // the question may outlive the shop
    return Question{.title = m_labelName->string(),
                    .message = message,
                    .yes = tr("T_BUY"),
                    .price = price.HasCost() ? utils::gift::ResourceMapFromPair(price) : ResourceMap(),
                    .onYes = [card, accept = std::move(accept)] { accept(); },
                    .onNo =
                        [card, lot, decline = std::move(decline)] {
                            card->Report("decline buy", lot);
                            if (decline)
                                decline();
                        }}
        .Ask();
}

void ShopDialogTabElement::LeaveShop(Node& newParent, int z)
{
    // Removal could otherwise release the last reference before the card has its new parent.
    const RefPtr<Node> keep(this);
    m_busy = true;
    m_buttonInfo->setEnabled(false);
    // Goes through world coordinates to keep the card in place on screen, and needs the old parent
    // for that, so it stands before the removal.
    if (parent())
        setPosition(newParent.toNode(parent()->toWorld(position())));
    removeFromParent(); // ends its timers, too
    newParent.addChild(this, z);
    // Cancels the new parent's scale: under a parent at 0.5 the card gets 2.
    setScale(1 / newParent.scale());
}

Action* ShopDialogTabElement::TakeOff()
{
    return Sequence::create(ScaleBy::create(0.2f, 1.1f),
                            Call::create([this] { FadeAllBut(*this, m_nodeArtHolder.GetNode()); }));
}

// Finds the position at which the given point of the card, once scaled, lies on the target. With
// target x 500, point x 100, anchor x 80 and scale 0.5, the offset is 10 and the card goes to 490.
// The delay matches the 0.2 seconds of TakeOff.
void ShopDialogTabElement::FlyTo(const Vec2& target, const Vec2& point, float scale)
{
    const Vec2 place = target - (point - anchorInPoints()) * scale;
    runAction(Sequence::create(Delay::create(0.2f), easeIn(MoveTo::create(0.5f, place), 2)));
}

void ShopDialogTabElement::FlyToHud(const std::string& nodeName, float scale)
{
    GuiLayerBase* gui = Dialogs().GetActiveGui();
    if (!gui || !gui->GetHomeGui())
        return;
    // Must precede closing the dialogs, or the card would go down with the shop's window.
    LeaveShop(*gui, c_aboveWindows);
    Dialogs().CloseAllDialogs();
    // If nothing answers to the name, the card isn't moved and plays the rest where it is.
    Sl::Get<GuiSignals>()->m_findGuiNodes.Call(nodeName, [this, gui, scale](Node* target) {
        FlyTo(gui->toNode(target->toWorldFromAnchor({})), toNode(m_nodeArtHolder->toWorldFromAnchor({})), scale);
        return true;
    });

    const auto swell = [this] { m_nodeArtHolder->runAction(ScaleBy::create(0.2f, 1.2f)); };
    const auto melt = [this] {
        m_nodeArtHolder->runAction(Spawn::create(ScaleBy::create(0.2f, 0.7f), RecursiveFadeTo::create(0.3f, 0)));
    };
    // The card grows until 0.2 seconds and shrinks until 0.7, just when FlyTo arrives. The art
    // swells from 0.9 and melts from 1.1, and the card is removed at 1.4, when the 0.3 seconds of
    // fading are over.
    runAction(Sequence::create(TakeOff(), easeIn(ScaleTo::create(0.5f, scale), 1.5f), Delay::create(0.2f),
                               Call::create(swell), Delay::create(0.2f), Call::create(melt), Delay::create(0.3f),
                               RemoveSelf::create()));
}
