/*
 * Turns the bytes of a binary model into the tables of a Model. Load checks the leading string,
 * reads the version and hands one tagged chunk after another to ReadChunk, which files frames,
 * clips, nodes and texts by id. Two passes over the finished tables follow: one names the pictures
 * of the timelines, the other counts how long each node has been in place. The version has to be
 * known before the first chunk, because it decides which fields the readers expect. All of them
 * advance one shared StreamReader, so the order of the reads is the layout of the file.
 */
#include "common/RSX/RSXModelLoaderRSA.h"

#include "common/RSX/RSXModel.h"
#include "common/utils/Assert.h"
#include "common/utils/files/StreamReader.h"
#include "engine/files/Files.h"

#include <algorithm>

using utils::StreamReader;

namespace
{
constexpr const char* c_magic = "RE$X";
// Load ends its loop before these bytes and passes over them without looking at their content.
constexpr size_t c_trailerSize = 4;

enum ChunkTag : uint16_t
{
    FrameChunk = 2,
    ClipChunk = 3,
    NodeChunk = 4,
    NameChunk = 5,
    ResolutionsChunk = 6,
    AreasChunk = 7,
    IgnoredChunk = 8,
    OtherIgnoredChunk = 16,
    TextChunk = 17,
    DimensionsChunk = 18,
    OtherNameChunk = 261,
};

// The first byte of a timeline item. It decides what follows: a single id for a frame or a text, a
// counted list of ids for nodes.
enum ItemKind : uint8_t
{
    FrameItem = 17,
    NodesItem = 18,
    TextItem = 19,
};

// Lets a value be read inside an expression. It starts as zero or empty, which is the result if
// the reader leaves it untouched.
template <class T>
T Read(StreamReader& reader)
{
    T value{};
    reader.Read(value);
    return value;
}

int16_t ReadShort(StreamReader& reader)
{
    return Read<int16_t>(reader);
}

/// Ids of records are read unsigned, references to them signed: only those up to 32767 can be reached.
int32_t ReadId(StreamReader& reader)
{
    // Bits that read as -1 give the id 65535, while a reference with the same bits stays -1 and
    // misses that record.
    return uint16_t(ReadShort(reader));
}

/// Tags alone have their low byte first.
uint16_t ReadTag(StreamReader& reader)
{
    // The bytes 5 and 1 give 5 | 1 << 8 = 261, OtherNameChunk. The low byte needs a statement of
    // its own, since the operands of | are evaluated in no fixed order.
    const int low = Read<uint8_t>(reader);
    return uint16_t(low | Read<uint8_t>(reader) << 8);
}

/// The four numbers of a rectangle, in reading order.
engine::Rect ReadRect(StreamReader& reader)
{
    engine::Rect rect;
    for (float* part : {&rect.x, &rect.y, &rect.width, &rect.height})
        *part = ReadShort(reader);
    return rect;
}

engine::Color3B ReadColor(StreamReader& reader)
{
    // 0xFF8000 gives 255, 128, 0; the highest byte is dropped.
    const auto rgb = Read<uint32_t>(reader);
    return {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb)};
}

/// The length of a chunk, and what remains of it when its reader is done.
class Chunk
{
public:
    explicit Chunk(StreamReader& reader) : m_reader(reader)
    {
        // The length doesn't count its own four bytes, so the end is measured from the position
        // behind them.
        const size_t length = Read<uint32_t>(reader);
        m_end = reader.GetPos() + length;
    }
    // Moves on to the next tag whatever the reader of this chunk left unread. The difference is
    // unsigned and would wrap to a huge skip if the position had passed the end, hence the check.
    ~Chunk()
    {
        const size_t position = m_reader.GetPos();
        if (QX_ASSERT(position <= m_end, "too much bytes have been read"))
            m_reader.Skip(m_end - position);
    }
    // A copy would skip to the end of the chunk when it goes, perhaps while the original is still
    // being read.
    Chunk(const Chunk&) = delete;

private:
    StreamReader& m_reader;
    size_t m_end = 0;
};

