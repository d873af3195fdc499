#pragma once

#include "dialogs/vorlaith/widgets/ProgressBars.h"

/// A resource on the home screen: what the player holds against what the stores take.
class ProgressBarWithMax final : public ProgressBarScale9
{
public:
    /// The element may be null.
    ProgressBarWithMax(int resourceId, engine::NineSlice& filling, engine::Label& label, engine::Node* element,
                       engine::Node& icon);
    ~ProgressBarWithMax() override;

    /// Counts to the player's amount while the icon throbs; the first time it is just shown.
    void Update();
    /// Draws the bar anew, after a change of the stores' capacity or of the language.
    void UpdateLimit();

private:
    bool UpdateLocale(int64_t value) override;
    void AnimateIcon();

    int m_resourceId;
    engine::RefPtr<engine::Node> m_icon;
    float m_iconScale; // at rest, like the next
    float m_labelY;
};
