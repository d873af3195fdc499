/*
 * Fills the window that lists the units of the player's clan and his gifts, each in a strip that
 * scrolls sideways. OnLoaded gathers both lists and hands them to the strips, which feed them to
 * their tables as source and delegate. An entry has the same place in the strip's list and in its
 * carousel, so a tapped tile needs only that number to be shown large. When there are no clan
 * units, a stub takes their place, with a button whose text and state follow the clan's help
 * requests.
 */
#include "dialogs/vorlaith/army/ArmyAdditionalUnitsDialog.h"

#include "common/ccb/Layout.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/army/ArmyParts.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "dialogs/vorlaith/widgets/Strips.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/perks/GuiAction.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"

CCB_CLASS(ArmyAdditionalUnitsDialog);

namespace
{
using Entries = std::vector<ExtraUnitsStrip::Data>;

constexpr float c_tileSize = 150;

Entries ClanUnits()
{
    Entries entries;
    for (const auto& unit : ClanHelp().GetUnits())
        entries.push_back({false, int(unit->typeId), int(unit->level), int(unit->amount)});
    return entries;
}

/// Spells that weren't paid for, then units.
Entries Gifts()
{
    // A spell held 5 times with 3 of them paid for counts as 2 gifts. One that was paid for
    // entirely comes out as 0 and is dropped by the erase below.
    Entries entries;
    for (const auto& [id, spell] : Spells().GetSpellData())
        entries.push_back({true, id, spell.level, spell.amount - spell.paidAmount});
    for (const auto& [id, count] : gc()->GetGameInfo().GetUnits())
        entries.push_back({false, id, Units().GetLevel(id), count});
    std::erase_if(entries, [](const ExtraUnitsStrip::Data& entry) { return entry.amount < 1; });
    return entries;
}
} // namespace

void ExtraUnitsStrip::Show(std::vector<Data> entries, engine::TableView* table, engine::Node* leftArrow,
                           engine::Node* rightArrow)
{
    m_entries = std::move(entries);
    // One row is enough while all tiles fit side by side: in a table 600 wide, 4 entries take 600
    // and stay in one row, while 5 would take 750 and get m_maxRows. This must be settled before
    // the table reloads, as the number of cells and the tiles in each depend on it.
    m_rows = c_tileSize * float(m_entries.size()) <= table->viewSize().width ? 1 : m_maxRows;
    m_leftArrow = leftArrow;
    m_rightArrow = rightArrow;
    m_carousel.ShowLevel(true);
    for (const Data& entry : m_entries)
    {
        m_carousel.AddReward({.type = entry.isSpell ? Lib::RewardType::Spell : Lib::RewardType::Unit,
                              .subtype = entry.isSpell ? Lib::RewardSubtype::Spell : Lib::RewardSubtype::Unit,
                              .id = entry.id,
                              .level = entry.level,
                              .isGift = m_areGifts});
    }
    m_carousel.SetData();

    table->setVisible(!IsEmpty());
    table->setDirection(engine::ScrollView::Direction::Horizontal);
    table->setSource(this);
    // From here on the table may report scrolling, and that handler uses both arrows, so they are
    // stored above.
    table->setTableDelegate(this);
    ReloadStrip(*table);
}

engine::Size ExtraUnitsStrip::cellSizeForTable(engine::TableView*)
{
    return {c_tileSize, c_tileSize * float(m_maxRows)};
}

/// Its children are its tiles, from the top.
engine::TableCell* ExtraUnitsStrip::CreateCell() const
{
    engine::TableCell* cell = engine::TableCell::create();
    // The cell keeps the height of m_maxRows even with fewer rows, so a lone row is centred: with
    // 2 at most, bottom is 150 * (2 - 1) / 2 = 75 and the tile fills 75 to 225 of 300.
    const float bottom = c_tileSize * float(m_maxRows - m_rows) / 2;
    // The top row is added first, so that child 0 is the upper tile; tableCellAtIndex relies on
    // it.
    for (int row = m_rows - 1; row >= 0; --row)
    {
        Item128x128* tile = Item128x128::CreateItem();
        if (!tile)
            return nullptr;
        tile->SetLevelVisible(true);
        cell->addChild(tile);
        Layout::CenterInRect(tile, {0, bottom + c_tileSize * float(row), c_tileSize, c_tileSize});
    }
    return cell;
}

