// Tests what happens if a file is missing or damaged: the player can still finish the round, or is in the lobby and has
// not paid.
//
//     PELLAVO_FILES=all build/dev/bin/game_tests --gtest_filter='MissingFiles.*'          # every file, on all cores
//     PELLAVO_FILES=room/Square,chat/ build/dev/bin/game_tests …                          # names that begin like this
//     PELLAVO_FILES=all taskset -c 0,1 …                                                  # on these cores
#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <set>
#include <sstream>

#include "framework/assets/asset_folder_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/popup_view.h"
#include "game/island/treasure_island_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_feature.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"
#include "stage/assets/json_text.h"
#include "stage/core/clock.h"
#include "stage/core/enum.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/system/files.h"
#include "stage/widgets/button.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/logged_exceptions.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

// A damaged file ends in the middle. An incomplete template can be read, but its object has no children.
enum class Fault { Missing, Damaged, Incomplete, Delayed };
BOOST_DESCRIBE_ENUM(Fault, Missing, Damaged, Incomplete, Delayed)
constexpr Fault Faults[] = {Fault::Missing, Fault::Damaged, Fault::Incomplete, Fault::Delayed};
// The numbers of cards to play with: a round with four cards has a different board from one with two.
constexpr std::initializer_list<int> BothBoards{4, 2};
// Rooms with different kinds of cards, and one without power-ups.
constexpr int Rooms[] = {1, 5, 8, 9, 10, 11, 12, 13, 14, 15};

std::string Damage(const std::string& bytes, Fault fault) {
    if (fault == Fault::Damaged) return bytes.substr(0, bytes.size() / 2);
    auto json = fault == Fault::Incomplete ? stage::ParseJsonFile(bytes, "") : std::nullopt;
    if (!json || !json->is_object()) return "";
    json->erase("children");
    return json->dump();
}

// A copy of the assets in which all files of this name, with any extension, are missing or damaged.
class FaultyFolder {
public:
    FaultyFolder(const std::string& name, Fault fault) {
        // Whatever needs the file may log any exception.
        AllowLoggedException("");
        const fs::path whole = fs::absolute("assets");
        for (const auto& file : fs::recursive_directory_iterator(whole)) {
            const fs::path place = path / fs::relative(file, whole);
            file.is_directory() ? void(fs::create_directories(place)) : fs::create_symlink(file, place);
        }
        if (fault == Fault::Delayed) return;
        const std::string stem = fs::path(name).filename();
        std::error_code none;
        // The game looks in this folder first, and then in the folder for images that the build creates. So an empty
        // file here hides such an image.
        for (const fs::path& folder : {path, stage::DrawnAssets()})
            for (const auto& file : fs::directory_iterator((folder / name).parent_path(), none)) {
                if (file.path().stem() != stem || !file.is_regular_file()) continue;
                const fs::path place = (path / name).replace_filename(file.path().filename());
                const std::string bytes = stage::ReadFile(file.path()).value_or("");
                fs::remove(place);
                if (fault != Fault::Missing || folder != path) stage::WriteFile(place, Damage(bytes, fault));
            }
    }
    ~FaultyFolder() { fs::remove_all(path); }

    const fs::path path = fs::temp_directory_path() / ("pellavo-assets-" + std::to_string(::getpid()));
};

// A game in which `deliver` sets how many seconds each requested file takes to load. Nullopt makes the request fail.
class WatchedGame {
public:
    using Deliver = std::function<std::optional<double>(const std::string& name)>;

    // Starts with a player whose level is high enough for the room.
    WatchedGame(int room, const fs::path& assets, Deliver deliver)
        : _deliver(std::move(deliver)),
          _game([this](Game&) { Watch(); }, assets, {.seed = 1, .level = room == 1 ? 1 : 60}) {}
    Game& operator*() { return _game; }

private:
    void Watch() {
        _frames = stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] {
            const Client* const client = Client::BaseInstance();
            if (!client || !client->GetServiceResolver()->Has<IAssetBundlesService>()) return;
            const auto files = std::dynamic_pointer_cast<AssetFolderService>(
                client->GetServiceResolver()->Resolve<IAssetBundlesService>());
            if (files && !files->DebugDelivery) files->DebugDelivery = _deliver;
        });
    }

    const Deliver _deliver;
    stage::Subscription _frames;
    Game _game;
};

const stage::Object* FindButton(const std::function<bool(const stage::Object&)>& isMeant) {
    const stage::Object* found = nullptr;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
        if (!found && button && button->CanBeUsed() && isMeant(object)) found = &object;
    });
    return found;
}

