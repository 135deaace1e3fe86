/*
 * Checks that preferences and protected credentials survive restarts, damage, full disks,
 * unreadable files and a second running game. Each Stage stands for one run of the game, and
 * leaving its scope is a normal exit that saves. The fixture's own stage provides a folder that
 * outlives those runs, and the runs share it through their options. Expectations are often checked
 * with a fresh Stage, because the values then have to come from the files instead of memory.
 */
#include "stage/system/preferences.h"

#include <filesystem>

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/protected_storage.h"
#include "tests/full_disk.h"

namespace {

using namespace stage;

unsigned ModeOf(const std::filesystem::path& path) {
    struct stat facts {};
    ::stat(path.c_str(), &facts);
    // Keeps the permissions and drops the bits for the type of the file.
    return facts.st_mode & 0777;
}

// A folder that stays while a test starts the game several times.
class SavedFiles : public testing::Test {
protected:
    // Must come first: the folder belongs to this stage, which deletes it at its own end, after
    // the test.
    Stage _host{{.drivenClocks = true}};
    const std::filesystem::path _folder = _host.Get<Folders>().Data();
    // A run with these options uses the given folder and leaves its files there for the next one.
    const StageOptions _options{.drivenClocks = true, .data = _folder};
};

TEST_F(SavedFiles, PreferencesSurviveARestart) {
    {
        Stage run(_options);
        auto& preferences = run.Get<Preferences>();
        EXPECT_EQ(preferences.GetInt("probably_new", 7), 7) << "a missing value gives the caller's default";
        preferences.SetInt("probably_new", 1);
        preferences.SetFloat("sfxUserVolume", 0.1f);
        // Written as a plain 1, this value could come back as an integer. The checks below make
        // sure that it keeps its type.
        preferences.SetFloat("whole", 1);
        preferences.SetString("name", "Zoë \xff\n\"quoted\"");
        preferences.SetInt("gone", 1);
        preferences.Delete("gone");
        EXPECT_EQ(preferences.GetInt("probably_new"), 1);
        EXPECT_FALSE(std::filesystem::exists(_folder / "preferences.json")) << "nothing is written before Save";
    }
    // The first run ended with the block above, without any call of Save.
    Stage run(_options);
    const auto& preferences = run.Get<Preferences>();
    EXPECT_EQ(preferences.GetInt("probably_new"), 1) << "a normal exit must save";
    EXPECT_EQ(preferences.GetFloat("sfxUserVolume"), 0.1f);
    EXPECT_EQ(preferences.GetFloat("whole"), 1) << "a round float stays a float";
    EXPECT_EQ(preferences.GetInt("whole", 5), 5) << "a value of another type counts as missing";
    EXPECT_EQ(preferences.GetString("name"), "Zoë \xEF\xBF\xBD\n\"quoted\"") << "only the broken character may be lost";
    EXPECT_FALSE(preferences.Has("gone"));
}

// Uses real clocks, so that other threads save, as in a player's game.
TEST_F(SavedFiles, LatestPreferencesWinOverParallelSaves) {
    constexpr int Latest = 30;
    {
        // The saves of this loop may overlap. Whichever finishes last, the file must hold the
        // newest value once the run has ended.
        Stage run({.data = _folder});
        auto& preferences = run.Get<Preferences>();
        for (int volume = 0; volume <= Latest; ++volume) {
            preferences.SetInt("volume", volume);
            preferences.Save();
        }
    }
    EXPECT_EQ(Stage(_options).Get<Preferences>().GetInt("volume"), Latest);
}

TEST_F(SavedFiles, UnreadablePreferencesAreBackedUp) {
    // The closing brace is missing, so nothing can be read from the file.
    WriteFile(_folder / "preferences.json", R"({"coins": 12)");
    Stage run(_options);
    EXPECT_FALSE(run.Get<Preferences>().Has("coins"));

    // Damage the file while the game runs.
    auto& preferences = run.Get<Preferences>();
    preferences.SetInt("volume", 3);
    preferences.Save();
    // The save must have reached the file before the next line empties it.
    run.Get<Loop>().Step();
    WriteFile(_folder / "preferences.json", "");
    preferences.SetInt("music", 5);
    preferences.Save();
    run.Get<Loop>().Step();
    // The run still knows the volume in memory, so the next save must write it again and not just
    // the music.
    EXPECT_EQ(Stage(_options).Get<Preferences>().GetInt("volume"), 3);
    // The backup still has the first damaged content. The empty file must not have replaced it.
    EXPECT_EQ(ReadFile(_folder / "preferences.json.damaged"), R"({"coins": 12)");
}

TEST_F(SavedFiles, CredentialsAreStoredEncrypted) {
    // The data and the key that opens it are separate files, and both are needed to load a value.
    const auto sealed = _folder / "protected.bin", key = _folder / "Keys" / "protected.key";
    {
        Stage run(_options);
        auto& storage = run.Get<ProtectedStorage>();
        EXPECT_EQ(storage.Load("facebookAccessToken"), "");
        EXPECT_TRUE(storage.Save("facebookAccessToken", "EAAB-secret"));
        // The length is given because the value begins with a zero byte, which would otherwise end
        // it.
        EXPECT_TRUE(storage.Save("PersistentDeviceId", std::string("\0\xff", 2)));
        EXPECT_TRUE(storage.Save("gone", "x"));
        EXPECT_TRUE(storage.Delete("gone"));
    }
    for (const auto& path : {sealed, key}) {
        // 0600 lets only the owner read and write the file.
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
}

// Ways to damage a file. Each function gets the intact content and returns what is written in its
// place. The last one flips the lowest bit of the last byte, so the length stays the same and only
// the content can reveal it.
const struct {
    const char* name;
    std::string (*damage)(std::string content);
} Damages[]{
    {"empty", [](std::string) { return std::string(); }},
    {"cut off", [](std::string content) { return content.substr(0, content.size() / 2); }},
    {"too long", [](std::string content) { return content + '\0'; }},
    {"one bit", [](std::string content) { return content.back() ^= 1, content; }},
};

TEST_F(SavedFiles, CredentialsSurviveADamagedFile) {
    const auto sealed = _folder / "protected.bin", key = _folder / "Keys" / "protected.key";
    // Each call starts and ends a run of its own, so nothing can come from the memory of an
    // earlier one.
    const auto load = [&] { return Stage(_options).Get<ProtectedStorage>().Load("guest"); };
    const auto save = [&](const std::string& value) {
        return Stage(_options).Get<ProtectedStorage>().Save("guest", value);
    };
    const auto copy = [](const std::filesystem::path& path) { return path.string() + ".copy"; };
    const auto damage = [](const std::filesystem::path& path, const auto& row) {
        WriteFile(path, row.damage(*ReadFile(path)));
    };
    for (const auto& row : Damages) {
        SCOPED_TRACE(row.name);
        // The older value is saved first, so that a copy that lags one save behind would be
        // noticed by loading "old".
        ASSERT_TRUE(save("old"));
        ASSERT_TRUE(save(row.name));
        for (const std::filesystem::path& path : {sealed, key}) {
            // The value must now come from the copy, and loading must also repair the file.
            // Otherwise, nothing intact would be left when the copy is damaged two lines below.
            damage(path, row);
            EXPECT_EQ(load(), row.name) << path;
            damage(copy(path), row);
            EXPECT_EQ(load(), row.name) << "the copy of " << path;
        }
        // Data and key each still have one intact version, but not the same one. They must be
        // chosen independently of each other.
        damage(key, row), damage(copy(sealed), row);
        EXPECT_EQ(load(), row.name) << "with a damaged key, and a damaged copy of the data";

        for (const std::filesystem::path& path : {sealed, key}) {
            // Now both versions of one file are gone. The value is lost, but the storage must
            // accept new ones instead of failing forever.
            damage(path, row), damage(copy(path), row);
            EXPECT_EQ(load(), "") << path;
            EXPECT_TRUE(save(row.name));
            EXPECT_EQ(load(), row.name) << path;
        }
    }
    // Without the key and its copy, the stored data cannot be opened any more, so saving has to
    // begin with a new key.
    std::filesystem::remove_all(key.parent_path());
    EXPECT_EQ(load(), "");
    EXPECT_TRUE(save("new"));
    EXPECT_EQ(load(), "new");
}

TEST_F(SavedFiles, CredentialsAreSavedOnceTheDiskHasRoom) {
    ASSERT_TRUE(Stage(_options).Get<ProtectedStorage>().Save("device", "7"));
    {
        Stage run(_options);
        auto& storage = run.Get<ProtectedStorage>();
        {
            // Writing fails as long as this object exists.
            const FullDisk disk;
            EXPECT_TRUE(storage.Save("device", "7")) << "an unchanged value needs no space";
            EXPECT_FALSE(storage.Save("guest", "key"));
        }
        // The failed save still keeps the value in memory, so the running game can go on using it.
        EXPECT_EQ(storage.Load("guest"), "key");
    }
    // The value must have been written after the disk had room again, at the latest when the run
    // ended.
    EXPECT_EQ(Stage(_options).Get<ProtectedStorage>().Load("guest"), "key");
}

// Files can be unreadable for a while, for example if their folder belongs to another user. The game must not replace
// them then.
TEST_F(SavedFiles, UnreadableFilesAreNotOverwritten) {
    const auto away = _folder / "away";
    {
        Stage run(_options);
        run.Get<Preferences>().SetInt("volume", 3);
        EXPECT_TRUE(run.Get<ProtectedStorage>().Save("guest", "key"));
    }
    // One file, together with its copy if there is one, becomes unreadable in each round.
    for (const char* name : {"preferences.json", "protected.bin", "Keys/protected.key"}) {
        SCOPED_TRACE(name);
        std::filesystem::create_directories(away);
        for (const std::string& path : {std::string(name), std::string(name) + ".copy"})
            if (std::filesystem::exists(_folder / path)) {
                std::filesystem::rename(_folder / path, away / std::filesystem::path(path).filename());
                // A folder with the name of the file can neither be read as a file nor replaced by
                // one, and this works for every user, even for root.
                std::filesystem::create_directory(_folder / path);
            }
        Stage run(_options);
        auto& preferences = run.Get<Preferences>();
        auto& storage = run.Get<ProtectedStorage>();
        // The volume was saved as 3, so 0 means that the preferences are the unreadable file in
        // this round. The credentials must then work normally, and in the other rounds they must
        // refuse to save.
        const bool isOfPreferences = preferences.GetInt("volume") == 0;
        preferences.SetInt("music", 5);
        // If the preferences are unreadable, this must not replace them with a file that only
        // knows the music.
        preferences.Save();
        EXPECT_EQ(storage.Load("guest"), isOfPreferences ? "key" : "");
        EXPECT_NE(storage.IsUnreadable(), isOfPreferences);
        EXPECT_EQ(storage.Save("friend", "key"), isOfPreferences);

        for (const auto& entry : std::filesystem::directory_iterator(away)) {
            // All files lie side by side in the folder "away", so the key needs its own parent
            // folder again.
            const auto path = (_folder / name).parent_path() / entry.path().filename();
            const FileLock lock(path);  // Otherwise, a save in the background could create the file in between.
            std::filesystem::remove(path);
            std::filesystem::rename(entry.path(), path);
        }
        // The same run must notice that the files are back, without a restart.
        EXPECT_EQ(storage.Load("guest"), "key");
        EXPECT_FALSE(storage.IsUnreadable());
        preferences.Save();
        // The save above had to add the music to the values in the file, which this run could not
        // read at its start.
        EXPECT_EQ(Stage(_options).Get<Preferences>().GetInt("volume"), 3);
    }
}

// Two copies of the game run at the same time, and use the same files.
TEST_F(SavedFiles, TwoRunningGamesLoseNoChanges) {
    for (const bool isOtherFirst : {false, true}) {
        Stage one(_options), other(_options);
        // Both games read the files before either of them changes anything, so each one begins
        // with knowledge that is soon outdated.
        for (Stage* run : {&one, &other}) {
            run->Get<Preferences>();
            EXPECT_EQ(run->Get<ProtectedStorage>().Load(isOtherFirst ? "a" : "b"), "");
        }
        // Both games write the entry "last", so the later change must win. The other entries have
        // different names and must all remain.
        const auto change = [](Stage& run, const std::string& name) {
            EXPECT_TRUE(run.Get<ProtectedStorage>().Save(name, name));
            run.Get<Preferences>().SetString(name, name);
            run.Get<Preferences>().SetString("last", name);
            run.Get<Preferences>().Save();
        };
        change(isOtherFirst ? other : one, "guest");
        change(isOtherFirst ? one : other, "friend");
        // Each game must see what the other one saved while both are running.
        EXPECT_EQ(
            one.Get<ProtectedStorage>().Load("friend") + other.Get<ProtectedStorage>().Load("guest"), "friendguest");
        // In the first round, this game still remembers "guest" as the last name. It may write
        // only what it has changed since its last save, or it would undo the newer "friend".
        one.Get<Preferences>().SetInt("volume", 1);
        one.Get<Preferences>().Save();
        for (Stage* run : {&one, &other}) run->Get<Loop>().Step();

        Stage next(_options);
        const auto& preferences = next.Get<Preferences>();
        EXPECT_EQ(preferences.GetString("guest") + preferences.GetString("friend"), "guestfriend");
        EXPECT_EQ(preferences.GetString("last"), "friend");
        EXPECT_EQ(preferences.GetInt("volume"), 1);
        // The second round uses the same folder and expects the credentials to be missing again.
        next.Get<Preferences>().DeleteAll();
        next.Get<ProtectedStorage>().Delete("guest");
        next.Get<ProtectedStorage>().Delete("friend");
    }
}

TEST_F(SavedFiles, FilesAreReplacedAtomically) {
    // Neither of the two folders exists yet, so writing has to create them.
    const auto path = _folder / "new" / "folder" / "file";
    EXPECT_FALSE(ReadFile(path));
    ASSERT_TRUE(WriteFile(path, std::string("a\0b", 3), {.isPrivate = true}));
    EXPECT_EQ(ReadFile(path), std::string("a\0b", 3));
    EXPECT_EQ(ModeOf(path), 0600u);

    // The first path is an existing folder, and the second one lies below an ordinary file.
    // Neither can be written.
    EXPECT_FALSE(WriteFile(_folder / "new", "a folder is in the way"));
    EXPECT_FALSE(WriteFile(path / "below a file", "x"));
    // Counts only what lies directly in the folder. That must be "new" alone, without temporary
    // files of the failed writes.
    const auto entries =
        std::distance(std::filesystem::directory_iterator(_folder), std::filesystem::directory_iterator());
    EXPECT_EQ(entries, 1) << "a failed write must leave nothing behind";
}

TEST_F(SavedFiles, DrivenRunDeletesItsFiles) {
    // Remembered outside the block, because the run that knows the folder is gone when it is
    // checked.
    std::filesystem::path folder;
    {
        // No folder is given here, so the run gets one of its own, which must disappear together
        // with it.
        Stage run({.drivenClocks = true});
        folder = run.Get<Folders>().Data();
        run.Get<Preferences>().SetInt("x", 1);
        EXPECT_NE(folder, _folder);
        EXPECT_TRUE(std::filesystem::exists(folder));
    }
    EXPECT_FALSE(std::filesystem::exists(folder));
}

}  // namespace
