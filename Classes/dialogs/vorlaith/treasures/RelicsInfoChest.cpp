/*
 * Shows which relic shards a chest can still give the player, and plays its opening from purchase
 * to reward. ShowDialog fills the window and pushes it; OnBuy moves the chest and then asks for
 * the purchase; the answer arrives at OnBought through the chest signal. From there ShowReward
 * replaces the window, or GiveUp restores it after a refusal. While `m_isOpening` is set, buying
 * and the back key do nothing.
 */
#include "dialogs/vorlaith/treasures/RelicsInfoChest.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/rewards/DailyChestPopup.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "network/GameProtocol.h"
#include "schemas/relicChests_generated.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;
using std::to_string;

CCB_CLASS(RelicsInfoPuzzle);
CCB_CLASS(RelicsInfoChest);

namespace
{
constexpr float c_rate = 1.5707964f;

struct SlotLook
{
    const char* picture;
    const char* key;
};

// Ordered by rarity, which counts from 1: rarity 1 takes the wooden piece and rarity 4 the black
// one. A new rarity needs its row at the end.
constexpr SlotLook c_slotLooks[] = {{"_chest_puzzle_wood.png", "T_COMMON_PIECE_QUEST"},
                                    {"_chest_puzzle_silver.png", "T_RARE_PIECE_QUEST"},
                                    {"_chest_puzzle_gold.png", "T_EPIC_PIECE_QUEST"},
                                    {"_chest_puzzle_black.png", "T_LEGENDARY_PIECE_QUEST"}};

void Report(const char* action, int chestId)
{
    gc()->GetStatManager()->Event("RelicsChest", {{"action", action}, {"chestId", to_string(chestId)}});
}
} // namespace

void RelicsInfoPuzzle::SetSlot(int64_t count, int rarity)
{
    // A rarity outside the table leaves the slot as it came from its layout, instead of reading
    // past the array.
    if (!QX_ASSERT(rarity >= 1 && rarity <= int(std::size(c_slotLooks)), "Invalid rarity!"))
        return;
    const SlotLook& look = c_slotLooks[rarity - 1];
    m_label->setString("x" + to_string(count) + " " + replace3End(tr(look.key), count));
    m_puzzleImagePlaceholder->removeAllChildren();
    utils::image::StretchImageIntoNode(m_puzzleImagePlaceholder.GetNode(), m_imagePrefix + look.picture);
}

// Null for an unknown chest id as well as when such a window is current already.
RelicsInfoChest* RelicsInfoChest::ShowDialog(int chestId)
{
    const Lib::RelicChest::RelicChest* chest = Artefacts().GetChestInfo(chestId);
    auto* dialog = chest ? Dialogs().CreateUnlessCurrent<RelicsInfoChest>("relics_info_chest.ccbi") : nullptr;
    if (!dialog)
        return nullptr;
    dialog->SetChest(*chest);
    return Dialogs().PushDialog(dialog);
}

// May return null, for a chest without an asset or when its player can't be created. The window
// works without the model: OnBought then goes straight to the reward.
RSX::FlatPlayer* RelicsInfoChest::CreateChest(const Lib::RelicChest::RelicChest& chest)
{
    if (!chest.asset())
        return nullptr;
    auto* player = RSX::FlatPlayer::Create("rsx/chests/relics_chests/" + chest.asset()->str() + ".rsaf", "chest_idle");
    if (!player)
        return nullptr;
    player->setScale(Reader::resolutionScale);
    player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    return player;
}

void RelicsInfoChest::OnLoaded()
{
    // Remembered before anything moves. OnBuy measures its way from here, and GiveUp puts the
    // chest back here.
    m_chestPlace = m_nodeForChest->position();
    m_connections.AddConnection(
        Artefacts().GetChestSignal().Connect([this](const std::vector<Gift>& gifts) { OnBought(gifts); }));
    m_connections.AddConnection(gc()->GetProtocol()->GetAnswersLostSignal().Connect([this] { GiveUp(); }));
}

void RelicsInfoChest::SetChest(const Lib::RelicChest::RelicChest& chest)
{
    m_chestId = chest.id();
    m_price = chest.price();
    Report("show", m_chestId);
    UpdateLabel(m_labelTitle, tr("T_RELIC_CHEST_LONG_" + to_string(m_chestId)), LabelConfig(c_labelOutlineColorBrown));
    m_labelWhatsInside->setString(tr("T_WHATS_INSIDE"));
    m_labelNothingInside->setString(tr("T_CHEST_NO_FRAGMENTS"));
    LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "relicChest", [this] { return !m_isOpening; });

    // Has to run before the calls of HasSlots below, which look at the slots it added. Without
    // slots the button offers to close the window, and OnBuy does just that.
    ShowSlots();
    m_labelNothingInside->setVisible(!HasSlots());
    m_spriteRuby->setVisible(HasSlots());
    UpdateLabel(m_labelBuy,
                HasSlots() ? tr("T_CHEST_OPEN_PRICE") + " " + to_string(m_price) : tr("T_CLOSE_RELIC_CHEST"));
    if (HasSlots())
        CentreRow(m_labelBuy.GetNode(), m_spriteRuby.GetNode());

    m_chest = CreateChest(chest);
    if (m_chest)
        m_nodeForChest->addChild(m_chest);
}

