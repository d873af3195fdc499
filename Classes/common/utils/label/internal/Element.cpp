/*
 * Reads typed attributes of a markup element. Each getter goes through Find, which climbs from the
 * element outwards and stops at the first one that has the attribute, so the default counts only
 * when none has it. A null element gives defaults throughout.
 */
#include "common/utils/label/internal/Element.h"

#include "common/utils/scene/TextStyle.h"

#include <tinyxml2.h>

namespace label::internal
{
const tinyxml2::XMLAttribute* Element::Find(const char* name) const
{
    const tinyxml2::XMLNode* node = m_element;
    while (node && node->ToElement())
    {
        // The nearest value replaces outer ones and isn't combined with them: a size of 2 inside a
        // size of 1.5 is 2, not 3.
        if (const tinyxml2::XMLAttribute* found = node->ToElement()->FindAttribute(name))
            return found;
        node = node->Parent();
    }
    return nullptr;
}

float Element::GetFloat(const char* name, float byDefault) const
{
    const tinyxml2::XMLAttribute* found = Find(name);
    return found ? found->FloatValue() : byDefault;
}

std::string Element::GetString(const char* name, const std::string& byDefault) const
{
    const tinyxml2::XMLAttribute* found = Find(name);
    if (!found)
        return byDefault;
    constexpr const char* c_margin = " \t\r\n'\"";
    const std::string value = found->Value();
    const size_t first = value.find_first_not_of(c_margin);
    // An attribute of nothing but margin characters gives an empty string, not the default.
    return first == std::string::npos ? "" : value.substr(first, value.find_last_not_of(c_margin) + 1 - first);
}

engine::Color4B Element::GetColor(const char* name, const engine::Color4B& byDefault) const
{
    const tinyxml2::XMLAttribute* found = Find(name);
    return found ? engine::Color4B(GetColorValue(found->Value())) : byDefault;
}

bool Element::GetBool(const char* name, bool byDefault) const
{
    const tinyxml2::XMLAttribute* found = Find(name);
    return found ? found->BoolValue() : byDefault;
}
} // namespace label::internal
