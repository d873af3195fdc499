#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"

// Hint bubbles that take the size of their text, which may have markup. Who makes one places and removes it.

/// A hint bubble of fixed width that hangs down from its position.
class Tooltip final : public CCBNode
{
public:
    /// Null when there is no layout for it.
    static Tooltip* Create();
    void SetText(const std::string& text);

protected:
    void OnLoaded() override;

private:
    CCB_MEMBER(engine::Node, m_nodeForOffset);
    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::NineSlice, m_background);

    engine::RefPtr<label::BLLabel> m_richLabel; // in place of the label
};

/// A hint bubble that is as large as its text needs.
class LabelTooltip : public CCBNode
{
public:
    static LabelTooltip* create();
    virtual void SetString(const std::string& text);

protected:
    /// Builds the tooltip from a clip of its model; reports a failure.
    void LoadClip(const std::string& clip);
    /// False, and nothing can be shown, when the model wasn't there.
    bool IsLoaded() const { return m_labelTooltip.IsInit() && m_spriteHintBg.IsInit(); }
    void SetBubbleSize(const engine::Size& size);

    CCB_MEMBER(label::BLLabel, m_labelTooltip);
    CCB_MEMBER(engine::NineSlice, m_spriteHintBg);
};

/// A hint bubble with a title above its text. Set both, then call UpdateLayout.
class LabelTooltipWithTitle final : public LabelTooltip
{
public:
    static LabelTooltipWithTitle* create();
    void SetTitle(const std::string& text);
    void SetString(const std::string& text) override;
    void UpdateLayout();

protected:
    void OnLoaded() override;

private:
    CCB_MEMBER(engine::Label, m_labelTitle);
};
