/*
 * Pins down the building blocks of the engine: lifetime by reference count, geometry, the clock,
 * posted functions, notifications, the log, Value and UTF-8. The Ref tests share g_alive, which
 * has to be back at 0 when a test ends. The clock, the function queue and the release pool belong
 * to the whole process, so their tests put back or drain what they have changed.
 */
#include "engine/base/Clock.h"
#include "engine/base/FunctionQueue.h"
#include "engine/base/Geometry.h"
#include "engine/base/Log.h"
#include "engine/base/Notifications.h"
#include "engine/base/Ref.h"
#include "engine/base/Utf8.h"
#include "engine/base/Value.h"
#include "tests/support/Complaints.h"

#include <gmock/gmock.h>

#include <limits>
#include <set>
#include <thread>

using namespace engine;
using testing::ElementsAre;

namespace
{

// Goes up in init and not in the constructor, so an object made with plain new has to be given its
// init call by hand, or the count ends below 0.
int g_alive = 0;

struct Counted : Ref
{
    int field; // without initialiser, on purpose
    std::function<void()> onEnd;

    Counted() = default;
    ~Counted() override
    {
        --g_alive;
        if (onEnd)
            onEnd();
    }
    bool init(bool works)
    {
        ++g_alive;
        return works;
    }
};

constexpr float NoNumber = std::numeric_limits<float>::quiet_NaN();

} // namespace

TEST(Ref, LivesToTheEndOfTheFrameUnlessKept)
{
    EXPECT_EQ(make<Counted>(false), nullptr);
    EXPECT_EQ(g_alive, 0);

    Counted* dropped = make<Counted>(true);
    EXPECT_TRUE(dropped->inReleasePool());
    EXPECT_EQ(dropped->field, 0);
    RefPtr<Counted> kept = make<Counted>(true);
    // What a destructor leaves to the pool goes in the same drain.
    dropped->onEnd = [] { make<Counted>(true); };
    ReleasePool::drain();
    EXPECT_EQ(g_alive, 1);
    EXPECT_FALSE(kept->inReleasePool());

    // Assigning a pointer its own object must not let the count touch 0 in between, or kept would
    // be left with a destroyed object.
    kept = kept.get();
    EXPECT_EQ(g_alive, 1);
    kept.reset();
    EXPECT_EQ(g_alive, 0);
}

TEST(Ref, DeletingAtOneReferenceIsLegal)
{
    auto* object = make<Counted>(true);
    delete object; // still listed in the pool
    auto* held = new Counted;
    held->init(true);
    held->onEnd = [held] { RefPtr<Counted> again(held); }; // a destructor whose handlers hold the object once more
    held->release();
    // The pool must have forgotten the deleted object by now. A second destruction, of either
    // object, would take g_alive to -1.
    ReleasePool::drain();
    EXPECT_EQ(g_alive, 0);
}

TEST(Geometry, RectanglesKnowTheirEdges)
{
    struct Case
    {
        Rect rect;
        Vec2 point;
        bool inside;
    };
    // Both edges belong to a rectangle, so {10, 5} is inside and 10.01 is not. A size of 0 still
    // holds its one point, a negative size holds nothing, and a NaN on either side makes the
    // answer false.
    const Case cases[] = {
        {{0, 0, 10, 5}, {0, 0}, true},           {{0, 0, 10, 5}, {10, 5}, true},
        {{0, 0, 10, 5}, {10.01f, 5}, false},     {{0, 0, -1, -1}, {0, 0}, false},
        {{0, 0, -1, -1}, {-0.5f, -0.5f}, false}, {{3, 3, 0, 0}, {3, 3}, true},
        {{0, 0, 10, 5}, {NoNumber, 1}, false},   {{NoNumber, 0, 10, 5}, {1, 1}, false},
    };
    for (const Case& c : cases)
        EXPECT_EQ(c.rect.contains(c.point), c.inside) << c.rect.x << " " << c.point.x << " " << c.point.y;

    constexpr Rect limit{0, 0, 100, 100};
    EXPECT_EQ(limit.unite({10, 10, 90, 90}), limit);
    // An empty rectangle still counts as a point: the width grows to 150, while y = 20 lies within
    // the height already covered.
    EXPECT_EQ(limit.unite({150, 20, 0, 0}), Rect(0, 0, 150, 100));
}

