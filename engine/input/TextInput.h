#pragma once

#include <string>

namespace engine
{

/// Hears what is typed while it is the receiver.
struct TextReceiver
{
    virtual ~TextReceiver() = default;
    virtual void insertText(const std::string& utf8) = 0;
    /// Takes away the character before the caret.
    virtual void deleteBackward() = 0;
    /// Moves the caret by so many characters, or as far as the text goes. False when it stands there already.
    virtual bool moveCaret(int by) = 0;
    /// Escape was pressed, or another wants the keyboard: the receiver stops text input.
    virtual void finishText() = 0;
    /// Return was pressed; by default this counts as Escape.
    virtual void confirmText() { finishText(); }
};

/// The keyboard's one receiver; a new one takes the place of the old.
namespace textinput
{
void start(TextReceiver* receiver);
/// Does nothing for one that no longer receives.
void stop(TextReceiver* receiver);
TextReceiver* receiver();
} // namespace textinput

} // namespace engine
