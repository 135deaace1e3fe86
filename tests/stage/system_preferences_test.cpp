#include "stage/system/preferences.h"

#include <filesystem>

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/protected_storage.h"

namespace {

using namespace stage;

unsigned ModeOf(const std::filesystem::path& path) {
    struct stat facts {};
    ::stat(path.c_str(), &facts);
    return facts.st_mode & 0777;
}

// A folder that outlives the runs of one test.
class SavedFiles : public testing::Test {
protected:
    Stage _host{{.drivenClocks = true}};
    const std::filesystem::path _folder = _host.Get<Folders>().Data();
    const StageOptions _options{.drivenClocks = true, .data = _folder};
};

TEST_F(SavedFiles, PreferencesSurviveTheRun) {
    {
        Stage run(_options);
        auto& preferences = run.Get<Preferences>();
        EXPECT_EQ(preferences.GetInt("probably_new", 7), 7) << "absent values give the caller's default";
        preferences.SetInt("probably_new", 1);
        preferences.SetFloat("sfxUserVolume", 0.1f);
        preferences.SetFloat("whole", 1);
        preferences.SetString("name", "Zoë \xff\n\"quoted\"");
        preferences.SetInt("gone", 1);
        preferences.Delete("gone");
        EXPECT_EQ(preferences.GetInt("probably_new"), 1);
        EXPECT_FALSE(std::filesystem::exists(_folder / "preferences.json")) << "nothing is written before Save";
    }
    Stage run(_options);
    const auto& preferences = run.Get<Preferences>();
    EXPECT_EQ(preferences.GetInt("probably_new"), 1) << "an orderly end saves";
    EXPECT_EQ(preferences.GetFloat("sfxUserVolume"), 0.1f);
    EXPECT_EQ(preferences.GetFloat("whole"), 1) << "a round float stays a float";
    EXPECT_EQ(preferences.GetInt("whole", 5), 5) << "a value of another kind counts as absent";
    EXPECT_EQ(preferences.GetString("name"), "Zoë \xEF\xBF\xBD\n\"quoted\"") << "a broken character costs only itself";
    EXPECT_FALSE(preferences.Has("gone"));
}

TEST_F(SavedFiles, UnreadablePreferencesAreKeptAside) {
    WriteFile(_folder / "preferences.json", R"({"coins": 12)");
    Stage run(_options);
    EXPECT_FALSE(run.Get<Preferences>().Has("coins"));
    EXPECT_EQ(ReadFile(_folder / "preferences.json.damaged"), R"({"coins": 12)");
}

TEST_F(SavedFiles, CredentialsRestEncrypted) {
    const auto sealed = _folder / "protected.bin", key = _folder / "Keys" / "protected.key";
    {
        Stage run(_options);
        auto& storage = run.Get<ProtectedStorage>();
        EXPECT_EQ(storage.Load("facebookAccessToken"), "");
        EXPECT_TRUE(storage.Save("facebookAccessToken", "EAAB-secret"));
        EXPECT_TRUE(storage.Save("PersistentDeviceId", std::string("\0\xff", 2)));
        EXPECT_TRUE(storage.Save("gone", "x"));
        EXPECT_TRUE(storage.Delete("gone"));
    }
    for (const auto& path : {sealed, key}) {
        EXPECT_EQ(ModeOf(path), 0600u) << path;
        EXPECT_EQ(ReadFile(path)->find("secret"), std::string::npos) << path;
    }
    {
        Stage run(_options);
        auto& storage = run.Get<ProtectedStorage>();
        EXPECT_EQ(storage.Load("facebookAccessToken"), "EAAB-secret");
        EXPECT_EQ(storage.Load("PersistentDeviceId"), std::string("\0\xff", 2));
        EXPECT_EQ(storage.Load("gone"), "");
    }

    std::string forged = *ReadFile(sealed);
    forged.back() ^= 1;
    for (const std::string& content : {forged, std::string("short"), std::string()}) {
        WriteFile(sealed, content);
        Stage run(_options);
        auto& storage = run.Get<ProtectedStorage>();
        EXPECT_EQ(storage.Load("facebookAccessToken"), "") << "a changed byte spoils all of it";
        EXPECT_TRUE(storage.Save("facebookAccessToken", "new"));
    }

    std::filesystem::remove(key);
    {
        Stage run(_options);
        EXPECT_EQ(run.Get<ProtectedStorage>().Load("facebookAccessToken"), "");
        EXPECT_TRUE(run.Get<ProtectedStorage>().Save("facebookAccessToken", "again"));
    }
    Stage run(_options);
    EXPECT_EQ(run.Get<ProtectedStorage>().Load("facebookAccessToken"), "again");
}

// Two windows of the game share what the device remembers.
TEST_F(SavedFiles, TwoRunsAtOnceLoseNothing) {
    for (const bool isOtherFirst : {false, true}) {
        Stage one(_options), other(_options);
        for (Stage* run : {&one, &other}) {
            run->Get<Preferences>();
            EXPECT_EQ(run->Get<ProtectedStorage>().Load(isOtherFirst ? "a" : "b"), "");
        }
        const auto change = [](Stage& run, const std::string& name) {
            EXPECT_TRUE(run.Get<ProtectedStorage>().Save(name, name));
            run.Get<Preferences>().SetString(name, name);
            run.Get<Preferences>().SetString("last", name);
            EXPECT_TRUE(run.Get<Preferences>().Save());
        };
        change(isOtherFirst ? other : one, "guest");
        change(isOtherFirst ? one : other, "friend");
        EXPECT_EQ(one.Get<ProtectedStorage>().Load("friend") + other.Get<ProtectedStorage>().Load("guest"),
                  "friendguest");
        one.Get<Preferences>().SetInt("volume", 1);
        EXPECT_TRUE(one.Get<Preferences>().Save());

        Stage next(_options);
        const auto& preferences = next.Get<Preferences>();
        EXPECT_EQ(preferences.GetString("guest") + preferences.GetString("friend"), "guestfriend");
        EXPECT_EQ(preferences.GetString("last"), "friend");
        EXPECT_EQ(preferences.GetInt("volume"), 1);
        next.Get<Preferences>().DeleteAll();
        next.Get<ProtectedStorage>().Delete("guest");
        next.Get<ProtectedStorage>().Delete("friend");
    }
}

TEST_F(SavedFiles, FilesAreReplacedWhole) {
    const auto path = _folder / "new" / "folder" / "file";
    EXPECT_FALSE(ReadFile(path));
    ASSERT_TRUE(WriteFile(path, std::string("a\0b", 3), {.isPrivate = true}));
    EXPECT_EQ(ReadFile(path), std::string("a\0b", 3));
    EXPECT_EQ(ModeOf(path), 0600u);

    EXPECT_FALSE(WriteFile(_folder / "new", "a folder is in the way"));
    EXPECT_FALSE(WriteFile(path / "below a file", "x"));
    const auto entries =
        std::distance(std::filesystem::directory_iterator(_folder), std::filesystem::directory_iterator());
    EXPECT_EQ(entries, 1) << "a failed write leaves nothing behind";
}

TEST_F(SavedFiles, ADrivenRunLeavesNothingBehind) {
    std::filesystem::path folder;
    {
        Stage run({.drivenClocks = true});
        folder = run.Get<Folders>().Data();
        run.Get<Preferences>().SetInt("x", 1);
        EXPECT_NE(folder, _folder);
        EXPECT_TRUE(std::filesystem::exists(folder));
    }
    EXPECT_FALSE(std::filesystem::exists(folder));
}

}  // namespace
