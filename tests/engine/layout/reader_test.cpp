#include "engine/files/Files.h"
#include "engine/layout/Reader.h"
#include "engine/render/NineSlice.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/TableView.h"
#include "support/CompiledLayout.h"
#include "support/Complaints.h"
#include "support/Frames.h"
#include "support/Stage.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

/// Layout files written for one test.
struct Fixture
{
    Stage stage{{1000, 500}, Stage::Undrawn};
    TemporaryFolder folder;
    std::vector<std::string> paths = files::searchPaths();

    Fixture() { files::addSearchPath(folder.path()); }
    ~Fixture()
    {
        Reader::resolutionScale = 1;
        files::setSearchPaths(paths);
    }

    Node* read(const std::string& root)
    {
        folder.write("test.ccbi", CompiledLayout(root));
        return Reader().read("test");
    }
};

/// A scope that writes down what it hears.
struct Element : Layer, MemberAssigner, SelectorResolver, NodeLoadedListener
{
    static inline std::string log;
    static Element* create() { return make<Element>(); }

    bool onAssignCCBMemberVariable(Ref* target, const std::string& name, Node* node) override
    {
        node->setName(name);
        log += tell(target) + "." + name + " ";
        return true;
    }
    bool onAssignCCBCustomProperty(Ref* target, const std::string& name, const std::string& value) override
    {
        log += tell(target) + ":" + name + "=" + value + " ";
        return true;
    }
    Control::Action onResolveCCBCCControlSelector(Ref* target, const std::string& name) override
    {
        log += tell(target) + "->" + name + " ";
        if (name == "Unknown")
            return {};
        return [name](Control*, uint32_t) { log += "press:" + name + " "; };
    }
    void onNodeLoaded(Node* node, NodeLoader*) override { log += tell(node) + "! "; }

    static std::string tell(Ref* target)
    {
        auto* element = dynamic_cast<Element*>(target);
        return element ? std::to_string(element->tag()) : "?";
    }
};

} // namespace

TEST(LayoutReader, BindsNamesToTheNearestScopeAndTellsInnerOnesFirst)
{
    Fixture f;
    LoaderLibrary::defaultLibrary()->add<Element>("Element");
    Element::log.clear();
    const RefPtr<Node> root = f.read(R"({class_name: "Element", tag: 1, member: "root", children: [
        {class_name: "Label", member: "m_title"},
        {class_name: "Element", tag: 2, member: "m_item", custom: [{name: "AtlasName", text: "a"}], children: [
            {children: [{class_name: "Button", member: "m_title", button: {selector: "OnItem"}}]}]},
        {class_name: "Button", member: "m_none", button: {selector: "Unknown", events: 1}}]})");
    ASSERT_TRUE(root);
    EXPECT_EQ(Element::log, "1.m_title -1:AtlasName=a 2.m_title 2->OnItem 1.m_item 2! 1.m_none 1->Unknown 1.root 1! ");

    Element::log.clear();
    auto* button = static_cast<ControlButton*>(root->childByName("m_item")->children()[0]->childByName("m_title"));
    button->sendActions(ControlEvent::TouchUpInside | ControlEvent::TouchDown);
    EXPECT_EQ(Element::log, "press:OnItem ");
}

TEST(LayoutReader, BringsLayoutUnitsToTheScreen)
{
    // What stands inside a scaled node, and what doesn't, at s = 1 and s = 2.
    const char* const layout = R"({class_name: "Node", size: {w: 100, h: 60}, children: [
        {class_name: "Label", member: "text", position: {x: 10, y: 20},
            text: {text: "a", size: 20, box: {w: 80, h: 30}}},
        {class_name: "Button", member: "button", from: TopRight, position: {x: 10, y: 20},
            button: {preferred: {w: 50, h: 40}}, children: [
                {class_name: "Label", member: "inner", position: {x: 5, y: 6}, text: {size: 20, box: {w: 30, h: 10}}},
                {member: "node", position: {x: 5, y: 6}, size: {w: 7, h: 8}}]},
        {class_name: "ScrollView", member: "view", from: Percent, position: {x: 50, y: 50},
            scroll: {view: {w: 30, h: 20}}},
        {member: "plain", position: {x: 3, y: 4}, position_units: Plain, size: {w: 50, h: 100}, size_percent: true,
            scale: {x: 1.5, y: 1}, scale_units: TimesS}]})";
    for (const float s : {1.0f, 2.0f})
    {
        Fixture f;
        Reader::resolutionScale = s;
        Node* root = f.read(layout);
        ASSERT_TRUE(root);
        EXPECT_EQ(root->contentSize(), Size(100, 60) * s);

        auto* text = static_cast<Label*>(root->childByName("text"));
        EXPECT_EQ(text->position(), Vec2(10, 20) * s);
        EXPECT_EQ(text->dimensions(), Size(80, 30) * s);
        EXPECT_EQ(text->ttfConfig().size, int(20 * s));
        EXPECT_EQ(text->scale(), 1);

        Node* button = root->childByName("button");
        EXPECT_EQ(button->position(), Vec2(90, 40) * s);
        EXPECT_EQ(button->contentSize(), Size(50, 40));
        EXPECT_EQ(button->scale(), s);
        auto* inner = static_cast<Label*>(button->childByName("inner"));
        EXPECT_EQ(inner->position(), Vec2(5, 6));
        EXPECT_EQ(inner->dimensions(), Size(30, 10) * s);
        EXPECT_EQ(inner->scale(), 1 / s);
        EXPECT_EQ(button->childByName("node")->contentSize(), Size(7, 8));

        Node* view = root->childByName("view");
        EXPECT_EQ(view->position(), Vec2(50, 30) * s);
        EXPECT_EQ(view->ownSize(), Size(30, 20) * s);

        Node* plain = root->childByName("plain");
        EXPECT_EQ(plain->position(), Vec2(3, 4));
        EXPECT_EQ(plain->scaleX(), 1.5f * s);
        EXPECT_EQ(plain->contentSize(), Size(50, 60)) << "as large as the parent once scaled";
    }
}

