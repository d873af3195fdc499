#pragma once

#include "common/ccb/IEditBoxHolder.h"
#include "dialogs/vorlaith/alliance/ClanItem.h"

/// The page on which the player finds a clan: those that suit him, or those of a name that he types.
class ClanSearch final : public CCBLayer, private IEditBoxHolder
{
private:
    using Source = TableViewDataSourceBasic<ClanItem, ClanItemContainer>;

    CCB_BUTTON(OnFind);
    CCB_BUTTON(OnClear);

    void OnLoaded() override;
    void OnAdded() override;
    void Search(const std::string& title);
    void ShowResults(bool show);
    void editBoxTextChanged(engine::EditBox*, const std::string& text) override;
    void editBoxReturn(engine::EditBox*) override { OnFind(); }

    CCB_MEMBER(engine::Node, m_nodeSearch);
    CCB_MEMBER(engine::Label, m_labelSearch); // lends the box its look
    CCB_MEMBER(engine::Node, m_nodeClear);
    CCB_MEMBER(engine::Label, m_labelFind);
    CCB_MEMBER(engine::Node, m_nodeLeft);   // the clans that suit him
    CCB_MEMBER(engine::Node, m_nodeCenter); // those found
    CCB_MEMBER(engine::Label, m_labelLoading);

    engine::EditBox* m_editBox = nullptr; // a child, like the tables
    engine::TableView* m_suggestedTable = nullptr;
    engine::TableView* m_foundTable = nullptr; // from the first search on
    Source m_suggested{std::make_shared<ClanItemContainer>()};
    Source m_found{std::make_shared<ClanItemContainer>()};
    std::string m_title; // searched last
    bool m_showsResults = false;
    ScopedConnection m_gotSuggested;
    ScopedConnection m_gotFound;
};
