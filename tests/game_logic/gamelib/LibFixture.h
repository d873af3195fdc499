#pragma once

#include "common/utils/Md5.h"
#include "game_logic/gamelib/GameLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Service.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

/// JSON with single quotes in place of double ones.
inline std::string Json(std::string text)
{
    std::replace(text.begin(), text.end(), '\'', '"');
    return text;
}

/// Design data read from texts.
class LibTest : public ::testing::Test
{
protected:
    /// Loads a document, given by the members of its rule and the others: Load("'nameLimit': 12", "'level': []").
    bool Load(const std::string& rule, const std::string& others = "")
    {
        return LoadFile("lib.json", Document(rule, others));
    }

    bool LoadFile(const std::string& name, const std::string& bytes)
    {
        return lib.Load(folder.write(name, bytes), utils::md5::GetMd5(bytes));
    }

    static std::string Document(const std::string& rule, const std::string& others = "")
    {
        return Json("{'rule': {'FlatLibVersion': '59bf2101bd54852b4b2507e99bd71be05c67beac', 'mapBorderSize': 2" +
                    (rule.empty() ? "" : ", " + rule) + "}" + (others.empty() ? "" : ", " + others) + "}");
    }

    template <class T>
    static T& Table()
    {
        return *Lib::Loc::Get<T>();
    }

    LogCapture log;
    TemporaryFolder folder;
    Service<MapEnviromentManager> environment;
    GameLib lib;
};
