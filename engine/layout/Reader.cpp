/*
 * Builds a tree of nodes from binary layout files by recursion. Each read gets its own run, which
 * checks a file, follows the layouts its nodes embed, and lets a loader from the library, chosen
 * by class name, create and fill each node before its children are read. On the way back up, names
 * and button selectors go to the nearest scope and listeners are told. The run's list of open
 * files stops circular embedding, while a flag on the reader tells loaders whether an ancestor is
 * already scaled. One failure anywhere gives up the whole tree.
 */
#include "engine/layout/Reader.h"

#include "engine/base/FrameMemo.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/layout/Fields.h"
#include "engine/text/Label.h"

#include <algorithm>
#include <vector>

namespace engine
{

// Stays 1 until the game sets it; a frame 1536 high gives 1536 / 768 = 2.
float Reader::resolutionScale = 1.0f;

namespace
{

constexpr const char* Extension = ".ccbi";

// Made on first use and never destroyed, so it works whatever the order in which other statics
// come and go.
std::function<std::string(const std::string&)>& translator()
{
    static auto* function = new std::function<std::string(const std::string&)>;
    return *function;
}

/// Null, with a line in the log, unless the file is a whole layout.
const layout::Layout* openLayout(const std::string& file, const Data& data)
{
    if (data.empty())
        return logError("%s: no such layout", file.c_str()), nullptr;
    // A FlatBuffer starts with a 4-byte root offset and a 4-byte identifier, so with fewer than 8
    // bytes the identifier check would read past the end.
    if (data.size() < 8 || !layout::LayoutBufferHasIdentifier(data.bytes()))
        return logError("%s: no layout but a file of another kind", file.c_str()), nullptr;
    // The accessors follow offsets in the data unchecked; verifying first keeps a damaged file
    // from leading them outside the buffer.
    flatbuffers::Verifier verifier(data.bytes(), data.size());
    if (!layout::VerifyLayoutBuffer(verifier))
        return logError("%s: the layout is damaged", file.c_str()), nullptr;
    return layout::GetLayout(data.bytes());
}

} // namespace

/// One run over a file and the layouts embedded in it.
class TreeReader
{
public:
    explicit TreeReader(Reader& reader) : m_reader(reader) {}

    Node* read(const std::string& file)
    {
        const layout::Layout* layout = open(file);
        return layout ? readNode(*layout->root(), nullptr, {}) : nullptr;
    }

private:
    /// Who hears of names and selectors.
    struct Scope
    {
        Node* node = nullptr;
        MemberAssigner* members = nullptr;
        SelectorResolver* selectors = nullptr;

        // A node that implements just one of the two interfaces is a full scope as well: the other
        // pointer stays null and isn't filled from the scope outside.
        static Scope of(Node* node)
        {
            return {node, dynamic_cast<MemberAssigner*>(node), dynamic_cast<SelectorResolver*>(node)};
        }
        explicit operator bool() const { return members || selectors; }
    };

    const layout::Layout* open(const std::string& name)
    {
        // "menu" and "menu.ccbi" become the same string, so the search for open files can't miss
        // one that is spelled differently.
        const std::string file = name.ends_with(Extension) ? name : name + Extension;
        if (std::find(m_open.begin(), m_open.end(), file) != m_open.end())
            return logError("%s: the layout includes itself", file.c_str()), nullptr;
        // Layout tables point straight into these bytes, so they belong to the memo and not to a
        // local that would be gone on return.
        Data& data = FrameMemo<Data>::of(file); // read in place
        if (data.empty())
            data = files::readData(file);
        const layout::Layout* layout = openLayout(file, data);
        if (layout)
            m_open.push_back(file);
        return layout;
    }

    /// The node itself, then the roots of the layouts it embeds, one in the other. Empty when one can't be read.
    std::vector<const layout::Node*> openLevels(const layout::Node& source)
    {
        // If a node embeds A and the root of A embeds B, this gives {node, root of A, root of B}
        // and leaves A and B at the end of `m_open`; `readChildren` takes them off again.
        std::vector<const layout::Node*> levels{&source};
        while (const flatbuffers::String* embedded = levels.back()->layout())
        {
            const layout::Layout* layout = open(embedded->str());
            if (!layout)
                return {};
            levels.push_back(layout->root());
        }
        return levels;
    }

