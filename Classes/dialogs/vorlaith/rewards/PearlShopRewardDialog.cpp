/*
 * Plays the opening of a reward chest as a chain of timed steps, one prize at a time. SetReward
 * splits the gifts into m_prizes, and OnStarted sends the chest jumping. PlayChestOpen,
 * StartShowItemAnim and PlayRewardMoveBottom then form a loop that moves a prize from m_prizes to
 * m_item and on to m_row, until PlayFinal brings in the close button. m_step decides what a tap or
 * the back key does, so code that cuts a step short must also cancel the callbacks that would set
 * it later.
 */
#include "dialogs/vorlaith/rewards/PearlShopRewardDialog.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/rewards/GiftTiles.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/scene/Director.h"
#include "schemas/rewards_generated.h"

using namespace engine;
using motion::After;

CCB_CLASS(PearlShopRewardChest);
CCB_CLASS(PearlShopRewardDialog);

namespace
{
constexpr float c_beat = 4.0f / 30; // seconds; everything here moves to it
constexpr float c_scaleInChest = 0.35f;
constexpr float c_scaleInRow = 0.45f;
constexpr float c_placeInRow = 100; // the width of a prize and its gap
constexpr const char* c_showItemKey = "SSIA";

void PlaySound(const std::string& name)
{
    SoundHelper::GetDension()->PlaySound("sound/crusade/pearl_shop/" + name);
}

/// How the chest takes off and lands.
Action* Squash(float beat)
{
    // Lasts 6.5 beats: flattened in the first, stretched in the second, held until 4.5, flattened
    // again until 5.5 and back to normal at 6.5. A jump from beat 1 to 5 lands in the middle of
    // the second flattening.
    return Sequence::create(ScaleTo::create(beat, 1.1f, 0.9f), ScaleTo::create(beat, 0.9f, 1.1f),
                            After(2.5f * beat, ScaleTo::create(beat, 1.1f, 0.9f)), ScaleTo::create(beat, 1));
}

Action* Settle(float duration, const Vec2& place, float scale = c_scaleInRow)
{
    return Spawn::create(ScaleTo::create(duration, scale), MoveTo::create(duration, place));
}
} // namespace

// The chest

PearlShopRewardChest* PearlShopRewardChest::Create(int chestType)
{
    auto* chest = Dialogs().CreatePart<PearlShopRewardChest>(PearlShopRewardItem::c_model, "PearlShopRewardChest");
    if (chest)
        chest->SetChestType(chestType);
    return chest;
}

PearlShopRewardChest::PearlShopRewardChest()
{
    SFLI::FrameLoader::Instance().LoadFile(PearlShopRewardItem::c_frames);
}

void PearlShopRewardChest::SetChestType(int chestType)
{
    // The box's state count bounds all three parts, so the lids need the same list of looks. With
    // five states, -1 gives 0 and the huge number from CreateForCrusade gives 4.
    for (const auto* part : {&m_rsxChestBox, &m_rsxChestLid, &m_rsxChestLidOpen})
        (*part)->SetState(std::clamp(chestType, 0, m_rsxChestBox->GetStateCount() - 1));
}

// Opening and closing

PearlShopRewardDialog* PearlShopRewardDialog::Show(const GiftReward& reward, int chestType, bool showCart)
{
    PearlShopRewardDialog* dialog = reward.gifts.empty() ? nullptr : Create(chestType, showCart);
    if (!dialog)
        return nullptr;
    // Filled before it is pushed, because OnStarted scales the row by the number of prizes.
    dialog->SetReward(reward);
    return dialog->Show(DialogManager::Normal);
}

PearlShopRewardDialog* PearlShopRewardDialog::Create(int chestType, bool showCart)
{
    auto* dialog =
        Dialogs().CreateFromModel<PearlShopRewardDialog>(PearlShopRewardItem::c_model, "PearlShopRewardDialog");
    PearlShopRewardChest* chest = dialog ? PearlShopRewardChest::Create(chestType) : nullptr;
    if (!chest)
        return nullptr;
    dialog->m_showCart = showCart;
    dialog->m_chest = chest;
    chest->setPosition(Vec2(dialog->contentSize()) / 2);
    dialog->addChild(chest, dialog->m_nodeLight->z() - 1);
    return dialog;
}