// Scrolls towards the button. If a screen is missing, the game shows a long list instead, and the button may be at its
// end.
void ScrollTowards(Game& game, const stage::Object& button) {
    const auto* const list = button.FindInParents<stage::ScrollView>();
    if (!list) return;
    const auto centreOf = [](const stage::RectTransform& rect) {
        return stage::Camera::WorldToScreen(rect.PointToWorld(rect.LocalRect().Center()));
    };
    const stage::Vector2 from = centreOf(list->Viewport());
    game.Swipe(from, std::clamp(from.y - centreOf(*button.GetRect()).y, -300.0f, 300.0f));
}

// Presses buttons until nothing is in front of the lobby or the room. Whatever a popup looks like, it must have a
// button.
void ClosePopups(Game& game) {
    const auto hasGoneOn = [&] {
        const bool isCovered = Game::GetService<IPopupService>()->IsActiveAnyPopup();
        if (!isCovered && (IsIn(StateId::Room) || IsIn(StateId::Lobby))) return true;
        const auto isInPopup = [](const stage::Object& object) { return object.FindInParents<PopupViewBase>(); };
        const auto isInReach = [&](const stage::Object& object) { return isInPopup(object) && game.CanPress(object); };
        // Press "Ok" if there is one. The buttons before it only show details of souvenirs and their sets.
        const auto* button =
            FindButton([&](const stage::Object& object) { return object.Name() == "Ok" && isInReach(object); });
        if (!button) button = FindButton(isInReach);
        if (button) game.Press(*button);
        else if (const auto* const hidden = FindButton(isInPopup)) ScrollTowards(game, *hidden);
        return false;
    };
    game.WaitUntil(hasGoneOn, "the lobby or a room without popups");
    // Look again after a second: another popup may have opened.
    game.Pass(1);
    game.WaitUntil(hasGoneOn, "the lobby or a room without popups");
}

void PlayRound(Game& game, int cards) {
    ClosePopups(game);
    RoomPlayer player(game, 1);
    player.Buy(cards);
    player.PlayRound();
    bool hasDaubed = false;
    for (const auto& [position, card] : Game::GetFeature<BoardFeature>()->Data()->Cards())
        for (const auto& [place, square] : card->Squares()) hasDaubed = hasDaubed || square->IsDaub;
    if (!hasDaubed) throw std::runtime_error("no square could be daubed");
    ClosePopups(game);
    if (!player.Faults().empty()) throw std::runtime_error(player.Faults());
}

// Not a fault, since the player has not paid.
constexpr const char* LobbyDidNotOpen = "the lobby did not open";

// Returns what was wrong. Empty if all went well.
std::string PlayWithout(const std::string& name, Fault fault, int room, std::initializer_list<int> rounds) {
    const FaultyFolder folder(name, fault);
    std::optional<double> comesAt;
    WatchedGame watched(room, folder.path, [&](const std::string& wanted) {
        constexpr double Late = 60;
        if (fault != Fault::Delayed || wanted != name) return 0.0;
        const double now = stage::Get<stage::Clock>().RealTime();
        if (!comesAt) comesAt = now + Late;
        return std::max(*comesAt - now, 0.0);
    });
    Game& game = *watched;
    const auto canPlay = [&] {
        return FindButton(
            [&](const stage::Object& button) { return button.Name() == "Play" && game.CanPress(button); });
    };
    try {
        game.Press("Guest");
        game.WaitUntil(canPlay, "a room to play in");
        game.Pass(1);
    } catch (const std::exception&) {
        return LobbyDidNotOpen;
    }
    try {
        const std::int64_t coins = Game::Held(ItemType::Coins);
        Game::GetFeature<RoomFeature>()->JoinRoom(room);
        game.WaitUntil([&] { return IsIn(StateId::Room) || game.Shows("Close"); }, "the room or an alert");
        if (IsIn(StateId::Room)) {
            for (const int cards : rounds) PlayRound(game, cards);
        } else {
            game.Pass(1);
            game.Press("Close");
            game.WaitUntil([&] { return IsIn(StateId::Lobby) && canPlay(); }, "the lobby to open");
            if (Game::Held(ItemType::Coins) != coins) return "coins were spent although the room did not open";
        }
        practice::Player& player = game.OnServer();
        game.WaitUntil([&] { return Game::Held(ItemType::Coins) == practice::Held(player, "coins"); },
            "the balance to match the server's");
        return {};
    } catch (const std::exception& error) {
        return error.what();
    }
}

// Adds a file, and all files that it refers to.
void AddWithParts(const std::string& name, std::set<std::string>& names) {
    names.insert(name);
    std::istringstream words(stage::ReadFile("assets/" + name + ".json").value_or(""));
    for (std::string word; std::getline(words, word, '"');) {
        const std::string found = word.substr(0, word.find(':'));
        const bool isFile = found.find('/') != found.npos &&
                            (fs::exists("assets/" + found + ".json") || fs::exists("assets/" + found + ".svg"));
        if (isFile && !names.contains(found)) AddWithParts(found, names);
    }
}

