/*
 * Turns the words of scenarios into enum values and control flags. Each parser keeps its own
 * constant table; all but ParseType share Parse, which compares exactly, case included, and gives
 * an unknown or empty word a fallback value. ParseType returns an empty optional instead, so that
 * its caller can tell an unknown kind of event from a known one.
 */
#include "game_logic/Tutor/ScenarioWords.h"

#include "engine/ui/Control.h"

#include <algorithm>
#include <utility>

namespace
{
template <class T>
using Word = std::pair<std::string_view, T>;

/// The first of the words in byte order stands for unknown ones.
template <class T, size_t Count>
T Parse(const Word<T> (&words)[Count], std::string_view text)
{
    // Tracks the least word while looking for a match, so the fallback depends on the words alone
    // and not on their order in the table. A new word that sorts before the others would change
    // what unknown words mean.
    const Word<T>* first = words;
    for (const Word<T>& word : words)
    {
        if (word.first == text)
            return word.second;
        if (word.first < first->first)
            first = &word;
    }
    return first->second;
}
} // namespace

tutor::AdviserType tutor::ParseAdviserType(std::string_view word)
{
    // ADVISER1 is both the first entry and the fallback.
    static constexpr Word<AdviserType> words[] = {
        {"ADVISER1", AdviserType::Adviser1},
        {"ADVISER2", AdviserType::Adviser2},
        {"ADVISER3", AdviserType::Adviser3},
        {"ADVISER4", AdviserType::Adviser4},
    };
    return Parse(words, word);
}

tutor::AnchorVertical tutor::ParseAnchorVertical(std::string_view word)
{
    // Unknown words read as BOTTOM, the least of the three, though it stands last.
    static constexpr Word<AnchorVertical> words[] = {
        {"TOP", AnchorVertical::Top},
        {"CENTER", AnchorVertical::Center},
        {"BOTTOM", AnchorVertical::Bottom},
    };
    return Parse(words, word);
}

tutor::AnchorHorizontal tutor::ParseAnchorHorizontal(std::string_view word)
{
    // CENTER sorts before LEFT and RIGHT, so it is the fallback here, unlike in the vertical
    // table.
    static constexpr Word<AnchorHorizontal> words[] = {
        {"LEFT", AnchorHorizontal::Left},
        {"CENTER", AnchorHorizontal::Center},
        {"RIGHT", AnchorHorizontal::Right},
    };
    return Parse(words, word);
}

tutor::ArrowDirection tutor::ParseArrowDirection(std::string_view word)
{
    // DOWN is the fallback: a word sorts before longer ones that begin with it, such as DOWN_LEFT.
    static constexpr Word<ArrowDirection> words[] = {
        {"DOWN", ArrowDirection::Down},          {"UP", ArrowDirection::Up},
        {"LEFT", ArrowDirection::Left},          {"RIGHT", ArrowDirection::Right},
        {"DOWN_LEFT", ArrowDirection::DownLeft}, {"DOWN_RIGHT", ArrowDirection::DownRight},
        {"UP_LEFT", ArrowDirection::UpLeft},     {"UP_RIGHT", ArrowDirection::UpRight},
    };
    return Parse(words, word);
}

GuiElementState tutor::ParseGuiState(std::string_view word)
{
    // An unknown state reads as Disabled and not as Enabled, since DISABLED sorts first.
    static constexpr Word<GuiElementState> words[] = {
        {"ENABLED", GuiElementState::Enabled},     {"TOUCHABLE", GuiElementState::Touchable},
        {"DISABLED", GuiElementState::Disabled},   {"GRAYED", GuiElementState::Grayed},
        {"INVISIBLE", GuiElementState::Invisible},
    };
    return Parse(words, word);
}

uint32_t tutor::ParseControlEvent(std::string_view word)
{
    namespace event = engine::ControlEvent;
    // An unknown word doesn't give 0, as NONE does, but the DragEnter flag: DRAG_ENTER sorts
    // before DRAG_EXIT and DRAG_OUTSIDE.
    static constexpr Word<uint32_t> words[] = {
        {"NONE", 0},
        {"TOUCH_DOWN", event::TouchDown},
        {"DRAG_OUTSIDE", event::DragOutside},
        {"DRAG_ENTER", event::DragEnter},
        {"DRAG_EXIT", event::DragExit},
        {"TOUCH_UP_INSIDE", event::TouchUpInside},
        {"TOUCH_UP_OUTSIDE", event::TouchUpOutside},
        {"TOUCH_CANCEL", event::TouchCancel},
        {"VALUE_CHANGED", event::ValueChanged},
    };
    return Parse(words, word);
}

std::optional<tutor::event::Type> tutor::event::ParseType(std::string_view word)
{
    static constexpr Word<Type> words[] = {
        {"alliance", Type::AllianceChanged},
        {"battle", Type::Battle},
        {"battle_end", Type::BattleEnd},
        {"battle_res", Type::BattleResult},
        {"building", Type::Building},
        {"clear_sq", Type::ClearMapSquare},
        {"deselect", Type::Deselect},
        {"click", Type::ButtonClicked},
        {"finish", Type::Finish},
        {"gui_state", Type::SetStateControls},
        {"hide_adviser", Type::HideAdviser},
        {"hide_arrow", Type::HideArrow},
        {"highlight_sq", Type::HighlightMapSquare},
        {"mission", Type::Mission},
        {"move_map", Type::MoveMap},
        {"resource", Type::Resource},
        {"rsx", Type::PlayRSX},
        {"rsx_stop", Type::StopRSX},
        {"show_adviser", Type::ShowAdviser},
        {"show_arrow", Type::ShowArrow},
        {"spawn", Type::BattleSpawnUnits},
        {"start", Type::Start},
        {"unit", Type::UnitsRecruited},
        {"wait", Type::Wait},
        {"wnd_close", Type::WindowClosed},
        {"wnd_close_force", Type::ForceCloseWindow},
        {"wnd_open", Type::WindowOpened},
    };
    // Searches from front to back, so the table needs no sorting.
    const auto* found = std::ranges::find(words, word, &Word<Type>::first);
    return found == std::end(words) ? std::nullopt : std::optional(found->second);
}
