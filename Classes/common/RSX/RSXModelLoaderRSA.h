#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <unordered_map>

namespace engine
{
class Data;
}

namespace utils
{
class StreamReader;
}

namespace RSX
{
struct Clip;
struct Frame;
class Model;
struct Node;
struct Text;
struct Transform;

/// Reads binary models: "RE$X", a version that is a date, tagged chunks, four bytes at the end. What a chunk holds
/// beyond what is known here is skipped. From any thread.
class ModelLoaderRSA
{
public:
    /// False for a missing file or one of another kind; then the model is unchanged.
    static bool FromRSA(const std::string& path, Model* model);
    static bool FromRSAData(engine::Data data, Model* model);

private:
    bool Load(engine::Data data, Model& model);
    void ReadChunk(uint16_t tag, utils::StreamReader& reader, Model& model);

    // Each starts behind the chunk's tag; those of records give the record's id.
    int32_t ReadFrame(Frame& frame, utils::StreamReader& reader) const;
    int32_t ReadClip(Clip& clip, utils::StreamReader& reader) const;
    int32_t ReadNode(Node& node, utils::StreamReader& reader) const;
    int32_t ReadText(Text& text, utils::StreamReader& reader) const;
    void ReadName(utils::StreamReader& reader, std::string& name) const;
    void ReadDimensions(utils::StreamReader& reader, Model& model) const;
    void ReadResolutions(utils::StreamReader& reader, std::unordered_map<int32_t, Clip>& clips) const;
    void ReadAreas(utils::StreamReader& reader, std::unordered_map<int32_t, Clip>& clips) const;

    void NamePictures(Model& model) const;
    void IndexTimelineNodes(Model& model) const;

    bool IsVersion9AndAbove() const { return m_version > 0x20160906; }
    bool IsVersion11AndAbove() const { return m_version > 0x20170207; }
    bool IsVersion13AndAbove() const { return m_version > 0x2017030F; }
    bool IsVersion16AndAbove() const { return m_version > 0x20180515; }

    uint32_t m_version = 0; // a date: 0x20160906 is 6 September 2016
};
} // namespace RSX
