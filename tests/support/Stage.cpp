/*
 * Runs the engine's director frame by frame under a stopped clock, so that a test decides when
 * time passes. Finger calls go to the touch dispatcher, the frames that follow let the scene
 * react, and pictures are captured from the director. These are shared by the whole process, so
 * the destructor undoes what the constructor set up.
 */
#include "Stage.h"

#include "Complaints.h"

#include "engine/base/Clock.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/Image.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

using namespace engine;

namespace
{
constexpr int64_t Start = 1'600'000'000'000'000; // microseconds since 1970
}

// A view that is already open is resized and used again. It is closed first only when drawing is
// asked for and it has no surface, so an undrawn stage can still run on a view that has one.
Stage::Stage(const Size& size, Surface surface)
{
    clock::stopAt(Start);
    Director& director = Director::instance();
    View& view = director.view();
    const int width = int(size.width);
    const int height = int(size.height);
    if (view.isOpen() && surface == Drawn && !view.hasSurface())
        view.close();
    if (view.isOpen())
        view.resize(width, height);
    else
        view.open({.name = "test", .width = width, .height = height, .surface = surface == Drawn});

    m_scene = Scene::create();
    director.replaceScene(m_scene.get());
    step();
}

Stage::~Stage()
{
    for (int finger = 0; finger < int(std::size(m_fingers)); ++finger)
        up(finger);
    Director::instance().setInputEnabled(false);
    step();
    m_scene.reset();
    Director::instance().close();
    clock::use({});
}

void Stage::show(Node* node)
{
    ASSERT_TRUE(node);
    node->setPosition(Vec2(Director::instance().winSize()) / 2.0f);
    m_scene->addChild(node);
}

void Stage::step(int frames, double seconds)
{
    for (int i = 0; i < frames; ++i)
        Director::instance().step(seconds);
}

// Rounds to the nearest frame: 0.5 s gives 30 frames, 0.008 s gives none.
void Stage::run(double seconds)
{
    step(int(seconds * 60.0 + 0.5));
}

void Stage::down(const Vec2& point, int finger)
{
    m_fingers[finger] = point;
    TouchDispatcher::instance().fingerDown(finger, point);
}

void Stage::move(const Vec2& point, int finger)
{
    m_fingers[finger] = point;
    TouchDispatcher::instance().fingerMoved(finger, point);
}

// A release needs a point too, so the last one from down or move is sent. The finger is an index
// from 0 to 9.
void Stage::up(int finger)
{
    TouchDispatcher::instance().fingerUp(finger, m_fingers[finger]);
}

void Stage::cancel(int finger)
{
    TouchDispatcher::instance().dispatch(true);
    TouchDispatcher::instance().dispatch(false);
    up(finger);
}

void Stage::tap(const Vec2& point)
{
    down(point);
    step();
    up();
    step();
}

void Stage::drag(const Vec2& from, const Vec2& to, int steps)
{
    down(from);
    step();
    // Counting from 1 makes the last move land on the target: 8 steps go to 1/8, 2/8 and so on to
    // 8/8. With 0 steps the finger lifts where it went down.
    for (int i = 1; i <= steps; ++i)
    {
        move(from.lerp(to, float(i) / float(steps)));
        step();
    }
    up();
    step();
}

Vec2 Stage::middleOf(const Node& node)
{
    return node.toWorld(Vec2(node.ownSize()) / 2.0f);
}

void Stage::pressBack()
{
    TouchDispatcher::instance().keyReleased(Keys::Back);
    step();
}

RefPtr<Image> Stage::picture() const
{
    return Director::instance().capture();
}

Color4B Stage::pixel(int x, int y) const
{
    const RefPtr<Image> image = picture();
    if (!image || x < 0 || y < 0 || x >= image->width() || y >= image->height())
        return {};
    // Here y counts from the bottom, but rows are stored from the top: in a picture 720 high, y =
    // 0 reads row 719.
    const uint8_t* p = image->pixels() + (size_t(image->height() - 1 - y) * size_t(image->width()) + size_t(x)) * 4;
    return {p[0], p[1], p[2], p[3]};
}

void Stage::shot(const std::string& name) const
{
    const char* folder = std::getenv("QZK_SHOTS");
    const RefPtr<Image> image = picture();
    if (!folder || !image)
        return;

    static const testing::TestInfo* last = nullptr;
    static int number = 0;
    const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
    // Starts again at 1 when the running test changes, and goes on across several stages within
    // one test.
    number = test == last ? number + 1 : 1;
    last = test;

    std::filesystem::create_directories(folder);
    std::string prefix = test ? std::string(test->test_suite_name()) + "." + test->name() : "picture";
    std::replace(prefix.begin(), prefix.end(), '/', '_'); // of tests with parameters
    const std::string digits = number < 10 ? "0" + std::to_string(number) : std::to_string(number);
    EXPECT_TRUE(image->save(std::string(folder) + "/" + prefix + "-" + digits + "-" + name + ".png"));
}

std::string logOf(const std::function<void()>& function)
{
    // GoogleTest allows one capture of stderr at a time, so the function must not start another.
    testing::internal::CaptureStderr();
    ComplaintsOf(function);
    return testing::internal::GetCapturedStderr();
}