/// Neighbours of one rarity share a slot, which counts what can still be used.
void RelicsInfoChest::ShowSlots()
{
    const ArtefactsManager& artefacts = Artefacts();
    int rarity = 0;
    int64_t count = 0;
    // Adds up shards until the rarity changes, then turns the sum into a slot. Rarities 1, 1, 2
    // give two slots, but 1, 2, 1 would give three, so the order of the assortment matters. The
    // first change hands over a count of 0, which AddSlot ignores.
    for (const Gift& gift : utils::gift::GiftsFromFlat(artefacts.GetChestAssortment(m_chestId)))
    {
        const RelicInfo* relic = artefacts.GetRelicInfoByShardId(gift.id);
        // Gifts that aren't shards of a relic, and relics of type 0, neither count nor end a
        // group.
        if (!relic || relic->relicType == 0)
            continue;
        if (relic->relicType != rarity)
        {
            AddSlot(std::exchange(count, 0), rarity);
            rarity = relic->relicType;
        }
        // Counts only what is missing for the highest level, and no more than the gift holds. With
        // a shard cost of 100 and a gift of 50, a player with 70 shards gets 30 counted, one with
        // 10 gets 50 and one with 120 gets 0.
        if (const RelicInfo::Level* last = relic->GetLevel(relic->maxLevel))
            count += std::clamp<int64_t>(last->shardCost - Resources().GetResource(gift.id), 0, gift.amount);
    }
    // The last group has no change of rarity after it, so it is added here.
    AddSlot(count, rarity);
}

void RelicsInfoChest::AddSlot(int64_t count, int rarity)
{
    auto* slot = count > 0 ? Dialogs().Create<RelicsInfoPuzzle>("relics_info_puzzle.ccbi") : nullptr;
    if (!slot)
        return;
    slot->SetSlot(count, rarity);
    // Slots are stacked from the top down, and the count of children must be read before this one
    // is added. In a node 400 high, slots of 90 land at 310, then 220.
    const float height = slot->contentSize().height * float(m_nodeForPuzles->children().size() + 1);
    slot->setPosition(0, m_nodeForPuzles->contentSize().height - height);
    m_nodeForPuzles->addChild(slot);
}

bool RelicsInfoChest::HasSlots() const
{
    return !m_nodeForPuzles->children().empty();
}

void RelicsInfoChest::OnBuy()
{
    if (m_isOpening)
        return;
    if (!HasSlots())
        return Close();
    // Too few rubies: the shop takes over, and the window stays as it is, with no opening begun.
    if (Resources().GetStarMoney() < m_price)
    {
        Shop().BuyRelicChest(m_chestId);
        return;
    }
    SetOpening(true);
    Report("open", m_chestId);

    const Size room = m_nodeForChest->parent()->contentSize();
    // The way is relative, as MoveBy needs it. In a room of 1000 by 500, a chest at (300, 50)
    // moves by (200, 50) to reach (500, 100).
    const Vec2 way = Vec2(room.width / 2, room.height / 5) - m_chestPlace;
    // Across and up are separate moves at the same time, so each can have its own easing. The
    // purchase is requested only when the longer one has ended, after 0.5 s.
    motion::Restart(m_nodeForChest, Sequence::create(Spawn::create(easeIn(MoveBy::create(0.5f, {way.x, 0}), c_rate),
                                                                   easeOut(MoveBy::create(0.4f, {0, way.y}), c_rate)),
                                                     Call::create([this] { Artefacts().BuyChest(m_chestId); })));
    runAction(motion::After(0.1f, [] { SoundHelper::GetDension()->PlaySound("sound/chest_whoosh1.mp3"); }));
}

void RelicsInfoChest::SetOpening(bool isOpening)
{
    m_isOpening = isOpening;
    m_nodeDialog->setVisible(!isOpening);
}

/// Puts the chest back, closed as it was.
void RelicsInfoChest::GiveUp()
{
    if (!m_isOpening)
        return;
    // If the chest is still on its way, this also drops the purchase that waits at the end of the
    // movement.
    m_nodeForChest->stopAllActions();
    m_nodeForChest->setPosition(m_chestPlace);
    SetOpening(false);
}

void RelicsInfoChest::OnBought(const std::vector<Gift>& gifts)
{
    if (gifts.empty()) // refused
    {
        // The message appears in any case, while GiveUp acts only if an opening had begun.
        gc()->AddNotification(tr("T_RELIC_CHEST_REFUSED"));
        return GiveUp();
    }
    if (!Dialogs().IsCurrent<RelicsInfoChest>())
        return Close(); // something lies on it: the page of the chests tells
    // Set here too, because the signal can arrive without OnBuy having begun an opening.
    SetOpening(true);
    // Without a model, or without this animation, no finish signal would ever come, so the reward
    // follows at once.
    if (!m_chest || !m_chest->PlayAnimation("chest_open", RSX::Player::Once, 0))
        return ShowReward(gifts);
    // The gifts are captured by value, since the signal's vector needn't outlive this call and the
    // animation ends later.
    m_openedConnection = m_chest->GetFinishAnimationSignal().Connect([=, this] { ShowReward(gifts); });
    runAction(motion::After(0.3f, [] { SoundHelper::GetDension()->PlaySound("sound/ChestOpen.mp3"); }));
}

/// Shows the reward in place of this window.
void RelicsInfoChest::ShowReward(const std::vector<Gift>& gifts)
{
    const auto show = [=, this] {
        // Copied to the stack first, because Close() may destroy the sequence, and with it this
        // lambda and the gifts it holds.
        const std::vector<Gift> won = gifts;
        Close();
        DailyChestPopup::Show(won, tr("T_TAKE_REWARD"));
    };
    motion::Restart(m_nodeForChest, Sequence::create(ScaleTo::create(0.3f, 0), Call::create(show)));
}

void RelicsInfoChest::onKeyBackPressed()
{
    // Leaving in the middle of an opening would skip the reward, so the key is ignored until then.
    if (!m_isOpening)
        Close();
}
