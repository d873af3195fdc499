#include "utils/Localization.h"

#include "engine/files/Files.h"
#include "platform/DeviceInfoManager.h"
#include "platform/DeviceInfoManagerPlatform.h"
#include "support/LogCapture.h"
#include "support/TemporaryFolder.h"
#include "utils/Settings.h"

#include <gtest/gtest.h>
#include <zlib.h>

namespace
{
using Texts = std::vector<std::string>;

struct Device final : DeviceInfoManagerPlatform
{
    explicit Device(std::string code) : language(std::move(code)) {}
    std::string GetLanguageCode() const override { return language; }

    std::string language;
};

/// An app package with the given tables, on a device that nobody has used yet.
class LocalizationTest : public testing::Test
{
protected:
    LocalizationTest()
    {
        engine::files::setPackagePath(package.path());
        package.write("locale/locale.list", "en\r\n\n jp \nru\nen");
        package.write("locale/en.csv", "HELLO,Hello\nRED,<font color='red'>Red</font> hat");
        StartOn("de");
    }
    ~LocalizationTest() override { engine::files::setPackagePath(oldPackage); }

    static void StartOn(const char* language)
    {
        Settings::SetLanguage("");
        DeviceInfoManager::Instance().SetPlatform(std::make_unique<Device>(language));
    }

    // gzopen creates no folders, so an empty file is written first and the gzip stream then
    // replaces it.
    void WriteZipped(const std::string& path, const std::string& text)
    {
        package.write(path, "");
        const gzFile file = gzopen((package.path() + path).c_str(), "wb");
        gzwrite(file, text.data(), unsigned(text.size()));
        gzclose(file);
    }

    // Initialised before the constructor body changes the path, so the destructor can put the
    // earlier one back.
    const std::string oldPackage = engine::files::packagePath();
    TemporaryFolder package;
};
} // namespace

TEST_F(LocalizationTest, ReadsTables)
{
    // A line break does not end a key. In the row with a blank after the closing quote, the value
    // stops at the quote, so the next key is " \nB". A comma as the very last character is damage,
    // while an empty value followed by a line break is accepted.
    const struct
    {
        const char* text;
        const char* key; // null: the table is damaged
        const char* value;
    } cases[] = {
        {"A,1\r\n\r\nB,2\rC,3", "c", "3"},
        {"A,1\nA,2", "A", "1"},
        {"A,\nB,2", "A", ""},
        {"A,\"x,\r\n\"\"y\"\"\"\nB,2", "A", "x,\r\n\"y\""},
        {"A,\"open, to the end\nB,2", "A", "open, to the end\nB,2"},
        {"A,\"1\" \nB,2", " \nB", "2"},
        {"A, \"1\"", "A", " \"1\""},
        {"no comma\nB,2", "NO COMMA\nB", nullptr}, // lower-case keys are never found
        {"A,1\nno comma", nullptr, nullptr},
        {"A,1\nB,", nullptr, nullptr},
        {"A,\"", nullptr, nullptr},
    };
    Localization texts;
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.text);
        const LogCapture log;
        ASSERT_TRUE(texts.FromBuffer("OLD,old", 7));
        EXPECT_EQ(texts.FromBuffer(test.text, strlen(test.text)), test.key != nullptr);
        EXPECT_EQ(log.Count("[Vorlaith:Locale] Out of bounds!"), test.key ? 0 : 1);
        const char* key = test.key ? test.key : "old"; // a damaged text leaves the table as it was
        EXPECT_EQ(texts.Translate(key), test.value ? test.value : key);
        // A found "old" and an unknown "old" both translate to "old", so the missing message is
        // what proves that the row survived.
        EXPECT_EQ(log.Count("No localization for"), test.key && !test.value ? 1 : 0);
    }
}

