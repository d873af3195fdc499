#include "dialogs/vorlaith/shop/SpendDialog.h"

#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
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
    Reparent(m_nodeForCost, m_button);
}

void SpendButton::SetCost(const ResourceMap& cost)
{
    CostGuiHelper{.m_node = m_nodeForCost.GetNode(),
                  .m_cost = &cost,
                  .m_textColor = {255, 255, 200},
                  .m_available = PlayerResources(),
                  .m_fontSize = 30,
                  .m_align = Layout::HAlign::Left,
                  .m_horizontal = false}
        .FitIntoNode();
}

void SpendButton::SetCost(int consumableId)
{
    m_nodeForCost->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForCost.GetNode(),
                                       Consumable::GetIconNameForConsumable(consumableId, Consumable::Small));
}

void SpendButton::OnButton()
{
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
    m_messageLabel = ReplaceWithRichText(m_labelMessageProto.operator->());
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

void SpendDialog::BelongTo(CCBLayer& host)
{
    m_host = &host;
    // Not at once: the host may be leaving together with its whole scene.
    m_hostClosed = host.GetCloseSignal().Connect([this] { scheduleOnce([this](float) { Close(); }, 0, "host_gone"); });
}

std::function<void()> SpendDialog::ThenClose(std::function<void()> pay)
{
    return [this, pay = std::move(pay)] {
        if (pay && (!m_host || m_host->parent()))
            pay();
        Close();
    };
}

void SpendDialog::Add(SpendButton* button)
{
    if (!button)
        return;
    m_nodeForButtons->addChild(button);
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
    if (const auto callback = std::exchange(m_closeCallback, nullptr))
        callback();
}
