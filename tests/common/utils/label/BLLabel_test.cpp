/*
 * Checks the rich text label by setting markup and reading back the lines of nodes it builds. Make
 * creates a label in one fixed look, and Read turns its lines into a short string with a bar
 * between them, so that wrapping, size, colour and pictures are compared in one go. Many widths
 * are measured from other labels instead of written down, so they follow the font. The last test
 * lays out a whole screen at two resolutions and takes a picture of it.
 */
#include "common/utils/label/BLLabel.h"

#include "common/RSX/RSXObject.h"
#include "common/utils/StringUtils.h"
#include "common/utils/label/internal/Element.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/files/Files.h"
#include "engine/layout/Reader.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatPlayer.h"
#include "flat/RSXFlatWriter.h"
#include "support/Complaints.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace engine;
using label::BLLabel;
using label::ResizeMode;

namespace
{
constexpr float c_size = 20;

/// What a line shows: its words, with "{size colour}" where they aren't the label's, and "*" for a picture.
std::string Read(const Node& line)
{
    std::string result;
    for (const auto& child : line.children())
    {
        // A child that isn't a Label, be it a picture, an animation or an object, becomes a star.
        const auto* words = dynamic_cast<const Label*>(child.get());
        if (!words)
        {
            result += "*";
            continue;
        }
        result += words->string();
        const int size = words->ttfConfig().size;
        const int color = toInt(Color3B(words->textColor()));
        // Compared with the look that Make uses, so a label created in another size or colour
        // shows braces even without markup.
        if (size != int(c_size) || color != 0xFFFFFF)
        {
            char look[32];
            snprintf(look, sizeof look, "{%d %06x}", size, unsigned(color));
            result += look;
        }
    }
    return result;
}

// Joins the lines with bars. A blank line shows as a blank between two bars, as in "one| |two".
std::string Read(const BLLabel& label)
{
    std::string result;
    for (const auto& line : label.GetLines())
        result += (result.empty() ? "" : "|") + Read(*line);
    return result;
}

class RichText : public testing::Test
{
protected:
    // The pictures named in the markup, such as icon_star, have to be loaded before a label is
    // built.
    RichText() { loadFrames("InterfaceBig0_pkm"); }

    // Without a width the label grows with its text; with one it wraps. The dimensions are set
    // before the text, so the first layout already knows them.
    BLLabel* Make(const std::string& text = "", float width = 0)
    {
        BLLabel* result = BLLabel::create(c_labelFont, c_size, Color3B::White);
        result->SetDimensions({width, 0}, width > 0 ? ResizeMode::FixedWidth : ResizeMode::FitText);
        result->SetText(text);
        return result;
    }

    // Stands before the stage, so it is built first and still there while the stage is taken down.
    LogCapture log;
    Stage stage{{1366, 768}};
};
} // namespace

