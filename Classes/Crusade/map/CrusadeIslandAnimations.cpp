// What an island is drawn with, and what the player sees happen there.

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeParticleSystem.h"
#include "Crusade/map/CrusadeIsland.h"
#include "Crusade/map/CrusadeMapLayer.h"
#include "common/RSX/RSXObject.h"
#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "dialogs/vorlaith/rewards/PearlShopRewardDialog.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayerRemapped.h"
#include "game_logic/controller/ChangeSceneManager.h"

#include "schemas/rewards_generated.h"

#include <random>

using Crusade::IslandType;
using engine::Node;
using engine::Size;
using engine::Vec2;
using Lib::RewardSubtype;
using RSX::FlatPlayer;
using utils::GetResolutionScale;

namespace
{
constexpr const char* c_islandModel = "rsx/Crusade/Island.rsaf";
constexpr const char* c_bonusModel = "rsx/Crusade/IslandBonus.rsaf";
constexpr const char* c_menuModel = "Dialogs/Crusade/IslandMenu.rsa";
constexpr int c_chestType = 5; // of the window that presents the reward
// Opacity runs to 255, so a star has faded to a fifth when it reaches the counter and is removed.
constexpr uint8_t c_flownOpacity = 51;
// In design units. Both uses multiply it by the resolution scale and then turn it into the
// coordinates of the node that holds the particles: at scale 2 it is the point (62, 1230).
constexpr Vec2 c_energyBar{31, 615}; // on the screen: the particles of what was collected end there

/// What a fort of a kind can look like, and the islands it stands on.
struct Fort
{
    // Start of the clip names: with variant 1, "WoodFort" gives "WoodFort1", "WoodFort1Stars2"
    // and, without the variant, "WoodFortDestroyed".
    const char* name;
    // Variants are numbered from 1. This and the list of islands are divisors when a look is
    // drawn, so neither may be zero or empty.
    int variants;
    std::vector<int> islands;
};
// Indexed by the value of MapFortType, so the order here must follow Low, Middle, High.
const Fort c_forts[] = {{"WoodFort", 1, {1, 4}}, {"Fort", 3, {1, 3, 4}}, {"BlackFort", 2, {2, 5}}};

/// The clips of a place; empty names for what it lacks.
struct Look
{
    const char* model;
    std::string island;
    std::string background;
    std::string path;
    std::string building = {};
    std::string front = {};
};

// Gives null for an empty clip name or when the player can't be made, so callers can pass the
// missing parts of a look without checks. The parent holds the player; the pointer returned is for
// use while it stays there.
FlatPlayer* AddLoop(Node& parent, const char* model, const std::string& clip)
{
    FlatPlayer* player = clip.empty() ? nullptr : FlatPlayer::Create(model, clip);
    if (!player)
        return nullptr;
    parent.addChild(player);
    player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    return player;
}

/// A gift floats over the market while one waits there.
const char* GetShopClip()
{
    return Voyage().HaveFreeLotInShop() ? "ShopIsland" : "ShopIslandInactive";
}

/// Plays a clip, and then another one for ever.
void PlayThen(FlatPlayer& player, const std::string& clip, const std::string& next, ScopedConnection& connection)
{
    player.PlayAnimation(clip, RSX::Player::Once, 0);
    // Storing the new connection drops the follow-up of an earlier sequence. The handler refers to
    // the player and to the connection itself, so both must live as long as the connection does.
    connection = player.GetFinishAnimationSignal().Connect([&player, &connection, next] {
        // Taken into a local, the connection ends when the handler returns. Ending it sooner could
        // destroy the handler while its captured clip name is still needed, and keeping it would
        // leave the handler listening to the looped clip.
        const ScopedConnection ended = std::move(connection);
        player.PlayAnimation(next, RSX::Player::Looped, 0);
    });
}

/// The GUI of the scene; null without one.
Node* GetGui()
{
    GuiLayerBase* gui = Dialogs().GetActiveGui();
    return gui ? gui->GetRootNode() : nullptr;
}

/// Of the rewards that a chest can hold, the first is shown first.
constexpr RewardSubtype c_rewardOrder[] = {
    RewardSubtype::Starmoney,
    RewardSubtype::DiamondPuzzle,
    RewardSubtype::DiamondUnit,
    RewardSubtype::DiamondBuilding,
    RewardSubtype::HeroShard,
    RewardSubtype::HeroFirstSkillShard,
    RewardSubtype::HeroSecondSkillShard,
    RewardSubtype::RelicShard,
    RewardSubtype::BuildingResource,
    RewardSubtype::Resource,
    RewardSubtype::ResourcePercent,
    RewardSubtype::Unit,
    RewardSubtype::Spell,
};

/// Stones of one kind stand by the tier of their hero.
std::tuple<ptrdiff_t, int, int> RankOf(const Gift& gift)
{
    // The sort key is compared from left to right: place in the list above, then tier, then id.
    // DiamondPuzzle has place 1 and Unit place 11, so a puzzle goes before a unit whatever their
    // ids are.
    const auto rank = std::ranges::find(c_rewardOrder, gift.subtype);
    QX_ASSERT(rank != std::end(c_rewardOrder), "Unexpected reward on crusade island.");
    // The id is looked up among the stones only for gifts of the Resource type. Whatever is no
    // stone gets tier 0 and is then ordered by its id.
    const auto stone = gift.type == Lib::RewardType::Resource ? tavern::Stone::Find(gift.id) : std::nullopt;
    return {rank - std::begin(c_rewardOrder), stone ? tavern::GetTier(stone->heroId) : 0, gift.id};
}
} // namespace

