// How players get into the game, and what they are told if they can't.
#include <set>

#include <unistd.h>

#include "framework/assets/asset_folder_service.h"
#include "game/player/user_state_feature.h"
#include "game/round/board_feature.h"
#include "game/session/login_feature.h"
#include "game/session/preloader_feature.h"
#include "game/session/server_time_service.h"
#include "practice/accounts.pb.h"
#include "practice/player.h"
#include "protocol/cmdDataDailyClaimFetch.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/assets/bundle_packer.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/texture.h"
#include "stage/system/device.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"
#include "tests/game/busy_door.h"
#include "tests/game/game.h"
#include "tests/game/logged_exceptions.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// An object that only the lobby shows.
constexpr const char* Connected = "WorldTour";

// Serializes the response right away, not when the request comes. A test that changes its response
// afterwards has to call Answer again and assign the result, or the server keeps sending the old
// one.
std::function<void(ServerProxy::Reply)> Answer(int status, const pellavo::LoginResponse& response) {
    return [status, body = response.SerializeAsString()](
               const ServerProxy::Reply& reply) { reply({.status = status, .body = body}); };
}

// Publishes new assets on the server. `files` contains their names and contents.
void Publish(practice::Server& server, const std::map<std::string, std::string>& files) {
    // The files are written below the data folder first, because the packer works on folders. Only
    // the folders named here are packed: "winter/WinterPreLoader.json" leads to "winter", and the
    // set keeps a folder with several files from being packed twice.
    const auto designs = stage::Get<stage::Folders>().Data() / "designs";
    std::set<std::string> folders;
    for (const auto& [file, content] : files) {
        stage::WriteFile(designs / file, content);
        folders.insert(file.substr(0, file.find('/')));
    }
    auto packed = stage::PackFolders(designs, {folders.begin(), folders.end()});
    // The manifest is served like any other file, so it must join the list before the list is
    // moved to the server.
    packed.files.emplace("manifest.json", packed.manifest);
    server.Publish(std::move(packed.files));
}

TEST(StartTest, GuestIsRememberedAfterRestarts) {
    std::string log;
    // Listens before the game exists, so that the lines of the first start and of the sign-in are
    // searched for secrets, too.
    const auto listening = stage::OnLogLine().Subscribe([&](const stage::LogLine& line) { log += line.text + '\n'; });
    // The clock of this device is five hours ahead.
    Game game(
        [](Game&) { stage::Get<stage::Clock>().SetUtc(stage::Get<stage::Clock>().UtcNow() + std::chrono::hours(5)); });
    game.WaitFor("Guest");
    EXPECT_FALSE(game.Shows("Apple")) << "this device has no sign-in with Apple";
    game.Press("Guest");
    game.WaitFor(Connected);
    game.WaitUntil([] { return Game::GetFeature<PreLoaderFeature>()->Progress() > 99.9f; }, "a full loading bar");
    const int guest = Game::GetFeature<LoginFeature>()->UserId();
    ASSERT_TRUE(game.server.FindPlayer(guest));
    // With the device five hours ahead, this difference would be about five hours if the client
    // trusted the local clock. It stays below a second only if the time comes from the server.
    const auto ahead = Game::GetService<ServerTimeService>()->GetUtcTime() - game.server.UtcNow();
    EXPECT_LT(std::chrono::abs(ahead), std::chrono::seconds(1)) << "the device's clock must not matter";

    // Restart only the client, as after a change of account.
    const auto list = [] {
        // A multiset, because several objects may share a name. With a plain set, a second copy
        // left behind by the old client would go unnoticed.
        std::multiset<std::string> names;
        const stage::Object& root = stage::Get<stage::Scene>().Root();
        for (std::size_t i = 0; i < root.ChildCount(); ++i) names.insert(root.Child(i)->Name());
        return names;
    };
    game.Pass(2);
    EXPECT_EQ(CompareWithScreen({{"Splash/Hall", ""}}), "") << "the image from the start must disappear";
    EXPECT_EQ(Game::GetFeature<BoardFeature>()->OneRowSettings(), OneRowSettings::Enable)
        << "beginners see all their cards at the same time";
    const auto objects = list();
    // Once true, this stays true, so a single update without a client is enough to fail the check
    // below.
    bool isAlone = false;
    auto watching =
        stage::Get<stage::Loop>().At(stage::Phase::Update).Subscribe([&] { isAlone |= !Client::BaseInstance(); });
    Client::RestartApplication("a new day");
    // No frame has passed since the call, so the reload screen has to be there at once.
    EXPECT_TRUE(game.Shows("ReloadScreen"));
    // The old lobby must be gone first. Otherwise the next wait would end immediately, because it
    // would find the lobby of the client that is about to close.
    game.WaitUntil([&] { return !game.Shows(Connected); }, "the client to restart");
    game.WaitFor(Connected);
    EXPECT_EQ(Game::GetFeature<LoginFeature>()->UserId(), guest);
    // Gives the new client the same two seconds that the first one had before its objects were
    // listed, so that both lists show the same stage of the start.
    game.Pass(2);
    EXPECT_EQ(list(), objects) << "no object of the old client may remain";
    EXPECT_FALSE(isAlone) << "screens need the client's services in every frame";
    // Ends the watch, which is meant for the restart of the client alone and not for the restart
    // of the whole game that follows.
    watching = {};

    game.StartAgain();
    game.WaitFor(Connected);
    EXPECT_EQ(Game::GetFeature<LoginFeature>()->UserId(), guest);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());

    // These secrets open the player's account, so they must not be in the log or in plain preferences.
    const practice::Account& account = game.server.FindPlayer(guest)->GetAccount();
    EXPECT_FALSE(stage::Get<stage::Preferences>().Has("LoginServerKey"));
    for (const std::string& secret : {account.serverkey(), account.jwt(), account.longlivedtoken()})
        EXPECT_EQ(log.find(secret), std::string::npos);
}

