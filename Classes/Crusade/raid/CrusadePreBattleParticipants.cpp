/*
 * Fills the bar with what the player owns on one side and what the island's missing stars would
 * bring on the other. SetIslandId drives it all: names, the player's bars, the reward bars, and
 * then the stars, which sit below the island's bars and so have to follow them. Later signals
 * refresh the player's amounts and the best result. The popup with the rewards of each star is
 * made on first demand, and afterwards just hidden and shown.
 */
#include "Crusade/raid/CrusadePreBattleParticipants.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/widgets/CrusadeGuiProgress.h"
#include "Crusade/windows/CrusadeLogDialog.h"
#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/Listener.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/mail/BattleMessage.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TimeFormat.h"

using namespace engine;

CCB_CLASS(CrusadeRewardPopupRes);
CCB_CLASS(CrusadeRewardPopupRow);
CCB_CLASS(CrusadeRewardPopup);
CCB_CLASS(CrusadePreBattleParticipants);

namespace
{
/// For the first star, the second and the third.
std::array<std::vector<Gift>, 3> GetRewards(int islandId)
{
    const auto& island = CrusadeTable().GetMap(islandId);
    // These are copies, so sorting them leaves the table as it is.
    std::array rewards{island.reward1, island.reward2, island.reward3};
    for (std::vector<Gift>& gifts : rewards)
        Crusade::SortReward(gifts);
    return rewards;
}
} // namespace

// What the stars bring

void CrusadeRewardPopupRes::SetReward(const Gift& gift)
{
    utils::image::StretchIntoNode(m_nodeForIcon.GetNode(), getResourceSprite(gift.id, ResourceSpriteSize::Small));
    m_labelAmount->SetText("+" + FormatGrouped(gift.amount));
}

void CrusadeRewardPopupRow::SetReward(int stars, const std::vector<Gift>& gifts, bool isReached)
{
    // States count from zero: one star is state 0, three stars are state 2.
    m_stateNodeStars->SetState(stars - 1);
    const std::array items{m_resourceItem1.GetNode(), m_resourceItem2.GetNode(), m_resourceItem3.GetNode()};
    for (size_t i = 0; i < items.size(); ++i)
    {
        // With two gifts the third item is hidden, and the check below keeps it from reading past
        // the end of the list.
        items[i]->setVisible(i < gifts.size());
        if (i < gifts.size())
            items[i]->SetReward(gifts[i]);
    }
    setOpacity(isReached ? 128 : 255);
}

CrusadeRewardPopup* CrusadeRewardPopup::CreateFromRSA()
{
    return Dialogs().CreatePart<CrusadeRewardPopup>("Dialogs/Crusade/CrusadePreBattleGui.rsa", "CrusadeRewardPopup");
}

void CrusadeRewardPopup::OnStarted()
{
    m_labelTitle->SetText(tr("T_CRUSADE_REWARD_HINT"));
    OneByOneListener& listener = m_touches.Add(*this, true);
    // The popup stays a child while it is hidden, so it must refuse touches then, or it would go
    // on taking those meant for others.
    listener.began = [this](Touch*, Event*) { return isVisible(); };
    listener.ended = [this](Touch*, Event*) { setVisible(false); };
}

void CrusadeRewardPopup::SetIslandId(int islandId)
{
    const int stars = Voyage().GetStars(islandId);
    const auto rewards = GetRewards(islandId);
    // With two stars won, rows 1 and 2 are pale and row 3 is not.
    m_row1->SetReward(1, rewards[0], stars > 0);
    m_row2->SetReward(2, rewards[1], stars > 1);
    m_row3->SetReward(3, rewards[2], stars > 2);
}

// The bar

void CrusadePreBattleParticipants::OnLoaded()
{
    m_labelShowRewardButton->setString(tr("T_CRUSADE_SHOW_REWARD"));
    m_labelMessage->setString(tr("T_JOURNAL"));
}

void CrusadePreBattleParticipants::OnStarted()
{
    CrusadeGuiParticipants::OnStarted();
    m_hints.Listen(*m_nodeForPopup);
}

// Meant to be called once per object: bars and connections are added, and earlier ones are not
// taken away. The id is stored first because AddRewards and ShowBestResult read it.
void CrusadePreBattleParticipants::SetIslandId(int islandId)
{
    m_islandId = islandId;
    ShowNames(gc()->GetGameInfo().GetVillageCaption(), islandId);
    AddPlayersBars();
    const auto [stars, progress] = Voyage().GetStarsAndProgress(islandId);
    AddRewards(stars);
    ShowStars(stars, progress);
    ShowBestResult();
    AddConnection(Voyage().GetMessagesConnection().Connect([this] { ShowBestResult(); }));
}