RSX::TimeLineItem ReadTimeLineItem(StreamReader& reader)
{
    RSX::TimeLineItem item;
    switch (Read<uint8_t>(reader))
    {
    case FrameItem:
        item.id = ReadShort(reader);
        break;
    case TextItem:
        item.id = ReadShort(reader);
        item.isText = true;
        break;
    case NodesItem:
        // A count of zero or less reads nothing, and the end of the data stops one that is too
        // large. The 0 is the node's local frame, which IndexTimelineNodes sets later.
        for (int count = ReadShort(reader); count > 0 && !reader.IsEnded(); --count)
            item.nodes.emplace_back(ReadShort(reader), 0);
        break;
    default:
        break;
    }
    return item;
}

// The byte is consumed whatever it holds, so the fields behind it stay in step; a mode not listed
// is reported and drawn as Alpha.
engine::BlendFunc ReadBlend(StreamReader& reader)
{
    const int mode = Read<uint8_t>(reader);
    switch (mode)
    {
    case 0:
    case 4:
    case 5:
    case 7:
        return engine::BlendFunc::Alpha;
    case 14:
        return engine::BlendFunc::Additive;
    default:
        QX_ASSERT(false, "Unsupported blend mode: %d", mode);
        return engine::BlendFunc::Alpha;
    }
}

// The mode comes from the caller because another field lies between it and this data. Null means
// that the node has no colour change.
std::shared_ptr<RSX::ColorTransform> ReadColorTransform(int mode, StreamReader& reader)
{
    if (mode == 0)
        return nullptr;
    if (!QX_ASSERT(mode <= 3, "Unsupported colormode: %d", mode))
        return nullptr;

    auto color = std::make_shared<RSX::ColorTransform>();
    if (mode == 1)
    {
        color->alpha = Read<float>(reader);
        return color;
    }

    color->type = RSX::ColorTransform::Matrix;
    if (mode == 2)
    {
        // Four bytes fill the diagonal, its last element first. 51 becomes 51 / 255 = 0.2.
        for (const size_t part : {15, 0, 5, 10})
            color->colorMatrix[part] = float(Read<uint8_t>(reader)) / 255.0f;
        return color;
    }
    // Each row is five floats: four factors, then an offset on a scale of 255, so 127.5 is kept as
    // 0.5.
    for (size_t i = 0; i < 4; ++i)
    {
        for (size_t k = 0; k < 4; ++k)
            color->colorMatrix[4 * i + k] = Read<float>(reader);
        color->offset[i] = Read<float>(reader) / 255.0f;
    }
    return color;
}

engine::AffineTransform ReadMatrix(StreamReader& reader)
{
    const int flag = Read<uint8_t>(reader);
    // '!' announces six floats; a blank means that none follow and the default transform holds.
    // Another byte is reported and treated like the blank.
    if (flag != '!')
    {
        QX_ASSERT(flag == ' ', "Invalid node.matrix byte");
        return {};
    }
    engine::AffineTransform m;
    for (float* part : {&m.a, &m.b, &m.c, &m.d, &m.tx, &m.ty})
        *part = Read<float>(reader);
    // Turning y before and after the transform negates just the terms that mix or move y: b, c and
    // ty. A ty of 30 becomes -30, while a and d keep their signs.
    return {m.a, -m.b, -m.c, m.d, m.tx, -m.ty}; // y points down in the file
}
} // namespace

