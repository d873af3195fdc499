/*
 * Binds a layout's nodes and buttons to an element, then leads it through its life on the stage.
 * While a layout loads, named nodes go to the member holder and selectors become actions; the
 * loaded callback then runs Load once. Entering the stage runs NotifyAdded, leaving it runs
 * OnRemoved. CCBLayer adds touch priority, the dialog manager's list, scripts and Close, whose
 * removal from the parent leads to onExit and the close signal.
 */
#include "common/ccb/CCBElement.h"

#include "common/ccb/IDialogManager.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "engine/base/Log.h"
#include "engine/input/Listener.h"
#include "engine/render/TextureCache.h"

#include <algorithm>

namespace
{
/// What a damaged layout lacks is made up where nobody sees it.
void FillIn(engine::Node& owner, const CCBMemberHolder& members)
{
    auto* hidden = engine::Node::create();
    hidden->setVisible(false);
    owner.addChild(hidden);
    members.Each([hidden](CCBMemberBase* member) {
        engine::Node* node = member->IsInit() ? nullptr : member->Create(nullptr, nullptr);
        if (!node)
            return false;
        hidden->addChild(node);
        member->InitMember(node);
        // No layout announces a node made here, so it is told by hand; an element among them then
        // fills in its own members the same way.
        if (auto* dialog = dynamic_cast<RSX::IDialog*>(node))
            dialog->OnDialogLoaded(nullptr, nullptr);
        return false;
    });
}
} // namespace

CCBElement::CCBElement(engine::Node* owner) : m_owner(owner)
{
    static int64_t s_lastId = 0;
    m_id = ++s_lastId;
}

engine::Node* CCBElement::GetElement(const std::string& name) const
{
    const CCBMemberBase* member = GetMember(name);
    return member ? member->GetNode() : nullptr;
}

void CCBElement::EnableTouches(const std::string& name, bool enable)
{
    EachElement([&](CCBMemberBase* member) {
        if (name.empty() || member->GetName() == name)
            member->EnableTouches(enable);
        // False keeps the walk going, so several members of one name are all reached.
        return false;
    });
}

void CCBElement::SetElementVisible(const std::string& name, bool visible)
{
    EachElement([&](CCBMemberBase* member) {
        if (name.empty() || member->GetName() == name)
            member->SetElementVisible(visible);
        return false;
    });
}

void CCBElement::LockScroll(const std::string& name, int mode)
{
    if (CCBMemberBase* member = GetMember(name))
        member->LockScroll(mode);
}

void CCBElement::ShowButton(const CCBMember<engine::ControlButton>& button, bool show)
{
    button->setEnabled(show);
    button->setVisible(show);
}

std::function<void()> CCBElement::FindHandler(const std::string& selector)
{
    return utils::FindOrDefault(m_handlers, selector);
}

engine::Control::Action CCBElement::onResolveCCBCCControlSelector(engine::Ref* target, const std::string& name)
{
    // Only selectors aimed at this element are looked up; one for another target is reported like
    // an unknown name and gets an empty action.
    const std::function<void()> handler = target == m_owner ? FindHandler(name) : nullptr;
    if (!handler)
    {
        LoggerComplain("Dialogs", "Dead button: " + engine::className(*m_owner) + " has no handler \"" + name + "\"");
        return {};
    }
    return [handler](engine::Control*, uint32_t) { handler(); };
}

bool CCBElement::onAssignCCBMemberVariable(engine::Ref* target, const std::string& name, engine::Node* node)
{
    return m_members.InitVariable(target, m_owner, name, node);
}

engine::Control::Action CCBElement::ResolveControlSelector(engine::Ref* target, const std::string& name)
{
    return onResolveCCBCCControlSelector(target, name);
}

bool CCBElement::AssignMemberVariable(engine::Ref* target, const std::string& name, engine::Node* node)
{
    return onAssignCCBMemberVariable(target, name, node);
}

void CCBElement::Load()
{
    // Both kinds of loader end here, and the flag is set before the hooks, so a second call does
    // nothing.
    if (m_isLoaded)
        return;
    m_isLoaded = true;
    // This has to come before the hooks, which may already use the members.
    if (!QX_ASSERT(m_members.IsAllInit(), "Not all CCB member are init! %s", engine::className(*m_owner).c_str()))
        FillIn(*m_owner, m_members);
    engine::TextureCache::instance().removeUnused();
    BeforeLoaded();
    OnLoaded();
}

void CCBElement::NotifyAdded()
{
    BeforeAdded();
    if (!m_isStarted)
    {
        // Set before OnStarted, so that a window closing itself in there doesn't count as
        // dismissed.
        m_isStarted = true;
        OnStarted();
    }
    OnAdded();
}

