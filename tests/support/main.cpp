#include "Complaints.h"
#include "TemporaryFolder.h"

#include "engine/files/Files.h"

#include <gtest/gtest.h>

#include <cstdlib>

/// Read by the leak checker: the software graphics driver forgets a little at times, and a Java machine never ends.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:swrast_dri.so\nleak:libgallium\nleak:/jvm/";
}

/// Read by the thread sanitizer, which doesn't see how libraries that are built without it keep their threads apart.
extern "C" const char* __tsan_default_suppressions()
{
    return "race:swrast_dri.so\nrace:libgallium\nrace:libjvm.so\nrace:libnet.so\nrace:libSDL2\nrace:libwebsockets.so\n"
           "race:tzset";
}

/// A test that has written to a folder of its own takes it along when it ends.
class KeepWritable final : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        if (!std::filesystem::exists(engine::files::writablePath()))
            engine::files::setWritablePath(std::getenv("QZK_WRITABLE"));
    }
};

int main(int argc, char** argv)
{
    // Tests draw into an off-screen surface, hear nothing and write to a folder of their own, wherever they run.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const TemporaryFolder writable;
    setenv("QZK_WRITABLE", writable.path().c_str(), 1);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new KeepWritable);
    FailTestsOnComplaints();
    return RUN_ALL_TESTS();
}
