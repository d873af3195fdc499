#include "support/Stage.h"

#include "engine/action/Actions.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

/// Writes its hooks, and whatever else a test wants done in them.
struct Actor : Node
{
    static Actor* create(const std::string& name, std::string& log)
    {
        Actor* actor = make<Actor>();
        actor->setName(name);
        actor->log = &log;
        return actor;
    }
    void onEnter() override
    {
        Node::onEnter();
        *log += name() + "+ ";
        if (entering)
            entering();
    }
    void onEnterTransitionDidFinish() override
    {
        Node::onEnterTransitionDidFinish();
        *log += name() + "! ";
    }
    void onExit() override
    {
        Node::onExit();
        *log += name() + "- ";
    }
    void cleanup() override
    {
        Node::cleanup();
        *log += name() + "~ ";
    }

    std::string* log = nullptr;
    std::function<void()> entering;
};

struct Tree : testing::Test
{
    Actor* actor(const std::string& name) { return Actor::create(name, log); }
    std::string takeLog() { return std::exchange(log, {}); }

    std::string log;
    Stage stage{{200, 100}, Stage::Undrawn};
};

void expectNear(const AffineTransform& a, const AffineTransform& b, const char* name)
{
    const float differences[] = {a.a - b.a, a.b - b.b, a.c - b.c, a.d - b.d, a.tx - b.tx, a.ty - b.ty};
    for (const float difference : differences)
        EXPECT_NEAR(difference, 0.0f, 1e-4f) << name;
}

} // namespace

TEST_F(Tree, EntersEveryNodeOnceAlsoThoseAddedMeanwhile)
{
    Actor* parent = actor("p");
    Actor* first = actor("a");
    Actor* last = actor("c");
    parent->addChild(first);
    parent->addChild(last);
    first->entering = [&] { parent->addChild(actor("b"), -1); };
    last->entering = [&] { last->addChild(actor("d")); };

    stage.scene().addChild(parent);
    EXPECT_EQ(takeLog(), "a+ b+ c+ d+ p+ b! a! d! c! p! ") << "A parent's own work comes after its whole subtree.";

    parent->addChild(actor("e"));
    EXPECT_EQ(takeLog(), "e+ e! ");
}

TEST_F(Tree, LeavesWithAndWithoutCleanup)
{
    const RefPtr<Actor> parent = actor("p");
    parent->addChild(actor("a"));
    parent->setOnExitCallback([this] { log += "callback "; });
    stage.scene().addChild(parent.get());
    int updates = 0;
    parent->schedule([&](float) { ++updates; }, "count");
    parent->runAction(Delay::create(100));
    stage.step(2);
    takeLog();

    parent->removeFromParent(false);
    EXPECT_EQ(takeLog(), "callback a- p- ");
    EXPECT_FALSE(parent->parent());
    updates = 0;
    stage.step(2);
    EXPECT_EQ(updates, 0);
    stage.scene().addChild(parent.get());
    stage.step(2);
    EXPECT_EQ(updates, 2) << "Removal without clean-up only pauses.";
    takeLog();

    parent->removeFromParent();
    EXPECT_EQ(takeLog(), "callback a- p- a~ p~ ");
    EXPECT_EQ(parent->runningActionCount(), 0u);
    EXPECT_FALSE(parent->isScheduled("count"));
    EXPECT_TRUE(Scheduler::instance().isTargetPaused(parent.get()));
}

TEST_F(Tree, CopesWithHandlersThatTurnItOver)
{
    // Removed and added elsewhere from inside its own exit.
    const RefPtr<Node> other = Node::create();
    const RefPtr<Actor> mover = actor("m");
    stage.scene().addChild(other.get());
    stage.scene().addChild(mover.get());
    mover->setOnExitCallback([&] {
        mover->setOnExitCallback({});
        mover->removeFromParent(false);
        other->addChild(mover.get());
    });
    mover->removeFromParent();
    EXPECT_EQ(mover->parent(), other.get());
    EXPECT_TRUE(mover->isRunning());

    // A child that takes its parent off the stage while it enters.
    const RefPtr<Actor> parent = actor("p");
    Actor* child = actor("c");
    parent->addChild(child);
    parent->addChild(actor("d"));
    child->entering = [&] { parent->removeFromParent(); };
    takeLog();
    stage.scene().addChild(parent.get());
    EXPECT_FALSE(parent->isRunning() || child->isRunning() || parent->childByName("d")->isRunning());

    // A child that outlives its parent can enter again.
    const RefPtr<Actor> survivor = actor("s");
    {
        const RefPtr<Node> handMade = RefPtr<Node>::adopt(new Node());
        handMade->addChild(survivor.get());
        handMade->onEnter();
    }
    EXPECT_FALSE(survivor->parent());
    takeLog();
    stage.scene().addChild(survivor.get());
    EXPECT_EQ(takeLog(), "s+ s! ");
}