// The pictures

void CrusadeIsland::CreateAnims(int index, CrusadeMapLayer& layer)
{
    // The index counts from 0 and the path clips from 1: index 0 leads to "Path_Map_1".
    const std::string number = std::to_string(index + 1);
    const CrusadeManager& crusade = Voyage();
    Look look{c_bonusModel};
    switch (m_islandType)
    {
    case IslandType::Map: {
        // At every visit the same.
        std::minstd_rand random(unsigned(crusade.GetCurrentEventId() * 100 + m_islandId));
        const Fort& fort = c_forts[int(m_fortType)];
        // The seed is made of the event and the island, 712 for event 7 and island 12, so the same
        // numbers are drawn each time. The variant comes first and the island second; swapping the
        // draws changes the looks. The variant must also be stored before GetFortClip is called
        // for the look below.
        m_fortVariant = int(random() % unsigned(fort.variants)) + 1;
        const std::string island = "Island" + std::to_string(fort.islands[random() % fort.islands.size()]);
        // An island without a clip for its front keeps an empty name, and no player is made for
        // it.
        const bool hasFront = FlatPlayer::IsFlatAnimationExist(c_islandModel, island + "f");
        // GetFortClip reads the number of stars, so that must be known by now: a map with three
        // stars starts with its destroyed fort.
        look = {c_islandModel,        island,        island + "Bg",
                "Path_Map_" + number, GetFortClip(), hasFront ? island + "f" : ""};
        break;
    }
    case IslandType::Shop:
        look = {c_bonusModel, GetShopClip(), "ShopIslandBg", "Path_Shop_" + number};
        break;
    case IslandType::Tavern:
        look = {c_bonusModel, "TavernIsland", "TavernIslandBg", "Path_Tevern"};
        break;
    case IslandType::Totem:
        // What was collected earlier is shown at rest from the start; the farm animation ends in
        // this same idle clip.
        look = {c_bonusModel, "TotemIsland", "TotemIslandBg", "Path_Totem_" + number,
                crusade.IsEnergyCollected(m_islandId) ? "TotemInactive" : "Totem"};
        break;
    case IslandType::Skelet:
        look = {c_bonusModel, "SkeletIsland", "SkeletIslandBg", "Path_Skelet_" + number,
                crusade.IsRewardCollected(m_islandId) ? "SkeletInactive" : "Skelet"};
        break;
    case IslandType::Cave: {
        // A cave that opens later isn't built anew: PlayUnlockCaveAnim takes these same players on
        // to the open clips.
        const std::string island = m_unlocked ? "CaveIsland" : "CaveIslandInactive";
        look = {c_islandModel, island, island + "Bg", "Path_Cave"};
        break;
    }
    case IslandType::LightHouse:
        look = {c_islandModel, "LightHouse", "LightHouseBg", ""};
        break;
    }

    // The background and the path go on the sea layer, apart from the island itself, which gets a
    // node on another layer below.
    m_bgNode = Node::create();
    layer.GetLayer(CrusadeMapLayer::Layer::Sea)->addChild(m_bgNode);
    m_islandBgAnim = AddLoop(*m_bgNode, look.model, look.background);
    if (!look.path.empty())
        m_pathAnim = RSX::FlatPlayerRemapped::Create("rsx/Crusade/CrusadeMapPath.rsaf", look.path);
    if (m_pathAnim)
    {
        // Both subclip names in the path are shown with the same wave clip. The mapping is made
        // before the path starts to play.
        for (const char* wave : {"subclip_Volna", "subclip_V1"})
            m_pathAnim->AddMappedSubclip(wave, "miniWave");
        m_bgNode->addChild(m_pathAnim);
        // The path of a locked island is added too, but isn't started here.
        if (m_unlocked)
            m_pathAnim->PlayCurrentAnimation(RSX::Player::Looped, 0);
    }

    m_islandNode = Node::create();
    layer.GetLayer(CrusadeMapLayer::Layer::BelowIslands)->addChild(m_islandNode);
    // Added from back to front: the island, what is built on it, then its front part.
    m_islandAnim = AddLoop(*m_islandNode, look.model, look.island);
    m_buildingAnim = AddLoop(*m_islandNode, look.model, look.building);
    m_frontAnim = AddLoop(*m_islandNode, look.model, look.front);
    // The places of the menu are taken from the island's picture; without it they stay as the
    // layout has them.
    if (!m_islandAnim)
        return;
    // The offsets of the pictures count from the island's anchor, while the menu's children count
    // from the corner of this node, so the anchor is added. With the anchor at (100, 50), an
    // offset of (0, 80) becomes (100, 130).
    const Vec2 middle = anchorInPoints();
    const bool isFort = m_islandType == IslandType::Map && m_buildingAnim;
    // Above a fort the stars follow the fort's own height. Totems and skeletons have a building
    // too, but there the island's picture decides, as it does for a map whose fort couldn't be
    // made.
    m_nodeTop->setPosition(middle + (isFort ? m_buildingAnim : m_islandAnim)->GetHpBarPos());
    m_nodeBot->setPosition(middle + m_islandAnim->GetFireOffset());
    // Needs the new position of the lower group, so it comes after the line that sets it.
    m_stateNodeResources->setPosition(m_nodeBot->position() + m_rowOffset);
}

