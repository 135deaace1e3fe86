// What happens if the data that the game has stored on a device is damaged. Players lose no more than necessary, and
// are told why.
#include <nlohmann/json.hpp>

#include "game/session/login_feature.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"
#include "stage/system/protected_storage.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// These tests sign a guest in, spoil what is on disk, restart the game and compare UserId() with
// the number noted before. The fixture enters the lobby in its constructor, so its tests begin
// with a stored key. The other two tests build their own Game, because they have to act during the
// first sign-in or at the beginning of a start. A number that must survive a restart is copied
// into a local first, since UserId() asks the game that is running now.
int UserId() { return Game::GetFeature<LoginFeature>()->UserId(); }
std::filesystem::path Folder() { return stage::Get<stage::Folders>().Data(); }

class DamagedDeviceTest : public testing::Test {
protected:
    DamagedDeviceTest() { _game.EnterLobby(1); }

    // Returns the paths of the file that opens the guest's account, and of its copy.
    static std::vector<std::filesystem::path> Keys() {
        // Tests spoil both paths together, because an intact copy could still open the account.
        const auto key = stage::Get<stage::Folders>().Keys() / "protected.key";
        return {key, key.string() + ".copy"};
    }

    Game _game;
};

TEST_F(DamagedDeviceTest, DamagedGuestKeyIsReportedBeforeANewAccount) {
    const int guest = UserId();
    for (const auto& key : Keys()) stage::WriteFile(key, "cut off");
    _game.StartAgain();
    _game.WaitFor("DefaultSystemAlert");
    // The alert is left open and the game restarted, so a player who quits without reading it must
    // see it again.
    _game.StartAgain();
    _game.WaitFor("DefaultSystemAlert");
    EXPECT_TRUE(_game.Shows(std::to_string(guest))) << "support needs this number to help the player";
    _game.CheckScreen("damaged-key");
    _game.Press("Close");
    _game.WaitFor("Guest");

    // Closing the alert isn't consent. The next start has to stop at the Guest button, and the
    // wait gives an automatic sign-in time to show itself.
    _game.StartAgain();
    _game.WaitFor("Guest");
    _game.Pass(5);
    EXPECT_FALSE(_game.Shows("WorldTour")) << "no new account without the player's consent";
    _game.EnterLobby();
    const int next = UserId();
    EXPECT_NE(next, guest);
    // This start presses nothing, so reaching the lobby with the same number proves that the new
    // key replaced the damaged one.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    EXPECT_EQ(UserId(), next);
}

TEST_F(DamagedDeviceTest, UnreadableGuestKeyKeepsTheAccount) {
    const int guest = UserId();
    const auto away = [](const std::filesystem::path& key) { return key.string() + ".away"; };
    for (const auto& key : Keys()) {
        // A folder in place of the file makes reading fail although the path exists, which differs
        // from a missing key and from one with damaged text. The real key is kept aside for later.
        std::filesystem::rename(key, away(key));
        std::filesystem::create_directory(key);
    }
    _game.StartAgain();
    // The first alert comes from the restart, the second from pressing Guest. The last round
    // doesn't press Guest, so the loop ends at the button while the key is still out of reach.
    for (int attempt = 0; attempt < 2; ++attempt) {
        _game.WaitFor("DefaultSystemAlert");
        _game.Pass(1);
        _game.CheckScreen("key-out-of-reach");
        _game.Press("Close");
        _game.WaitFor("Guest");
        _game.Pass(1);
        if (attempt == 0) _game.Press("Guest");
    }
    for (const auto& key : Keys()) {
        // The folder must go before the file can be renamed to its path. remove() throws if the
        // folder isn't empty, so this also fails if something was stored inside.
        std::filesystem::remove(key);
        std::filesystem::rename(away(key), key);
    }
    _game.EnterLobby();
    EXPECT_EQ(UserId(), guest);
}

