#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// The words by which the events of tutorial scenarios name things. An unknown word reads as the first one of its kind
// in byte order: scenarios in use may rely on it.

/// What the tutorial allows of a window or of one of its elements.
enum class GuiElementState : int32_t
{
    Enabled,
    Touchable,
    Disabled,
    Grayed,
    Invisible
};

namespace tutor
{
enum class AdviserType : int32_t
{
    Adviser1,
    Adviser2,
    Adviser3,
    Adviser4
};

enum class AnchorVertical : int32_t
{
    Top,
    Center,
    Bottom
};

enum class AnchorHorizontal : int32_t
{
    Left,
    Center,
    Right
};

enum class ArrowDirection : int32_t
{
    Down,
    Up,
    Left,
    Right,
    DownLeft,
    DownRight,
    UpLeft,
    UpRight
};

AdviserType ParseAdviserType(std::string_view word);
AnchorVertical ParseAnchorVertical(std::string_view word);
AnchorHorizontal ParseAnchorHorizontal(std::string_view word);
ArrowDirection ParseArrowDirection(std::string_view word);
GuiElementState ParseGuiState(std::string_view word);
/// A flag of engine::ControlEvent.
uint32_t ParseControlEvent(std::string_view word);

namespace event
{
/// The kinds of events that a scenario is made of; the class of each is named after it.
enum class Type
{
    AllianceChanged,
    Battle,
    BattleEnd,
    BattleResult,
    Building,
    ClearMapSquare,
    Deselect,
    ButtonClicked,
    Finish,
    SetStateControls,
    HideAdviser,
    HideArrow,
    HighlightMapSquare,
    Mission,
    MoveMap,
    Resource,
    PlayRSX,
    StopRSX,
    ShowAdviser,
    ShowArrow,
    BattleSpawnUnits,
    Start,
    UnitsRecruited,
    Wait,
    WindowClosed,
    ForceCloseWindow,
    WindowOpened
};

/// Empty for an unknown word: such an event doesn't exist.
std::optional<Type> ParseType(std::string_view word);

// By these two names events mean the map's ground.

inline constexpr const char* c_mapWindow = "Map";
inline constexpr const char* c_mapElement = "IsoGrid";
} // namespace event
} // namespace tutor
