#pragma once

#include <flatbuffers/idl.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

/// The bytes of a layout file, from its root node in the schema's JSON.
inline std::string CompiledLayout(const std::string& root)
{
    const char* source = std::getenv("QZK_SOURCE"); // by hand: run it from the project's folder
    std::stringstream schema;
    schema << std::ifstream(std::string(source ? source : ".") + "/engine/layout/layout.fbs").rdbuf();
    flatbuffers::Parser parser;
    EXPECT_TRUE(parser.Parse(schema.str().c_str()) && parser.Parse(("{root: " + root + "}").c_str())) << parser.error_;
    return {reinterpret_cast<const char*>(parser.builder_.GetBufferPointer()), parser.builder_.GetSize()};
}
