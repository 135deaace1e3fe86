#include "stage/system/preferences.h"

#include <filesystem>

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"

namespace {

using namespace stage;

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

TEST_F(SavedFiles, FilesAreReplacedWhole) {
    const auto path = _folder / "new" / "folder" / "file";
    EXPECT_FALSE(ReadFile(path));
    ASSERT_TRUE(WriteFile(path, std::string("a\0b", 3), {.isPrivate = true}));
    EXPECT_EQ(ReadFile(path), std::string("a\0b", 3));
    struct stat facts {};
    ASSERT_EQ(::stat(path.c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0600u);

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
