/*
 * Shows a sample text in a scrolling table, one font size to a row, and lets two buttons step
 * through the fonts and outlines. OnLoaded builds the table with the dialog itself as its source.
 * The button handlers only move m_font or m_outline and call ReloadData; the rows take the new
 * look when the table asks tableCellAtIndex for them.
 */
#include "dialogs/vorlaith/system/FontTestDialog.h"

#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "utils/Localization.h"

namespace
{
constexpr int c_rows = 40;
constexpr int c_smallestSize = 6;
constexpr engine::Size c_rowSize{800, 215}; // layout units

constexpr const char* c_fonts[] = {"GROTIC_1.TTF",           "OfficinaSansBlackC.ttf",    "OfficinaSansMediumC.ttf",
                                   "OfficinaSerifBookC.ttf", "officinaserifblackitc.ttf", "ozhandicraft win95bt.ttf"};

struct Outline
{
    const char* name;
    LabelConfig look;
};

LabelConfig WithoutOutline()
{
    LabelConfig config;
    config.outline = false;
    return config;
}

// m_outline is an index into this table and starts at 1, so the black outline has to stay second.
const Outline c_outlines[] = {{"No outline", WithoutOutline()},
                              {"Black outline", LabelConfig()},
                              {"Brown outline", LabelConfig(c_labelOutlineColorBrown)}};
} // namespace

/// One row: a size and the sample in it.
class FontTestItem final : public CCBNode
{
public:
    // Sets everything the row shows, because a reused row still carries the size and font of its
    // former index. Row 0 shows size 6, row 39 size 45.
    void SetIdx(int index, const std::string& font, const LabelConfig& outline)
    {
        const int size = index + c_smallestSize;
        m_labelSize->setString("Font size: " + std::to_string(size));
        engine::TtfConfig config = m_labelSample->ttfConfig();
        config.file = "fonts/" + font;
        // At a resolution scale of 1.5, size 20 is drawn at 30, while the caption still says 20.
        config.size = int(float(size) * engine::Reader::resolutionScale);
        m_labelSample->setTtfConfig(config);
        UpdateLabel(m_labelSample, tr("T_FONT_SAMPLE"), outline);
    }

private:
    CCB_MEMBER(engine::Label, m_labelSize);
    CCB_MEMBER(engine::Label, m_labelSample);
};

CCB_CLASS(FontTestDialog);
CCB_CLASS(FontTestItem);

void FontTestDialog::Show()
{
    Dialogs().PushDialog(Dialogs().Create<FontTestDialog>("font_test_dialog.ccbi"), DialogAction::CloseCurrent);
}

void FontTestDialog::OnLoaded()
{
    m_table = engine::TableView::create(this, m_nodeList->contentSize());
    m_table->setDirection(engine::ScrollView::Direction::Vertical);
    m_table->setFillOrder(engine::TableView::FillOrder::TopDown);
    m_nodeList->addChild(m_table);
    // Comes last, since ReloadData needs m_table.
    ReloadData();
}

void FontTestDialog::OnChangeFont()
{
    // Wraps around: with six fonts, index 5 is followed by 0.
    m_font = (m_font + 1) % std::size(c_fonts);
    ReloadData();
}

void FontTestDialog::OnChangeOutline()
{
    m_outline = (m_outline + 1) % std::size(c_outlines);
    ReloadData();
}

void FontTestDialog::ReloadData()
{
    m_labelFont->setString(c_fonts[m_font]);
    m_labelOutline->setString(c_outlines[m_outline].name);
    m_table->reload();
}

engine::Size FontTestDialog::cellSizeForTable(engine::TableView*)
{
    return c_rowSize * engine::Reader::resolutionScale;
}

int FontTestDialog::numberOfCellsInTableView(engine::TableView*)
{
    return c_rows;
}

engine::TableCell* FontTestDialog::tableCellAtIndex(engine::TableView* table, int index)
{
    // A reused cell already has its item inside, so the layout is loaded for new cells only. If
    // loading fails, the cell is returned empty.
    engine::TableCell* cell = table->dequeueCell();
    if (!cell)
    {
        cell = engine::TableCell::create();
        if (auto* item = Dialogs().Create<FontTestItem>("font_test_item.ccbi"))
            cell->addChild(item);
    }
    for (const auto& child : cell->children())
        if (auto* item = dynamic_cast<FontTestItem*>(child.get()))
            item->SetIdx(index, c_fonts[m_font], c_outlines[m_outline].look);
    return cell;
}
