/*
 * Reads a tree of nodes as a player sees it: finds nodes by a word, measures what is left of them
 * after clipping, describes them and reports faults in their layout. Collect gathers the nodes in
 * drawing order, on which the rest relies: later means on top, so a reversed list starts with the
 * topmost. Boxes are compared in world coordinates. No state is kept between calls, and the
 * pointers in the results own nothing, so they are good only while the tree stands.
 */
#include "Screen.h"

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ScrollView.h"
#include "utils/Localization.h"

#include <algorithm>
#include <cctype>

using namespace engine;

namespace screen
{
namespace
{
using Nodes = std::vector<Node*>;

// Overlaps and overhangs up to this size are let pass.
constexpr float c_tolerance = 2;     // points
constexpr float c_lineMargin = 0.2f; // of a line's height, above and below its letters

template <class T>
bool IsA(const Node* node)
{
    return dynamic_cast<const T*>(node) != nullptr;
}

bool IsText(const Node* node)
{
    return IsA<Label>(node) || IsA<label::BLLabel>(node);
}

bool IsWordLetter(char c)
{
    // Without the cast a byte of a UTF-8 letter may be negative, for which isalnum is undefined.
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

bool IsKey(std::string_view word)
{
    // The length keeps a bare prefix from counting as a key.
    return word.size() > 2 && (word.starts_with("T_") || word.starts_with("M_"));
}

std::string Spelt(const std::string& what)
{
    return IsKey(what) ? tr(what) : what;
}

bool HoldsWords(const std::string& text, const std::string& words)
{
    // "Level 10" holds "10" but not "1", as a word letter follows. After such a miss the search
    // goes on one character further. At the end of the text the index equals its size, where
    // std::string yields a null character, which is no word letter. Empty words match nothing.
    for (size_t at = text.find(words); at != std::string::npos && !words.empty(); at = text.find(words, at + 1))
        if ((at == 0 || !IsWordLetter(text[at - 1])) && !IsWordLetter(text[at + words.size()]))
            return true;
    return false;
}

std::string ClassOf(const Node& node)
{
    const std::string name = className(node);
    // Without a colon rfind gives npos, and adding 1 wraps it to 0, so the whole name stays.
    return name.substr(name.rfind(':') + 1);
}

/// In the order of drawing. The words of a rich label are no nodes of their own.
void Collect(Node* node, bool hiddenToo, Nodes& nodes)
{
    // An invisible node takes its whole branch with it, unless hidden ones are wanted too.
    if (!node || !(hiddenToo || node->isVisible()))
        return;
    // Only texts are dropped for being transparent; any other node stays in the list.
    if (hiddenToo || node->displayedOpacity() > 0 || !IsText(node))
        nodes.push_back(node);
    if (!IsA<label::BLLabel>(node))
        for (const RefPtr<Node>& child : node->children())
            Collect(child.get(), hiddenToo, nodes);
}

Rect LettersOf(const Label& label)
{
    const Size box = label.contentSize();
    const Size text = label.textSize();
    const float margin = label.lineHeight() * c_lineMargin;
    // The alignment's value shares out the free room: a text 60 wide in a box 100 wide starts at
    // 0, 20 or 40 for the values 0, 1 and 2. Vertically 0 puts it at the top, since y grows
    // upwards. With a line height of 20 the margin takes 4 off above and below.
    return {(box.width - text.width) * float(label.horizontalAlignment()) / 2,
            (box.height - text.height) * (1 - float(label.verticalAlignment()) / 2) + margin, text.width,
            std::max(text.height - 2 * margin, 0.0f)};
}

void CollectWords(const Node& node, std::vector<const Label*>& words)
{
    if (const auto* label = dynamic_cast<const Label*>(&node); label && !label->string().empty())
        words.push_back(label);
    for (const RefPtr<Node>& child : node.children())
        CollectWords(*child, words);
}

Rect WholeBoxOf(const Node& node)
{
    std::vector<const Label*> words;
    if (IsText(&node))
        CollectWords(node, words);
    // Stays empty for a node that is no text and for a text without letters; both fall back to the
    // node's own size.
    std::optional<Rect> letters;
    for (const Label* word : words)
    {
        const Rect box = word->nodeToWorld().apply(LettersOf(*word));
        letters = letters ? letters->unite(box) : box;
    }
    return letters.value_or(node.nodeToWorld().apply(Rect(Vec2::Zero, node.ownSize())));
}

/// What the lists and clipping nodes around a node let through.
Rect OpeningOf(const Node& node)
{
    constexpr float c_far = 1e5f;
    // Starts so wide that it limits nothing in practice; each clipping ancestor then narrows it.
    // The node's own clipping doesn't count, as the walk begins at its parent.
    Rect opening{-c_far, -c_far, 2 * c_far, 2 * c_far};
    for (const Node* above = node.parent(); above; above = above->parent())
    {
        if (const auto* list = dynamic_cast<const ScrollView*>(above); list && list->isClippingToBounds())
            opening = opening.intersection(WholeBoxOf(*list));
        if (const auto* clip = dynamic_cast<const ClippingRectNode*>(above); clip && clip->isClippingEnabled())
            opening = opening.intersection(clip->nodeToWorld().apply(clip->clippingRegion()));
    }
    return opening;
}

bool IsInView(const Node* node)
{
    // A part in view is enough.
    return WholeBoxOf(*node).intersects(OpeningOf(*node).intersection(WholeScreen()));
}

bool IsFilledText(const Node* node)
{
    return IsText(node) && TextOf(*node).find_first_not_of(" \n") != std::string::npos;
}

Nodes Only(Nodes nodes, bool (*wanted)(const Node*))
{
    std::erase_if(nodes, [&](const Node* node) { return !wanted(node); });
    return nodes;
}

/// Topmost first.
Nodes FindAll(Node* root, const std::string& what)
{
    Nodes nodes = Shown(root);
    // What has no size of its own, as many windows, is seen by what it holds.
    std::erase_if(nodes, [&](Node* node) { return !Is(*node, what) || std::ranges::none_of(Shown(node), IsInView); });
    std::ranges::reverse(nodes);
    // Must come after the reversal: being stable, it keeps the topmost first within both groups. A
    // label "OK" thus comes before one that says "OK then", even if it lies beneath. Nodes that
    // are no texts rank with the whole matches.
    std::ranges::stable_partition(nodes, [&](Node* node) { return !IsText(node) || TextOf(*node) == Spelt(what); });
    return nodes;
}

Node* WindowOf(const Node& node)
{
    // The search begins at the parent, so a window is never given as its own window.
    Node* window = node.parent();
    while (window && !IsA<CCBElement>(window))
        window = window->parent();
    return window;
}

bool HasFace(const Node* node)
{
    // Null is allowed and has no face, which Judge relies on for texts without a button.
    const auto* button = dynamic_cast<const ControlButton*>(node);
    return button && button->currentBackground() && button->currentBackground()->displayedOpacity() > 0;
}

/// The tooltip that a node is part of, or null. One may lie over anything.
const Node* HintOf(const Node& node)
{
    for (const Node* above = node.parent(); above; above = above->parent())
        if (ClassOf(*above).find("Tooltip") != std::string::npos || above->name().ends_with("Popup"))
            return above;
    return nullptr;
}

bool Overlap(const Rect& a, const Rect& b)
{
    const Rect common = a.intersection(b);
    // Both sides must exceed the tolerance: a common strip of 50 by 2 points is no overlap.
    return common.width > c_tolerance && common.height > c_tolerance;
}

bool Leaves(const Rect& inner, const Rect& outer)
{
    const Rect common = inner.intersection(outer);
    // Of a box 100 wide, 98 points inside are enough; with 97 it leaves.
    return inner.width - common.width > c_tolerance || inner.height - common.height > c_tolerance;
}

/// A small button may stand on a large one, as the "i" on a card.
bool StandsOn(const Rect& small, const Rect& large)
{
    // The area must be less than a quarter: 20 by 20 may stand on 50 by 50, since 1600 is below
    // 2500, but 40 by 40 may not.
    return large.contains(small.center()) && small.width * small.height * 4 < large.width * large.height;
}

/// The first word of a text that wasn't meant for a player; empty when there is none.
std::string RawPartOf(const std::string& text)
{
    if (text.find("[Init me!]") != std::string::npos)
        return "[Init me!]";
    // Goes from word to word, skipping one separator each time. "%name%" gives an empty word at
    // the first percent sign, then "name" with a sign on both sides, and is returned whole. "50%
    // off" passes, because a space follows the sign.
    for (size_t at = 0, end = 0; at < text.size(); at = end + 1)
    {
        for (end = at; IsWordLetter(text[end]);)
            ++end;
        const std::string word = text.substr(at, end - at);
        if (IsKey(word))
            return word;
        const bool followsPercent = at > 0 && text[at - 1] == '%';
        const bool isName = !word.empty() && std::isalpha(static_cast<unsigned char>(word[0]));
        if (followsPercent && isName && (text[end] == '%' || word == "s" || word == "d"))
            return "%" + word + (text[end] == '%' ? "%" : "");
    }
    return {};
}

template <class Visit>
void EachPair(const Nodes& nodes, Visit visit)
{
    // Each pair comes once, the node drawn earlier first, so the second is the one on top.
    for (size_t i = 0; i < nodes.size(); ++i)
        for (size_t k = i + 1; k < nodes.size(); ++k)
            visit(*nodes[i], *nodes[k]);
}
} // namespace

bool IsWithin(const Node* node, const Node* ancestor)
{
    // Ends at the ancestor or at null, so a null on either side gives false.
    while (node && node != ancestor)
        node = node->parent();
    return node != nullptr;
}

Nodes Shown(Node* root)
{
    Nodes nodes;
    Collect(root, false, nodes);
    return nodes;
}

Rect WholeScreen()
{
    return {Vec2::Zero, Director::instance().winSize()};
}

bool Is(const Node& node, const std::string& what)
{
    // A key is translated only for the comparison with a text; name and class must equal the word
    // as given.
    return node.name() == what || (IsText(&node) && HoldsWords(TextOf(node), Spelt(what))) || ClassOf(node) == what;
}

Node* Find(Node* root, const std::string& what)
{
    const Nodes found = FindAll(root, what);
    return found.empty() ? nullptr : found.front();
}

Node* Find(Node* root, const std::string& where, const std::string& what)
{
    if (where.empty())
        return Find(root, what);
    for (Node* place : FindAll(root, where))
    {
        // From a text the search widens parent by parent up to its window, so the button in the
        // same row is met before those of other rows. Any other place is searched just once, as it
        // is its own limit.
        const Node* widest = IsText(place) && WindowOf(*place) ? WindowOf(*place) : place;
        for (; IsWithin(place, widest); place = place->parent())
            if (Node* found = Find(place, what))
                return found;
    }
    return nullptr;
}

std::string WhyUnseen(Node* root, const std::string& what)
{
    Nodes nodes;
    Collect(root, true, nodes);
    std::erase_if(nodes, [&](const Node* node) { return !Is(*node, what); });
    if (nodes.empty())
        return "is not there";
    // One match that is visible and not transparent is enough to blame its position.
    const auto isShown = [](const Node* node) { return node->isVisibleOnStage() && node->displayedOpacity() > 0; };
    return std::ranges::any_of(nodes, isShown) ? "is outside the screen or scrolled out of its list" : "is hidden";
}

std::string TextOf(const Node& node)
{
    if (const auto* label = dynamic_cast<const Label*>(&node))
        return label->string();
    if (const auto* box = dynamic_cast<const EditBox*>(&node))
        return box->text();

    std::string text;
    for (const RefPtr<Node>& child : node.children())
    {
        const std::string more = child->isVisible() ? TextOf(*child) : "";
        // "Gold" and "50" become "Gold 50"; a space already there isn't doubled.
        const bool needsGap = !text.empty() && !more.empty() && text.back() != ' ' && more.front() != ' ';
        text += (needsGap ? " " : "") + more;
    }
    return text;
}

Rect BoxOf(const Node& node)
{
    // The edge of the screen isn't applied, or Judge could never see a text leave it.
    return WholeBoxOf(node).intersection(OpeningOf(node));
}

Control* ButtonOf(Node& node)
{
    for (Node* above = &node; above; above = above->parent())
        if (auto* button = dynamic_cast<Control*>(above))
            return button;
    if (!IsText(&node))
        return nullptr;

    // A caption may lie beside its button in the tree, so what is shown under the same parent is
    // searched by place. The last hit wins, being drawn on top.
    Control* below = nullptr;
    for (Node* other : Shown(node.parent()))
        if (IsA<Control>(other) && BoxOf(*other).contains(BoxOf(node).center()))
            below = static_cast<Control*>(other);
    return below;
}

std::string Describe(const Node& node)
{
    std::string name = node.name().empty() ? ClassOf(node) : node.name();
    if (IsText(&node))
        name = '"' + TextOf(node) + "\" (" + name + ")";
    const Node* window = IsA<CCBLayer>(&node) ? nullptr : WindowOf(node);
    return window ? name + " of " + ClassOf(*window) : name;
}

std::string Summary(Node* root)
{
    constexpr size_t c_longestLine = 1200;
    if (!root)
        return "no scene";
    std::string windows, buttons, texts;
    const Nodes nodes = Shown(root);
    // Backwards, so that the cut to the longest line drops what lies lowest.
    for (auto node = nodes.rbegin(); node != nodes.rend(); ++node)
    {
        const auto* button = dynamic_cast<Control*>(*node);
        if (IsA<CCBLayer>(*node))
            windows += " " + ClassOf(**node);
        else if (button && IsInView(button))
            buttons +=
                " " + (button->name().empty() ? "?" : button->name()) + (button->isEnabled() ? "" : "(disabled)");
        else if (IsFilledText(*node) && IsInView(*node))
            texts += " \"" + TextOf(**node) + '"';
    }
    return ClassOf(*root) + ", topmost first\n  windows:" + windows +
           "\n  buttons:" + buttons.substr(0, c_longestLine) + "\n  texts:" + texts.substr(0, c_longestLine);
}

std::vector<std::string> Judge(Node& scene, Node& window)
{
    std::vector<std::string> faults;
    // Raw texts are sought in the whole scene, the other faults only in the window.
    for (const Node* text : Only(Only(Shown(&scene), IsFilledText), IsInView))
        if (const std::string raw = RawPartOf(TextOf(*text)); !raw.empty())
            faults.push_back("The text " + Describe(*text) + " shows the raw " + raw);

    const Nodes texts = Only(Shown(&window), IsFilledText);
    for (Node* text : texts)
    {
        const Rect box = BoxOf(*text);
        // A list or clipping node has cut this text off entirely.
        if (box.width <= 0 || box.height <= 0)
            continue;
        // What is wholly outside waits there, as a panel that slides in.
        if (box.intersects(WholeScreen()) && Leaves(box, WholeScreen()))
            faults.push_back("The text " + Describe(*text) + " leaves the screen");
        const Control* button = ButtonOf(*text);
        // A text whose centre lies outside its button, such as a label below an icon, isn't held
        // to the button's box.
        if (HasFace(button) && BoxOf(*button).contains(box.center()) && Leaves(box, BoxOf(*button)))
            faults.push_back("The text " + Describe(*text) + " leaves its button");
    }
    EachPair(Only(texts, IsInView), [&](const Node& a, const Node& b) {
        // Texts are compared only within the same tooltip, or when neither is in one; a tooltip
        // may cover the window's texts.
        if (Overlap(BoxOf(a), BoxOf(b)) && HintOf(a) == HintOf(b))
            faults.push_back("The texts " + Describe(a) + " and " + Describe(b) + " overlap");
    });
    EachPair(Only(Only(Shown(&window), HasFace), IsInView), [&](const Node& a, const Node& b) {
        // Only the later drawn button may be the small one; a large one over a small one is a
        // fault.
        if (Overlap(BoxOf(a), BoxOf(b)) && !StandsOn(BoxOf(b), BoxOf(a)))
            faults.push_back("The buttons " + Describe(a) + " and " + Describe(b) + " overlap");
    });
    return faults;
}

} // namespace screen
