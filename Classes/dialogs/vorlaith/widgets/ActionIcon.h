#pragma once

#include "common/ccb/CCBElement.h"
#include "engine/input/Listener.h"

#include <functional>
#include <string>

/// An icon with a caption that keeps itself up to date, and that may be tapped.
class ActionIcon final : public engine::Sprite, public CCBElement
{
public:
    static ActionIcon* create() { return engine::make<ActionIcon>(); }
    ActionIcon() : CCBElement(this) {}
    ~ActionIcon() override { SetTouchable(false); }

    /// Asks for the caption now and every so many seconds; an empty one is hidden.
    void StartUpdate(float interval, std::function<std::string()> text);
    void StopUpdate();
    /// Sets what a tap calls. With an empty function taps go through the icon.
    void SetTouchCallback(std::function<void()> callback);
    void SetTouchable(bool touchable);

    engine::Node* GetDialog() override { return this; }

protected:
    void OnLoaded() override;

private:
    void UpdateText();

    CCB_MEMBER(engine::Label, m_label);

    std::function<std::string()> m_text;
    std::function<void()> m_touchCallback;
    engine::RefPtr<engine::OneByOneListener> m_touchListener;
};