PearlShopRewardDialog::PearlShopRewardDialog()
{
    SFLI::FrameLoader::Instance().LoadFile(PearlShopRewardItem::c_frames);
}

void PearlShopRewardDialog::SetReward(const GiftReward& reward)
{
    QX_ASSERT(!reward.gifts.empty(), "wrong rewards");
    auto conversions = reward.converted;
    m_prizes.clear();
    // A gift becomes one prize for what is left unconverted and one per conversion. Ten of a
    // resource with conversions of 3 and 2 give prizes of 5, 3 and 2, and as the last is taken
    // first, they appear as 2, 3, 5.
    for (Gift gift : reward.gifts)
    {
        // They are listed by id alone, which a unit may share with a resource.
        const std::vector<Converted> own =
            gift.type == Lib::RewardType::Resource ? std::exchange(conversions[gift.id], {}) : std::vector<Converted>();
        // The list was moved out of the copy, so a second gift of the same resource isn't reduced
        // by it again.
        for (const Converted& conversion : own)
            gift.amount -= conversion.amount;
        QX_ASSERT(gift.amount >= 0, "PearlShopRewardDialog: more of reward %d is converted than given", gift.id);
        if (gift.amount > 0 || own.empty())
            m_prizes.push_back({gift, std::nullopt});
        for (const Converted& conversion : own)
            m_prizes.push_back({{gift.type, gift.subtype, gift.id, conversion.amount}, conversion});
    }
}

PearlShopRewardDialog* PearlShopRewardDialog::Show(DialogManager::DialogPriority priority)
{
    return Dialogs().PushDialog(this, DialogAction::None, priority);
}

void PearlShopRewardDialog::OnLoaded()
{
    m_labelTooltip->setVisible(false);
    HideLight();
    constexpr std::pair<const char*, float> c_periods[] = {{"m_rotateCW1", 16.7f},
                                                           {"m_rotateCW2", 33.3f},
                                                           {"m_rotateCW3", 33.3f},
                                                           {"m_rotateCCW1", -16.7f},
                                                           {"m_rotateCCW2", -33.3f}};
    for (const auto& [name, period] : c_periods)
        if (engine::Node* rays = GetElement(name))
            motion::Spin(rays, period);
    m_rsxSparks->Play(0, RSX::StateNode::c_lastState, true, 30);
}

void PearlShopRewardDialog::OnStarted()
{
    motion::FadeIn(m_spriteBackground, 0, 0.3f, m_spriteBackground->opacity());
    // The row is enlarged as far as its prizes leave room.
    const float fitting = contentSize().width / (c_placeInRow * float(m_prizes.size()));
    // A prize takes 100 at scale 1: 20 of them in a width of 1000 allow at most 0.5, while 5 allow
    // 2, so a laid-out scale of 1.5 would stay.
    m_nodeForRewards->setScale(std::min(m_nodeForRewards->scaleX(), fitting));
    // Remembered before the button is parked below the bottom edge; PlayFinal slides it back here.
    m_closeButtonPosition = m_button_Close->position();
    m_button_Close->setPositionY(-m_button_Close->contentSize().height / 2);
    if (m_chest) // else a layout has only named the class
        m_chest->runAction(After(0.5f, [this] { PlayChestJumpRight(); }));
}

void PearlShopRewardDialog::OnClose()
{
    if (m_step == Step::Finished)
        Close();
}

void PearlShopRewardDialog::onKeyBackPressed()
{
    // A press before the end skips the show, even while PlayFinal runs at its normal pace, which
    // then starts over at the quicker one. Further presses wait for Finished.
    if (m_step == Step::Finished)
        Close();
    else if (m_step != Step::Skipped && parent())
        MegaFinish();
}

