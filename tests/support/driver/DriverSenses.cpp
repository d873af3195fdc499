// Eyes and fingers.

#include "Driver.h"

#include "Screen.h"

#include "common/engine_extras/CCLayerPanZoom.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/chat/ChatDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "engine/base/Log.h"
#include "engine/input/Listener.h"
#include "engine/input/TextInput.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/ScrollView.h"
#include "map_layers/editable/CustomizableMapLayer.h"

using namespace engine;
using screen::WholeScreen;

namespace
{
constexpr Driver::Seconds c_sightLimit = 20s;
// The way of a finger in Slide and Pinch is cut into this many steps, one for each frame.
constexpr int c_slideFrames = 8;
constexpr int c_restFrames = 6; // before a dragging finger lifts

Node* RunningScene()
{
    return Director::instance().runningScene();
}

Vec2 MiddleOf(const Node& node)
{
    // The box is clipped to the screen first, so a node that is partly outside is aimed at in its
    // visible part. On a screen 1000 wide, a node from x 900 to 1100 gives 950, not 1000.
    return screen::BoxOf(node).intersection(WholeScreen()).center();
}

std::string Named(const Driver::Word& where, const Driver::Word& what)
{
    return '"' + what.text + '"' + (where.text.empty() ? "" : " in \"" + where.text + '"');
}

/// In a list the item may take the tap in its button's place.
bool IsDead(const Node& node)
{
    // The climb starts at the parent, so a list is not excused by being one itself.
    for (const Node* above = node.parent(); above; above = above->parent())
        if (dynamic_cast<const ScrollItem*>(above) || dynamic_cast<const ScrollView*>(above))
            return false;
    // The exact type is compared, because a class derived from ControlButton may act on a touch
    // without any target.
    const auto* button = typeid(node) == typeid(ControlButton) ? static_cast<const Control*>(&node) : nullptr;
    return button && !button->hasTargets(ControlEvent::All) && !button->hasShadowTargets(ControlEvent::All);
}

/// The middle of a cell in the space of the map's layer.
Vec2 OnMap(server::Cell cell)
{
    return Isometry::PositionForIsoAt({float(cell.x) + 0.5f, float(cell.y) + 0.5f});
}

/// A finger on the selected building would move that in place of the map.
Vec2 BesideSelection(const Node& map, const Vec2& point)
{
    // On any other kind of map the cast gives null and the point stays as it is.
    const auto* village = dynamic_cast<const CustomizableMapLayer*>(&map);
    const GameBuilding* selected = village ? village->GetMapState().selected.get() : nullptr;
    if (!selected)
        return point;
    // The grip goes to the side away from the building. With the point at x 500, a building at 480
    // moves it to 750 and one at 520 to 250.
    const float x = map.toWorld(Isometry::PositionForIsoAt(selected->GetFootprint().center())).x;
    return point + Vec2(x < point.x ? 250 : -250, 0);
}

/// Places and opacities of all that a node holds, to tell whether something still moves.
void AddLook(const Node& node, std::vector<float>& look)
{
    // Hidden children are left out, so a node that appears or vanishes changes the length of the
    // list and the comparison in Picture notices it.
    const Rect box = node.boundingBox();
    look.insert(look.end(), {box.x, box.y, box.width, float(node.opacity())});
    for (const RefPtr<Node>& child : node.children())
        if (child->isVisible())
            AddLook(*child, look);
}
} // namespace

// Eyes

bool Driver::Sees(const Word& where, const Word& what) const
{
    return screen::Find(RunningScene(), where.text, what.text);
}

Node& Driver::See(const Word& where, const Word& what)
{
    // Sees yields a bool alone, so the node is looked up once more after the wait.
    if (Await([&] { return Sees(where, what); }, c_sightLimit))
        return *screen::Find(RunningScene(), where.text, what.text);

    // If the place itself is missing, that is reported, since the search inside it could not have
    // succeeded. Both ways end in Fail, which must not return here.
    Node* place = where.text.empty() ? RunningScene() : screen::Find(RunningScene(), where.text);
    if (!place)
        Fail('"' + where.text + "\" " + screen::WhyUnseen(RunningScene(), where.text), what.here);
    Fail(Named(where, what) + " " + screen::WhyUnseen(place, what.text), what.here);
}

Node& Driver::SeeClass(const std::type_info& type, Here here)
{
    // The namespace is cut off: "engine::Scene" becomes "Scene". Without a colon rfind gives npos,
    // npos + 1 is 0, and the name stays whole.
    const std::string name = typeName(type);
    return See({name.substr(name.rfind(':') + 1), here});
}

