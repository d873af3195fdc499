#pragma once

#include "common/ccb/CCBMember.h"
#include "common/engine_extras/DialogAtlasLoader.h"

#include <string>

/// Lets layouts make nodes of a class: CCB_CLASS(CleanDialog); beside its code is all that it takes.
#define CCB_CLASS(Type) static const CCBClass<Type> s_class##Type(#Type)

template <class T>
class CCBClass
{
public:
    explicit CCBClass(const std::string& name)
    {
        s_name = name;
        engine::LoaderLibrary::defaultLibrary()->add(name, engine::RefPtr<Loader>::adopt(new Loader).get());
    }

    /// What layouts call the class.
    static const std::string& Name() { return s_name; }

private:
    struct Loader : DialogAtlasLoader
    {
        engine::Node* createNode(engine::Node*, engine::Reader&) override { return CCBCreate<T>(); }
    };

    static inline std::string s_name;
};
