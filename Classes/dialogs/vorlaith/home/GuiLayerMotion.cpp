// What moves on the home screen: the groups as it comes and goes, rows that avoid a cut-out, and things that fly.

#include "dialogs/vorlaith/home/GuiLayer.h"

#include "Crusade/CrusadeParticleSystem.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "dialogs/vorlaith/home/GuiButtonTwoArmies.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/ScenarioPlayerHelper.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "map_layers/editor/TownEditScene.h"
#include "utils/EventBus.h"

#include <algorithm>

using namespace engine;
using utils::screen::GetOffset;

namespace
{
constexpr float c_slideTime = 0.5f;
constexpr float c_slideRate = 1.0471976f;
constexpr int c_flyingZ = 999;

/// How far each of the nodes along an edge has to give way: by the depth of the cut-out where it lies in it, by half
/// of that just before one that does.
std::vector<float> GiveWay(const std::vector<Node*>& nodes, Orientation edge, Orientation orientation,
                           bool firstSpreads)
{
    // The zones are told apart by whether the edge looked at is the one named by the orientation:
    // if they are equal, zone 0 gives the depth, otherwise zone 1.
    const float depth = edge == orientation ? GetOffset().zone0Depth : GetOffset().zone1Depth;
    std::vector<int> halves;
    for (const Node* node : nodes)
    {
        bool hitLeft = false;
        bool hitRight = false;
        GuiOrientationAdapter::GetShiftsBool(node, edge, hitLeft, hitRight);
        // Counted in halves of the depth: 2 is a node that lies in the cut-out, 0 one that is
        // clear of it. The 1 for a neighbour comes in the next loop.
        halves.push_back((orientation == Orientation::Left ? hitLeft : hitRight) ? 2 : 0);
    }
    // A clear node goes half way only if the next one goes all the way and the one before it stays
    // put, so {0, 0, 2, 0} becomes {0, 1, 2, 0}, while the middle of {2, 0, 2} keeps its 0. The
    // first node has none before it, so firstSpreads decides. Writing i + 1 < size() keeps an
    // empty list from wrapping around.
    for (size_t i = 0; i + 1 < halves.size(); ++i)
        if (halves[i] == 0 && halves[i + 1] == 2 && (i == 0 ? firstSpreads : halves[i - 1] == 0))
            halves[i] = 1;

    std::vector<float> ways;
    for (const int count : halves)
        ways.push_back(depth * float(count) / 2);
    return ways;
}

/// How far to the right the rows of the HUD go in one orientation, by the names of their nodes.
std::map<std::string, float> GetShifts(const CCBElement& hud, Node* armyButton, Orientation orientation)
{
    // A null among the names stands for the army button, which is passed in as a node and not
    // looked up in the HUD.
    const auto ways = [&](Orientation edge, bool firstSpreads, std::initializer_list<const char*> names) {
        std::vector<Node*> nodes;
        for (const char* name : names)
            nodes.push_back(name ? hud.GetElement(name) : armyButton);
        return GiveWay(nodes, edge, orientation, firstSpreads);
    };
    const auto stores = ways(Orientation::Left, true,
                             {"m_spriteCoinIcon", "m_spriteFoodIcon", "m_spriteSandIcon", "m_spriteStarmoneyIcon",
                              "m_nodeForPromoActionsButton"});
    const auto tools = ways(Orientation::Left, false, {"m_nodeShop", "m_buttonEditTown", "m_buttonSettings"});
    const auto player = ways(Orientation::Right, true,
                             {"m_spriteExp", "m_buttonTop", "m_menuMessageControl", "m_buttonClan", "m_buttonPerks"});
    const auto war = ways(Orientation::Right, false, {"m_menuBattleControl", nullptr});

    const float kept = GetOffset().minSideInset / 2; // the groups have moved in by so much
    const float warGroup = std::max(kept, war[0]);
    // Rows on the left subtract what their group has already moved. With a depth of 80 and 20
    // kept, a row in the cut-out goes 60 further, one before it 20, and a clear one -20, back to
    // where the layout had it. Rows on the right do the same with the signs turned. The shift of
    // m_nodeReplenish, added to that of m_nodeBottomRight, comes to -war[1].
    return {
        {"m_nodeCoins", std::max(kept, stores[0] - kept)},
        {"m_nodeFood", stores[1] - kept},
        {"m_nodeSand", stores[2] - kept},
        {"m_nodeStarmoney", stores[3] - kept},
        {"m_promoParent", stores[4] - stores[3]},
        {"m_nodeShop", std::max(0.f, tools[0] - kept)},
        {"m_buttonEditTown", tools[1] - kept},
        {"m_buttonSettings", tools[2] - kept},
        {"m_nodeExp", -std::max(kept, player[0] - kept)},
        {"m_nodePvp", kept - player[1]},
        {"m_nodeMail", kept - player[2]},
        {"m_buttonClan", kept - player[3]},
        {"m_nodePerks", kept - player[4]},
        {"m_nodeBottomRight", -warGroup},
        {"m_nodeReplenish", warGroup - war[1]},
    };
}

void MoveNode(const auto& node, const Vec2& by)
{
    node->setPosition(node->position() + by);
}

// Runs once the groups have slid out. If the editor's scene can't be created, the way leads back
// to the home scene, so that the player isn't left on a screen without its GUI.
void EnterEditor()
{
    if (Scenes().IsTransitionInProgress()) // the player is on his way elsewhere
        return Editor().EndEditVillage();
    EventBus::Instance()->m_screenChanged.Call("Edit");
    if (TownEditScene* scene = TownEditScene::create())
        Scenes().TransitToScene(scene, true);
    else
        Scenes().TransitToHome(true, true, false);
}
} // namespace

