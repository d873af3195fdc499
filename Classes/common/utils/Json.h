#pragma once

#include <rapidjson/fwd.h>

/// Read side: a document owns all its values and lets go of them at once. See JsonHelper.h.
using JsonDocument = rapidjson::Document;
using JsonValue = rapidjson::Value;

/// Write side: every value owns its own memory. See utils/JsonHelperWrite.h.
using JVal = rapidjson::GenericValue<rapidjson::UTF8<char>, rapidjson::CrtAllocator>;

// Code that creates or looks into values includes <rapidjson/document.h>.
