/*
 * Turns one item of the news from JSON into nested sections, lines, icons and buttons. The
 * constructor reads the body and hands each section to ReadSection, which hands each line to
 * ReadLine. One fabric is passed all the way down, because the buttons at the bottom need it to
 * make their actions. Requirements are stored at each level and not checked here.
 */
#include "game_logic/mail/NewsScrollDialogContent.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/perks/GuiAction.h"

using namespace JsonHelper;

namespace
{
using Section = NewsScrollDialogContent::NewsScrollDialogSection;

Section::Line ReadLine(const JsonValue& value, ActionFabricBase& actions)
{
    Section::Line line;
    EnumerateArr(value, "Icons", [&](uint64_t, const JsonValue& element) {
        Section::Line::Icon& icon = line.icons.emplace_back();
        ReadString(element, "PicName", icon.picName);
        ReadString(element, "Text", icon.text);
        icon.requirements.FromJson(element, "requirements");
    });
    EnumerateArr(value, "Buttons", [&](uint64_t, const JsonValue& element) {
        Section::Line::Button& button = line.buttons.emplace_back();
        ReadString(element, "Text", button.text);
        // The action is empty when the description is missing or of an unknown kind. The button is
        // kept all the same, so whoever runs the action must check the pointer first.
        button.action = GuiAction::LoadFromJson(element, "Action", &actions);
        button.requirements.FromJson(element, "requirements");
    });
    return line;
}

Section ReadSection(const JsonValue& value, ActionFabricBase& actions)
{
    Section section;
    ReadString(value, "HeaderCaption", section.headerCaption);
    ReadString(value, "HeaderIcon", section.headerIcon);
    EnumerateArr(value, "Lines",
                 [&](uint64_t, const JsonValue& line) { section.lines.push_back(ReadLine(line, actions)); });
    section.requirements.FromJson(value, "requirements");
    return section;
}
} // namespace

NewsScrollDialogContent::NewsScrollDialogContent(const JsonValue& item)
{
    // A local fabric is enough, since the actions take their source from it while loading and keep
    // no pointer to it.
    ActionFabricBase actions;
    const JsonValue& body = GetValue(item, "body");
    ReadString(body, "Title", title);
    ReadString(body, "Date", date);
    EnumerateArr(body, "Sections",
                 [&](uint64_t, const JsonValue& section) { sections.push_back(ReadSection(section, actions)); });
    // Returning here leaves title and date filled but ident and requirements as they were made.
    if (!QX_ASSERT(!sections.empty(), "Bad data file format!"))
        return;
    ReadString(item, "ident", ident);
    requirements.FromJson(item, "requirements");
}
