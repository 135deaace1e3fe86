// The road of a saga: its stops, its stories, and the ride along it.
#include "framework/assets/asset_folder_service.h"
#include "framework/core/system_random.h"
#include "framework/states/fsm.h"
#include "game/guide/tooltip_feature.h"
#include "game/sagas/road/carousel_view.h"
#include "game/sagas/road/parallax_scroll_view.h"
#include "game/sagas/road/track_configuration.h"
#include "game/sagas/weekend_race_popup.h"
#include "stage/assets/assets.h"
#include "stage/core/clock.h"
#include "stage/scene/scene.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/image.h"
#include "stage/screen/mesh.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"
#include "tests/game/reading.h"
#include "tests/game/sagas/saga_player.h"

namespace Engine {
namespace {

// Returns a road with three stops on each tile.
TrackConfiguration SmallTiles() {
    // The end poles stand at 200, 400 and 600 on a tile, so stop number 4 of a story is at 200 on
    // its second tile.
    TrackConfiguration track;
    track.Episodes.resize(3);
    track.EndPoles.resize(3);
    for (std::size_t i = 0; i < 3; ++i) track.EndPoles[i].Position.x = 200 * static_cast<float>(i + 1);
    return track;
}

TEST(RoadPlanTest, StoriesNeverShareTheScreen) {
    const TrackConfiguration track = SmallTiles();
    // Six stops fill two tiles, so the first story ends at 1920 + 600 + 420 = 2940. The next tile
    // begins at 3840, only 900 further on, which is less than the screen's width of 1280. The
    // second story therefore has to wait for the tile at 5760.
    const auto places = PlaceStories(track, std::vector{6, 4, 1}, 1280);
    ASSERT_EQ(places.size(), 3u);
    EXPECT_EQ(places[0].End, 1920 + 600 + 420);
    EXPECT_EQ(places[1].Start, 5760);
    EXPECT_EQ(places[1].LastTile, 1);
    EXPECT_EQ(places[1].EndPole, 5760 + 1920 + 200) << "the fourth stop is the first one on its tile";
    for (std::size_t i = 1; i < places.size(); ++i) EXPECT_GE(places[i].Start, places[i - 1].End);
}

TEST(RoadPlanTest, PropsAreChosenByTheirWeights) {
    PropsConfiguration slot;
    // Both generators have the same seed and give the same numbers for as long as they are used
    // equally often. Comparing their next numbers later shows whether PickName took one, for the
    // empty slot as well as for the single prop.
    SystemRandom random(1), untouched(1);
    EXPECT_FALSE(slot.PickName(random));
    slot.SpawnData = {{.Name = "tree"}};
    EXPECT_EQ(*slot.PickName(random), "tree");
    EXPECT_EQ(random.Range(0, 1000), untouched.Range(0, 1000)) << "a single prop must not use a random number";
    slot.SpawnData = {{"tree", 3}, {"nothing", 0}, {"lamp", 1}};
    std::map<std::string, int> picked;
    for (int i = 0; i < 400; ++i) ++picked[*slot.PickName(random)];
    // Weights of 3 and 1 give the tree three quarters of 400 picks. The standard deviation is
    // about 9, so a tolerance of 40 leaves ample room for chance but still notices wrong weights.
    EXPECT_NEAR(picked["tree"], 300, 40);
    EXPECT_EQ(picked["nothing"], 0);
}

// Tests of the road for a player whose level opens all three tracks of the saga. The usual course
// is to show the road, give pieces to finish some stops, close the popups, and let the locomotive
// ride to the next stop.
class RoadTest : public SagaPlayer {
protected:
    // The locomotive shows this level, so EachTrackLooksRight expects the same 23 there.
    RoadTest() : SagaPlayer(23) {}
    // Returns what the signposts at the ends of the story say, if they don't lead to another story.
    static std::vector<std::string> Signs() {
        // The space at the end separates a widget's path from its text. Cutting off the whole
        // prefix leaves the text in its quotation marks, which is why the expected signs contain
        // them too.
        const std::string place = "Signpost(Clone)/Plain/Title ";
        std::vector<std::string> signs;
        for (const std::string& line : ReadWidgets(stage::Get<stage::Scene>().Root()))
            if (line.starts_with(place)) signs.push_back(line.substr(place.size()));
        return signs;
    }
    // Waits until the locomotive has come to the given stop, and closes what opens there. The
    // pieces for the stops before it must have been given already, or the wait can't end.
    void Ride(const std::string& stop) {
        // Both conditions are needed: the stop may be selected while a celebration is still to
        // come. The name of the stop also serves as the description of the wait.
        _game.WaitUntil([&] { return Sagas()->SelectedEpisode()->Name == stop && !Sagas()->NextCelebration(); }, stop);
        _game.Pass(5);
        CloseAll();
    }
};

TEST_F(RoadTest, BackKeyDoesntLeaveTheRoad) {
    Show("fairytalesaga");
    CloseAll();
    // The popups are closed first, so that the key is meant for the road itself. Unlike this key,
    // the Back button on the screen does lead to the lobby.
    Game::GetService<ClientFSM>()->OnBackButtonPressed();
    _game.Pass(2);
    EXPECT_TRUE(IsIn(StateId::Saga));
}

TEST_F(RoadTest, EachBarButtonOpensItsPopup) {
    Show("fairytalesaga");
    CloseAll();
    // "Driver" is the player's picture on the locomotive.
    for (const auto& [button, popup] : {std::pair("Player", "PassportPopup"), {"Coins", "ShopPopup"},
             {"Chests", "ChestsPopupView"}, {"Loyalty", "LoyaltyInfoPopup"}, {"Inbox", "InboxPopupNew"},
             {"Friends", "FriendsPopup"}, {"Shop", "ShopPopup"}, {"Quests", "QuestBoard"}, {"Settings", "SettingsMenu"},
             {"Albums", "GlobalCollectionPopup"}, {"Driver", "PassportPopup"}}) {
        _game.Press(button);
        _game.Pass(1);
        EXPECT_TRUE(_game.Shows(popup)) << button;
        // Some buttons share a popup, such as Coins and Shop. If it stayed open, the check of the
        // later button would pass without that button doing anything.
        CloseAll();
    }
}

TEST_F(RoadTest, EachTrackLooksRight) {
    const struct {
        // WayOn is the picture of the signpost to the next story. It is empty for the tracks with
        // a single story, and these have a plain sign at both ends instead.
        std::string Name, FirstStop, SecondStop, LastStop, Game, WayOn;
        std::vector<std::string> Signs;
    } tracks[] = {
        {"fairytalesaga", "Departure", "Dining car", "Dawn", "Dice", "sagas/signpost disabled", {"\"start\""}},
        {"fairytalesaga^2", "High water", "Low bridge", "Open sea", "Balloons", "", {"\"start\"", "\"end\""}},
        {"fairytalesaga^3", "Hot rails", "Buffers", "One more stop", "Patches", "", {"\"start\"", "\"end\""}}};
    for (const auto& [name, firstStop, secondStop, lastStop, game, wayOn, signs] : tracks) {
        Show(name);
        _game.Pass(2);
        // CompareWithScreen returns an empty string if everything matches. An empty text in the
        // list means that nothing may be seen at that place, so the first stop must have no chest
        // and no time may be left to show.
        EXPECT_EQ(CompareWithScreen({{firstStop + "/Here/Object", "sagas/stop-here"}, {firstStop + "/Chest", ""},
                      {secondStop + "/Closed/Object", "padlock"}, {lastStop + "/Closed/Object", "padlock"},
                      {lastStop + "/Chest", "chests/epic-closed"}, {"Game/GameName", game},
                      {"Book/BookPicture", "sagas/book"}, {"Pieces/Words", "0/4"}, {"TimeLeft/Time", ""},
                      {"Signpost(Clone)/Next", wayOn}, {firstStop + "/Number", "1"}, {secondStop + "/Number", "2"},
                      {"Next/NextWord", ""}, {"Engine(Clone)/Object/Level", "23"},
                      {firstStop + "/Sign/Name", firstStop}, {secondStop + "/Sign/Name", secondStop}}),
            "")
            << name;
        EXPECT_EQ(Signs(), signs) << name;
        _game.CheckScreen("saga-road-" + Sagas()->CurrentTrack()->AssetName);
    }
    // Go to another track and back. Only the road of the chosen track may be visible.
    for (const auto& [button, shown, hidden] : {std::tuple("The Night Train", "Departure", "High water"),
             {"The Last Stop", "Hot rails", "Departure"}, {"The Night Train", "Departure", "Hot rails"}}) {
        // The loop above ends on the third track, so the first press already changes the road. In
        // the second and third passes, the hidden stop belongs to the road that was just left.
        _game.Press(button);
        _game.Pass(2);
        EXPECT_EQ(CompareWithScreen({{shown + std::string("/Here/Object"), "sagas/stop-here"},
                      {hidden + std::string("/Here/Object"), ""}}),
            "");
    }
    // The chosen track is in the middle and has the white button. The row wraps around, so the
    // last track is to the left of the first one. The bars separate the values of several widgets
    // with the same path.
    EXPECT_EQ(CompareWithScreen({{"Lane(Clone)/Face", "button-purple|button-white|button-purple"},
                  {"Face/Name", "The Last Stop|The Night Train|The Floating Stage"},
                  {"Lane(Clone)/Face/Icon",
                      "collections/icons/dynamic_collection_162|collections/icons/dynamic_collection_160|"
                      "collections/icons/dynamic_collection_161"}}),
        "");
}

TEST_F(RoadTest, StopNamesTheNextGame) {
    Show("fairytalesaga");
    CloseAll();
    EXPECT_EQ(CompareWithScreen({{"Game/GameName", "Dice"}, {"GamePictures/dice", "sagas/games/dice"}}), "");
    _game.skipsIdleFrames = true;
    // Eleven minutes are enough to reach the next change of game while the road stays open. The
    // picture of the old game must disappear along with its name.
    _game.Pass(11 * 60);
    EXPECT_EQ(CompareWithScreen({{"Game/GameName", "Classic"}, {"GamePictures/dice", ""},
                  {"GamePictures/classic", "sagas/games/classic"}}),
        "");
}

TEST_F(RoadTest, SkyOfAnotherTrackIsNeverShown) {
    const auto nightTrain = stage::Get<stage::Assets>().Load<stage::Sprite>("sagas/night-train-sky");
    int seen = 0;
    // Looks at what is really drawn in each frame, because a wrong sky may flash up for a single
    // frame between two checks. A sky that is completely transparent doesn't count.
    _game.afterFrame = [&] {
        for (const auto& item : stage::Get<stage::DrawList>().Items()) {
            const auto* const image = dynamic_cast<const stage::Image*>(item.graphic);
            if (image && image->GetSprite() == nightTrain && item.alpha * image->ShownColor().a > 0) ++seen;
        }
    };
    Show("fairytalesaga^2");
    EXPECT_EQ(seen, 0) << "frames with the wrong sky, coming from the lobby";
    _game.Press("The Last Stop");
    _game.Pass(1);
    EXPECT_EQ(seen, 0) << "frames with the wrong sky, coming from another track";
    // This is the counterpart to the checks for zero: if the night train's sky weren't found on
    // its own track, those checks would prove nothing.
    _game.Press("The Night Train");
    _game.Pass(1);
    EXPECT_GT(seen, 0) << "frames with the track's own sky";
    // The callback refers to local variables of this test, but the game belongs to the fixture and
    // outlives them.
    _game.afterFrame = {};
}

// The player sees the second story of the night train, and then chooses a track that has only one story.
TEST_F(RoadTest, TrackCanBeChosenWhileScrolling) {
    Show("fairytalesaga");
    // Both numbers are included, so this finishes stops 1 to 5. That is the whole first story, and
    // the ride goes on to the first stop of the second.
    GivePieces(Track("fairytalesaga"), 1, 5);
    CloseAll();
    Ride("Blank page");
    // Use the signposts to go to the first story, and on to the second again.
    _game.Press("Back");
    _game.Pass(3);
    EXPECT_EQ(CompareWithScreen({{"Next/NextWord", "next"}, {"Next/Lock", ""}}), "");
    const GameContentSagaTrack& other = Track("fairytalesaga", 2);
    // The player is at the second story, index 1, while the other track has only index 0. Without
    // this difference, the test wouldn't cover a story that the new track doesn't have.
    ASSERT_EQ(other.Stories.size(), 1u);
    constexpr double SecondsToLoad = 10;
    // Delays only the assets of the chosen track. The others arrive at once, so the road that is
    // already open is not affected.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [&other](const std::string& name) { return name.ends_with(other.AssetName) ? SecondsToLoad : 0; };
    // No time is passed between these two presses, so the track is changed while the road is still
    // on its way to the second story.
    _game.Press("Next");
    _game.Press("The Last Stop");
    // The book is pressed after 5 of the 10 seconds and checked one second later, so the road is
    // still loading both times.
    _game.Pass(SecondsToLoad / 2);
    EXPECT_TRUE(_game.TryPress("Book"));
    _game.Pass(1);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup())
        << "the book can't be opened before its road is loaded";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(RoadTest, BackButtonLeadsToTheLobby) {
    Show("fairytalesaga");
    // The first story has no story before it, so Back leaves the road. In the second story, it
    // would lead to the first one.
    _game.Press("Back");
    WaitForState(StateId::Lobby);
}

TEST_F(RoadTest, OpensWithinHalfASecond) {
    const double start = stage::Get<stage::Clock>().Time();
    // Calls ShowSaga directly and waits only for the state, so that the measured time contains
    // nothing but the opening of the road.
    Sagas()->ShowSaga("fairytalesaga");
    _game.WaitUntil([] { return IsIn(StateId::Saga); }, "the saga's road to open");
    EXPECT_LE(stage::Get<stage::Clock>().Time() - start, 0.5);
}

TEST_F(RoadTest, FinishedStopGrantsItsChest) {
    const GameContentSagaTrack& train = Track("fairytalesaga");
    Show("fairytalesaga");
    // A single piece goes straight into the inventory. The counter must follow while the road is
    // open, and one of four pieces doesn't finish the stop yet.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), {{"collectibles/160101", 1}}));
    EXPECT_EQ(CompareWithScreen({{"Pieces/Words", "1/4"}}), "");
    const auto place = [](const char* thing) {
        return stage::Get<stage::Scene>().Find(thing)->GetRect()->AnchoredPosition().x;
    };
    // The distance between the locomotive and its stop doesn't depend on how far the road has
    // scrolled, so it can be compared after the ride. The hills are remembered to see whether the
    // landscape moved.
    const float besideTheStop = place("Engine(Clone)") - place("Departure"), hills = place("Hills");
    GivePieces(train, 1, 2);
    CloseAll();
    const auto height = [] {
        return stage::Get<stage::Scene>().Find("Engine(Clone)")->GetRect()->AnchoredPosition().y;
    };
    float lowest = height(), highest = lowest;
    // The height is followed in every frame, since the heights at the start and the end of the
    // ride could be equal even if the rails go up and down between them.
    _game.afterFrame = [&] {
        lowest = std::min(lowest, height());
        highest = std::max(highest, height());
    };
    Ride("Compartment seven");
    // Must be cleared before the test ends, because the callback uses local variables. It also
    // keeps the later celebration out of the measured heights.
    _game.afterFrame = {};
    EXPECT_GT(highest - lowest, 10) << "the locomotive must follow the waves of the rails";
    EXPECT_NEAR(place("Engine(Clone)") - place("Compartment seven"), besideTheStop, 1);
    EXPECT_NE(place("Hills"), hills) << "the landscape passes by";
    const auto chests = [this] { return practice::Held(_game.OnServer(), "chests/copper"); };
    const auto before = chests();
    GivePieces(train, 3, 3);
    // Checked before the celebration is awaited: the server grants the chest at once, and the road
    // only shows it afterwards.
    EXPECT_GT(chests(), before);
    CloseAll();
    // Takes pictures of six seconds of the celebration if the environment variable PICTURES is
    // set. Counting from 100 gives all numbers three digits, so the files sort in the order of the
    // frames.
    for (int i = 0; i < 60 && std::getenv("PICTURES"); ++i) {
        _game.TakePicture("saga-ride-" + std::to_string(100 + i));
        _game.Pass(0.1);
    }
    // The chest is a shadow at first, and fills with its colours while the screen is dark.
    const stage::Object& chest = *stage::Get<stage::Scene>().Find("Grains");
    // Counts the pixels with a strong red part in the texture that the chest is drawn with. The
    // number rises as the shadow fills with colours. The mesh must have at least one run, so this
    // is called only while the chest is seen.
    const auto colors = [&] {
        stage::Mesh mesh;
        chest.Find<stage::TextureImage>()->Build(mesh, 1);
        const auto pixels = mesh.Runs.front().texture->Pixels();
        return std::ranges::count_if(pixels, [](stage::Pixel pixel) { return pixel.r > 100; });
    };
    _game.WaitUntil([&] { return IsSeen(chest); }, "the chest to grow");
    const auto atFirst = colors();
    auto atLast = atFirst;
    float darkness = 0;
    // This condition also takes measurements. As long as the chest is seen, each call overwrites
    // the last ones, so what remains describes the chest and the darkness just before it
    // disappeared.
    const auto isFull = [&] {
        if (!IsSeen(chest)) return true;
        atLast = colors();
        darkness = stage::Get<stage::Scene>().Find("Dark")->Find<stage::Image>()->GetColor().a;
        return false;
    };
    _game.WaitUntil(isFull, "the chest to fly to its counter");
    EXPECT_GT(atLast, atFirst + 100);
    EXPECT_GT(darkness, 0.3f);
    Ride("Tunnel song");
    // Read the road before CheckScreen changes the size of the screen, which builds the road again.
    EXPECT_EQ(CompareWithScreen({{"Compartment seven/Chest", ""}, {"Compartment seven/Done/Object", "sagas/stop-done"},
                  {"Compartment seven/Here/Object", ""}, {"Tunnel song/Here/Object", "sagas/stop-here"},
                  {"Tunnel song/Chest", "chests/rare-closed"}, {"Prize/PrizeChest", "chests/rare-closed"},
                  {"Dawn/Closed/Object", "padlock"}, {"Pieces/Words", "0/6"}, {"Next/Lock", "padlock"}}),
        "");
    _game.CheckScreen("saga-road-middle");
}

TEST_F(RoadTest, FinishedStoryLeadsToTheNext) {
    Show("fairytalesaga");
    // Counts everything beside the first tree, which is the scenery of the story. If a change of
    // story left the old scenery standing, the number would be higher after coming back.
    const auto scenery = [] { return stage::Get<stage::Scene>().Find("Tree(Clone)")->Parent()->ChildCount(); };
    const std::size_t trees = scenery();
    GivePieces(Track("fairytalesaga"), 1, 5);
    CloseAll();
    Ride("Blank page");
    EXPECT_EQ(CompareWithScreen({{"Face/Name", "Return Post"}, {"Back/Object", "back"}}), "")
        << "the track's next story";
    // The second story is the last one, so only its end has a plain sign. The signpost at its
    // start leads back to the first story.
    EXPECT_EQ(Signs(), std::vector<std::string>{"\"end\""});
    _game.CheckScreen("saga-road-next-story");
    _game.Press("back");
    _game.Pass(3);
    EXPECT_EQ(CompareWithScreen({{"Next/Lock", ""}, {"Next/NextWord", "next"}}), "") << "this story is finished";
    EXPECT_EQ(scenery(), trees) << "only this story's scenery may stand there";
    // The track's button keeps the name of the second story, and the book tells it.
    _game.Press("Next");
    _game.Pass(3);
    _game.Press("Book");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Head/Title", "RETURN POST"}, {"Paper/Stop", "BLANK PAGE"}}), "");
    CloseAll();
    // The player is in the second story, where the Back button would go to the first story and not
    // to the lobby.
    Sagas()->GoToLobbyState({});
    WaitForState(StateId::Lobby);
    // Here another track is opened from the lobby. The button of the night train must still have
    // the name of the second story, although its own road isn't shown.
    Show("fairytalesaga^2");
    EXPECT_EQ(CompareWithScreen({{"Face/Name", "Return Post"}}), "");
}

// The player leaves the road while a chest is still filling. Afterwards, popups that wait while the player is busy must
// still open.
TEST_F(RoadTest, LeavingDuringACelebrationKeepsTheChest) {
    Show("fairytalesaga");
    // Stops 1 and 2 are finished in a ride of their own. The locomotive then waits at the third
    // stop, and the next celebration is the one with the chest.
    GivePieces(Track("fairytalesaga"), 1, 2);
    CloseAll();
    Ride("Compartment seven");
    GivePieces(Track("fairytalesaga"), 3, 3);
    CloseAll();
    // The screen gets dark while the chest fills, so this is the moment to leave.
    _game.WaitFor("Dark");
    EXPECT_EQ(CompareWithScreen({{"Compartment seven/Chest", ""}, {"Compartment seven/Done/Object", ""}}), "")
        << "the chest fills elsewhere";
    _game.Press("Back");
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    // The chest must reach the player's own count even though its celebration was cut short.
    _game.WaitUntil([] { return Game::Held(ItemType::Chest) == 3; }, "the new chest, beside the two from the start");
    Game::GetService<IPopupService>()->Show(
        Game::GetService<IControllerFactory>()->Create<WeekendRacePopupController>(), {.WaitsWhileBusy = true});
    _game.WaitFor("WeekendRacePopup");
}

TEST_F(RoadTest, RideEndsAtTheLastStop) {
    Show("fairytalesaga^3");
    _game.Pass(2);
    _game.CheckScreen("saga-before-the-end-of-the-line");
    EXPECT_TRUE(_game.Shows("EndLock"));
    // The track has three stops, so this finishes all of it and there is no further stop to ride
    // to.
    GivePieces(*Sagas()->CurrentTrack(), 1, 3);
    CloseAll();
    EXPECT_FALSE(_game.CanPress(*stage::Get<stage::Scene>().Find("Book"))) << "the celebration can't be interrupted";
    // Ride isn't used here because it closes all popups at its end. That would hide a popup that
    // opened by itself, and the test must notice one.
    _game.WaitUntil([] { return !Sagas()->NextCelebration(); }, "the ride to the last stop");
    _game.Pass(5);
    // Read the road before CheckScreen changes the size of the screen, which builds the road again.
    EXPECT_EQ(CompareWithScreen({{"One more stop/Done/Object", "sagas/stop-done"}, {"One more stop/Chest", ""},
                  {"Pieces/Words", "6/6"}}),
        "");
    EXPECT_FALSE(_game.Shows("EndLock"));
    _game.CheckScreen("saga-end-of-the-line");
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
    // The book was blocked during the celebration and must work again after it.
    EXPECT_TRUE(_game.TryPress("Book"));
}

class SagasLevelTest : public SagaPlayer {
protected:
    // Level 20 is the limit between the two tracks: it is just enough for the night train and one
    // too low for the second track, which asks for 21.
    SagasLevelTest() : SagaPlayer(20) {}
};

// The player can look at the track, but not play there.
TEST_F(SagasLevelTest, TrackAboveThePlayersLevelIsLocked) {
    Show("fairytalesaga^2");
    _game.Pass(2);
    EXPECT_TRUE(_game.Shows("Level 21"));
    // The stop must not react to a press, so no button to play can appear either.
    EXPECT_FALSE(_game.TryPress("High water"));
    EXPECT_FALSE(_game.Shows("Play"));
    _game.CheckScreen("saga-road-locked");
    _game.Press("The Night Train");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("Locked")) << "the track opens at the player's level";
}

// Starts on a Sunday, ten minutes before the weekend's saga ends.
class WeekendEndTest : public SagaPlayer {
protected:
    // Friday morning is 11:50 here, and 60 hours later it is 23:50 on Sunday. The saga ends at
    // midnight.
    WeekendEndTest() : SagaPlayer(19, FridayMorning + std::chrono::days(2) + std::chrono::hours(12)) {}
};

TEST_F(WeekendEndTest, WeekendRoadClosesWhenTheSagaEnds) {
    Show("weekendsaga");
    _game.Pass(2);
    EXPECT_TRUE(_game.Shows("TimeLeft"));
    _game.CheckScreen("saga-road-weekend");
    // The time left depends on all steps before it: six seconds of the ten minutes have passed by
    // now. Another wait above would change the expected 09m 54s.
    EXPECT_EQ(CompareWithScreen({{"Book/BookPicture", "sagas/weekend-book"}, {"Game/GameName", "Icicles"},
                  {"TimeLeft/Time", "09m 54s"}, {"Friday noon/Tag/Snow", "sagas/tags/snow"}, {"Tag/Standard", ""}}),
        "");
    // Goes beyond the end of the saga. Nothing is pressed, so the road has to close by itself.
    _game.Pass(11 * 60);
    EXPECT_TRUE(IsIn(StateId::Lobby));
}

TEST_F(WeekendEndTest, InvitationClosesWhenTheSagaEnds) {
    Game::GetService<IPopupService>()->Show(
        Game::GetService<IControllerFactory>()->Create<WeekendRacePopupController>());
    _game.WaitFor("WeekendRacePopup");
    _game.Pass(1);
    // Three seconds have passed since the start, including the one above, so 09m 57s of the ten
    // minutes are left.
    EXPECT_EQ(CompareWithScreen({{"Paper/Left/Time", "09m 57s"}}), "");
    _game.skipsIdleFrames = true;
    _game.Pass(11 * 60);
    EXPECT_FALSE(_game.Shows("WeekendRacePopup"));
}

// Starts on a Saturday at 14:30, ten minutes before the weekend's saga changes its game.
class WeekendGamesTest : public SagaPlayer {
protected:
    WeekendGamesTest() : SagaPlayer(19, FridayMorning + std::chrono::hours(26) + std::chrono::minutes(40)) {}
};

TEST_F(WeekendGamesTest, SignsOfTheStopsFollowTheGame) {
    Show("weekendsaga");
    CloseAll();
    EXPECT_EQ(CompareWithScreen({{"Game/GameName", "Icicles"}, {"Friday noon/Tag/Snow", "sagas/tags/snow"}}), "");
    _game.skipsIdleFrames = true;
    // Passes the change of game at 14:40 by one minute. After it, no stop may keep a snow tag.
    _game.Pass(11 * 60);
    EXPECT_EQ(CompareWithScreen({{"Game/GameName", "Classic"}, {"Tag/Snow", ""},
                  {"Friday noon/Tag/Standard", "sagas/tags/standard"}}),
        "");
}

// Starts on a Saturday at 13:50, when no album event is running.
class WeekendTest : public SagaPlayer {
protected:
    WeekendTest() : SagaPlayer(19, FridayMorning + std::chrono::hours(26)) {}
};

TEST_F(WeekendTest, AlbumOpensAtTheWeekendsPage) {
    // Marks the guide to the collection as completed, so that it doesn't get in the way when the
    // album opens.
    Game::GetFeature<TooltipFeature>()->MarkGuideCompleted("gc_collection");
    Show("weekendsaga");
    _game.Press("Albums");
    _game.WaitFor("Hand Luggage");
    EXPECT_FALSE(_game.Shows("Harbour Tea")) << "Harbour Tea is on another page";
    _game.Pass(1);
    _game.CheckScreen("album-weekend");
}

class ComingSoonTest : public SagaPlayer {
protected:
    ComingSoonTest() : SagaPlayer(23, FridayMorning, {"--coming-soon"}) {}
};

TEST_F(ComingSoonTest, LastStopCanBeMarkedComingSoon) {
    Show("fairytalesaga^3");
    _game.Pass(2);
    const auto& stops = Sagas()->CurrentTrack()->Stories.back().Levels;
    // Only the last stop of the track gets the mark. The first one is checked too, to see that the
    // option doesn't mark all of them.
    EXPECT_TRUE(stops.back().ComingSoon);
    EXPECT_FALSE(stops.front().ComingSoon);
    EXPECT_EQ(CompareWithScreen({{"One more stop/Soon/Object", "Soon"}, {"Buffers/Soon/Object", ""}}), "");
    _game.CheckScreen("saga-coming-soon");
    // Complete all other stops, so that the player moves to the last one. In the book, the player can turn to this
    // stop, but not beyond it.
    GivePieces(*Sagas()->CurrentTrack(), 1, static_cast<int>(stops.size()) - 1);
    CloseAll();
    _game.WaitUntil([] { return !Sagas()->NextCelebration(); }, "the ride to end");
    _game.Pass(5);
    _game.Press("Book");
    // Turns one page back and then forward again. This shows that the last stop can be reached by
    // turning pages, and that the button to go further is gone there.
    _game.Press("Before");
    _game.Pass(1);
    _game.Press("After");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("After"));
    _game.PressKey(stage::Key::Escape);
    _game.Pass(1);
    // The popup with the jigsaws doesn't lead to this stop at all.
    _game.Press("Buffers");
    _game.WaitFor("EpisodeCollectionPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Buffers"}, {"Before/Arrow", "chevron"}, {"After/Arrow", ""}}), "");
}

