#include "dialogs/vorlaith/perks/PerkWidgets.h"

#include "common/ccb/Layout.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "game_logic/perks/PerksManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include <algorithm>

using namespace engine;
using std::to_string;
using utils::string::replace;

CCB_CLASS(PerksTooltip);
CCB_CLASS(PerksBonus);
CCB_CLASS(PerksTab);

namespace
{
constexpr float c_hidden = -26; // layout units of a ribbon that are between the pages
} // namespace

std::string GetPerkPicture(int perkId, int grade)
{
    return (perkId < 10 ? "bonus_0" : "bonus_") + to_string(perkId) + "-0" + to_string(grade);
}

std::string GetTaskDescription(const Lib::PerkTask& task)
{
    const std::string text = tr("T_PERK_TASK_TEMPLATE_DESC_" + to_string(task.templateId));
    return replace(replace3End(text, long(task.progress)), "%param%", FormatShortK(long(task.progress)));
}

std::string GetTaskBonus(const Lib::PerkTask& task)
{
    return tr("T_PERK_BONUS_TEXT_" + to_string(task.perk), Lib::PerksLib::GetPerkPercent(task.perkValue));
}

void PerksProgress::Init(NineSlice* filling, Label* label)
{
    m_filling = filling;
    m_label = label;
    m_full = filling->contentSize();
}

void PerksProgress::SetProgress(int64_t value, int64_t maximum, bool animated)
{
    value = std::min(value, maximum);
    const float share = maximum > 0 ? float(value) / float(maximum) : 0;
    m_percent = int(share * 100);
    UpdateLabel(m_label.get(), FormatShortK(long(value)) + "/" + FormatShortK(long(maximum)));
    m_filling->stopAllActions();
    ShowShare(*m_filling, m_full, animated ? 0 : share);
    if (animated && share > 0)
        m_filling->runAction(
            FuncAnimation::create([=, this](float part) { ShowShare(*m_filling, m_full, share * part); }, share));
}

void PerksTooltip::AddPerk(Node* node, int perkId, int value)
{
    AddTooptipNode(node, false, [=, this](const Vec2& point) { ShowAt(point, [=, this] { Fill(perkId, value); }); });
}

void PerksTooltip::Fill(int perkId, int value)
{
    const Lib::PerkDescription* perk = PerksTable().GetPerkDescription(perkId);
    m_labelTitle->setString(tr("T_PERK_TITLE_" + to_string(perkId)));
    m_labelText->setString(value > 0
                               ? tr("T_PERK_BONUS_TEXT_" + to_string(perkId), Lib::PerksLib::GetPerkPercent(value))
                               : tr("T_PERKS_TAB_DIRECTION_" + to_string(perk ? perk->tab : 1)));
}

void PerksBonus::SetPerk(int perkId, const Lib::PerkState& state)
{
    const bool isEarned = state.power > 0;
    const Lib::PerkDescription* perk = PerksTable().GetPerkDescription(perkId);
    m_spriteAttack->setVisible(perk && perk->tab == 1);
    m_spriteDefence->setVisible(perk && perk->tab == 2);
    m_labelAmount->setString(Lib::PerksLib::GetPerkPercent(isEarned ? state.value : 0));
    m_nodeForIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), GetPerkPicture(perkId, std::max(state.power, 1)));
    if (!isEarned)
        renderGrey(this, true);
}

void ShowPerks(ScrollView& view, PerksInfo& perks, PerksTooltip& tooltip)
{
    constexpr int c_columns = 3;
    view.removeAllChildren();
    tooltip.ClearListeners();
    tooltip.SetBasePosition({0.5f, 0.75f});

    std::vector<PerksBonus*> cells;
    for (const int id : *perks.GetPerks(true))
    {
        const std::shared_ptr<Lib::PerkState> state = perks.GetPerkState(id);
        auto* cell = state ? Dialogs().Create<PerksBonus>("perks_bonus.ccbi") : nullptr;
        if (!cell)
            continue;
        cell->SetPerk(id, *state);
        tooltip.AddPerk(cell, id, state->value);
        cells.push_back(cell);
    }
    if (cells.empty())
        return;

    const float width = view.viewSize().width / c_columns;
    const float scale = width / cells.front()->contentSize().width;
    const float height = cells.front()->contentSize().height * scale;
    const int rows = (int(cells.size()) + c_columns - 1) / c_columns;
    const float top = std::max(height * float(rows), view.viewSize().height);
    for (int i = 0; PerksBonus * cell : cells)
    {
        cell->setScale(scale);
        view.addChild(cell);
        ::Layout::CenterInRect(cell,
                               {width * float(i % c_columns), top - height * float(i / c_columns + 1), width, height});
        ++i;
    }
    view.setContentSize({view.viewSize().width, top});
    view.setContentOffset(view.minOffset());
}

void PerksTab::SetTab(int tab, std::function<void()> onChosen)
{
    m_tab = tab;
    m_spriteRibbon->setFrame("bookmark_" + to_string(tab) + ".png");
    m_labelText->setString(tr("T_PERKS_TAB_" + to_string(tab)));
    utils::image::StretchImageIntoNode(m_nodeIcon.GetNode(), "perk_tab_" + to_string(tab));
    m_tap.onTap = std::move(onChosen);
    m_tap.onPress = [this](bool isPressed) { MoveOut(isPressed || m_isEnabled); };
    m_tap.Listen(m_nodeRibbon.GetNode());
    m_nodeRibbon->setPositionX(c_hidden * Reader::resolutionScale);
    UpdateCount();
}

void PerksTab::SetEnabled(bool enabled)
{
    m_isEnabled = enabled;
    MoveOut(enabled);
}

void PerksTab::MoveOut(bool out)
{
    const float place = out ? 0 : c_hidden * Reader::resolutionScale;
    motion::Restart(m_nodeRibbon, easeBackOut(MoveTo::create(0.2f, {place, m_nodeRibbon->positionY()})));
}

void PerksTab::UpdateCount()
{
    m_popupRequests->SetNumber(Perks().GetDoneTaskTabCount(m_tab));
}