bool PearlShopRewardDialog::onTouchBegan(Touch* touch, Event*)
{
    switch (m_step)
    {
    case Step::Opening:
        // Without this the scheduled call would start the same flight a second time.
        unschedule(c_showItemKey);
        m_chest->Reset();
        StartShowItemAnim();
        break;
    case Step::Flying:
        PlayFast();
        break;
    case Step::AwaitingConversion:
        m_step = Step::Converting;
        m_item->PlayConvert([this] { m_step = Step::Presenting; });
        break;
    case Step::Converting:
        m_step = Step::Presenting;
        // Also drops the end callback, which could otherwise set Presenting in the midst of a
        // later step.
        m_item->FinishConvert();
        break;
    case Step::Presenting:
        m_item->PlayHideInfo();
        motion::Restart(m_nodeLight, Sequence::create(ScaleTo::create(c_beat, 0), Hide::create()));
        PlayRewardMoveBottom(2 * c_beat);
        break;
    case Step::Finished:
        ShowTileTooltip(*m_labelTooltip, m_row, touch);
        break;
    case Step::Moving:
    case Step::Skipped:
        break;
    }
    return true;
}

// The steps

void PearlShopRewardDialog::PlayChestJumpRight()
{
    const Vec2 way(0.27f * contentSize().width, 0);
    m_chest->runAction(After(c_beat, JumpBy::create(4 * c_beat, way, 100, 1)));
    m_chest->runAction(Squash(c_beat));
    m_chest->runAction(After(8 * c_beat, [this] { PlayChestOpen(); }));
    scheduleOnce([](float) { PlaySound("jump_v3.mp3"); }, 5 * c_beat, "reward_play_sound");
}

void PearlShopRewardDialog::PlayChestOpen()
{
    if (m_prizes.empty())
        return PlayFinal(1);
    m_item = TakeNextItem();
    if (!m_item)
        return Close();
    m_item->setVisible(false);
    m_chest->Play();
    scheduleOnce([this](float) { StartShowItemAnim(); }, 8 * c_beat, c_showItemKey);
    m_step = Step::Opening;
}

void PearlShopRewardDialog::StartShowItemAnim()
{
    m_step = Step::Moving;
    PlaySound("reward_appear_v1.mp3");
    m_item->PlayReward(c_beat);

    const float flight = 4 * c_beat;
    const auto takeOff = [this] {
        m_item->setPositionY(m_chest->positionY() + 150);
        m_item->setVisible(true);
        m_step = Step::Flying;
    };
    m_item->runAction(
        Sequence::create(After(2 * c_beat, takeOff),
                         Spawn::create(JumpTo::create(flight, m_nodeLight->position(), 150, 1),
                                       easeOut(RotateBy::create(flight, -360), 2), ScaleTo::create(flight, 1))));

    // Due at beat 9, after the flight (beats 2 to 6) and the light's growth (6 to 9). It hangs on
    // the light's actions, so HideLight cancels it; until it runs, a tap still counts as Flying.
    const auto present = [this] { m_step = m_item->IsConverted() ? Step::AwaitingConversion : Step::Presenting; };
    m_nodeLight->runAction(After(6 * c_beat, Sequence::create(engine::Show::create(),
                                                              easeElasticOut(ScaleTo::create(3 * c_beat, 1), 0.66f),
                                                              Call::create(present))));
}

void PearlShopRewardDialog::PlayFast()
{
    m_chest->Reset();
    m_item->RemoveAnimations();
    m_item->stopAllActions();
    m_item->setRotation(0);
    HideLight();
    PlayRewardMoveBottom(c_beat);
}

void PearlShopRewardDialog::PlayRewardMoveBottom(float duration)
{
    m_step = Step::Moving;
    // Added first, so that the places already allow for it and the last one is its own.
    m_row.push_back(m_item);
    const std::vector<Vec2> places = GetPlacesInRow();
    for (size_t i = 0; i + 1 < m_row.size(); ++i)
        motion::Restart(m_row[i], After(duration, easeElasticOut(MoveTo::create(1.5f * duration, places[i]), 0.85f)));

    const auto arrive = [this] {
        PutIntoRow(*std::exchange(m_item, nullptr));
        PlayChestOpen();
    };
    // The item is still a child of the dialog, so place and scale are both converted from the
    // row's node.
    const Vec2 place = toNode(m_nodeForRewards->toWorld(places.back()));
    m_item->runAction(
        Sequence::create(Settle(duration, place, c_scaleInRow * m_nodeForRewards->scaleX()), Call::create(arrive)));
}