TEST(StartTest, FullLoadingBarSoonDisappearsOnSlowDevices) {
    Game game;
    game.Press("Guest");
    const auto bar = Game::GetFeature<PreLoaderFeature>();
    game.WaitUntil([&] { return bar->Progress() > 99.9f; }, "a full loading bar");
    const stage::Texture missing;
    const auto loading = stage::Get<stage::Loop>().At(stage::Phase::Update).Subscribe([&] {
        stage::Get<stage::PicturePages>().AddStandIn(missing);
    });
    constexpr double SlowFrame = 0.3;
    // Steps the loop directly to choose the length of a frame. At 0.3 seconds each, the full bar
    // has about ten frames, or three seconds, to stop covering the game.
    for (double waited = 0; bar->CoversGame(); waited += SlowFrame) {
        ASSERT_LT(waited, 3);
        stage::Get<stage::Loop>().Step(SlowFrame);
    }
}

TEST(StartTest, EachButtonOfTheSignInScreenWorks) {
    Game game;
    game.WaitFor("Guest");
    std::string opened;
    // Keeps only what follows the last slash, with the slash itself. The joined text therefore
    // checks the number of opened pages and their order, too, without fixing the rest of the
    // addresses.
    const auto listening = stage::Get<stage::Device>().OnAddressOpened.Subscribe(
        [&](const std::string& address) { opened += address.substr(address.rfind('/')); });
    for (const char* const link : {"Privacy", "Support"}) game.Press(link);
    EXPECT_EQ(opened, "/privacy/support");
    // This device has no sign-in with Apple. So the button is hidden, and would only lead to an alert.
    stage::Get<stage::Scene>().Find("Apple")->Show();
    game.Pass(0.5);
    // The order matters: Ok closes the alert that Apple leads to, and Close must come between
    // Facebook and Guest. Guest is last because it leaves this screen.
    for (const char* const button : {"Apple", "Ok", "Facebook", "Close", "Guest"}) game.Press(button);
    game.WaitFor(Connected);
}

TEST(StartTest, FailedSignInCanBeRetried) {
    // Holds the reply functions of the silent server. If they were dropped, the request would end
    // like the one of the server that hangs up, and the client's own time limit wouldn't be
    // tested.
    std::vector<ServerProxy::Reply> unanswered;
    // A map runs these in alphabetical order, from "broken down" to "talking nonsense", and all in
    // the same game. Each trouble therefore also shows that the one before it left a sign-in
    // screen that still works.
    const std::map<std::string, std::function<void(ServerProxy::Reply)>> troubles{
        {"refused", Answer(200, {})},
        {"broken down", Answer(500, {})},
        {"silent", [&](ServerProxy::Reply reply) { unanswered.push_back(std::move(reply)); }},
        {"hanging up", [](const ServerProxy::Reply&) {}},
        {"talking nonsense", [](const ServerProxy::Reply& reply) { reply({.body = "\xFF\xFF\xFF"}); }},
    };
    Game game;
    for (const auto& [trouble, onSignIn] : troubles) {
        SCOPED_TRACE(trouble);
        game.proxy.onSignIn = onSignIn;
        game.Press("Guest");
        game.WaitFor("DefaultSystemAlert");
        game.Press("Close");
    }
    // Without a function of its own, the proxy leaves the sign-in to the practice server again.
    game.proxy.onSignIn = {};
    game.Press("Guest");
    game.WaitFor(Connected);
}