TEST(Geometry, TransformsAndTheirInverses)
{
    const AffineTransform turned{0, 2, -2, 0, 10, 20};
    EXPECT_EQ(turned.apply(Vec2(1, 0)), Vec2(10, 22));
    EXPECT_EQ(turned.inverse().apply(Vec2(10, 22)), Vec2(1, 0));
    // The right-hand transform comes first: (1, 1) is scaled to (2, 2) and then moved to (7, 2).
    // The other order would give (12, 2).
    EXPECT_EQ((AffineTransform::translation(5, 0) * AffineTransform::scaling(2, 2)).apply(Vec2(1, 1)), Vec2(7, 2));
    EXPECT_EQ(Mat4::fromAffine(turned).inverse().apply(Vec2(10, 22)), Vec2(1, 0));

    Mat4 any{{2, 1, 0, 0, 0, 3, 1, 0, 1, 0, 2, 0, 5, 6, 7, 1}};
    const Mat4 product = any * any.inverse();
    for (int i = 0; i < 16; ++i)
        EXPECT_NEAR(product.m[i], Mat4::Identity.m[i], 1e-6f);

    // 1e-20 squared is 1e-40, which is not 0, yet its reciprocal is beyond the range of float.
    // Comparing the determinant with exactly 0 would therefore not be enough.
    for (const float scale : {0.0f, 1e-20f})
    {
        const AffineTransform flat = AffineTransform::translation(3, 4) * AffineTransform::scaling(scale, scale);
        EXPECT_EQ(flat.inverse().apply(Vec2(3, 4)), Vec2(FarAway, FarAway));
        EXPECT_EQ(Mat4::fromAffine(flat).inverse().apply(Vec2(3, 4)), Vec2(FarAway, FarAway));
    }
}

TEST(Geometry, VectorsTurnAndNormalise)
{
    EXPECT_EQ(Vec2::Zero.normalized(), Vec2::Zero);
    EXPECT_EQ(Vec2(0, -3).normalized(), Vec2(0, -1));
    const Vec2 up = Vec2(2, 0).rotated(1.5707964f);
    EXPECT_NEAR(up.x, 0, 1e-6f);
    EXPECT_NEAR(up.y, 2, 1e-6f);
    EXPECT_EQ(std::set<Vec2>({{1, 2}, {0, 5}, {1, 2}, {1, 0}}).size(), 3u);
}

TEST(Clock, StepsAddUpExactly)
{
    clock::stopAt(1000000);
    // One step is 16666.67 microseconds. Rounded one by one, 600 of them would make 10000200
    // instead of 10000000, so the clock has to carry the fraction along.
    for (int i = 0; i < 600; ++i)
        clock::advance(1 / 60.0);
    EXPECT_EQ(clock::microseconds(), 11000000);

    clock::use([] { return int64_t(42); });
    clock::advance(1);
    EXPECT_EQ(clock::microseconds(), 42);
    clock::use({});
    EXPECT_GT(clock::microseconds(), 1600000000000000);
}

TEST(FunctionQueue, RunsInOrderAndLeavesLateComersToTheNextFrame)
{
    std::vector<int> log;
    std::thread([&log] {
        for (int i = 0; i < 300; ++i)
            runOnEngineThread([&log, i] {
                log.push_back(i);
                // Posted while the queue is being run, so it waits for the next run; otherwise the
                // log would already hold 301 entries at the first check.
                if (i == 0)
                    runOnEngineThread([&log] { log.push_back(-1); });
            });
    }).join();
    EXPECT_TRUE(log.empty());
    runPostedFunctions();
    EXPECT_EQ(log.size(), 300u);
    EXPECT_EQ(log.back(), 299);
    runPostedFunctions();
    EXPECT_EQ(log.back(), -1);
}

TEST(Notifications, ObserversComeAndGoDuringAPost)
{
    std::vector<std::string> log;
    int second = 0;
    const int first = notifications::observe("name", [&](void* object) {
        log.push_back(object ? "first with object" : "first");
        // second is captured by reference, since it gets its value only after this observer
        // exists. Removing it here has to keep the post under way from calling it.
        notifications::remove(second);
        notifications::observe("other", [&](void*) { log.push_back("other"); });
    });
    second = notifications::observe("name", [&](void*) { log.push_back("second"); });
    notifications::post("name", &log);
    notifications::post("other");
    notifications::remove(first);
    notifications::remove(first);
    notifications::post("name");
    EXPECT_THAT(log, ElementsAre("first with object", "other"));
}

