/*
 * Connects the members a dialog declares with the nodes of its loaded layout. A member enters
 * itself in its holder's map as it is constructed, so declaration must come before InitVariable,
 * which looks up the name and hands the node to InitMember. The map keeps bare pointers, so
 * members have to live as long as their holder is used.
 */
#include "common/ccb/CCBMember.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "engine/ui/ScrollView.h"

CCBMemberBase::CCBMemberBase(CCBMemberHolder* holder, const char* name) : m_name(name)
{
    holder->AddMember(this);
}

void CCBMemberBase::InitMember(engine::Node* node)
{
    QX_ASSERT(!m_node, "Must be null before init! Maybe init twice!");
    // A null node fails this check like one of the wrong type; the member then stays empty and
    // IsAllInit reports it.
    const bool fits = QX_ASSERT(node && IsOfType(node), "Wrong type for \"%s\"", m_name.c_str());
    m_node = fits ? node : nullptr;
}

void CCBMemberBase::SetElementVisible(bool visible)
{
    if (m_node)
        m_node->setVisible(visible);
}

void CCBMemberBase::EnableView(engine::Node* view, bool enable)
{
    LoggerDoLog(ILogger::Debug, "QX", "Button enbale touches");
    LockView(view, enable ? 0 : 2);
}

void CCBMemberBase::LockView(engine::Node* view, int mode)
{
    // The cast checks nothing: callers must pass a scroll view or null. CCBMember ensures this by
    // calling only for its scroll and table types.
    if (auto* scroll = static_cast<engine::ScrollView*>(view))
        scroll->setLockMode(engine::ScrollView::LockMode(mode));
}

bool CCBMemberHolder::InitVariable(const engine::Ref* target, const engine::Ref* owner, const std::string& name,
                                   engine::Node* node)
{
    if (target != owner || name.empty())
        return false;
    CCBMemberBase* member = GetMemberByName(name);
    const bool isDeclared = member != nullptr;
    // The new member puts itself into the map. A list never moves its elements as it grows, so the
    // pointer kept there stays valid.
    if (!isDeclared)
        member = &m_plainMembers.emplace_back(this, name.c_str());
    if (node)
        node->setName(name);
    member->InitMember(node);
    return isDeclared;
}

bool CCBMemberHolder::IsAllInit() const
{
    bool isAllInit = true;
    for (const auto& [name, member] : m_members)
    {
        if (member->IsInit())
            continue;
        // The loop goes on after a miss, so one call reports them all.
        LoggerComplain("Dialogs", "[CCBMemberHolder] Node " + name + " is not init!");
        isAllInit = false;
    }
    return isAllInit;
}

CCBMemberBase* CCBMemberHolder::GetMemberByName(const std::string& name) const
{
    return utils::FindOrDefault(m_members, name);
}

void CCBMemberHolder::Each(const std::function<bool(CCBMemberBase*)>& function) const
{
    for (const auto& [name, member] : m_members)
    {
        if (function(member))
            return;
    }
}
