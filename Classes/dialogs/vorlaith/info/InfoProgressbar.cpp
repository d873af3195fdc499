/*
 * Draws one figure as an icon, a title, a value and a bar, with the gain of a next step or of a
 * charge in a second colour. SetInfo leads: UpdateType picks icon and title by the figure's type,
 * UpdateValues writes the texts and lines them up, the bar gets its fill, and UpdateGain lays the
 * gain over it. The bar's controller is bound in OnLoaded, which has to come before the first
 * SetInfo. StackStatBars builds such a bar for each figure of a list and places them one below the
 * other.
 */
#include "dialogs/vorlaith/info/InfoProgressbar.h"

#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(InfoProgressbar);

namespace
{
/// A "#" stands for the resource.
struct Caption
{
    const char* icon;
    const char* title;
};

// By type.
constexpr Caption c_captions[] = {
    {"icon_progressbar_attack.png", "T_ATTACK_POWER_PROGRESS"},
    {"icon_progressbar_health.png", "T_HEALTH_PROGRESS"},
    {"icon_progressbar_capacity_#.png", "T_CAPACITY_PROGRESS_#"},
    {"icon_progressbar_army.png", "T_ARMY_SIZE_PROGRESS"},
    {"icon_progressbar_capacity_spells.png", "T_SPELLS_SIZE_PROGRESS"},
    {"icon_progressbar_income_#.png", "T_INCOME_PROGRESS_#"},
    {"new/icon_resource_#_medium.png", "T_HIRE_COST_PROGRESS"},
    {"new/icon_resource_#_medium.png", "T_REWARD_CART_PROGRESS_#"},
    {"icon_progressbar_heal.png", "T_EFFECT_HEAL"},
    {"icon_progressbar_attack.png", "T_TOTAL_DAMAGE_PROGRESS"},
    {"icon_progressbar_range.png", "T_RANGE_PROGRESS"},
    {"icon_progressbar_arsenal_capacity.png", "T_ARSENAL_CAPACITY_PROGRESS"},
    {"icon_progressbar_range.png", "T_RANGE_CHARGE_BONUS"},
    {"icon_progressbar_attack.png", "T_ATTACK_CHARGE_BONUS"},
};

// The texts stand on paper.
constexpr Color4B c_textColor{90, 56, 26, 255};
// For the title and value of an idle trap; its icon and bar are greyed by shader instead.
constexpr Color4B c_idleColor{110, 110, 110, 255};
constexpr Color4B c_gainColor{79, 122, 34, 255};
constexpr Color4B c_chargeColor{205, 100, 10, 255};

std::string InMillions(int64_t value)
{
    // Whole thousands are taken first, so anything below 1000 is lost; Format calls this just for
    // multiples of 1000. 2,500,000 becomes 2500, then 2.5.
    return FormatDecimal(double(value / 1000) / 1000, 3) + "M";
}
} // namespace

void InfoProgressbar::OnLoaded()
{
    m_bar.Init(m_nodeProgressSize.GetNode(), m_clippingNodeProgress.GetNode(), m_spriteProgressEdge.GetNode());
}

void InfoProgressbar::SetInfo(const Stat& stat, Look look)
{
    // The closing line sets either the grey or the normal shader, so a bar that was grey before
    // gets its colours back.
    const bool grey = look == Look::IdleTrap;
    UpdateType(stat, grey);
    // Follows UpdateType, because the value's position depends on the width of the title set
    // there.
    UpdateValues(stat, look);
    m_bar.SetInfo(float(stat.maximum), float(stat.current));
    UpdateGain(stat, look != Look::Plain);
    (grey ? renderGrey : renderNormal)(m_nodeProgressSize.GetNode(), true);
}

std::pair<std::string, std::string> InfoProgressbar::Format(const Stat& stat)
{
    // A next value at or below the current one, such as the default 0, counts as no gain.
    const int64_t gain = std::max<int64_t>(stat.next - stat.current, 0);
    const bool isAmount = stat.type == Type::Capacity || stat.type == Type::Production;
    // Value and gain are shortened together or not at all, and only where no digit is lost.
    // 2,000,000 with a gain of 500,000 is written in millions, the gain as 0.5; with a gain of
    // 500,500 both are written in full.
    const bool shortened = isAmount && stat.current >= 1'000'000 && stat.current % 1000 == 0 && gain % 1000 == 0;
    const auto write = [&](int64_t value) {
        return (shortened ? InMillions(value) : FormatGrouped(value)) + (stat.type == Type::AttackBonus ? "%" : "");
    };
    return {write(stat.current), gain ? "+" + write(gain) : ""};
}

