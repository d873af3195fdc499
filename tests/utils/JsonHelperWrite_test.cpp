/*
 * Pins down how the helpers build, change, read, copy and parse JSON. Most results are compared as
 * printed text, so the order of fields counts too. Refused calls are checked by what they leave as
 * it was and by what they log. Each test makes its own values.
 */
#include "utils/JsonHelperWrite.h"

#include "common/utils/JsonHelper.h"
#include "support/LogCapture.h"
#include "utils/JsonArgs.h"

#include <gtest/gtest.h>

using namespace JsonHelperWrite;

TEST(JsonHelperWrite, BuildsAndChangesObjects)
{
    LogCapture log;
    JVal value;
    AddString(value, "name", "Tower");
    AddInt(value, "n", 1);
    // Adding doesn't look for an existing field, so "n" is there twice; SetInt then changes the
    // first. The number needs more than 32 bits.
    AddInt(value, "n", 3000000000000);
    SetInt(value, "n", 2);
    SetFloat(value, "f", 0.5);
    SetBool(value, "b", true);
    EXPECT_EQ(AsString(value), R"({"name":"Tower","n":2,"n":3000000000000,"f":0.5,"b":true})");
    RemoveField(value, "name");
    // The last field fills the gap of the removed one, so "b" now comes first.
    EXPECT_EQ(AsString(value), R"({"b":true,"n":2,"n":3000000000000,"f":0.5})");
    EXPECT_TRUE(log.Lines().empty());

    JVal list(5);
    JVal moved("x");
    // A value that is no array is logged and replaced by one; the second push finds an array,
    // hence a single log line.
    PushBack(list, std::move(moved));
    PushBackString(list, "y");
    EXPECT_TRUE(moved.IsNull());
    EXPECT_EQ(AsString(list), R"(["x","y"])");
    EXPECT_EQ(log.Count("JVal Must be array to PushBack"), 1);
    AddField(list, "list", JVal(1));
    EXPECT_EQ(AsString(list), R"({"list":1})");
    EXPECT_EQ(log.Count("JVal Must be object to SetField"), 1);
}

TEST(JsonHelperWrite, SetsAndRemovesByPath)
{
    // A missing step is created and a number in the way stays. A null becomes an object only when
    // it holds the last step. The empty path stores nothing, yet turns a null root into an object.
    const struct
    {
        const char* root;
        Path path;
        bool stored;
        const char* result;
    } cases[] = {
        {"null", {}, false, "{}"},
        {"{}", {"a", "b", "c"}, true, R"({"a":{"b":{"c":9}}})"},
        {R"({"a":5})", {"a", "b", "c"}, false, R"({"a":5})"},
        {R"({"a":5})", {"a", "b"}, false, R"({"a":5})"},
        {R"({"a":null})", {"a", "b", "c"}, false, R"({"a":null})"},
        {R"({"a":null})", {"a", "b"}, true, R"({"a":{"b":9}})"},
        {"[]", {"a"}, false, "[]"},
    };
    for (const auto& test : cases)
    {
        JVal root = FromString(test.root);
        JVal value(9);
        EXPECT_EQ(SetField(root, test.path, std::move(value)), test.stored);
        // The value is moved out only on success; a refused one stays with the caller.
        EXPECT_EQ(value.IsNull(), test.stored);
        EXPECT_EQ(AsString(root), test.result);
    }

    JVal root = FromString(R"({"a":{"b":{"c":1,"d":2}}})");
    RemoveField(root, Path{"a", "b", "c"});
    // A path that breaks off midway and an empty one both remove nothing.
    RemoveField(root, Path{"a", "x", "d"});
    RemoveField(root, Path{});
    EXPECT_EQ(AsString(root), R"({"a":{"b":{"d":2}}})");
    EXPECT_EQ(&GetValue(root, Path{}), &root);
    EXPECT_TRUE(IsNull(GetValue(root, Path{"a", "b", "d", "e"})));
}

TEST(JsonHelperWrite, ReadsLeaveTheVariableWhenThereIsNothingToRead)
{
    // The byte order mark stands in a literal of its own, as a raw string would not read its
    // escapes.
    const JVal value = FromString("\xEF\xBB\xBF"
                                  R"({"text":"12abc","empty":"","true":true,"float":2.9,"yes":"yes"})");
    int number = 5;
    bool truth = true;
    std::string text = "kept";
    EXPECT_FALSE(ReadInt(GetValue(value, "true"), number) || ReadInt(GetValue(value, "no"), number));
    EXPECT_FALSE(ReadBool(value, "empty", truth) || ReadString(value, "true", text));
    EXPECT_TRUE(truth && number == 5 && text == "kept");
    // Leading digits are enough, and fractions are cut off, not rounded: 2.9 gives 2.
    EXPECT_TRUE(ReadInt(GetValue(value, "text"), number) && number == 12);
    EXPECT_TRUE(ReadInt(GetValue(value, "float"), number) && number == 2);
    EXPECT_TRUE(ReadString(value, "float", text) && text == "2.9");
    EXPECT_TRUE(IsNull(FromString("{broken")));
}

TEST(JsonHelperWrite, CopiesAcrossAndOutlivesTheSource)
{
    JVal copy;
    {
        // The source dies with this block, so a copy that shared its long text would be left
        // dangling.
        const JsonDocument source = JsonHelper::FromString(R"({"a":["a text too long to be kept inside of a value"]})");
        Copy(copy, source);
    }
    DoForObj(copy, "none", [](JVal&) { FAIL(); });
    EXPECT_EQ(AsString(copy), R"({"a":["a text too long to be kept inside of a value"]})");
}

TEST(JsonWrite, CopiesOwnWhatTheSourceHasBorrowed)
{
    char text[] = R"({"name":["text",1.5,{"inner":null}]})";
    const std::string expected = text;
    JsonDocument source;
    // Parsing in place lets strings point into the buffer, and changes it, which is why the
    // expected text was taken before.
    source.ParseInsitu(text);
    JVal copy;
    Copy(copy, source);
    std::ranges::fill(text, 'x');
    EXPECT_EQ(AsString(copy), expected);
}

TEST(JsonArgs, ReadLikeTheCallTheyMake)
{
    const std::string name = "Tower";
    EXPECT_EQ(AsString(Args{{"id", 5}, {"name", name}, {"now", true}, {"rate", 0.5}, {"more", Args{{"a", "b"}}}}),
              R"({"id":5,"name":"Tower","now":true,"rate":0.5,"more":{"a":"b"}})");
    EXPECT_EQ(AsString(Args{}), "{}");
}

TEST(JsonHelperWrite, RefusesEndlessNesting)
{
    // One level of recursion for each bracket could exhaust the stack; the parser has to give up
    // with null.
    EXPECT_TRUE(
        JsonHelperWrite::FromString("[\"a text too long to lie in its value\"," + std::string(200'000, '[')).IsNull());
}