TEST(FullDeviceTest, GuestIsStoredOnceTheDiskHasRoom) {
    Game game;
    const auto keys = [] { return stage::Get<stage::Folders>().Keys(); };
    game.WaitFor("Guest");
    const auto away = keys().string() + ".away";
    game.server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.kind != practice::Traffic::Page || !std::filesystem::exists(keys())) return;
        // The swap happens once. A later page request would otherwise try to rename the file
        // "full" onto the folder that was moved away.
        if (std::filesystem::exists(away)) return;
        // Put a file in place of the folder, so that nothing can be stored there.
        std::filesystem::rename(keys(), away);
        stage::WriteFile(keys(), "full");
    };
    game.Press("Guest");
    game.WaitFor("DefaultSystemAlert");
    game.CheckScreen("device-is-full");
    // Stop the handler before the repair. With the folder back and nothing at the other path, the
    // next page request would block it again.
    game.server.onTraffic = {};
    const int guest = UserId();
    std::filesystem::remove(keys());
    std::filesystem::rename(away, keys());
    game.Press("Ok");
    game.Pass(30);
    // The key can only have been stored after the folder came back, and this start needs it to
    // reach the lobby without the Guest button.
    game.StartAgain();
    game.WaitFor("WorldTour");
    EXPECT_EQ(UserId(), guest);
}

// Damages settings, reports, receipts, campaigns, the crash log, and everything that was downloaded.
TEST(DamagedDataTest, DontAffectTheAccount) {
    using Damage = std::function<std::string(std::string)>;
    // Each function turns the stored text into a damaged one. "cut off" keeps the first half, so
    // 10 bytes become 5, and "another kind" is valid JSON, but an array.
    const std::pair<const char*, Damage> damages[]{
        {"empty", [](const std::string&) { return ""; }},
        {"cut off", [](const std::string& text) { return text.substr(0, text.size() / 2); }},
        {"another kind", [](const std::string&) { return "[7, {}]"; }},
        {"unreadable", [](const std::string&) { return "\uFFFD\x01"; }},
    };
    Damage damage;
    const auto damageFiles = [&] {
        // Files whose names start with "protected" are spared, because the account must survive
        // here.
        for (const auto& file : std::filesystem::recursive_directory_iterator(Folder()))
            if (file.is_regular_file() && !file.path().filename().string().starts_with("protected"))
                stage::WriteFile(file, damage(*stage::ReadFile(file)));
    };
    // This damages single values through the game's own storage classes, so the files around them
    // stay well formed. Preferences that aren't strings are left alone.
    const auto damageTexts = [&] {
        auto& preferences = stage::Get<stage::Preferences>();
        const auto stored = nlohmann::json::parse(*stage::ReadFile(Folder() / "preferences.json"));
        for (const auto& [name, value] : stored.items())
            if (value.is_string()) preferences.SetString(name, damage(value));
        auto& storage = stage::Get<stage::ProtectedStorage>();
        for (const char* name : {"IAPPayloadStorage", "facebookAccessToken", "PersistentDeviceId"})
            storage.Save(name, damage(storage.Load(name)));
    };
    // The game's start callback refers to this variable, so it is declared before the game and
    // outlives it. It does nothing at first, which leaves the first start undamaged.
    std::function<void()> begin = [] {};
    Game game([&](Game&) { begin(); });
    game.EnterLobby(1);
    const int guest = UserId();
    for (const auto& [name, way] : damages) {
        SCOPED_TRACE(name);
        // Leave reports that couldn't be sent, an unfinished purchase, and a crash log.
        game.network->SetReachable(false);
        game.Pass(15);
        game.network->SetReachable(true);
        stage::WriteFile(stage::Get<stage::Folders>().Logs() / "crash.txt", "the end");
        stage::Get<stage::ProtectedStorage>().Save("IAPPayloadStorage", R"({"keys":["coins"],"values":["{}"]})");
        // Both helpers read this variable when they run, so it must be set before the restart.
        // Calling an empty std::function would throw.
        damage = way;
        begin = damageTexts;
        game.StartAgain();
        game.WaitFor("WorldTour");
        EXPECT_EQ(UserId(), guest);

        // The second start damages whole files, including preferences.json. In the next round
        // damageTexts parses that file and throws if it is malformed, so the game must have
        // written a good one by then.
        begin = damageFiles;
        game.StartAgain();
        game.EnterLobby();
        EXPECT_EQ(UserId(), guest);
    }
}

}  // namespace
}  // namespace Engine
