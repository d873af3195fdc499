#include "top_event/TopEventEndDialog.h"

#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelMotions.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/upgrade/UpgradeUnlockBlock.h"
#include "engine/input/Listener.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventTournament.h"
#include "utils/TextValues.h"

using motion::After;

CCB_CLASS(TopEventEndDialog);

namespace
{
// Seconds after the letter opens.
constexpr float c_titles = 0.75f;
constexpr float c_rewards = 0.85f;
constexpr float c_close = 1.85f;
// After the rewards have come.
constexpr float c_flight = 0.8f;
constexpr float c_box = 0.9f;
constexpr float c_text = 1.2f;
constexpr float c_buttons = 1.4f;

constexpr float c_tileGap = 35;

/// A letter's own text, or another where it has none.
std::string OwnText(const std::string& key, const std::string& other)
{
    return Localization::Current()->HasText(key) ? tr(key) : other;
}
} // namespace

TopEventEndDialog* TopEventEndDialog::Create()
{
    return Dialogs().CreateAtHome<TopEventEndDialog>("top_event_end_dialog.ccbi");
}

TopEventEndDialog* TopEventEndDialog::ShowTournament()
{
    TopEventEndDialog* letter = TopEvent().CanShowRewardDialog() ? Create() : nullptr;
    if (!letter)
        return nullptr;
    const TopEventTournamentEndReward result = TopEvent().GetTournamentRewards();
    letter->SetTexts(tr("T_GLORY_HERO"), tr("T_GET_DESERVED_REWARD"), tr("T_GOT_CONTEST_PLACE", result.place));
    letter->OnGifts(result.rewards);
    const bool hasNextBegun = TopEvent().GetPromoInfo(true) != nullptr; // the server's ranking is the next event's
    if (hasNextBegun || gc()->GetTimeLeft(result.eventEnd + TopEvent().GetResultExpire()) < 0)
        letter->HideRating();
    else
        TopEvent().GetTop(true, false);
    if (!Dialogs().PushDialog(letter, DialogAction::CloseCurrent))
        return nullptr;
    TopEvent().ConsumeTournamentRewards();
    return letter;
}

TopEventEndDialog* TopEventEndDialog::ShowGifts(const std::string& key, const std::string& messageId)
{
    TopEventEndDialog* letter = Create();
    if (!letter)
        return nullptr;
    letter->SetTexts(OwnText("T_LETTER_TITLE_" + key, tr("T_GLORY_HERO")),
                     OwnText("T_LETTER_TITLE_SECOND_" + key, tr("T_GET_DESERVED_REWARD")), "");
    letter->HideRating();
    const auto onGifts = [letter](const std::vector<Gift>& gifts) {
        if (gifts.empty()) // refused
            letter->scheduleOnce([letter](float) { letter->Close(); }, 0, "refused");
        else
            letter->OnGifts(gifts);
    };
    if (messageId.empty())
        letter->m_connections.AddConnection(Sl::Get<GiftBuildingsManager>()->GetFarmSignal().Connect(onGifts));
    else
        letter->m_connections.AddConnection(
            Mail().GetExpiringRewardSignal().Connect([=](const std::string& id, const std::vector<Gift>& gifts) {
                if (id == messageId)
                    onGifts(gifts);
            }));
    return Dialogs().PushDialog(letter);
}

void TopEventEndDialog::OnLoaded()
{
    m_tooltip->setVisible(false);
    m_bgSprite->setVisible(false);
    m_labelPlace->setVisible(false);
}

void TopEventEndDialog::SetTexts(const std::string& title, const std::string& secondTitle, const std::string& text)
{
    m_labelTitle->setString(title);
    m_labelTitleSecond->setString(secondTitle);
    m_labelPlace->setString(text);
}

void TopEventEndDialog::HideRating()
{
    m_buttonRating->setVisible(false);
    m_buttonTake->setPositionX(m_nodeButtons->contentSize().width / 2);
}

void TopEventEndDialog::OnAdded()
{
    citadel::PopIn(m_labelTitle, 4, 0, c_titles);
    citadel::PopIn(m_labelTitleSecond, 4, 0.1f, c_titles);
    citadel::ShowAfter(m_buttonClose, c_close, 1);
    m_nodeButtons->setVisible(false);
    runAction(After(c_rewards, [this] {
        m_isReady = true;
        ShowRewards();
    }));
}

void TopEventEndDialog::OnGifts(const std::vector<Gift>& gifts)
{
    if (std::exchange(m_hasGifts, true))
        return;
    m_gifts = gifts;
    ShowRewards();
}

void TopEventEndDialog::ShowRewards()
{
    if (!m_hasGifts || !m_isReady)
        return;
    for (const Gift& gift : m_gifts)
        AddTile(gift);
    float place = (1 - float(m_tiles.size())) / 2;
    for (TopEventRSXBigItem* tile : m_tiles)
    {
        const float step = c_tileGap * utils::GetResolutionScale() + tile->GetItemSize().width;
        const engine::Vec2 to = m_nodeDestPos->position() + engine::Vec2(place++ * step, 0);
        citadel::FlyIn(tile, m_nodeStartPos->position(), to, 0, c_flight);
    }
    if (!m_labelPlace->string().empty())
    {
        citadel::Unroll(m_bgSprite, m_bgSprite->contentSize().height, c_box, 0.3f);
        citadel::ShowAfter(m_labelPlace, c_text, 0.2f);
    }
    runAction(After(c_buttons, [this] {
        m_nodeButtons->setVisible(true);
        citadel::RiseFrom(m_nodeButtons, -m_nodeButtons->contentSize().height, 0, 0.7f);
    }));
}

void TopEventEndDialog::AddTile(const Gift& gift)
{
    TopEventRSXBigItem* tile = TopEventRSXBigItem::Create();
    if (!tile || !tile->SetItem(gift))
        return;
    tile->UseGoldFrame(true);
    tile->SetNameVisible(true);
    tile->setAnchor({0.5f, 0.5f});
    tile->setScale(utils::GetResolutionScale());
    addChild(tile);
    m_tiles.push_back(tile);
    engine::OneByOneListener& touches = m_touches.Add(*tile, true);
    touches.began = [this, tile](engine::Touch* touch, engine::Event*) {
        if (!tile->IsTouchInside(*touch))
            return false;
        tile->ShowTooltip(*m_tooltip);
        return true;
    };
    touches.ended = touches.cancelled = [this](engine::Touch*, engine::Event*) { m_tooltip->setVisible(false); };
}

void TopEventEndDialog::onKeyBackPressed()
{
    if (m_buttonClose->isVisible())
        Close();
}

void TopEventEndDialog::OnRating()
{
    TopEventTournamentDialog::Show();
}

/// A decor is best placed at once.
void TopEventEndDialog::OnTake()
{
    const auto decor =
        std::ranges::find_if(m_gifts, [](const Gift& gift) { return utils::gift::GetBuildingType(gift); });
    if (decor != m_gifts.end())
        Shop2Dialog::ShowShopFind("TopEventEndDialog", utils::gift::GetBuildingType(*decor));
    Close();
}
