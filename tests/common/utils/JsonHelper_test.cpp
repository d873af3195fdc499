/*
 * Checks the JSON helpers on one constant document that holds a value of each awkward kind.
 * Lookups are expected to give null or empty values where something is missing, so calls can be
 * chained without checks between them. Conversions are compared in a table, which fixes how each
 * kind reads as number, truth and text. The rest covers visiting with callbacks, strict and
 * lenient parsing, logging, and input nested too deeply.
 */
#include "common/utils/JsonHelper.h"

#include "support/LogCapture.h"

#include <climits>
#include <gtest/gtest.h>
#include <rapidjson/document.h>

using namespace JsonHelper;

namespace
{
const JsonDocument c_document = FromString(R"({
    "text": "12abc", "yes": "Yes", "empty": "", "word": "true", "blank": " 42",
    "int": 7, "minus": -1, "uint": 4294967295, "long": 3000000000000, "huge": 18446744073709551615,
    "half": 0.5, "float": 2.9, "minusFloat": -1.0, "tiny": 1e-17, "large": 1234567.5, "beyond": 1e300,
    "true": true, "null": null, "array": [10, 11, 12, 13, 14], "object": {"a": 1, "b": 2},
    "twice": 1, "twice": 2})");

const JsonValue& At(const char* name)
{
    return GetValue(c_document, name);
}
} // namespace

TEST(JsonHelper, MissingValuesReadAsDefaults)
{
    // Each lookup in a missing value gives null again, so the chain needs no check at each step.
    EXPECT_TRUE(IsNull(GetValue(GetValue(GetValue(c_document, "no"), "no"), "no")));
    EXPECT_TRUE(IsNull(GetValue(At("array"), "a")));
    // The two differ: asking for an object where there is an array gives null, but asking for an
    // array where there is an object gives an array.
    EXPECT_TRUE(IsNull(GetObject(c_document, "array")));
    EXPECT_TRUE(IsArray(GetArray(c_document, "object")));
    EXPECT_TRUE(IsObject(AsObject(At("int"))) && IsArray(AsArray(At("int"))));
    EXPECT_TRUE(HasValue(c_document, "null"));
    EXPECT_FALSE(HasObject(c_document, "null") || HasArray(c_document, "null"));
    EXPECT_TRUE(IsArrayEmpty(At("object")));
    EXPECT_EQ(GetArraySize(At("array")), 5u);
    // Of two members with the same name the first one is found.
    EXPECT_EQ(ReadInt<int>(At("twice")), 1);

    int number = 5;
    bool truth = true;
    std::string text = "kept";
    // A failed read leaves the number and the text as they were, but the bool is set to false.
    EXPECT_FALSE(ReadInt(c_document, "null", number) || ReadBool(c_document, "null", truth) ||
                 ReadString(c_document, "true", text));
    EXPECT_EQ(number, 5);
    EXPECT_FALSE(truth);
    EXPECT_EQ(text, "kept");
    // The value true can be read as a number, and yet it gives 0.
    EXPECT_TRUE(ReadInt(c_document, "true", number));
    EXPECT_EQ(number, 0);
}

TEST(JsonHelper, ConvertsBetweenKinds)
{
    // Whole numbers keep their low 32 bits as an int: 4294967295 becomes -1 and 3000000000000
    // becomes 2112827392, while the floating 1e300 stops at INT_MAX. The text of the largest
    // unsigned number is "-1", as it passes through a signed type. Fractions are written with six
    // digits, so 1234567.5 turns into 1.23457e+06. The integer -1 is true, but -1.0 is false.
    const struct
    {
        const char* name;
        int number;
        double fraction;
        bool truth;
        const char* text; // null: neither string nor number
    } cases[] = {
        {"text", 12, 12, true, "12abc"},
        {"yes", 0, 0, true, "Yes"},
        {"empty", 0, 0, false, ""},
        {"word", 0, 0, true, "true"},
        {"blank", 42, 42, false, " 42"},
        {"int", 7, 7, true, "7"},
        {"minus", -1, -1, true, "-1"},
        {"uint", -1, 4294967295.0, true, "4294967295"},
        {"long", int(3000000000000), 3e12, true, "3000000000000"},
        {"huge", -1, 18446744073709551615.0, true, "-1"},
        {"half", 0, 0.5, true, "0.5"},
        {"float", 2, 2.9, true, "2.9"},
        {"minusFloat", -1, -1, false, "-1"},
        {"tiny", 0, 1e-17, false, "1e-17"},
        {"large", 1234567, 1234567.5, true, "1.23457e+06"},
        {"beyond", INT_MAX, 1e300, true, "inf"},
        {"true", 0, 0, true, nullptr},
        {"null", 0, 0, false, nullptr},
        {"array", 0, 0, false, nullptr},
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.name);
        EXPECT_EQ(ReadInt<int>(At(test.name)), test.number);
        EXPECT_EQ(ReadInt<double>(At(test.name)), test.fraction);
        EXPECT_EQ(ReadBool(At(test.name)), test.truth);
        // Created after the numeric reads, so only the complaints of ValueAsString are counted.
        LogCapture log;
        EXPECT_EQ(ValueAsString(At(test.name)), test.text ? test.text : "");
        EXPECT_EQ(log.Count("ASSERT false") == 0, test.text != nullptr);
        EXPECT_EQ(log.Count("value is not a string"), test.text ? 0 : 1);
    }
    // One half isn't cut down to the integer 0 on its way to bool.
    EXPECT_TRUE(ReadInt<bool>(At("half")));
    EXPECT_FALSE(ReadInt<bool>(At("true")) || ReadInt<bool>(At("word")));
}