void InfoProgressbar::UpdateType(const Stat& stat, bool grey)
{
    // SetInfo may be called again on the same bar, so the former icon goes first.
    m_nodeForIcon->removeAllChildren();
    // The captions are found by the type's number, so a new type needs its entry at the same place
    // in the table. The cast makes a negative number huge, so it fails this test as well.
    const bool isKnown = size_t(stat.type) < std::size(c_captions);
    m_labelTitle->setVisible(isKnown);
    if (!QX_ASSERT(isKnown, "InfoProgressbar::UpdateType(): Unknown progress type"))
        return;

    const Caption& caption = c_captions[size_t(stat.type)];
    // With resource 3, "icon_progressbar_income_#.png" becomes "icon_progressbar_income_3.png". A
    // name without the sign is left as it is.
    const auto named = [&](const char* name) {
        return utils::string::replace(name, "#", std::to_string(stat.resourceId));
    };
    if (utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), named(caption.icon)) && grey)
        renderGrey(m_nodeForIcon.GetNode(), true);
    // The space at the end keeps title and value apart, as UpdateValues puts them edge to edge.
    m_labelTitle->setString(tr(named(caption.title)) + " ");
}

void InfoProgressbar::UpdateValues(const Stat& stat, Look look)
{
    const auto [value, gain] = Format(stat);
    m_labelValue->setString(value + " ");
    m_labelValueNext->setString(gain);
    m_labelValueNext->setVisible(!gain.empty());

    m_labelTitle->setTextColor(look == Look::IdleTrap ? c_idleColor : c_textColor);
    m_labelValue->setTextColor(look == Look::IdleTrap ? c_idleColor : c_textColor);
    m_labelValueNext->setTextColor(look == Look::Plain ? c_gainColor : c_chargeColor);

    // The right end of a label, where the next one starts; a hidden label takes no width. With the
    // title at 10 and 80 wide, the value starts at 90.
    const auto end = [](const CCBMember<Label>& label) {
        return label->positionX() + (label->isVisible() ? label->boundingBox().width : 0);
    };
    // The value is moved first, because the gain's place is measured from the value's new
    // position.
    m_labelValue->setPositionX(end(m_labelTitle));
    m_labelValueNext->setPositionX(end(m_labelValue));
}

void InfoProgressbar::UpdateGain(const Stat& stat, bool orange)
{
    const bool gains = stat.next > stat.current;
    // The part of the bar that a value fills, from 0 to 1. A maximum of 0 counts as full, which
    // also avoids dividing by zero.
    const auto share = [&](int64_t value) {
        return stat.maximum == 0 ? 1 : std::clamp(float(value) / float(stat.maximum), 0.f, 1.f);
    };
    const float width = m_nodeProgressSize->contentSize().width;
    const float end = share(stat.next) * width;

    m_spriteOrangeNext->setVisible(gains && orange);
    // The preferred size is multiplied by the sprite's scale when drawn, so it is divided by that
    // scale here to end up exactly as wide as wanted.
    m_spriteOrangeNext->setPreferredSize(
        {end / m_spriteOrangeNext->scaleX(), m_spriteOrangeNext->preferredSize().height});
    // At the full width there is no edge to show.
    m_spriteOrangeEdge->setVisible(gains && orange && end < width);
    m_spriteOrangeEdge->setPositionX(end);

    // A current value of 0 starts at 0 explicitly, because share would answer 1 for it if the
    // maximum were 0 too.
    const float start = stat.current > 0 ? share(stat.current) * width : 0;
    m_spriteProgressNext->setVisible(gains && !orange);
    m_spriteProgressNext->setPositionX(end);
    // Stretches the piece to the width between both values. With a maximum of 200, a current of
    // 100, a next of 150 and a bar 300 wide, it runs from 150 to 225 and is 75 wide. The lower
    // bound of 1 guards against a sprite without width.
    m_spriteProgressNext->setScaleX(std::abs(end - start) / std::max(m_spriteProgressNext->contentSize().width, 1.f));
}

float StackStatBars(Node* holder, const Stats& stats, InfoProgressbar::Look look)
{
    holder->removeAllChildren();
    float height = 0;
    for (const InfoProgressbar::Stat& stat : stats)
    {
        auto* bar = Dialogs().Create<InfoProgressbar>("info_progressbar.ccbi");
        // A bar that cannot be made is left out and takes no height.
        if (!bar)
            continue;
        bar->SetInfo(stat, look);
        holder->addChild(bar);
        const Rect box = bar->boundingBox();
        height += box.height;
        // The height already includes this bar, so its bottom lands at minus the total. Two bars
        // 30 high reach from 0 to -30 and from -30 to -60. Subtracting the box's own corner makes
        // up for wherever the bar's origin lies.
        bar->setPosition(bar->position() - Vec2(box.x, box.y + height));
    }
    return height;
}