// System users can play the weekend's saga on any day.
TEST(SystemUsersSagaTest, WeekendSagaCanBePlayedOffSeason) {
    // The game starts on a Wednesday, far from any weekend, so the saga is open only because the
    // player is a system user.
    Game game{{}, "assets",
        {.start = std::chrono::sys_days{std::chrono::January / 3 / 2024}, .seed = 1, .level = 19, .isSystem = true}};
    game.EnterLobby(2);
    const auto sagas = Game::GetFeature<SagaFeature>();
    sagas->ShowSaga("weekendsaga");
    game.WaitUntil([] { return IsIn(StateId::Saga); }, "the saga's road to open");
    Game::GetFeature<RoomFeature>()->JoinRoom(sagas->CurrentTrack()->Room->Id);
    game.WaitFor("Buy 2");
    // Leaves the game some time to send the player away, so that the check doesn't pass just
    // because the room has only now appeared.
    game.Pass(10);
    EXPECT_TRUE(IsIn(StateId::Room));
}

TEST_F(WeekendEndTest, RoundCanBeFinishedAfterTheSagaEnds) {
    Join(Track("weekendsaga").Room->Id);
    // The cards are bought about one minute before the saga ends. The 100 seconds after that go
    // past the end, and the player must still be in the room.
    _game.Pass(9 * 60);
    _game.Press("Buy 2");
    _game.Pass(100);
    EXPECT_TRUE(IsIn(StateId::Room));
    // Gives the round up to eight more minutes, but stops as soon as the player leaves the room.
    for (int minutes = 0; minutes < 8 && IsIn(StateId::Room); ++minutes) _game.Pass(60);
    // Several popups may follow one another after the round, so they are closed again and again,
    // with ten seconds between, until the lobby appears. The limit of 20 keeps a popup that never
    // closes from blocking the test.
    for (int i = 0; i < 20 && !IsIn(StateId::Lobby); ++i) CloseAll(), _game.Pass(10);
    EXPECT_TRUE(IsIn(StateId::Lobby));
}