std::string CrusadeIsland::GetFortClip() const
{
    const std::string name = c_forts[int(m_fortType)].name;
    // Up to two stars the fort stands in its variant, such as "BlackFort2"; with three it is
    // "BlackFortDestroyed", which is shared by the variants.
    return m_starsAmount < 3 ? name + std::to_string(m_fortVariant) : name + "Destroyed";
}

void CrusadeIsland::ShowFreeLot()
{
    // Plays the clip only when it differs from the current one, so a repeated call doesn't start
    // the loop again.
    if (const char* clip = GetShopClip(); m_islandAnim && m_islandAnim->GetAnimationName() != clip)
        m_islandAnim->PlayAnimation(clip, RSX::Player::Looped, 0);
}

// New stars

void CrusadeIsland::TemporarlyRemoveStars(int count)
{
    // Changes only what is shown: m_starsAmount keeps the real number, which PlayNewStarAnim needs
    // later. With 3 stars and a count of 2, one star is shown; a count above the stars shows none.
    ShowStarsAmount(std::max(m_starsAmount - count, 0));
    if (m_buildingAnim)
        m_buildingAnim->PlayAnimation(c_forts[int(m_fortType)].name + std::to_string(m_fortVariant),
                                      RSX::Player::Looped, 0);
}

void CrusadeIsland::PlayNewStarAnim(int previousStars)
{
    ShowStarsAmount(previousStars);
    if (m_buildingAnim)
    {
        scheduleOnce(
            [this](float) {
                SoundHelper::GetDension()->PlaySound(m_starsAmount < 3 ? "sound/crusade/fort_fire.mp3"
                                                                       : "sound/crusade/fort_destroy.mp3");
            },
            2, "anim_sound_delay");
        const std::string fort = c_forts[int(m_fortType)].name + std::to_string(m_fortVariant);
        // With two stars now, "WoodFort1Stars2" plays once and "WoodFort1" follows; with three,
        // "WoodFort1Stars3" leads to "WoodFortDestroyed".
        PlayThen(*m_buildingAnim, fort + "Stars" + std::to_string(m_starsAmount), GetFortClip(), m_animConnection);
        m_markerConnection = m_buildingAnim->GetMarkerSignal().Connect([this](const std::string& name, Node* marker) {
            // The last character is read as the star's number: "marker_smoke2" belongs to star 2.
            // A name that ends in a letter gives a number far above three and is turned away
            // below.
            const int star = name.starts_with("marker_smoke") ? name.back() - '0' : 0;
            // A marker can be reported more than once; one that already has a child gets no second
            // smoke.
            if (!marker || star < 1 || star > m_starsAmount || marker->childCount() > 0)
                return;
            if (auto* smoke = engine::ParticleSystem::create("crisade_fort_smoke.plist"))
            {
                smoke->positionType = engine::ParticleSystem::PositionType::Grouped;
                marker->addChild(smoke);
            }
        });
    }
    // The menu's stars wait for this delay whether or not there is a fort to animate.
    scheduleOnce([=, this](float) { StartNewStarAnim(previousStars); }, 0.7f, "newStarAnim");
}