void Driver::SeeNo(const Word& where, const Word& what)
{
    // This passes at once if the thing has not appeared yet, so a test that expects it to come and
    // go has to See it first.
    if (!Await([&] { return !Sees(where, what); }, c_sightLimit))
        Fail(Named(where, what) + " stays in sight", what.here);
}

std::string Driver::Text(const Word& where, const Word& what)
{
    return screen::TextOf(See(where, what));
}

Node& Driver::TopWindow() const
{
    // A dialog goes before the GUI, and the GUI before the bare scene. The chat is an element of
    // the GUI and not the current dialog, so it needs its own look below.
    if (Node* window = Dialogs().GetCurrentDialog(); window && window->isRunning())
        return *window;
    GuiLayerBase* gui = Dialogs().GetActiveGui();
    if (!gui || !gui->isRunning())
        return *RunningScene();
    auto* chat = dynamic_cast<ChatDialog*>(gui->GetElement("m_chat"));
    return chat && chat->IsOpen() ? *chat : static_cast<Node&>(*gui);
}

void Driver::Picture(const Word& name)
{
    constexpr int c_longestOpening = 30; // frames; what moves longer may never rest
    std::vector<float> before;
    for (int frame = 0; frame < c_longestOpening; ++frame)
    {
        // The top window is asked for again after each step, as it may have changed meanwhile. The
        // exchange compares this frame's look with the last one and stores it in the same go.
        // Since frame must exceed 1, at least three frames pass, even if the first two look alike.
        Step();
        std::vector<float> look;
        AddLook(TopWindow(), look);
        if (look == std::exchange(before, look) && frame > 1)
            break;
    }
    // The picture is taken even when the limit ran out and something still moves.
    stage.shot(name.text);
    // These failures are not fatal: all faults of a picture are reported, at the caller's line,
    // and the test goes on.
    for (const std::string& fault : screen::Judge(*RunningScene(), TopWindow()))
        ADD_FAILURE_AT(name.here.file_name(), int(name.here.line())) << fault << ", in the picture " << name.text;
}

// Fingers

/// The node, or the button whose caption it is, once a finger can aim at it.
RefPtr<Node> Driver::Reach(const Word& where, const Word& what)
{
    // Appearing has its own, longer limit and its own message. The 5 s below are for coming to
    // rest and becoming touchable.
    See(where, what);
    RefPtr<Node> target;
    std::optional<Vec2> before;
    std::string hindrance;
    const auto isReady = [&] {
        // The node is searched anew at each look, since the game may have replaced it while frames
        // passed.
        Node* found = screen::Find(RunningScene(), where.text, what.text);
        Control* button = found ? screen::ButtonOf(*found) : nullptr;
        target = button ? button : found;
        std::optional<Vec2> place = target ? std::optional(MiddleOf(*target)) : std::nullopt;
        // A bubble held at the edge of the screen stands still while the map moves beneath it.
        // Adding the map's position makes that movement count as unrest.
        if (const auto* map = FindAround<CCLayerPanZoom>(target.get())) // may go on while a bubble rests at its edge
            *place += map->position();
        // Two looks in a row must agree to less than one unit, so the first look can't succeed: it
        // has no place before it.
        const bool rests = place && before && place->distance(*before) < 1;
        before = place;
        // The first reason that applies wins, and the one from the last look ends up in the
        // failure's message.
        hindrance = !target                                                        ? "went out of sight"
                    : button && !(button->isEnabled() && button->isTouchEnabled()) ? "is disabled"
                    : !Director::instance().isInputEnabled()                       ? "can't be touched: input is off"
                    : !rests                                                       ? "never comes to rest"
                                                                                   : "";
        return hindrance.empty();
    };
    if (!Await(isReady, 5s))
        Fail(Named(where, what) + " " + hindrance, what.here);
    return target;
}

