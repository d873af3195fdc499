/*
 * Turns a text with markup into a child node that holds one node for each line. The setters only
 * store settings; SetText compares them and the text with what was last built and, on a
 * difference, has BuildToFit run Build at one font size or at several falling ones. Build parses
 * the text and walks it with a visitor that feeds a LabelBuilder, which fills and places the
 * lines. Escape and Harmless stand apart and only prepare strings for such a text.
 */
#include "common/utils/label/BLLabel.h"

#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "common/utils/label/internal/Element.h"
#include "common/utils/label/internal/LabelBuilder.h"

#include <tinyxml2.h>

using engine::HAlign;
using engine::Size;
using engine::VAlign;
using utils::string::replace;

namespace label
{
namespace
{
/// Hands a parsed text to the builder, piece by piece.
class LabelVisitor final : public tinyxml2::XMLVisitor
{
public:
    explicit LabelVisitor(internal::LabelBuilder& builder) : m_builder(builder) {}

    bool VisitEnter(const tinyxml2::XMLElement& element, const tinyxml2::XMLAttribute*) override
    {
        m_builder.AddElement(element.Name(), internal::Element(&element));
        return true;
    }
    bool Visit(const tinyxml2::XMLText& text) override
    {
        // Parse wraps the whole text in an element, so the parent of a text is an element and
        // never the document.
        m_builder.AddLabel(text.Value(), internal::Element(text.Parent()->ToElement()));
        return true;
    }

private:
    internal::LabelBuilder& m_builder;
};

/// Looks for what is more than text and its style.
struct PictureFinder final : tinyxml2::XMLVisitor
{
    bool VisitEnter(const tinyxml2::XMLElement& element, const tinyxml2::XMLAttribute*) override
    {
        const std::string_view name = element.Name();
        // Returning false only keeps the walk out of this element's children. Siblings still come,
        // so a find must survive them.
        found = found || name == "img" || name == "rsx" || name == "object";
        return !found;
    }

