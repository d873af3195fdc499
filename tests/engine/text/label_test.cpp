#include "engine/render/Image.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/Label.h"
#include "support/Stage.h"
#include "tests/support/Complaints.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>

using namespace engine;

namespace
{

const char* const Font = "fonts/officinaserifblackitc.ttf";
const char* const TitleFont = "fonts/ozhandicraft win95bt.ttf";

Label* makeLabel(const std::string& text, float size = 24, const Size& box = {})
{
    return Label::createWithTTF(text, Font, size, box);
}

float widthOf(const std::string& text)
{
    return makeLabel(text)->contentSize().width;
}

} // namespace

TEST(Label, IsMeasuredAtTheFirstQuestion)
{
    Label* label = makeLabel("Wood");
    const float line = label->glyphAtlas()->lineHeight();
    EXPECT_EQ(label->lineHeight(), line);

    const float width = label->contentSize().width;
    label->setString("Wood\nand stone");
    EXPECT_GT(label->contentSize().width, width);
    EXPECT_EQ(label->contentSize().height, 2 * line);
    label->setAnchor({1, 1});
    EXPECT_EQ(label->boundingBox().origin(), Vec2() - Vec2(label->contentSize()));

    label->setString("");
    EXPECT_EQ(label->contentSize(), Size(0, line));
    label->setString("Wood");
    label->setDimensions({200, 100});
    EXPECT_EQ(label->contentSize(), Size(200, 100));
    EXPECT_EQ(label->textSize(), Size(width, line));
}

TEST(Label, BreaksLinesWhereTheyMayEnd)
{
    const float two = widthOf("two two");
    const float village = widthOf("\xE6\x9D\x91");
    const struct
    {
        const char* text;
        float width;
        bool insideWords;
        int lines;
    } cases[] = {
        {"two two", two, false, 1},                                  // exactly as wide as the text
        {"two two", two - 1, false, 2},                              // the space hangs over
        {"two two two two", two, false, 2},                          //
        {"two two   two", two, false, 2},                            // spaces at the end need no room
        {"twotwotwo", two, false, 2},                                // a word too long for any line is split
        {"a twotwotwo", two, false, 3},                              // but begins on a line of its own
        {"a twotwotwo", two, true, 2},                               //
        {"two\n\ntwo", two, false, 3},                               //
        {"\xE6\x9D\x91\xE6\x9D\x91\xE6\x9D\x91", village, false, 3}, // ideographs need no spaces
        {"twotwo 10 000", widthOf("twotwo 10"), false, 2},           // a number stays whole
        {"", two, false, 1},
    };
    for (const auto& c : cases)
    {
        Label* label = makeLabel(c.text, 24, {c.width, 0});
        label->setBreaksInsideWords(c.insideWords);
        EXPECT_EQ(label->lineCount(), c.lines) << c.text << " in " << c.width;
        EXPECT_EQ(label->contentSize(), Size(c.width, float(c.lines) * label->lineHeight())) << c.text;
    }
}

TEST(Label, TellsWhereACaretStands)
{
    const float word = widthOf("two");
    const Label* label = makeLabel("two two", 24, {widthOf("two two") - 1, 0});
    const float upper = label->lineHeight();
    const std::pair<size_t, Vec2> cases[] = {
        {0, {0, upper}}, {3, {word, upper}}, {4, {0, 0}}, {7, {word, 0}}, {99, {word, 0}}};
    for (const auto& [index, place] : cases)
        EXPECT_EQ(label->caretPlace(index), place) << index;
    EXPECT_EQ(makeLabel("")->caretPlace(0), Vec2());
}

TEST(Label, KeepsASizeSetByHandUntilTheTextChanges)
{
    Label* label = makeLabel("");
    label->setContentSize({0, 50});
    label->setLineHeight(70);
    EXPECT_EQ(label->contentSize(), Size(0, 50));
    label->setString("new");
    EXPECT_GT(label->contentSize().width, 0);
    EXPECT_EQ(label->contentSize().height, 70);
}