TEST(Log, AFailedAssertionSaysWhereAndGoesOn)
{
    // The percent sign shows that the text is not taken for a format.
    ExpectComplaint("100% wrong");
    testing::internal::CaptureStderr();
    EXPECT_TRUE(ENGINE_ASSERT(1 + 1 == 2, "never said"));
    EXPECT_FALSE(ENGINE_ASSERT(1 + 1 == 3, "100% wrong"));
    log(LogWarning, "tag", "one line\n");
    const std::string lines = testing::internal::GetCapturedStderr();
    EXPECT_THAT(lines, testing::MatchesRegex("I/engine: Assert failed: 100% wrong\n"
                                             "E/engine: .*Base_test.cpp function:TestBody line:[0-9]+\n"
                                             "W/tag: one line\n"));
}

TEST(Value, EveryReadingHasAnAnswer)
{
    struct Case
    {
        Value value;
        int asInt;
        double asDouble;
        bool asBool;
        std::string asString;
    };
    // Numbers out of range stop at the limit of int. Text is read as far as it is a number, so "
    // +12.5 px" gives 12 and 12.5. "true" is true though its number is 0, and "nan" counts as no
    // number.
    const Case cases[] = {
        {{}, 0, 0, false, ""},
        {true, 1, 1, true, "true"},
        {-7, -7, -7, true, "-7"},
        {2.5, 2, 2.5, true, "2.5"},
        {1e300, std::numeric_limits<int>::max(), 1e300, true, "1e+300"},
        {" +12.5 px", 12, 12.5, true, " +12.5 px"},
        {"true", 0, 0, true, "true"},
        {"nan", 0, 0, false, "nan"},
        {ValueVector{1, 2}, 0, 0, false, ""},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(c.value.asInt(), c.asInt) << c.asString;
        EXPECT_EQ(c.value.asDouble(), c.asDouble) << c.asString;
        EXPECT_EQ(c.value.asBool(), c.asBool) << c.asString;
        EXPECT_EQ(c.value.asString(), c.asString);
    }
    const ValueMap map{{"inner", ValueMap{{"list", ValueVector{1, "2"}}}}};
    EXPECT_EQ(valueAt(valueAt(map, "inner").asMap(), "list").asVector().at(1).asInt(), 2);
    EXPECT_TRUE(valueAt(valueAt(map, "missing").asMap(), "list").asVector().empty());
}

TEST(Utf8, ReadsAndWritesCodePoints)
{
    struct Case
    {
        std::string_view text;
        std::u32string points;
    };
    // A byte that fits no character is replaced alone, and reading goes on at the next one. So the
    // z after \xC3 survives, the overlong \xC0\x80 gives two replacements and the surrogate in
    // \xED\xA0\x80 gives three.
    const Case cases[] = {
        {"aя€😀", U"aя€😀"},
        {"\x80z", U"\xFFFDz"},
        {"\xC3", U"\xFFFD"},
        {"\xC3z", U"\xFFFDz"},
        {"\xC0\x80", U"\xFFFD\xFFFD"},
        {"\xED\xA0\x80", U"\xFFFD\xFFFD\xFFFD"},
        {"\xFF", U"\xFFFD"},
        {"\xF8\x90\x80\x80", U"\xFFFD\xFFFD\xFFFD\xFFFD"},
    };
    for (const Case& c : cases)
    {
        std::u32string points;
        std::string written;
        // next takes what it has read off the front of rest, which is what ends the loop.
        for (std::string_view rest = c.text; !rest.empty();)
        {
            points += utf8::next(rest);
            utf8::append(written, points.back());
        }
        EXPECT_EQ(points, c.points) << c.text;
        EXPECT_EQ(utf8::length(written), points.size());
        EXPECT_EQ(utf8::fromUtf16(utf8::toUtf16(c.text)), written);
        if (points.find(utf8::Replacement) == points.npos)
        {
            EXPECT_EQ(written, c.text);
        }
    }
}
