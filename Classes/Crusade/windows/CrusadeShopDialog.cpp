#include "Crusade/windows/CrusadeShopDialog.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/widgets/CrusadeAdviserDialog.h"
#include "common/utils/Assert.h"
#include "common/utils/Schedule.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "shop/LotsLib.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

#include "schemas/shopLots_generated.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(CrusadeShopDialog);

namespace
{
constexpr const char* c_countdown = "crusade_shop_countdown";
constexpr int64_t c_refreshWarning = 2; // seconds before a new day
} // namespace

CrusadeShopDialog* CrusadeShopDialog::Show()
{
    auto* dialog =
        Dialogs().CreateFromModel<CrusadeShopDialog>("Dialogs/Crusade/CrusadeShopDialog.rsa", "CrusadeShopDialog");
    return dialog && dialog->Init() ? Dialogs().PushDialog(dialog, DialogAction::CloseCurrent) : nullptr;
}

CrusadeShopDialog::CrusadeShopDialog()
{
    DialogAtlasLoader::LoadLists("CrusadeGui");
}

CrusadeShopDialog::~CrusadeShopDialog() = default;

bool CrusadeShopDialog::Init()
{
    if (!Voyage().IsActive())
        return false;
    const auto& lots = CrusadeTable().GetEvent(Voyage().GetCurrentEventId()).shop;
    if (!QX_ASSERT(!lots.empty() && !lots.front().sublot.empty(), "not enough crusade shop lots"))
        return false;
    m_lot = lots.front();
    m_stateConnection = Voyage().GetStateConnection().Connect([this] { OnState(); });
    m_shopConnection = Voyage().GetShopSignal().Connect([this] { SetTimeUpdate(); });
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) { RefreshResources(); });
    ApplyLotInfo();
    ShowResources();
    SetTimeUpdate();
    return true;
}

void CrusadeShopDialog::OnLoaded()
{
    m_labelTitle->setString(tr("T_CRUSADE_SHOP_TITLE"));
    m_labelTimeTitle->setString(tr("T_CRUSADE_SHOP_TIME_LEFT"));
    m_labelCostLeft->setString(tr("T_CRUSADE_FREE"));
    m_labelMyRes->setString(tr("T_YOUR_RES_SHOP"));
    m_labelRefresh->setString(tr("T_CRUSADE_SHOP_REFRESH"));
    m_labelRefresh->setVisible(false);
    m_stateNodeBuyAnim->SetState(0);
}

void CrusadeShopDialog::OnAdded()
{
    gc()->GetStatManager()->Event("CrusadeShop", {{"action", "open"}});
    UpdateTutor();
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (insets.state < 1 || m_orientationAdapter)
        return;
    const float scale = 1 / scaleX(), margin = insets.minSideInset * scale;
    m_orientationAdapter = GuiOrientationAdapter::Create();
    m_button_OnClose->setPosition(m_button_OnClose->position() - Vec2(margin, margin / 2));
    m_orientationAdapter->CheckAndAddElement(m_button_OnClose.GetNode(), Orientation::Right, scale, margin);
    m_orientationAdapter->Update();
}

void CrusadeShopDialog::OnCloseInternal()
{
    gc()->GetStatManager()->Event("CrusadeShop", {{"action", "close"}});
}

// The offer

void CrusadeShopDialog::ApplyLotInfo()
{
    const size_t bought = size_t(std::max(Voyage().GetShopBoughtAmount(m_lot.id), 0));
    const bool wasFree = m_sublot != 0 && !m_cost.HasCost();
    m_sublot = m_lot.sublot[std::min(bought, m_lot.sublot.size() - 1)];
    const auto* offer = LotsTable().GetLot(m_sublot);
    const ResourceMap cost = utils::gift::ResourceMapFromFlat(offer ? offer->cost() : nullptr);
    const std::vector<Gift> rewards = utils::gift::GiftsFromFlat(offer ? offer->rewards() : nullptr);
    QX_ASSERT(cost.empty() || (cost.size() == 1 && cost.contains(c_resourceStarMoney)),
              "Crusade shop sublot should have single starmoney cost");
    QX_ASSERT(rewards.size() == 1 && utils::gift::IsResourceOnly(&rewards),
              "Crusade shop sublot should have single resource reward");
    m_cost = cost.empty() ? CostPair() : CostPair{cost.begin()->first, cost.begin()->second};
    m_reward = rewards.empty() ? CostPair() : CostPair{rewards.front().id, rewards.front().amount};

    m_labelRewardAmountLeft->stopAllActions();
    m_labelRewardAmountLeft->setString("x" + FormatGrouped(m_reward.HasCost() ? m_reward.amount : 0));
    ShowPrice(cost);
    if (wasFree && m_cost.HasCost())
        RestPrice();
    UpdateButton();
}

void CrusadeShopDialog::ShowPrice(const ResourceMap& cost)
{
    m_nodeTimeContainer->setVisible(!cost.empty() && !m_refreshInProgress);
    m_labelCostLeft->setVisible(cost.empty());
    m_nodeForCostLeft->setVisible(!cost.empty());
    CostGuiHelper{.m_node = m_nodeForCostLeft.GetNode(),
                  .m_cost = &cost,
                  .m_textColor = Color3B(255, 253, 212),
                  .m_fontSize = 30,
                  .m_parentScale = utils::GetResolutionScale()}
        .FitIntoNode();
    if (!cost.empty())
        Crusade::SetUnblinking(m_button_Left.GetNode());
}