TEST_F(Tree, HoldsANodeWhileItsTimerRuns)
{
    struct Leaving : Node
    {
        ~Leaving() override { *isGone = true; }
        bool* isGone = nullptr;
    };
    bool isGone = false;
    int calls = 0;
    Leaving* node = make<Leaving>();
    node->isGone = &isGone;
    stage.scene().addChild(node);
    const auto leave = [&](float) {
        node->removeFromParent(); // and with it its timers
        ASSERT_FALSE(isGone);
        EXPECT_FALSE(node->isScheduled("leave"));
        ++calls;
    };
    node->schedule(
        [&, leave](float) {
            node->unschedule("leave");
            node->schedule(leave, "leave"); // a fresh one under the same key
        },
        "leave");
    stage.step(4);
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(isGone) << "It goes when the timer returns.";
}

TEST_F(Tree, RefusesWhatWouldBreakIt)
{
    const RefPtr<Node> node = Node::create();
    Node* child = Node::create();
    const std::string log = logOf([&] {
        node->addChild(nullptr);
        node->addChild(child);
        child->addChild(node.get());
        node->addChild(child);
    });
    EXPECT_NE(log.find("Assert failed: Argument must be non-nil"), std::string::npos);
    EXPECT_EQ(node->childCount(), 1u);
    EXPECT_EQ(child->childCount(), 0u);
}

TEST_F(Tree, OrdersAndFindsChildren)
{
    Node* top = &stage.scene();
    const auto add = [&](const char* name, int z) {
        Node* node = Node::create();
        top->addChild(node, z, name);
        return node;
    };
    const auto order = [&] {
        std::string names;
        for (const RefPtr<Node>& child : top->children())
            names += child->name();
        return names;
    };
    Node* a = add("a", 0);
    add("b", 5);
    Node* c = add("c", -1);
    add("d", 0);
    EXPECT_EQ(order(), "cadb");
    c->setZ(0);
    EXPECT_EQ(order(), "acdb") << "In order of adding, not of the change.";
    a->moveToFront();
    EXPECT_EQ(order(), "cdab");

    Node* deep = Node::create();
    c->addChild(deep, 0, "a");
    std::vector<Node*> found;
    top->enumerate("//a", [&](Node* node) { return found.push_back(node), false; });
    EXPECT_EQ(found, (std::vector<Node*>{deep, a}));
    found.clear();
    top->enumerate("//a", [&](Node* node) { return found.push_back(node), true; });
    EXPECT_EQ(found.size(), 1u);
}

TEST_F(Tree, PlacesNodes)
{
    struct Case
    {
        const char* name;
        std::function<void(Node&)> set;
        Vec2 point;
        Vec2 inParent;
    };
    const Case cases[] = {
        {"anchor",
         [](Node& n) {
             n.setAnchor({0.5f, 0.5f});
         },
         {0, 0},
         {-10, 0}},
        {"scaled about its centre",
         [](Node& n) {
             n.setAnchor({0.5f, 0.5f});
             n.setIgnoreAnchorForPosition(true);
             n.setScale(2);
         },
         {0, 0},
         {-10, 0}},
        {"clockwise", [](Node& n) { n.setRotation(90); }, {10, 0}, {10, 0}},
        {"only its y axis turned", [](Node& n) { n.setSkew(30, 0); }, {3, 10}, {18, 18.6602540f}},
        {"moved on top",
         [](Node& n) {
             n.setScale(2);
             n.setAdditionalTransform(AffineTransform::translation(1, 1));
         },
         {0, 0},
         {12, 12}},
    };
    for (const Case& c : cases)
    {
        const RefPtr<Node> node = Node::create();
        node->setContentSize({40, 20});
        node->setPosition(10, 10);
        c.set(*node);
        const Vec2 there = node->nodeToParent().apply(c.point);
        EXPECT_NEAR(there.x, c.inParent.x, 1e-4f) << c.name;
        EXPECT_NEAR(there.y, c.inParent.y, 1e-4f) << c.name;
        EXPECT_NEAR(node->toNode(there).distance(c.point), 0.0f, 1e-4f) << c.name;
    }
}

TEST_F(Tree, SplitsAMatrixSetOutright)
{
    const AffineTransform matrices[] = {
        {1, 0, 0, 1, 30, 40},     {2, 0, 0, 3, 5, 6}, {0, -2, 1, 0, 5, 6}, {-1, 0, 0, 1, 7, 8}, // mirrored
        {1, 0.2f, 0.7f, 1, 0, 0}, {0, 0, 0, 0, 9, 9},
    };
    for (const AffineTransform& matrix : matrices)
    {
        for (const bool ignore : {false, true})
        {
            const RefPtr<Node> node = Node::create();
            node->setContentSize({40, 20});
            node->setAnchor({0.5f, 0.25f});
            node->setIgnoreAnchorForPosition(ignore);
            node->setNodeToParent(matrix);
            EXPECT_EQ(node->nodeToParent(), matrix) << "Used as it stands.";

            const Vec2 anchor = matrix.apply(node->anchorInPoints());
            node->position();
            expectNear(node->nodeToParent(), matrix, "after the split");

            // A new text changes the size; the anchor stays where it was.
            node->setNodeToParent(matrix);
            node->setContentSize({100, 60});
            EXPECT_NEAR(node->nodeToParent().apply(node->anchorInPoints()).distance(anchor), 0.0f,
                        ignore ? 50.0f : 1e-4f);
        }
    }
    const RefPtr<Node> mirrored = Node::create();
    mirrored->setNodeToParent({-2, 0, 0, 2, 0, 0});
    EXPECT_EQ(mirrored->scaleX(), -2.0f);
    EXPECT_EQ(mirrored->rotation(), 0.0f);
}

