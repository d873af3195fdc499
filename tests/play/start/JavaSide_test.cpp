#include "tests/support/driver/Driver.h"

#include <dlfcn.h>

#include <filesystem>
#include <fstream>
#include <regex>

TEST(TheJavaSide, FindsEveryNativeMethodInTheLibrary)
{
    Driver game({.start = false, .java = true});
    void* const library = dlopen("libqzk.so", RTLD_LAZY | RTLD_NOLOAD);
    ASSERT_TRUE(library);

    const std::filesystem::path sources = std::getenv("QZK_SOURCE") + std::string("/app/src");
    const std::regex native(R"(^\s*(?:\w+ )*native [\w.\[\]]+ (\w+)\()");
    int count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(sources))
    {
        std::string type = entry.path().lexically_relative(sources).replace_extension();
        std::ranges::replace(type, '/', '_');
        std::ifstream file(entry.path());
        std::smatch method;
        for (std::string line; entry.is_regular_file() && std::getline(file, line);)
            if (line.find("native ") != std::string::npos && std::regex_search(line, method, native))
            {
                const std::string symbol = "Java_" + type + "_" + method.str(1);
                EXPECT_TRUE(dlsym(library, symbol.c_str())) << "The library lacks " << symbol;
                ++count;
            }
    }
    EXPECT_GT(count, 0);
}