    Node* readNode(const layout::Node& source, Node* parent, Scope scope)
    {
        const layout::Fields fields(openLevels(source));
        if (fields.levels().empty())
            return nullptr;
        const RefPtr<NodeLoader> loader = loaderOf(fields);
        const RefPtr<Node> node = loader ? loader->createNode(parent, m_reader) : nullptr;
        if (!node)
            return nullptr;

        // The order matters: the node has its own fields before it joins its parent, and both
        // before its children are read with it as their parent.
        applyCustom(fields, *loader, node.get(), parent);
        loader->onFields(node.get(), parent, fields, m_reader);
        if (parent)
            parent->addChild(node.get());
        const Scope own = Scope::of(node.get());
        // The root has no scope outside, so its own name and selector go to itself.
        if (!parent)
            scope = own;
        if (!readChildren(fields, node.get(), own ? own : scope))
            return nullptr;

        bind(fields, node.get(), scope);
        if (auto* listener = dynamic_cast<NodeLoadedListener*>(node.get()))
            listener->onNodeLoaded(node.get(), loader.get());
        // The local reference ends with this function and a root has no parent to hold it; the
        // autorelease pool keeps it alive for the caller, who must retain it to keep it longer.
        node->retain();
        node->autorelease();
        return node.get();
    }

    NodeLoader* loaderOf(const layout::Fields& fields) const
    {
        const flatbuffers::String* given = fields.find(&layout::Node::class_name);
        const std::string name = given ? given->str() : "Node";
        NodeLoader* loader = m_reader.library()->get(name);
        if (!loader)
            logError("%s: unknown class \"%s\"", m_open.back().c_str(), name.c_str());
        return loader;
    }

    void applyCustom(const layout::Fields& fields, NodeLoader& loader, Node* node, Node* parent)
    {
        // Innermost layout first, so the embedding node has the last word: if the embedded root
        // says 1 and the node says 2, the loader hears 1, then 2.
        for (auto level = fields.levels().rbegin(); level != fields.levels().rend(); ++level)
        {
            if (!(*level)->custom())
                continue;
            for (const layout::Custom* custom : *(*level)->custom())
            {
                if (custom->text())
                    loader.onText(node, parent, custom->name()->str(), custom->text()->str(), m_reader);
                else
                    loader.onNumber(node, parent, custom->name()->str(), custom->number(), m_reader);
            }
        }
    }

    /// The children of embedded layouts come first. Each embedded file counts as open while its own are read.
    bool readChildren(const layout::Fields& fields, Node* node, const Scope& scope)
    {
        const bool outer = m_reader.m_isInsideScaled;
        // Worked out while the flag still describes this node's ancestors, then changed for the
        // children. There is no early return below, so the old value comes back after a failure
        // too.
        m_reader.m_isInsideScaled = layout::Factors::of(*node, fields, m_reader).scalesChildren;
        bool isComplete = true;
        for (auto level = fields.levels().rbegin(); level != fields.levels().rend(); ++level)
        {
            if (const auto* children = (*level)->children())
                for (const layout::Node* child : *children)
                    isComplete = isComplete && readNode(*child, node, scope);
            // The levels run from last opened to first, so the back of `m_open` is this level's
            // file. The front level is the node itself, whose file was open before. Its own
            // children may therefore embed the same layout again.
            if (*level != fields.levels().front())
                m_open.pop_back();
        }
        m_reader.m_isInsideScaled = outer;
        return isComplete;
    }

    void bind(const layout::Fields& fields, Node* node, const Scope& scope)
    {
        // The name comes from the embedding node alone; one on an embedded root is not used here.
        const flatbuffers::String* member = fields.levels().front()->member();
        if (member && scope.members)
            scope.members->onAssignCCBMemberVariable(scope.node, member->str(), node);
        else if (member)
            node->setName(member->str());

        const layout::Button* button = fields.find(&layout::Node::button);
        auto* control = dynamic_cast<Control*>(node);
        if (!control || !button || !button->selector() || !scope.selectors)
            return;
        const std::string selector = button->selector()->str();
        // An empty action means the scope doesn't know the selector, and the control then gets no
        // target.
        Control::Action action = scope.selectors->onResolveCCBCCControlSelector(scope.node, selector);
        if (action)
            control->addTarget(scope.node, selector, std::move(action), button->events());
    }

    Reader& m_reader;
    std::vector<std::string> m_open; // files being read, outermost first: none may include itself
};

LoaderLibrary* LoaderLibrary::create()
{
    auto* library = new LoaderLibrary;
    library->autorelease();
    return library;
}

void LoaderLibrary::add(const std::string& className, NodeLoader* loader)
{
    // A second loader for the same name replaces the first, which is how a game can override a
    // class.
    m_loaders[className] = loader;
}

NodeLoader* LoaderLibrary::get(const std::string& className) const
{
    const auto found = m_loaders.find(className);
    return found == m_loaders.end() ? nullptr : found->second.get();
}

Reader::Reader(LoaderLibrary* library) : m_library(library) {}

Node* Reader::read(const std::string& file)
{
    // A fresh run each time, so open files left over from a failed read can't block the next.
    return TreeReader(*this).read(file);
}

void Reader::setTranslator(std::function<std::string(const std::string&)> function)
{
    translator() = std::move(function);
}

std::string Reader::translate(const std::string& key)
{
    return translator() ? translator()(key) : key;
}

} // namespace engine
