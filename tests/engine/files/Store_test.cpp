#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "support/Complaints.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

using namespace engine;

namespace
{

class StoreTest : public testing::Test
{
protected:
    StoreTest() : m_oldWritable(files::writablePath()) { files::setWritablePath(m_writable.path()); }
    ~StoreTest() override { files::setWritablePath(m_oldWritable); }

    /// As the next start of the program would: all values come from the disk again.
    void startAgain()
    {
        const TemporaryFolder elsewhere;
        files::setWritablePath(elsewhere.path());
        store::get("", 0);
        files::setWritablePath(m_writable.path());
    }

    std::string m_oldWritable;
    TemporaryFolder m_writable;
};

} // namespace

TEST_F(StoreTest, ValuesOutliveTheProgramWithoutAFlush)
{
    store::set("CrashCount", 3);
    store::set("volume.music", 0.1f);
    store::set("enabled", false);
    store::set("a\tkey\n", "two\nlines\\n and a\ttab");
    store::set("empty", std::string());
    store::set("big", "1700000000000");
    startAgain();

    EXPECT_EQ(store::get("CrashCount", 0), 3);
    EXPECT_EQ(store::get("CrashCount", ""), "3");
    EXPECT_EQ(store::get("volume.music", 1.0f), 0.1f);
    EXPECT_EQ(store::get("volume.music", ""), "0.1");
    EXPECT_FALSE(store::get("enabled", true));
    EXPECT_EQ(store::get("a\tkey\n", ""), "two\nlines\\n and a\ttab");
    EXPECT_EQ(store::get("empty", "fallback"), "");
    EXPECT_EQ(store::get("empty", 7), 7);
    EXPECT_EQ(store::get("big", ""), "1700000000000");
    EXPECT_EQ(store::get("missing", std::string("fallback")), "fallback");
    EXPECT_TRUE(store::get("missing", true));
}

TEST_F(StoreTest, ADamagedLineCostsOnlyItself)
{
    ExpectComplaint("Damaged line");
    m_writable.write("settings", "good\t1\nnonsense\nlast\t2");
    EXPECT_EQ(store::get("good", 0), 1);
    EXPECT_EQ(store::get("last", 0), 2);
}

TEST_F(StoreTest, SecretsAreReadableOnThisDeviceOnly)
{
    for (const std::string secret : {"", "!", "token 0123456789 абв"})
    {
        const std::string kept = store::protect(secret);
        EXPECT_EQ(store::unprotect(kept), secret);
        EXPECT_NE(store::protect(secret), kept);
        EXPECT_TRUE(secret.empty() || kept.find(secret) == std::string::npos);
    }
    EXPECT_EQ(store::unprotect("an old value in the clear"), "an old value in the clear");

    std::string kept = store::protect("secret");
    EXPECT_EQ(store::unprotect(kept.substr(0, kept.size() - 8)), "");
    EXPECT_EQ(store::unprotect(kept + "!"), "");
    startAgain();
    EXPECT_EQ(store::unprotect(kept), "secret");
    files::removeFile(files::writablePath() + "device.key");
    EXPECT_EQ(store::unprotect(kept), "");
}

TEST_F(StoreTest, AKeyThatCannotBeReadNowIsNotReplaced)
{
    const std::string kept = store::protect("secret");
    const std::string key = files::writablePath() + "device.key";
    std::filesystem::rename(key, key + ".away");
    std::filesystem::create_symlink("/proc/self/mem", key); // whose first bytes nobody can read
    ExpectComplaint("The device's key can't be read now");
    ExpectComplaint("A secret can't be protected");
    EXPECT_FALSE(store::canUnprotect());
    EXPECT_EQ(store::protect("another"), "");
    EXPECT_TRUE(std::filesystem::is_symlink(key));
    std::filesystem::rename(key + ".away", key);
    EXPECT_EQ(store::unprotect(kept), "secret");
}

TEST_F(StoreTest, ValuesThatCannotBeReadNowAreNotWrittenOver)
{
    store::set("user", "guest");
    store::set("runs", 1);
    const std::string file = files::writablePath() + "settings";
    std::filesystem::rename(file, file + ".away");
    std::filesystem::create_symlink("/proc/self/mem", file); // whose first bytes nobody can read
    AllowComplaints("Can't read file");
    startAgain();
    EXPECT_FALSE(store::isReadable());
    store::set("runs", 2);
    EXPECT_TRUE(std::filesystem::is_symlink(file));

    std::filesystem::rename(file + ".away", file);
    EXPECT_TRUE(store::isReadable());
    store::flush();
    startAgain();
    EXPECT_EQ(store::get("user", ""), "guest");
    EXPECT_EQ(store::get("runs", 0), 2);
}

TEST_F(StoreTest, ThreadsWriteSideBySide)
{
    std::thread other([] {
        for (int i = 0; i < 50; ++i)
            store::set("other", i);
    });
    for (int i = 0; i < 50; ++i)
        store::set("this", i);
    other.join();
    startAgain();
    EXPECT_EQ(store::get("this", 0) + store::get("other", 0), 98);
}