std::set<std::string> FilesOfARound(int room) {
    std::set<std::string> names;
    WatchedGame watched(room, "assets", [&](const std::string& name) {
        if (!name.empty()) AddWithParts(name.substr(0, name.find(':')), names);
        return 0;
    });
    Game& game = *watched;
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->JoinRoom(room);
    for (const int cards : BothBoards) PlayRound(game, cards);
    return names;
}
TEST(MissingFiles, RoundWorksWithoutSampleFiles) {
    for (const auto& [name, fault, room] : {std::tuple("room/CardStandard", Fault::Damaged, 1),
             {"room/BuyCards", Fault::Missing, 1}, {"room/Callout", Fault::Damaged, 1},
             {"room/sign-jumps", Fault::Missing, 1}, {"room/Icicle", Fault::Missing, 12},
             {"ride/EndGameSummary", Fault::Missing, 1}, {"lobby/TopPanel", Fault::Missing, 1},
             {"lobby/LobbyBottomBarView", Fault::Missing, 1}, {"lobby/PostcardNavigationWidget", Fault::Damaged, 1},
             {"room/BoardPanel", Fault::Incomplete, 1}, {"ui/BigButton", Fault::Damaged, 1},
             {"progression/LoyaltyTiers", Fault::Missing, 1}, {"collections/CollectionPopupView", Fault::Missing, 1},
             {"room/rules/PatchworkRules", Fault::Damaged, 10}, {"room/PopcornPot", Fault::Missing, 15},
             {"room/SquareDice", Fault::Incomplete, 8}, {"room/SquareWater", Fault::Incomplete, 9}})
        EXPECT_EQ(PlayWithout(name, fault, room, {4}), "") << name;
}

// The tutorial disables most buttons of the top bar. It must also work if one of them is missing.
TEST(MissingFiles, TutorialStartsWithoutQuestsButton) {
    const FaultyFolder folder("quests/QuestsButton", Fault::Missing);
    Game game({}, folder.path, {.seed = 1, .hasTutorial = true});
    game.Press("Guest");
    game.WaitFor("guide.newlobby_welcome");
}

void PressOutsidePopup(Game& game) {
    game.Pass(1);
    game.Swipe({5, 5}, 0);
    game.Pass(1);
}

TEST(MissingFiles, CollectionWithoutCloseButtonClosesOnOutsidePress) {
    for (const char* const name : {"nothing", "ui/CloseButton", "collections/CollectionPopupView"}) {
        const FaultyFolder folder(name, Fault::Missing);
        Game game({}, folder.path);
        game.EnterLobby(1);
        game.Press("Collection");
        game.WaitFor("CollectionPopupView");
        PressOutsidePopup(game);
        EXPECT_EQ(game.Shows("CollectionPopupView"), name == std::string("nothing")) << "without " << name;
    }
}

TEST(MissingFiles, CountryCanBeChosenWithoutFlagImages) {
    const FaultyFolder folder("profile/Flag", Fault::Missing);
    Game game({}, folder.path);
    game.EnterLobby(1);
    game.Press("Player");
    for (const char* const button : {"Edit", "Country", "Afghanistan", "Choose", "Save"}) game.Press(button);
    game.WaitUntil([&] { return !game.Shows("NameField"); }, "the passport to be saved");
    game.Press("Close");
    game.Pass(1);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
}

// Neither the back key nor a press beside the race popup closes it, so it always needs a button that does.
TEST(MissingFiles, ReplacementRacePopupHasCloseButton) {
    const FaultyFolder folder("race/LanternRace_MainPopup", Fault::Missing);
    Game game({}, folder.path, {.seed = 1, .level = 8, .more = {"--race race"}});
    game.EnterLobby(1);
    game.Press("Race");
    game.Press("_closeBtn");
    game.Pass(1);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
}

// When the player first enters the room, a popup explains its minigame. All content of this popup is in the missing
// template, so a press outside the popup must close it.
TEST(MissingFiles, RoomOpensWithoutMinigameRules) {
    const FaultyFolder folder("minigames/mast/MastRules", Fault::Missing);
    Game game({}, folder.path, {.seed = 1, .level = 60});
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->JoinRoom(3);
    game.WaitFor("Buy 1");
    game.WaitUntil([] { return Game::GetService<IPopupService>()->IsActiveAnyPopup(); }, "the rules to open");
    PressOutsidePopup(game);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
}

