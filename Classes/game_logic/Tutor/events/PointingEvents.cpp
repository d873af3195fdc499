/*
 * Draws the player's eye to something: a speaking adviser, an arrow, or an animation.
 * CreatePointingEvent reads texts, names and places from JSON when the event is made, while
 * elements of windows are looked up only when the step runs. The adviser's step waits for a click;
 * the others act once and are done. Named animations hang on anchors known under one common window
 * name, by which later steps find and remove them.
 */
#include "flat/RSXFlatPlayer.h"
#include "game_logic/Tutor/TutorialArrow.h"
#include "game_logic/Tutor/TutorialManager.h"
#include "game_logic/Tutor/events/EventParts.h"
#include "game_logic/village/map/Isometry.h"
#include "map_layers/IGameMap.h"
#include "map_layers/IGameScene.h"
#include "utils/Localization.h"

// The adviser, the arrow, and animations over what the player should look at.
namespace tutor::event
{
namespace
{
using engine::Node;

constexpr const char* c_animationsWindow = "RSX"; // under which named animations are known

ScreenPlace ReadPlace(const JsonValue& value)
{
    return {ParseAnchorVertical(Text(value, "av")),
            ParseAnchorHorizontal(Text(value, "ah")),
            {Number(value, "offsetX", 0.0f), Number(value, "offsetY", 0.0f)}};
}

/// An element of a window if both are named, else a place on the screen.
struct Target
{
    explicit Target(const JsonValue& value)
        : window(Text(value, "window")),
          control(Text(value, "control")),
          place(ReadPlace(value))
    {
    }
    bool IsElement() const { return !window.empty() && !control.empty(); }

    std::string window;
    std::string control;
    // Read for elements too, because its offset is then applied to the element.
    ScreenPlace place;
};

std::string Translated(const std::string& key)
{
    // Text gives an empty string for a missing member, and that is passed on without looking up a
    // translation.
    return key.empty() ? key : tr(key);
}

/// Done when the player has answered the adviser.
class ShowAdviserEvent final : public EventBase
{
public:
    explicit ShowAdviserEvent(const JsonValue& value)
        : EventBase(value),
          m_place(ReadPlace(value)),
          m_type(ParseAdviserType(Text(value, "atype"))),
          m_text(Text(value, "text")),
          m_button(Text(value, "button")),
          m_lock(Flag(value, "lock"))
    {
    }

    void Perform() override
    {
        Tutorial().ShowAdviser(m_place, m_type, Translated(m_text), Translated(m_button), m_lock);
        m_connection = Tutorial().GetAdviserClickedSignal().Connect([this] {
            // The signal is the same for all of the adviser's speeches, so without this a click on
            // a later one would report this event again.
            m_connection.Disconnect();
            NotifyDone();
        });
    }

private:
    const ScreenPlace m_place;
    const AdviserType m_type;
    const std::string m_text;
    const std::string m_button;
    const bool m_lock;
    ScopedConnection m_connection;
};

void ShowArrow(const Target& target, ArrowDirection direction)
{
    // With an element only the offset of the place counts; its alignment is used for the screen
    // alone.
    if (target.IsElement())
        Tutorial().ShowArrow(target.window, target.control, target.place.offset, direction);
    else
        Tutorial().ShowArrow(target.place, direction);
}

/// The player is its anchor's child, and goes with it.
void StopAnimation(const std::string& name)
{
    Node* anchor = Gui().GetCustomElement(c_animationsWindow, name);
    // An unknown name is no error: PlayRSXEvent calls this before each start, when there is often
    // nothing to remove.
    if (!anchor)
        return;
    // The name is given up before the node goes, so that a search can't find an anchor that has
    // been removed.
    Gui().UnRegisterCustomElement(anchor);
    anchor->removeFromParent();
}

/// The animation outlives the scenario. A named one takes the place of its namesake.
class PlayRSXEvent final : public EventBase
{
public:
    explicit PlayRSXEvent(const JsonValue& value)
        : EventBase(value),
          m_model(Text(value, "rsx")),
          m_clip(Text(value, "animation")),
          m_name(Text(value, "name")),
          m_target(value),
          m_loop(Flag(value, "loop"))
    {
    }

    void Perform() override
    {
        using enum TutorialManager::AdjustType;
        StopAnimation(m_name);
        // On the map itself the offset is a cell, turned into a position, and the player is not
        // adjusted. On an element it is an offset from there. Otherwise the place is aligned under
        // the root of the GUI.
        if (m_target.window == c_mapWindow && m_target.control == c_mapElement)
            Play(MapOf<Node>(Gui().GetAttachableScene()), Isometry::PositionForIsoAt(m_target.place.offset), None);
        else if (m_target.IsElement())
            Play(Gui().GetElement(m_target.window, m_target.control), m_target.place.offset, ScaleAndPosition);
        else
            Play(TutorialManager::FindGuiRoot(), TutorialManager::AlignToPos(m_target.place), Scale);
        // Done as soon as the animation has started, and also when the parent or the player is
        // missing.
        NotifyDone();
    }

private:
    void Play(Node* parent, const engine::Vec2& position, TutorialManager::AdjustType adjust) const
    {
        constexpr int c_aboveAll = 1'000'000;
        LoadTutorialPictures();
        // Without a parent no player is made, since nothing would hold it.
        RSX::FlatPlayer* player = parent ? RSX::FlatPlayer::Create(m_model, m_clip) : nullptr;
        if (!player)
            return;
        // Only a named animation gets an anchor. The player goes below it, so removing the anchor
        // in StopAnimation takes the player along.
        if (!m_name.empty())
        {
            auto* anchor = GuiCustomElementAnchor::create(c_animationsWindow, m_name);
            parent->addChild(anchor, c_aboveAll);
            // The anchor stays when the player leaves first, so its reference must be cleared on
            // exit or it would point to a removed node.
            anchor->SetRef(player);
            player->setOnExitCallback([anchor] { anchor->SetRef(nullptr); }); // played once, it leaves by itself
            parent = anchor;
        }
        parent->addChild(player, c_aboveAll);
        player->setPosition(position);
        TutorialManager::AdjustNode(*player, adjust);
        // A looped animation runs until its anchor or parent goes, so StopRSX can end it only if
        // it has a name.
        player->PlayCurrentAnimation(m_loop ? RSX::Player::Looped : RSX::Player::OnceThenRemove, 0);
    }

    const std::string m_model;
    const std::string m_clip;
    const std::string m_name;
    const Target m_target;
    const bool m_loop;
};
} // namespace

std::unique_ptr<EventBase> CreatePointingEvent(Type type, const JsonValue& value)
{
    switch (type)
    {
    case Type::ShowAdviser:
        return std::make_unique<ShowAdviserEvent>(value);
    case Type::HideAdviser:
        return Instant(value, [] { Tutorial().HideAdviser(); });
    case Type::ShowArrow:
        // Target and direction are copied into the function now, so the JSON isn't needed later.
        // The names are resolved only when the arrow is shown, so the window may open in between.
        return Instant(value, std::bind_front(ShowArrow, Target(value), ParseArrowDirection(Text(value, "dir"))));
    case Type::HideArrow:
        return Instant(value, [] { Tutorial().HideArrow(); });
    case Type::PlayRSX:
        return std::make_unique<PlayRSXEvent>(value);
    case Type::StopRSX:
        return Instant(value, std::bind_front(StopAnimation, Text(value, "name")));
    default:
        return nullptr;
    }
}
} // namespace tutor::event
