/*
 * Drives the developers' tools through a running game, from the gesture that opens their panel to
 * the services behind its pages. Touches along a circular path reach the detector, which brings up
 * the debug panel, and its buttons then change settings, write letters, play videos or send logs.
 * The fixture turns the tools on before a test creates its game and off again afterwards. Many
 * tests empty the list of errors once the lobby is open, so that a later look at it finds only
 * what the tools have caused. The last test builds a folder of assets without the tools and checks
 * that the same gesture opens nothing there.
 */
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <numbers>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/file_logger_service.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/ui/widgets/video_play_service.h"
#include "game/friends/buddy_feature.h"
#include "game/tools/back_office_users_service.h"
#include "game/tools/circle_detector.h"
#include "game/tools/debug_panel_service.h"
#include "game/tools/email_service.h"
#include "game/tools/frame_rate_service.h"
#include "game/tools/text_collect_service.h"
#include "game/tools/tools.h"
#include "game/tools/udp_logger_service.h"
#include "practice/features/mail.h"
#include "stage/core/loop.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/system/device.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/widgets/dropdown.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/real_server.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

// Returns a path that begins at `start` and goes around a circle `turns` times. The circle is on the side of `start`
// that faces the middle of the screen.
std::vector<stage::Vector2> Circles(stage::Vector2 start, float turns) {
    // One turn has 24 steps of 15 degrees. The loop below includes both ends, so one turn gives 25
    // points and comes back to its start, two turns give 49, and half a turn gives 13.
    constexpr int Steps = 24;
    const stage::Vector2 screen = stage::Get<stage::Surface>().Size();
    const float radius = 0.2f * screen.y;
    const stage::Vector2 inwards = screen * 0.5f - start;
    // If the path starts exactly in the middle of the screen, the vector is zero and atan2 returns
    // 0. The circle then lies to the right of the start.
    const float direction = std::atan2(inwards.y, inwards.x);
    const auto at = [&](float angle) { return stage::Vector2{std::cos(angle), std::sin(angle)} * radius; };
    std::vector<stage::Vector2> path;
    for (int i = 0; i <= static_cast<int>(turns * Steps); ++i) {
        const float turned = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / Steps;
        // The centre is one radius from the start in the chosen direction. Without any turn both
        // offsets cancel out, which leaves the start itself. After half a turn they add up to two
        // radii, the far side of the circle.
        path.push_back(start + at(direction) - at(direction + turned));
    }
    return path;
}

// Moves one finger along the path, with one frame for each place, so that the game sees every
// point. The path must not be empty, because the finger is lifted at its last place.
void Draw(const std::vector<stage::Vector2>& path, const std::function<void()>& eachFrame) {
    auto& input = stage::Get<stage::Input>();
    auto phase = stage::TouchPhase::Began;
    for (const stage::Vector2 place : path) {
        // The exchange yields Began for the first place and Moved for all others, which makes the
        // path a single stroke.
        input.FeedTouch(1, std::exchange(phase, stage::TouchPhase::Moved), place);
        eachFrame();
    }
    input.FeedTouch(1, stage::TouchPhase::Ended, path.back());
    // The first frame handles the lifted finger, and the second leaves time for what follows from
    // it.
    eachFrame();
    eachFrame();
}

// Starts the game with the developers' tools, like the option --developer.
class ToolsTest : public testing::Test {
protected:
    // The flag is static and outlives a test. The destructor resets it, so that tests without this
    // fixture start without the tools.
    ToolsTest() { Tools::AreWanted = true; }
    ~ToolsTest() override { Tools::AreWanted = false; }

    // Two turns are 49 places, and with the two frames at the end the gesture takes 51 / 30 = 1.7
    // seconds of the game's time.
    static void DrawCircles(Game& game, stage::Vector2 start) {
        Draw(Circles(start, 2), [&] { game.Pass(1.0 / 30); });
    }
};

