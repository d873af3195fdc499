/*
 * Compares two helpers with plain code that does the same work, each as a ratio of CPU times, so
 * that the result depends less on the machine's speed. JsonRead sets JsonHelper against bare
 * rapidjson on one parsed document, and SignalCall sets a Signal against a list of functions. In
 * both, the two sides share their input and pass their results to Keep, so that the optimiser
 * can't drop the work.
 */
#include "Bench.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Signals.h"

#include <rapidjson/document.h>

namespace
{
/// A list of buildings as the server sends them, about 10 MB.
std::string MakeDocument()
{
    std::string text = "[";
    while (text.size() < 10'000'000)
    {
        // The length so far serves as the id: it starts at 1 and grows with each building, so ids
        // and names differ, and it stays below 10,000,000, which fits an int.
        const std::string id = std::to_string(text.size());
        text += (text.size() > 1 ? ",{\"id\":" : "{\"id\":") + id +
                ",\"typeId\":17,\"level\":5,\"x\":12,\"y\":34,\"completed\":true,\"completeTime\":1700000000,"
                "\"hitpoints\":1500.5,\"name\":\"" +
                id + "\",\"volume\":250}";
    }
    return text + "]";
}

struct Sum
{
    // 64 bits, as the completeTime values alone add up to about 1.2e14 over some 70,000 buildings.
    int64_t numbers = 0;
    double fractions = 0;
    size_t letters = 0;
};

/// Reading through the helpers, as a ratio to rapidjson alone reading the same members.
double JsonRead()
{
    // Parsed before either clock starts, so only the reading is compared.
    const JsonDocument document = JsonHelper::FromString(MakeDocument());

    const double plain = BestCpuSeconds(15, [&] {
        Sum sum;
        for (const JsonValue& value : document.GetArray())
        {
            // FindMember returns the end for a missing member, which must not be read;
            // MakeDocument writes all of these into each building.
            sum.numbers += value.FindMember("id")->value.GetInt() + value.FindMember("level")->value.GetInt() +
                           value.FindMember("completeTime")->value.GetInt64() +
                           value.FindMember("volume")->value.GetInt() + value.FindMember("completed")->value.GetBool();
            sum.fractions += value.FindMember("hitpoints")->value.GetDouble();
            const std::string name = value.FindMember("name")->value.GetString();
            sum.letters += name.size();
        }
        Keep(sum.numbers);
        Keep(sum.fractions);
        Keep(sum.letters);
    });

    const double typed = BestCpuSeconds(15, [&] {
        Sum sum;
        JsonHelper::EnumerateArr(document, [&](uint64_t, const JsonValue& value) {
            using JsonHelper::GetValue;
            using JsonHelper::ReadInt;
            sum.numbers += ReadInt<int>(GetValue(value, "id")) + ReadInt<int>(GetValue(value, "level")) +
                           ReadInt<int64_t>(GetValue(value, "completeTime")) + ReadInt<int>(GetValue(value, "volume")) +
                           JsonHelper::ReadBool(GetValue(value, "completed"));
            sum.fractions += ReadInt<double>(GetValue(value, "hitpoints"));
            const std::string name = JsonHelper::ReadString(GetValue(value, "name"));
            sum.letters += name.size();
        });
        Keep(sum.numbers);
        Keep(sum.fractions);
        Keep(sum.letters);
    });
    // A result of 1.2 means that the helpers take a fifth longer.
    return typed / plain;
}

/// A signal with four slots, as a ratio to calling four functions.
double SignalCall()
{
    constexpr int c_calls = 2'000'000;
    int total = 0;
    // Both sides call copies of this one slot, so the ratio shows what the signal adds around it.
    const std::function<void(int)> slot = [&total](int value) {
        total += value;
        Keep(total);
    };

    std::vector<std::function<void(int)>> functions(4, slot);
    const double plain = BestCpuSeconds(9, [&] {
        for (int i = 0; i < c_calls; ++i)
        {
            for (const auto& function : functions)
                function(i);
        }
    });

    Signal<int> signal;
    for (int i = 0; i < 4; ++i)
        signal.Connect(slot);
    const double signalled = BestCpuSeconds(9, [&] {
        for (int i = 0; i < c_calls; ++i)
            signal.Call(i);
    });
    return signalled / plain;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"json_read", "ratio", JsonRead, 1.2}, {"signal_call", "ratio", SignalCall}});
}
