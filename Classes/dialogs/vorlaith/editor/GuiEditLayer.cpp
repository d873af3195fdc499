#include "dialogs/vorlaith/editor/GuiEditLayer.h"

#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/editor/StashStrip.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/input/WindowEvents.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "network/GameProtocol.h"

#include <numbers>

using namespace engine;

CCB_CLASS(GuiEditLayer);

namespace
{
constexpr float c_slideTime = 0.5f; // seconds
constexpr float c_slideRate = std::numbers::pi_v<float> / 3;
constexpr float c_patience = 2; // seconds
constexpr const char* c_slowAnswer = "GuiEditLayer::slowAnswer";
} // namespace

GuiEditLayer::GuiEditLayer() = default;
GuiEditLayer::~GuiEditLayer() = default;

void GuiEditLayer::OnLoaded()
{
    PrepareOrientationAdapter();
    const auto addGroup = [this](const CCBMember<Node>& group, float x, float y) {
        const Vec2 shown = group->position();
        m_groups.push_back({group.GetNode(), shown, shown + Vec2(x * contentSize().width, y * contentSize().height)});
        group->setPosition(m_groups.back().hidden);
    };
    addGroup(m_nodeTopLeft, -0.5f, 0.5f);
    addGroup(m_nodeTopRight, 0.5f, 0.5f);
    addGroup(m_nodeBottomLeft, -0.5f, -0.5f);
    addGroup(m_nodeBottomRight, 0.5f, -0.5f);
    addGroup(m_nodeBottom, 0, -0.5f);
    m_strip = std::make_unique<StashStrip>(*m_nodeTable);

    const auto listen = [this](auto& signal, auto slot) { m_editorConnections.AddConnection(signal.Connect(slot)); };
    listen(Editor().GetStashedSignal(), [this](TownEditStashState) { OnItemStashed(); });
    listen(Editor().GetPoppedSignal(), [this](TownEditStashState) { OnItemStashed(); });
    listen(Editor().GetShowPopupSignal(), [this](const GameBuilding* building) { ShowPopupMenu(building); });
    listen(Editor().GetHidePopupSignal(), [this] { HidePopupMenu(); });
    listen(Editor().GetMoveObjectSignal(), [this] { m_isChanged = true; });
    listen(Editor().VillageSavedSignal(), [this](bool isTaken) { OnSaved(isTaken); });
    listen(gc()->GetProtocol()->GetAnswersLostSignal(), [this] { AwaitAnswer(false); });
}

void GuiEditLayer::PrepareOrientationAdapter()
{
    const ScreenOffset& offset = utils::screen::GetOffset();
    if (offset.state < 1)
        return;
    if (offset.bottomInset > 0)
    {
        for (Node* group : {m_nodeBottom.GetNode(), m_nodeBottomLeft.GetNode(), m_nodeBottomRight.GetNode()})
            group->setPosition(group->position() + Vec2(0, offset.bottomInset));
        m_nodeTopRight->setPosition(m_nodeTopRight->position() - Vec2(0.5f, 0.5f) * offset.minSideInset);
    }
    m_orientationAdapter = GuiOrientationAdapter::Create();
    m_orientationAdapter->AddElementShift(m_nodeBottomLeft.GetNode(), {offset.zone0Depth, 0}, {offset.zone1Depth, 0});
    m_orientationAdapter->AddElementShift(m_nodeBottomRight.GetNode(), {-offset.zone1Depth, 0},
                                          {-offset.zone0Depth, 0});
    m_orientationAdapter->Update();
}

void GuiEditLayer::OnAdded()
{
    AddTargetedDelegate(this);
    HidePopupMenu();
    setClosingCheck([this] { return MayCloseWindow(); });
    for (const Group& group : m_groups)
        group.node->runAction(easeOut(MoveTo::create(c_slideTime, group.shown), c_slideRate));
}

void GuiEditLayer::OnRemoved()
{
    setClosingCheck({});
}

/// All but the strip lets touches through to the map, until the editing is over.
bool GuiEditLayer::onTouchBegan(Touch* touch, Event*)
{
    return m_isSaving || m_isLeaving || IsTouchInBB(touch, m_nodeTable.GetNode());
}