TEST(Label, CarriesItsOutlineInTheFontSettings)
{
    Label* label = makeLabel("outlined");
    const float plain = label->contentSize().width;
    label->setLineHeight(12);
    label->enableOutline(Color4B::Red, 2.7f);
    EXPECT_EQ(label->ttfConfig().outline, 2);
    EXPECT_EQ(label->contentSize().width, plain + 8 * 4) << "both sides of each letter";
    EXPECT_EQ(label->lineHeight(), 12) << "the font is the same";

    Label* copy = Label::createWithTTF(label->ttfConfig(), "outlined");
    EXPECT_EQ(copy->outline()->width, 2);
    EXPECT_EQ(copy->contentSize().width, label->contentSize().width);

    label->disableEffects();
    EXPECT_EQ(label->contentSize().width, plain);
    EXPECT_EQ(label->ttfConfig().outline, 0);
}

TEST(Label, OfSizeNothingOrWithoutFontDoesNoHarm)
{
    Stage stage;
    Label* tiny = makeLabel("text", 0.9f);
    ASSERT_TRUE(tiny);
    EXPECT_EQ(tiny->contentSize(), Size());

    Label* bare = Label::create();
    bare->setString("text");
    EXPECT_EQ(bare->contentSize(), Size());

    const Label* missing = tiny;
    const std::string log = logOf([&] { missing = Label::createWithTTF("text", "fonts/none.ttf", 20); });
    EXPECT_EQ(missing, nullptr);
    EXPECT_NE(log.find("fonts/none.ttf"), std::string::npos) << log;

    stage.show(tiny);
    stage.show(bare);
    stage.step();
}

TEST(Label, Pictures)
{
    Stage stage({1000, 640});
    stage.scene().addChild(ColorLayer::create({92, 128, 84, 255}));
    const auto put = [&stage](Label* label, float x, float y) {
        label->setPosition(x, y);
        stage.scene().addChild(label);
        return label;
    };
    const Color4B ink(60, 36, 20, 255);

    Label* title = put(Label::createWithTTF("Upgrade the town hall", TitleFont, 56), 500, 580);
    title->enableOutline(ink, 2);
    title->setAdditionalKerning(-3.5f);
    title->enableShadow(ink, {0.4f, -2.4f});

    Label* small = put(makeLabel("12 500 gold, 3 h 20 min: outline 1, kerning -2", 20), 500, 520);
    small->enableOutline(ink, 1);
    small->enableShadow(ink, {0.2f, -1.2f});
    small->setAdditionalKerning(-2);

    const char* const text = "A longer text that breaks into lines where words end, as wide as its box and not a "
                             "point wider. AVATAR, Tower, \xD0\x94\xD0\xB5\xD1\x80\xD0\xB5\xD0\xB2\xD0\xBD\xD1\x8F.";
    for (int i = 0; i < 3; ++i)
    {
        const Size box(280, 170);
        Node* paper = ColorLayer::create({240, 226, 196, 255}, box);
        paper->setPosition(30 + float(i) * 320, 300);
        stage.scene().addChild(paper);
        Label* label = put(makeLabel(text, 20, box), 170 + float(i) * 320, 385);
        label->setAlignment(HAlign(i), VAlign(i));
        label->setTextColor(ink);
    }

    Label* tight = put(makeLabel("Line height 0.8\nof the font's own", 26), 170, 230);
    tight->setLineHeight(tight->lineHeight() * 0.8f);
    put(makeLabel("tinted", 40), 420, 230)->setColor(Color3B::Orange);
    put(makeLabel("half there", 40), 620, 230)->setOpacity(128);
    put(makeLabel("turned", 40), 840, 230)->setRotation(-20);
    for (int i = 0; i < 6; ++i)
        put(makeLabel(std::to_string(12 + i * 4) + " px", float(12 + i * 4)), 80 + float(i) * 150, 130);
    stage.step();
    stage.shot("labels");
    EXPECT_EQ(stage.pixel(32, 302), Color4B(240, 226, 196, 255));
}

