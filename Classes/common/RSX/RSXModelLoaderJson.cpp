/*
 * Fills a Model from a JSON document. Load parses the text, reads each table through the
 * ReadJsonProperty overload for its record type, then gives timeline pictures their file names and
 * marks the model ready. The naming step needs the model name, the version, the frames and the
 * clips, so it has to follow them all. Node matrices and clip areas are turned from y down to y up
 * on the way in, while anchors and slice areas keep y down.
 */
#include "common/RSX/RSXModelLoaderJson.h"

#include "common/RSX/RSXModel.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "engine/files/Files.h"

#include <rapidjson/document.h>

namespace
{
/// Records by number. Of several with one id the first one stays.
template <class Table, class Read>
void ReadTable(const JsonValue& root, const char* name, Table& table, const Read& read)
{
    JsonHelper::EnumerateObj(root, name, [&](const char* id, const JsonValue& value) {
        typename Table::mapped_type record;
        read(record, value);
        // The document uses the ids as keys, so the key "12" becomes id 12.
        table.emplace(utils::string::toNumber<int>(id), std::move(record));
    });
}

/// Missing reads as black.
engine::Color3B ReadColor(const JsonValue& value, const char* name)
{
    const auto rgb = JsonHelper::ReadInt<uint32_t>(JsonHelper::GetValue(value, name));
    // The colour is one packed number, red highest: 16744448 is 0xFF8000 and gives 255, 128, 0.
    // The casts drop the higher bits.
    return {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb)};
}

// Only "add" changes the blending. "multiply" and "overlay" are accepted but come out as Alpha,
// and so does anything else after the assertion, an empty mode included. Since Alpha is the
// default, such a node takes on the blending of whatever is around it.
engine::BlendFunc ReadBlend(const JsonValue& state)
{
    std::string mode;
    JsonHelper::ReadString(state, "blendMode", mode);
    if (mode == "add")
        return engine::BlendFunc::Additive;
    QX_ASSERT(mode == "normal" || mode == "multiply" || mode == "overlay", "Unsupported blend mode: %s", mode.c_str());
    return engine::BlendFunc::Alpha;
}

std::shared_ptr<RSX::ColorTransform> ReadColorTransform(const JsonValue& state)
{
    std::string mode;
    JsonHelper::ReadString(state, "colorMode", mode);
    // Null means no colour change, and Transform::ApplyColorTransform passes over it.
    if (mode != "matrix" && mode != "alpha")
        return nullptr;

    auto color = std::make_shared<RSX::ColorTransform>();
    if (mode == "alpha")
    {
        JsonHelper::ReadInt(state, "alpha", color->alpha);
        return color;
    }
    color->type = RSX::ColorTransform::Matrix;
    JsonHelper::EnumerateArr(state, "colorMatrix", [&](uint64_t index, const JsonValue& element) {
        const auto value = JsonHelper::ReadInt<float>(element);
        // The array is four groups of five: four factors, then an offset. Index 7 is group 1,
        // place 2, and goes to colorMatrix[6]; index 9 is the offset of group 1. Elements from
        // index 20 on are ignored.
        const size_t group = size_t(index / 5);
        if (group >= 4)
            return;
        if (index % 5 == 4)
            color->offset[group] = value / 255.0f;
        else
            color->colorMatrix[4 * group + index % 5] = value;
    });
    return color;
}
} // namespace

