/*
 * Measures two sides of the game's library: loading it from a packed JSON document, and looking up
 * units in a table. LibLoad writes an enlarged document to a temporary folder and compares
 * GameLib::Load with bare inflating and parsing of the same file. LibLookup builds a FlatBuffers
 * table of its own, lets a GameLib start with that folder as the search path and reads through
 * UnitTable().
 */
#include "Bench.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Md5.h"
#include "engine/files/Files.h"
#include "game_logic/gamelib/GameLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"

#include "schemas/units_generated.h"

#include <rapidjson/document.h>
#include <zlib.h>

namespace
{
using JsonHelper::GetValue;

/// The sample game's document with each of its lists made longer, by entries with ids of their own, until it is 20 MB.
std::string MakeLibrary()
{
    constexpr size_t c_size = 20'000'000;
    JsonDocument library;
    JsonHelper::CreateFromString(library, engine::files::inflateGzip("downloads/assets/flat/lib.json.gz").text());

    // The loop below writes only arrays that have entries, so this member goes in by itself;
    // others that aren't arrays are left out.
    std::string text = "{\"rule\":" + JsonHelper::AsString(GetValue(library, "rule"));
    // The division rounds down and the 1 makes up for it: a document of 3 MB gives 6 + 1 = 7
    // copies.
    const size_t copies = c_size / JsonHelper::AsString(library).size() + 1;
    for (auto& member : library.GetObject())
    {
        if (!member.value.IsArray() || member.value.Empty())
            continue;
        text += ",\"" + std::string(member.name.GetString()) + "\":[";
        for (size_t copy = 0; copy < copies; ++copy)
        {
            const std::string entries = JsonHelper::AsString(member.value);
            // Cuts off the outer brackets, so that "[a,b]" becomes "a,b" and the copies join into
            // one array.
            text += (copy ? "," : "") + entries.substr(1, entries.size() - 2);
            for (auto& entry : member.value.GetArray())
            {
                // Changes the entry in place after it was written, so the first copy keeps its ids
                // and each later one is 1000 further on: id 5 becomes 1005, then 2005. The ids
                // stay distinct as long as those of the original list span less than 1000.
                if (entry.IsObject() && GetValue(entry, "id").IsInt())
                    entry["id"].SetInt(entry["id"].GetInt() + 1000);
            }
        }
        text += "]";
    }
    return text + "}";
}

void WriteGzip(const std::string& path, const std::string& text)
{
    const gzFile file = gzopen(path.c_str(), "wb");
    gzwrite(file, text.data(), unsigned(text.size()));
    // Closing writes what zlib still holds back; before that the file isn't complete.
    gzclose(file);
}

/// From the file to ready tables, as a ratio to inflating and parsing alone.
double LibLoad()
{
    const LogCapture log;
    const TemporaryFolder folder;
    const std::string path = folder.path() + "lib.json.gz";
    WriteGzip(path, MakeLibrary());
    Sl::Register<MapEnviromentManager>(std::make_shared<MapEnviromentManager>());

    const auto plain = [&] {
        const engine::Data text = engine::files::inflateGzip(path);
        JsonDocument document;
        document.Parse(text.text().data(), text.size());
        Keep(document);
    };

    GameLib lib;
    // Computed once, outside the measured function, as the file doesn't change between runs.
    const std::string md5 = utils::md5::GetMd5(engine::files::readText(path));
    const auto load = [&] {
        if (!lib.Load(path, md5))
            std::abort();
    };
    return BestRatio(9, load, plain);
}

/// Nanoseconds to look up the level of a unit among a thousand types.
double LibLookup()
{
    constexpr int c_types = 1000;
    constexpr int c_levels = 20;
    constexpr int c_lookups = 2'000'000;
    flatbuffers::FlatBufferBuilder builder;
    std::vector<flatbuffers::Offset<Lib::Units::Info>> infos;
    for (uint16_t id = 1; id <= c_types; ++id)
    {
        // FlatBuffers can't begin a table inside another, so the levels of a unit are finished
        // before its info, and all infos before the root.
        std::vector<flatbuffers::Offset<Lib::Units::Level>> levels;
        for (uint8_t level = 1; level <= c_levels; ++level)
            levels.push_back(Lib::Units::CreateLevel(builder, level, uint16_t(id + level)));
        infos.push_back(Lib::Units::CreateInfoDirect(builder, Lib::Units::CreateType(builder, id), &levels));
    }
    builder.Finish(Lib::Units::CreateUnitsDirect(builder, &infos));

    const TemporaryFolder folder;
    folder.write("flat/units.fl", {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()});
    // The search path must be in place before the GameLib is built. The measured function captures
    // nothing and gets at the data through UnitTable() alone.
    engine::files::setSearchPaths({folder.path()});
    const GameLib lib;

    const double seconds = BestCpuSeconds(9, [] {
        int64_t attacks = 0;
        // 7 and 1000 have no common factor, so the ids jump about (1, 8, 15 ...) and still reach
        // all of 1 to 1000. Levels run from 1 to 20. Both stay within what was built above, as the
        // result is used without a check for null.
        for (int i = 0; i < c_lookups; ++i)
            attacks += UnitTable().GetUnitLevel(i * 7 % c_types + 1, i % c_levels + 1)->attack();
        Keep(attacks);
    });
    engine::files::setSearchPaths({});
    return seconds / c_lookups * 1e9;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"lib_load", "ratio", LibLoad, 1.6}, {"lib_lookup", "ns", LibLookup}});
}
