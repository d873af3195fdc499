/*
 * Builds a window that asks how to pay, and the price buttons in it. AddButton wraps the caller's
 * function in ThenClose and hands it to a SpendButton; a tap runs it, closes the window, and so
 * reaches the close callback. A verb has to be set before the buttons it is meant for.
 */
#include "dialogs/vorlaith/shop/SpendDialog.h"

#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Price.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "engine/action/Actions.h"

#include <utility>

CCB_CLASS(SpendButton);
CCB_CLASS(SpendDialog);

namespace
{
constexpr float c_buttonGap = 20;
constexpr uint8_t c_dimOpacity = 200;
} // namespace

// Serves both kinds of cost: the type of `cost` picks the overload of SetCost, and so of
// ShowPrice.
template <class Cost>
SpendButton* SpendButton::CreateFor(const Cost& cost, std::function<void()> pay)
{
    auto* button = Dialogs().Create<SpendButton>("spend_button.ccbi");
    if (!button)
        return nullptr;
    button->m_callback = std::move(pay);
    button->SetCost(cost);
    return button;
}

SpendButton* SpendButton::Create(const ResourceMap& cost, std::function<void()> pay)
{
    return CreateFor(cost, std::move(pay));
}

SpendButton* SpendButton::Create(int consumableId, std::function<void()> pay)
{
    return CreateFor(consumableId, std::move(pay));
}

void SpendButton::OnLoaded()
{
    // As children of the button, the cost and the verb move and scale along with it.
    Reparent(m_nodeForCost, m_button);
    Reparent(m_labelVerb, m_button);
}

void SpendButton::SetCost(const ResourceMap& cost)
{
    ShowPrice(m_nodeForCost.GetNode(), cost);
}

void SpendButton::SetCost(int consumableId)
{
    ShowPrice(m_nodeForCost.GetNode(), consumableId);
}

void SpendButton::SetVerb(const std::string& text)
{
    UpdateLabel(m_labelVerb, text);
}

void SpendButton::OnButton()
{
    // The function is taken out before it runs. A second tap finds nothing, and the local copy
    // stays alive even if paying closes the window that holds this button.
    if (const auto pay = std::exchange(m_callback, nullptr))
        pay();
}

SpendDialog* SpendDialog::Create(const std::string& title, const std::string& message)
{
    auto* dialog = Dialogs().Create<SpendDialog>("spend_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetTitle(title);
    dialog->SetMessage(message);
    return dialog;
}

void SpendDialog::OnLoaded()
{
    // SetMessage needs this label, so it must be made before Create sets the texts.
    m_messageLabel = ReplaceWithRichText(m_labelMessageProto.GetNode());
    m_layerBack->setVisible(false);
}

void SpendDialog::SetTitle(const std::string& text)
{
    UpdateLabel(m_labelTitle, text, LabelConfig(c_labelOutlineColorBrown));
}

void SpendDialog::SetMessage(const std::string& markup)
{
    m_messageLabel->SetText(markup);
}

void SpendDialog::ShowBackground(bool fade)
{
    m_layerBack->setVisible(true);
    if (!fade)
        return;
    // The fade runs from 0 to 200 of 255; without it the layer keeps the opacity of its layout.
    m_layerBack->setOpacity(0);
    m_layerBack->runAction(engine::FadeTo::create(0.2f, c_dimOpacity));
}

void SpendDialog::AddButton(const ResourceMap& cost, std::function<void()> pay)
{
    Add(SpendButton::Create(cost, ThenClose(std::move(pay))));
}

void SpendDialog::AddButton(int consumableId, std::function<void()> pay)
{
    Add(SpendButton::Create(consumableId, ThenClose(std::move(pay))));
}

// When the host window is gone, or the function is empty, nothing is paid but the question still
// closes. Paying comes before Close, so the close callback runs after it.
std::function<void()> SpendDialog::ThenClose(std::function<void()> pay)
{
    return [this, pay = std::move(pay)] {
        if (pay && !IsHostGone())
            pay();
        Close();
    };
}

void SpendDialog::Add(SpendButton* button)
{
    if (!button)
        return;
    if (!m_verb.empty())
        button->SetVerb(m_verb);
    m_nodeForButtons->addChild(button);
    // Centres the row anew for each added button. With a width of 600 and buttons of 180 the step
    // is 200: one button stands at 300, two at 200 and 400, three at 100, 300 and 500. The step
    // comes from the newest button, so they should be equally wide, and the node must hold nothing
    // but buttons.
    const float step = button->contentSize().width + c_buttonGap;
    engine::Vec2 place(m_nodeForButtons->contentSize().width - step * float(m_nodeForButtons->childCount() - 1),
                       m_nodeForButtons->contentSize().height);
    place = place * 0.5f;
    for (const auto& each : m_nodeForButtons->children())
    {
        each->setPosition(place);
        place.x += step;
    }
}

void SpendDialog::OnCloseInternal()
{
    // Emptied before it runs, so that a callback which leads back here isn't run twice.
    if (const auto callback = std::exchange(m_closeCallback, nullptr))
        callback();
}