TEST_F(RoadTest, ScrollingStopsAtTheEndsOfTheStory) {
    Show("fairytalesaga^2");
    auto& road = *stage::Get<stage::Scene>().Root().FindInChildren<ParallaxScrollView>();
    const auto placeOfHills = [] { return stage::Get<stage::Scene>().Find("Hills")->GetRect()->AnchoredPosition().x; };
    // The speeds are high enough to reach either end within a second. The road goes to its
    // greatest offset first and then all the way back, so the hills have a long way to move in
    // both passes.
    for (const float speed : {-1e5f, 1e5f}) {
        const float before = placeOfHills();
        road.SetVelocity({speed, 0});
        _game.Pass(1);
        // The values must be exactly equal: the road stops at its limit and doesn't swing past it
        // or end just before it.
        EXPECT_EQ(road.Offset(), speed < 0 ? road.MostOffset() : road.LeastOffset());
        EXPECT_NE(placeOfHills(), before) << "the landscape must move with the road";
    }
}

// The row of tracks at the bottom wraps around: the first track follows the last one.
TEST_F(RoadTest, TrackButtonsMoveByOneAndKeepTheirOrder) {
    Show("fairytalesaga^2");
    const auto current = [] { return Sagas()->CurrentTrack()->Stories[0].Name; };
    EXPECT_EQ(current(), "The Floating Stage");
    // Each name is the right neighbour of the one before, so the row keeps moving in one direction
    // and passes from the last track to the first on the way.
    for (const char* const next : {"The Last Stop", "The Night Train", "The Floating Stage", "The Last Stop"}) {
        _game.Press(next);
        // A double press must move the row by only one place.
        _game.TryPress(next);
        _game.Pass(1);
        EXPECT_EQ(current(), next);
    }
    // The Last Stop is chosen now, and this track is to its left, so the row moves in the other
    // direction for the first time.
    _game.Press("The Floating Stage");
    _game.Pass(1);
    EXPECT_EQ(current(), "The Floating Stage") << "the row must move back, too";
    const auto& buttons = stage::Get<stage::Scene>().Find("Lanes")->Find<CarouselView>()->ButtonViews();
    // The chosen track's button is in the middle of the list, so this is its left neighbour. With
    // five buttons, for example, the middle is index 2 and this is index 1.
    const stage::RectTransform& beside = *buttons[buttons.size() / 2 - 1]->GetRect();
    const float size = beside.LocalScale().x;
    // The neighbour must be drawn smaller than full size. Otherwise a hover effect that sets the
    // scale to 1 would go unnoticed below.
    EXPECT_LT(size, 1);
    stage::Get<stage::Input>().FeedMouseMove(stage::Camera::WorldToScreen(beside.Position()));
    _game.Pass(1);
    EXPECT_EQ(beside.LocalScale().x, size) << "hovering must not change the button's size";
}

}  // namespace
}  // namespace Engine
