#pragma once

#include "common/ccb/CCBElement.h"

/// One figure of a unit or a building: an icon, a bar, the value and what an upgrade adds.
class ProgressbarItem final : public CCBNode
{
public:
    enum Type : int32_t
    {
        Damage,
        HitPoints,
        // 2 to 10 differ in their icons only.
        Healing = 11,
        Fill = 12 // tells the maximum in place of the increase
    };

    void SetInfo(Type type, int64_t value, int64_t increase, int64_t maximum);

    // For any sprite that serves as a bar.

    /// Scales a bar to its share. Its child with the tag 11 keeps its width.
    static void SetProgressBar(engine::Node* bar, int64_t value, int64_t maximum, bool useResolutionScale);
    /// Keeps the start of a shortened bar, whose picture has that inset, in place; the marker may be null.
    static void FitBar(int inset, engine::Node* bar, engine::Node* endMarker);
    /// Puts the target back where the source begins.
    static void ResetBar(const engine::Node* source, engine::Node* target);
    static void AnimateProgressBar(engine::Node* bar, int64_t from, int64_t to, float duration, int64_t maximum,
                                   bool useResolutionScale);

private:
    void ShowBar(engine::Sprite* bar, const std::string& frame, int64_t value, int64_t maximum, Node* endMarker);

    CCB_MEMBER(engine::Sprite, m_iconSprite);
    CCB_MEMBER(engine::Sprite, m_fullSprite);
    CCB_MEMBER(engine::Sprite, m_elementSprite);
    CCB_MEMBER(engine::Sprite, m_backSprite);
    CCB_MEMBER(engine::Sprite, m_back2Sprite); // the value after the increase
    CCB_MEMBER(engine::Label, m_value1Label);
    CCB_MEMBER(engine::Label, m_value2Label);
};