TEST(MissingFiles, IslandCanBeLeftWithoutItsFiles) {
    using namespace std::chrono;
    for (const char* const name :
        {"island/VizuzIdarivMegaRewardPopup", "chests/ChestRewards", "island/IslandRules", "ui/Popup"}) {
        SCOPED_TRACE(name);
        const FaultyFolder folder(name, Fault::Missing);
        Game game(
            {}, folder.path, {.start = practice::UtcTime(sys_days{January / 1 / 2024}) + 50min, .seed = 1, .level = 7});
        game.EnterLobby(1);
        const std::int64_t chests = Game::Held(ItemType::Chest);
        // Change the server's answer, so that the first chest that the player opens completes the island.
        practice::Grant(game.OnServer(), {{"treasureIslandKeys", 1}});
        game.server.quirks.change = [&](google::protobuf::Message& message) {
            auto* const answer = dynamic_cast<pellavo::TreasureIslandUnlockChestResponse*>(&message);
            if (!answer) return;
            answer->set_islevelcompleted(true);
            answer->set_istreasureislandcompleted(true);
            answer->clear_receivedunlockchestitems();
            *answer->mutable_receivedtreasureislandcompleteditems() =
                practice::Grant(game.OnServer(), {{"chests/silver", 1}});
        };
        Game::GetFeature<TreasureIslandFeature>()->CallTreasureIslandGet();
        game.Press("Island");
        game.WaitUntil([] { return IsIn(StateId::TreasureIsland); }, "the island to open");
        game.Pass(2);
        if (!game.TryPress("Close")) PressOutsidePopup(game);
        game.Press("Chest1");
        game.Press("ClaimLevel");
        game.WaitUntil([&] { return PressOutsidePopup(game), IsIn(StateId::Lobby); }, "the lobby to open");
        game.Pass(3);
        EXPECT_EQ(Game::Held(ItemType::Chest), chests + practice::Held(game.OnServer(), "chests/silver"));
        EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(game.OnServer(), "coins"));
    }
}

// The server keeps unclaimed prizes of a season as long as the letter about them is in the inbox.
TEST(MissingFiles, ClosingReplacementSeasonEndKeepsPrizes) {
    using namespace std::chrono;
    const FaultyFolder folder("season/HighwayPassSeasonEndPopup", Fault::Missing);
    const practice::UtcTime lastMinute = sys_days{January / 10 / 2027} + 23h + 59min;
    Game game({}, folder.path, {.start = lastMinute, .seed = 5, .level = 13, .more = {"--season-level 4"}});
    game.EnterLobby();
    game.Press("HaveALook");
    game.Press("OpenDay");
    game.WaitUntil([&] { return game.TryPress("Tap"), game.Shows("_seasonName"); }, "the popup about the season's end");
    game.Press("_closeButton");
    game.WaitFor("FrostIntroPopup");
    game.StartAgain();
    game.WaitFor("_seasonName");
}

// Uses a process for each core, since there can only be one game in a process. Each process writes the faults that it
// finds to files.
TEST(MissingFiles, RoundWorksWithoutRequestedFiles) {
    const char* const wanted = std::getenv("PELLAVO_FILES");
    if (!wanted) GTEST_SKIP();
    const fs::path complaints = "build/missing-files";
    fs::remove_all(complaints);
    fs::create_directories(complaints);
    const auto isWanted = [&](const std::string& name) {
        std::istringstream beginnings(wanted);
        for (std::string beginning; std::getline(beginnings, beginning, ',');)
            if (beginning == "all" || name.starts_with(beginning)) return true;
        return false;
    };
    // Test each file in the first room that needs it.
    std::map<std::string, int> rooms;
    for (const int room : Rooms)
        for (const std::string& name : FilesOfARound(room))
            if (isWanted(name)) rooms.emplace(name, room);
    const std::vector<std::pair<std::string, int>> files(rooms.begin(), rooms.end());
    cpu_set_t allowed;
    ::sched_getaffinity(0, sizeof allowed, &allowed);
    const std::size_t cores = CPU_COUNT(&allowed);
    for (std::size_t core = 0; core < cores; ++core) {
        if (::fork() != 0) continue;
        stage::SetConsoleLog(false);
        for (std::size_t i = core; i < files.size(); i += cores)
            for (const Fault fault : Faults) {
                const auto& [name, room] = files[i];
                const std::string complaint = PlayWithout(name, fault, room, BothBoards);
                if (complaint.empty() || complaint == LobbyDidNotOpen) continue;
                stage::WriteFile(complaints / (std::to_string(i) + stage::EnumName(fault)),
                    name + " " + stage::EnumName(fault) + ", room " + std::to_string(room) + ": " + complaint);
            }
        ::_exit(0);
    }
    for (int status = 0; ::wait(&status) > 0;) EXPECT_EQ(status, 0) << "a process crashed in the middle of a round";
    for (const auto& file : fs::directory_iterator(complaints))
        ADD_FAILURE() << stage::ReadFile(file.path()).value_or("");
}

}  // namespace
}  // namespace Engine
