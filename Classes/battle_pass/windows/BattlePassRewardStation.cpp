/*
 * Builds a station of the track, makes its two reward items on demand, and paints the items'
 * states and the stretch of bar that belongs to the station. Creation stores the lot ids and the
 * score; ShowRewards later turns the ids into items, and the state methods skip an item that was
 * not made. States are worked out from the player's points, pass and farmed lots at the time of
 * the call, so UpdateRewardState must run again after these change.
 */
#include "battle_pass/windows/BattlePassRewardStation.h"

#include "battle_pass/BattlePassManager.h"
#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXModel.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "shop/LotsLib.h"
#include "utils/RequirementUtils.h"

#include "schemas/battlePass_generated.h"
#include "schemas/shopLots_generated.h"

using namespace battle_pass;
using State = BattlePassRewardItem::State;

static const CCBClass<BattlePassRewardStation> s_station("RewardStation");
static const CCBClass<BattlePassRewardStation> s_lastStation("RewardStationLast");

namespace
{
const Lib::ShopLot::ShopLot* FindLot(int id)
{
    // An id below 1 stands for no lot, and the table is not asked for it.
    return id >= 1 ? LotsTable().GetLot(id) : nullptr;
}

BattlePassRewardItem* Place(BattlePassRewardItem* item, engine::Node& holder)
{
    if (item)
        holder.addChild(item);
    return item;
}
} // namespace

void ShowBarEnd(Scale9SpriteSmallSizeFix& bar, bool closed)
{
    bar.SetupPartsVisability(true, closed, true, true);
}

float SmallestWidth(const engine::NineSlice& bar)
{
    // What remains beside the middle part: an original width of 40 with a middle of 10 gives 30
    // for the two ends.
    return bar.originalSize().width - bar.capInsets().width;
}

BattlePassRewardStation* BattlePassRewardStation::CreateStation(const Lib::BattlePass::Reward& reward, bool isLast)
{
    auto* station = Dialogs().CreatePart<BattlePassRewardStation>(Model("BattlePassRewardStation"),
                                                                  isLast ? "RewardStationLast" : "RewardStation");
    if (!station)
        return nullptr;
    station->m_score = reward.points();
    station->m_freeLot = reward.freeLotId();
    station->m_goldLot = reward.goldLotId();
    station->m_spriteFiller->setVisible(BattlePass().GetPoints() >= station->m_score);
    return station;
}

bool BattlePassRewardStation::ShowRewards()
{
    // The flag is set before the items are made, so a station whose lots yield nothing is not
    // tried again.
    if (std::exchange(m_hasRewards, true))
        return false;
    if (const auto* lot = FindLot(m_freeLot))
        m_blue = Place(BattlePassRewardItem::CreateBlueItem(lot->id(), lot->rewards()), *m_nodeForBlue);
    if (const auto* lot = FindLot(m_goldLot))
        m_gold = Place(BattlePassRewardItem::CreateGoldItem(lot->id(), lot->rewards()), *m_nodeForGold);
    UpdateRewardState();
    return true;
}

void BattlePassRewardStation::UpdateRewardState()
{
    // Without the pass the gold reward is locked whatever the points. A missing item falls through
    // to UpdateState, which returns on null.
    if (m_gold && !BattlePass().OwnsGoldPass())
        m_gold->SetState(State::GoldLocked);
    else
        UpdateState(m_gold);
    UpdateState(m_blue);
}

/// A lot asks for not having been taken. Of one that is just being taken the player's state knows nothing yet.
void BattlePassRewardStation::UpdateState(BattlePassRewardItem* item)
{
    if (!item)
        return;
    const auto* lot = FindLot(item->GetLotId());
    const bool isOpen = !BattlePass().GetFarmedRewards().contains(item->GetLotId()) &&
                        (!lot || utils::requirements::MeetsRequirements(lot->requirements()));
    // Points come first: with a score of 50, a player with 40 sees Unavailable even for a lot that
    // is closed.
    item->SetState(BattlePass().GetPoints() < m_score ? State::Unavailable
                   : isOpen                           ? State::Available
                                                      : State::Collected);
}

void BattlePassRewardStation::AnimateUnlock(float delay)
{
    // The states switch at once; the delay holds back just the animation.
    UpdateRewardState();
    for (BattlePassRewardItem* item : {m_blue, m_gold})
    {
        if (!item)
            continue;
        if (auto* unlock = RSX::Action::create({Model("BattlePassRewardItem"), "UnlockAction"}))
            item->runAction(motion::After(delay, unlock));
    }
}

float BattlePassRewardStation::PlaceOf(const engine::Node& mark) const
{
    // Turns a place inside the station into one on its parent: a station at 300 with its anchor at
    // 50 and a mark at 10 gives 260.
    return positionX() + mark.positionX() - anchorInPoints().x;
}

void BattlePassRewardStation::SetProgressShift(float position)
{
    const float shift = position - GetMinProgressPos();
    if (shift <= 0)
        return;
    // With 30 as the smallest width and 200 as the full one, a shift of 5 gives 30, 120 stays, and
    // 250 gives 200. The full width is applied last, so it wins over the smallest.
    const float width = std::min(FullWidth(), std::max(shift, SmallestWidth(*m_spriteFiller)));
    m_spriteFiller->setPreferredSize({width, m_spriteFiller->contentSize().height});
    ShowBarEnd(*m_spriteFiller, false);
    m_spriteFiller->setVisible(true);
}

void BattlePassRewardStation::SetProgressFull()
{
    m_spriteFiller->setPreferredSize({FullWidth(), m_spriteFiller->contentSize().height});
    ShowBarEnd(*m_spriteFiller, true);
    m_spriteFiller->setVisible(true);
}
