/*
 * Keeps a model's pictures, texts, clips and nodes in tables by id, and works out how they are
 * placed and coloured. A clip's timeline names node ids and each node names another clip, so a
 * reader goes from clip to item to node to clip. Transforms are gathered along that path from the
 * inside outwards. Clips can also be found by name, through a second table that leads to the id.
 * The ready flag is raised after the tables are filled, which is what lets other threads read them
 * without a lock.
 */
#include "common/RSX/RSXModel.h"

#include "common/RSX/RSXModelLoaderRSA.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"

#include <deque>

namespace
{
using RSX::ColorTransform;

template <class Table>
auto Find(const Table& table, int32_t id) -> const typename Table::mapped_type*
{
    const auto it = table.find(id);
    return it != table.end() ? &it->second : nullptr;
}

void CombineMatrices(ColorTransform& color, const ColorTransform& parent)
{
    // The offsets come first, since they need this colour's own diagonal (elements 0, 5, 10 and
    // 15) before the product below overwrites it.
    for (size_t i = 0; i < 4; ++i)
        color.offset[i] += color.colorMatrix[5 * i] * parent.offset[i];

    // The product reads old values while new ones are written, so it works from a copy.
    const std::array<float, 16> own = color.colorMatrix;
    for (size_t column = 0; column < 4; ++column)
    {
        for (size_t row = 0; row < 4; ++row)
        {
            float sum = 0;
            // Four numbers in a row belong to one column, so this is own times parent: two
            // matrices that only halve red (element 0 = 0.5) give 0.25 there.
            for (size_t k = 0; k < 4; ++k)
                sum += own[4 * k + row] * parent.colorMatrix[4 * column + k];
            color.colorMatrix[4 * column + row] = sum;
        }
    }
}

// Folds the parent's colours into this one. The result is a matrix as soon as one side has one,
// and a plain alpha then becomes a factor on element 15, alpha to alpha. Two alphas just multiply:
// 0.5 inside 0.8 gives 0.4.
void Combine(ColorTransform& color, const ColorTransform& parent)
{
    const bool hasMatrix = color.type == ColorTransform::Matrix;
    const bool parentHasMatrix = parent.type == ColorTransform::Matrix;
    if (hasMatrix && parentHasMatrix)
    {
        CombineMatrices(color, parent);
    }
    else if (hasMatrix)
    {
        color.colorMatrix[15] = float(parent.alpha * color.colorMatrix[15]);
    }
    else if (parentHasMatrix)
    {
        // Saved first, because the assignment below replaces the whole record.
        const double alpha = color.alpha;
        color = parent;
        color.offset[3] = float(color.offset[3] * alpha);
        color.colorMatrix[15] = float(color.colorMatrix[15] * alpha);
    }
    else
    {
        color.alpha *= parent.alpha;
    }
}
} // namespace