void CrusadeIsland::StartNewStarAnim(int previousStars)
{
    // Counts from this call. From one star to three, the burst of star 2 comes at 0.5 s and its
    // filled picture at 0.6 s; star 3 follows at 0.6 s and 0.7 s.
    float delay = 0.5f;
    for (int star = previousStars + 1; star <= m_starsAmount; ++star, delay += 0.1f)
    {
        // Found by the names of the layout's members, so renaming those breaks this lookup, and
        // the star is then skipped.
        Node* filled = GetElement("m_spriteFilledStar" + std::to_string(star));
        Node* empty = GetElement("m_spriteStar" + std::to_string(star));
        if (!filled || !empty)
            continue;
        scheduleOnce(
            [=, this](float) {
                empty->setVisible(false);
                RSX::Object* burst = RSX::Object::create(c_menuModel);
                burst->setScale(filled->scaleX(), filled->scaleY());
                burst->setPosition(filled->position());
                m_nodeMapStars->addChild(burst);
                burst->PlayAnimation("CollectStarsAnim", RSX::Player::OnceThenRemove);
            },
            delay, "star" + std::to_string(star));
        scheduleOnce(
            [=, this](float) {
                filled->setVisible(true);
                // A copy flies off, so the filled star stays in the menu.
                if (engine::Node* copy = CopySprite(dynamic_cast<engine::Sprite*>(filled)))
                {
                    m_nodeMapStars->addChild(copy);
                    FlyToCounter(*copy);
                }
            },
            delay + 0.1f, "flyingStar" + std::to_string(star));
    }
    // Runs at once, without waiting for the stars: the amounts go from what was left before the
    // battle to what is left now.
    AnimateResources(GetRewardsAfter(previousStars), GetRewardsAfter(m_starsAmount));
}