TEST(StartTest, FailedStartIsRetriedWithoutSideEffects) {
    Game game([](Game&) {}, "assets", {.level = 16});
    // The sign-in itself succeeds, and only the request for the player's state fails, once.
    // Closing the alert must be enough to try again, so Guest isn't pressed a second time.
    game.server.RefuseNext("UserStateGetBefore", 1);
    game.Press("Guest");
    game.WaitFor("DefaultSystemAlert");
    game.Press("Close");
    game.WaitFor(Connected);
    // A new guest gets Enable here, as the first test shows. A player of level 16 would get it,
    // too, if the failed attempt had already stored the settings of a beginner.
    EXPECT_EQ(Game::GetFeature<BoardFeature>()->OneRowSettings(), OneRowSettings::Default)
        << "the player must not count as a beginner";
}

TEST(StartTest, OnlyRepeatableRequestsAreRetried) {
    Game game;
    // Stands in front of the proxy under the same name, and refuses each listed path as many times
    // as its number says before it lets requests through.
    BusyDoor door(game.proxy);
    game.network->Listen("practice", door);
    // The sign-in of a new player isn't repeated: it might create two accounts.
    door.refusals = {{"/user/signin", 1}};
    game.Press("Guest");
    game.WaitFor("DefaultSystemAlert");
    game.Press("Close");
    game.Press("Guest");
    game.WaitFor(Connected);

    // This player has an account already, so repeating the sign-in can't create another one. Both
    // requests are refused twice, and the lobby must still appear without a press on any button.
    door.refusals = {{"/user/signin", 2}, {"/mailbox/v2/intro", 2}};
    game.StartAgain();
    game.WaitFor(Connected);
    // The door was declared after the game and is destroyed before it, so the network must go back
    // to the proxy while both still exist.
    game.network->Listen("practice", game.proxy);
}

// Players don't have to restart the game to get what the server refused at first.
TEST(StartTest, RefusedStartRequestsAreRetried) {
    const std::set<std::string> others{// The game can't start without these.
        "Alive", "DailyClaimFetch", "GarageFetchCosmetics", "LoyaltyProgramFetch", "UserStateGetBefore",
        // The game requests these again when it next enters the lobby, or on the way to a saga.
        "RollingSaleGet", "RoomRotationFetch",
        // The answer to this request is always empty.
        "BulletinBoardTrigger"};
    Game game({}, "assets", {.seed = 1, .level = 30});
    // A command enters this map as false with its first request, and becomes true with its first
    // answer that has no error. Whatever is still false at the end was refused and never
    // successfully asked for again.
    std::map<std::string, bool> isAnswered;
    game.server.onTraffic = [&](const practice::Traffic& traffic) {
        // try_emplace reports an insertion only for the first request of a name, so a command is
        // refused once and its repetition gets through. The name is put in the map even though the
        // test of it looks like a mere question.
        if (traffic.kind == practice::Traffic::Request && !others.contains(traffic.name) &&
            isAnswered.try_emplace(traffic.name).second)
            game.server.RefuseNext(traffic.name, 1);
        // Responses of the commands listed above land here as well. They can only add a true
        // entry, so they never fail the test.
        if (traffic.kind == practice::Traffic::Response && traffic.errorCode == 0) isAnswered[traffic.name] = true;
    };
    game.EnterLobby(80);
    for (const auto& [command, hasCome] : isAnswered) EXPECT_TRUE(hasCome) << command;
}

