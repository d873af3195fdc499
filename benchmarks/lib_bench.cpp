#include "Bench.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Md5.h"
#include "engine/files/Files.h"
#include "game_logic/MapEnviromentManager.h"
#include "game_logic/gamelib/GameLib.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"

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
    JsonHelper::CreateFromString(library, engine::files::inflateGzip("_dl/assets/flat/lib.json.gz").text());

    std::string text = "{\"rule\":" + JsonHelper::AsString(GetValue(library, "rule"));
    const size_t copies = c_size / JsonHelper::AsString(library).size() + 1;
    for (auto& member : library.GetObject())
    {
        if (!member.value.IsArray() || member.value.Empty())
            continue;
        text += ",\"" + std::string(member.name.GetString()) + "\":[";
        for (size_t copy = 0; copy < copies; ++copy)
        {
            const std::string entries = JsonHelper::AsString(member.value);
            text += (copy ? "," : "") + entries.substr(1, entries.size() - 2);
            for (auto& entry : member.value.GetArray())
            {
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

    const double plain = BestCpuSeconds(9, [&] {
        const engine::Data text = engine::files::inflateGzip(path);
        JsonDocument document;
        document.Parse(text.text().data(), text.size());
        Keep(document);
    });

    GameLib lib;
    const std::string md5 = utils::md5::GetDataMd5(engine::files::readText(path));
    const double loaded = BestCpuSeconds(9, [&] {
        if (!lib.Load(path, md5))
            std::abort();
    });
    return loaded / plain;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"lib_load", "ratio", LibLoad}});
}