namespace RSX
{
bool ModelLoaderJson::Load(const std::string& path, Model* model)
{
    if (!QX_ASSERT(model, "Don't do that"))
        return false;
    const JsonDocument root = JsonHelper::FromString(engine::files::readText(path));
    // These three tables are required; "texts" may be missing.
    const bool isModel = JsonHelper::HasValue(root, "frames") && JsonHelper::HasValue(root, "clips") &&
                         JsonHelper::HasValue(root, "nodes");
    if (!QX_ASSERT(isModel, "Incorrect rsx json."))
        return false;

    JsonHelper::ReadString(root, "name", model->m_name);
    JsonHelper::ReadInt(root, "version", m_version);
    // The type of the record picks the overload, so one function serves all three tables.
    const auto read = [](auto& record, const JsonValue& value) { ReadJsonProperty(record, value); };
    ReadTable(root, "frames", model->m_frames, read);
    ReadTable(root, "texts", model->m_texts, read);
    ReadTable(root, "nodes", model->m_nodes, read);
    JsonHelper::EnumerateObj(root, "clips", [&](const char* id, const JsonValue& value) {
        const int number = utils::string::toNumber<int>(id);
        Clip& clip = model->m_clips[number]; // of one id all are read into one clip
        ReadJsonProperty(clip, value);
        // When two clips share a name, it keeps leading to the one read first; the other can still
        // be reached by its id.
        model->m_clipIds.emplace(clip.name, number);
    });
    NamePictures(*model);
    // Has to stay last: the release makes all that was written above visible to a thread that sees
    // IsReady return true.
    model->m_ready.store(true, std::memory_order_release);
    return true;
}

// Builds the path of each picture in the timelines. In model "m", a frame record named "f" gives
// "m/f.png" when IsVersion9AndAbove holds; otherwise the id is the file name, as in "m/7.png". In
// the newer form a picture without a frame record asserts and its name stays empty.
void ModelLoaderJson::NamePictures(Model& model) const
{
    for (auto& [id, clip] : model.m_clips)
    {
        for (TimeLineItem& item : clip.timeline)
        {
            if (!item.IsFrame())
                continue;
            const Frame* frame = IsVersion9AndAbove() ? model.GetFrame(item.id) : nullptr;
            if (frame || !IsVersion9AndAbove())
                item.frameName = model.m_name + "/" + (frame ? frame->name : std::to_string(item.id)) + ".png";
            else
                QX_ASSERT(false, "bad frame in timeline");
        }
    }
}

void ModelLoaderJson::ReadJsonProperty(Frame& frame, const JsonValue& value)
{
    // A frame stores twice its offset. The doubled key is taken as it is; failing that, the single
    // one is read and doubled, so 5 is kept as 10.
    const auto readOffset = [&value](const char* doubled, const char* single, float& offset) {
        if (!JsonHelper::ReadInt(value, doubled, offset) && JsonHelper::ReadInt(value, single, offset))
            offset *= 2;
    };
    JsonHelper::ReadInt(value, "width", frame.width);
    JsonHelper::ReadInt(value, "height", frame.height);
    readOffset("doubleOffsetX", "offsetX", frame.offsetX);
    readOffset("doubleOffsetY", "offsetY", frame.offsetY);
    // Not turned, because Frame counts this area from the top left with y down.
    ReadJsonPropertyArea(frame.slice9, value, "slice9", false);
    JsonHelper::ReadString(value, "name", frame.name);
}

void ModelLoaderJson::ReadJsonProperty(Text& text, const JsonValue& value)
{
    const std::pair<const char*, float*> numbers[] = {{"size", &text.size},          {"leading", &text.leading},
                                                      {"height", &text.height},      {"width", &text.width},
                                                      {"sizepx", &text.sizepx},      {"textheight", &text.textheight},
                                                      {"textwidth", &text.textwidth}};
    for (const auto& [name, number] : numbers)
        JsonHelper::ReadInt(value, name, *number);

    std::string align;
    JsonHelper::ReadString(value, "align", align);
    // A missing or unknown alignment counts as left.
    text.align = align == "center" ? 1 : align == "right" ? 2 : 0;
    JsonHelper::ReadString(value, "family", text.family);
    text.fore = ReadColor(value, "fore");
    JsonHelper::ReadBool(value, "outline", text.outline);
    // Without an outline its colour and size keep their defaults, even if the document gives them.
    if (text.outline)
    {
        text.ocolor = ReadColor(value, "ocolor");
        JsonHelper::ReadInt(value, "osize", text.osize);
    }
}

void ModelLoaderJson::ReadJsonProperty(Node& node, const JsonValue& value)
{
    JsonHelper::ReadInt(value, "clip", node.clip);
    // The clip id stands in for both numbers. The state may replace childIndex below, but
    // instanceId stays, so two nodes of the same clip get the same one.
    node.instanceId = node.childIndex = node.clip;

    const JsonValue& state = JsonHelper::GetValue(value, "state");
    if (!JsonHelper::IsObject(state))
        return;
    engine::AffineTransform& m = node.transform.matrix;
    JsonHelper::DoForVal(state, "matrix", [&m](const JsonValue& matrix) {
        const std::pair<const char*, float*> parts[] = {{"a", &m.a}, {"b", &m.b},   {"c", &m.c},
                                                        {"d", &m.d}, {"tx", &m.tx}, {"ty", &m.ty}};
        for (const auto& [name, part] : parts)
            JsonHelper::ReadInt(matrix, name, *part);
        // Turning the y axis on both sides of the matrix changes the sign of b, c and ty and
        // leaves a and d alone: (1, 2, 3, 4, 5, 6) becomes (1, -2, -3, 4, 5, -6). It is done once,
        // after all six parts are read.
        m = {m.a, -m.b, -m.c, m.d, m.tx, -m.ty}; // y points down in the document
    });
    node.transform.blendFunc = ReadBlend(state);
    node.transform.colorTransform = ReadColorTransform(state);
    JsonHelper::ReadInt(state, "childIndex", node.childIndex);
    JsonHelper::ReadString(state, "name", node.name);
}

void ModelLoaderJson::ReadJsonProperty(Clip& clip, const JsonValue& value)
{
    JsonHelper::ReadString(value, "name", clip.name);
    JsonHelper::EnumerateArr(value, "timeline", [&clip](uint64_t, const JsonValue& item) {
        // The item is added first and filled in place, so the timeline keeps the order of the
        // array.
        ReadJsonProperty(clip.timeline.emplace_back(), item);
    });
    if (const JsonValue& marker = JsonHelper::GetValue(value, "marker"); !JsonHelper::IsNull(marker))
        clip.marker = JsonHelper::ReadBool(marker);
    JsonHelper::DoForVal(value, "anchor", [&clip](const JsonValue& anchor) {
        JsonHelper::ReadInt(anchor, "x", clip.anchor.x);
        JsonHelper::ReadInt(anchor, "y", clip.anchor.y);
    });
    // "bounds" is preferred when it is an object, and "area" is the fallback. This must come
    // before the size, which may be taken from it.
    ReadJsonPropertyArea(clip.area, value, JsonHelper::HasObject(value, "bounds") ? "bounds" : "area", true);
    if (const JsonValue* size = JsonHelper::TryGetObject(value, "size"))
    {
        JsonHelper::ReadInt(*size, "width", clip.size.width);
        JsonHelper::ReadInt(*size, "height", clip.size.height);
    }
    else
    {
        // Without a size of its own the clip is as large as its area. Turning the area moves only
        // its y, so width and height are still those of the document.
        clip.size = clip.area.size();
    }
    if (const JsonValue& link = JsonHelper::GetValue(value, "link"); !JsonHelper::IsNull(link))
        clip.link.FromJson(link);
    JsonHelper::EnumerateArr(value, "frameLabels", [&clip](uint64_t, const JsonValue& label) {
        int index = 0;
        std::string name;
        // A label needs both its index and its name, otherwise it is left out. Several labels on
        // one index are kept in document order.
        if (JsonHelper::ReadInt(label, "id", index) && JsonHelper::ReadString(label, "name", name))
            clip.frameLabels[index].push_back(name);
    });
}

void ModelLoaderJson::ReadJsonProperty(TimeLineItem& item, const JsonValue& value)
{
    JsonHelper::ReadInt(value, "frame", item.id);
    // Read after "frame" into the same id, so a text wins when both are given. With neither the id
    // stays -1, and the item shows its nodes.
    item.isText = JsonHelper::ReadInt(value, "text", item.id);
    JsonHelper::EnumerateArr(value, "nodes", [&item](uint64_t, const JsonValue& node) {
        // This reader enters each node with a local frame of 0.
        item.nodes.emplace_back(JsonHelper::ReadInt<int>(node), 0);
    });
}

void ModelLoaderJson::ReadJsonPropertyArea(engine::Rect& area, const JsonValue& value, const char* key, bool turned)
{
    JsonHelper::DoForVal(value, key, [&](const JsonValue& source) {
        const std::pair<const char*, float*> parts[] = {
            {"x", &area.x}, {"y", &area.y}, {"width", &area.width}, {"height", &area.height}};
        for (const auto& [name, part] : parts)
            JsonHelper::ReadInt(source, name, *part);
        // The y of an area is its top edge while y points down and its lower edge once y points
        // up. With y = 10 and a height of 40 it becomes -50, so the height has to be read by then.
        if (turned)
            area.y = -area.y - area.height;
    });
}
} // namespace RSX