TEST(StartTest, MaintenanceAndUpdatesBlockTheSignIn) {
    pellavo::LoginResponse answer;
    // With success set, nothing but the maintenance flag can keep the player out.
    answer.set_success(true);
    answer.set_maintenance(true);
    Game game;
    game.proxy.onSignIn = Answer(200, answer);
    game.Press("Guest");
    game.WaitFor("UnderMaintenanceAlert");
    // Ten seconds would be enough to show an alert that closes by itself or is replaced by a new
    // attempt to sign in.
    game.Pass(10);
    EXPECT_TRUE(game.Shows("UnderMaintenanceAlert")) << "the alert must stay until it is closed";
    game.Press("Close");

    answer.set_maintenance(false);
    answer.set_forceupdate(true);
    // The proxy still holds the serialized form of the first answer, so the changed one has to be
    // handed over again.
    game.proxy.onSignIn = Answer(200, answer);
    game.Press("Guest");
    game.WaitFor("Please update your game.");
    game.Press("Close");
    // Closing the alert must not let the player in by a side door, so the lobby gets five seconds
    // in which it could appear.
    game.Pass(5);
    EXPECT_FALSE(game.Shows(Connected));
}

TEST(StartTest, LostConnectionIsRestoredOrReported) {
    Game game;
    game.Press("Guest");
    game.WaitFor(Connected);

    // The server can be reached again after this, so the client has to recover by itself, without
    // an alert.
    game.network->Restart();
    game.WaitFor("Reconnecting");
    game.WaitUntil([&] { return !game.Shows("Reconnecting"); }, "the connection to return");
    EXPECT_FALSE(game.Shows("DefaultSystemAlert"));

    // This time there is nothing to reconnect to, so the client must give up and say so.
    game.network->StopListening("practice");
    game.WaitFor("DefaultSystemAlert");
    // The server has to be back before the alert is closed, because closing it restarts the
    // client, which signs in again at once.
    game.network->Listen("practice", game.proxy);
    game.Press("Close");
    game.WaitUntil([&] { return !game.Shows(Connected); }, "the client to restart");
    game.WaitFor(Connected);

    game.network->StopListening("practice");
    game.WaitFor("DefaultSystemAlert");
    // The text must be the same as in the client's own log line. If that line is reworded, change
    // it here, too, or this check can no longer notice a restart.
    bool hasRestarted = false;
    const auto listening = stage::OnLogLine().Subscribe(
        [&](const stage::LogLine& line) { hasRestarted |= line.text.find("Restarting client") != std::string::npos; });
    // The game is closed while the alert is still open, and that must not count as a press on its
    // Close button.
    game.StartAgain();
    EXPECT_FALSE(hasRestarted) << "closing the game must not restart the client";
}

TEST(StartTest, ServerCanReplaceTheLoadingScreen) {
    Game game;
    game.Press("Guest");
    game.WaitFor(Connected);

    // The new screen is built on ui/PreLoader and adds only a text. So it still has the "Fill"
    // image that the check of the bar looks for.
    Publish(game.server, {{"winter/WinterPreLoader.json", R"({
        "template": "ui/PreLoader",
        "children": [{ "name": "Snow", "rect": "stretch", "Text": { "_text": "Let it snow" } }]
    })"}});

    // Starts from the answer of a real sign-in and changes only the name of the loading screen, so
    // everything else about the player stays valid.
    pellavo::LoginResponse answer = *Game::GetFeature<LoginFeature>()->LoginData();
    answer.mutable_preloader()->set_name("WinterPreLoader");
    game.proxy.onSignIn = Answer(200, answer);
    float filled = 0;
    bool hasShrunk = false;
    // Both screens are measured against the same last value, so a new bar that starts lower than
    // the old one ended counts as shrinking, too. After 0.4, a fill of 0.35 sets hasShrunk:
    // exchange returns the old 0.4 and stores 0.35.
    game.afterFrame = [&] {
        for (const char* const screen : {"PreLoader(Clone)", "WinterPreLoader(Clone)"})
            if (stage::Object* const found = stage::Get<stage::Scene>().Find(screen)) {
                const float now = found->Descendant("Fill")->Find<stage::Image>()->FillAmount();
                hasShrunk |= now < std::exchange(filled, now);
            }
    };
    game.StartAgain();
    game.WaitFor("Let it snow");
    EXPECT_FALSE(game.Shows("Opening the doors")) << "the new screen must say what is loading, too";
    EXPECT_GE(Game::GetFeature<PreLoaderFeature>()->Progress(), 35) << "the new bar must continue at the old progress";
    game.WaitFor(Connected);
    game.WaitUntil([] { return Game::GetFeature<PreLoaderFeature>()->Progress() > 99.9f; }, "a full loading bar");
    // Stops measuring before the next restart, whose new bar rightly begins near zero.
    game.afterFrame = {};
    EXPECT_FALSE(hasShrunk) << "the loading bar must never shrink, even when the new screen appears";
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());

    // The loading screen may arrive when the bar is already full.
    game.proxy.onSignIn = {};
    game.StartAgain();
    // Looks the feature up at each use, because StartAgain replaces the client and a kept pointer
    // would belong to the old one.
    const auto bar = [] { return Game::GetFeature<PreLoaderFeature>(); };
    game.WaitUntil([&] { return bar()->Progress() > 99.9f; }, "a full loading bar");
    bar()->LoadPreLoader(answer.preloader());
    game.WaitUntil([&] { return !bar()->CoversGame(); }, "the lobby behind the loading screen");

    // The loading screen's name may belong to a different kind of template.
    answer.mutable_preloader()->set_name("GarageInfoPopup");
    game.proxy.onSignIn = Answer(200, answer);
    game.StartAgain();
    game.WaitUntil([&] { return bar()->Progress() > 99.9f; }, "a full loading bar");
    // The start must finish with a full bar although the named template is no loading screen, and
    // the popup must not open in its place.
    EXPECT_FALSE(game.Shows("GarageInfoPopup"));
}