TEST(CircleDetectorTest, DetectsCirclesDrawnInOneStroke) {
    stage::Stage stage({.drivenClocks = true});
    const stage::Vector2 middle = stage::Get<stage::Surface>().Size() * 0.5f;
    // The finger goes 400 units to the right and back, twice, in steps of 20. That is a long way
    // without any turning, so a detector that only added up distances would be fooled by it.
    std::vector<stage::Vector2> toAndFro;
    for (int i = 0; i < 80; ++i)
        toAndFro.push_back(middle + stage::Vector2{i / 20 % 2 ? 400.f - i % 20 * 20 : i % 20 * 20.f, 0});
    // The case with two fingers draws more than the one circle it needs, so nothing but the second
    // finger can be the reason for its failure.
    const struct {
        const char* name;
        std::vector<stage::Vector2> path;
        int circles;
        bool hasSecondFinger, isDone;
    } cases[] = {
        {"one circle", Circles(middle, 1), 1, false, true},
        {"half a circle", Circles(middle, 0.5), 1, false, false},
        {"one of two circles", Circles(middle, 1), 2, false, false},
        {"two circles", Circles(middle, 2), 2, false, true},
        {"to and fro", toAndFro, 1, false, false},
        {"two fingers", Circles(middle, 2), 1, true, false},
    };
    for (const auto& each : cases) {
        // Every case gets a detector of its own, so no progress is carried over from the case
        // before.
        auto& detector = stage::Object::Create("Detector").Add<CircleDetector>();
        detector.numOfCircleToShow = each.circles;
        auto& input = stage::Get<stage::Input>();
        if (each.hasSecondFinger) input.FeedTouch(2, stage::TouchPhase::Began, {});
        bool isDone = false;
        Draw(each.path, [&] {
            stage::Get<stage::Loop>().Step(1.0 / 30);
            // The result is collected over all frames, because the gesture may be reported in one
            // of them and no longer in the next.
            isDone |= detector.IsGestureDone();
        });
        EXPECT_EQ(isDone, each.isDone) << each.name;
        // The second finger is still down after its case. The frame after the release lets the
        // next case begin without touches.
        input.FeedReleaseAll();
        stage::Get<stage::Loop>().Step(1.0 / 30);
    }
}