TEST_F(Tree, KeepsPointsOutOfANodeOfScaleZero)
{
    Node* node = Node::create();
    node->setContentSize({100, 100});
    node->setScale(0);
    stage.scene().addChild(node);
    const Vec2 point = node->toNode({0, 0});
    EXPECT_FALSE(std::isnan(point.x) || std::isnan(point.y));
    EXPECT_FALSE(Rect({0, 0}, node->contentSize()).contains(point));
    node->runAction(ScaleTo::create(0, 1));
    stage.step();
    EXPECT_EQ(node->toNode({5, 5}), Vec2(5, 5));
}

TEST_F(Tree, CascadesColoursOnlyWhereAsked)
{
    const RefPtr<Node> top = Node::create();
    Node* middle = Node::create();
    Node* leaf = Node::create();
    top->addChild(middle);
    middle->addChild(leaf);
    top->setColors(128, {255, 128, 0}, {10, 20, 30, 0});
    middle->setColors(128, {255, 255, 255}, {100, 100, 250, 0});
    leaf->setColor({100, 100, 100});

    struct Case
    {
        bool top, middle;
        uint8_t opacity;
        Color3B color;
        Color4B added;
    };
    const Case cases[] = {
        {false, false, 255, {100, 100, 100}, {0, 0, 0, 0}},
        {true, false, 255, {100, 100, 100}, {0, 0, 0, 0}},
        {false, true, 128, {100, 100, 100}, {100, 100, 250, 0}},
        {true, true, 64, {100, 50, 0}, {110, 70, 30, 0}},
    };
    for (const Case& c : cases)
    {
        for (const auto& [node, on] : {std::pair(top.get(), c.top), std::pair(middle, c.middle)})
        {
            node->setCascadeOpacity(on);
            node->setCascadeColor(on);
        }
        EXPECT_EQ(leaf->displayedOpacity(), c.opacity) << c.top << c.middle;
        EXPECT_EQ(leaf->displayedColor(), c.color) << c.top << c.middle;
        EXPECT_EQ(leaf->displayedAddedColor(), c.added) << c.top << c.middle;
    }

    const RefPtr<Node> keep = middle;
    middle->removeFromParent();
    EXPECT_EQ(leaf->displayedOpacity(), 128) << "A former parent's colours are gone.";
}

TEST_F(Tree, VisitsByHandWithAnyMatrix)
{
    struct Drawn : Node
    {
        void draw(Renderer&, const Mat4& transform, uint32_t flags) override
        {
            place = transform.apply(Vec2());
            moved = flags & TransformDirty;
        }
        Vec2 place;
        bool moved = false;
    };
    const RefPtr<Drawn> node = make<Drawn>();
    node->setPosition(1, 1);
    Renderer& renderer = Director::instance().renderer();

    struct Case
    {
        Mat4 parent;
        Vec2 place;
        bool moved;
    };
    const Mat4 there = Mat4::translation(10, 0);
    const Case cases[] = {{there, {11, 1}, true}, {there, {11, 1}, false}, {Mat4::Identity, {1, 1}, true}};
    for (const Case& c : cases)
    {
        node->visit(renderer, c.parent, 0);
        EXPECT_EQ(node->place, c.place);
        EXPECT_EQ(node->moved, c.moved);
    }
}

TEST_F(Tree, SurvivesChangesWhileItIsDrawn)
{
    struct Changing : Node
    {
        void draw(Renderer&, const Mat4&, uint32_t) override
        {
            ++draws;
            if (change)
                std::exchange(change, {})();
        }
        std::function<void()> change;
        int draws = 0;
    };
    const auto add = [&] {
        Changing* node = make<Changing>();
        stage.scene().addChild(node);
        return RefPtr<Changing>(node);
    };
    const RefPtr<Changing> a = add();
    const RefPtr<Changing> b = add();
    const RefPtr<Changing> c = add();
    b->change = [&] {
        a->removeFromParent();
        b->removeFromParent();
    };
    c->change = [&] { stage.scene().addChild(b.get(), -5); };
    stage.step();
    EXPECT_EQ(c->draws, 1) << "Nobody is left out for a frame.";
    EXPECT_EQ(a->draws, 1);
}