CCBButtonHandler::CCBButtonHandler(CCBElement* element, const char* selector, std::function<void()> method)
{
    // A later handler for the same selector replaces the earlier one.
    element->m_handlers[selector] = std::move(method);
}

void CCBNode::onEnter()
{
    Node::onEnter();
    NotifyAdded();
}

void CCBNode::onExit()
{
    Node::onExit();
    OnRemoved();
}

CCBLayer::CCBLayer() : CCBElement(this) {}

CCBLayer::~CCBLayer()
{
    // For a window that was listed but didn't go through onExit.
    LeaveList();
}

void CCBLayer::Close()
{
    // Noted even without a parent: that is how IsDismissed learns of a window closed before it was
    // shown.
    m_isCloseWanted = true;
    if (!parent() || m_isClosing)
        return;
    m_isClosing = true; // what runs below may ask for it again
    // Removal may drop the last reference while this method still runs. The pool's reference keeps
    // the window to the end of the frame, and one that is already in the pool needs no second.
    if (!inReleasePool())
    {
        retain();
        autorelease();
    }
    RunScript(IScriptManager::ScriptType::Close);
    m_isListed = true; // a popup is on no list, yet the next one waits for this word
    LeaveList();
    BeforeClosed();
    OnCloseInternal();
    // On stage this runs onExit, which sends the close signal; the list was left above, so onExit
    // doesn't report it again.
    removeFromParent();
    m_isClosing = false;
}

void CCBLayer::onEnter()
{
    if (!IgnoreTouchPriority())
    {
        setTouchEnabled(true);
        UpdatePriority();
    }
    Layer::onEnter();
    NotifyAdded();
    RunScript(IScriptManager::ScriptType::Open);
}

void CCBLayer::onExit()
{
    Layer::onExit();
    OnRemoved();
    LeaveList();
    // The next stage may have another GUI, so the search starts afresh then.
    m_gui = nullptr;
    // Last, so that listeners find the window already off the list.
    m_closeSignal.Call();
}

std::function<void()> CCBLayer::FindHandler(const std::string& selector)
{
    std::function<void()> handler = CCBElement::FindHandler(selector);
    // A method declared for "OnClose" wins. Otherwise the virtual call lets a window that
    // overrides the back key treat its close button alike.
    if (!handler && selector == "OnClose")
        handler = [this] { onKeyBackPressed(); };
    return handler;
}

void CCBLayer::SetIsDialog()
{
    // Without a manager the window stays unlisted, and by default its OnWheel then lets the wheel
    // through.
    auto* manager = Sl::TryGet<IDialogManager>();
    if (!manager || m_isListed)
        return;
    m_isListed = true;
    manager->DialogsAdd(this);
}

void CCBLayer::LeaveList()
{
    if (!m_isListed)
        return;
    // Cleared before the manager is told, so a call back into here ends at once.
    m_isListed = false;
    if (auto* manager = Sl::TryGet<IDialogManager>())
        manager->DialogsRemove(this);
}

void CCBLayer::RunScript(IScriptManager::ScriptType type)
{
    if (auto* scripts = Sl::TryGet<IScriptManager>())
        scripts->RunDialogScript(type, GetWindowName(), GetElementId());
}

CCBLayer* CCBLayer::FindLayerAbove() const
{
    for (engine::Node* node = parent(); node; node = node->parent())
        if (auto* layer = dynamic_cast<CCBLayer*>(node))
            return layer;
    return nullptr;
}

void CCBLayer::UpdatePriority()
{
    // Replaces what SetDialogPriority gave, unless no layer is above; a manual priority still wins
    // in GetDialogPriority. Above -1000, a z of 0 gives -1100 and a z of 2 gives -1120. Negative z
    // counts as 0.
    const CCBLayer* above = FindLayerAbove();
    if (!above)
        return;
    const int depth = std::max(z(), 0);
    ENGINE_ASSERT(depth <= 10, "zOrder with this value not supported");
    m_dialogPriority = above->GetDialogPriority() - 10 * depth - 100;
}

CCBLayer* CCBLayer::FindGuiLayer()
{
    // Starts above this layer and stops at the nearest GUI. Once found it is kept, and the loop
    // doesn't run again until onExit clears it.
    for (CCBLayer* layer = FindLayerAbove(); layer && !m_gui; layer = layer->FindLayerAbove())
        if (layer->AsGuiLayer())
            m_gui = layer;
    QX_ASSERT(m_gui != nullptr, "no gui found");
    return m_gui;
}

GuiLayerBase* CCBLayer::GetGuiLayer()
{
    CCBLayer* gui = FindGuiLayer();
    return gui ? gui->AsGuiLayer() : nullptr;
}
