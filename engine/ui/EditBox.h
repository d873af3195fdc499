#pragma once

#include "engine/ui/ControlButton.h"

#include <string>

namespace engine
{

class EditBox;
class Label;

struct EditBoxDelegate
{
    virtual ~EditBoxDelegate() = default;
    virtual void editBoxEditingDidBegin(EditBox*) {}
    virtual void editBoxTextChanged(EditBox*, const std::string& /*text*/) {}
    /// Comes however the keyboard closes; the text is final.
    virtual void editBoxReturn(EditBox*) {}
    virtual void editBoxEditingDidEnd(EditBox*) {}
};

/// A line of text to type. Text set by code calls nobody.
class EditBox : public ControlButton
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
    const Style& placeholderStyle() const { return m_placeholderStyle; }
    void setPlaceholderStyle(const Style& style);
    /// In characters; 0 = unlimited.
    void setMaxLength(int length) { m_maxLength = length; }
    int maxLength() const { return m_maxLength; }
    void setInputMode(InputMode mode) { m_mode = mode; }
    void setInputFlag(InputFlag flag);
    void setReturnKey(ReturnKey key) { m_returnKey = key; }
    void setDelegate(EditBoxDelegate* delegate) { m_delegate = delegate; }

    void openKeyboard();
    void closeKeyboard();
    bool isEditing() const { return m_editing; }
    /// The box being edited; null when none. The director hands typed text and a touch elsewhere to it.
    static EditBox* current();
    void insertText(const std::string& utf8);
    void deleteBackward();

    void setContentSize(const Size& size) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onExit() override;

private:
    void refresh();

    std::string m_text;
    std::string m_placeholder;
    Style m_style;
    Style m_placeholderStyle;
    Label* m_label = nullptr; // a child
    EditBoxDelegate* m_delegate = nullptr;
    int m_maxLength = 0;
    InputMode m_mode = InputMode::Any;
    InputFlag m_flag = InputFlag::None;
    ReturnKey m_returnKey = ReturnKey::Default;
    bool m_editing = false;
};

} // namespace engine
