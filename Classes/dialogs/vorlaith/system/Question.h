#pragma once

#include "game_logic/economy/Gift.h"

#include <functional>
#include <string>

class CCBDialog;
class CCBLayer;

/// Asks the player something, with one look wherever it is asked:
///
///     Question{.title = "Leave the clan?",
///              .message = "Your chat goes with you.",
///              .yes = "Leave",
///              .destroys = true,
///              .onYes = [this, id = clan.id] { ... },
///              .host = this}
///         .Ask();
///
/// A question closes with the window that asks, its host, and answers nothing after that: its functions may use that
/// window. Without a host they hold ids or counted references, never a plain `this`.
struct Question
{
    std::string title = {};
    std::string message = {};
    std::string yes = {};   // the verb on the button; without one "T_OK", or "T_SPEND" above a price
    std::string no = {};    // without one "T_CANCEL"
    ResourceMap price = {}; // stands on the button; what the player lacks is red
    int consumableId = 0;   // an item that is spent in place of a price; the message names it by "%param1%"
    bool destroys = false;  // the button is red
    std::function<void()> onYes = {};
    /// Called when the player leaves the question in any way but with a yes.
    std::function<void()> onNo = {};
    CCBLayer* host = nullptr;

    /// Null when nothing is asked: another question is open, as after a double tap, or windows can't open now. Neither
    /// function is called then.
    CCBDialog* Ask() const;
};

/// Closes a question as soon as there is nothing left to ask. It may be null.
void CloseWhen(CCBDialog* question, std::function<bool()> isSettled);

/// Tells the player something; the window has one button, "T_OK" unless named.
CCBDialog* Tell(const std::string& title, const std::string& message, const std::string& button = {});
/// Tells the player something under the title "T_ERROR_WINDOW".
CCBDialog* Tell(const std::string& message);
