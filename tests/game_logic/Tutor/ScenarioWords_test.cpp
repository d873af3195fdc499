/*
 * Checks how the words of a scenario become values: case counts, and an unknown word gives a fixed
 * fallback of its type, as MIDDLE gives Bottom and HIDDEN gives Disabled. An unknown event type
 * has no fallback and gives nullopt.
 */
#include "game_logic/Tutor/ScenarioWords.h"

#include <gtest/gtest.h>

using namespace tutor;

TEST(ScenarioWords, ReadUnknownOnesAsScenariosExpect)
{
    EXPECT_EQ(ParseAdviserType("ADVISER3"), AdviserType::Adviser3);
    EXPECT_EQ(ParseAdviserType("adviser3"), AdviserType::Adviser1);
    EXPECT_EQ(ParseAnchorVertical("TOP"), AnchorVertical::Top);
    EXPECT_EQ(ParseAnchorVertical("MIDDLE"), AnchorVertical::Bottom);
    EXPECT_EQ(ParseAnchorHorizontal("RIGHT"), AnchorHorizontal::Right);
    EXPECT_EQ(ParseAnchorHorizontal(""), AnchorHorizontal::Center);
    EXPECT_EQ(int(ParseArrowDirection("DOWN_LEFT")), 4);
    EXPECT_EQ(ParseArrowDirection(""), ArrowDirection::Down);
    EXPECT_EQ(ParseGuiState("INVISIBLE"), GuiElementState::Invisible);
    EXPECT_EQ(ParseGuiState("HIDDEN"), GuiElementState::Disabled);
    // Control events are single bits: 128 is 1 << 7 and 8 is 1 << 3.
    EXPECT_EQ(ParseControlEvent("TOUCH_CANCEL"), 128u);
    EXPECT_EQ(ParseControlEvent("DRAG_INSIDE"), 8u);
    EXPECT_EQ(event::ParseType("wnd_close_force"), event::Type::ForceCloseWindow);
    EXPECT_EQ(event::ParseType("Wait"), std::nullopt);
}
