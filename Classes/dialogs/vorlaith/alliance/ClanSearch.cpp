/*
 * Runs a page with two lists that take turns: the suggested clans, asked for when the page loads,
 * and those found for a typed name. The answers come through signals, whose handlers fill the
 * list's container and then reload its table. Confirming an empty box leads back to the
 * suggestions, and a title other than the last one starts a search.
 */
#include "dialogs/vorlaith/alliance/ClanSearch.h"

#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "game_logic/alliance/AllianceManager.h"
#include "utils/Localization.h"

CCB_CLASS(ClanSearch);

void ClanSearch::OnLoaded()
{
    AllianceManager& alliances = Alliance();
    UpdateLabel(m_labelFind, tr("T_SEARCH_ALLIANCE"));
    m_labelLoading->setString(tr("T_LOADING"));

    m_suggested.GetContainer()->SetHeader(tr("T_ALLIANCE_RECOMMENDED"));
    m_suggested.GetContainer()->SetNothing(tr("T_ALLIANCE_NONE_RECOMMENDED"));
    m_suggestedTable = m_suggested.AddTable(m_nodeLeft.GetNode());
    // Connected before the request goes out, so that even an immediate answer finds its handler.
    m_gotSuggested = alliances.GetSuggestedAlliancesSignal().Connect([this](const AllianceManager::Alliances& clans) {
        m_suggested.GetContainer()->SetList(clans);
        ReloadInPlace(*m_suggestedTable);
    });
    alliances.RequestSuggestedAlliances();

    m_labelSearch->setString("");
    m_editBox = CreateEditBox(m_nodeSearch.GetNode(), m_labelSearch.GetNode(), alliances.GetAllianceMaxTitleLength());
    m_editBox->setDelegate(this);
    m_nodeClear->setVisible(false);
}

void ClanSearch::OnAdded()
{
    ClanDialog::ReportTab("clan_search");
    m_labelLoading->setVisible(false);
    // Keeps the list that was last in view when the page is added again.
    ShowResults(m_showsResults);
}

void ClanSearch::ShowResults(bool show)
{
    m_showsResults = show;
    m_nodeCenter->setVisible(show);
    m_nodeLeft->setVisible(!show);
}

void ClanSearch::editBoxTextChanged(engine::EditBox*, const std::string& text)
{
    m_nodeClear->setVisible(!text.empty());
}

void ClanSearch::OnClear()
{
    m_editBox->setText("");
    m_nodeClear->setVisible(false);
    // With the box empty, this forgets the last title and shows the suggestions.
    OnFind();
}

void ClanSearch::OnFind()
{
    const std::string title = m_editBox->text();
    if (title.empty())
    {
        // Without this, the same name typed again would count as searched already and show
        // nothing.
        m_title.clear();
        m_labelLoading->setVisible(false);
        ShowResults(false);
    }
    else if (title != m_title)
        Search(title);
}

void ClanSearch::Search(const std::string& title)
{
    m_title = title;
    ClanItemContainer& found = *m_found.GetContainer();
    found.SetList(nullptr);
    // The table and the connection are made at the first search only; later ones reuse both, so
    // each answer is handled once.
    if (m_foundTable)
        m_foundTable->reload();
    else
    {
        found.SetHeader(tr("T_SEARCH_RESULT"));
        found.SetNothing(tr("T_NO_BROTHERHOOD_FOUND"));
        m_foundTable = m_found.AddTable(m_nodeCenter.GetNode());
        m_gotFound = Alliance().GetSearchAllianceSignal().Connect([this](const AllianceManager::Alliances& clans) {
            m_found.GetContainer()->SetList(clans);
            ReloadInPlace(*m_foundTable);
            m_labelLoading->setVisible(false);
        });
    }
    Alliance().SearchAlliance(title);
    m_labelLoading->setVisible(true);
    ShowResults(true);
}