    bool found = false;
};

// The added outer element is the root that lets bare words and several elements stand side by side
// in a text.
bool Parse(tinyxml2::XMLDocument& document, const std::string& markup)
{
    // The parser drops blanks between two tags unless they are written as an entity.
    const std::string source = "<s>" + replace(markup, "> ", ">&#32;") + "</s>";
    return document.Parse(source.c_str(), source.size()) == tinyxml2::XML_SUCCESS;
}
} // namespace

std::string Escape(const std::string& text)
{
    // The ampersand has to go first. Later it would hit the entities made below, and a "<" would
    // end up as "&amp;lt;".
    std::string result = replace(text, "&", "&amp;");
    result = replace(result, "<", "&lt;");
    result = replace(result, ">", "&gt;");
    result = replace(result, "'", "&apos;");
    return replace(result, "\"", "&quot;");
}

std::string Harmless(const std::string& markup)
{
    if (markup.find('<') == std::string::npos)
        return markup;
    tinyxml2::XMLDocument document;
    if (!Parse(document, markup))
        return Escape(markup);
    PictureFinder pictures;
    document.Accept(&pictures);
    return pictures.found ? Escape(markup) : markup;
}

BLLabel::BLLabel()
{
    setCascadeColor(true);
    setCascadeOpacity(true);
}

BLLabel* BLLabel::create(const std::string& fontName, float fontSize, const engine::Color3B& color,
                         const LabelConfig* config)
{
    BLLabel* result = create();
    result->SetFontName(fontName);
    result->SetFontSize(fontSize);
    result->SetTextColor(engine::Color4B(color));
    if (config)
        result->SetLabelConfig(*config);
    return result;
}

BLLabel* BLLabel::createWithReplace(engine::Label* label, const LabelConfig* config)
{
    BLLabel* result = create();
    result->SetFontName(label->ttfConfig().file);
    result->SetFontSize(float(label->ttfConfig().size));
    result->SetTextColor(label->textColor());
    result->SetAlignment(label->horizontalAlignment());
    result->SetVerticalAlignment(label->verticalAlignment());
    // The old label's line limit only decides whether lines wrap; the width they wrap at comes
    // from its dimensions.
    result->SetDimensions(label->dimensions(),
                          label->maxLineWidth() > 0 ? ResizeMode::FixedWidth : ResizeMode::FitText);
    if (config)
        result->SetLabelConfig(*config);
    result->setAnchor(label->anchor());
    result->setPosition(label->position());
    result->setColors(label->opacity(), label->color(), label->addedColor());
    label->setVisible(false);
    if (label->parent())
        label->parent()->addChild(result);
    return result;
}

void BLLabel::SetDimensions(const Size& size, ResizeMode mode)
{
    m_dimensions = size;
    m_resizeMode = mode;
    // SetMaxLines therefore has to come after this call.
    m_maxLines = 0;
}

void BLLabel::SetText(const std::string& text, const ObjectFactory* factory)
{
    m_settings.maxWidth = m_resizeMode == ResizeMode::FixedWidth ? m_dimensions.width : 0;
    // What a factory makes can't be compared, so a text with one is built anew each time.
    if (factory || text != m_text || m_settings != m_textSettings)
    {
        // Stored before building, so that the same broken text isn't parsed and reported again on
        // the next call.
        m_text = text;
        m_textSettings = m_settings;
        // Cleared before the children go: the pointer would dangle if the new text turns out to be
        // broken.
        m_root = nullptr;
        removeAllChildren();
        if (engine::Node* root = BuildToFit(factory))
        {
            addChild(root);
            m_root = root;
        }
    }
    // Also done when nothing was built, which takes back a larger size set since.
    if (m_root)
        setContentSize(m_root->contentSize());
}

// Tries sizes such as 20, 18 and 16.2 until the lines are few enough or the next step would reach
// the smallest size. Working on a copy keeps m_settings comparable in SetText. Spans with "asize"
// don't shrink, and the factory is asked again on each try.
engine::Node* BLLabel::BuildToFit(const ObjectFactory* factory) const
{
    constexpr float c_step = 0.9f;
    const float smallest = m_settings.fontSize * engine::Label::SmallestFit;
    for (TextSettings settings = m_settings;; settings.fontSize *= c_step)
    {
        engine::Node* root = Build(settings, factory);
        if (!root || m_maxLines <= 0 || int(root->childCount()) <= m_maxLines || settings.fontSize * c_step <= smallest)
            return root;
    }
}

engine::Node* BLLabel::Build(const TextSettings& settings, const ObjectFactory* factory) const
{
    tinyxml2::XMLDocument document(true, tinyxml2::PRESERVE_WHITESPACE);
    if (!Parse(document, m_text))
    {
        LoggerComplain("Dialogs", "Broken markup: " + m_text);
        return nullptr;
    }
    internal::LabelBuilder builder(settings, factory);
    LabelVisitor visitor(builder);
    document.Accept(&visitor);
    return builder.Finish();
}

std::vector<engine::RefPtr<engine::Node>> BLLabel::GetLines() const
{
    return m_root ? m_root->children() : std::vector<engine::RefPtr<engine::Node>>();
}

bool BLLabel::IsEmpty() const
{
    // Even an empty text has one line, since the builder starts with one; only its lack of parts
    // tells.
    return !m_root || (m_root->childCount() == 1 && m_root->children()[0]->childCount() == 0);
}

void BLLabel::setContentSize(const Size& size)
{
    if (m_root && size != contentSize())
    {
        const Size room = size - m_root->contentSize();
        // The alignments are those of the last build, so a new one shows only after SetText. With
        // a root 120 wide in a size of 200, the room is 80: the root's x is 0, 40 or 80.
        const HAlign h = m_textSettings.alignment;
        const VAlign v = m_textSettings.verticalAlignment;
        m_root->setPosition(h == HAlign::Left    ? 0
                            : h == HAlign::Right ? room.width
                                                 : room.width * 0.5f,
                            v == VAlign::Bottom ? 0
                            : v == VAlign::Top  ? room.height
                                                : room.height * 0.5f);
    }
    Node::setContentSize(size);
}
} // namespace label
