/*
 * Passes log lines and keys either to a recorder or to the crash library, which is looked up at
 * run time. For each call the matching recorder function comes first; only when it is empty is the
 * library loaded and used. One mutex covers the choice and the call itself.
 */
#include "common/utils/CrashReporter.h"

#include <dlfcn.h>
#include <mutex>

namespace firebase::crashlytics
{
namespace
{
/// The library's entry points; all or none.
struct Library
{
    void* (*initialize)() = nullptr;
    void (*set)(void* context, const char* key, const char* value) = nullptr;
    void (*log)(void* context, const char* message) = nullptr;
    void (*dispose)(void* context) = nullptr;
    void (*setUserId)(void* context, const char* id) = nullptr;
    // Stays null unless every entry point was found and initialize returned something, so callers
    // test this field alone before they use the pointers.
    void* context = nullptr;

    Library()
    {
        void* handle = dlopen("libcrashlytics.so", RTLD_LAZY | RTLD_LOCAL);
        if (handle && Load(handle, "external_api_initialize", initialize) && Load(handle, "external_api_set", set) &&
            Load(handle, "external_api_log", log) && Load(handle, "external_api_dispose", dispose) &&
            Load(handle, "external_api_set_user_id", setUserId))
            context = initialize();
    }

private:
    // Stores the symbol's address under the type of the given pointer; false when the library
    // lacks it, which ends the chain of look-ups.
    template <class Function>
    static bool Load(void* handle, const char* name, Function& function)
    {
        function = reinterpret_cast<Function>(dlsym(handle, name));
        return function != nullptr;
    }
};

const Library& GetLibrary()
{
    // Loaded once per process; a failed load isn't tried again.
    static const Library library;
    return library;
}

std::mutex s_mutex;
Recorder& GetRecorder()
{
    static auto* recorder = new Recorder; // outlives every thread that may still log
    return *recorder;
}
} // namespace

void Log(const char* message)
{
    // The lock is held while the recorder runs, so a recorder must not call Log, SetCustomKey or
    // Use itself.
    std::lock_guard lock(s_mutex);
    if (GetRecorder().log)
        GetRecorder().log(message);
    else if (const Library& library = GetLibrary(); library.context)
        library.log(library.context, message);
}

void SetCustomKey(const char* key, const char* value)
{
    std::lock_guard lock(s_mutex);
    if (GetRecorder().setKey)
        GetRecorder().setKey(key, value);
    else if (const Library& library = GetLibrary(); library.context)
        library.set(library.context, key, value);
}

void Use(Recorder recorder)
{
    std::lock_guard lock(s_mutex);
    GetRecorder() = std::move(recorder);
}
} // namespace firebase::crashlytics
