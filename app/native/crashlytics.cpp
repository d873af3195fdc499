// The crash reporter's library for the desktop: keeps the crash log in a file, QZK_CRASH_LOG or else "crash.log" in the
// game's writable folder. Lines are on disk at once, so that the last ones before a crash are there.

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

namespace
{
std::string FilePath()
{
    if (const char* path = std::getenv("QZK_CRASH_LOG"))
        return path;
    const char* folder = std::getenv("QZK_WRITABLE");
    return folder ? std::string(folder) + "/crash.log" : "";
}

void Write(void* context, const char* label, const char* text)
{
    const size_t length = std::strlen(text);
    const bool broken = length > 0 && text[length - 1] == '\n'; // some lines bring their own break
    std::fprintf(static_cast<std::FILE*>(context), "%s%s%s", label, text, broken ? "" : "\n");
}
} // namespace

extern "C"
{
    void* external_api_initialize()
    {
        std::FILE* file = std::fopen(FilePath().c_str(), "w");
        if (file)
            std::setvbuf(file, nullptr, _IOLBF, 0);
        return file;
    }

    void external_api_log(void* context, const char* message)
    {
        Write(context, "", message);
    }

    void external_api_set(void* context, const char* key, const char* value)
    {
        Write(context, (std::string(key) + " = ").c_str(), value);
    }

    void external_api_set_user_id(void* context, const char* id)
    {
        Write(context, "user = ", id);
    }

    void external_api_dispose(void* context)
    {
        std::fclose(static_cast<std::FILE*>(context));
    }
}