/// To the player's stars at the top of the screen, from wherever it is.
void CrusadeIsland::FlyToCounter(Node& node)
{
    // Holds the node while it changes parents, as the old parent may have the last reference to
    // it.
    const engine::RefPtr<Node> kept(&node);
    Node* gui = GetGui();
    // With no GUI to fly over, the node is simply taken away, so callers needn't clean up.
    if (!gui)
        return node.removeFromParent();
    Reparent(&node, gui);
    constexpr float c_time = 1;
    const Size screen = engine::Director::instance().visibleSize();
    // Shrinking, fading and moving share one duration and one easing; the node removes itself
    // after them.
    engine::Action* flight = engine::Spawn::create(
        engine::ScaleTo::create(c_time, GetResolutionScale() / 2), engine::FadeTo::create(c_time, c_flownOpacity),
        engine::MoveTo::create(c_time, {screen.width / 2, screen.height * 0.95f}));
    node.runAction(engine::Sequence::create(engine::easeCircleOut(flight), engine::RemoveSelf::create()));
}

void CrusadeIsland::AnimateResources(const std::vector<Gift>& before, const std::vector<Gift>& after)
{
    // A resource missing from a list counts as 0, so one that has been won completely runs down to
    // nothing.
    const auto amountIn = [](const std::vector<Gift>& gifts, int id) -> int64_t {
        const auto gift = std::ranges::find(gifts, id, &Gift::id);
        return gift == gifts.end() ? 0 : gift->amount;
    };
    // Matched by resource and not by place, since the two lists needn't have the same length or
    // order.
    for (CrusadeIslandResourceItem* item : GetResourceItems())
        item->AnimateChange(amountIn(before, item->GetResourceId()), amountIn(after, item->GetResourceId()), 0);
}

// The cave

void CrusadeIsland::PlayUnlockCaveAnim()
{
    if (m_islandAnim)
        PlayThen(*m_islandAnim, "CaveIslandUnlock", "CaveIsland", m_animConnection);
    // The background has a connection of its own; with a shared one, this call would drop the
    // island's follow-up.
    if (m_islandBgAnim)
        PlayThen(*m_islandBgAnim, "CaveIslandUnlockBg", "CaveIslandBg", m_bgAnimConnection);
    SoundHelper::GetDension()->PlaySound("sound/crusade/unlock_skull_island.mp3");
}

void CrusadeIsland::PlayFarmCaveAnim(int count)
{
    // There are clips for three stars, so a greater count still shows three, and a count of 0
    // shows none.
    for (int i = 1; i <= std::min(count, 3); ++i)
    {
        RSX::Object* star = RSX::Object::create(c_menuModel);
        star->setPosition(anchorInPoints());
        addChild(star);
        // Played without removal, because the star is still needed when its clip ends:
        // FlyToCounter takes it on from there.
        star->PlayAnimation("CaveFarmAnim" + std::to_string(i), RSX::Player::Once);
        scheduleOnce([=, this](float) { FlyToCounter(*star); }, star->GetClipLength(star->GetAnimationName()),
                     "caveStar" + std::to_string(i));
    }
}

// Totems

void CrusadeIsland::FarmEnergy()
{
    ShowButton(m_button_OnAttack, false);
    CrusadeManager& crusade = Voyage();
    // Read before the totem is farmed, so the rewards are looked up for the event in which the
    // button was pressed.
    const int eventId = crusade.GetCurrentEventId();
    crusade.FarmEnergy(m_islandId);
    if (eventId > 0)
        AnimateFarm("TotemFarm", "sound/crusade/farm_totem_island.mp3", "TotemInactive",
                    [this, rewards = CrusadeTable().GetEnergyPoint(eventId, m_islandId).rewards](
                        const std::string& marker, Node*) {
                        if (!marker.starts_with("marker_emitter"))
                            return;
                        // Lets the rewards out once, at the first emitter marker. The local keeps
                        // the handler and its rewards alive until EmitRewards is done.
                        const ScopedConnection ended = std::move(m_markerConnection);
                        EmitRewards(rewards);
                    });
    auto* sparks = CrusadeParticleSystem::Create("EnergyFarm1.plist", {"EnergyFarm2.plist", "EnergyFarm3.plist"});
    if (!sparks)
        return;
    sparks->removeWhenFinished = true;
    sparks->setPosition(anchorInPoints());
    addChild(sparks);
    sparks->SetEmitterPositionForParams(1, toNode(c_energyBar * GetResolutionScale()));
}