TEST_F(LocalizationTest, PicksTheLanguage)
{
    // The device's ja selects jp, and de is not listed, so en serves. A stored language beats the
    // device; an unknown stored one falls back to en, not to the device's language.
    const struct
    {
        const char* stored;
        const char* device;
        const char* chosen;
    } cases[] = {{"", "ja", "jp"}, {"", "de", "en"}, {"ru", "ja", "ru"}, {"zx", "ja", "en"}};
    package.write("locale/jp.csv", "HELLO,Konnichiwa");
    package.write("locale/ru.csv", "HELLO,Privet");
    for (const auto& test : cases)
    {
        StartOn(test.device);
        if (*test.stored)
            Settings::SetLanguage(test.stored);
        const Localization texts;
        EXPECT_EQ(texts.GetCurrentLanguage(), test.chosen);
        EXPECT_EQ(Settings::GetLanguage(), test.chosen);
        EXPECT_EQ(texts.GetSource(), Localization::Bundle);
    }
}

TEST_F(LocalizationTest, PrefersDownloadsAndNamesTheDamagedOnes)
{
    package.write("load/locale/ru.csv.gz", "not zipped");
    package.write("load/locale/ru.csv", "damaged");
    WriteZipped("locale/ru.csv.gz", "HELLO,Privet");
    Localization texts;
    const std::string folder = package.path() + "load";
    texts.SetDlFolder(folder);

    Texts notLoaded;
    EXPECT_TRUE(texts.TryReadLocale(notLoaded, "ru", false));
    // The call succeeds through the package's table, yet both damaged downloads are named, zipped
    // one first.
    EXPECT_EQ(notLoaded, (Texts{folder + "/locale/ru.csv.gz", folder + "/locale/ru.csv"}));
    EXPECT_EQ(texts.GetSource(), Localization::Bundle);
    EXPECT_EQ(tr("hello"), "Privet");

    package.write("load/locale/ru.csv", "HELLO,Downloaded");
    EXPECT_TRUE(texts.SwitchToLanguage("ru"));
    EXPECT_EQ(texts.GetSource(), Localization::Download);
    EXPECT_EQ(tr("hello"), "Downloaded");
}

TEST_F(LocalizationTest, SwitchesOnlyWhenATableWasRead)
{
    Localization texts;
    EXPECT_FALSE(texts.SwitchToLanguage("xx"));
    EXPECT_TRUE(texts.SwitchToLanguage("jp")); // has no table: English serves
    EXPECT_EQ(Settings::GetLanguage(), "en");
    // This was the last table, so even the fallback fails and the texts already loaded stay in
    // use.
    engine::files::removeFile(package.path() + "locale/en.csv");
    EXPECT_FALSE(texts.SwitchToLanguage("jp"));
    EXPECT_EQ(tr("hello"), "Hello");
}

TEST_F(LocalizationTest, TagsGo)
{
    const Localization texts;
    EXPECT_EQ(htmlTr("RED"), "Red hat");
    EXPECT_EQ(htmlDelete("RED"), "hat"); // as greedy as it ever was
    EXPECT_TRUE(Localization::IsLocalizationFile("locale/en.csv"));
    EXPECT_FALSE(Localization::IsLocalizationFile("/locale/en.csv"));
}

TEST(Markup, IsTakenOutOfTextsOfAnyLength)
{
    const std::string endless(30'000, 'x');
    // htmlTr matches greedily within a line: with two coloured parts on one line everything up to
    // the last opening tag goes, leaving "b", whereas a line break keeps the parts separate.
    // htmlDelete also reaches across line breaks and takes the enclosed text and adjoining blanks.
    const struct
    {
        std::string text, withoutColours, withoutTags;
    } cases[] = {
        {"a < FONT color = 'red' >b</ font > c", "a b c", "ac"},
        {"<font color=\"1\">a</font>\n<font color=\"2\">b</font>!", "a\nb!", "!"},
        {"<font color='1'>a</font> and <font color='2'>b</font>", "b", ""},
        {"1 < 2\n3 > 2 <b", "1 < 2\n3 > 2 <b", "1 < 2\n3 > 2 <b"},
        {"<font color='1'>open", "<font color='1'>open", "open"},
        {"<font color='" + endless + "'>" + endless + "</font>", endless, ""},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(htmlTr(c.text), c.withoutColours);
        EXPECT_EQ(htmlDelete(c.text), c.withoutTags);
    }
}
