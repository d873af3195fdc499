/*
 * Checks how the label helpers style, shorten, shrink and align text, using real fonts because the
 * results rest on measured glyphs. A fixture hands each test a fresh label and afterwards puts the
 * resolution scale, which is shared state, back to 1. The helpers take a label either directly or
 * through a wrapper with GetNode, and null is tried both ways.
 */
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/Label.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
constexpr const char* c_font = "fonts/officinaserifblackitc.ttf";
constexpr const char* c_titleFont = "fonts/ozhandicraft win95bt.ttf";

/// A layout's member as the helpers know it.
struct Member
{
    Label* label;
    Label* GetNode() const { return label; }
};

class Labels : public testing::Test
{
protected:
    ~Labels() override { utils::SetResolutionScale(1); }

    // FontShrinksUntilTheTextFits starts from these 40 points, so another size here changes its
    // expected 19.
    Label* label = Label::createWithTTF("Wood", c_font, 40);
};
} // namespace

TEST_F(Labels, OutlineGrowsWithFontAndScreen)
{
    // Both inputs count: 100 points give width 1 at scale 1 but 2 at scale 2.8125. At the larger
    // scale 24 points still give 1, and going from 40 to 100 adds nothing more.
    const struct
    {
        float scale;
        int fontSize;
        int width;
    } cases[] = {{1, 100, 1}, {2.8125f, 24, 1}, {2.8125f, 40, 2}, {2.8125f, 100, 2}, {2.8125f, 10, 1}};
    for (const auto& test : cases)
    {
        // The scale has to be set before the appearance is worked out from it.
        utils::SetResolutionScale(test.scale);
        Label* tested = Label::createWithTTF("x", c_font, float(test.fontSize));
        const LabelAppearanceConfig appearance = CreateLabelAppearanceConfig(tested, defaultLabelConfig);
        EXPECT_EQ(appearance.outlineWidth, test.width);
        // The shadow grows with the outline: width 2 expects an offset of (0.4, -2.4).
        EXPECT_EQ(appearance.shadowOffset, Size(0.2f, -1.2f) * float(test.width));
    }
}

TEST_F(Labels, UpdateStylesAndSetsTheText)
{
    UpdateLabel(Member{label}, "Stone");
    EXPECT_EQ(label->string(), "Stone");
    EXPECT_EQ(label->additionalKerning(), -2);
    EXPECT_TRUE(label->outline() && label->shadow());

    LabelConfig plain;
    // Switching the outline off takes the shadow away too. The second call must also undo the
    // first one's styling, as both work on the same label.
    plain.outline = false;
    plain.lineHeightFactor = 2;
    const float height = label->contentSize().height;
    UpdateLabel(label, "", plain);
    EXPECT_FALSE(label->outline() || label->shadow());
    EXPECT_EQ(label->additionalKerning(), -2);
    EXPECT_EQ(label->lineHeight(), 2 * label->glyphAtlas()->lineHeight());
    EXPECT_EQ(label->contentSize().width, 0);
    EXPECT_GE(label->contentSize().height, height);

    // Null labels and a label without a parent must be accepted quietly; getting past these calls
    // is the check.
    UpdateLabel(Member{nullptr}, "nobody");
    EllipsizeLabel(Member{nullptr}, "nobody", 5);
    ScaleDownToWidth(Member{nullptr}, 5);
    ScaleDownToParentWidth(label);
    EXPECT_EQ(GetLabelBaseline(nullptr) + GetLabelBaseline(Label::create()), 0);
}

TEST_F(Labels, EllipsisKeepsWholeCharactersThatFit)
{
    const std::string russian = "\u0434\u0435\u0440\u0435\u0432\u043D\u044F \u0438 \u0437\u0430\u043C\u043E\u043A";
    const std::string ellipsis = "\u2026";
    for (const std::string& text : {std::string("village and castle"), russian})
    {
        for (bool styled : {false, true})
        {
            EllipsizeLabel(label, text, 10000, styled);
            EXPECT_EQ(label->string(), text);
            // Measured anew in each pass, so the limit follows the width that this pass really
            // laid out.
            const float whole = label->textSize().width;
            EllipsizeLabel(label, text, whole * 0.6f, styled);
            const std::string& shown = label->string();
            ASSERT_TRUE(shown.ends_with(ellipsis)) << shown;
            EXPECT_TRUE(text.starts_with(shown.substr(0, shown.size() - ellipsis.size())));
            EXPECT_LE(label->textSize().width, whole * 0.6f);
            EXPECT_GT(label->textSize().width, whole * 0.4f);
            // A Russian letter takes two bytes and the ellipsis three, so five whole letters give
            // 13 bytes. An even size would mean half a letter, which the prefix check above can't
            // notice. A space takes one byte and upsets the count, so such results are let
            // through.
            EXPECT_TRUE(text != russian || shown.size() % 2 == 1 || shown.find(' ') != std::string::npos);
        }
    }
    // The ellipsis remains even when no character fits beside it.
    EllipsizeLabel(label, "W", 12);
    EXPECT_EQ(label->string(), ellipsis);
}

TEST_F(Labels, FontShrinksUntilTheTextFits)
{
    const float width = label->contentSize().width;
    // A width equal to the text's own counts as fitting and leaves the size alone.
    ScaleDownToWidth(label, width);
    EXPECT_EQ(label->ttfConfig().size, 40);
    ScaleDownToWidth(label, width / 2);
    EXPECT_EQ(label->ttfConfig().size, 19); // 40 / 1.05 / 2
    ScaleDownToWidth(label, 0);
    EXPECT_EQ(label->ttfConfig().size, 0);
}

TEST_F(Labels, TextsShareABaseline)
{
    Node* parent = Node::create();
    Label* small = Label::createWithTTF("a", c_font, 20);
    Label* title = Label::createWithTTF("a", c_titleFont, 60);
    Node* icon = Node::create();
    for (Node* child : {static_cast<Node*>(small), static_cast<Node*>(title), icon})
        parent->addChild(child);
    // With the anchor at the bottom left, positionY is a label's lower edge, and adding its
    // baseline gives a height that can be compared between fonts.
    for (Label* each : {small, title})
        each->setAnchor({0, 0});
    AlineLabels(parent, 100);
    AlineLabels(nullptr, 100);
    EXPECT_EQ(icon->positionY(), 100);
    EXPECT_EQ(small->positionY() + GetLabelBaseline(small), title->positionY() + GetLabelBaseline(title));
}
