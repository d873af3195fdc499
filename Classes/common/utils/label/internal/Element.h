#pragma once

#include "engine/base/Geometry.h"

#include <string>

namespace tinyxml2
{
class XMLAttribute;
class XMLElement;
} // namespace tinyxml2

namespace label::internal
{
/// The attributes of an element of a text. Those that it lacks it has from the elements around it.
class Element
{
public:
    explicit Element(const tinyxml2::XMLElement* element) : m_element(element) {}

    /// 0 for what is no number.
    float GetFloat(const char* name, float byDefault) const;
    /// The attribute's text, without blanks and quotes around it.
    std::string GetString(const char* name, const std::string& byDefault = "") const;
    engine::Color4B GetColor(const char* name, const engine::Color4B& byDefault) const;
    bool GetBool(const char* name, bool byDefault) const;

private:
    const tinyxml2::XMLAttribute* Find(const char* name) const;

    const tinyxml2::XMLElement* m_element;
};
} // namespace label::internal
