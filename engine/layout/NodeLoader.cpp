#include "engine/base/Numbers.h"
#include "engine/layout/Fields.h"
#include "engine/layout/Reader.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/NineSlice.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/scene/Director.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/TableView.h"

#include <algorithm>

namespace engine
{

using layout::Factors;
using layout::Fields;

namespace
{

Vec2 toVec2(const layout::Vec2& v)
{
    return {v.x(), v.y()};
}

Size toSize(const layout::Size& s)
{
    return {s.w(), s.h()};
}

Rect toRect(const layout::Rect& r)
{
    return {r.x(), r.y(), r.w(), r.h()};
}

Color4B toColor(const layout::Rgba& c)
{
    return {c.r(), c.g(), c.b(), c.a()};
}

Color4B toColor(const layout::Rgba* color, const Color4B& fallback)
{
    return color ? toColor(*color) : fallback;
}

std::string toString(const flatbuffers::String* text)
{
    return text ? text->str() : std::string();
}

Size parentSize(const Node* parent)
{
    return parent ? parent->ownSize() : Director::instance().visibleSize();
}

float factor(layout::Units units, float automatic)
{
    return units == layout::Units::Auto ? automatic : units == layout::Units::TimesS ? Reader::resolutionScale : 1.0f;
}

bool isPicture(const Node& node)
{
    return dynamic_cast<const Sprite*>(&node) || dynamic_cast<const NineSlice*>(&node) ||
           dynamic_cast<const ControlButton*>(&node);
}

// Pictures

void applyBlend(const layout::Picture& picture, Blendable& node)
{
    if (picture.blend_src() || picture.blend_dst())
        node.setBlendFunc({picture.blend_src(), picture.blend_dst()});
}

/// A cached frame, or null when the picture is a file of its own.
SpriteFrame* frameOf(const layout::Picture& picture)
{
    return picture.frame() ? SpriteFrameCache::instance().get(picture.frame()->str()) : nullptr;
}

std::string fileOf(const layout::Picture& picture)
{
    return toString(picture.file() ? picture.file() : picture.frame());
}

void applyPicture(const layout::Picture& picture, Sprite& sprite)
{
    if (SpriteFrame* frame = frameOf(picture))
        sprite.setFrame(frame);
    else if (const std::string file = fileOf(picture); !file.empty())
        sprite.setTexture(file);
    if (picture.texture_rect())
        sprite.setTextureRect(toRect(*picture.texture_rect()));
    sprite.setFlippedX(picture.flip_x());
    sprite.setFlippedY(picture.flip_y());
    applyBlend(picture, sprite);
}

void applyPicture(const layout::Picture& picture, NineSlice& slice)
{
    if (SpriteFrame* frame = frameOf(picture))
        slice.initWithFrame(frame);
    else if (const std::string file = fileOf(picture); !file.empty())
        slice.initWithFile(file);
    if (const layout::Insets* insets = picture.insets())
        slice.setInsets(insets->left(), insets->top(), insets->right(), insets->bottom());
    if (picture.preferred())
        slice.setPreferredSize(toSize(*picture.preferred()));
    applyBlend(picture, slice);
}

// Texts

/// Sizes in a text are pixels at once, so `scale` is always the resolution scale.
void applyText(const layout::Text& text, Label& label, float scale)
{
    TtfConfig font{toString(text.font()), toInt(text.size() * scale)};
    if (font.file.empty())
        font.file = Label::defaultFont();
    if (!label.setTtfConfig(font))
    {
        font.file = Label::defaultFont();
        label.setTtfConfig(font);
    }
    if (text.box())
        label.setDimensions(toSize(*text.box()) * scale);
    if (text.fit())
        label.setFitSize(toSize(*text.fit()) * scale);
    label.setAlignment(HAlign(text.h()), VAlign(text.v()));
    label.setTextColor(toColor(text.color(), Color4B::White));
    if (text.line_height() > 0)
        label.setLineHeight(text.line_height() * scale);

    float kerning = text.kerning() * scale;
    if (text.outline() > 0)
    {
        label.enableOutline(toColor(text.outline_color(), Color4B::Black), text.outline() * scale);
        kerning -= 2.0f * float(label.ttfConfig().outline); // letters stand as close as without outline
    }
    label.setAdditionalKerning(kerning);
    if (text.shadow())
        label.enableShadow(toColor(text.shadow_color(), Color4B::Black), Size(toVec2(*text.shadow()) * scale));
    const std::string words = toString(text.text());
    label.setString(text.locale_key() ? Reader::translate(words) : words);
}

// Controls

void applyButton(const layout::Button& source, ControlButton& button)
{
    const auto setBackground = [&button](const layout::Picture* picture, uint32_t state) {
        if (!picture)
            return;
        NineSlice* background = NineSlice::create();
        applyPicture(*picture, *background);
        button.setBackgroundSpriteForState(background, state);
    };
    if (source.preferred())
        button.setPreferredSize(toSize(*source.preferred()));
    setBackground(source.normal(), ControlState::Normal);
    setBackground(source.highlighted(), ControlState::Highlighted);
    setBackground(source.disabled(), ControlState::Disabled);
    setBackground(source.selected(), ControlState::Selected);
    if (source.title())
    {
        Label* title = Label::create();
        applyText(*source.title(), *title, Reader::resolutionScale);
        title->setScale(1.0f / Reader::resolutionScale);
        button.setTitleForState(title, ControlState::Normal);
    }
    button.setZoomOnTouchDown(source.zoom());
    button.setEnabled(source.enabled());
}

void applyScroll(const layout::Scroll& scroll, ScrollView& view, float scale)
{
    using Direction = ScrollView::Direction;
    if (scroll.view())
    {
        view.setViewSize(toSize(*scroll.view()) * scale);
        view.setContentSize(view.viewSize());
    }
    view.setDirection(scroll.horizontal() && scroll.vertical() ? Direction::Both
                      : scroll.horizontal()                    ? Direction::Horizontal
                                                               : Direction::Vertical);
    view.setBounceable(scroll.bounce());
    view.setClippingToBounds(scroll.clip());
    view.setScrollingEnabled(scroll.scrolling());
    if (auto* table = dynamic_cast<TableView*>(&view))
        table->setFillOrder(scroll.top_down() ? TableView::FillOrder::TopDown : TableView::FillOrder::BottomUp);
}

// What all nodes have

void applySize(const Fields& fields, Node& node, const Node* parent, const Factors& factors)
{
    const layout::Node* level = fields.levelWith(&layout::Node::size);
    if (!level)
        return;
    Size size = toSize(*level->size()) * factors.size;
    if (level->size_percent())
    {
        const Size whole = parentSize(parent) / factors.scale;
        size = {whole.width * level->size()->w() / 100.0f, whole.height * level->size()->h() / 100.0f};
    }
    auto* view = dynamic_cast<ScrollView*>(&node);
    const layout::Scroll* scroll = fields.find(&layout::Node::scroll);
    if (view && !(scroll && scroll->view()))
        view->setViewSize(size);
    node.setContentSize(size);
}

void applyPosition(const Fields& fields, Node& node, const Node* parent, const Factors& factors)
{
    using layout::From;
    const layout::Node* level = fields.levelWith(&layout::Node::position);
    if (!level)
        return;
    const Vec2 place = toVec2(*level->position()) * factors.position;
    const Vec2 corner = Vec2(parentSize(parent));
    switch (level->from())
    {
    case From::BottomLeft:
        return node.setPosition(place);
    case From::BottomRight:
        return node.setPosition(corner.x - place.x, place.y);
    case From::TopLeft:
        return node.setPosition(place.x, corner.y - place.y);
    case From::TopRight:
        return node.setPosition(corner - place);
    case From::Center:
        return node.setPosition(corner * 0.5f + place);
    case From::Percent:
        return node.setPosition(corner.x * level->position()->x() / 100.0f, corner.y * level->position()->y() / 100.0f);
    }
}

void applyShape(const Fields& fields, Node& node, const Factors& factors)
{
    const layout::Vec2* scale = fields.find(&layout::Node::scale);
    if (scale)
        node.setScale(scale->x() * factors.scale, scale->y() * factors.scale);
    else if (factors.scale != 1.0f)
        node.setScale(factors.scale);
    if (const layout::Vec2* anchor = fields.find(&layout::Node::anchor))
        node.setAnchor(toVec2(*anchor));
    if (const auto ignore = fields.find(&layout::Node::ignore_anchor))
        node.setIgnoreAnchorForPosition(*ignore);
    if (const auto rotation = fields.find(&layout::Node::rotation))
        node.setRotation(*rotation);
    if (const layout::Vec2* skew = fields.find(&layout::Node::skew))
        node.setSkew(skew->x(), skew->y());
    if (const auto z = fields.find(&layout::Node::z))
        node.setZ(*z);
    if (const auto tag = fields.find(&layout::Node::tag))
        node.setTag(*tag);
}

void applyLook(const Fields& fields, Node& node)
{
    if (const auto cascade = fields.find(&layout::Node::cascade_opacity))
        node.setCascadeOpacity(*cascade);
    if (const auto cascade = fields.find(&layout::Node::cascade_color))
        node.setCascadeColor(*cascade);
    if (const layout::Rgba* color = fields.find(&layout::Node::color))
    {
        node.setColor(Color3B(toColor(*color)));
        node.setOpacity(color->a());
    }
    if (const auto opacity = fields.find(&layout::Node::opacity))
        node.setOpacity(*opacity);
    if (const layout::Rgba* added = fields.find(&layout::Node::added_color))
        node.setAddedColor(toColor(*added));
    if (const auto visible = fields.find(&layout::Node::visible))
        node.setVisible(*visible);
}

void applyBlocks(const Fields& fields, Node& node, const Factors& factors)
{
    if (const layout::Picture* picture = fields.find(&layout::Node::picture))
    {
        if (auto* sprite = dynamic_cast<Sprite*>(&node))
            applyPicture(*picture, *sprite);
        else if (auto* slice = dynamic_cast<NineSlice*>(&node))
            applyPicture(*picture, *slice);
    }
    const layout::Text* text = fields.find(&layout::Node::text);
    if (auto* label = dynamic_cast<Label*>(&node); label && text)
        applyText(*text, *label, factors.size);
    const layout::Button* button = fields.find(&layout::Node::button);
    if (auto* control = dynamic_cast<ControlButton*>(&node); control && button)
        applyButton(*button, *control);
    const layout::Scroll* scroll = fields.find(&layout::Node::scroll);
    if (auto* view = dynamic_cast<ScrollView*>(&node); view && scroll)
        applyScroll(*scroll, *view, factors.size);
    const layout::Rect* clip = fields.find(&layout::Node::clip);
    if (auto* clipping = dynamic_cast<ClippingRectNode*>(&node); clipping && clip)
    {
        const Rect region = toRect(*clip);
        clipping->setClippingRegion({region.origin() * factors.size, region.size() * factors.size});
    }
}

// Following the screen

/// Grows a limit in the directions in which one is set: 0 stands for none.
Size grownLimit(const Size& limit, const Size& by)
{
    return {limit.width > 0 ? limit.width + by.width : 0, limit.height > 0 ? limit.height + by.height : 0};
}

void grow(Node& node, const Size& by)
{
    const Size size = node.contentSize() + by;
    if (auto* label = dynamic_cast<Label*>(&node))
    {
        const Size fit = grownLimit(label->fitSize(), by);
        label->setDimensions(grownLimit(label->dimensions(), by));
        return label->setFitSize(fit);
    }
    if (auto* slice = dynamic_cast<NineSlice*>(&node))
        return slice->setPreferredSize(size);
    if (auto* button = dynamic_cast<ControlButton*>(&node))
        return button->setPreferredSize(size);
    if (auto* view = dynamic_cast<ScrollView*>(&node))
        view->setViewSize(view->viewSize() + by);
    else if (auto* clipping = dynamic_cast<ClippingRectNode*>(&node))
        clipping->setClippingRegion({Vec2(), size});
    node.setContentSize(size);
}

void applyGrowth(const Fields& fields, Node& node, const Factors& factors)
{
    constexpr Size DrawnScreen{1024, 768};
    const layout::Rect* growth = fields.find(&layout::Node::growth);
    if (!growth)
        return;
    const Size extra = Director::instance().visibleSize() / Reader::resolutionScale - DrawnScreen;
    node.setPosition(node.position() + Vec2(growth->x() * extra.width, growth->y() * extra.height) * factors.position);

    const Size by(growth->w() * extra.width, growth->h() * extra.height);
    const Size& own = node.contentSize();
    if (by == Size::Zero)
        return;
    if (!dynamic_cast<Sprite*>(&node))
        grow(node, by * factors.size);
    else if (own.width > 0 && own.height > 0)
        node.setScale(node.scaleX() + by.width / own.width * factors.scale,
                      node.scaleY() + by.height / own.height * factors.scale);
}

} // namespace

Factors Factors::of(const engine::Node& node, const Fields& fields, const Reader& reader)
{
    const float s = Reader::resolutionScale;
    const bool inside = reader.isInsideScaled();
    const float outer = inside ? 1.0f : s;
    const bool isText = dynamic_cast<const Label*>(&node);

    const auto unitsOf = [&fields](auto field, auto units) {
        const layout::Node* level = fields.levelWith(field);
        return level ? (level->*units)() : Units::Auto;
    };
    const Units scaleUnits = unitsOf(&layout::Node::scale, &layout::Node::scale_units);
    Factors result;
    result.position = factor(unitsOf(&layout::Node::position, &layout::Node::position_units), outer);
    if (isText)
    {
        // Letters are drawn at their size on the screen, to stay sharp.
        result.size = factor(unitsOf(&layout::Node::size, &layout::Node::size_units), s);
        result.scale = factor(scaleUnits, inside ? 1.0f / s : 1.0f);
        return result;
    }
    const bool keepsSize = isPicture(node);
    result.size = factor(unitsOf(&layout::Node::size, &layout::Node::size_units), keepsSize ? 1.0f : outer);
    result.scale = factor(scaleUnits, keepsSize ? outer : 1.0f);
    result.scalesChildren = inside || keepsSize || scaleUnits == Units::TimesS;
    return result;
}

Node* NodeLoader::createNode(Node*, Reader&)
{
    return Node::create();
}

void NodeLoader::onText(Node* node, Node*, const std::string& name, const std::string& value, Reader&)
{
    if (auto* owner = dynamic_cast<MemberAssigner*>(node))
        owner->onAssignCCBCustomProperty(node, name, value);
}

void NodeLoader::onNumber(Node* node, Node*, const std::string& name, float value, Reader&)
{
    if (auto* owner = dynamic_cast<MemberAssigner*>(node))
        owner->onAssignCCBCustomProperty(node, name, value);
}

void NodeLoader::onFields(Node* node, Node* parent, const Fields& fields, Reader& reader)
{
    const Factors factors = Factors::of(*node, fields, reader);
    applyBlocks(fields, *node, factors);
    applySize(fields, *node, parent, factors);
    applyShape(fields, *node, factors);
    applyPosition(fields, *node, parent, factors);
    applyGrowth(fields, *node, factors);
    applyLook(fields, *node);
}

LoaderLibrary* LoaderLibrary::defaultLibrary()
{
    static LoaderLibrary* library = [] {
        auto* result = new LoaderLibrary;
        result->add<Node>("Node");
        result->add<Layer>("Layer");
        result->add<ColorLayer>("ColorLayer");
        result->add<Sprite>("Sprite");
        result->add<NineSlice>("NineSlice");
        result->add<Label>("Label");
        result->add<ControlButton>("Button");
        result->add<ScrollView>("ScrollView");
        result->add<TableView>("TableView");
        result->add<ClippingRectNode>("ClippingRect");
        return result;
    }();
    return library;
}

} // namespace engine
