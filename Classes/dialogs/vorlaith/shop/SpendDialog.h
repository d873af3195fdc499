#pragma once

#include "common/ccb/CCBDialog.h"
#include "game_logic/economy/Gift.h"

namespace label
{
class BLLabel;
}

/// A button with a cost on it. It pays once.
class SpendButton final : public CCBNode
{
public:
    // Null when the layout is missing.
    static SpendButton* Create(const ResourceMap& cost, std::function<void()> pay);
    static SpendButton* Create(int consumableId, std::function<void()> pay);

    /// What the player lacks is red.
    void SetCost(const ResourceMap& cost);
    void SetCost(int consumableId);
    /// What the button does, above the cost; "T_SPEND" unless set.
    void SetVerb(const std::string& text);

protected:
    void OnLoaded() override;

private:
    template <class Cost>
    static SpendButton* CreateFor(const Cost& cost, std::function<void()> pay);

    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::ControlButton, m_button);
    CCB_MEMBER(engine::Node, m_nodeForCost);
    CCB_MEMBER(engine::Label, m_labelVerb);

    std::function<void()> m_callback;
};

/// Asks before something is spent, with a button for each way to pay:
///
///     SpendDialog* dialog = SpendDialog::Create(title, message);
///     dialog->ShowBackground(true);
///     dialog->AddButton(cost, [] { ... });
///     Dialogs().PushDialog(dialog);
///
/// It may outlive the window that opens it: its functions hold ids or counted references, never a plain `this`. After
/// BelongTo they may use that window: nothing is paid once it has closed. One question with one answer is asked with
/// Question.h.
class SpendDialog final : public CCBDialog
{
public:
    /// The message may have markup. Null when the layout is missing.
    static SpendDialog* Create(const std::string& title, const std::string& message);

    void SetTitle(const std::string& text);
    void SetMessage(const std::string& markup);
    void ShowBackground(bool fade);
    // A button runs its function and closes the window.
    void AddButton(const ResourceMap& cost, std::function<void()> pay);
    void AddButton(int consumableId, std::function<void()> pay);
    /// Sets the verb on the buttons that are added from now on. Empty: they keep their own.
    void SetVerb(const std::string& text) { m_verb = text; }

    /// Runs once, however the window closes; also after paying.
    void SetCloseCallback(std::function<void()> callback) { m_closeCallback = std::move(callback); }
    /// Holds a connection of the caller that is to end with the window.
    ScopedConnection& GetInnerConnection() { return m_innerConnection; }

protected:
    void OnLoaded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_nodeWindowParent.GetNode()); }
    void OnCloseInternal() override;

private:
    std::function<void()> ThenClose(std::function<void()> pay);
    void Add(SpendButton* button);

    CCB_MEMBER(engine::ColorLayer, m_layerBack);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelMessageProto);
    CCB_MEMBER(engine::Node, m_nodeForButtons);
    CCB_MEMBER(engine::Node, m_nodeWindowParent);

    std::string m_verb;
    label::BLLabel* m_messageLabel = nullptr; // stands in place of its prototype
    std::function<void()> m_closeCallback;
    ScopedConnection m_innerConnection;
};
