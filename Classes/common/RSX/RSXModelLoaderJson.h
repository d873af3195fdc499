#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <string>

namespace engine
{
struct Rect;
}

namespace RSX
{
struct Clip;
struct Frame;
class Model;
struct Node;
struct Text;
struct TimeLineItem;

class ModelLoaderJson
{
public:
    /// False for anything but an object with frames, clips and nodes; then the model is unchanged.
    static bool FromJson(const std::string& path, Model* model) { return ModelLoaderJson().Load(path, model); }

private:
    bool Load(const std::string& path, Model* model);
    void NamePictures(Model& model) const;

    static void ReadJsonProperty(Frame& frame, const JsonValue& value);
    static void ReadJsonProperty(Text& text, const JsonValue& value);
    static void ReadJsonProperty(Node& node, const JsonValue& value);
    static void ReadJsonProperty(Clip& clip, const JsonValue& value);
    static void ReadJsonProperty(TimeLineItem& item, const JsonValue& value);
    /// Reads a rectangle. `turned` changes it from the top left, y down, to the lower left, y up.
    static void ReadJsonPropertyArea(engine::Rect& area, const JsonValue& value, const char* key, bool turned);

    bool IsVersion9AndAbove() const { return m_version > 0x20160906; }

    uint32_t m_version = 0; // a date
};
} // namespace RSX
