#pragma once

#include "engine/input/TextInput.h"
#include "engine/ui/ControlButton.h"

#include <string>

namespace engine
{

class ClippingRectNode;
class ColorLayer;
class EditBox;
class Label;
class Listener;

struct EditBoxDelegate
{
    virtual ~EditBoxDelegate() = default;
    virtual void editBoxEditingDidBegin(EditBox*) {}
    virtual void editBoxTextChanged(EditBox*, const std::string& /*text*/) {}
    /// Comes however the keyboard closes; the text is final.
    virtual void editBoxReturn(EditBox*) {}
    virtual void editBoxEditingDidEnd(EditBox*) {}
};

/// A field to type text in. The delegate isn't told of text that code sets.
class EditBox : public ControlButton, private TextReceiver
{
public:
    enum class InputMode
    {
        Any = 0,
        Numeric = 2,
        SingleLine = 6,
    };
    enum class InputFlag
    {
        None = 0,
        Sensitive = 1,
    };
    enum class ReturnKey
    {
        Default = 0,
        Done = 1,
        Send = 2,
    };
    struct Style
    {
        std::string font;
        int size = 20;
        Color4B color{255, 255, 255, 255};
        Color4B outlineColor{0, 0, 0, 255};
        int outline = 0;
    };

    /// The background may be null.
    static EditBox* create(const Size& size, NineSlice* background);
    EditBox();
    ~EditBox() override;

    const std::string& text() const { return m_text; }
    void setText(const std::string& text);
    const std::string& placeholder() const { return m_placeholder; }
    void setPlaceholder(const std::string& text);
    const Style& style() const { return m_style; }
    void setStyle(const Style& style);
    void setPlaceholderStyle(const Style& style);
    /// In characters; 0 = unlimited.
    void setMaxLength(int length) { m_maxLength = length; }
    int maxLength() const { return m_maxLength; }
    /// Only the mode `Any` wraps the text; the others keep it on one line.
    void setInputMode(InputMode mode);
    void setInputFlag(InputFlag flag) { m_flag = flag; }
    void setReturnKey(ReturnKey key) { m_returnKey = key; }
    void setDelegate(EditBoxDelegate* delegate) { m_delegate = delegate; }

    /// Starts editing, as a tap does. A touch elsewhere ends it before anything else hears of that touch.
    void openKeyboard();
    void closeKeyboard();
    bool isEditing() const { return m_editing; }
    /// Of the last editing.
    bool endedByReturnKey() const { return m_endedByReturnKey; }

    void needsLayout() override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onExit() override;

private:
    void insertText(const std::string& typed) override;
    void deleteBackward() override;
    bool moveCaret(int by) override;
    void finishText() override { closeKeyboard(); }
    void confirmText() override;
    void changeText(std::string text);
    void watchTouches();
    void showText();
    void placeText();
    void showCaret();

    std::string m_text;
    size_t m_behindCaret = 0; // characters
    std::string m_placeholder;
    Style m_style;
    Style m_placeholderStyle;
    ClippingRectNode* m_window = nullptr; // a child; holds label and caret
    Label* m_label = nullptr;
    ColorLayer* m_caret = nullptr;
    RefPtr<Listener> m_touchesElsewhere;
    EditBoxDelegate* m_delegate = nullptr;
    int m_maxLength = 0;
    InputMode m_mode = InputMode::SingleLine;
    InputFlag m_flag = InputFlag::None;
    ReturnKey m_returnKey = ReturnKey::Default;
    bool m_editing = false;
    bool m_endedByReturnKey = false;
};

} // namespace engine