TEST(Label, RefusesGiantLettersBeforeDrawingThem)
{
    AllowComplaints("are too large");
    for (const float size : {30000.0f, 1e30f})
    {
        EXPECT_EQ(makeLabel("Wood", size), nullptr);

        Label* label = makeLabel("Wood");
        label->enableOutline(Color4B::Black, size / 2);
        EXPECT_EQ(label->contentSize().width, widthOf("Wood"));
    }
}

TEST(Label, ShrinksToFit)
{
    const char* text = "The castle of the northern hills";
    const float width = widthOf(text);
    Label* line = makeLabel(text);
    line->setFitSize({width * 0.75f, 0});
    EXPECT_NEAR(line->contentSize().width, width * 0.73f, width * 0.02f);
    line->setFitSize({1, 0});
    EXPECT_NEAR(line->contentSize().width, width * Label::SmallestFit, 1) << "still to be read";
    line->setFitSize({width, 0});
    EXPECT_EQ(line->contentSize().width, width);

    Label* block = makeLabel(text);
    block->setDimensions({width * 0.4f, 0});
    ASSERT_GT(block->lineCount(), 2);
    block->setFitSize({width * 0.4f, 2 * block->lineHeight()});
    EXPECT_LE(block->textSize().height, 2.25f * block->lineHeight());
    EXPECT_LE(block->textSize().width, width * 0.4f);
}

TEST(Label, IsDrawnForAFinerScreenWhereItStood)
{
    Stage stage({300, 60});
    Label* label = makeLabel("The castle of 1 234", 24);
    label->enableOutline(Color4B::Red, 2);
    label->setAnchor({0, 0});
    label->setPosition(20, 20); // whole pixels of any screen
    stage.scene().addChild(label);
    const auto pictureAt = [&](float scale) {
        GlyphAtlas::setScreenScale(scale);
        stage.step();
        return stage.picture();
    };
    // How much light there is, and where its middle lies.
    const auto weigh = [](const Image& image) {
        double light = 0, x = 0, y = 0;
        for (int i = 0; i < image.width() * image.height(); ++i)
        {
            const double here = image.pixels()[i * 4] + image.pixels()[i * 4 + 1];
            light += here;
            x += here * (i % image.width());
            y += here * (i / image.width());
        }
        return std::array{light, x / light, y / light};
    };

    const Size size = label->contentSize();
    const RefPtr<Image> plain = pictureAt(1);
    const auto wanted = weigh(*plain);
    for (const float scale : {1.5f, 2.0f, 3.0f})
    {
        const auto [light, x, y] = weigh(*pictureAt(scale));
        label->setLineHeight(label->lineHeight() + 1); // measured anew
        label->setLineHeight(label->lineHeight() - 1);
        EXPECT_EQ(label->contentSize(), size) << scale;
        EXPECT_NEAR(light / wanted[0], 1, 0.05) << scale;
        EXPECT_NEAR(x, wanted[1], 0.5) << scale;
        EXPECT_NEAR(y, wanted[2], 0.5) << scale;
    }
    const RefPtr<Image> again = pictureAt(1);
    EXPECT_TRUE(std::equal(plain->pixels(), plain->pixels() + 300 * 60 * 4, again->pixels()));
}

TEST(Label, BorrowsTheLettersThatItsFontLacks)
{
    // Boxes would all be equally wide.
    EXPECT_GT(widthOf("ЖЖЖ"), widthOf("ггг") * 1.5f);
    EXPECT_GT(widthOf("ΦΦΦ"), widthOf("ιιι") * 1.5f);
    EXPECT_NE(widthOf("👍👍👍"), widthOf("好好好"));
    EXPECT_EQ(widthOf("👍🏽"), widthOf("👍")) << "all have one colour";
}