/// Out, it leads to the editor.
void GuiLayer::AnimateGui(bool out)
{
    // The flag is set by the first call on the way out, so a second press neither starts the slide
    // again nor enters the editor twice.
    if (out && std::exchange(m_isLeaving, true))
        return;
    const Size screen = Director::instance().winSize();
    const float beside = 100 * utils::GetResolutionScale();
    // Targets are parts of the screen: on one of 1000 by 600, {1.5, -0.5} is (1500, -300), half a
    // screen beyond the lower right corner. The menu's x is divided by the width here and
    // multiplied by it below, so it moves straight up and down.
    const std::pair<const CCBMember<Node>&, Vec2> groups[] = {
        {m_nodeTop, {0.5f, 1.5f}},          {m_nodeTopLeft, {-0.5f, 1.5f}},
        {m_nodeTopRight, {1.5f, 1.5f}},     {m_nodeBottomLeft, {-0.5f, -0.5f}},
        {m_nodeBottomRight, {1.5f, -0.5f}}, {m_nodeHolderMenu, {m_nodeHolderMenu->positionX() / screen.width, -0.5f}},
    };
    for (const auto& [group, part] : groups)
    {
        const Vec2 outside(part.x * screen.width, part.y * screen.height);
        if (out)
        {
            group->runAction(easeIn(MoveTo::create(c_slideTime, outside), c_slideRate));
            continue;
        }
        // The place to come to rest is whatever position the group has now, so it must be read
        // before the group is put outside. Lasting moves, such as those of OrientationBasics,
        // belong before this call, and a call in the middle of a slide would take a point on the
        // way for the goal.
        const Vec2 place = group->position();
        group->setPosition(outside);
        group->runAction(easeOut(MoveTo::create(c_slideTime, place), c_slideRate));
    }
    // The chat moves by a distance and not to a place, so on the way in it is first set aside by
    // as much as it then slides back.
    if (!out)
        MoveNode(m_chat, {beside, 0});
    m_chat->runAction(easeIn(MoveBy::create(c_slideTime, Vec2(out ? beside : -beside, 0)), c_slideRate));
    // Waits exactly as long as the slides take, so a change of c_slideTime holds for both.
    if (out)
        runAction(Sequence::create(Delay::create(c_slideTime), Call::create(EnterEditor)));
}

// Moves the groups by an offset from where they stand, so a second call would add the margins
// again. The groups go first and the adapter after them, because GetShifts counts on half the side
// inset having been applied already. Without a cut-out state there is no adapter, and
// PrepareOrientationAdapter then does nothing.
void GuiLayer::OrientationBasics()
{
    if (GetOffset().state <= 0)
        return;
    const float margin = GetOffset().minSideInset / 2;
    MoveNode(m_nodeTopLeft, {margin, 0});
    MoveNode(m_nodeBottomLeft, {margin, margin});
    MoveNode(m_nodeBottomRight, {0, margin});
    MoveNode(m_nodeTopRight, {-margin, 0});
    MoveNode(m_nodeHolderMenu, {0, GetOffset().bottomInset});
    m_orientationAdapter = GuiOrientationAdapter::Create();
    PrepareOrientationAdapter();
}

