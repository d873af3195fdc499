/*
 * Builds RSX model data in memory, so that tests can state a model in a few chained calls. The
 * basic writers append to one string and return the object. Numbers go out with the high byte
 * first, texts with a 16-bit length in front, and chunks with a tag and a 32-bit payload length.
 * On top of these, the model builder writes the signature and version at construction and then one
 * chunk per call. Its own calls must come before basic ones in a chain, because the basic ones
 * return the base type.
 */
#pragma once

#include "engine/files/Data.h"

#include <bit>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <vector>

/// Writes small models byte by byte, as the reader's counterpart.
struct Bytes
{
    std::string data;

    // Keeps the low eight bits, so callers pass shifted values unmasked: 258 is written as 258 >>
    // 8 = 1, then 2.
    Bytes& Byte(int value)
    {
        data += char(value);
        return *this;
    }
    Bytes& Shorts(const std::vector<int>& values)
    {
        for (const int value : values)
            Byte(value >> 8).Byte(value);
        return *this;
    }
    Bytes& Long(uint32_t value) { return Shorts({int(value >> 16), int(value & 0xffff)}); }
    Bytes& Floats(std::initializer_list<float> values)
    {
        for (const float value : values)
            Long(std::bit_cast<uint32_t>(value));
        return *this;
    }
    Bytes& Text(const std::string& text)
    {
        Shorts({int(text.size())});
        data += text;
        return *this;
    }
    Bytes& Append(const Bytes& more)
    {
        data += more.data;
        return *this;
    }
    // The tag goes low byte first, unlike the other numbers: 261 becomes 5, 1.
    Bytes& Chunk(int tag, const Bytes& payload)
    {
        Byte(tag).Byte(tag >> 8).Long(uint32_t(payload.data.size()));
        data += payload.data;
        return *this;
    }
};

constexpr uint32_t c_newestModel = 0x20180516;

/// A model file under construction, with all fields of the newest version.
struct ModelBytes : Bytes
{
    explicit ModelBytes(uint32_t version = c_newestModel) { Text("RE$X").Long(version); }

    ModelBytes& Frame(int id, int width, int height, const std::string& name)
    {
        Chunk(2, Bytes().Shorts({id, 0, 0, 0, 0, width, height, 0, 0}).Byte(0).Text(name));
        return *this;
    }
    /// Items: those of `Picture` and `Nodes`, one after another.
    ModelBytes& Clip(int id, const std::string& name, int itemCount, const Bytes& items, bool marker = false)
    {
        Bytes clip;
        clip.Shorts({id}).Text(name).Byte(marker).Byte(0).Shorts({itemCount});
        // The floats are the anchor (0, 0) and the size 100 by 50; the last short is a label count
        // of zero.
        Chunk(3, clip.Append(items).Floats({0, 0, 100, 50}).Shorts({0}));
        return *this;
    }
    // The reader flips the vertical axis, so y is written negated and a loaded node has the y
    // passed here.
    ModelBytes& Node(int id, int clip, int instance, const std::string& name = "", float x = 0, float y = 0)
    {
        Chunk(4, Bytes()
                     .Shorts({id, clip, instance})
                     .Text(name)
                     .Byte(0)
                     .Byte(0)
                     .Shorts({0})
                     .Byte('!')
                     .Floats({1, 0, 0, 1, x, -y}));
        return *this;
    }

    engine::Data File() const { return engine::Data::copy(data + std::string(4, '\0')); }

    static Bytes Picture(int frame) { return Bytes().Byte(17).Shorts({frame}); }
    static Bytes Nodes(const std::vector<int>& nodes)
    {
        return Bytes().Byte(18).Shorts({int(nodes.size())}).Shorts(nodes);
    }
};