/// A pace below 1 is quicker.
void PearlShopRewardDialog::PlayFinal(float pace)
{
    const float beat = pace * c_beat;
    motion::Restart(m_chest, Squash(beat));
    m_chest->runAction(After(4.5f * beat, [this] { m_chest->StayOpen(); }));
    m_chest->runAction(After(c_beat, JumpTo::create(4 * beat, Vec2(contentSize()) / 2, 100, 1)));

    // The button starts at beat 6 and arrives at beat 10: 1.33 seconds at pace 1, 0.4 at 0.3. Only
    // then do it and the back key close the window.
    Action* slideIn = easeElasticOut(MoveTo::create(4 * beat, m_closeButtonPosition), 0.75f);
    motion::Restart(m_button_Close,
                    After(6 * beat, Sequence::create(slideIn, Call::create([this] { m_step = Step::Finished; }))));
}

void PearlShopRewardDialog::MegaFinish()
{
    m_step = Step::Skipped;
    unschedule(c_showItemKey);
    m_chest->Reset();
    HideLight();
    PlayFinal(0.3f);

    // Handles the item on its way, then those still in the chest. A prize whose item can't be made
    // is skipped; the loop ends all the same, since TakeNextItem takes it off the list first.
    while (m_item || !m_prizes.empty())
    {
        PearlShopRewardItem* item = m_item ? std::exchange(m_item, nullptr) : TakeNextItem();
        if (!item)
            continue;
        // One that was already dropping has been added by PlayRewardMoveBottom.
        if (m_row.empty() || m_row.back() != item)
            m_row.push_back(item);
        // Drops a running conversion with its callback, which would turn Skipped into Presenting.
        item->RemoveAnimations();
        item->setRotation(0);
        item->setVisible(true);
        PutIntoRow(*item);
    }
    const std::vector<Vec2> places = GetPlacesInRow();
    for (size_t i = 0; i < m_row.size(); ++i)
        motion::Restart(m_row[i], Settle(c_beat / 2, places[i]));
}

// The items

PearlShopRewardItem* PearlShopRewardDialog::TakeNextItem()
{
    // Needs a prize to be left. Taking from the end reverses the order in which the gifts were
    // listed.
    const Prize prize = m_prizes.back();
    m_prizes.pop_back();
    PearlShopRewardItem* item = PearlShopRewardItem::Create();
    if (!item)
        return nullptr;
    if (prize.conversion)
        item->SetConvertedGift(prize.gift, *prize.conversion, m_showCart);
    else
        item->SetGift(prize.gift, m_showCart);
    QX_ASSERT(item->GetInner().HasImage(), "Pearl shop reward has no image");
    item->setScale(c_scaleInChest);
    item->setPosition(m_chest->position());
    addChild(item, m_nodeLight->z());
    return item;
}

/// Makes a reward a child of the row's node. It keeps its place on the screen.
void PearlShopRewardDialog::PutIntoRow(PearlShopRewardItem& item)
{
    // Holds the item while it has no parent to keep it alive.
    const RefPtr<Node> kept(&item);
    item.setPosition(m_nodeForRewards->toNode(toWorld(item.position())));
    // Dividing by the row's scale keeps the visible size: at a row scale of 0.5, 0.225 in the
    // dialog becomes 0.45 in the row.
    if (item.parent() == this)
        item.setScale(item.scaleX() / m_nodeForRewards->scaleX());
    item.removeFromParent();
    m_nodeForRewards->addChild(&item);
    item.GetInner().ShowAmount();
}

std::vector<Vec2> PearlShopRewardDialog::GetPlacesInRow() const
{
    constexpr float c_gap = 10;
    std::vector<Vec2> places;
    float width = 0;
    // Frames may differ in width, so a place follows from the sum of the rooms before it. Two of
    // 200 take 0.45 * 200 + 10 = 100 each; their centres at 50 and 150 end up 50 to either side of
    // the node's middle.
    for (const PearlShopRewardItem* item : m_row)
    {
        const float room = c_scaleInRow * item->GetInner().GetFrameSize().width + c_gap;
        places.emplace_back(width + room / 2, 0);
        width += room;
    }
    for (Vec2& place : places)
        place += Vec2(m_nodeForRewards->contentSize()) / 2 - Vec2(width / 2, 0);
    return places;
}

void PearlShopRewardDialog::HideLight()
{
    // Also stops the pending call of present. Zero scale lets the next light grow from nothing.
    m_nodeLight->stopAllActions();
    m_nodeLight->setScale(0);
    m_nodeLight->setVisible(false);
}