namespace RSX
{
AnimationLink::AnimationLink(std::string modelName, std::string clipName)
    : model(std::move(modelName)),
      clip(std::move(clipName))
{
}

void AnimationLink::FromJson(const JsonValue& value)
{
    FromString(JsonHelper::ReadString(value));
}

void AnimationLink::FromString(const std::string& text)
{
    const size_t at = text.find('@');
    // "a@b@c" gives the model "a" and the clip "b@c". Without an '@' the position is npos, and
    // substr then takes the whole text.
    model = text.substr(0, at);
    clip = at == std::string::npos ? text : text.substr(at + 1);
}

void Transform::ApplyTransform(const Transform& other)
{
    // The outer matrix stands on the left, so this one acts first. Callers therefore apply the
    // nearest parent first and the outermost last.
    matrix = other.matrix * matrix;
    ApplyColorTransform(other);
    if (other.HaveBlending())
        blendFunc = other.blendFunc;
}

void Transform::ApplyColorTransform(const Transform& other)
{
    if (!other.colorTransform)
        return;
    if (!colorTransform)
    {
        // Sharing the pointer is enough here, as nothing is changed.
        colorTransform = other.colorTransform;
        return;
    }
    // Other transforms, often the model's own records, may hold the same colours. They get a copy
    // of their own before the change, or it would show up in all of them.
    if (colorTransform.use_count() > 1)
        colorTransform = std::make_shared<ColorTransform>(*colorTransform);
    Combine(*colorTransform, *other.colorTransform);
}

Transform Transform::OfPicture(const Frame& frame, const Transform& parent)
{
    Transform transform;
    // The stored offsets are doubled, so one halving serves both size and offset. A picture of 100
    // by 40 with offsets 20 and 10 gets tx = -60 and ty = -15.
    transform.matrix.tx = (-frame.width - frame.offsetX) * 0.5f;
    transform.matrix.ty = (frame.offsetY - frame.height) * 0.5f;
    transform.ApplyTransform(parent);
    return transform;
}

Transform Transform::OfClip(const Clip& clip, const Node& node, const Transform& parent)
{
    Transform transform;
    // Undoes the clip's resolution innermost, before the node's own placing: at resolution 2 the
    // contents shrink to half. The resolution must not be 0.
    transform.matrix = engine::AffineTransform::scaling(1.0f / clip.resolution, 1.0f / clip.resolution);
    transform.ApplyTransform(node.transform);
    transform.ApplyTransform(parent);
    return transform;
}

bool Model::InitWithFile(const std::string& path)
{
    if (utils::string::StringEndsWith(path, ".rsa"))
    {
        if (!ModelLoaderRSA::FromRSA(path, this))
            return false;
        // The result isn't used: missing nodes are reported, but the model still counts as loaded.
        CheckModel();
        return true;
    }
    QX_ASSERT(!utils::string::StringEndsWith(path, ".json"), "Todo!");
    return false;
}

void Model::CopyDataFromModel(const Model& other)
{
    if (!other.IsReady())
    {
        QX_ASSERT(false, "Model not ready for this");
        return;
    }
    // Pointers handed out by this model before the copy must not be used after it, since the
    // assignments below replace the records.
    if (&other == this)
        return;
    m_name = other.m_name;
    m_dimensionX = other.m_dimensionX;
    m_dimensionY = other.m_dimensionY;
    m_frames = other.m_frames;
    m_texts = other.m_texts;
    m_clips = other.m_clips;
    m_nodes = other.m_nodes;
    m_clipIds = other.m_clipIds;
    // Goes last: the release pairs with the acquire in IsReady, so a thread that sees true also
    // sees the copied tables.
    m_ready.store(true, std::memory_order_release);
}

// Walks breadth first from the named clip and copies each record it meets under its old id. An
// unknown name gives an empty model, not null.
std::unique_ptr<Model> Model::GetSubmodel(const std::string& clipName) const
{
    auto result = std::make_unique<Model>();
    const auto start = m_clipIds.find(clipName);
    if (start == m_clipIds.end())
        return result;

    const auto copy = [](const auto& from, auto& to, int32_t id) {
        const auto* record = Find(from, id);
        // Null both for a missing record and for one copied before. The second case keeps a clip
        // that is reached twice from being walked again, so the walk ends even if clips refer to
        // each other in a circle.
        return QX_ASSERT(record, "Can't be!") && to.emplace(id, *record).second ? record : nullptr;
    };

    std::deque<int32_t> clipIds{start->second};
    for (; !clipIds.empty(); clipIds.pop_front())
    {
        const int32_t clipId = clipIds.front();
        const Clip* clip = copy(m_clips, result->m_clips, clipId);
        if (!clip)
            continue;
        result->m_clipIds[clip->name] = clipId;

        for (const TimeLineItem& item : clip->timeline)
        {
            if (item.isText)
                copy(m_texts, result->m_texts, item.id);
            else if (item.IsFrame())
                copy(m_frames, result->m_frames, item.id);
            for (const auto& [nodeId, localFrame] : item.nodes)
            {
                if (const Node* node = copy(m_nodes, result->m_nodes, nodeId))
                    clipIds.push_back(node->clip);
            }
        }
    }
    result->CheckModel();
    return result;
}

bool Model::CheckModel() const
{
    bool isGood = true;
    for (const auto& [id, clip] : m_clips)
    {
        const std::string prefix = clip.name.substr(0, clip.name.find_first_of("0123456789"));
        // Leaves out clips whose name up to the first digit is the model's own name, such as
        // "barn3" in "buildings/barn".
        if (clip.name == "body_0" || m_name == "buildings/" + prefix)
            continue;

        for (const TimeLineItem& item : clip.timeline)
        {
            for (const auto& [nodeId, localFrame] : item.nodes)
            {
                // Only nodes at local frame 0 are looked up, where an instance begins.
                if (localFrame != 0 || m_nodes.count(nodeId))
                    continue;
                LoggerDoLog(ILogger::Error, ">>>>>>>>>>>>>> CheckModel <<<<<<<<<<<<<<<<", "Cant be");
                isGood = false;
            }
        }
    }
    return isGood;
}

std::vector<std::string> Model::GetClipNames() const
{
    std::vector<std::string> names;
    names.reserve(m_clipIds.size());
    for (const auto& [name, id] : m_clipIds)
        names.push_back(name);
    return names;
}

const Clip* Model::GetClip(const std::string& name) const
{
    const auto it = m_clipIds.find(name);
    if (it == m_clipIds.end())
        return nullptr;
    const Clip* clip = GetClip(it->second);
    // An unknown name is an ordinary miss and returns null above; a name whose id has no clip
    // means the two tables disagree.
    QX_ASSERT(clip, "Clip not found!");
    return clip;
}

const Clip* Model::GetClip(int32_t id) const
{
    return Find(m_clips, id);
}

const Node* Model::GetNode(int32_t id) const
{
    return Find(m_nodes, id);
}

const Frame* Model::GetFrame(int32_t id) const
{
    return Find(m_frames, id);
}

const Text* Model::GetText(int32_t id) const
{
    return Find(m_texts, id);
}
} // namespace RSX
