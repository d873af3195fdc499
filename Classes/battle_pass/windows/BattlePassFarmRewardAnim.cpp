/*
 * Plays the animations that show collected rewards, each of which removes itself when done. A
 * caller creates one, fills its prizes, gives it a parent and calls Play. A single reward runs
 * through its states once. With several, the items are added hidden, and Play lays out the whole
 * timetable at once: items start one by one, a full row ends together, then the next row begins,
 * and the container's own ending goes with the last row.
 */
#include "battle_pass/windows/BattlePassFarmRewardAnim.h"

#include "battle_pass/windows/BattlePassParts.h"
#include "dialogs/vorlaith/widgets/Motions.h"

using namespace battle_pass;
using engine::MoveTo;
using engine::Sequence;
using motion::After;

static const CCBClass<BattlePassFarmRewardAnimBase> s_single("FarmAnim");
// One class serves both clips, as a random and a converted reward have the same members. The names
// must match those that the Create functions below ask for.
static const CCBClass<BattlePassFarmRewardAnimConvert> s_random("FarmRandomAnim");
static const CCBClass<BattlePassFarmRewardAnimConvert> s_converted("FarmConvertedAnim");
static const CCBClass<BattlePassFarmRewardAnimRndConvert> s_randomConverted("FarmRndConvertedAnim");
static const CCBClass<BattlePassFarmRewardAnimMultiple> s_multiple("FarmMultipleAnim");
static const CCBClass<BattlePassMultipleFarmAnimItem> s_item("MultipleFarmAnim");
static const CCBClass<BattlePassMultipleFarmConvertAnimItem> s_convertedItem("MultipleConvertAnim");

namespace
{
constexpr int c_last = RSX::StateNode::c_lastState;
constexpr int c_ending = 46;     // the state from which the last row of several goes
constexpr float c_flight = 0.2f; // seconds

template <class T>
T* Create(const char* clip)
{
    return Dialogs().CreatePart<T>(Model("BattlePassFarmRewardAnim"), clip);
}

// Items are made before their turn comes, so they stay invisible until their own Play.
template <class T>
T* CreateHidden(const char* clip)
{
    T* item = Create<T>(clip);
    if (item)
        item->setVisible(false);
    return item;
}
} // namespace

// One reward

BattlePassFarmRewardAnimBase* BattlePassFarmRewardAnimBase::CreateFarmAnim()
{
    return Create<BattlePassFarmRewardAnimBase>("FarmAnim");
}

BattlePassFarmRewardAnimConvert* BattlePassFarmRewardAnimConvert::CreateFarmAnim(bool isRandom)
{
    return Create<BattlePassFarmRewardAnimConvert>(isRandom ? "FarmRandomAnim" : "FarmConvertedAnim");
}

BattlePassFarmRewardAnimRndConvert* BattlePassFarmRewardAnimRndConvert::CreateFarmAnim()
{
    return Create<BattlePassFarmRewardAnimRndConvert>("FarmRndConvertedAnim");
}

void BattlePassFarmRewardAnimBase::FlyIn()
{
    // A node's position is relative to its parent, so the screen position is converted to the
    // parent's space first.
    if (m_start)
        m_nodeItem->runAction(motion::MoveBack(m_nodeItem, m_nodeItem->parent()->toNode(*m_start), c_flight));
}

void BattlePassFarmRewardAnimBase::RemoveAfter(float seconds)
{
    scheduleOnce([this](float) { removeFromParent(); }, seconds, "REM");
}

void BattlePassFarmRewardAnimBase::Play()
{
    FlyIn();
    m_stateNode->Play(0, c_last, false, c_frameRate);
    // Uses the same frame rate as the line above; a different one would cut the animation short or
    // leave it standing.
    RemoveAfter(m_stateNode->GetDuration(c_frameRate));
}

// Several

BattlePassMultipleFarmAnimItem* BattlePassMultipleFarmAnimItem::CreateItem()
{
    return CreateHidden<BattlePassMultipleFarmAnimItem>("MultipleFarmAnim");
}