void GuiLayer::PrepareOrientationAdapter()
{
    if (!m_orientationAdapter)
        return;
    QX_ASSERT(m_armyButton, "GuiLayer: PrepareOrientationAdapter before m_armyButton created");
    // Emptied first, so that preparing it again replaces the shifts of the rows instead of adding
    // to them.
    m_orientationAdapter->Clear();
    Node* armyButton = m_armyButton ? m_armyButton->GetContainerNode() : nullptr;
    // Both maps come from the same function and have the same keys, so at() below finds each name.
    const auto turned = GetShifts(*this, armyButton, Orientation::Right);
    for (const auto& [name, shift] : GetShifts(*this, armyButton, Orientation::Left))
        m_orientationAdapter->AddElementShift(GetElement(name), {shift, 0}, {turned.at(name), 0});
    m_orientationAdapter->Update();
}

void GuiLayer::AnimateShopNewBuilding(Node* picture)
{
    if (!picture)
        return;
    addChild(picture, c_flyingZ);
    // The middle of the shop button, brought through world coordinates into those of this layer,
    // which is now the picture's parent.
    const Vec2 button = toNode(m_buttonShop->toWorld(Vec2(m_buttonShop->contentSize()) / 2));
    // Two sequences run side by side. The picture swells for 0.2 s while the flight waits, then
    // shrinks during the 0.5 s of flight to 1.1 * 0.5 = 0.55 of its size. After landing it fades
    // for 0.2 s, and only then is the shop button pinged and the picture removed, about 0.9 s
    // after the start.
    picture->runAction(Sequence::create(Delay::create(0.2f), easeIn(MoveTo::create(0.5f, button), 2)));
    picture->runAction(Sequence::create(ScaleBy::create(0.2f, 1.1f), easeIn(ScaleBy::create(0.5f, 0.5f), 1.5f),
                                        RecursiveFadeTo::create(0.2f, 0),
                                        Call::create(ScenarioPlayerHelper::PingShopDecorButton), RemoveSelf::create()));
}

void GuiLayer::RunResourcesIncomeAnimation(int resourceId, int amount)
{
    const std::map<int, const char*> pictures{{c_resourceStarMoney, "ruby.png"},
                                              {c_resourceGold, "coins.png"},
                                              {c_resourceFood, "bread.png"},
                                              {c_resourceSand, "sand.png"}};
    if (!pictures.contains(resourceId))
        return;
    // Scheduled before the checks below, so the resource's counter is told of the change even if
    // the stream or its picture can't be loaded or the amount is below 1.
    scheduleOnce([resourceId](float) { Resources().SignalResourceChanged(resourceId); }, 1.3f,
                 "gui_set_resource_delayed");

    auto* stream = CrusadeParticleSystem::Create("refill1.plist", {"refill2.plist", "refill3.plist"});
    Texture* picture = TextureCache::instance().load(pictures.at(resourceId));
    if (!stream || !picture || amount < 1)
        return;
    const Size screen = Director::instance().winSize();
    // The amount is at least 1 here, so the cast can't turn a negative number into a huge one. The
    // particle file sets the upper limit: 5000 coins with a limit of 200 fly as 200.
    const unsigned count = std::min(unsigned(amount), stream->totalParticles());
    stream->setScale(Reader::resolutionScale);
    stream->setTexture(picture);
    stream->setPosition(stream->position() + Vec2(screen.width / 2, screen.height / 1.75f));
    stream->SetEmitterPositionForParams(1, {0, screen.height});
    stream->setTotalParticles(count);
    // One more than the count, spread over the emitting time, so that the last particle is due
    // before the time is up: 50 particles in 2 s give 25.5 a second.
    stream->emissionRate = float(count + 1) / stream->emitDuration;
    stream->removeWhenFinished = true;
    addChild(stream, -1);
}
