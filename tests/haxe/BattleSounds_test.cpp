#include "engine/files/Files.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "haxe/hxinternal/BattleSoundData.h"
#include "haxe/hxinternal/BattleSoundQueue.h"
#include "support/driver/Driver.h"

#include "schemas/units_generated.h"

TEST(BattleSounds, TheImportantOnesComeFirst)
{
    // A letter is a file, the digit behind it its priority.
    const std::pair<std::string, const char*> cases[] = {
        {"a0b2c1", "bca"}, {"a0a0b0", "aba"}, {"a3b3c3d3e3f3", "abcde"}, {"a3b3c3d3e3f4", "fabcd"}};
    for (const auto& [submitted, order] : cases)
    {
        BattleSoundQueue queue;
        EXPECT_FALSE(queue.Update(60));
        for (size_t i = 0; i < submitted.size(); i += 2)
            queue.SubmitSound(submitted.substr(i, 1), submitted[i + 1] - '0');
        std::string played;
        for (auto path = queue.Update(0); path; path = queue.Update(0.052f))
        {
            played += path->substr(std::size("sound"));
            EXPECT_FALSE(queue.Update(0.05f)) << "too soon";
        }
        EXPECT_EQ(played, order);
    }
}

TEST(BattleSounds, KeepThePauseBetweenEffectsAtAnyFrameRate)
{
    constexpr float c_pause = 0.1f;
    for (const int rate : {4, 30, 59, 60, 144})
    {
        BattleSoundQueue queue;
        float passed = 1;
        for (int frame = 0; frame < 3 * rate; ++frame)
        {
            queue.SubmitSound(std::to_string(frame), 0);
            passed += 1.0f / float(rate);
            if (queue.Update(1.0f / float(rate)))
                EXPECT_GT(std::exchange(passed, 0), c_pause + 0.0005f) << rate;
        }
    }
}

TEST(BattleSounds, TheTablesNameFilesThatAreThere)
{
    Driver game;
    BattleSoundData data;
    data.LoadSounds();
    int files = 0;
    for (const auto* table : {&data.units, &data.buildings, &data.bullets, &data.spells, &data.skills})
    {
        EXPECT_FALSE(table->empty());
        for (const auto& [type, record] : *table)
            for (auto sounds : {record->die, record->swing, record->fire, record->hit})
                for (const std::string& name : (sounds ? *sounds : sounds.emplace()).entries[0])
                    files += engine::files::exists("sound/" + name) ? 1 : (ADD_FAILURE() << name, 0);
    }
    EXPECT_GT(files, 20);
    for (const Lib::Units::Info* unit : *UnitTable().GetAllUnits())
        if (unit->type()->hero())
            EXPECT_TRUE(data.units.contains(unit->type()->id())) << unit->type()->asset()->str();

    // An event's table replaces whole records, and may link to a name that comes later.
    ExpectComplaint("'tower' must be int > 0");
    ExpectComplaint("Bad data file format");
    const TemporaryFolder folder;
    const std::string event = folder.write("event.json", R"({"buildings": {"tower": {}},
        "units": {"fighter": {"link": "archer"}, "archer": {"die": {"priority": 2, "3": ["x.mp3"]}}}})");
    data.LoadSoundsFromJson(event, true);
    EXPECT_TRUE(data.units.at(2)->fire);
    data.LoadSoundsFromJson(event, false);
    EXPECT_FALSE(data.units.at(2)->fire);
    EXPECT_EQ(data.units.at(1)->die->priority, 2);
    EXPECT_EQ(data.units.at(1)->die->entries.at(3).at(0), "x.mp3");
}
