#pragma once

#include "engine/layout/Reader.h"
#include "engine/render/NineSlice.h"
#include "engine/ui/ControlButton.h"

/// A button whose backgrounds are cut by insets from the layout, so that one picture serves buttons of any size.
class ResizableButton : public engine::ControlButton
{
public:
    static ResizableButton* create() { return engine::make<ResizableButton>(); }

    // In points of the picture; they show with the next `ApplyInsets` or layout.
    void SetInsetLeft(float inset) { SetInset(m_left, inset); }
    void SetInsetTop(float inset) { SetInset(m_top, inset); }
    void SetInsetRight(float inset) { SetInset(m_right, inset); }
    void SetInsetBottom(float inset) { SetInset(m_bottom, inset); }
    void ApplyInsets();

    void needsLayout() override;
    void setBackgroundSpriteForState(engine::NineSlice* background, uint32_t state) override;

private:
    void SetInset(float& inset, float value);
    void Cut(engine::NineSlice& background) const;

    float m_left = 1;
    float m_top = 1;
    float m_right = 1;
    float m_bottom = 1;
    bool m_insetsPending = false;
};

/// Reads the insets from a layout's custom properties.
class ResizableButtonLoader : public engine::LoaderOf<ResizableButton>
{
public:
    void onNumber(engine::Node* node, engine::Node* parent, const std::string& name, float value,
                  engine::Reader& reader) override;
};