namespace RSX
{
bool ModelLoaderRSA::FromRSA(const std::string& path, Model* model)
{
    if (!QX_ASSERT(model, "Don't do that, no rsx model %s", path.c_str()))
        return false;
    engine::Data data = engine::files::readData(path);
    // This only reports the path; the refusal comes from FromRSAData, which checks for empty data
    // itself.
    QX_ASSERT(!data.empty(), "Don't do that, bad rsa file %s", path.c_str());
    return FromRSAData(std::move(data), model);
}

bool ModelLoaderRSA::FromRSAData(engine::Data data, Model* model)
{
    if (!QX_ASSERT(model, "Don't do that, no rsx model") || !QX_ASSERT(!data.empty(), "Don't do that, bad rsa data"))
        return false;
    // A fresh loader for each call keeps m_version apart when several threads load at once.
    return ModelLoaderRSA().Load(std::move(data), *model);
}

bool ModelLoaderRSA::Load(engine::Data data, Model& model)
{
    StreamReader reader(std::move(data));
    // The last point at which loading can fail, and the model is still untouched. Behind it the
    // result is true whatever the chunks hold.
    if (!QX_ASSERT(Read<std::string>(reader) == c_magic, "Incorrect rsa file."))
        return false;
    reader.Read(m_version);

    // Runs while more than the trailer is left: with 100 bytes, as long as the position is below
    // 96.
    while (reader.GetPos() + c_trailerSize < reader.GetSize())
        ReadChunk(ReadTag(reader), reader, model);

    reader.Skip(c_trailerSize);
    QX_ASSERT(reader.IsEnded(), "Something went wrong in rsa file");

    // Both passes look up records by id, and the folder of a picture may need the model's name, so
    // they wait until the last chunk is read.
    NamePictures(model);
    IndexTimelineNodes(model);
    // The release order makes the tables visible to a thread that sees the flag with an acquire
    // load, so they must be filled before it.
    model.m_ready.store(true, std::memory_order_release);
    model.CheckModel();
    return true;
}

void ModelLoaderRSA::ReadChunk(uint16_t tag, StreamReader& reader, Model& model)
{
    // Takes the record type from the table and a member function that fills the record and returns
    // its id. The chunk is read to its end even if the id is already taken.
    const auto add = [&](auto& table, auto read) {
        typename std::decay_t<decltype(table)>::mapped_type record;
        const int32_t id = (this->*read)(record, reader);
        table.emplace(id, std::move(record)); // of several with one id the first one stays
    };
    switch (tag)
    {
    case FrameChunk:
        add(model.m_frames, &ModelLoaderRSA::ReadFrame);
        break;
    case ClipChunk: {
        Clip clip;
        const int32_t id = ReadClip(clip, reader);
        // The name has to be entered before the clip is moved away with it. When two clips have
        // one id, both names lead to that id, where the first clip stays.
        model.m_clipIds.emplace(clip.name, id);
        model.m_clips.emplace(id, std::move(clip));
        break;
    }
    case NodeChunk:
        add(model.m_nodes, &ModelLoaderRSA::ReadNode);
        break;
    case TextChunk:
        add(model.m_texts, &ModelLoaderRSA::ReadText);
        break;
    case NameChunk:
    case OtherNameChunk:
        ReadName(reader, model.m_name);
        break;
    case DimensionsChunk:
        ReadDimensions(reader, model);
        break;
    // Resolutions and areas only reach clips that are already in the table, so their chunks must
    // come after those of the clips.
    case ResolutionsChunk:
        ReadResolutions(reader, model.m_clips);
        break;
    case AreasChunk:
        ReadAreas(reader, model.m_clips);
        break;
    default:
        QX_ASSERT(tag == IgnoredChunk || tag == OtherIgnoredChunk, "Unknown chunk in file");
        // Constructor and destructor together pass over the whole body.
        Chunk skipped(reader);
    }
}

int32_t ModelLoaderRSA::ReadFrame(Frame& frame, StreamReader& reader) const
{
    const Chunk chunk(reader);
    const int32_t id = ReadId(reader);
    reader.Skip(4 * sizeof(int16_t));
    for (float* part : {&frame.width, &frame.height, &frame.offsetX, &frame.offsetY})
        *part = ReadShort(reader);
    // Older files have no frame names; NamePictures builds the picture's name from the id there.
    if (IsVersion9AndAbove())
    {
        if (Read<bool>(reader))
            frame.slice9 = ReadRect(reader);
        reader.Read(frame.name);
    }
    return id;
}

int32_t ModelLoaderRSA::ReadClip(Clip& clip, StreamReader& reader) const
{
    constexpr int c_hasIgnoredText = 1;
    constexpr int c_hasLink = 2;

    const Chunk chunk(reader);
    const int32_t id = ReadId(reader);
    reader.Read(clip.name);
    reader.Read(clip.marker);
    const int flags = Read<uint8_t>(reader);
    // A negative count becomes 0; cast to size_t for the resize it would be enormous.
    const int count = std::max<int>(ReadShort(reader), 0);
    // The text isn't kept, but it must be read to reach the link and the timeline behind it.
    if (flags & c_hasIgnoredText)
        Read<std::string>(reader);
    if (flags & c_hasLink)
        clip.link.FromString(Read<std::string>(reader));

    // The clip keeps its announced length even if the data ends early; the remaining items stay as
    // they were constructed.
    clip.timeline.resize(size_t(count));
    for (TimeLineItem& item : clip.timeline)
    {
        if (reader.IsEnded())
            break;
        item = ReadTimeLineItem(reader);
    }

    if (IsVersion9AndAbove())
    {
        reader.Read(clip.anchor.x);
        reader.Read(clip.anchor.y);
    }
    if (IsVersion11AndAbove())
    {
        reader.Read(clip.size.width);
        reader.Read(clip.size.height);
    }
    if (IsVersion13AndAbove())
    {
        for (int labels = ReadShort(reader); labels > 0 && !reader.IsEnded(); --labels)
        {
            // The text lies before its frame number, so it is read first. Several labels may share
            // a frame, hence the list.
            auto label = Read<std::string>(reader);
            clip.frameLabels[ReadShort(reader)].push_back(std::move(label));
        }
    }
    return id;
}

int32_t ModelLoaderRSA::ReadNode(Node& node, StreamReader& reader) const
{
    const Chunk chunk(reader);
    const int32_t id = ReadId(reader);
    node.clip = ReadShort(reader);
    node.instanceId = ReadShort(reader);
    reader.Read(node.name);
    node.transform.blendFunc = ReadBlend(reader);
    // The mode lies apart from its data: childIndex comes between them.
    const int colorMode = Read<uint8_t>(reader);
    node.childIndex = ReadShort(reader);
    node.transform.colorTransform = ReadColorTransform(colorMode, reader);
    node.transform.matrix = ReadMatrix(reader);
    return id;
}

int32_t ModelLoaderRSA::ReadText(Text& text, StreamReader& reader) const
{
    const Chunk chunk(reader);
    const int32_t id = ReadId(reader);
    reader.Read(text.size);
    reader.Read(text.sizepx);
    reader.Read(text.family);
    text.fore = ReadColor(reader);
    reader.Read(text.outline);
    // Colour and size of the outline are in the file only if the flag is set.
    if (text.outline)
    {
        text.ocolor = ReadColor(reader);
        reader.Read(text.osize);
    }
    reader.Read(text.leading);
    const auto align = Read<std::string>(reader);
    // Any word but "center" and "right" gives 0.
    text.align = align == "center" ? 1 : align == "right" ? 2 : 0;
    for (float* part : {&text.width, &text.height, &text.textwidth, &text.textheight})
        reader.Read(*part);
    return id;
}

void ModelLoaderRSA::ReadName(StreamReader& reader, std::string& name) const
{
    const Chunk chunk(reader);
    reader.Read(name);
}

void ModelLoaderRSA::ReadDimensions(StreamReader& reader, Model& model) const
{
    const Chunk chunk(reader);
    // The cast allows sizes up to 65535: 40000 arrives as -25536 and is turned back.
    model.m_dimensionX = uint16_t(ReadShort(reader));
    model.m_dimensionY = uint16_t(ReadShort(reader));
}

void ModelLoaderRSA::ReadResolutions(StreamReader& reader, std::unordered_map<int32_t, Clip>& clips) const
{
    const Chunk chunk(reader);
    // The values carry no ids. They are handed out by rising id from 0, as the map's own order is
    // unspecified; an id without a clip takes no value.
    for (size_t id = 0; id < clips.size() && !reader.IsEnded(); ++id)
    {
        const auto it = clips.find(int32_t(id));
        if (it == clips.end())
            continue;
        // 1500 gives 1.5. A 0 is consumed but leaves the clip's resolution as it was.
        if (const int thousandths = ReadShort(reader))
            it->second.resolution = float(thousandths) / 1000.0f; // placements are divided by it
    }
}

void ModelLoaderRSA::ReadAreas(StreamReader& reader, std::unordered_map<int32_t, Clip>& clips) const
{
    const Chunk chunk(reader);
    for (size_t id = 0; id < clips.size() && !reader.IsEnded(); ++id)
    {
        const auto it = clips.find(int32_t(id));
        if (it == clips.end())
            continue;
        Clip& clip = it->second;
        // The rectangle is in the file only behind a set flag.
        if (Read<bool>(reader))
        {
            clip.area = ReadRect(reader);
            // From the top edge with y down to the lower edge with y up: y -50 and height 80 give
            // 50 - 80 = -30, so the area reaches from -30 to 50.
            clip.area.y = -clip.area.y - clip.area.height;
        }
        // From version 11 on ReadClip has read the size from the file, and it must not be
        // overwritten here.
        if (!IsVersion11AndAbove())
            clip.size = clip.area.size();
    }
}

void ModelLoaderRSA::NamePictures(Model& model) const
{
    // Before version 9 frame 12 of a model "tank" becomes "tank/12.png"; from 9 on the frame's
    // name replaces the number, and from 16 on the folder is dropped.
    const std::string folder = IsVersion16AndAbove() ? "" : model.m_name + "/";
    for (auto& [clipId, clip] : model.m_clips)
    {
        for (TimeLineItem& item : clip.timeline)
        {
            if (!item.IsFrame())
                continue;
            if (!IsVersion9AndAbove())
            {
                item.frameName = folder + std::to_string(item.id) + ".png";
                continue;
            }
            const Frame* frame = model.GetFrame(item.id);
            if (QX_ASSERT(frame, "Can't be in file!"))
                item.frameName = folder + frame->name + ".png";
        }
    }
}

// Gives each node in a timeline the number of frames it has been there without a break. One placed
// in items 3, 4 and 5 gets 0, 1 and 2; if it is missing in 6 and back in 7, it starts at 0 again.
void ModelLoaderRSA::IndexTimelineNodes(Model& model) const
{
    for (auto& [clipId, clip] : model.m_clips)
    {
        // The nodes of the previous and the current item, in the order of their lists, so that an
        // index here is valid there too.
        std::vector<const Node*> before;
        std::vector<const Node*> now;
        for (size_t i = 0; i < clip.timeline.size(); ++i)
        {
            TimeLineItem& item = clip.timeline[i];
            now.clear();
            for (auto& [nodeId, localFrame] : item.nodes)
            {
                const Node* node = model.GetNode(nodeId);
                // Unknown nodes are entered as null as well; leaving them out would shift the
                // indexes.
                now.push_back(node);
                // Clip and instance decide, not the node's id: a record with another transform
                // continues the count of the same instance.
                const auto same = std::find_if(before.begin(), before.end(), [&](const Node* other) {
                    return node && other && other->clip == node->clip && other->instanceId == node->instanceId;
                });
                if (same != before.end())
                    localFrame = clip.timeline[i - 1].nodes[size_t(same - before.begin())].second + 1;
            }
            // An item without nodes leaves this list empty, which restarts the counts behind it.
            before.swap(now);
        }
    }
}
} // namespace RSX
