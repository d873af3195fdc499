#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

/// Read by the leak checker: the software graphics driver forgets a little at times.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:swrast_dri.so";
}

int main(int argc, char** argv)
{
    // Tests draw into an off-screen surface, hear nothing and write to a folder of their own, wherever they run.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const TemporaryFolder writable;
    setenv("QZK_WRITABLE", writable.path().c_str(), 1);
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