/// As many particles as the totem has given, each a picture of its resource.
void CrusadeIsland::EmitRewards(const std::vector<Gift>& rewards)
{
    for (CrusadeIslandResourceItem* item : GetResourceItems())
    {
        // Every item swells and vanishes, including those for which the totem gave nothing.
        item->runAction(engine::Sequence::create(
            engine::Spawn::create(engine::FadeOut::create(0.2f), engine::ScaleBy::create(0.2f, 3)),
            engine::Hide::create()));
        const auto gift = std::ranges::find(rewards, item->GetResourceId(), &Gift::id);
        // The sprite is made just for its texture and is never put on the scene. Without a gift of
        // at least 1 there is neither picture nor stream.
        engine::Sprite* picture =
            gift == rewards.end() || gift->amount < 1
                ? nullptr
                : utils::image::CreateSpriteWithId("crusade_" + std::to_string(gift->id) + ".png");
        auto* stream = picture ? CrusadeParticleSystem::Create("CrusadeRewardFarm.plist",
                                                               {"CrusadeRewardFarm2.plist", "CrusadeRewardFarm3.plist"})
                               : nullptr;
        if (!stream)
            continue;
        constexpr int64_t c_mostParticles = 100;
        // An amount of 40 gives 40 particles, and 250 gives 100. The limit is applied in 64 bits,
        // before the amount is narrowed.
        const auto count = unsigned(std::min(gift->amount, c_mostParticles));
        stream->removeWhenFinished = true;
        stream->setTotalParticles(count);
        // The rate lets the whole count out within the emitter's time: 40 particles in 0.5 s need
        // 82 a second, with one to spare. A duration of zero or less can't be divided by and keeps
        // the rate from the file.
        if (stream->emitDuration > 0)
            stream->emissionRate = float(count + 1) / stream->emitDuration;
        stream->setTexture(picture->texture());
        stream->setPosition(item->position());
        // Added beside the item and not to it, since the item is hidden after 0.2 s and would take
        // the stream with it.
        m_stateNodeResources->addChild(stream);
        stream->SetEmitterPositionForParams(1, m_stateNodeResources->toNode(c_energyBar * GetResolutionScale()));
    }
}

void CrusadeIsland::AnimateFarm(const char* clip, const char* sound, const char* idleClip,
                                std::function<void(const std::string& marker, Node* node)> onMarker)
{
    // Without a building there is no clip, so there is no sound and no marker either.
    if (!m_buildingAnim)
        return;
    PlayThen(*m_buildingAnim, clip, idleClip, m_animConnection);
    SoundHelper::GetDension()->PlaySound(sound);
    m_markerConnection = m_buildingAnim->GetMarkerSignal().Connect(
        [onMarker = std::move(onMarker)](const std::string& name, Node* marker) {
            // Markers without a node are dropped here, so the callbacks may use the node
            // unchecked, as FarmReward's does.
            if (marker)
                onMarker(name, marker);
        });
}

// Chests. The skeleton lets one go, and it jumps to the middle of the screen; once the server has told what is in it,
// it is opened there.

