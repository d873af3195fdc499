#pragma once

#include "game_logic/gamelib/Requirements.h"

#include <memory>
#include <string>
#include <vector>

class GuiAction;

/// An item of the news. The window leaves out the pieces whose requirements the player doesn't meet.
struct NewsScrollDialogContent
{
    struct NewsScrollDialogSection
    {
        struct Line
        {
            struct Icon
            {
                std::string picName;
                std::string text;
                JsonRequirements requirements;
            };

            struct Button
            {
                std::string text;
                std::shared_ptr<GuiAction> action;
                JsonRequirements requirements;
            };

            std::vector<Icon> icons;
            std::vector<Button> buttons;
        };

        std::string headerCaption;
        std::string headerIcon;
        std::vector<Line> lines;
        JsonRequirements requirements;
    };

    /// An item without sections is reported and stays without an ident.
    explicit NewsScrollDialogContent(const JsonValue& item);

    std::string title;
    std::string date;
    std::vector<NewsScrollDialogSection> sections;
    JsonRequirements requirements;
    std::string ident;
};
