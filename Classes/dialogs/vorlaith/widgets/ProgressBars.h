#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

#include <cstdint>

namespace engine
{
class ClippingRectNode;
class Label;
class NineSlice;
class Node;
class Sprite;
} // namespace engine

// What drives the bars of layouts. None is a node; each keeps the nodes that it is given.

/// Shows a share of a bar's filling, whose full size is `full`. The ends stay whole; an empty bar has none.
void ShowShare(engine::Node& filling, const engine::Size& full, float share);

/// Shows a share by clipping a filling that is as wide as the bar.
class ProgressBarController
{
public:
    ProgressBarController();
    ~ProgressBarController();

    /// The container is as wide as a full bar; the end sprite rides on the edge, and may be null. False when one of
    /// the other two is.
    bool Init(engine::Node* container, engine::ClippingRectNode* clip, engine::Sprite* endSprite);
    /// With a maximum of 0 the bar is full.
    void SetInfo(float maxValue, float value);
    void UpdateValue(float value);

private:
    float m_maxValue = 0;
    engine::RefPtr<engine::Node> m_container;
    engine::RefPtr<engine::ClippingRectNode> m_clip;
    engine::RefPtr<engine::Sprite> m_endSprite;
};

/// A whole number against a maximum, with a label that tells it and an element that rides on the bar's end.
class ProgressBarBase
{
public:
    virtual ~ProgressBarBase();
    ProgressBarBase(const ProgressBarBase&) = delete;

    // These show with the next value.
    void SetLabel(engine::Label* label);
    void SetElement(engine::Node* element);
    void SetMaxVal(int64_t maxValue) { m_maxValue = maxValue; }
    void SkipNextAnimation() { m_skipNextAnimation = true; }

    /// Shows a value at once, and ends an animation.
    void SetValue(int64_t value);
    /// Counts from what is shown to the target. False when no new count began: it is skipped, under way or pointless.
    bool AnimateValue(int64_t target, float seconds);
    /// What is shown now.
    int64_t GetValue() const { return m_value; }
    /// The share of the bar that a value fills, from 0 to 1.
    float GetPart(int64_t value) const;

    void RefreshProgress() { Show(m_value); }
    /// Writes the label's words anew, after a change of language.
    void RefreshLocale() { UpdateLocale(m_value); }

protected:
    explicit ProgressBarBase(engine::Node& node);

    /// Makes the node as long as the value asks.
    virtual void Resize(int64_t value) = 0;
    /// True when it has written words in place of the number. Here: for a number that is too large to show.
    virtual bool UpdateLocale(int64_t value);
    virtual float GetElementPosX() const;
    engine::Node& GetBaseNode() const { return *m_node; }

    engine::RefPtr<engine::Label> m_label;
    int64_t m_maxValue = 0;

private:
    void Show(int64_t value);

    engine::RefPtr<engine::Node> m_node;
    engine::RefPtr<engine::Node> m_element;
    int64_t m_value = 0;
    int64_t m_target = 0; // of the running animation
    bool m_skipNextAnimation = false;
};

/// Stretches a node; its present scale is the full bar.
class ProgressBarScaleContent : public ProgressBarBase
{
public:
    explicit ProgressBarScaleContent(engine::Node& node);

protected:
    void Resize(int64_t value) override;

private:
    float m_baseScale;
};

/// Widens a nine-slice, never below its ends; its present width is the full bar. Tinted while the value is too large to
/// be written out.
class ProgressBarScale9 : public ProgressBarBase
{
public:
    explicit ProgressBarScale9(engine::NineSlice& sprite);

protected:
    void Resize(int64_t value) override;

private:
    float m_fullWidth;
};