TEST(StartTest, ServerCanReplaceTheCalendarTemplate) {
    Game game({}, "assets", {.seed = 3, .level = 16, .more = {"--day 3"}});
    game.EnterLobby();
    // The assets are published before the restart, since the client has to find the new template
    // in the manifest when it starts.
    Publish(game.server, {{"winter/WinterWeeks.json", R"({
        "template": "daily/RewardCalendarInfo",
        "children": [{ "name": "Snow", "rect": "stretch", "Text": { "_text": "Let it snow" } }]
    })"}});
    // The server passes its messages through this function. The cast picks out the answer about
    // the daily reward, and other messages stay as they are.
    game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::DailyClaimFetchResponse*>(&message))
            answer->mutable_dailycalendar()->mutable_asset()->set_name("WinterWeeks");
    };
    game.StartAgain();
    game.WaitFor("Let it snow");
    // The added text alone would not prove much: the calendar itself has to be there in the new
    // template, too.
    game.WaitFor("Week 1");
}

TEST(StartTest, OptionalAssetsAreDownloadedAfterTheLobby) {
    Game game;
    game.EnterLobby();
    Publish(game.server,
        {{"slots/SlotMachine.txt", ""}, {"ride/EndGameSummary.txt", ""}, {"scenery/harbour-light.txt", ""}});
    std::string brought;
    game.server.onTraffic = [&](const practice::Traffic& traffic) {
        // Takes the part after the last slash and, further down, cuts it at the "~". Something
        // like "…/slots~1a2b" would be noted as "slots".
        const std::string file = traffic.name.substr(traffic.name.rfind('/') + 1);
        if (traffic.kind != practice::Traffic::Page || file.find('~') == file.npos || file.ends_with(".bytes")) return;
        // A download that comes before the lobby is noted as "too early", which spoils the
        // comparison at the end and shows which one it was.
        brought += file.substr(0, file.find('~')) + (game.Shows(Connected) ? " " : " too early ");
    };
    game.StartAgain();
    game.WaitFor(Connected);
    game.Pass(5);
    // Compares the order and the number of downloads, too. The folders were published in
    // alphabetical order, so this different order has to come from the client.
    EXPECT_EQ(brought, "scenery ride slots ");
}

TEST(StartTest, LoadingScreenStaysUntilTheLobbyIsReady) {
    Game game;
    int attempts = 0;
    // The hook belongs to the class and not to its interface, so the service has to be cast first.
    const auto files = std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>());
    // The hook returns the seconds a delivery takes, or nothing if it fails. Here the lobby fails
    // once and then takes five seconds, while other files arrive without delay.
    files->DebugDelivery = [&](const std::string& file) -> std::optional<double> {
        if (!file.ends_with("/LobbyView")) return 0;
        return ++attempts == 1 ? std::nullopt : std::optional(5.0);
    };
    game.WaitFor("Guest");
    const auto& loop = stage::Get<stage::Loop>();
    EXPECT_FALSE(loop.IsHurried()) << "nothing is urgent before the player signs in";
    game.Press("Guest");
    game.WaitUntil([&] { return attempts == 2; }, "a second attempt");
    // Three of the five seconds of the second attempt are over now, so the lobby can't be there
    // yet and the loading screen must still say so.
    game.Pass(3);
    EXPECT_TRUE(game.Shows("Charging Power-ups..."));
    EXPECT_TRUE(loop.IsHurried());
    game.WaitFor(Connected);
    game.Pass(3);
    EXPECT_FALSE(game.Shows("Charging Power-ups..."));
    // The hurry has to end with the loading, or the loop would go on treating the whole lobby as
    // urgent.
    EXPECT_FALSE(loop.IsHurried());
}