TEST_F(RichText, FollowsItsMarkup)
{
    ExpectComplaint("icon_unknown");
    // Sizes are factors that multiply when nested: 20 * 2 = 40, and 10 * 1.5 = 15 after asize has
    // set 10 points. Colours may begin with #, 0x or nothing, and the name of the tag doesn't
    // matter. A size that is no number or negative gives 0, a huge one ends at 512. Pictures and
    // objects that aren't known are left out while the text around them stays.
    const struct
    {
        const char* text;
        const char* shown;
    } cases[] = {
        {"plain words, all of one look.", "plain words, all of one look."},
        {"", ""},
        {"one<br/>two", "one|two"},
        {"one<br/><br/>two", "one| |two"},
        {"line feeds \nbreak nothing", "line feeds break nothing"},
        {"<s color='ff0000'>red <s size='2'>large</s></s> white", "red {20 ff0000}large{40 ff0000} white"},
        {"<s asize='10' size='1.5'>small</s>", "small{15 ffffff}"},
        {"<b color='#00ff00'>any</b> <i color='0x0000ff'>tag</i>", "any{20 00ff00} tag{20 0000ff}"},
        {"5 &lt; 6 &amp; 7 &#62; 6", "5 < 6 & 7 > 6"},
        {"tom & jerry", "tom & jerry"},
        {"<img src='icon_star'/>20", "*20"},
        {"no <img src=''/><img src='icon_unknown'/>picture", "no *picture"},
        {"<object id='unknown'/>nothing", "nothing"},
        {"<s size='nan'>a</s><s size='-1'>b</s><s size='1e30'>c</s>", "a{0 ffffff}b{0 ffffff}c{512 ffffff}"},
        {"<!-- silent -->said", "said"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Read(*Make(test.text)), test.shown) << test.text;
}

TEST_F(RichText, ShrinksToItsLines)
{
    const char* text = "a text of a few words";
    // Four fifths of the width the text needs, so on a single line it fits just in a smaller font.
    BLLabel* label = Make("", Make(text)->contentSize().width * 0.8f);
    label->SetMaxLines(1);
    label->SetText(text);
    EXPECT_EQ(label->GetLines().size(), 1u);
    label->SetText("short");
    // Without braces in the result, the size is back at 20 and the shrinking of the text before
    // hasn't stuck.
    EXPECT_EQ(Read(*label), "short") << "in its own size again";
}

TEST_F(RichText, SurvivesBrokenMarkup)
{
    BLLabel* label = Make("before");
    const Size size = label->contentSize();
    // Each text is set twice but reported once, as the second time it is the same text. The label
    // is then empty but keeps the size it had with "before", so what is arranged around it doesn't
    // jump.
    for (const char* text : {"not <s>closed", "<b>crossed<i></b></i>", "a < b", "<s color=red>no quotes</s>"})
    {
        const int before = log.Count("Broken markup");
        label->SetText(text);
        label->SetText(text);
        EXPECT_EQ(log.Count("Broken markup"), before + 1) << text;
        EXPECT_TRUE(label->IsEmpty());
        EXPECT_EQ(label->contentSize(), size);
    }
    label->SetText("after");
    EXPECT_EQ(Read(*label), "after");

    // Has closing tags, both kinds of quotes and an ampersand. Escaped, it must read back letter
    // by letter and without braces, so none of it worked as markup.
    const std::string nasty = "</s><s size='9'>I'm \"big\" & <b>bold";
    EXPECT_EQ(Read(*Make("<s>" + label::Escape(nasty) + "</s>")), nasty);
}

TEST_F(RichText, WrapsWordsAndSplitsWhatIsTooLong)
{
    const std::string text = "The carts with the bread, and the soldiers.";
    const float whole = Make(text)->contentSize().width;
    BLLabel* label = Make(text, whole * 0.4f);
    // The blank at a break stays at the end of the line before it.
    EXPECT_EQ(Read(*label), "The carts with |the bread, and |the soldiers.");
    EXPECT_LE(label->contentSize().width, whole * 0.4f);
    EXPECT_EQ(Read(*Make(text, 0)), text);

    const float room = Make("Wait ")->contentSize().width;
    EXPECT_EQ(Read(*Make("Wait... I see", room)), "Wait...|I see"); // no line begins with a mark or a blank
    // The room is one point too narrow for the word with its full stop, yet the mark stays with
    // the word.
    EXPECT_EQ(Read(*Make("Rome. No", Make("Rome.")->contentSize().width - 1)), "Rome.|No");
    // There is room for "Soldiers 10", but the number moves to the next line as a whole.
    EXPECT_EQ(Read(*Make("Soldiers 10 000", Make("Soldiers 10")->contentSize().width)), "Soldiers |10 000");

    label = Make("", 100);
    // A word wider than the label is split between letters. Without the bars it must be the same
    // word again: no hyphen added, no letter lost.
    label->SetText("Donaudampfschifffahrtsgesellschaft");
    EXPECT_GT(label->GetLines().size(), 2u);
    EXPECT_LE(label->contentSize().width, 100);
    EXPECT_EQ(utils::string::replace(Read(*label), "|", ""), "Donaudampfschifffahrtsgesellschaft");
    label->SetText("Quite now Donaudampfschifffahrtsgesellschaft"); // no letter of it fits into the first line
    EXPECT_LE(label->contentSize().width, 100);
    // These letters take two bytes each in UTF-8. A split inside one would leave halves that read
    // as the replacement character.
    label->SetText("\u0414\u0443\u043d\u0430\u0439\u0441\u043a\u043e\u0435\u043f\u0430\u0440\u043e\u0445\u043e\u0434");
    EXPECT_EQ(Read(*label).find("\ufffd"), std::string::npos); // no half letters

    label->SetAlignment(HAlign::Right);
    label->SetText("blanks lead here now");
    // With right alignment the blank goes to the start of the next line, since at the end it would
    // keep the words off the right edge.
    EXPECT_EQ(Read(*label), "blanks| lead here| now");
}

TEST_F(RichText, EndsWithItsFirstLine)
{
    BLLabel* label = Make("", 100);
    label->SetEllipsize(true);
    label->SetText("short");
    EXPECT_EQ(Read(*label), "short");
    // The picture lies behind the cut, so it goes with the words that don't fit.
    label->SetText("a text of many words <img src='icon_star'/>");
    EXPECT_EQ(Read(*label), "a text of \u2026");
    label->SetText("two<br/>lines");
    // A forced break counts as well: there is room enough, but the second line is dropped and
    // marked.
    EXPECT_EQ(Read(*label), "two\u2026");
}

TEST_F(RichText, LinesUpWordsAndPictures)
{
    const auto boxesOf = [](const BLLabel& label) {
        std::vector<Rect> boxes;
        for (const auto& child : label.GetLines()[0]->children())
            boxes.push_back(child->boundingBox());
        return boxes;
    };
    const float lineHeight = Make("x")->contentSize().height;
    BLLabel* label = Make("<s size='0.5'>small</s>large");
    EXPECT_EQ(label->contentSize().height, lineHeight);
    const auto words = boxesOf(*label);
    EXPECT_EQ(words[0].maxX(), words[1].x);
    // Height of the baseline within the line: the bottom of the box plus the baseline inside the
    // label. It must agree for both sizes, though their boxes differ.
    const auto baseline = [&](int i) {
        const Label* part = static_cast<Label*>(label->GetLines()[0]->children()[i].get());
        return words[i].y + GetLabelBaseline(part);
    };
    EXPECT_EQ(baseline(0), baseline(1));

    // A picture of 48 points makes the line higher, unless it is an inline one.
    label = Make("x<img src='icon_star'/>x");
    EXPECT_EQ(label->contentSize().height, 48);
    // The words stand about the middle of the higher line, 48 / 2 = 24, give or take a quarter of
    // a normal line.
    EXPECT_NEAR(boxesOf(*label)[0].midY(), 24, lineHeight / 4);
    label = Make("x<img src='icon_star' inline='true'/>x");
    EXPECT_EQ(label->contentSize().height, lineHeight);
    EXPECT_EQ(boxesOf(*label)[1].midY(), lineHeight / 2);
    // The picture takes the scale of the tag around it: 48 * 2 = 96.
    EXPECT_EQ(boxesOf(*Make("<s scale='2'><img src='icon_star'/></s>"))[0].size(), Size(96, 96));
}

TEST_F(RichText, PlaysAnimationsInItsLines)
{
    ExpectComplaint("none.frsl");
    loadFrames("buildings_rsx1_pkm");
    BLLabel* label = Make("The <rsx link='rsx%_%anims%_%Explosion@Anim' scale='0.5'/> fire");
    EXPECT_EQ(Read(*label), "The * fire");
    const auto& parts = label->GetLines()[0]->children();
    const auto* animation = dynamic_cast<const RSX::Object*>(parts[1].get());
    ASSERT_TRUE(animation);
    EXPECT_TRUE(animation->IsPlayingAnimation());
    // The animation begins where the words before it end, so its scaled box takes part in the
    // layout.
    EXPECT_EQ(animation->boundingBox().x, parts[0]->boundingBox().maxX());
    // An empty link and one whose file is missing are both left out, and the text goes on.
    EXPECT_EQ(Read(*Make("<rsx link=''/><rsx link='none.rsaf@Anim'/>x")), "x");

    const std::string oldPath = files::writablePath();
    const TemporaryFolder folder;
    // The flat files are made in a temporary folder, so the path has to change before they are
    // created. It is put back at the end because it is shared by the whole program.
    files::setWritablePath(folder.path());
    RSX::FlatWriter::InitFlatFilesMap();
    ASSERT_TRUE(RSX::FlatWriter::CreateFlatFiles());
    loadFrames("NetworkIcon_pkm");
    // The icon takes 40 of the 41 points, which leaves too little for the x.
    label = Make("<rsx link='rsx%_%anims%_%NetworkIcon.rsaf@icon' width='40'/>x", 41);
    EXPECT_EQ(Read(*label), "*|x"); // its width counts for the lines
    // The player moves on only while it is on a running stage; half a second must take it past its
    // first frame.
    stage.show(label);
    stage.run(0.5);
    const auto* player = dynamic_cast<const RSX::FlatPlayer*>(label->GetLines()[0]->children()[0].get());
    EXPECT_TRUE(player && player->IsLooped() && player->GetCurrentFrameIndex() > 0);
    files::setWritablePath(oldPath);
}

TEST_F(RichText, AsksTheFactoryForObjects)
{
    // The factory reads side from the element, though it is written on the tag around it:
    // attributes are handed down. The blanks around the id don't matter. Were side not found, the
    // box would be 1 wide instead of 30.
    const label::ObjectFactory factory = {{"box", [](const label::internal::Element& element) {
                                               Node* box = Node::create();
                                               box->setContentSize({element.GetFloat("side", 1), 10});
                                               return box;
                                           }}};
    BLLabel* label = Make();
    label->SetText("<s side='30'><object id=' box '/></s>", &factory);
    EXPECT_EQ(label->contentSize(), Size(30, 10));
}

TEST_F(RichText, DoesNothingForTheSameText)
{
    BLLabel* label = Make("text");
    // Holding the old line keeps its address in use, so a rebuilt line can't pass for the same one
    // by chance.
    const RefPtr<Node> line = label->GetLines()[0];
    label->setContentSize({200, 100});
    label->SetText("text");
    EXPECT_EQ(label->GetLines()[0], line);
    // The lines stay, but setting the text again takes back the size given from outside.
    EXPECT_EQ(label->contentSize(), line->contentSize());
    label->SetTextColor(Color4B::Red);
    // A new colour alone doesn't rebuild the lines. The next SetText does, even with the same
    // text, as the look has changed.
    EXPECT_EQ(label->GetLines()[0], line);
    label->SetText("text");
    EXPECT_EQ(Read(*label), "text{20 ff0000}");
}

TEST_F(RichText, StandsInALargerLabelByItsAlignment)
{
    BLLabel* label = Make("text");
    const Size size = label->contentSize();
    const Node* root = label->children()[0].get();
    label->setContentSize(size + Size(100, 20));
    // Half of the spare 100 by 20: the text is centred both ways unless told otherwise.
    EXPECT_EQ(root->position(), Vec2(50, 10));
    label->SetAlignment(HAlign::Right);
    label->SetVerticalAlignment(VAlign::Top);
    label->SetText("texts");
    label->setContentSize(label->contentSize() + Size(100, 20));
    // Right and top take the whole spare room, so the offset is 100 by 20 instead of half of it.
    EXPECT_EQ(label->children()[0]->position(), Vec2(100, 20));
}

TEST_F(RichText, TakesThePlaceOfAPlainLabel)
{
    // Differs from Make's look in font, size and colour and has its own place and anchor, so each
    // value taken over can be told from a default.
    Label* plain = Label::createWithTTF(TtfConfig{c_titleFont, 30}, "plain", HAlign::Left, 300);
    plain->setPosition(100, 200);
    plain->setAnchor({0, 1});
    plain->setTextColor(Color4B::Red);
    stage.scene().addChild(plain);
    BLLabel* label = BLLabel::createWithReplace(plain);
    label->SetText("rich");
    // The plain label is hidden, and the new one stands under the same parent.
    EXPECT_FALSE(plain->isVisible());
    EXPECT_EQ(label->parent(), &stage.scene());
    EXPECT_EQ(label->position(), Vec2(100, 200));
    EXPECT_EQ(label->anchor(), Vec2(0, 1));
    EXPECT_EQ(Read(*label), "rich{30 ff0000}");
}

// Runs its test once per screen size. The scale is shared by the whole program, so the destructor
// sets it back to 1 for the tests that follow.
class Screens : public RichText, public testing::WithParamInterface<Size>
{
protected:
    ~Screens() override { Reader::resolutionScale = 1; }
};
INSTANTIATE_TEST_SUITE_P(RichText, Screens, testing::Values(Size(1366, 768), Size(1440, 1080)));

TEST_P(Screens, Picture)
{
    // Sets the scale of the layouts and keeps it for the sizes below: 1 for a height of 768, and
    // 1080 / 768 = 1.40625 for the other.
    const float s = Reader::resolutionScale = GetParam().height / 768;
    Director::instance().view().resize(int(GetParam().width), int(GetParam().height));
    loadFrames("buildings_rsx1_pkm");
    stage.scene().addChild(ColorLayer::create({226, 205, 160, 255}));

    const std::string text =
        "Bring <s color='c02010'>20 <img src='icon_resource_1_small' inline='true'/> logs</s> to the mill before "
        "<s size='1.5'>nightfall</s>, and <s color='206020'>200 <img src='icon_resource_2_small' inline='true'/></s> "
        "to the castle.<br/><br/><s asize='18' color='704020'>Small print: the soldiers eat "
        "first.</s><br/><img src='icon_star'/><img src='icon_star' scale='0.7'/><img src='icon_star' scale='0.5'/> "
        "<rsx link='rsx%_%anims%_%Explosion@Anim' scale='0.4'/> done";
    const HAlign alignments[] = {HAlign::Left, HAlign::Center, HAlign::Right};
    for (int i = 0; i < 3; ++i)
    {
        BLLabel* label = BLLabel::create(c_labelFont, 26 * s, {60, 40, 20});
        LabelConfig plain;
        plain.outline = false;
        label->SetLabelConfig(plain);
        label->SetAlignment(alignments[i]);
        label->SetDimensions(Size(300, 0) * s, ResizeMode::FixedWidth);
        label->SetText(text);
        label->setAnchor({0.5f, 0.5f});
        // Puts the labels in the middle of three equal columns; at a width of 1366 the centres are
        // near 228, 683 and 1138.
        label->setPosition(GetParam().width * (float(i) + 0.5f) / 3, GetParam().height * 0.6f);
        stage.scene().addChild(Node::create());
        // Drawn behind the words to show how far the label reaches. It copies the label's size, so
        // it has to come after SetText.
        Node* field = ColorLayer::create({240, 225, 190, 255}, label->contentSize());
        label->addChild(field, -1);
        stage.scene().addChild(label);
    }
    BLLabel* outlined = BLLabel::create(c_labelFont, 40 * s, Color3B::White);
    outlined->SetText("Victory! <img src='icon_resource_0_medium'/> <s color='ffd040'>+120</s>");
    outlined->setPosition(GetParam().width * 0.3f, 20 * s);
    stage.scene().addChild(outlined);
    stage.step(3);
    stage.shot("text");
}
