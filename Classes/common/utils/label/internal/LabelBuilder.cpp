/*
 * Breaks a text into lines and places them. AddElement and AddLabel are called in reading order
 * and append to the last line, the only open one, while m_usedWidth tells how much of it is taken.
 * EndLine opens the next line or, when ellipsizing, ends the text, after which further words and
 * pictures from AddWord and AddPicture are dropped. Words wait as strings beside a label that
 * lends them its style; Finish turns them into nodes, lays out each line and stacks the lines.
 */
#include "common/utils/label/internal/LabelBuilder.h"

#include "common/RSX/RSXModel.h"
#include "common/RSX/RSXObject.h"
#include "common/ccb/Layout.h"
#include "common/utils/StringUtils.h"
#include "common/utils/label/internal/Element.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Utf8.h"
#include "engine/layout/Reader.h"
#include "engine/render/Sprite.h"
#include "engine/text/GlyphAtlas.h"
#include "flat/RSXFlatPlayer.h"

#include <algorithm>

using engine::HAlign;
using engine::Label;
using engine::Node;
using engine::Rect;
using engine::RefPtr;
using engine::Size;
using engine::VAlign;
using engine::Vec2;

namespace label::internal
{
namespace
{
constexpr const char* c_ellipsis = "\u2026";
constexpr float c_largestFont = 512; // pixels; texts may come from outside

constexpr std::string_view c_blanks = " \t";
constexpr std::string_view c_marks = ",!?;. \t"; // a word ends behind them

bool IsMark(std::string_view word)
{
    // A lone blank is a mark, too: after a comma, SplitWords hands it over as a piece of its own.
    return word.find_first_not_of(c_marks) == std::string_view::npos;
}

/// Calls the function for each word, with the blanks and marks behind it. `blanksLead`: with the blanks before it.
template <class Function>
void SplitWords(const std::string& text, bool blanksLead, Function&& add)
{
    // "one, two" gives "one,", " " and "two", or "one," and " two" when blanks lead. Line feeds
    // end a word but are dropped. Going byte by byte is fine in UTF-8, as no byte of a longer
    // character equals one of these marks.
    std::string word;
    const auto end = [&] {
        if (!word.empty())
            add(std::exchange(word, {}));
    };
    for (size_t at = 0; at < text.size(); ++at)
    {
        const char c = text[at];
        const bool mayEnd = c_marks.find(c) != std::string_view::npos && !engine::isInsideNumber(text, at);
        const bool isBlank = mayEnd && c_blanks.find(c) != std::string_view::npos;
        const bool isLineFeed = c == '\n' || c == '\r';
        if (isBlank && blanksLead)
            end();
        if (!isLineFeed)
            word += c;
        if (isLineFeed || (mayEnd && !(isBlank && blanksLead)))
            end();
    }
    end();
}

/// How many bytes of a text fit into a width.
size_t FittingPart(const Label& look, const std::string& text, float width)
{
    // Kerning is added behind a glyph, so it counts only when another follows. With advances of
    // 10, a kerning of 1 and a width of 32, three glyphs fit: they end at 10, 21 and 32.
    float used = 0;
    std::string_view rest = text;
    while (!rest.empty())
    {
        // Taken before the glyph is read, so a cut here never splits a character.
        const size_t at = text.size() - rest.size();
        const float advance = look.glyphAtlas()->glyph(engine::utf8::next(rest)).advance;
        if (used + advance > width)
            return at;
        used += advance + look.additionalKerning();
    }
    return text.size();
}

Node* MakeAnimation(const std::string& link)
{
    RSX::AnimationLink names;
    names.FromString(utils::string::replace(link, "%_%", "/"));
    if (names.model.empty() || names.clip.empty())
        return nullptr;

    if (names.model.ends_with(".rsaf"))
    {
        RSX::FlatPlayer* player = RSX::FlatPlayer::Create(names);
        if (player)
            player->PlayCurrentAnimation(RSX::Player::Looped, 0);
        return player;
    }
    const bool isWhole = names.model.ends_with(".rsa");
    // A link may leave out the extension, which is added here.
    RSX::Object* object = RSX::Object::create(isWhole ? names.model : names.model + ".rsa");
    object->PlayAnimation(names.clip, RSX::Player::Looped);
    return object;
}

/// The part of the room that lies below something aligned in it.
float LowerPart(VAlign alignment)
{
    return alignment == VAlign::Top ? 1.0f : alignment == VAlign::Bottom ? 0.0f : 0.5f;
}

Node* MakeHolder()
{
    Node* node = Node::create();
    // Without cascading in each holder, the label's colour and opacity would stop here and not
    // reach the words.
    node->setCascadeColor(true);
    node->setCascadeOpacity(true);
    return node;
}
} // namespace

// The settings are kept by reference and must outlive the builder.
LabelBuilder::LabelBuilder(const TextSettings& settings, const ObjectFactory* factory)
    : m_settings(settings),
      m_factory(factory)
{
}

// What a text is made of

void LabelBuilder::AddElement(const std::string& name, const Element& element)
{
    // Names not handled below, such as that of a span, add nothing themselves; their attributes
    // take effect when Element looks outwards from what they contain.
    const float scale = element.GetFloat("scale", 1) * engine::Reader::resolutionScale;
    if (name == "br")
    {
        AddBreak(element);
    }
    else if (name == "img")
    {
        if (Node* picture = utils::image::CreateSpriteWithId(element.GetString("src")))
        {
            const float width = picture->contentSize().width;
            picture->setScale(scale);
            AddPicture(picture, width, element);
        }
        else if (!element.GetString("src").empty())
        {
            m_lines.back().push_back({{}, {}, engine::Sprite::create(), true}); // takes no room
        }
    }
    else if (name == "rsx")
    {
        if (Node* animation = MakeAnimation(element.GetString("link")))
        {
            // Has to come before the bounding box is read, so that the default width is the scaled
            // one.
            animation->setScale(scale);
            AddPicture(animation, element.GetFloat("width", animation->boundingBox().width), element);
        }
    }
    else if (name == "object" && m_factory)
    {
        const auto found = m_factory->find(element.GetString("id"));
        if (Node* object = found != m_factory->end() ? found->second(element) : nullptr)
            AddPicture(object, object->boundingBox().width, element);
    }
}

void LabelBuilder::AddLabel(const std::string& text, const Element& element)
{
    const RefPtr<Label> look = MakeLook(element);
    // One look serves the whole piece of text, which lets PutWords join its words. In
    // right-aligned text blanks lead, as a blank at a line's end would push the words off the
    // right edge.
    if (look)
        SplitWords(text, m_settings.alignment == HAlign::Right, [&](std::string word) { AddWord(look, word); });
}

RefPtr<Label> LabelBuilder::MakeLook(float size, const engine::Color4B& color) const
{
    // Negative sizes and those that are no number become 0.
    const float pixels = size > 0 ? std::min(size, c_largestFont) : 0;
    Label* look = Label::createWithTTF("", m_settings.fontName, pixels);
    if (look)
    {
        look->setTextColor(color);
        UpdateLabel(look, "", m_settings.config);
    }
    return look;
}

RefPtr<Label> LabelBuilder::MakeLook(const Element& element) const
{
    const float absolute = element.GetFloat("asize", 0) * engine::Reader::resolutionScale;
    // A missing or unreadable "asize" is 0 and leaves the usual size. The factor applies to
    // either: an "asize" of 20 with a "size" of 1.5 gives 30 layout units, even if the factor
    // stands on an outer span.
    const float size = absolute != 0 ? absolute : m_settings.fontSize;
    return MakeLook(size * element.GetFloat("size", 1), element.GetColor("color", m_settings.textColor));
}

// Filling lines

void LabelBuilder::AddBreak(const Element& element)
{
    if (m_isOver)
        return;
    if (m_lines.back().empty())
        PutWords(MakeLook(element), " "); // an empty line has a height, too
    EndLine();
}

void LabelBuilder::AddPicture(Node* node, float width, const Element& element)
{
    if (TakeRoom(width))
        m_lines.back().push_back({{}, {}, node, !element.GetBool("inline", false)});
}

void LabelBuilder::AddWord(const RefPtr<Label>& look, std::string word)
{
    const float limit = m_settings.maxWidth;
    if (limit <= 0)
        return PutWords(look, word);
    // With a limit of 100 and 70 used, a word 50 wide moves to a new line as a whole. One 250 wide
    // is wider than any line and is cut instead: about 30 go here, 100 on each of the next two
    // lines, and the last 20 on a fourth. EndLine ends the loop when ellipsizing.
    while (!m_isOver)
    {
        look->setString(word);
        const float width = look->contentSize().width;
        if (IsMark(word) && m_usedWidth > 0 && m_usedWidth + width > limit)
            return HangMark(look, word);
        const size_t head = width > limit ? FittingPart(*look, word, limit - m_usedWidth) : 0;
        // Not even one glyph fits behind what is there, so the word is tried again on an empty
        // line.
        if (width > limit && head == 0 && m_usedWidth > 0)
        {
            EndLine();
            continue;
        }
        // Here the word is either narrow enough for a line or has to stay whole. On an empty line
        // too narrow for a single glyph it is placed nevertheless, as the loop would never end
        // otherwise.
        if (head == 0 || head == word.size())
        {
            if (TakeRoom(width))
                PutWords(look, word);
            return;
        }
        // The used width isn't updated for the head; HangMark or EndLine sets it right after.
        PutWords(look, word.substr(0, head));
        word.erase(0, head);
        if (IsMark(word))
            return HangMark(look, word);
        EndLine();
    }
}

/// Marks stay with the word before them, and no line begins with a blank.
void LabelBuilder::HangMark(const RefPtr<Label>& look, const std::string& mark)
{
    if (mark.find_first_not_of(c_blanks) != std::string::npos)
        PutWords(look, mark);
    // The line counts as full, so the next word starts a new one although the mark may stick out.
    m_usedWidth = m_settings.maxWidth;
}

void LabelBuilder::PutWords(const RefPtr<Label>& look, const std::string& words)
{
    if (m_isOver || !look)
        return;
    Line& line = m_lines.back();
    // Looks are compared by identity: equal styles from two pieces of text stay separate items.
    if (!line.empty() && line.back().look == look)
        line.back().words += words;
    else
        line.push_back({look, words, {}, true});
}

bool LabelBuilder::TakeRoom(float width)
{
    const bool fits = m_settings.maxWidth <= 0 || m_usedWidth + width <= m_settings.maxWidth;
    // An item too wide for any line stays on an empty one, which avoids a blank line before it.
    if (!m_isOver && !fits && m_usedWidth > 0)
        EndLine();
    m_usedWidth += width;
    // Read after EndLine, which may just have ended the text; the caller must then drop its item.
    return !m_isOver;
}

void LabelBuilder::EndLine()
{
    if (m_settings.ellipsize)
    {
        // PutWords refuses once the text is over, so the ellipsis goes in before the flag is set.
        // It has the text's usual look, not that of the span it cuts off.
        PutWords(MakeLook(m_settings.fontSize, m_settings.textColor), c_ellipsis);
        m_isOver = true;
        return;
    }
    m_lines.emplace_back();
    m_usedWidth = 0;
}

// Placing

Node* LabelBuilder::Finish()
{
    Node* root = MakeHolder();
    for (Line& line : m_lines)
    {
        Node* node = LayOut(line);
        node->setPositionY(-float(root->childCount())); // the order from top to bottom
        root->addChild(node);
    }
    // The cast needs both enums to number their values alike; a value beyond the last one is
    // centred.
    const bool isKnown = ENGINE_ASSERT(m_settings.alignment <= HAlign::Right, "Cant be");
    const auto alignment = Layout::HorizontalAlignment(isKnown ? m_settings.alignment : HAlign::Center);
    Layout::DoLayout(root, Layout::Direction::Vertical, alignment, Layout::VerticalAlignment::Center,
                     Layout::ResizeBehavior::ResizeParent, m_settings.lineSpacing);
    return root;
}

/// Puts the parts of a line side by side: words on one baseline, pictures at their middle.
Node* LabelBuilder::LayOut(Line& line) const
{
    Node* result = MakeHolder();
    // Heights are first measured from the baseline at 0. Words 30 high with their baseline at 8
    // span -8 to 22, so their middle is 7. A picture 40 high then spans -13 to 27. As the tallest
    // it defines the line, and a shift of 13 brings it to 0 and the words to 5.
    float wordsMiddle = 0; // the average
    float looks = 0;
    for (Item& item : line)
    {
        if (item.look)
        {
            // Items can share a look, so its string is set and copied for each one in turn.
            item.look->setString(item.words);
            item.node = CopyLabel(item.look.get());
            wordsMiddle += item.node->contentSize().height * 0.5f - GetLabelBaseline(item.look.get());
            ++looks;
        }
        result->addChild(item.node.get());
    }
    // A line without words would divide by zero; its pictures are centred on 0.
    wordsMiddle /= std::max(looks, 1.0f);

    float width = 0;
    float height = 0;
    float inlineHeight = 0; // of what doesn't define the line's
    Rect tallest;
    for (const Item& item : line)
    {
        const Size size = item.node->boundingBox().size();
        const float bottom = item.look ? -GetLabelBaseline(item.look.get()) : wordsMiddle - size.height * 0.5f;
        const Vec2& anchor = item.node->anchor();
        item.node->setPosition(width + size.width * anchor.x, bottom + size.height * anchor.y);
        width += size.width;
        float& highest = item.definesHeight ? height : inlineHeight;
        highest = std::max(highest, size.height);
        if (size.height > tallest.height)
            tallest = {0, bottom, size.width, size.height};
    }
    // Inline items count only where nothing else gives a height. Otherwise a taller one sticks
    // out: 50 high in a line of 30, centred, it starts at -10.
    height = height > 0 ? height : inlineHeight;
    result->setContentSize({width, height});

    // The tallest one is aligned; all others keep their place beside it.
    const float shift = (height - tallest.height) * LowerPart(m_settings.verticalAlignment) - tallest.y;
    for (const Item& item : line)
        item.node->setPositionY(item.node->positionY() + shift);
    return result;
}
} // namespace label::internal