// Damaged files on the device must not keep the player out of the game.
TEST(StartTest, ADamagedInstallStillOpens) {
    // Each entry spoils something else: a file takes the place of a folder, the preferences break
    // off in the middle of a key, and the stored manifest lacks its closing brace.
    const std::map<std::string, std::function<void()>> damages{
        {"assets",
            [] {
                stage::WriteFile(
                    stage::Get<stage::Folders>().Data() / "AssetBundles", "a file where a folder should be");
            }},
        {"preferences",
            [] { stage::WriteFile(stage::Get<stage::Folders>().Data() / "preferences.json", "{ \"LastLogin"); }},
        {"manifest",
            [] { stage::Get<stage::Preferences>().SetString("CachedManifestVersion", "{ \"ManifestHash\": 5"); }},
    };
    for (const auto& [name, damage] : damages) {
        SCOPED_TRACE(name);
        // A new game for each kind of damage keeps the cases apart, so the trace names the one
        // that keeps the player out.
        Game game([&](Game&) { damage(); });
        game.Press("Guest");
        game.WaitFor(Connected);
    }
}

// Removes each configuration in turn, and the sign-in screen. The game must run without it, or tell the player that it
// can't.
TEST(StartTest, MissingConfigurationsDontCrashTheGame) {
    namespace fs = std::filesystem;
    // The process number keeps test runs that happen at the same time out of each other's folders.
    const fs::path assets = fs::temp_directory_path() / ("pellavo-assets-" + std::to_string(getpid()));
    fs::create_directories(assets);
    // Only config and ui are copied, because files are removed from them below. The rest can be
    // links, whose targets must be absolute: a relative one would be looked up from the temporary
    // folder.
    for (const auto& entry : fs::directory_iterator(fs::absolute("assets")))
        if (entry.path().filename() != "config" && entry.path().filename() != "ui")
            fs::create_symlink(entry.path(), assets / entry.path().filename());
    std::vector<fs::path> files{"ui/LoginScreen.json"};
    for (const char* folder : {"config", "ui"})
        fs::copy(fs::path("assets") / folder, assets / folder, fs::copy_options::recursive);
    // Stored relative to assets, so the same path works for removing the copy and for fetching it
    // back from the original.
    for (const auto& entry : fs::recursive_directory_iterator("assets/config"))
        if (entry.is_regular_file()) files.push_back(fs::relative(entry.path(), "assets"));

    // Whatever needs the missing file may log any exception.
    AllowLoggedException("");
    std::set<std::string> unplayable;
    for (const fs::path& file : files) {
        const std::string name = file.stem();
        SCOPED_TRACE(name);
        fs::remove(assets / file);
        Game game({}, assets);
        // Only lets time pass instead of waiting for the button, which may never appear without
        // the removed file. For the same reason, it is pressed only if it is there.
        game.Pass(2);
        if (game.Shows("Guest")) game.Press("Guest");
        game.Pass(2);
        // The user number is zero until the player's state is known, so a screen without trouble
        // isn't yet proof that the player is in.
        const bool isIn = !game.Shows("Trouble") && Game::GetFeature<UserStateFeature>()->GetUserId();
        if (!isIn) unplayable.insert(name);
        EXPECT_TRUE(isIn || game.Shows("Trouble") || game.Shows("DefaultSystemAlert")) << game.ReadScreen();
        // Puts the file back before the next round, so that one file at a time is missing.
        fs::copy_file("assets" / file, assets / file);
    }
    // Deletes the links but not what they point to, so the real assets remain.
    fs::remove_all(assets);
    // The comparison works both ways. It fails if the game begins to depend on another
    // configuration, and also if it learns to do without one of these. Then the list has to be
    // adapted.
    EXPECT_EQ(unplayable, (std::set<std::string>{"AssetBundlesConfig", "EnvironmentConfig", "FeatureCacheServiceConfig",
                              "HTTPServiceConfig", "LoadingScreenServiceConfig", "LoginScreen", "SocketConfig"}));
}

}  // namespace
}  // namespace Engine