/// A button has to get the finger itself, or its list for it. For anything else what it stands in or holds will do. Who
/// taps where the last tap has changed something has seen that first.
void Driver::Press(Node& target, const Vec2& point, Here here)
{
    while (TouchDispatcher::instance().isDoubleTapBroken(point))
        Step();
    stage.down(point);
    Step();
    // The touch itself may have taken the target off the screen. Then it has arrived, and there is
    // nothing left to compare the takers with.
    if (!target.isRunning())
        return;
    const std::vector<Node*> takers = TouchDispatcher::instance().nodesFollowing(0);
    const bool isButton = dynamic_cast<Control*>(&target);
    // For a button, the taker must be the button or a scroll view around it. For other nodes,
    // whatever surrounds them or lies under the same parent serves too.
    const auto serves = [&](Node* taker) {
        if (isButton && !dynamic_cast<ScrollView*>(taker))
            return taker == &target;
        return screen::IsWithin(&target, taker) || screen::IsWithin(taker, target.parent());
    };
    // The rule for other nodes would be too wide for a map, as it lets in whatever lies beside it
    // under the same parent. So the taker must be within the map.
    const bool isMap = dynamic_cast<CCLayerPanZoom*>(&target);
    if (isMap ? std::ranges::any_of(takers, [&](Node* taker) { return screen::IsWithin(taker, &target); })
              : std::ranges::any_of(takers, serves))
        return;
    stage.move({-1, -1}); // so that it presses nothing when it lifts
    stage.up();
    Fail(screen::Describe(target) +
             (takers.empty() ? " takes no touches" : " is covered by " + screen::Describe(*takers.back())),
         here);
}

/// A window that the touch has pushed is on the screen afterwards.
void Driver::Release()
{
    stage.up();
    Step(2);
}

void Driver::Hold(const Word& where, const Word& what, Seconds time)
{
    const RefPtr<Node> target = Reach(where, what);
    // This is checked before the finger goes down, as such a button could take the touch without
    // any effect, and the test would fail later and less clearly.
    if (IsDead(*target))
        Fail(Named(where, what) + " is a dead button: nobody listens to it", what.here);
    Press(*target, MiddleOf(*target), what.here);
    Wait(time);
    Release();
}

void Driver::DoubleTap(const Word& where, const Word& what, int frames)
{
    Wait(0.5s);
    // The place is measured once, so the second tap lands on the same spot even if the first has
    // moved or closed the node. Unlike Hold, this doesn't check who takes the touch.
    const Vec2 place = screen::BoxOf(See(where, what)).center();
    for (int tap = 0; tap < 2; ++tap)
    {
        stage.down(place);
        stage.up();
        Step(frames);
    }
}

/// Of the finger that is down.
void Driver::Slide(const Vec2& from, const Vec2& to)
{
    // Frame 4 is halfway, frame 8 is at the end, and up to frame 14 the fraction stays at 1. That
    // rest keeps the lift from flinging what was dragged.
    for (int frame = 1; frame <= c_slideFrames + c_restFrames; ++frame)
    {
        stage.move(from.lerp(to, std::min(float(frame) / c_slideFrames, 1.0f)));
        Step();
    }
    Release();
}

void Driver::Drag(const Word& what, const Vec2& by)
{
    const RefPtr<Node> target = Reach("", what);
    const Vec2 from = MiddleOf(*target);
    Press(*target, from, what.here);
    Slide(from, from + by);
}

void Driver::ScrollTo(const Word& list, const Word& what)
{
    // The reference keeps the list alive over the many frames that follow.
    const RefPtr<ScrollView> view = screen::FirstOf<ScrollView>(&See(list));
    if (!view)
        Fail('"' + list.text + "\" holds no list", list.here);
    const Rect box = screen::BoxOf(*view);
    const bool isRow = view->direction() == ScrollView::Direction::Horizontal;
    // The finger goes against the way the list is read, by 0.4 of the visible size. A row 500 wide
    // moves by 200, so part of the old view stays in sight.
    const Vec2 onward = isRow ? Vec2(-box.width * 0.4f, 0) : Vec2(0, box.height * 0.4f);
    const auto slide = [&](const Vec2& by) {
        Press(*view, box.center(), list.here);
        Slide(box.center(), box.center() + by);
        Until([&] { return view->hasStopped(); }, 10s, list.here);
    };

    // The search goes onward only, from where the list stands now. An offset that a slide changes
    // by less than 1 marks the end.
    while (!screen::Find(view.get(), what.text))
    {
        const Vec2 before = view->contentOffset();
        slide(onward);
        if (view->contentOffset().distance(before) < 1)
            Fail(Named(list, what) + " is not there, down to the list's end", what.here);
    }
    // It has only just come in.
    const Vec2 offCentre = box.center() - screen::BoxOf(*screen::Find(view.get(), what.text)).center();
    // One more slide follows if the item is over half a slide from the middle. With onward (0,
    // 200) the limit is 20000: an item 150 further on gives 30000 and slides, one at 80 gives
    // 16000 and stays.
    if (offCentre.dot(onward) > onward.lengthSquared() / 2)
        slide(onward);
}