engine::TableCell* ExtraUnitsStrip::tableCellAtIndex(engine::TableView* table, int index)
{
    engine::TableCell* cell = table->dequeueCell();
    if (!cell && !(cell = CreateCell()))
        return nullptr;
    for (int row = 0; row < m_rows; ++row)
    {
        auto& tile = static_cast<Item128x128&>(*cell->children()[size_t(row)]);
        // Places run down one column before the next begins: with 2 rows, cell 2 holds places 4
        // and 5. Of 5 entries the last has place 4, so the lower tile is hidden.
        const int place = index * m_rows + row;
        // A reused cell still carries the entries of another column.
        tile.Clear();
        tile.setVisible(place < std::ssize(m_entries));
        if (!tile.isVisible())
            continue;
        const Data& entry = m_entries[size_t(place)];
        (tile.*(entry.isSpell ? &Item128x128::SetSpell : &Item128x128::SetUnit))(entry.id, entry.amount, entry.level,
                                                                                 m_areGifts);
        const auto showLarge = [this, place] { m_carousel.ShowCarousel(place); };
        tile.SetItemCallback(showLarge);
        tile.SetInfoCallback(showLarge);
    }
    return cell;
}

void ExtraUnitsStrip::scrollViewDidScroll(engine::ScrollView* view)
{
    m_leftArrow->setVisible(HiddenAtLeft(*view) > 0);
    m_rightArrow->setVisible(HiddenAtRight(*view) > 0);
}

ArmyAdditionalUnitsDialog* ArmyAdditionalUnitsDialog::Show()
{
    auto* dialog = Dialogs().CreateFromModelAtHome<ArmyAdditionalUnitsDialog>(
        "Dialogs/TwoArmies/ArmyAdditionalUnitsDialog.rsa", army_gui::c_sheet);
    return Dialogs().PushDialog(dialog, DialogAction::CloseAll);
}

void ArmyAdditionalUnitsDialog::OnLoaded()
{
    m_labelTitle->SetText(tr("T_EXTRA_ARMY_TITLE"));
    m_labelClanArmy->SetText(tr("T_CLAN_UNITS"));
    m_labelGifts->SetText(tr("T_GIFT_ARMY"));
    m_labelLowerCTA->SetText(tr("T_GIFT_ARMY_EMPTY"));

    m_clanUnits.Show(ClanUnits(), m_tableViewClanArmy.GetNode(), m_spriteClanArrowLeft.GetNode(),
                     m_spriteClanArrowRight.GetNode());
    m_gifts.Show(Gifts(), m_tableViewGifts.GetNode(), m_spriteGiftArrowLeft.GetNode(),
                 m_spriteGiftArrowRight.GetNode());
    m_labelLowerCTA->setVisible(m_gifts.IsEmpty());
    m_nodeUpperStub->setVisible(m_clanUnits.IsEmpty());
    if (m_clanUnits.IsEmpty())
        OfferRequest();
}

void ArmyAdditionalUnitsDialog::OfferRequest()
{
    // Outside a clan the button only offers to join one, so it needs neither the signal nor the
    // cooldown.
    const bool isInClan = gc()->GetGameInfo().IsInClan();
    m_labelUpperCTA->SetText(tr(isInClan ? "T_CLAN_UNITS_EMPTY_SEND_REQ" : "T_CLAN_UNITS_EMPTY_NO_BRO"));
    if (!isInClan)
        return m_labelRequestArmy->SetText(tr("T_TO_JOIN"));
    m_requestsConnection = ClanHelp().GetUpdateRequestsSignal().Connect([this] { UpdateRequestButton(); });
    UpdateRequestButton();
}

void ArmyAdditionalUnitsDialog::UpdateRequestButton()
{
    const ClanHelpManager& help = ClanHelp();
    const bool isCooling = help.IsRequestCdActive();
    // The method schedules itself for the end of the cooldown, so the button wakes up even if no
    // signal comes then.
    if (isCooling)
        m_cooldownEndCall.Schedule([this] { UpdateRequestButton(); }, help.GetRequestCooldown());
    m_button_OnRequestArmy->setEnabled(!isCooling);
    m_labelRequestArmy->SetText(tr(isCooling ? "T_DONATED" : "T_REQUEST_CLAN_HELP"));
    (isCooling ? renderGrey : renderNormal)(m_button_OnRequestArmy.GetNode(), true);
}

void ArmyAdditionalUnitsDialog::OnRequestArmy()
{
    if (const auto& action = ArmyTable().GetClanHelpAction())
        action->DoAction();
}
