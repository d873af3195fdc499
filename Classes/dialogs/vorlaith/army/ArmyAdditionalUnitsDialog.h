#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"
#include "engine/ui/TableView.h"
#include "game_logic/controller/ScheduleContainer.h"

/// A strip of units and spells that scrolls sideways, with an arrow where there is more. A tap shows them large.
class ExtraUnitsStrip final : private engine::TableSource, private engine::TableDelegate
{
public:
    struct Data
    {
        bool isSpell;
        int id;
        int level;
        int amount;
    };

    ExtraUnitsStrip(int rows, bool areGifts) : m_maxRows(rows), m_areGifts(areGifts) {}

    /// Without entries the table is hidden. The nodes must not outlive this.
    void Show(std::vector<Data> entries, engine::TableView* table, engine::Node* leftArrow, engine::Node* rightArrow);
    bool IsEmpty() const { return m_entries.empty(); }

private:
    int numberOfCellsInTableView(engine::TableView*) override { return (int(m_entries.size()) + m_rows - 1) / m_rows; }
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void scrollViewDidScroll(engine::ScrollView* view) override;
    engine::TableCell* CreateCell() const;

    const int m_maxRows;
    int m_rows = 1; // one while that holds all entries
    const bool m_areGifts;
    std::vector<Data> m_entries;
    CarouselHelperBasic m_carousel;
    engine::Node* m_leftArrow = nullptr;
    engine::Node* m_rightArrow = nullptr;
};

/// What the player has beside his two armies: his allies' units, and gifts.
class ArmyAdditionalUnitsDialog final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, and when it is the current window already.
    static ArmyAdditionalUnitsDialog* Show();

private:
    void OnLoaded() override;
    void OfferRequest();
    void UpdateRequestButton();

    CCB_BUTTON(OnRequestArmy);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelClanArmy);
    CCB_MEMBER(label::BLLabel, m_labelUpperCTA);
    CCB_MEMBER(label::BLLabel, m_labelRequestArmy);
    CCB_MEMBER(label::BLLabel, m_labelGifts);
    CCB_MEMBER(label::BLLabel, m_labelLowerCTA);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::ControlButton, m_button_OnRequestArmy);
    CCB_MEMBER(engine::Sprite, m_spriteClanArrowLeft);
    CCB_MEMBER(engine::Sprite, m_spriteClanArrowRight);
    CCB_MEMBER(engine::Sprite, m_spriteGiftArrowLeft);
    CCB_MEMBER(engine::Sprite, m_spriteGiftArrowRight);
    CCB_MEMBER(engine::Sprite, m_spriteBgBlack);
    CCB_MEMBER(engine::Node, m_nodeUpperStub);
    CCB_MEMBER(engine::TableView, m_tableViewClanArmy);
    CCB_MEMBER(engine::TableView, m_tableViewGifts);

    ExtraUnitsStrip m_clanUnits{1, false};
    ExtraUnitsStrip m_gifts{2, true};
    ScheduleContainer m_cooldownEndCall;
    ScopedConnection m_requestsConnection;
};
