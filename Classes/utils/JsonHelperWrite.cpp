/*
 * Builds, changes and reads JSON values that keep their memory on the C heap, so that callers need
 * no document or allocator beside them. Text copies each string, while values handed over as
 * JVal&& are moved in. The forms that take a name or a path find the member and pass on to the
 * simpler forms. Readers get c_null for a missing member, so lookups can be chained without
 * checks; parsing, writing and conversions are left to JsonRules.
 */
#include "utils/JsonHelperWrite.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/jsonImpl/JsonRules.h"

namespace JsonHelperWrite
{
namespace
{
using HeapDocument = rapidjson::GenericDocument<rapidjson::UTF8<>, rapidjson::CrtAllocator>;

// GetValue returns a reference to this for what is missing, so it has to outlive those calls and
// stay null.
const JVal c_null;
rapidjson::CrtAllocator s_heap; // without state

JVal Text(std::string_view text)
{
    return JVal(text.data(), rapidjson::SizeType(text.size()), s_heap);
}

/// The library's own copy goes on sharing the texts that a value has only borrowed.
template <class Value>
JVal DeepCopy(const Value& source)
{
    if (source.IsString())
        return Text({source.GetString(), source.GetStringLength()});
    if (!source.IsArray() && !source.IsObject())
        return JVal(source, s_heap);

    // Containers are rebuilt element by element, so that strings at any depth, names included,
    // pass through Text and are really copied.
    JVal copy(source.GetType());
    if (source.IsArray())
        for (const Value& element : source.GetArray())
            copy.PushBack(DeepCopy(element), s_heap);
    else
        for (const auto& member : source.GetObject())
            copy.AddMember(DeepCopy(member.name), DeepCopy(member.value), s_heap);
    return copy;
}

JVal* Find(JVal& value, std::string_view name)
{
    return JsonRules::FindMember(value, name);
}

const JVal* Find(const JVal& value, std::string_view name)
{
    return JsonRules::FindMember(value, name);
}

/// Steps from a value to one of its members, which is made when missing.
JVal* StepInto(JVal& value, const std::string& name)
{
    if (!value.IsObject())
        return nullptr;
    if (!Find(value, name))
        value.AddMember(Text(name), JVal(rapidjson::kObjectType), s_heap);
    // Looked up again after adding, as a pointer taken before could dangle when the member list
    // grows.
    return Find(value, name);
}
} // namespace

std::string AsString(const JVal& value, bool pretty)
{
    return JsonRules::Write(value, pretty);
}

JVal FromString(std::string_view text)
{
    text = JsonRules::WithoutByteOrderMark(text);
    HeapDocument document;
    JsonRules::Parse(document, text);
    // The value may outlive its document, because both allocate with malloc and no memory pool
    // dies with the document.
    return std::move(static_cast<JVal&>(document));
}

// A null target becomes an object silently; any other value that is no object loses its contents
// and raises the assertion, and the member is added if that returns. Names are not compared:
// adding "id" twice keeps both, where SetField would replace the value.
void AddField(JVal& target, std::string_view name, JVal&& value)
{
    if (!target.IsObject())
    {
        const bool replaced = !target.IsNull();
        target.SetObject();
        if (replaced)
            QX_ASSERT(false, "JVal Must be object to SetField");
    }
    target.AddMember(Text(name), value, s_heap);
}

void AddString(JVal& target, std::string_view name, std::string_view text)
{
    AddField(target, name, Text(text));
}

void AddInt(JVal& target, std::string_view name, int64_t number)
{
    AddField(target, name, JVal(number));
}

void AddFloat(JVal& target, std::string_view name, double number)
{
    AddField(target, name, JVal(number));
}

void AddBool(JVal& target, std::string_view name, bool value)
{
    AddField(target, name, JVal(value));
}

void SetField(JVal& target, std::string_view name, JVal&& value)
{
    // Assignment in RapidJSON moves and leaves value null, so no copy is made here.
    if (JVal* member = Find(target, name))
        *member = value;
    else
        AddField(target, name, std::move(value));
}

void SetString(JVal& target, std::string_view name, std::string_view text)
{
    SetField(target, name, Text(text));
}

void SetInt(JVal& target, std::string_view name, int64_t number)
{
    SetField(target, name, JVal(number));
}

void SetFloat(JVal& target, std::string_view name, double number)
{
    SetField(target, name, JVal(number));
}

void SetBool(JVal& target, std::string_view name, bool value)
{
    SetField(target, name, JVal(value));
}

// Makes missing parents on the way: {"a", "b"} on a null root gives {"a": {"b": value}}. With
// {"a": 5} it returns false, as 5 can hold no member. A failure adds no member, because below a
// newly made parent the others can be made too; value is then left unmoved.
bool SetField(JVal& root, const Path& path, JVal&& value)
{
    if (root.IsNull())
        root.SetObject();
    if (path.empty())
        return false;

    JVal* current = &root;
    for (size_t i = 0; current && i + 1 < path.size(); ++i)
        current = StepInto(*current, path[i]);
    if (!current || !(current->IsObject() || current->IsNull()))
        return false;
    SetField(*current, path.back(), std::move(value));
    return true;
}

void SetString(JVal& target, std::string_view text)
{
    target = Text(text);
}

void SetInt(JVal& target, int64_t number)
{
    target.SetInt64(number);
}

void SetFloat(JVal& target, double number)
{
    target.SetDouble(number);
}

void SetBool(JVal& target, bool value)
{
    target.SetBool(value);
}

void SetNull(JVal& target)
{
    target.SetNull();
}

void Copy(JVal& target, const JVal& source)
{
    target = DeepCopy(source);
}

void Copy(JVal& target, const JsonValue& source)
{
    target = DeepCopy(source);
}

void PushBack(JVal& target, JVal&& value)
{
    // As in AddField, null turns into an array quietly, while other contents are dropped with an
    // assertion.
    if (!target.IsArray())
    {
        const bool replaced = !target.IsNull();
        target.SetArray();
        if (replaced)
            QX_ASSERT(false, "JVal Must be array to PushBack");
    }
    target.PushBack(value, s_heap);
}

void PushBackString(JVal& target, std::string_view text)
{
    PushBack(target, Text(text));
}

uint32_t GetArraySize(const JVal& value)
{
    return value.IsArray() ? value.Size() : 0;
}

void RemoveField(JVal& target, std::string_view name)
{
    // RemoveMember requires an object, so it is called only after a member was found. It fills the
    // gap with the last member: removing a from {a, b, c} leaves {c, b}.
    if (Find(target, name))
        target.RemoveMember(Text(name));
}

void RemoveField(JVal& root, const Path& path)
{
    JVal* current = path.empty() ? nullptr : &root;
    for (size_t i = 0; current && i + 1 < path.size(); ++i)
        current = Find(*current, path[i]);
    if (current)
        RemoveField(*current, path.back());
}

bool IsNull(const JVal& value)
{
    return value.IsNull();
}

bool IsObject(const JVal& value)
{
    return value.IsObject();
}

const JVal& GetValue(const JVal& value, std::string_view name)
{
    const JVal* member = Find(value, name);
    return member ? *member : c_null;
}

const JVal& GetValue(const JVal& value, const Path& path)
{
    const JVal* current = &value;
    // A step that misses lands on c_null, where later steps find nothing either; an empty path
    // gives the value itself.
    for (const std::string& name : path)
        current = &GetValue(*current, name);
    return *current;
}

const JVal* TryGetArray(const JVal& value, std::string_view name)
{
    const JVal* member = Find(value, name);
    return member && member->IsArray() ? member : nullptr;
}

const JVal* TryGetObject(const JVal& value, std::string_view name)
{
    const JVal* member = Find(value, name);
    return member && member->IsObject() ? member : nullptr;
}

JVal* TryGetObject(JVal& value, std::string_view name)
{
    return const_cast<JVal*>(TryGetObject(static_cast<const JVal&>(value), name));
}

bool ReadString(const JVal& value, std::string& text)
{
    return JsonRules::ReadText(value, text);
}

bool ReadString(const JVal& value, std::string_view name, std::string& text)
{
    return ReadString(GetValue(value, name), text);
}

bool ReadBool(const JVal& value, bool& result)
{
    return JsonRules::ReadTruth(value, result);
}

bool ReadBool(const JVal& value, std::string_view name, bool& result)
{
    return ReadBool(GetValue(value, name), result);
}

template <class T>
bool ReadInt(const JVal& value, T& number)
{
    return JsonRules::ReadNumber(value, number);
}

// The template's body is visible only here, so each number type that callers use needs an
// instantiation; a type outside QX_JSON_NUMBERS won't link.
#define QX_INSTANTIATE(T) template bool ReadInt<T>(const JVal&, T&);
QX_JSON_NUMBERS(QX_INSTANTIATE)
#undef QX_INSTANTIATE

void EnumerateArr(const JVal& array, FunctionRef<void(uint64_t, const JVal&)> visit)
{
    for (uint32_t i = 0, count = GetArraySize(array); i < count; ++i)
        visit(i, array[i]);
}

void EnumerateArr(const JVal& value, std::string_view name, FunctionRef<void(uint64_t, const JVal&)> visit)
{
    EnumerateArr(GetValue(value, name), visit);
}

void EnumerateObj(const JVal& object, FunctionRef<void(const char*, const JVal&)> visit)
{
    if (!object.IsObject())
        return;
    for (auto member = object.MemberBegin(); member != object.MemberEnd(); ++member)
        visit(member->name.GetString(), member->value);
}

void EnumerateObj(const JVal& value, std::string_view name, FunctionRef<void(const char*, const JVal&)> visit)
{
    EnumerateObj(GetValue(value, name), visit);
}

// Calls visit at most once, with the whole array and not with its elements, and also when the
// array is empty.
void DoForArr(const JVal& value, std::string_view name, FunctionRef<void(const JVal&)> visit)
{
    if (const JVal* member = TryGetArray(value, name))
        visit(*member);
}
} // namespace JsonHelperWrite

void LogJsonValue(const JVal& value)
{
    // The JSON goes in as an argument, not as the format, so that percent signs in it are printed
    // as they are.
    LoggerDoLog(ILogger::Debug, "Json", "%s", JsonHelperWrite::AsString(value, true).c_str());
}

void LogJsonValue(const char* message, const JVal& value)
{
    LoggerDoLog(ILogger::Debug, "Json", "%s\n%s", message, JsonHelperWrite::AsString(value, true).c_str());
}