TEST_F(ToolsTest, NetworkSettingsRemainAfterClosing) {
    Game game;
    game.EnterLobby(1);
    game.TakeErrors();
    // The circles begin and end on the settings button, but must not press it.
    const auto* settings = stage::Get<stage::Scene>().Find("Settings");
    ASSERT_TRUE(settings);
    DrawCircles(game, stage::Camera::WorldToScreen(settings->GetTransform().Position()));
    ASSERT_TRUE(game.Shows("DebugPanelView(Clone)"));
    // Delete is a button in the settings, so its absence shows that the gesture didn't press the
    // settings button beneath it.
    EXPECT_FALSE(game.Shows("Delete"));

    game.Press("Network");
    game.CheckScreen("tools-network");
    game.Press("FailingCommands");
    // The press sets a rate near one half, but not an exact one. The test therefore keeps the
    // value it finds and compares with that after the panel has been opened again.
    const float rate = Game::GetService<ISocketService>()->DebugRequestFailRate;
    EXPECT_NEAR(rate, 0.5, 0.1);
    game.Press("ClosePanel");
    EXPECT_FALSE(game.Shows("NetworkDebugView(Clone)"));

    DrawCircles(game, stage::Get<stage::Surface>().Size() * 0.5f);
    // The label shows whole per cents, so a rate of 0.5 reads as 50 %.
    EXPECT_TRUE(game.Shows(std::to_string(std::lround(rate * 100)) + " %"));
    EXPECT_EQ(Game::GetService<ISocketService>()->DebugRequestFailRate, rate);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST_F(ToolsTest, ErrorsAreCountedAndShown) {
    Game game;
    game.EnterLobby(1);
    EXPECT_FALSE(game.Shows("Errors"));
    Debugger::LogError("The first", "with a number");
    // The tags belong to the message. The panel has to show them as they are instead of printing
    // the word in bold.
    Debugger::LogError("The <b>second</b>");
    game.Pass(3);
    game.Press("Errors");
    // The panel opens at the latest error, which is why there is a way back but no Next.
    EXPECT_TRUE(game.Shows("2 / 2"));
    EXPECT_TRUE(game.Shows("The <b>second</b>"));
    EXPECT_FALSE(game.Shows("Next"));
    game.Press("Previous");
    EXPECT_TRUE(game.Shows("1 / 2"));
    game.CheckScreen("tools-errors");
    game.Press("Copy");
    // The parts of an error are joined by line breaks. The clipboard may hold more than the
    // message, so the test only searches in it.
    EXPECT_NE(stage::Get<stage::Device>().Clipboard().find("The first\nwith a number"), std::string::npos);
    game.Press("Clear");
    EXPECT_FALSE(game.Shows("Errors"));
    EXPECT_FALSE(game.Shows("ErrorsPanel"));
}

TEST_F(ToolsTest, EveryPageFitsAndEveryLetterArrives) {
    Game game({}, "assets", {.seed = 1, .level = 13});
    game.EnterLobby(1);
    game.TakeErrors();
    Game::GetService<DebugPanelService>()->ShowDebugScreen();
    game.Pass(0.1);
    for (const char* page : {"Kin", "People", "Live log", "Log files", "Texts", "Mailbox"}) {
        game.Press(page);
        game.CheckScreen(std::string("tools-") + page);
    }

    practice::Player& player = game.OnServer();
    auto& kind = *stage::Get<stage::Scene>().Find("LetterKind")->Find<stage::Dropdown>();
    // The place counts through the dropdown while the loop goes through the types, so the types
    // must stand in the order of the options. The first three options all write a letter of the
    // type gift.
    int place = 0;
    for (const char* type :
        {"gift", "gift", "gift", "collectible", "buddy", "gameSummary", "mergeReward", "emailVerified",
            "tournamentReward", "system", "highwayPassSeasonEndWithRewards", "highwayPassSeasonEndNoRewards"}) {
        kind.SetValue(place++);
        game.Press("Write");
        // The letter is looked for on the server, and the option's text names it if the wait
        // fails.
        game.WaitUntil([&] { return practice::HasMail(player, type); }, kind.ChosenText());
    }
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST_F(ToolsTest, JoiningABoardAddsAFriend) {
    Game game;
    game.EnterLobby(1);
    game.TakeErrors();
    const std::size_t friends = Game::GetFeature<BuddyFeature>()->Friends().size();
    Game::GetService<DebugPanelService>()->ShowDebugScreen();
    game.Pass(0.1);
    game.Press("Kin");
    game.Press("JoinBoard");
    game.WaitUntil([&] { return Game::GetFeature<BuddyFeature>()->Friends().size() > friends; }, "the new friend");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST_F(ToolsTest, DrawerPlaysVideosAndStartsARide) {
    Game game({}, "assets", {.seed = 1, .level = 13});
    game.EnterLobby(1);
    game.TakeErrors();
    // The drawer's handle is missing until the tools have been opened once. It stays on the screen
    // after the panel is closed.
    EXPECT_FALSE(game.Shows("Handle"));
    const auto panel = Game::GetService<DebugPanelService>();
    panel->ShowDebugScreen();
    game.Pass(0.1);
    game.Press("ClosePanel");
    game.Press("Handle");
    game.Pass(1.1);
    EXPECT_TRUE(game.Shows("[2] Lobby"));
    game.CheckScreen("tools-drawer");
    const auto films = Game::GetService<IVideoPlayService>();
    game.Press("PlayHere");
    // The channel exists just as long as the video plays, so it tells both the start and the end.
    game.WaitUntil([&] { return films->GetChannel("tools here") != nullptr; }, "the video to start");
    EXPECT_TRUE(game.Shows("Screen"));
    game.Press("StopHere");
    game.WaitUntil([&] { return !films->GetChannel("tools here"); }, "the video to end");
    EXPECT_FALSE(game.Shows("Screen"));
    game.Press("PlayFilm");
    game.WaitFor("FilmScreen(Clone)");
    game.Press("StopFilm");
    game.WaitUntil([&] { return !game.Shows("FilmScreen(Clone)"); }, "the video screen to close");
    game.Press("FlyingCoins");
    game.Press("RideHome");
    game.WaitFor("[4] EndGame");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST_F(ToolsTest, LogIsSentLiveOverUdp) {
    // This socket stands for the colleague who reads the log. It doesn't block, so a missing
    // message fails the test at once instead of holding it up.
    const int colleague = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
    // The port is left at 0, so the system picks a free one at the bind. It is read back
    // afterwards and given to the logger.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof(address);
    ASSERT_EQ(::bind(colleague, reinterpret_cast<sockaddr*>(&address), size), 0);
    ::getsockname(colleague, reinterpret_cast<sockaddr*>(&address), &size);

    Game game;
    const auto sink = Game::GetService<UDPLoggerService>();
    sink->SetSettings("127.0.0.1", ntohs(address.sin_port));
    sink->StartConnection();
    Debugger::LogError("Café", "closed");
    // The buffer starts with zeros and the last byte is never offered to recv, so the text always
    // has an end.
    char text[1000]{};
    ASSERT_GT(::recv(colleague, text, sizeof(text) - 1, 0), 0);
    // A character outside ASCII arrives as one question mark, although é takes two bytes in UTF-8.
    EXPECT_TRUE(std::string_view(text).starts_with("Error\n~\nCaf?\nclosed\n")) << text;
    ::close(colleague);

    const auto people = Game::GetService<BackOfficeUsersService>();
    // Selecting user 99 leaves the connection alone. Selecting user 2 ends it and brings another
    // port.
    people->SelectUser(99);
    EXPECT_TRUE(sink->IsActive());
    people->SelectUser(2);
    EXPECT_FALSE(sink->IsActive());
    EXPECT_EQ(sink->Port(), 9001);
    // The first pair has a host that is no address, and the second a port above the largest
    // possible one, 65535. Either must give exactly one error and no connection.
    for (const auto& [wrong, port] : {std::pair("nowhere", 9000), {"127.0.0.1", 99999}}) {
        sink->SetSettings(wrong, port);
        game.TakeErrors();
        sink->StartConnection();
        EXPECT_FALSE(sink->IsActive());
        EXPECT_EQ(game.TakeErrors().size(), 1u);
    }
    game.StartAgain();
    // The selection survives the restart, and the later user has replaced the earlier one.
    EXPECT_EQ(Game::GetService<BackOfficeUsersService>()->GetSelectedUsersIds(), std::vector<int>{2});
}

TEST_F(ToolsTest, SelectedLogsAreSentByEmail) {
    const Certificate certificate;
    const fs::path arrived = certificate.folder / "arrived";
    // The server writes the letter it receives to this path, so the existence of the file shows
    // that the letter has arrived.
    const RealServer mailServer(0, certificate.pem, "tests/socketio/mail.js", arrived);
    Game game;
    const Client& client = *Client::BaseInstance();
    EmailServiceConfig config;
    config.FromEmail = "game@pellavo.example";
    config.SmtpHost = "localhost";
    config.SmtpPort = mailServer.Port();
    // The server's certificate is made for this test, so the client has to be told to accept it as
    // an authority.
    config.Authorities = certificate.pem;
    client.GetConfigResolver()->SetConfig(config);
    // The service is created again after the new config has been set, so that it starts with the
    // test's mail server.
    client.GetServiceResolver()->DisposeService<EmailService>();
    client.GetServiceResolver()->Add<EmailService>();

    Game::GetService<BackOfficeUsersService>()->SelectUser(1);
    Game::GetService<DebugPanelService>()->ShowDebugScreen();
    game.Pass(0.1);
    game.Press("Log files");
    const std::string log = Game::GetService<FileLoggerService>()->GetLogFiles().at(0).filename();
    game.Press(log);
    game.Press("SendLogs");
    game.WaitUntil([&] { return fs::exists(arrived); }, "the letter to arrive");
    const std::string letter = stage::ReadFile(arrived).value_or("");
    for (const std::string& part :
        {std::string("RCPT TO:<ada@example.com>"), "Subject: 1/1" + log, "filename=\"" + log})
        EXPECT_NE(letter.find(part), letter.npos) << part << " in\n" << letter.substr(0, 1000);

    // Returns how many files each letter gets when files of these sizes are sent.
    const auto lettersFor = [&](const std::vector<int>& megabytes) {
        EmailService::Files files;
        for (const int size : megabytes) {
            files.push_back(certificate.folder / std::to_string(files.size()));
            stage::WriteFile(files.back(), "");
            // Resizing an empty file gives it the wanted size without any content to write.
            fs::resize_file(files.back(), size * 1024 * 1024);
        }
        std::vector<std::size_t> counts;
        for (const auto& letter : EmailService::SplitAttachmentsToMaxEmailSize(files)) counts.push_back(letter.size());
        return counts;
    };
    // Two files of 10 megabytes fit into one letter, but a third doesn't, and neither do two of
    // 12. A file of 30 is too big even alone. It is left out, and the small ones around it share a
    // letter.
    EXPECT_EQ(lettersFor({10, 10, 10}), (std::vector<std::size_t>{2, 1}));
    EXPECT_EQ(lettersFor({12, 12}), (std::vector<std::size_t>{1, 1}));
    EXPECT_EQ(lettersFor({1, 30, 1}), (std::vector<std::size_t>{2}));
}

TEST(TextCollectTest, NumbersBecomePlaceholders) {
    // Numbers with a sign, a unit or a separator need no translation, and neither does a single
    // letter. The Cyrillic one takes two bytes, so counting bytes would let it pass.
    for (const char* text : {"12:30", "x5", "-10", "45%", "$3", "10k", "A", "Я", "", "3/4"})
        EXPECT_FALSE(TextCollectService::IsSavableString(text)) << text;
    // The long number doesn't fit into 64 bits, and the word after it makes the text worth saving.
    for (const char* text : {"OK", "12345678901234567890123 coins"})
        EXPECT_TRUE(TextCollectService::IsSavableString(text)) << text;
    // Placeholders count from 0 in the order of the numbers. Commas between thousands don't split
    // a number, and the digits inside tags stay, because the size and the colour would be lost
    // otherwise.
    for (const auto& [text, collected] :
        {std::pair("Win 250 coins in 3 rounds", "Win {0} coins in {1} rounds"), {"1,234,567", "{0}"},
            {"<size=120%><color=#12AB34>Level 7</color>", "<size=120%><color=#12AB34>Level {0}</color>"}})
        EXPECT_EQ(TextCollectService::ReplaceTextNumbers(text), collected);
}

TEST_F(ToolsTest, TheLobbysTextsAreCollected) {
    Game game;
    game.EnterLobby(1);
    Game::GetService<DebugPanelService>()->ShowDebugScreen();
    game.Pass(0.1);
    game.Press("Texts");
    game.Press("SaveTexts");
    // A missing file is read as an empty text, so the checks below fail instead of the test
    // breaking off.
    const std::string texts = stage::ReadFile(stage::Get<stage::Folders>().Data() / "Texts.csv").value_or("");
    EXPECT_NE(texts.find("\"World tour\"\n"), texts.npos);
    EXPECT_NE(texts.find("LobbyView, Lobby"), texts.npos) << texts;
}

TEST_F(ToolsTest, FrameRateIsShown) {
    Game game;
    const Client& client = *Client::BaseInstance();
    FrameRateServiceConfig config;
    config.ShowFPSCounter = true;
    client.GetConfigResolver()->SetConfig(config);
    // The counter is switched on in the config before Init is called, and this service is created
    // by hand to go through that start.
    const auto service = std::make_shared<FrameRateService>();
    service->Init(*client.GetServiceResolver(), *client.GetConfigResolver());
    // 70 frames of 1/64 second are about 1.09 seconds, so the counter has more than one full
    // second to measure. The step is a power of two, which a double holds exactly.
    for (int i = 0; i < 70; ++i) stage::Get<stage::Loop>().Step(1.0 / 64);
    const auto* number = stage::Get<stage::Scene>().Find("FramesPerSecond")->Find<stage::Text>();
    EXPECT_EQ(number->GetText(), "64");
    // 0.5 frames per second is rounded to 0, the nearest even number.
    stage::Get<stage::Loop>().Step(2);
    EXPECT_EQ(number->GetText(), "0");
    service->Dispose();
    game.Pass(0.1);
    EXPECT_FALSE(game.Shows("FramesPerSecond"));
}

// Starts the game like a release: in the production environment, and without the folders that contain the tools.
TEST_F(ToolsTest, ReleaseHasNoTools) {
    // The paths are absolute because they become targets of links. A relative target would be
    // looked up from the folder of the link.
    const fs::path folder = fs::absolute("build/release-assets"), whole = fs::absolute("assets");
    // Links left by a run that broke off would make create_symlink fail.
    fs::remove_all(folder);
    for (const auto& file : fs::recursive_directory_iterator(whole)) {
        const fs::path name = fs::relative(file, whole);
        if (file.is_directory() || name.string().starts_with("tools/") ||
            name.string().starts_with("config/development/") || name == "config/EnvironmentConfig.json")
            continue;
        // Directories are skipped above, so each file first creates the ones it lies in.
        fs::create_directories((folder / name).parent_path());
        fs::create_symlink(file, folder / name);
    }
    // This name was left out of the loop. With a link in its place, the text could be written into
    // the real assets.
    stage::WriteFile(folder / "config/EnvironmentConfig.json", R"({ "_environment": "production" })");
    {
        Game game(
            [](Game&) {
                // The production environment gets the practice server for all its addresses, so
                // the release runs without the real ones.
                stage::Get<BootstrapLoader>().SetShippedDocument(R"({ "payload": { "production": {
                    "assets": "http://practice", "cdn": "http://practice", "login": "http://practice",
                    "events": "http://practice" } } })");
            },
            folder);
        game.EnterLobby(1);
        // The services of partners log errors, because they aren't available on this machine.
        for (const std::string& error : game.TakeErrors()) EXPECT_TRUE(error.starts_with("[Service][")) << error;
        // The fixture still asks for the tools here, so what keeps them away is the release itself
        // and not the flag.
        DrawCircles(game, stage::Get<stage::Surface>().Size() * 0.5f);
        for (const char* name : {"DebugPanelView(Clone)", "GestureDetector", "ErrorAlertPopup(Clone)"})
            EXPECT_FALSE(stage::Get<stage::Scene>().Find(name)) << name;
        game.Press("Settings");
        // The settings have to be open before the tools' button can be missed in them.
        game.WaitFor("Delete");
        EXPECT_FALSE(game.Shows("ToolsButton"));
    }
    // The game has ended with the block above, so nothing uses the folder any more.
    fs::remove_all(folder);
}

}  // namespace
}  // namespace Engine