void Driver::Pinch(float factor)
{
    const Vec2 middle = WholeScreen().center();
    // The fingers start 200 apart. A factor of 2 ends with 400 between them, 0.5 with 100.
    const Vec2 reach(100, 0);
    stage.down(middle - reach, 0);
    stage.down(middle + reach, 1);
    Step();
    for (int frame = 1; frame <= c_slideFrames; ++frame)
    {
        const Vec2 now = reach.lerp(reach * factor, float(frame) / c_slideFrames);
        stage.move(middle - now, 0);
        stage.move(middle + now, 1);
        Step();
    }
    // The other finger is left to Release, which also lets the frames pass.
    stage.up(1);
    Release();
}

void Driver::Type(const Word& text)
{
    if (!Await([] { return textinput::receiver() != nullptr; }, 5s))
        Fail("No edit box has the keyboard", text.here);
    constexpr int c_longestText = 1000;
    // Nothing tells when the box is empty, so all thousand rounds run unless the keyboard closes.
    // The receiver is asked for anew each time because a call may end the input.
    for (int i = 0; i < c_longestText && textinput::receiver(); ++i)
        textinput::receiver()->deleteBackward();
    if (TextReceiver* box = textinput::receiver())
        box->insertText(text.text);
    Step();
    // The box may have given up the keyboard during the step, so it is asked for again.
    if (TextReceiver* box = textinput::receiver())
        box->confirmText();
    Step(2);
}

void Driver::Back()
{
    TouchDispatcher::instance().keyReleased(Keys::Back);
    Step(2);
}

// The map

Node& Driver::Map(Here here)
{
    Node* map = screen::FirstOf<CCLayerPanZoom>(RunningScene());
    if (!map)
        Fail("There is no map", here);
    return *map;
}

Vec2 Driver::PlaceOf(server::Cell cell, Here here)
{
    // This holds for the present moment: once the map moves, the place has to be asked for again.
    return Map(here).toWorld(OnMap(cell));
}

/// The edges of the screen belong to the GUI.
Vec2 Driver::Uncover(server::Cell cell, Here here)
{
    const Rect all = WholeScreen();
    // On a screen of 1000 by 600 this is x 200 to 800 and y 150 to 450.
    const Rect open(all.width * 0.2f, all.height * 0.25f, all.width * 0.6f, all.height * 0.5f);
    // What waits over a building keeps the finger that comes down on it: then another place may serve.
    const Vec2 grips[] = {{0, 0}, {150, 90}, {-150, -90}};
    // Here stuck counts the tries in a row that moved nothing and picks the next grip. Any
    // movement sets it back to the first grip, and after three vain tries the loop gives up.
    for (size_t stuck = 0; !open.contains(PlaceOf(cell, here)) && stuck < std::size(grips);)
    {
        const Vec2 before = PlaceOf(cell, here);
        const Vec2 way = all.center() - before;
        // A drag covers at most half the open height. With 300 open, a cell 600 away comes nearer
        // by 150, one 50 away by all 50. The length can't be 0, as a cell in the centre has ended
        // the loop.
        const Vec2 by = way * std::min(1.0f, open.height / 2 / way.length());
        const Vec2 grip = BesideSelection(Map(here), all.center() + grips[stuck]);
        Press(Map(here), grip, here);
        Slide(grip, grip + by);
        stuck = PlaceOf(cell, here).distance(before) > 1 ? 0 : stuck + 1;
    }
    // At the map's border a cell may not get as far as the open middle, so being on the screen is
    // enough.
    if (!all.contains(PlaceOf(cell, here)))
        Fail("The map can't be dragged to that cell", here);
    return PlaceOf(cell, here);
}

void Driver::TapCell(server::Cell cell, Here here)
{
    const Vec2 place = Uncover(cell, here);
    Press(Map(here), place, here);
    Release();
}

void Driver::TapBuilding(int typeId, int skip, Here here)
{
    Settle(here);
    std::optional<server::Cell> middle;
    OnServer([&](server::Turn& turn) {
        const server::BuildingType* type = turn.game.data.Building(typeId);
        // Comparing the type first makes skip count buildings of that type alone: 0 takes the
        // first, 1 the second. After the hit it is negative, so no later one matches.
        for (const server::Building& building : turn.player.buildings)
            if (type && building.typeId == typeId && skip-- == 0)
                middle = {building.x + type->width / 2, building.y + type->height / 2};
    });
    if (!middle)
        Fail("The player has no such building of type " + std::to_string(typeId), here);
    TapCell(*middle, here);
}

void Driver::DragCell(server::Cell from, server::Cell to, Here here)
{
    const Vec2 place = Uncover(from, here);
    Press(Map(here), place, here);
    // The end is measured after Uncover and Press, since the map may have moved. It is not brought
    // into the open itself.
    Slide(place, PlaceOf(to, here));
}