BattlePassMultipleFarmConvertAnimItem* BattlePassMultipleFarmConvertAnimItem::CreateItem()
{
    return CreateHidden<BattlePassMultipleFarmConvertAnimItem>("MultipleConvertAnim");
}

void BattlePassMultipleFarmAnimItem::Play()
{
    setVisible(true);
    // Stops at the freeze state and holds there until PlayHappyEnding goes on from that same
    // state, so nothing jumps.
    m_stateNode->Play(0, GetFreezeFrame(), false, c_frameRate);
}

void BattlePassMultipleFarmAnimItem::PlayHappyEnding()
{
    m_stateNode->Play(GetFreezeFrame(), c_last, false, c_frameRate);
}

BattlePassFarmRewardAnimMultiple* BattlePassFarmRewardAnimMultiple::CreateFarmAnim()
{
    return Create<BattlePassFarmRewardAnimMultiple>("FarmMultipleAnim");
}

BattlePassMultipleFarmAnimItem* BattlePassFarmRewardAnimMultiple::AddItem()
{
    auto* item = BattlePassMultipleFarmAnimItem::CreateItem();
    Add(item);
    return item;
}

BattlePassMultipleFarmConvertAnimItem* BattlePassFarmRewardAnimMultiple::AddConvertedItem()
{
    auto* item = BattlePassMultipleFarmConvertAnimItem::CreateItem();
    Add(item);
    return item;
}

void BattlePassFarmRewardAnimMultiple::Add(BattlePassMultipleFarmAnimItem* item)
{
    // An item without its model is left out, so m_items holds no null and the rows close up
    // without a gap.
    if (!item)
        return;
    m_nodeForItems->addChild(item);
    m_items.push_back(item);
}

void BattlePassFarmRewardAnimMultiple::Play()
{
    constexpr size_t c_rowLength = 5;
    constexpr float c_slot = 150;
    constexpr float c_firstItem = 0.5f;
    constexpr float c_nextItem = 0.1f;

    FlyIn();
    m_stateNode->Play(0, c_ending, false, c_frameRate);
    // The time from c_ending to the last state. With 76 states it is (76 - 46) / 30 = 1 second.
    const float endingTime = float(m_stateNode->GetStateCount() - c_ending) / c_frameRate;
    float time = c_firstItem;
    for (size_t first = 0; first < m_items.size(); first += c_rowLength)
    {
        const size_t end = std::min(first + c_rowLength, m_items.size());
        // Centres the row on 0. Five items start at (1 - 5) * 150 / 2 = -300 and end at 300; two
        // stand at -75 and 75.
        float x = (1 - float(end - first)) * c_slot / 2;
        for (size_t i = first; i < end; ++i)
        {
            BattlePassMultipleFarmAnimItem* item = m_items[i];
            item->runAction(After(time, Sequence::create(engine::Call::create([item] { item->Play(); }),
                                                         MoveTo::create(c_flight, {x, 0}))));
            x += c_slot;
            // Within a row the next item follows after 0.1 seconds. After the last one the row
            // waits until that item has frozen: 11 / 30 + 0.2, about 0.57 seconds, or 39 / 30 +
            // 0.2 = 1.5 if it is a converted one.
            time += i + 1 < end ? c_nextItem : float(item->GetFreezeFrame()) / c_frameRate + c_flight;
        }
        // The key differs for each row, such as "5" and "7" for seven items, so that the rows'
        // calls stay apart.
        scheduleOnce([=, this](float) { PlayHappyEnding(first, end); }, time, std::to_string(end));
        // The next row starts only when this one has had time for its ending. After the last row,
        // the same sum is the moment of removal.
        time += endingTime;
    }
    RemoveAfter(time);
}

void BattlePassFarmRewardAnimMultiple::PlayHappyEnding(size_t first, size_t end)
{
    for (size_t i = first; i < end; ++i)
        m_items[i]->PlayHappyEnding();
    // The container has been waiting in c_ending, and only the last row lets it go on.
    if (end == m_items.size())
        m_stateNode->Play(c_ending, c_last, false, c_frameRate);
}