TEST(JsonHelper, VisitsUntilTheCallbackSaysStop)
{
    int calls = 0;
    // Returning true ends the visit: indexes 0, 1 and 2 make three calls. The callback without a
    // result below sees all five elements, which brings the count to 8.
    EnumerateArr(c_document, "array", [&](uint64_t index, const JsonValue& element) {
        ++calls;
        EXPECT_EQ(ReadInt<uint64_t>(element), index + 10);
        return index == 2;
    });
    EXPECT_EQ(calls, 3);
    EnumerateArr(At("array"), [&](uint64_t, const JsonValue&) { ++calls; });
    EXPECT_EQ(calls, 8);

    std::string names;
    EnumerateObj(c_document, "object", [&](const char* name, const JsonValue&) { names += name; });
    EnumerateObj(At("null"), [&](const char*, const JsonValue&) { names += "!"; });
    // A null that is present still counts as a value, so this callback runs. The one that wants an
    // object is skipped for an array.
    DoForVal(c_document, "null", [&](const JsonValue&) { names += "null"; });
    DoForObj(c_document, "array", [&](const JsonValue&) { names += "!"; });
    DoForArr(c_document, "array", [&](const JsonValue&) { names += "array"; });
    EXPECT_EQ(names, "abnullarray");
}

TEST(JsonHelper, ParsesStrictlyAndDamagedTextIsNull)
{
    // The UTF-8 byte order mark. FromString refuses a text that starts with it, whereas
    // CreateFromString further down accepts it.
    const std::string mark = "\xEF\xBB\xBF";
    for (const std::string& text : {std::string(), mark + "{}", std::string("{} // no"), std::string("{,}"),
                                    std::string("{\"a\":"), std::string("[NaN]")})
        EXPECT_TRUE(IsNull(FromString(text))) << text;
    EXPECT_TRUE(IsObject(RapidFromStringWithComments("/* a */ {} // b")));

    JsonDocument document;
    CreateFromString(document, mark + R"({"a": {"b": [1, "a text too long to be kept inside of a value"]}})");
    // The long text lives in memory that the document owns, so clearing the document before the
    // copy is finished would leave the source dangling.
    CreateFromVal(document, GetValue(GetValue(document, "a"), "b")); // from its own old content
    EXPECT_EQ(AsString(document), R"([1,"a text too long to be kept inside of a value"])");
}

TEST(JsonHelper, LogsPrettyText)
{
    LogCapture log;
    // The percent sign has to come out unchanged, which shows that the title isn't used as a
    // format.
    LogJsonValue("state 100%s", FromString("{\"a\": 1.5}"));
    EXPECT_EQ(log.Count("[D] [Json] state 100%s\n{\n    \"a\": 1.5\n}"), 1);
}

TEST(JsonHelper, RefusesEndlessNesting)
{
    // A parser that calls itself for every level could run out of stack at 200'000 levels, so such
    // input has to end in a parse error and a null document. A depth of 100 must still be
    // accepted.
    const auto nested = [](size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_TRUE(JsonHelper::FromString(nested(100)).IsArray());

    std::string objects;
    for (int i = 0; i < 200'000; ++i)
        objects += R"({"a":)";
    for (const std::string& text : {nested(200'000), objects})
    {
        JsonDocument document;
        JsonHelper::CreateFromString(document, text);
        EXPECT_TRUE(document.IsNull() && document.HasParseError());
        EXPECT_TRUE(JsonHelper::FromString(text).IsNull());
        EXPECT_TRUE(JsonHelper::RapidFromStringWithComments(text).IsNull());
    }
}
