/*
 * Fills the three pages of quest rules and switches between them, and lets an adviser lead from a
 * promo to the quest itself. The pages' elements are found by name with the page number at the
 * end, so layout, text keys and c_pages have to agree.
 */
#include "dialogs/vorlaith/alliance/DailyMissionsRules.h"

#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "utils/Localization.h"

CCB_CLASS(DailyMissionsRules);
CCB_CLASS(DailyMissionsPromo);

namespace
{
constexpr int c_pages = 3;
}

DailyMissionsRules* DailyMissionsRules::ShowDialog()
{
    return Dialogs().PushDialog(Dialogs().CreateAtHome<DailyMissionsRules>("daily_missions_rules.ccbi"));
}

void DailyMissionsRules::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_TITLE_RULES_QUEST"));
    UpdateLabel(m_labelTreasury, tr("T_BUTTON_TREASURY"));
    m_labelCaption->setString(tr("T_QUEST_RULES_TITLE"));
    for (int page = 1; page <= c_pages; ++page)
    {
        const std::string number = std::to_string(page);
        // For page 2, "m_labelCaption2" gets the text of "T_RULE2_TITLE". An element that is
        // missing or isn't a label is skipped.
        const auto set = [&](const std::string& member, const std::string& key) {
            if (auto* label = dynamic_cast<engine::Label*>(GetElement(member + number)))
                label->setString(tr(key));
        };
        set("m_labelCaption", "T_RULE" + number + "_TITLE");
        set("m_labelText", "T_RULE" + number + "_TEXT");
    }
    // Read before Activate recolours anything. The layout has to show the first number as active
    // and the second as passive.
    m_activeColor = m_label1->color();
    m_passiveColor = m_label2->color();
}

void DailyMissionsRules::Activate(int page)
{
    // Pages count from 1 and this array from 0, hence `i - 1` below. A fourth page needs an entry
    // here as well as a higher c_pages.
    engine::Label* numbers[] = {m_label1.GetNode(), m_label2.GetNode(), m_label3.GetNode()};
    for (int i = 1; i <= c_pages; ++i)
    {
        SetElementVisible("m_nodeInfo" + std::to_string(i), i == page);
        SetElementVisible("m_spriteGlow" + std::to_string(i), i == page);
        if (engine::Label* number = numbers[i - 1])
            number->setColor(i == page ? m_activeColor : m_passiveColor);
    }
}

void DailyMissionsRules::OnFirst()
{
    Activate(1);
}

void DailyMissionsRules::OnSecond()
{
    Activate(2);
}

void DailyMissionsRules::OnThird()
{
    Activate(3);
}

void DailyMissionsRules::OnTreasury()
{
    RelicsMainDialog::ShowDialog("", true);
}

void DailyMissionsPromo::OnLoaded()
{
    m_adviser->SetLockScreen(true);
    m_adviser->SetAdviser(tutor::AdviserDialog::Image::WizardSmile);
    m_adviser->SetText(tr("T_NEWS_DAILY_QUEST_BUBBLE"));
    m_adviser->SetButtonLabel(tr("T_NEWS_DAILY_QUEST_BTN"));
    // The adviser's button is the way on from here: it closes the promo and opens the clan window
    // at its quests.
    m_buttonClicked = m_adviser->GetAdviserButtonClickedSignal().Connect([this] { OnButton(); });
}

void DailyMissionsPromo::OnButton()
{
    Close();
    ClanDialog::ShowDialog(ClanDialog::Quests);
}
