#pragma once

#include "common/RSX/RSXIDialog.h"

#include <concepts>
#include <functional>
#include <list>
#include <map>
#include <string>

namespace engine
{
class TableView;
}

class CCBMemberHolder;

/// A field of a dialog that waits for the layout's node of its name, and keeps it.
class CCBMemberBase
{
public:
    CCBMemberBase(CCBMemberHolder* holder, const char* name);
    virtual ~CCBMemberBase() = default;
    CCBMemberBase(const CCBMemberBase&) = delete;
    CCBMemberBase& operator=(const CCBMemberBase&) = delete;

    const std::string& GetName() const { return m_name; }
    engine::Node* GetNode() const { return m_node.get(); }
    bool IsInit() const { return m_node.get() != nullptr; }
    /// A node of another type is reported and not taken.
    void InitMember(engine::Node* node);
    /// Makes a node of the member's type and has the loader fill it.
    virtual engine::Node* Create(RSX::IDialogLoader* loader, RSX::IDialogLoaderData* data) const = 0;

    void SetElementVisible(bool visible);
    // For the engine's own scroll and table views.
    virtual void EnableTouches(bool) {}
    virtual void LockScroll(int) {}

protected:
    virtual bool IsOfType(engine::Node* node) const = 0;
    static void EnableView(engine::Node* view, bool enable);
    static void LockView(engine::Node* view, int mode);

    mutable engine::RefPtr<engine::Node> m_standIn;

private:
    std::string m_name;
    engine::RefPtr<engine::Node> m_node;
};

/// A new node by the class's own `create`, when it has one of its own, else by its constructor and `init`.
template <class T>
T* CCBCreate()
{
    if constexpr (requires {
                      {
                          T::create()
                          } -> std::same_as<T*>;
                  })
        return T::create();
    else
        return engine::make<T>();
}

template <class T>
class CCBMember final : public CCBMemberBase
{
public:
    using CCBMemberBase::CCBMemberBase;

    /// The layout's node. Null until the layout is loaded, and afterwards only when the type can't be made.
    T* GetNode() const { return static_cast<T*>(CCBMemberBase::GetNode()); }
    /// The layout's node, or an unseen stand-in that takes the calls until the layout is loaded.
    T* operator->() const
    {
        if (!IsInit() && !m_standIn)
            MakeStandIn();
        return IsInit() ? GetNode() : static_cast<T*>(m_standIn.get());
    }
    T& operator*() const { return *operator->(); }

    engine::Node* Create(RSX::IDialogLoader* loader, RSX::IDialogLoaderData* data) const override
    {
        T* node = CCBCreate<T>();
        if (loader && node)
            loader->LoadMember(node, data);
        return node;
    }

    void EnableTouches(bool enable) override
    {
        if constexpr (c_isScroll)
            EnableView(GetNode(), enable);
    }
    void LockScroll(int mode) override
    {
        if constexpr (c_isScroll)
            LockView(GetNode(), mode);
    }

protected:
    bool IsOfType(engine::Node* node) const override { return dynamic_cast<T*>(node) != nullptr; }

private:
    static constexpr bool c_isScroll = std::same_as<T, engine::ScrollView> || std::same_as<T, engine::TableView>;

    void MakeStandIn() const
    {
        T* node = CCBCreate<T>();
        m_standIn = node;
        if constexpr (std::is_convertible_v<T*, RSX::IDialog*>)
            node->OnDialogLoaded(nullptr, nullptr);
    }
};

/// The members of one dialog by name.
class CCBMemberHolder
{
public:
    /// The later of two members of one name counts.
    void AddMember(CCBMemberBase* member) { m_members[member->GetName()] = member; }
    /// Binds a node. A name that nobody declared gets a plain member; then, and when target isn't owner, false.
    bool InitVariable(const engine::Ref* target, const engine::Ref* owner, const std::string& name, engine::Node* node);
    /// Reports every member without a node.
    bool IsAllInit() const;
    CCBMemberBase* GetMemberByName(const std::string& name) const;
    /// In order of names, until the function returns true.
    void Each(const std::function<bool(CCBMemberBase*)>& function) const;

private:
    std::map<std::string, CCBMemberBase*, std::less<>> m_members;
    std::list<CCBMember<engine::Node>> m_plainMembers;
};
