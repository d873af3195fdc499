/*
 * Ends the whole game when the back key is released; ignores other keys.
 */
#include "dialogs/vorlaith/system/SplashGuiLayer.h"

#include "engine/input/Listener.h"
#include "engine/scene/Director.h"

void SplashGuiLayer::onKeyReleased(int code, engine::Event*)
{
    if (code == engine::Keys::Back)
        engine::Director::instance().end();
}
