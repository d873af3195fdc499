/*
 * Reads an XML property list into a `ValueMap`. `readDictionary` parses the file and hands the
 * root dictionary to a `Reader`, whose `map`, `value` and `list` call each other down through the
 * nesting. A fault doesn't stop the reading at once: it is noted, and at the end the whole result
 * is dropped for an empty map.
 */
#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <charconv>

#include <tinyxml2.h>

namespace engine::files
{

namespace
{

using tinyxml2::XMLElement;

/// Reads the elements of a property list; remembers the first thing that is wrong with it.
class Reader
{
public:
    ValueMap map(const XMLElement& dictionary)
    {
        ValueMap result;
        const XMLElement* key = dictionary.FirstChildElement();
        while (key)
        {
            // Keys and values are siblings that take turns, so each round uses up two elements. A
            // key without a value ends the loop.
            const XMLElement* element = key->NextSiblingElement();
            if (std::string_view(key->Name()) != "key" || !element)
            {
                fail(*key, "a key and its value expected");
                break;
            }
            // When a key occurs twice, the later value replaces the earlier one.
            result[textOf(*key)] = value(*element);
            key = element->NextSiblingElement();
        }
        return result;
    }

    const char* fault() const { return m_fault; }
    int line() const { return m_line; }

private:
    static const char* textOf(const XMLElement& element)
    {
        // An element without text gives null, which would be no valid start for a string or a
        // view.
        const char* text = element.GetText();
        return text ? text : "";
    }

    Value value(const XMLElement& element)
    {
        const std::string_view type = element.Name();
        // Dates and data stay as the text in the file, undecoded. The value copies it, so it
        // outlives the XML document.
        if (type == "string" || type == "date" || type == "data")
            return textOf(element);
        if (type == "integer" || type == "real")
            return number(element);
        if (type == "true" || type == "false")
            return type == "true";
        if (type == "array")
            return list(element);
        if (type == "dict")
            return map(element);

        fail(element, "unknown kind of value");
        // A null value stands in, so a list can go on to its next item; the noted fault spoils the
        // result anyway.
        return {};
    }

    Value number(const XMLElement& element)
    {
        std::string_view text = textOf(element);
        while (text.starts_with(' ') || text.starts_with('+') || text.starts_with('\n'))
            text.remove_prefix(1);
        double result = 0;
        // Integers are kept as doubles, too. Only a text that doesn't begin with a number, or one
        // out of range, is a fault: "12a" passes as 12.
        if (std::from_chars(text.data(), text.data() + text.size(), result).ec != std::errc())
            fail(element, "a number expected");
        return result;
    }

    ValueVector list(const XMLElement& array)
    {
        ValueVector result;
        for (const XMLElement* item = array.FirstChildElement(); item; item = item->NextSiblingElement())
            result.push_back(value(*item));
        return result;
    }

    void fail(const XMLElement& element, const char* fault)
    {
        // The first fault is kept, as later ones may merely follow from it.
        if (m_fault)
            return;
        m_fault = fault;
        m_line = element.GetLineNum();
    }

    const char* m_fault = nullptr;
    int m_line = 0;
};

ValueMap reject(std::string_view name, int line, const char* fault)
{
    // The name is a view that need not end in a zero, so its length is passed along.
    logError("Damaged property list \"%.*s\", line %d: %s", int(name.size()), name.data(), line, fault);
    return {};
}

} // namespace

ValueMap readDictionary(std::string_view name)
{
    const Data data = readData(name);
    // No data gives an empty map without a message from here.
    if (data.empty())
        return {};

    tinyxml2::XMLDocument document;
    if (document.Parse(reinterpret_cast<const char*>(data.bytes()), data.size()) != tinyxml2::XML_SUCCESS)
        return reject(name, document.ErrorLineNum(), document.ErrorName());

    const XMLElement* list = document.FirstChildElement("plist");
    // The root is the first `dict` directly under `plist`; a list with an array at the top is
    // rejected.
    const XMLElement* root = list ? list->FirstChildElement("dict") : nullptr;
    if (!root)
        return reject(name, 1, "no dictionary in it");

    Reader reader;
    ValueMap result = reader.map(*root);
    return reader.fault() ? reject(name, reader.line(), reader.fault()) : result;
}

} // namespace engine::files
