/*
 * Makes the three kinds of listener through one template, which calls autorelease on each new
 * object before handing out the plain pointer.
 */
#include "engine/input/Listener.h"

namespace engine
{

namespace
{

template <class T>
T* makeListener()
{
    T* listener = new T();
    listener->autorelease();
    return listener;
}

} // namespace

OneByOneListener* OneByOneListener::create()
{
    return makeListener<OneByOneListener>();
}

AllAtOnceListener* AllAtOnceListener::create()
{
    return makeListener<AllAtOnceListener>();
}

KeyListener* KeyListener::create()
{
    return makeListener<KeyListener>();
}

} // namespace engine
