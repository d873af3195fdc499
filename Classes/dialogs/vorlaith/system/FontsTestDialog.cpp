/*
 * Shows one text in several sample labels and lets buttons change its size, its outline and
 * whether it is scaled to the resolution. FindHandler maps a selector name to a function that
 * changes the fields and then calls UpdateLabels, so the view always follows the fields.
 * UpdateLabels finds the samples by name and passes each to ShowSample.
 */
#include "dialogs/vorlaith/system/FontsTestDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "utils/Localization.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr float c_reduction = 0.8333333f;
constexpr Color4B c_outlineColor{95, 54, 28, 255};
constexpr int c_samples = 8;
constexpr int c_firstSystemSample = 7;

void ShowSample(Label& label, int size, bool outline, bool isSystemFont)
{
    TtfConfig font = label.ttfConfig();
    // The size buttons have no lower limit, so m_fontSize can reach 0 or less.
    font.size = std::max(size, 1);
    if (isSystemFont)
        font.file = Label::defaultFont();
    label.setTtfConfig(font);
    label.setString(tr("M_FB_SYNC_STARMONEY"));
    // There is no outline to take off here: plain and outlined samples are separate labels.
    if (!outline)
        return;
    if (!isSystemFont)
        return UpdateLabel(&label, label.string(), LabelConfig(c_outlineColor));
    // The system font gets its outline and shadow set by hand. At a resolution scale of 2 the
    // width is 2.2 and the shadow lies about 0.44 right and 2.64 down; the outline never gets
    // thinner than 1.
    const float width = Reader::resolutionScale * 1.1f;
    label.enableShadow(c_outlineColor, {width * 0.2f, width * -1.2f}, 2);
    label.enableOutline(c_outlineColor, std::max(width, 1.f));
}
} // namespace

CCB_CLASS(FontsTestDialog);

std::function<void()> FontsTestDialog::FindHandler(const std::string& selector)
{
    const std::pair<std::string_view, std::function<void()>> changes[] = {
        {"OnButtonDown", [this] { --m_fontSize; }},
        {"OnButtonUp", [this] { ++m_fontSize; }},
        {"OnButtonScaleDown", [this] { m_scale -= 0.1f; }},
        {"OnButtonScaleUp", [this] { m_scale += 0.1f; }},
        {"OnOutline", [this] { m_outline = !m_outline; }},
        {"OnX1", [this] { Multiply(Multiplier::None); }},
        {"OnX2", [this] { Multiply(Multiplier::Doubled); }},
        {"OnX083", [this] { Multiply(Multiplier::Reduced); }},
        {"OnTrueScale", [this] { m_trueScale = !m_trueScale; }},
    };
    for (const auto& change : changes)
        if (change.first == selector)
            return [this, apply = change.second] {
                apply();
                UpdateLabels();
            };
    return CCBDialog::FindHandler(selector);
}

/// Changes the size by a factor. None takes the last change back.
void FontsTestDialog::Multiply(Multiplier multiplier)
{
    const auto factor = [](Multiplier of) {
        return of == Multiplier::Doubled ? 2 : of == Multiplier::Reduced ? c_reduction : 1;
    };
    const auto size = float(m_fontSize);
    // From 20, Doubled gives 40 and None then divides by 2, back to 20. A second None divides by 1
    // and changes nothing.
    m_fontSize = int(multiplier == Multiplier::None ? size / factor(m_sizeMultiplier) : size * factor(multiplier));
    m_sizeMultiplier = multiplier;
}

void FontsTestDialog::UpdateLabels()
{
    m_nodeOutline->setVisible(m_outline);
    m_nodeClear->setVisible(!m_outline);
    const int size = int(float(m_fontSize) * (m_trueScale ? Reader::resolutionScale : 1));
    for (int number = 1; number <= c_samples; ++number)
    {
        const bool isSystemFont = number >= c_firstSystemSample;
        // Sample 1 is "m_label1" plain and "m_label1o" outlined; sample 7 is "m_label7s" and
        // "m_label7so". A name without a label is passed over.
        const std::string name =
            "m_label" + std::to_string(number) + (isSystemFont ? "s" : "") + (m_outline ? "o" : "");
        if (auto* label = dynamic_cast<Label*>(GetElement(name)))
            ShowSample(*label, size, m_outline, isSystemFont);
    }
    m_labelSize->setString(std::to_string(m_fontSize));
    m_labelScale->setString(utils::string::toString(m_scale));
    // The negative x scale mirrors the lever while true scale is off.
    if (Node* lever = m_buttonTrueScale->parent())
        lever->setScale(m_trueScale ? 1 : -0.7f, m_trueScale ? 1 : 0.7f);
}
