// What the check player sees and touches. All on the engine thread.

#include "common/ccb/CCBElement.h"
#include "engine/base/Clock.h"
#include "engine/base/FunctionQueue.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/platform/Jni.h"
#include "engine/render/Image.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "utils/EventBus.h"

#include <atomic>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <typeinfo>

namespace
{
// Used for both ends of a tap, so that the release belongs to the same finger as the press.
constexpr int c_finger = 9;

// Stays 0 until the game reports that it is ready; a later report replaces the time.
std::atomic<jlong> s_gameReady = 0; // milliseconds since 1970

// The comma expression makes the connection a side effect of initialising a constant, so listening
// begins without a call from outside. The clock's microseconds are divided by 1000 to get
// milliseconds.
[[maybe_unused]] const bool s_listens =
    (EventBus::Instance()->m_gameReady.Connect([] { s_gameReady = engine::clock::microseconds() / 1000; }), true);

// Gives the full name of the object's actual class, namespace included, such as "engine::Label".
// The demangled name is allocated with malloc and has to be freed here; if demangling fails it is
// null, and the result is empty.
std::string ClassOf(const engine::Node& node)
{
    int status = 0;
    char* name = abi::__cxa_demangle(typeid(node).name(), nullptr, nullptr, &status);
    const std::string result = name ? name : "";
    std::free(name);
    return result;
}

// Names and classes must match as a whole, and a base class does not match, whereas part of a
// label's text is enough: "30 min" finds "Saved 30 min".
bool Is(const engine::Node& node, const std::string& what)
{
    const auto* label = dynamic_cast<const engine::Label*>(&node);
    return node.name() == what || ClassOf(node) == what || (label && label->string().find(what) != std::string::npos);
}

/// The first visible node of that name or class, or with that text, as a player sees it: topmost first.
engine::Node* Find(engine::Node* root, const std::string& what)
{
    // An invisible node hides its whole subtree, even children that are visible themselves.
    if (!root || !root->isVisible())
        return nullptr;
    const auto& children = root->children();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (engine::Node* found = Find(child->get(), what))
            return found;
    // The node itself is tried after its children, so a match deeper down wins over its parent.
    return Is(*root, what) ? root : nullptr;
}

engine::Node* Find(const std::string& what)
{
    return Find(engine::Director::instance().runningScene(), what);
}

bool Tap(const std::string& window, const std::string& name)
{
    // Only the topmost match is considered: if it is not a CCBElement, the tap fails without a
    // search for another. Both casts turn null into null, so one check below covers a window or
    // button that was not found.
    const auto* element = dynamic_cast<CCBElement*>(Find(window));
    auto* button = element ? dynamic_cast<engine::Control*>(element->GetElement(name)) : nullptr;
    if (!button || !button->isVisibleOnStage() || !button->isEnabled() || !button->isTouchEnabled())
        return false;

    const engine::Size size = button->contentSize();
    const engine::Vec2 middle = button->toWorld({size.width / 2, size.height / 2});
    // The release runs after this function has returned, which is why it takes the point by value
    // and refers to the dispatcher's instance, not to a local object.
    auto& dispatcher = engine::TouchDispatcher::instance();
    dispatcher.fingerDown(c_finger, middle);
    // At the end of the next frame, so that the button is seen pressed.
    engine::runOnEngineThread([&dispatcher, middle] { dispatcher.fingerUp(c_finger, middle); });
    return true;
}
} // namespace

// Java finds these functions by their names, made of package, class and method, so a renaming on
// either side has to be repeated on the other.
extern "C"
{
    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_CheckPlayer_isShown(JNIEnv* env, jclass, jstring what)
    {
        return Find(engine::jni::toText(env, what)) != nullptr;
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_CheckPlayer_tap(JNIEnv* env, jclass, jstring window,
                                                                     jstring button)
    {
        return Tap(engine::jni::toText(env, window), engine::jni::toText(env, button));
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_CheckPlayer_takePicture(JNIEnv* env, jclass, jstring file)
    {
        engine::Image* picture = engine::Director::instance().capture();
        // False if there was nothing to capture or the file could not be written.
        return picture && picture->save(engine::jni::toText(env, file));
    }

    JNIEXPORT jlong JNICALL Java_com_zandorav_qzk_CheckPlayer_gameReadyTime(JNIEnv*, jclass)
    {
        return s_gameReady;
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_CheckPlayer_enterBackground(JNIEnv*, jclass)
    {
        engine::Director::instance().enterBackground();
        // True means that the animation has really stopped, not merely that the call was made.
        return !engine::Director::instance().isAnimating();
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_CheckPlayer_enterForeground(JNIEnv*, jclass)
    {
        engine::Director::instance().enterForeground();
        return engine::Director::instance().isAnimating();
    }

    JNIEXPORT jboolean JNICALL Java_com_zandorav_qzk_CheckPlayer_isExported(JNIEnv* env, jclass, jstring symbol)
    {
        // RTLD_NOLOAD gives a handle only if the library is in the process already, so asking
        // never loads a second one.
        void* const library = dlopen("libqzk.so", RTLD_LAZY | RTLD_NOLOAD);
        return library && dlsym(library, engine::jni::toText(env, symbol).c_str());
    }
}
