#pragma once

#include "common/ccb/CCBMember.h"
#include "common/engine_extras/DialogAtlasLoader.h"

#include <string>

/// Lets layouts make nodes of a class: CCB_CLASS(CleanDialog); beside its code is all that it takes. Programs that link
/// a static library leave that file out unless they need something of it: a virtual method defined there is enough.
#define CCB_CLASS(Type) static const CCBClass<Type> s_class##Type(#Type)

template <class T>
class CCBClass
{
public:
    explicit CCBClass(const std::string& name)
    {
        StoredName() = name;
        engine::LoaderLibrary::defaultLibrary()->add(name, engine::RefPtr<Loader>::adopt(new Loader).get());
    }

    /// What layouts call the class.
    static const std::string& Name() { return StoredName(); }

private:
    struct Loader : DialogAtlasLoader
    {
        engine::Node* createNode(engine::Node*, engine::Reader&) override { return CCBCreate<T>(); }
    };

    static std::string& StoredName()
    {
        static std::string name; // made on first use: the program's other statics may be older
        return name;
    }
};