void CrusadeIsland::FarmReward()
{
    CrusadeManager& crusade = Voyage();
    // The reward signal belongs to the manager and not to one island, so a second chest must wait
    // until the first has its answer.
    if (crusade.IsOpeningChest())
        return;
    ShowButton(m_button_OnAttack, false);
    m_reward.reset();
    // Connected before the request, so an answer that comes during the call isn't missed.
    m_rewardConnection = crusade.GetRewardSignal().Connect(std::bind_front(&CrusadeIsland::OnRewardFarmed, this));
    crusade.FarmReward(m_islandId);
    if (crusade.GetCurrentEventId() > 0)
        AnimateFarm("SkeletFarm", "sound/crusade/farm_skelet_island.mp3", "SkeletInactive",
                    [this](const std::string&, Node* marker) { AnimateFarmSkelet(*marker); });
}

void CrusadeIsland::AnimateFarmSkelet(Node& marker)
{
    // The first marker of the clip lets the chest go; later ones would make more chests.
    const ScopedConnection ended = std::move(m_markerConnection);
    Node* gui = GetGui();
    PearlShopRewardChest* chest = gui ? PearlShopRewardChest::CreateForCrusade() : nullptr;
    if (!chest)
        return;
    const float scale = GetResolutionScale();
    const Size screen = engine::Director::instance().visibleSize();
    chest->setScale(scale / 10);
    // The marker lies in the map, which can be moved and scaled, so its place goes through world
    // coordinates into those of the GUI.
    chest->setPosition(gui->toNode(marker.toWorld({})));
    gui->addChild(chest);
    chest->runAction(engine::ScaleTo::create(0.2f, scale));
    chest->runAction(engine::JumpTo::create(0.3f, {screen.width / 2, screen.height / 2}, 100, 1));
    // Later than both the growth (0.2 s) and the jump (0.3 s). The timer holds the chest, so it
    // still exists then even if the GUI has dropped it.
    scheduleOnce(
        [this, kept = engine::RefPtr<Node>(chest)](float) {
            m_rewardChest = kept;
            PresentReward();
        },
        0.5f, "chestJump");
}

void CrusadeIsland::OnRewardFarmed(const std::vector<Gift>& gifts)
{
    const ScopedConnection ended = std::move(m_rewardConnection);
    m_reward = GiftReward{gifts};
    // Gifts with equal rank keep the order in which they came.
    std::ranges::stable_sort(m_reward->gifts, {}, RankOf);
    PresentReward();
}

void CrusadeIsland::PresentReward()
{
    // Called both when the answer comes and when the chest has landed; the first of the two calls
    // finds the other half missing and leaves. During a change of scene the reward stays in
    // m_reward for onExit.
    if (!m_reward || !m_rewardChest || Scenes().IsTransitionInProgress())
        return;
    const GiftReward reward = *std::exchange(m_reward, std::nullopt);
    if (reward.gifts.empty()) // refused
    {
        ShowButton(m_button_OnAttack, true);
        m_buildingAnim->PlayAnimation("Skelet", RSX::Player::Looped, 0);
    }
    UpdateScrollBubble();
    PearlShopRewardDialog::Show(reward, c_chestType, true);
    m_rewardChest->runAction(motion::After(0.1f, engine::RemoveSelf::create()));
    // Gives up only this reference; the GUI still holds the chest until the delayed action removes
    // it.
    m_rewardChest = nullptr;
}

/// Who leaves while the chest jumps sees in the next place what it held.
void CrusadeIsland::onExit()
{
    CCBNode::onExit();
    const auto* scenes = Sl::TryGet<ChangeSceneManager>(); // gone already when the game ends
    // Emptied however the island leaves. A reward is still here if its answer came before the
    // chest landed, or if the change of scene held it back; one already presented is gone from
    // m_reward and isn't shown twice.
    const std::optional<GiftReward> reward = std::exchange(m_reward, std::nullopt);
    if (!reward || reward->gifts.empty() || !scenes || !scenes->IsTransitionInProgress())
        return;
    if (auto* dialog = PearlShopRewardDialog::Create(c_chestType, true))
    {
        dialog->SetReward(*reward);
        Dialogs().ShowDialogAfterSceneSwitch(dialog);
    }
}
