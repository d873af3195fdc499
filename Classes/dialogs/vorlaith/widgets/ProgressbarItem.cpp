/*
 * Shows one figure with its icon, labels and two bars, a pale one for the value after the increase
 * and a full one for the present value. The type picks icon and colours from a table. ShowBar
 * resets, scales and fits a bar in that order, because FitBar adds to the position and reads the
 * scale just set.
 */
#include "dialogs/vorlaith/widgets/ProgressbarItem.h"

#include "common/ccb/CCBClass.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "utils/NumberFormat.h"

#include <algorithm>

CCB_CLASS(ProgressbarItem);

namespace
{
constexpr int c_barInset = 7;
constexpr int c_unscaledChildTag = 11;
constexpr uint8_t c_paleOpacity = 100;

struct Look
{
    std::string icon;
    std::string bars = "green";
    engine::Color3B secondNumber{208, 236, 97};
};

Look LookOf(int type)
{
    // The type's number is the index, so the order matters: Healing, 11, finds "14" and Fill, 12,
    // finds "11". Entries with an icon alone keep the green defaults of Look.
    static const Look looks[] = {{"01", "orange", {253, 150, 74}},
                                 {"02", "red", {252, 104, 76}},
                                 {"03"},
                                 {"04"},
                                 {"12"},
                                 {"05"},
                                 {"06"},
                                 {"07"},
                                 {"13"},
                                 {"08"},
                                 {"09"},
                                 {"14"},
                                 {"11", "green", {199, 138, 93}}};
    // Types below 0 or above 12 get the icon "10" rather than a read outside the table.
    return type >= 0 && type < int(std::size(looks)) ? looks[type] : Look{"10"};
}
} // namespace

void ProgressbarItem::SetInfo(Type type, int64_t value, int64_t increase, int64_t maximum)
{
    const Look look = LookOf(type);
    const auto frame = [&look](const std::string& part) { return "progressbar_" + part + "_" + look.bars + "_2.png"; };
    m_iconSprite->setFrame("icon_progressbar_" + look.icon + ".png");
    m_backSprite->setFrame(frame("back"));
    m_elementSprite->setFrame(frame("element"));
    // Gets no marker, as the one there is belongs at the end of the present value.
    ShowBar(m_back2Sprite.GetNode(), frame("full"), value + increase, maximum, nullptr);
    m_back2Sprite->setOpacity(c_paleOpacity);
    ShowBar(m_fullSprite.GetNode(), frame("full"), value, maximum, m_elementSprite.GetNode());

    UpdateLabel(m_value1Label, FormatGrouped(value));
    // Fill goes on even without an increase, because its second label tells the maximum.
    if (increase == 0 && type != Fill)
        return;
    UpdateLabel(m_value2Label, type == Fill ? "/" + FormatGrouped(maximum) : "+" + FormatGrouped(increase));
    m_value2Label->setColor(look.secondNumber);
    // Needs the second label's text to be set already, since its width decides the place: with
    // that label at 300 and 60 wide, the value goes to 240.
    m_value1Label->setPositionX(m_value2Label->positionX() - m_value2Label->contentSize().width);
}

void ProgressbarItem::ShowBar(engine::Sprite* bar, const std::string& frame, int64_t value, int64_t maximum,
                              Node* endMarker)
{
    bar->setFrame(frame);
    // FitBar shifts the bar from where it stands, so without this each new SetInfo would push it
    // further.
    ResetBar(m_backSprite.GetNode(), bar);
    SetProgressBar(bar, value, maximum, true);
    FitBar(c_barInset, bar, endMarker);
}

void ProgressbarItem::SetProgressBar(Node* bar, int64_t value, int64_t maximum, bool useResolutionScale)
{
    if (!QX_ASSERT(bar, "Progressbar sprite is missing!"))
        return;
    const float scale = useResolutionScale ? utils::GetResolutionScale() : 1;
    // A value or maximum below 1 gives an empty bar and keeps 0 out of the division.
    const float share = value < 1 || maximum < 1 ? 0 : std::min(1.0f, float(value) / float(maximum));
    bar->setScale(scale * share, scale);
    // Undoes the bar's shrinking for the child: at a share of 0.25 it is scaled by 4. A share of 0
    // is left out, as it has no inverse.
    if (Node* child = bar->childByTag(c_unscaledChildTag); child && share > 0)
        child->setScaleX(share < 1 ? 1 / share : scale);
}

void ProgressbarItem::FitBar(int inset, Node* bar, Node* endMarker)
{
    // Scaling shrinks the picture's inset too, and the shift makes up for it. With an inset of 7,
    // a resolution scale of 1 and a bar scale of 0.25, the inset falls to 1.75 and the bar moves
    // by 5.25.
    bar->setPositionX(bar->positionX() + std::max(0.0f, utils::GetResolutionScale() - bar->scaleX()) * float(inset));
    // The inset at the far end is taken off before scaling: a picture 200 wide at 0.25 puts the
    // marker 48.25 past the bar's position.
    if (endMarker)
        endMarker->setPosition(bar->positionX() + (bar->contentSize().width - float(inset)) * bar->scaleX(),
                               bar->positionY());
}

void ProgressbarItem::ResetBar(const Node* source, Node* target)
{
    if (source && target)
        target->setPositionX(source->positionX());
}

void ProgressbarItem::AnimateProgressBar(Node* bar, int64_t from, int64_t to, float duration, int64_t maximum,
                                         bool useResolutionScale)
{
    // Copies its values, because it is called long after this method has returned. The bar itself
    // runs the action that calls it.
    const auto show = [=](int64_t value) { SetProgressBar(bar, value, maximum, useResolutionScale); };
    // Ends every action on the bar, not only an earlier count, so other movements have to be
    // started after this call.
    bar->stopAllActions();
    bar->runAction(engine::easeOut(ProgressAnimation::create(show, from, to, duration), duration));
}