/// The price stands where the free barrel was: whoever goes on tapping there doesn't mean it.
void CrusadeShopDialog::RestPrice()
{
    constexpr float c_rest = 0.7f; // from the last touch on
    const auto wake = [this](float) {
        m_isPriceResting = false;
        UpdateButton();
    };
    m_isPriceResting = true;
    unschedule("price_rest");
    scheduleOnce(wake, c_rest, "price_rest");
}

/// A limit below 1 is none.
void CrusadeShopDialog::UpdateButton()
{
    const bool isForSale =
        !m_isPriceResting && (m_lot.dailyLimit < 1 || Voyage().GetShopBoughtAmount(m_lot.id) < m_lot.dailyLimit);
    m_button_Left->setEnabled(isForSale);
    (isForSale ? renderNormal : renderGrey)(m_button_Left.GetNode(), true);
}

/// What the player pays with, and what he gets.
void CrusadeShopDialog::ShowResources()
{
    const ResourceManager& resources = Resources();
    const ResourceMap held{{c_resourceStarMoney, resources.GetStarMoney()},
                           {m_reward.resourceId, resources.GetResource(m_reward.resourceId)}};
    const CostGuiHelper panel{.m_node = m_nodeForResources.GetNode(),
                              .m_cost = &held,
                              .m_textColor = Color3B(255, 238, 186),
                              .m_fontSize = 28,
                              .m_formatter = FormatGrouped,
                              .m_spacing = 30,
                              .m_parentScale = utils::GetResolutionScale()};
    for (const CostGuiHelper::CostGuiPair* pair : panel.FitIntoNode())
    {
        if (pair->m_resourceId == c_resourceStarMoney)
            m_premiumAmount = pair->m_label;
        else
        {
            m_rewardAmount = pair->m_label;
            m_rewardIcon = pair->m_sprite;
        }
    }
}

/// A new day fills up the rations, and a refusal takes a purchase back. What was bought counts up first.
void CrusadeShopDialog::RefreshResources()
{
    const auto isCounting = [](const Label* amount) { return amount && amount->runningActionCount() > 0; };
    const auto refresh = [this, isCounting](float) {
        if (m_isAnimating || isCounting(m_rewardAmount) || isCounting(m_premiumAmount))
            return false;
        ShowResources();
        return true;
    };
    ScheduleUntil(refresh, static_cast<Node*>(this), 0, 0, "crusade_shop_amounts");
}

// The next day

void CrusadeShopDialog::SetTimeUpdate()
{
    unschedule(c_countdown);
    const int64_t refreshTime = Voyage().GetShopRefreshTime();
    if (!CountDown(refreshTime))
        schedule(
            [this, refreshTime](float) {
                if (CountDown(refreshTime))
                    unschedule(c_countdown);
            },
            c_countdown, 0.5f);
}

/// True when the time is over.
bool CrusadeShopDialog::CountDown(int64_t refreshTime)
{
    const int64_t left = gc()->GetTimeLeft(refreshTime);
    if (left <= c_refreshWarning && !std::exchange(m_refreshInProgress, true))
        AnnounceRefresh();
    m_labelTimeAmount->setString(utils::timeFormat::formatTimeBasic(std::max<int64_t>(left, 0)));
    m_nodeTimeContainer->UpdateLayout();
    return left < 0;
}

void CrusadeShopDialog::AnnounceRefresh()
{
    m_nodeTimeContainer->setVisible(false);
    m_labelRefresh->setVisible(true);
    m_labelRefresh->setOpacity(0);
    motion::Restart(m_labelRefresh,
                    RepeatForever::create(Sequence::create(FadeIn::create(0.4f), FadeTo::create(0.4f, 160))));
}

void CrusadeShopDialog::OnState()
{
    m_refreshInProgress = false;
    m_labelRefresh->stopAllActions();
    m_labelRefresh->setVisible(false);
    SetTimeUpdate();
    if (!m_isAnimating)
        ApplyLotInfo();
}

// The tutorial

void CrusadeShopDialog::UpdateTutor()
{
    if (m_cost.HasCost())
        return;
    if (!Crusade::IsTutorStepCompleted(Crusade::ShopPaidLot))
        Crusade::SetBlinking(m_button_Left.GetNode());
    else if (!Crusade::IsTutorStepCompleted(Crusade::FreeResource))
        scheduleOnce([this](float) { ShowBarrelHint(); }, 0, "crusade_shop_hint"); // this window is still being pushed
}

void CrusadeShopDialog::ShowBarrelHint()
{
    const RefPtr<Node> button(m_button_Left.GetNode());
    const auto onAnswer = [button] {
        Crusade::SetTutorStepCompleted(Crusade::FreeResource, true);
        Crusade::SetUnblinking(button.get());
    };
    auto* adviser = CrusadeAdviserDialog::Show(tr("T_CRUSADE_TUTOR_FREE_RESOURCE"), "", onAnswer, false);
    if (!adviser)
        return;
    adviser->HideAdviserNode(true);
    adviser->SetOffset({185, -175}); // beside the barrel
    Crusade::SetBlinking(button.get());
}
