#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/ui/Control.h"

#include <functional>
#include <map>
#include <string>

namespace engine
{

class Node;
class Reader;

namespace layout
{
class Fields;
}

/// Makes nodes of one class and fills them from a layout file. Game loaders replace `createNode` and take their custom
/// properties; everything typed is inherited.
class NodeLoader : public Ref
{
public:
    virtual Node* createNode(Node* parent, Reader& reader);
    /// Custom properties, in file order, before all others. Unknown ones are ignored quietly.
    virtual void onText(Node* node, Node* parent, const std::string& name, const std::string& value, Reader& reader);
    virtual void onNumber(Node* node, Node* parent, const std::string& name, float value, Reader& reader);
    /// Everything typed: place, size, colours, picture, text, button, scroll.
    virtual void onFields(Node* node, Node* parent, const layout::Fields& fields, Reader& reader);
};

/// A loader for classes that need no more than their own `create`.
template <class T, class Base = NodeLoader>
class LoaderOf : public Base
{
public:
    Node* createNode(Node*, Reader&) override { return T::create(); }
};

/// Loaders by class name. Works before any view exists.
class LoaderLibrary : public Ref
{
public:
    static LoaderLibrary* create();
    /// Holds the engine's own classes and whatever the game registered.
    static LoaderLibrary* defaultLibrary();

    void add(const std::string& className, NodeLoader* loader);
    template <class T, class Base = NodeLoader>
    void add(const std::string& className)
    {
        add(className, RefPtr<NodeLoader>::adopt(new LoaderOf<T, Base>()).get());
    }
    /// Null when unknown.
    NodeLoader* get(const std::string& className) const;

private:
    std::map<std::string, RefPtr<NodeLoader>> m_loaders;
};

// What a node may implement. A MemberAssigner or SelectorResolver is a scope: names and selectors of everything below
// it go to it, with itself as target, up to the next scope. Its own name belongs to the scope outside.

struct MemberAssigner
{
    virtual ~MemberAssigner() = default;
    /// Every named node is offered; true = taken.
    virtual bool onAssignCCBMemberVariable(Ref* target, const std::string& name, Node* node) = 0;
    virtual bool onAssignCCBCustomProperty(Ref*, const std::string& /*name*/, const std::string& /*value*/)
    {
        return false;
    }
    virtual bool onAssignCCBCustomProperty(Ref*, const std::string& /*name*/, float /*value*/) { return false; }
};

struct SelectorResolver
{
    virtual ~SelectorResolver() = default;
    virtual Control::Action onResolveCCBCCControlSelector(Ref* target, const std::string& name) = 0;
    virtual std::function<void(Ref*)> onResolveCCBCCMenuItemSelector(Ref*, const std::string&) { return {}; }
    virtual std::function<void(Node*)> onResolveCCBCCCallFuncSelector(Ref*, const std::string&) { return {}; }
};

struct NodeLoadedListener
{
    virtual ~NodeLoadedListener() = default;
    /// Inner elements hear it before outer ones; all sizes and positions are final.
    virtual void onNodeLoaded(Node* node, NodeLoader* loader) = 0;
};

/// Reads one layout file into a tree of nodes.
///
/// Layouts are drawn for a height of 768. Positions, sizes and fonts come out times the resolution scale s at scale 1;
/// pictures and buttons keep their layout sizes and get scale s, so nothing below them is multiplied again.
class Reader
{
public:
    explicit Reader(LoaderLibrary* library = LoaderLibrary::defaultLibrary());

    /// Null when the file is missing, damaged, includes itself or names an unknown class; the log says which. ".ccbi"
    /// is added when the name lacks it.
    Node* read(const std::string& file);
    /// Whether the node being read stands below one whose scale includes the resolution scale.
    bool isInsideScaled() const { return m_isInsideScaled; }

    /// Frame height / 768; set by the game with its view.
    static float resolutionScale;
    /// Translates texts that are locale keys.
    static void setTranslator(std::function<std::string(const std::string&)> translator);
    static std::string translate(const std::string& key);

    LoaderLibrary* library() const { return m_library.get(); }

private:
    friend class TreeReader;

    RefPtr<LoaderLibrary> m_library;
    bool m_isInsideScaled = false;
};

} // namespace engine