void CrusadePreBattleParticipants::AddPlayersBars()
{
    for (const int resourceId : Crusade::c_preBattleResources)
    {
        const int64_t amount = Resources().GetResource(resourceId);
        // The energy gets a bar of another type, which stays out of m_playerBars. The loop and the
        // handler at the end of this method therefore pass it by.
        if (resourceId != Voyage().GetEventEnergyResourceId())
        {
            if (auto* bar = AddBar(CrusadeGuiProgressBase::CreateLeft(), resourceId, amount))
                m_playerBars.push_back(bar);
        }
        else if (auto* energy = CrusadeGuiProgress::CreateProgress(); AddBar(energy, resourceId, amount))
        {
            // The bar can't be null here, since AddBar returns null for a null bar and the
            // condition fails.
            energy->SetResource(resourceId, CrusadeGuiProgress::Type::Energy);
            Explain(*energy, [] {
                // Worked out when the text is asked for, so the time is current. A refresh time
                // that has passed counts as 0.
                const int64_t left = std::max<int64_t>(gc()->GetTimeLeft(Voyage().GetShopRefreshTime()), 0);
                return tr("T_CRUSADE_ENERGY_POPUP") + " " + utils::timeFormat::formatTime(left);
            });
        }
    }
    for (CrusadeGuiProgressBase* bar : m_playerBars)
        Explain(*bar, [bar] { return tr("T_RESOURCE_DESCRIPTION_" + std::to_string(bar->GetResourceId())); });
    // A negative id stands for no single resource and updates each of the listed bars.
    AddConnection(Resources().GetResourceChangedConnection().Connect([this](int changedId) {
        for (CrusadeGuiProgressBase* bar : m_playerBars)
            if (changedId < 0 || changedId == bar->GetResourceId())
                bar->UpdateAmount();
    }));
}

/// What the missing stars would bring, together.
void CrusadePreBattleParticipants::AddRewards(int stars)
{
    std::vector<Gift> all;
    const auto rewards = GetRewards(m_islandId);
    // Index 0 is the first star. With one star won the loop starts at 1 and adds up the second and
    // third rewards; with three it does not run, and no bar is added. The clamp also keeps a
    // negative count from turning into a huge index.
    for (size_t star = size_t(std::clamp(stars, 0, 3)); star < rewards.size(); ++star)
        AddGifts(all, rewards[star]);
    // Sorted again after merging, because AddBar stacks the bars downwards in the order of this
    // list.
    Crusade::SortReward(all);
    for (const Gift& gift : all)
        if (auto* bar = AddBar(CrusadeGuiProgressBase::CreateRight(), gift.id, gift.amount))
            Explain(*bar, [id = gift.id] { return tr("T_RESOURCE_DESCRIPTION_" + std::to_string(id)); });
}

// Both functions keep a reference to the bar, so it has to live as long as m_hints can ask for it.
void CrusadePreBattleParticipants::Explain(CrusadeGuiProgressBase& bar, std::function<std::string()> text)
{
    m_hints.Add({[&bar](const Touch* touch) { return bar.IsTouchInside(touch); }, std::move(text),
                 [&bar] { return bar.GetPopupPos(); }});
}

void CrusadePreBattleParticipants::ShowBestResult()
{
    const auto report = Voyage().GetBestBattle(std::to_string(m_islandId));
    const BattleDefenseResult* result = report ? report->GetResult().GetResult() : nullptr;
    m_button_OnMessage->setVisible(result != nullptr);
    // This runs again whenever the messages change, so a flash left from an earlier report is
    // stopped before anything else is decided.
    m_stateRewardFlash->SetState(0);
    if (!result)
        return;
    if (m_islandId != Voyage().GetNextPortalMap()) // which is won anew each time
        m_labelWinPercent->SetText(std::to_string(result->progress) + "%");
    if (Voyage().HasOpenStars(*report))
        m_stateRewardFlash->Play(0, RSX::StateNode::c_lastState, true, 30);
}

void CrusadePreBattleParticipants::OnShowReward()
{
    // If the popup could not be made, the pointer stays null and the next press tries again. The
    // rows are filled here, once, with the stars known at that moment.
    if (!m_rewardPopup && (m_rewardPopup = CrusadeRewardPopup::CreateFromRSA()))
    {
        m_rewardPopup->SetIslandId(m_islandId);
        // The point is the top left corner of the stars' node. It goes through world coordinates
        // because the popup gets a different parent.
        m_rewardPopup->setPosition(
            m_nodeForPopup->toNode(m_nodeStars->toWorld({0, m_nodeStars->contentSize().height})));
        m_nodeForPopup->addChild(m_rewardPopup);
    }
    if (m_rewardPopup)
        m_rewardPopup->setVisible(true);
}

bool CrusadePreBattleParticipants::HideRewards()
{
    if (!m_rewardPopup || !m_rewardPopup->isVisible())
        return false;
    m_rewardPopup->setVisible(false);
    return true;
}

void CrusadePreBattleParticipants::OnMessage()
{
    CrusadeLogDialog::ShowDialog(std::to_string(m_islandId));
}
