/*
 * Puts the arrow and the adviser on the screen. The arrow hangs on the GUI root or on an element's
 * node, the adviser on the root alone, and the arrow is scaled to make up for the nodes above it.
 * At most one of each is held: a new arrow replaces the old one, while an adviser still shown is
 * reused. A tap on the adviser comes back through OnAdviserClicked, which hides him and fires the
 * manager's signal.
 */
#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialArrow.h"
#include "game_logic/Tutor/TutorialManager.h"
#include "map_layers/IGameMap.h"
#include "map_layers/IGameScene.h"
#include "utils/Localization.h"

using engine::Node;
using engine::Vec2;

namespace tutor
{
namespace
{
constexpr int c_z = 9; // above windows, below those of the system

IGameGui* GuiOf(IGameScene* scene)
{
    return scene ? scene->GetGui() : nullptr;
}

/// Takes a node that the manager holds off the screen, or to another parent.
void MoveTo(Node* parent, Node& node)
{
    node.removeFromParent(false);
    if (parent)
        parent->addChild(&node, c_z);
}
} // namespace

Node* TutorialManager::FindGuiRoot()
{
    IGameGui* gui = GuiOf(Sl::Get<GuiAccessibilityManager>()->GetAttachableScene());
    return gui ? gui->GetRootNode() : nullptr;
}

Vec2 TutorialManager::AlignToPos(const ScreenPlace& place)
{
    // Both anchors count in halves of the screen: from the left, and from the top.
    const engine::Size screen = engine::Director::instance().visibleSize();
    // The enum values 0, 1 and 2 serve as the halves, and y grows upwards: on a screen of 1000 by
    // 600, Right and Top give (1000, 600), Left and Bottom (0, 0), and Center twice (500, 300).
    const Vec2 anchor(screen.width * float(place.horizontal) / 2, screen.height * (1 - float(place.vertical) / 2));
    return anchor + place.offset * utils::GetResolutionScale();
}

void TutorialManager::AdjustNode(Node& node, AdjustType type)
{
    float scaleAbove = 1;
    for (const Node* above = node.parent(); above; above = above->parent())
    {
        // A map further up leaves the node unchanged; one that is the direct parent is treated
        // like any other node.
        if (above != node.parent() && dynamic_cast<const IGameMap*>(above))
            return;
        scaleAbove *= above->scale();
    }
    if (scaleAbove == 0)
        return;

    // With a resolution scale of 2 and scales of 0.5 and 1 above, the factor is 4: a node of scale
    // 1 shows at 0.5 * 4 = 2.
    const float factor = utils::GetResolutionScale() / scaleAbove;
    if (type == AdjustType::ScaleAndPosition || type == AdjustType::Scale)
        node.setScale(node.scale() * factor);
    if (type == AdjustType::ScaleAndPosition || type == AdjustType::Position)
        node.setPosition(node.position() * factor);
}

void TutorialManager::ShowDisabledMessage()
{
    // The cast also gives null when there is no scene or no GUI, and then no message is shown.
    if (auto* gui = dynamic_cast<GuiLayerBase*>(GuiOf(Sl::Get<GuiAccessibilityManager>()->GetActiveScene())))
        gui->AddNotification(tr("T_BUTTON_DISABLED"));
}

// The arrow

void TutorialManager::ShowArrow(const ScreenPlace& place, ArrowDirection direction)
{
    // Only the scale is adjusted: AlignToPos has already applied the resolution scale to the
    // offset.
    PutArrow(FindGuiRoot(), AlignToPos(place), direction, AdjustType::Scale);
}

void TutorialManager::ShowArrow(const std::string& window, const std::string& element, const Vec2& offset,
                                ArrowDirection direction)
{
    if (!m_paused)
        PutArrow(Sl::Get<GuiAccessibilityManager>()->GetElement(window, element), offset, direction,
                 AdjustType::ScaleAndPosition);
}

void TutorialManager::PutArrow(Node* parent, const Vec2& position, ArrowDirection direction, AdjustType adjust)
{
    // Goes first, so the old arrow disappears even when there is no parent for a new one.
    HideArrow();
    if (!parent)
        return;
    m_arrow = TutorialArrow::Create();
    parent->addChild(m_arrow.get(), c_z);
    m_arrow->setPosition(position);
    m_arrow->SetDirection(direction);
    // Comes last, since it reads the scales from the parent upwards and multiplies the position
    // set above.
    AdjustNode(*m_arrow, adjust);
}

void TutorialManager::HideArrow()
{
    if (const engine::RefPtr<TutorialArrow> arrow = std::exchange(m_arrow, nullptr))
        arrow->removeFromParent();
}

// The adviser

void TutorialManager::ShowAdviser(const ScreenPlace& place, AdviserType type, const std::string& text,
                                  const std::string& caption, bool lockScreen)
{
    if (m_paused)
        return;
    // One dialog serves successive calls until it is hidden, and its button is connected once, so
    // that a tap isn't answered twice.
    if (!m_adviser)
    {
        m_adviser = AdviserDialog::Create("AdviserDialog");
        if (!QX_ASSERT(m_adviser.get(), "Failed to load adviser ccb!"))
            return;
        m_adviser->GetAdviserButtonClickedSignal().Connect([this] { OnAdviserClicked(); });
    }

    MoveTo(FindGuiRoot(), *m_adviser);
    m_adviser->setPosition(AlignToPos(place));
    m_adviser->SetButtonLabel(caption);
    m_adviser->SetAdviser(AdviserDialog::Image(type));
    if (lockScreen)
        m_adviser->SetLockScreen(true);
    m_adviser->SetText(text);
}

void TutorialManager::HideAdviser()
{
    if (const engine::RefPtr<AdviserDialog> adviser = std::exchange(m_adviser, nullptr))
        adviser->Close(); // he lives to the end of the frame: his own button may be calling
}

void TutorialManager::OnAdviserClicked()
{
    engine::TouchDispatcher::instance().breakDoubleTap(); // the next adviser's button stands in the same place
    // Hidden before the signal, whose handlers may show the next adviser; the other way round,
    // that one would be hidden.
    HideAdviser();
    m_adviserClicked.Call();
}
} // namespace tutor
