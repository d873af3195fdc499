#pragma once

#include <jni.h>

#include <string>

/// The app's real Java side around a game whose frames a test cranks.
class JavaSide
{
public:
    /// Makes the activity, which makes the application and the controller.
    explicit JavaSide(const std::string& device);
    ~JavaSide();

    /// That side's work between two frames, by the game's clock. What a frame has asked of the battle thread is
    /// answered in the next.
    void Turn();
    /// Waits until the battle thread has done what was asked of it.
    static void CatchUp();

    /// Whether the app has asked to be started anew.
    static bool WantsRestart();
    /// One of the Java side's settings, such as the answer to a question that it asks the player.
    static void Set(const std::string& key, const std::string& value);

    /// The process's one Java machine with the app's classes, started at the first call.
    static JNIEnv* Machine();
    /// A Java machine stays, and so does what the library's entries have set up. Among other tests this runs the
    /// present one anew in a process of its own, takes over its result and leaves it.
    static void MoveTestToOwnProcess();
    /// Where the game is one library, as players get it, it always has its Java side.
    static bool IsAlwaysThere();
};

/// Ends the present test without a further failure.
[[noreturn]] void LeaveTest();