void GuiEditLayer::OnItemStashed()
{
    m_isChanged = true;
    m_strip->Refresh();
}

// Walls

void GuiEditLayer::ShowPopupMenu(const GameBuilding* building)
{
    const bool isWall = building && building->IsWall();
    const bool isLine = isWall && dynamic_cast<const GameBuildingGroup*>(building);
    m_nodeSelectRow->setVisible(isWall);
    m_nodeRotateRow->setVisible(isLine);
    m_labelSelectRow->setString(tr(isLine ? "T_SELECT_ROW2" : "T_SELECT_ROW"));
}

void GuiEditLayer::OnSelectRow()
{
    Editor().SelectGroup();
}

void GuiEditLayer::OnRotateRow()
{
    Editor().RotateGroup();
}

// Questions, and the ways out

bool GuiEditLayer::IsBusy() const
{
    if (m_isSaving)
        gc()->AddNotification(tr("T_WAIT"));
    return m_isSaving || m_isLeaving || Dialogs().IsCurrent<ConfirmDialog>();
}

void GuiEditLayer::OnRemoveAll()
{
    if (!IsBusy() && !Editor().IsMapEmpty())
        Question{.message = tr("T_STASH_ALL_CONFIRM"), .yes = tr("T_STASH_ALL"), .onYes = [] { Editor().StashAll(); }}
            .Ask();
}

void GuiEditLayer::OnReturn()
{
    if (IsBusy())
        return;
    if (!Editor().CanCommit())
        return gc()->AddNotification(tr("T_HAVE_STASH"));
    if (!m_isChanged)
        return Discard();
    Question{.message = tr("T_SAVE_EDIT_CONFIRM"), .onYes = [this] { Save(); }, .host = this}.Ask();
}

void GuiEditLayer::Save()
{
    if (Editor().SaveVillage())
        AwaitAnswer(true);
}

/// When it is lost with the line, the player may save again.
void GuiEditLayer::AwaitAnswer(bool awaits)
{
    m_isSaving = awaits;
    unschedule(c_slowAnswer);
    m_connectionMessage->SetShown(false);
    if (awaits)
        scheduleOnce([this](float) { m_connectionMessage->SetShown(true); }, c_patience, c_slowAnswer);
}

void GuiEditLayer::OnSaved(bool isTaken)
{
    AwaitAnswer(false);
    if (isTaken)
        AnimatedClose();
    else
        gc()->AddNotification(tr("T_SAVE_EDIT_REFUSED"));
}

void GuiEditLayer::OnCancel()
{
    if (IsBusy())
        return;
    if (!m_isChanged)
        return Discard();
    AskToDiscard([this] { Discard(); });
}

CCBDialog* GuiEditLayer::AskToDiscard(std::function<void()> discard)
{
    return Question{.message = tr("T_EDIT_CANCEL_CONFIRM"),
                    .yes = tr("T_EDIT_CANCEL"),
                    .destroys = true,
                    .onYes = std::move(discard),
                    .host = this}
        .Ask();
}

bool GuiEditLayer::GoBack()
{
    OnCancel();
    return true;
}

bool GuiEditLayer::MayCloseWindow()
{
    if (!m_isChanged || m_isLeaving)
        return true;
    Dialogs().CloseAllDialogs(); // one question at a time
    if (CCBDialog* question = AskToDiscard([] { Director::instance().end(); }))
        question->setZ(DialogManager::Top); // above the window that tells of a lost connection
    return false;
}

void GuiEditLayer::Discard()
{
    Editor().Reset();
    AnimatedClose();
}

void GuiEditLayer::AnimatedClose()
{
    m_isLeaving = true;
    for (const Group& group : m_groups)
    {
        group.node->stopAllActions();
        group.node->runAction(easeIn(MoveTo::create(c_slideTime, group.hidden), c_slideRate));
    }
    scheduleOnce([](float) { Scenes().TransitToHome(true, true, true); }, c_slideTime, "leave");
}