TEST(LayoutReader, EmbedsOtherLayouts)
{
    Fixture f;
    f.folder.write("part.ccbi", CompiledLayout(R"({class_name: "Layer", size: {w: 30, h: 40}, opacity: 100, tag: 5,
        children: [{member: "own"}]})"));
    Node* root = f.read(R"({children: [
        {layout: "part", member: "a", opacity: 200, children: [{member: "added"}, {layout: "part", member: "b"}]}]})");
    ASSERT_TRUE(root);
    Node* a = root->childByName("a");
    ASSERT_TRUE(dynamic_cast<Layer*>(a));
    EXPECT_EQ(a->contentSize(), Size(30, 40));
    EXPECT_EQ(a->opacity(), 200) << "given here";
    EXPECT_EQ(a->tag(), 5);
    ASSERT_EQ(a->childCount(), 3u);
    EXPECT_EQ(a->children()[0]->name(), "own");
    EXPECT_EQ(a->childByName("b")->opacity(), 100);
}

TEST(LayoutReader, RefusesBadFilesAndSaysWhy)
{
    ExpectComplaint("unknown class");
    Fixture f;
    const std::string good = CompiledLayout(R"({children: [{member: "a name", text: {text: "and a text"}}]})");
    f.folder.write("cut.ccbi", good.substr(0, good.size() / 2));
    f.folder.write("tiny.ccbi", good.substr(0, 5));
    f.folder.write("kind.ccbi", "{\"root\": \"a text file\"}");
    f.folder.write("class.ccbi", CompiledLayout(R"({children: [{class_name: "Nobody"}]})"));
    f.folder.write("loop.ccbi", CompiledLayout(R"({children: [{layout: "knot"}]})"));
    f.folder.write("knot.ccbi", CompiledLayout(R"({layout: "loop.ccbi"})"));
    f.folder.write("part.ccbi", CompiledLayout(R"({children: [{layout: "gone"}]})"));
    const struct
    {
        const char* file;
        const char* fault;
    } cases[] = {
        {"none", "none.ccbi: no such layout"},
        {"cut", "cut.ccbi: the layout is damaged"},
        {"tiny", "tiny.ccbi: no layout"},
        {"kind.ccbi", "kind.ccbi: no layout"},
        {"class", "class.ccbi: unknown class \"Nobody\""},
        {"loop", "loop.ccbi: the layout includes itself"},
        {"part", "gone.ccbi: no such layout"},
    };
    for (const auto& c : cases)
    {
        Node* node = nullptr;
        const std::string log = logOf([&] { node = Reader().read(c.file); });
        EXPECT_EQ(node, nullptr) << c.file;
        EXPECT_NE(log.find(c.fault), std::string::npos) << c.file << ": " << log;
    }

    f.folder.write("good.ccbi", good);
    EXPECT_EQ(Reader(LoaderLibrary::create()).read("good"), nullptr) << "a library that knows no class at all";

    Node* node = nullptr;
    const std::string log = logOf([&] {
        node = f.read(R"({children: [{class_name: "Sprite", picture: {file: "no.png"}},
                                         {class_name: "Label", text: {text: "x", font: "fonts/no.ttf"}}]})");
    });
    ASSERT_TRUE(node) << "a window without a picture is better than none";
    EXPECT_NE(log.find("no.png"), std::string::npos);
    EXPECT_NE(log.find("fonts/no.ttf"), std::string::npos);
    EXPECT_GT(node->children()[1]->contentSize().width, 0);
}

TEST(LayoutReader, Pictures)
{
    for (const float height : {480.0f, 900.0f})
    {
        Stage stage({height * 16 / 9, height});
        loadFrames("InterfaceBig0_pkm");
        Reader::resolutionScale = height / 768;
        stage.scene().addChild(ColorLayer::create({92, 128, 84, 255}));
        Node* window = Reader().read("sampler");
        ASSERT_TRUE(window);
        stage.scene().addChild(window);
        stage.step();
        stage.shot(height < 500 ? "small" : "large");
    }
    Reader::resolutionScale = 1;
}
