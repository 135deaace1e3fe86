// Tests the lobby as players see it: what it shows, where it leads, and where it opens after a restart.
#include <filesystem>
#include <random>

#include "content/gcContinentRoom.pb.h"
#include "content/gcMain.pb.h"
#include "content/gcRoom.pb.h"
#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/net/client_version.h"
#include "framework/states/fsm.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby_screen/postcard_view.h"
#include "game/player/user_level_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "game/shell/steps.h"
#include "practice/levels.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/effects.h"
#include "stage/screen/image.h"
#include "stage/screen/painter.h"
#include "stage/screen/screen_changes.h"
#include "stage/screen/surface.h"
#include "stage/system/device.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Starts each test with a new guest whose lobby has finished opening. The tests then act through
// buttons or the features, and compare the result with what is on the screen.
class LobbyTest : public testing::Test {
protected:
    LobbyTest() {
        _game.Press("Guest");
        WaitForLobby();
    }
    // The button appears before the lobby has come to rest, so some time passes after it. Call
    // this again after each return to the lobby and after each restart.
    void WaitForLobby() {
        _game.WaitFor("WorldTour");
        _game.Pass(1.5);
    }
    // Looks the feature up at every call, so it also works after StartAgain. The reference is
    // const: tests that change the lobby get the feature from Game.
    static const LobbyRoomFeature& Lobby() { return *Game::GetFeature<LobbyRoomFeature>(); }
    // Looks only at the direct children of the root, and counts hidden ones too. A name that
    // occurs twice is listed twice, which is how ExpectOneContinent notices a screen that was left
    // behind.
    static std::vector<std::string> ScreensNamed(const std::string& beginning) {
        std::vector<std::string> names;
        const stage::Object& root = stage::Get<stage::Scene>().Root();
        for (std::size_t i = 0; i < root.ChildCount(); ++i)
            if (root.Child(i)->Name().starts_with(beginning)) names.push_back(root.Child(i)->Name());
        return names;
    }
    // 0 refuses the next attempt to join a room, 1 loses its answer, and 2 delays it. Higher
    // numbers change nothing, so a caller can choose how often joining is disturbed.
    void DisturbJoining(unsigned how) {
        if (how == 0) _game.server.RefuseNext("join_room", 1);
        if (how == 1) _game.server.DropNextAnswer("join_room");
        if (how == 2) _game.server.DelayNext("join_room", 2);
    }
    // Alerts may follow each other, so it waits after each one and looks again before it returns.
    void CloseAlerts() {
        _game.Pass(1);
        while (_game.Shows("DefaultSystemAlert")) _game.Press("Close"), _game.Pass(1);
    }
    // At any time, there must be one deck of postcards and one background, both of the current continent.
    void ExpectOneContinent() {
        // A second deck would be that of a continent which the player has already left.
        EXPECT_EQ(ScreensNamed("PostcardNavigationWidget").size(), 1u);
        // Comparing the whole list finds both a wrong background and an additional one.
        EXPECT_EQ(ScreensNamed("ContinentBg"),
            std::vector<std::string>{"ContinentBg" + std::to_string(Lobby().Continent().Id)});
        auto* const background =
            stage::Get<stage::Scene>().Find("ContinentBg" + std::to_string(Lobby().Continent().Id));
        EXPECT_EQ(background->Descendant("Scenery")->GetRect()->LocalScale().x, 1)
            << "the background must not stay enlarged";
        EXPECT_EQ(Game::GetService<SoundService>()->GetCurrentMusicClip(), "music_Lobby_theme");
        EXPECT_TRUE(_game.Shows(Lobby().Continent().Name)) << _game.ReadScreen();
        // The counter must show what the inventory holds, in the same format, so a counter that
        // missed a change is noticed.
        const auto coins = Game::Held(ItemType::Coins);
        EXPECT_TRUE(_game.Shows(CurrencyUtils::FormatCurrencyDefault(coins, 10000))) << _game.ReadScreen();
    }

    Game _game;
};

TEST_F(LobbyTest, LobbyReopensAtLastPlayedRoom) {
    // Starting the game and entering the lobby must not have reported errors.
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
    _game.CheckScreen("lobby");
    // CompareWithScreen gives an empty string if everything matches. In the table, an empty text
    // means that nothing of this kind is shown, and "|" separates several matches. One of six
    // collected souvenirs fills the bar to 1/6, or 0.166667.
    EXPECT_EQ(CompareWithScreen({{"Continent/ContinentName", "Lantern Coast"}, {"Continent/TourIcon", "tourIcon_1"},
                  {"Continent/Pieces", "0/6"}, {"Jigsaw/Coast", "collections/piece"}, {"Jigsaw/Dunes", ""},
                  {"Collection/Tier", "1"}, {"Collection/Collected", "1/6"},
                  {"Object/CollectedBar", "bar-gold filled to 0.166667"}, {"Cards/The Harbour Light", "postcard"},
                  {"Cards/The Harbour Light/Picture", "lobby/places/harbour-light"},
                  {"Cards/The Harbour Light/Guest", "hosts/b7"}, {"RightEdge/Name", "The Dice Cellar|Lemon Steps"},
                  {"RightEdge/Host", "hosts/i22|hosts/o62"}, {"Locked/Level", "Level 11|Level 8|Level 5"},
                  {"LeftPlace/LeftArrow/Disc", "lobby/arrow"}, {"RightPlace/RightArrow/Disc", "lobby/arrow"},
                  {"Player/News", ""}, {"TournamentLobbyIcon/Place", ""}, {"Inbox/Badge", ""}, {"Friends/Badge", ""},
                  {"Shop/Badge", ""}}),
        "");
    for (const std::string category : {"NewRooms", "Tours", "WorldTour"}) {
        _game.Press(category);
        _game.Pass(1);
        _game.CheckScreen("lobby-" + category);
        if (category == "WorldTour") {
            EXPECT_EQ(CompareWithScreen({{"Continent1/Name", "Lantern Coast"}, {"Continent1/Frame", "focus-gold"},
                          {"Continent2/Frame", ""},
                          {"Bar/Progress",
                              "bar-gold filled to 0.0123457|bar-gold filled to 0|bar-gold filled to 0|"
                              "bar-gold filled to 0"}}),
                "");
            // The recorder must exist before the press, or it would miss the sound.
            SoundRecorder sounds(_game);
            _game.Press("Continent2");
            _game.Pass(1);
            EXPECT_TRUE(sounds.Heard("sfx_Lobby_Continent_switch"));
            const auto sizeOf = [](const char* continent) {
                return stage::Get<stage::Scene>().Find(continent)->Descendant("Scenery")->GetRect()->LocalScale().x;
            };
            EXPECT_GT(sizeOf("Continent2"), 1) << "the chosen continent is larger";
            EXPECT_EQ(sizeOf("Continent1"), 1);
            EXPECT_EQ(CompareWithScreen({{"Continent1/Frame", ""}, {"Continent2/Frame", "focus-gold"},
                          {"Continent/ContinentName", "Sugar Dunes"}, {"Scenery", "continents/sugar-dunes"}}),
                "");
            // Goes back to the first continent, because the rest of the test needs its first room
            // in front.
            _game.Press("Continent1");
        }
        _game.Press("CloseCategory");
        _game.Pass(1);
    }
    const auto* const chosen = stage::Get<stage::Scene>().Root().Descendant("WorldTour")->Descendant("Words");
    EXPECT_FALSE(chosen->Find<stage::Shadow>()->IsEnabled()) << "the selected button's dark text must have no shadow";
    _game.Press("Play");
    // Joining involves the server and a change of state, so the test waits for the result and
    // doesn't assume a duration.
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->RoomId, 1);
    _game.Pass(2);

    Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
    WaitForLobby();
    ExpectOneContinent();
    SoundRecorder sounds(_game);
    _game.Press("RightArrow");
    // Both edges of a room's postcard contain its name, but only one may be visible. Otherwise the name would appear
    // twice while the postcard moves to the front.
    stage::Get<stage::Scene>().Root().ForEach([](stage::Object& object) {
        // Runs directly after the press, before any time passes, so it sees the cards at the start
        // of their movement. The two children must differ: both visible or both hidden is wrong.
        if (object.Name() != "Edges" || !object.IsActiveInHierarchy()) return;
        EXPECT_NE(object.Child(0)->IsActive(), object.Child(1)->IsActive());
    });
    _game.Pass(0.5);
    EXPECT_TRUE(sounds.Heard("sfx_Generic_card_flip"));
    // Lemon Steps is still locked for a new player, so its card shows the level at which it opens
    // and has no Play button.
    EXPECT_EQ(CompareWithScreen({{"Header/Words/Title", "Lemon Steps"}, {"Header/Play", ""},
                  {"Collection/Collected", "0/6"}, {"LeftPlace/LeftArrow/Disc", "lobby/arrow"},
                  {"Object/UnlockHint", "Opens at level 20|Opens at level 8|Opens at level 5"},
                  {"LeftEdge/Name", "The Harbour Light"}, {"RightEdge/Name", "The Captain's Table|The Dice Cellar"},
                  {"Cards/The Captain's Table", "postcard-gold"}}),
        "");
    for (const auto& [ribbon, souvenirs] :
        {std::pair("Collection", "The Gardener's Apron"), {"Continent", "Lantern Coast by Heart"}}) {
        // Each ribbon must open the list of its own souvenirs, which is recognized by the name of
        // one of them.
        _game.Press(ribbon);
        _game.WaitFor(souvenirs);
        _game.Press("Close");
        _game.Pass(1);
    }

    _game.StartAgain();
    WaitForLobby();
    // The player looked at Lemon Steps last, but played in The Harbour Light. The room that was
    // played decides where the lobby opens.
    EXPECT_EQ(Lobby().RoomId(), 1);
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open again");
}

// The player has played on the first two continents, and can enter the third.
TEST(LobbyLevels, EachContinentAndRoomShowsItsOwnProgress) {
    Game game({}, "assets", {.seed = 1, .level = 30});
    game.EnterLobby(1);
    // The whole first set of a room on the second continent, and two souvenirs of its second set.
    for (const int id : {110101, 110102, 110103, 110104, 110105, 110106, 110201, 110202})
        practice::Grant(game.OnServer(), {{"collectibles/" + std::to_string(id), 1}});
    // The souvenirs were granted on the server behind the client's back, so a restart is needed to
    // load them.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Press("WorldTour");
    game.Pass(1);
    // The eight granted souvenirs fill the second bar to 0.133333, which is 8 of 60. The first
    // stays at 1 of 81, or 0.0123457.
    EXPECT_EQ(CompareWithScreen({{"Bar/Progress",
                  "bar-gold filled to 0.0123457|bar-gold filled to 0.133333|bar-gold filled to 0|"
                  "bar-gold filled to 0"}}),
        "");
    Game::GetFeature<LobbyRoomFeature>()->SetContinent(2, 10);
    game.WaitFor("The Patchwork");
    game.Pass(1);
    // The first set is complete, so the card has moved on to the second tier, of which two
    // souvenirs are there.
    EXPECT_EQ(CompareWithScreen({{"Collection/Tier", "2"}, {"Collection/Collected", "2/6"}}), "");
    // This time the grant is also deposited in the client's inventory, so the open lobby must
    // count the third souvenir without a restart.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(game.OnServer(), {{"collectibles/110203", 1}}));
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Collection/Tier", "2"}, {"Collection/Collected", "3/6"}}), "");
    // The bottom bar marks the category of the continent.
    game.Press("CloseCategory");
    // The first round checks the continent chosen above, which belongs to the world tour. Then the
    // test moves to continent 5, which belongs to the tours, and checks again.
    for (const bool isOnTour : {false, true}) {
        game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"WorldTour/Current", isOnTour ? "" : "button-white"},
                      {"Tours/Current", isOnTour ? "button-white" : ""}}),
            "");
        Game::GetFeature<LobbyRoomFeature>()->SetContinent(5, LobbyRoomFeature::NoRoom);
    }
    // The next start shows the room in which the player was last, even if the server doesn't name it.
    game.server.quirks.change = [](google::protobuf::Message& message) {
        // The function sees messages of several types, and the cast gives null for all but the
        // wanted one. Without the server's last room, the game has to know the room from
        // elsewhere.
        if (auto* const answer = dynamic_cast<pellavo::UserStateGetBeforeResponse*>(&message))
            answer->mutable_base_info()->clear_last_visited_room();
    };
    // Room 11 differs from the room 10 chosen before, and the player enters it, so the final check
    // can't pass with an older choice.
    Game::GetFeature<LobbyRoomFeature>()->SetContinent(2, 11);
    game.Pass(1);
    game.Press("Play");
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    game.Pass(1);
    Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
    game.WaitFor("WorldTour");
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(1);
    EXPECT_EQ(Game::GetFeature<LobbyRoomFeature>()->RoomId(), 11);
}

TEST_F(LobbyTest, EveryRewardHasACounterToFlyTo) {
    const auto flights = Game::GetFeature<CurrencyAnimationEffectFeature>();
    for (const ItemType type : {ItemType::Coins, ItemType::Trophies, ItemType::MinigameToken, ItemType::CarAvatar})
        EXPECT_TRUE(flights->TryGetCurrencyTarget(type)) << stage::EnumName(type);
    // The items are granted without being shown, so their counters still have something to count
    // when the animation runs below.
    const auto won = Game::GetService<InventoryBingoService>()->Grant(
        practice::MakeItems({{"aces", 300}, {"voucherCents", 325}, {"wheels/high", 300}}));
    for (const ItemType type : {ItemType::Ace, ItemType::Voucher, ItemType::Wheel}) {
        const auto visitor = flights->TryGetCurrencyTarget(type);
        // An assertion, because the next lines dereference both pointers. These three types have
        // no permanent counter: theirs is hidden until something flies to it.
        ASSERT_TRUE(visitor && visitor->ShownMeanwhile) << stage::EnumName(type);
        EXPECT_FALSE(visitor->ShownMeanwhile->IsActive());
        visitor->ShownMeanwhile->Show();
        visitor->CurrencyCountingAnimation(type == ItemType::Voucher ? 325 : 300, 0.1f, {});
    }
    _game.Pass(0.5);
    // $5.25 is 200 cents more than the 325 granted here, so the counter must show the player's
    // balance and not just the gain.
    EXPECT_EQ(CompareWithScreen({{"Vouchers/Look/Amount", "$5.25"}}), "");
    _game.CheckScreen("lobby-visitors");
}

TEST_F(LobbyTest, OpenCategoryFitsAfterRotation) {
    auto& surface = stage::Get<stage::Surface>();
    // The category is opened in portrait and the screen then becomes wider but lower, so a list
    // that kept its old layout could leave Continent4 out of reach.
    surface.Resize(1080, 1920);
    _game.Press("WorldTour");
    _game.Pass(1);
    surface.Resize(2048, 1536);
    _game.Pass(0.5);
    EXPECT_TRUE(_game.CanPress(*stage::Get<stage::Scene>().Find("Continent4")));
}

TEST_F(LobbyTest, RoomsOpenByDateAndClientVersion) {
    constexpr std::int64_t Hour = 3'600'000;
    const int version = ClientVersionUtils::VersionCode();
    const std::int64_t now = std::chrono::floor<std::chrono::milliseconds>(
        Game::GetService<ServerTimeService>()->GetUtcTime().time_since_epoch())
                                 .count();
    // Both flags are needed in the table only for "open early", whose dates are the same as those
    // of "open elsewhere". The flags alone make the difference between closed and open.
    const std::map<std::string, bool> early{
        {"early_access_all_mobile_platforms", true}, {"early_access_mobile_loyalty", true}};
    // The last three fields are the expected answers for available, shown and playable. Times are
    // in milliseconds, and the cases at 47 and 49 hours lie on both sides of the limit for
    // announcing a room. No closing time means no end, but no opening time means not available. A
    // room that closed a millisecond ago is unavailable though still playable, so callers must ask
    // both. The oldest version is inclusive, and "soon", which is not a number, sets no limit.
    const struct {
        const char* what;
        std::int64_t opensEarly, opens, closes;
        std::string oldestVersion, newestVersion;
        std::map<std::string, bool> flags;
        bool isAvailable, isShown, isOpen;
    } Cases[] = {
        {"open", 0, now - Hour, 0, "", "", {}, true, true, true},
        {"announced", 0, now + 47 * Hour, 0, "", "", {}, true, true, false},
        {"too far away", 0, now + 49 * Hour, 0, "", "", {}, true, false, false},
        {"without a date", 0, 0, 0, "", "", {}, false, false, false},
        {"over", 0, now - Hour, now - 1, "", "", {}, false, false, true},
        {"open elsewhere", now - Hour, now + Hour, 0, "", "", {}, true, true, false},
        {"open early", now - Hour, now + Hour, 0, "", "", early, true, true, true},
        {"for this version on", 0, now - Hour, 0, std::to_string(version), "", {}, true, true, true},
        {"for newer clients", 0, now - Hour, 0, std::to_string(version + 1), "", {}, false, false, false},
        {"for older clients", 0, now - Hour, 0, "", std::to_string(version - 1), {}, false, false, false},
        {"for any client", 0, now - Hour, 0, "soon", "", {}, true, true, true},
    };
    for (const auto& room : Cases) {
        SCOPED_TRACE(room.what);
        Game::GetService<ABTestingService>()->InitFlags(room.flags);
        // A room's record is made from two messages. Both are declared before it, so they outlive
        // it.
        pellavo::ContinentRoom row;
        row.set_id(1);
        row.set_room_type(static_cast<int>(RoomType::Standard));
        pellavo::Room newer;
        newer.set_webappopensat(room.opensEarly);
        newer.set_allplatformsopensat(room.opens);
        newer.set_allplatformsclosesat(room.closes);
        // A client below this limit doesn't get to see the room at all. The `upgrade` limit, used
        // in NewerRoomsTest, leaves the room visible and leads to the update.
        newer.mutable_minclientversions()->set_blacklist(room.oldestVersion);
        newer.set_maxclientversion(room.newestVersion);
        const GameContentRoom record(row, newer);
        EXPECT_EQ(Lobby().IsRoomAvailable(record), room.isAvailable);
        EXPECT_EQ(Lobby().IsRoomShowable(record), room.isShown);
        EXPECT_EQ(Lobby().IsRoomPlayable(record, true), room.isOpen);
    }
}

TEST(NewerRoomsTest, LeadToTheUpdate) {
    // The function given to the constructor changes the server before the game asks it for the
    // content. A change made after the start would come too late.
    Game game([](Game& starting) {
        starting.server.quirks.change = [](google::protobuf::Message& message) {
            auto* const content = dynamic_cast<pellavo::GameContent*>(&message);
            if (!content) return;
            // The limit equals the client's own version, and the test expects that to be enough
            // for Play to offer the update.
            for (auto& room : *content->mutable_rooms())
                room.mutable_minclientversions()->set_upgrade(std::to_string(ClientVersionUtils::VersionCode()));
        };
    });
    game.EnterLobby(2);
    std::string opened;
    // The subscription must be kept while the test listens. It refers to `opened`, which is
    // declared first and so is destroyed later.
    const auto listening =
        stage::Get<stage::Device>().OnAddressOpened.Subscribe([&](const std::string& address) { opened = address; });
    game.Press("Play");
    game.Press("Update");
    EXPECT_TRUE(opened.ends_with("/store")) << opened;
}

// Tests the second version of the lobby's bottom bar, which only players in an experiment see.
TEST(SecondBottomBarTest, BarShowsSagasAndSetBonus) {
    // The flag puts the player in the experiment. Without it, the lobby would have the first
    // version of the bar.
    Game game({}, "assets", {.seed = 1, .level = 23, .flags = {"lobby_bottom_bar_v2"}});
    game.EnterLobby();
    game.WaitFor("NightTrain");
    game.Pass(1);
    game.CheckScreen("second-bar");
    stage::Get<stage::Surface>().Resize(1080, 2340);
    game.Pass(0.5);
    game.Press("WorldTour");
    game.Pass(1);
    stage::Object& root = stage::Get<stage::Scene>().Root();
    // Finds the object anew at every call, so it reads the present opacity: 0 while the strip is
    // at its beginning, 1 when it has been scrolled to its end.
    const auto bonus = [&] { return root.Descendant("SetsWin")->Find<stage::CanvasGroup>()->Alpha(); };
    EXPECT_NEAR(bonus(), 0, 0.001);
    // The button holds two icons in the same place, and their scale decides which one is seen.
    EXPECT_EQ(root.Descendant("WorldTour")->Descendant("World")->GetTransform().LocalScale().x, 1)
        << "an open category must keep its icon";
    EXPECT_EQ(root.Descendant("WorldTour")->Descendant("Stop")->GetTransform().LocalScale().x, 0)
        << "the icon must not cover another one";
    // The position is normalized: x = 1 is the right end, whatever the strip's width.
    root.Descendant("Strip")->Find<stage::ScrollView>()->SetNormalizedPosition({1, 0});
    game.Pass(1);
    EXPECT_EQ(bonus(), 1);
    // The picture is for people to look at, and is taken only if the variable is set. Nothing is
    // compared with it.
    if (std::getenv("PICTURES")) game.TakePicture("second-bar-bonus");

    // A player who has completed the first continent is taken to the second.
    for (const auto& [id, collection] : Game::GetFeature<GameContentFeature>()->GetGameContentModel().CollectionsById) {
        const auto* const room = collection->Room;
        // A collection belongs to a continent directly or through its room. One with neither gives
        // 0, and is skipped like those of the other continents.
        if ((collection->Continent ? collection->Continent->Id : room ? room->ContinentId : 0) != 1) continue;
        for (const auto& [tier, souvenirs] : collection->Collectibles)
            for (const auto* const souvenir : souvenirs)
                practice::Grant(game.OnServer(), {{"collectibles/" + std::to_string(souvenir->Id), 1}});
    }
    // The souvenirs were granted on the server only, so the client learns of them by starting
    // again.
    game.StartAgain();
    game.Press("WorldTour");
    game.Pass(1);
    // The badge marks the completed continent, and the gold frame shows that the lobby has chosen
    // the next one by itself.
    EXPECT_EQ(CompareWithScreen({{"Continent1/Complete", "badge-gold"}, {"Continent2/Complete", ""},
                  {"Continent1/Frame", ""}, {"Continent2/Frame", "focus-gold"}}),
        "");
}

TEST_F(LobbyTest, PostcardMarksRoomWithLuckyNumbers) {
    // Chooses the room directly, because a new player would have to pass several others to reach
    // it.
    Game::GetFeature<LobbyRoomFeature>()->SetContinent(2, 10);
    _game.WaitFor("The Patchwork");
    _game.Pass(1.5);
    EXPECT_TRUE(_game.Shows("LuckyNumbers"));
    _game.CheckScreen("lobby-lucky-numbers");
}

TEST(LobbyDoorsTest, RoomMayRequireNewerClient) {
    constexpr int Belfry = 6;
    for (const bool isAhead : {false, true}) {
        // The server is started with or without the option that makes room 6 too new for this
        // client. All else is equal, so the different outcomes below come from that option.
        Game game{{}, "assets",
            {.seed = 1,
                .level = 40,
                .more = isAhead ? std::vector<std::string>{"--newer-room 6"} : std::vector<std::string>{}}};
        game.EnterLobby(2);
        // Popups that open with the lobby must be gone, because the check below asks whether any
        // popup is active.
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        Game::GetFeature<LobbyRoomFeature>()->SetContinent(4, Belfry);
        game.WaitFor("The Belfry");
        // Joins without the Play button, so the button's state on the postcard doesn't matter and
        // the answer comes from joining itself.
        Game::GetFeature<RoomFeature>()->JoinRoom(Belfry);
        game.Pass(5);
        // Either the popup or the room must appear, never both and never neither.
        EXPECT_EQ(Game::GetService<IPopupService>()->IsActiveAnyPopup(), isAhead);
        EXPECT_EQ(IsIn(StateId::Room), !isAhead);
    }
}

TEST(LobbyDoorsTest, RoomsOpenAndCloseWhilePlayerWaitsInLobby) {
    const auto setOpeningTimes = [](Game& game) {
        // All times are relative to the server's start, so the test doesn't depend on the date on
        // which it runs.
        const practice::UtcTime opens = game.server.GetOptions().start + std::chrono::seconds(20);
        // The function is kept and called after this lambda has returned, so it holds a copy of
        // `opens`.
        game.server.quirks.change = [opens](google::protobuf::Message& message) {
            auto* const content = dynamic_cast<pellavo::GameContent*>(&message);
            if (!content) return;
            constexpr int HarbourLight = 1, LemonSteps = 2, CaptainsTable = 3, DiceCellar = 8;
            for (auto& room : *content->mutable_rooms()) {
                const auto open = [&](practice::UtcTime from, practice::UtcTime to) {
                    room.set_allplatformsopensat(from.time_since_epoch().count());
                    room.set_allplatformsclosesat(to.time_since_epoch().count());
                };
                // The Harbour Light opens 20 seconds after the start. Lemon Steps is open already
                // and closes in five days, The Captain's Table closes 30 seconds after the start,
                // and The Dice Cellar stays closed throughout the test.
                if (room.id() == HarbourLight) open(opens, opens + std::chrono::days(3));
                if (room.id() == LemonSteps) open(opens - std::chrono::days(1), opens + std::chrono::days(5));
                if (room.id() == CaptainsTable) open(opens - std::chrono::days(1), opens + std::chrono::seconds(10));
                if (room.id() == DiceCellar) open(opens + std::chrono::hours(7), opens + std::chrono::days(7));
            }
        };
    };
    Game game(setOpeningTimes, "assets", {.seed = 1, .level = 20});
    game.EnterLobby(1);
    EXPECT_EQ(CompareWithScreen({{"RightEdge/Soon", "lobby/soon"}, {"RightEdge/Closing/Time", "5d"}}), "");
    game.Press("NewRooms");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"To Lemon Steps/Closing/Time", "5d"}}), "");
    game.Press("CloseCategory");
    // The first room is still closed at this point, so its card announces the opening instead of
    // offering Play.
    EXPECT_TRUE(game.Shows("OpensSoon"));
    EXPECT_FALSE(game.Shows("Play"));
    // Takes the game past the opening time while the lobby stays open, so the card has to change
    // without being reopened.
    game.Pass(20);
    // The room stays open for three days, of which some seconds are gone. The text drops
    // incomplete hours, so it says 2d 23h.
    EXPECT_EQ(CompareWithScreen({{"ClosesSoon/TimeLeft", "Closes in 2d 23h"}}), "");
    game.Press("NewRooms");
    game.Pass(1);
    // In the first round, fewer than 30 seconds have passed and The Captain's Table is still open.
    // The wait at the end takes the clock past its closing time for the second round.
    for (const bool isOver : {false, true}) {
        EXPECT_EQ(CompareWithScreen({{"To The Captain's Table/Show", isOver ? "" : "Show"}}), "");
        EXPECT_EQ(stage::Get<stage::Scene>().Find("The Captain's Table") == nullptr, isOver)
            << "the postcard must disappear when the room closes";
        game.Pass(10);
    }
    // The first room has opened in the meantime, so the Play button that was missing before must
    // now work.
    game.Press("CloseCategory");
    game.Press("Play");
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
}

// A sample feature that follows docs/features.md. It sets the number on the inbox button, and its function `Open` can
// be a step in a list such as OpenLobby.
class GuestBookFeature final : public BaseFeature {
public:
    // Answers at once with an empty result. The callback may be empty, so it is tested before the
    // call.
    void Open(ResultCallback onComplete) {
        ++Openings;
        if (onComplete) onComplete({});
    }
    int Openings = 0;

private:
    void Initialize() override {
        // 120 is more than the button can show, which must become "99+", while the 1 on the other
        // button is shown as it is.
        GetFeature<ButtonCounts>()->Set(BingoActions::ShowInbox, *this, 120);
        GetFeature<ButtonCounts>()->Set(BingoActions::ShowPassportPopup, *this, 1);
    }
};

TEST_F(LobbyTest, FeaturesCanAddStepsAndButtonCounts) {
    const auto features = Game::GetService<FeatureResolver>();
    const auto book = std::make_shared<GuestBookFeature>();
    features->Inject(book);
    Client& client = *Client::BaseInstance();
    // The client has started already, so the test makes the feature known to the resolver and
    // initializes it by hand. Injecting it comes first, so that others can find it once it runs.
    book->Init(*client.GetServiceResolver(), *features, *client.GetConfigResolver());

    // Uses the same function twice, once as a step that is awaited and once as a step that isn't.
    const Steps steps{Then("OpenBook", &GuestBookFeature::Open), And("PeekIn", Unawaited(&GuestBookFeature::Open))};
    OperationsQueue queue;
    AddSteps(queue, steps, Client::BaseInstance()->GetServiceResolver());
    queue.Run("Test");
    // No time passes between running the queue and this check, so both steps must have run within
    // Run.
    EXPECT_EQ(book->Openings, 2);

    // Leaves the lobby and returns, so the numbers must also appear in a lobby that is opened
    // after they were set.
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    _game.Pass(1);
    Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
    WaitForLobby();
    EXPECT_TRUE(_game.Shows("99+"));
    EXPECT_EQ(CompareWithScreen({{"Player/News/Number", "1"}}), "");
}

TEST_F(LobbyTest, RoomCanBeJoinedAfterRefusal) {
    // Only one attempt is refused, so the second press must lead into the room. It can do so only
    // if the refusal left nothing behind that blocks joining.
    _game.server.RefuseNext("join_room", 1);
    _game.Press("Play");
    _game.WaitFor("DefaultSystemAlert");
    CloseAlerts();
    EXPECT_TRUE(IsIn(StateId::Lobby));
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
}

TEST_F(LobbyTest, ContinentChangeDoesNotCancelEnteringRoom) {
    const auto room = Game::GetFeature<RoomFeature>();
    room->JoinRoom(1);
    // The request to change the continent has to arrive in the middle of the transition. Earlier
    // or later, the test would check something else.
    _game.WaitUntil([] { return Game::GetService<ClientFSM>()->IsInTransition(); }, "the room to begin opening");
    Game::GetFeature<LobbyRoomFeature>()->GoToLobbyContinent(2);
    _game.WaitFor("Buy 1");
    // The player has reached the room, so the request during the transition must have been dropped
    // and not merely postponed.
    EXPECT_TRUE(room->IsActiveRoom());
    // Once the player is in the room, the same button leads out of it.
    _game.Pass(2);
    // The same call as before, now outside a transition: it must leave the room and show the
    // continent.
    Game::GetFeature<LobbyRoomFeature>()->GoToLobbyContinent(2);
    _game.WaitFor("Sugar Dunes");
    EXPECT_TRUE(IsIn(StateId::Lobby));
    EXPECT_FALSE(room->IsActiveRoom());
}

// The list must begin with the next room that a new player can unlock.
TEST_F(LobbyTest, NewRoomsAreSortedByLevel) {
    _game.Press("NewRooms");
    _game.Pass(1);
    // Collects the unlock levels of the entries named "To " and a room's name, in the order of the
    // scene. The order of the result is therefore that of the list, and an entry that occurs twice
    // is counted twice.
    const auto levels = [] {
        std::vector<int> found;
        stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
            for (const auto& [id, room] : Game::GetFeature<GameContentFeature>()->GetGameContentModel().Rooms)
                if (object.Name() == "To " + room->Name) found.push_back(room->UnlockLevelId);
        });
        return found;
    };
    EXPECT_EQ(levels(), (std::vector{5, 8, 10, 15, 18, 20}));
    // Opens the list a second time, which would show twelve entries if the old ones had stayed.
    _game.Press("CloseCategory");
    _game.Pass(1);
    _game.Press("NewRooms");
    _game.Pass(1);
    EXPECT_EQ(levels().size(), 6u) << "each room is listed once";
    // The entry may lie outside the visible part of the strip, so the test scrolls on until it can
    // be pressed.
    while (!_game.TryPress("To The Captain's Table")) {
        _game.Press("Next");
        _game.Pass(0.5);
    }
    _game.WaitUntil([] { return Lobby().RoomId() == 3; }, "the room's postcard");
}

// The player has left a round early, and is in the lobby when its summary arrives.
TEST_F(LobbyTest, LevelUpUnlocksRoomInOpenLobby) {
    const auto levels = Game::GetFeature<UserLevelFeature>();
    const auto rooms = Lobby().FilterRooms(Lobby().Continent());
    // Finds the first room of this continent, in the lobby's own order, that the player's level
    // doesn't open yet.
    const auto next = std::ranges::find_if(
        rooms, [&](const GameContentRoom* room) { return room->UnlockLevelId > levels->Userlevel(); });
    // The iterator is dereferenced from here on, so the test must stop if every room is open.
    ASSERT_NE(next, rooms.end());
    // Brings the locked room to the front before the level rises, so the open card has to change.
    Game::GetFeature<LobbyRoomFeature>()->SetContinent((*next)->ContinentId, (*next)->Id);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"The Harbour Light/Header/Continent", ""}}), "")
        << "the last card must lose its title";
    EXPECT_EQ(CompareWithScreen({{"Currencies/Chests/Icon", ""}}), "") << "players have no chests yet";
    EXPECT_FALSE(_game.TryPress("Play"));
    // Builds the summary by hand, with just the new level and the points gained. The level is
    // exactly the one that unlocks the room, so a comparison that is off by one would fail.
    pellavo::GameSummaryResponse summary;
    summary.mutable_finaluserstate()->mutable_level()->set_current((*next)->UnlockLevelId);
    summary.mutable_deltas()->set_xp(300);
    levels->OnRideFinished(summary);
    // The popup for the new level comes first, and the one for the room follows when it is closed.
    _game.Press("Ok");
    _game.WaitFor("RoomUnlockedPopup");
    EXPECT_EQ(CompareWithScreen(
                  {{"Paper/Way", "In the lobby, you'll find it under New rooms."}, {"Ribbon/Title", "Lemon Steps"},
                      {"Picture/Place", "lobby/places/lemon-steps"}, {"Picture/Host", "hosts/o62"},
                      {"Player/Level/LevelNumber", "5"}, {"Player/Level/Progress", "bar-gold filled to 0.75"}}),
        "");
    _game.Press("Ok");
    // This counter was hidden before the level rose, and must now appear without the lobby being
    // reopened. Wildcards need a target to fly to as well.
    EXPECT_EQ(CompareWithScreen({{"Currencies/Chests/Icon", "chests/rare-closed"}}), "");
    EXPECT_TRUE(Game::GetFeature<CurrencyAnimationEffectFeature>()->TryGetCurrencyTarget(ItemType::Wildcard));
    _game.Press("NewRooms");
    _game.Pass(1);
    // Only the room that has just been unlocked loses its padlock. Caravan Court, which needs a
    // higher level, keeps it.
    EXPECT_EQ(CompareWithScreen({{"To " + (*next)->Name + "/Lock", ""}, {"To Caravan Court/Lock", "padlock"}}), "");
    _game.CheckScreen("lobby-new-rooms");
    // Compares only the red part of the colour that tints the icon, which is enough to tell a
    // darkened icon from a bright one.
    const auto brightness = [](const std::string& room) {
        return stage::Get<stage::Scene>().Find("To " + room)->Descendant("Icon")->Find<stage::Image>()->GetColor().r;
    };
    EXPECT_GT(brightness((*next)->Name), brightness("Caravan Court"));
    _game.Press("CloseCategory");
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
}

// Lifts a player who is in the lobby to this level, and closes the popups that announce it.
void ReachLevel(Game& game, int level) {
    // Server and client must agree on the level, so it is raised on the server and then announced
    // to the client by a summary made by hand. Time must pass before the popups are closed, or
    // those that open late would stay.
    practice::LiftToLevel(game.OnServer(), level);
    pellavo::GameSummaryResponse summary;
    summary.mutable_finaluserstate()->mutable_level()->set_current(level);
    Game::GetFeature<UserLevelFeature>()->OnRideFinished(summary);
    game.Pass(1);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Pass(1);
}

TEST(LobbyLevels, ButtonsOpenAtTheLevelThatTheyName) {
    Game game({}, "assets", {.seed = 1, .level = 5});
    game.EnterLobby(2);
    // Each row has the button, the place that shows its level while it is closed, words that
    // appear after it is pressed, and the level. The rows must be sorted by level, because the
    // same player rises from 5 to 6 and then to 11.
    const struct {
        const char *button, *place, *words;
        int level;
    } buttons[] = {{"Board", "Closed/Object/Opens", "Warm-up", 6},
        {"TournamentLobbyIcon", "Locked/Level", "The best of last week", 11}};
    for (const auto& [button, place, words, level] : buttons) {
        // Checked just before and just after the rise, so the level that the button names is also
        // the level at which it opens.
        EXPECT_EQ(CompareWithScreen({{place, "Level " + std::to_string(level)}}), "");
        ReachLevel(game, level);
        EXPECT_EQ(CompareWithScreen({{place, ""}}), "");
        game.Press(button);
        game.WaitFor(words);
        game.Pass(1);
        game.Press("Close");
        game.Pass(1);
    }
}

TEST(LobbyLevels, SagaOpensWhileThePlayerSeesItsRoad) {
    // Level 13 is one below the level at which the saga opens, so a single step makes the
    // difference.
    Game game({}, "assets", {.seed = 1, .level = 13});
    game.EnterLobby(2);
    game.Press("Events");
    game.Press("NightTrain");
    game.WaitFor("Departure");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Object/UnlockLevel", "Level 14"}}), "");
    EXPECT_FALSE(game.Shows("Classic"));
    // The saga's screen stays open while the level rises, so it has to remove its lock and show
    // its stops by itself.
    ReachLevel(game, 14);
    EXPECT_EQ(CompareWithScreen({{"Object/UnlockLevel", ""}}), "");
    EXPECT_TRUE(game.Shows("Classic")) << "the sign above the first stop";
}

// The Belfry opens at level 40, and only for players who have a certain set of souvenirs.
TEST(LobbyLevels, RoomIsAnnouncedOnlyWhenUnlocked) {
    // Both players reach level 40, and only the set of souvenirs differs. The popup must follow
    // that set and not the level alone.
    for (const bool hasSet : {false, true}) {
        Game game({}, "assets", {.seed = 1, .level = 39});
        game.EnterLobby(1);
        // The condition includes hasSet, so the player without the set gets nothing. The other
        // gets the six souvenirs 104101 to 104106.
        for (int id = 104101; hasSet && id <= 104106; ++id)
            practice::Grant(game.OnServer(), {{"collectibles/" + std::to_string(id), 1}});
        game.StartAgain();
        game.WaitFor("WorldTour");
        game.Pass(1);
        EXPECT_TRUE(Game::GetFeature<LobbyRoomFeature>()->IsRoomLocked(6)) << "one level too early";
        // Raises the level in the client only, which is enough for the popup and the lock that are
        // checked below.
        pellavo::GameSummaryResponse summary;
        summary.mutable_finaluserstate()->mutable_level()->set_current(40);
        Game::GetFeature<UserLevelFeature>()->OnRideFinished(summary);
        game.Press("Ok");
        game.Pass(2);
        EXPECT_EQ(game.Shows("RoomUnlockedPopup"), hasSet);
        EXPECT_EQ(Game::GetFeature<LobbyRoomFeature>()->IsRoomLocked(6), !hasSet);
    }
}

TEST(LobbyLevels, CompletingSetUnlocksRoomInOpenLobby) {
    Game game({}, "assets", {.seed = 1, .level = 39});
    game.EnterLobby(1);
    // Puts the locked room in front first, because the test is about a card that is already open.
    Game::GetFeature<LobbyRoomFeature>()->SetContinent(4, 6);
    game.Pass(1);
    EXPECT_FALSE(game.Shows("Packed for the Dunes: first set"))
        << "the level is too low, so the set must not be mentioned yet";
    pellavo::GameSummaryResponse summary;
    summary.mutable_finaluserstate()->mutable_level()->set_current(40);
    Game::GetFeature<UserLevelFeature>()->OnRideFinished(summary);
    game.Press("Ok");
    // With the level reached, the set is the one condition left, and the card must now name it.
    game.WaitFor("Packed for the Dunes: first set");
    // The grants are made on the server, with no restart and no deposit, so the open lobby must
    // learn of them from the server.
    for (int id = 104101; id <= 104106; ++id)
        practice::Grant(game.OnServer(), {{"collectibles/" + std::to_string(id), 1}});
    game.WaitFor("PrizePaper");
    game.Press("Claim");
    game.Press("Close");
    // Play works only if the finished set has unlocked the card in front.
    game.Press("Play");
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
}

TEST_F(LobbyTest, ArrowWorksWhileRoomCardsAppear) {
    const auto& model = Game::GetFeature<GameContentFeature>()->GetGameContentModel();
    // The cards follow this order, so rooms[0] is in front first and rooms[1] is the one to the
    // right of it.
    const auto rooms = Lobby().FilterRooms(*model.Continents.Find(2));
    Game::GetFeature<LobbyRoomFeature>()->SetContinentActionButton(2);
    _game.WaitFor(rooms[0]->Name);
    stage::Object& root = stage::Get<stage::Scene>().Root();
    // The former continent's deck may still be there while the new one appears. The loop goes on
    // to the end, so it keeps the last deck among the root's children.
    stage::Object* deck = nullptr;
    for (std::size_t i = 0; i < root.ChildCount(); ++i)
        if (root.Child(i)->Name().starts_with("PostcardNavigationWidget")) deck = root.Child(i);
    // Presses this very object, because a search by name could find the arrow of the other deck.
    _game.Press(*deck->Descendant("RightArrow"));
    // The next card can't be pressed yet, directly after the arrow. It must be once the movement
    // has ended.
    EXPECT_FALSE(_game.TryPress(rooms[1]->Name));
    _game.Pass(1.5);
    EXPECT_TRUE(_game.TryPress(rooms[1]->Name));
}

// The player flicks the rooms' postcards, which begin to move before the finger is lifted. Lifting it must not scroll
// them again.
TEST_F(LobbyTest, FlickScrollsOneRoom) {
    // The card in front is the active one whose position is within one unit of the middle. While
    // the cards are between two places there may be none, and the result is empty.
    const auto inFront = [] {
        for (const auto* const card : stage::Get<stage::Scene>().Root().FindAllInChildren<PostcardView>())
            if (card->GetObject().IsActiveInHierarchy() && std::abs(card->GetRect()->AnchoredPosition().x) < 1)
                return card->Data().RoomData.Name;
        return std::string();
    };
    auto& input = stage::Get<stage::Input>();
    const stage::Vector2 middle = stage::Get<stage::Surface>().Size() * 0.5f;
    // A movement to the left, -30, brings the next room, and one to the right brings the first
    // back. If lifting the finger scrolled again, the first flick would end beyond Lemon Steps.
    for (const auto& [way, room] : {std::pair{-30.f, "Lemon Steps"}, {30.f, "The Harbour Light"}}) {
        input.FeedTouch(1, stage::TouchPhase::Began, middle);
        // Time passes between the phases of the touch, so the cards see the finger go down, move
        // and lift separately, as with a real finger.
        _game.Pass(0.02);
        input.FeedTouch(1, stage::TouchPhase::Moved, {middle.x + way, middle.y});
        _game.Pass(0.05);
        input.FeedTouch(1, stage::TouchPhase::Ended, {middle.x + way, middle.y});
        _game.Pass(1.5);
        EXPECT_EQ(inFront(), room);
    }
    // A tap on the card in front doesn't move it.
    _game.Press("The Harbour Light");
    _game.Pass(1.5);
    EXPECT_EQ(inFront(), "The Harbour Light");
}

// Go to the other continent, and return after one to nine frames, while that continent may still be loading.
TEST_F(LobbyTest, ReturningToContinentRestoresItsBackground) {
    const auto lobby = Game::GetFeature<LobbyRoomFeature>();
    // Each round returns at another moment, from 1/60 to 9/60 of a second, so that the change is
    // interrupted at different stages of loading.
    for (int frames = 1; frames < 10; ++frames) {
        SCOPED_TRACE(frames);
        lobby->SetContinent(2, LobbyRoomFeature::NoRoom);
        _game.Pass(frames / 60.0);
        lobby->SetContinent(1, LobbyRoomFeature::NoRoom);
        // Waits long enough for a background that arrives late to show itself, before the check
        // that only one is there.
        _game.Pass(2);
        ExpectOneContinent();
    }
}

// The arrows lead through all rooms of the world tour, and from its last room to its first.
TEST(WorldTourTest, ArrowsLeadAroundTheWorld) {
    Game game({}, "assets", {.seed = 1, .level = 60});
    game.EnterLobby(2);
    // A popup would lie over the arrows that the test presses.
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    // Describes the card in front in one line, with the tags in the order of this list, as in
    // "Sugar Dunes: The Patchwork, LuckyNumbers, SpecialPatterns".
    const auto readRoom = [&] {
        std::string room = TextAt("ContinentName") + ": " + TextAt("Header/Title");
        for (const char* const tag : {"HighRollers", "NoPowerUps", "LuckyNumbers", "SpecialPatterns"})
            if (game.Shows(tag)) room += std::string(", ") + tag;
        return room;
    };
    for (const char* const room : {"Lantern Coast: The Harbour Light", "Lantern Coast: Lemon Steps",
             "Lantern Coast: The Dice Cellar, SpecialPatterns", "Lantern Coast: The Captain's Table, HighRollers",
             "Sugar Dunes: Caravan Court", "Sugar Dunes: The Patchwork, LuckyNumbers, SpecialPatterns",
             "Sugar Dunes: Balloon Yard, SpecialPatterns", "Mossy Heights: Quiet Grove, NoPowerUps",
             "Mossy Heights: River Run, SpecialPatterns", "Mossy Heights: The Puzzle Attic, SpecialPatterns",
             "Frostbell: The Belfry",
             // A picture shows the name of this room.
             "Frostbell: , SpecialPatterns", "Frostbell: The Clock Tower, SpecialPatterns"}) {
        // The room is read before the arrow is pressed. The thirteenth press therefore leaves the
        // last room, and the check after the loop sees the first one again.
        EXPECT_EQ(readRoom(), room);
        game.Press("RightArrow");
        game.Pass(1.5);
    }
    EXPECT_EQ(readRoom(), "Lantern Coast: The Harbour Light");
    // The way around the world must work backwards too, from the first room to the last.
    game.Press("LeftArrow");
    game.Pass(1.5);
    EXPECT_EQ(readRoom(), "Frostbell: The Clock Tower, SpecialPatterns");
    EXPECT_EQ(CompareWithScreen({{"Scenery", "continents/frostbell"}}), "");

    // After a restart, the lobby opens at the room that the player has visited.
    game.Press("Play");
    // The room must really be entered, because looking at its card is not enough for the lobby to
    // open there again.
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(1.5);
    EXPECT_EQ(readRoom(), "Frostbell: The Clock Tower, SpecialPatterns");
}

// If one of the lobby's files is missing, the lobby must open without it, or an alert must say why it can't.
TEST(LobbyFilesTest, MissingFileStillShowsLobbyOrAlert) {
    namespace fs = std::filesystem;
    const fs::path assets = fs::temp_directory_path() / ("pellavo-lobby-" + std::to_string(::getpid()));
    // Lies beside the copied folder and not in it, so the game can't find the file there, and
    // moving it stays a simple rename.
    const fs::path missing = assets.string() + "-missing";
    fs::copy("assets", assets, fs::copy_options::recursive);
    // Three files are tried by default. If the variable is set, whatever its value, every file in
    // the folder is tried, which takes much longer.
    std::vector<std::string> files = {"ContinentBg1.json", "TopPanel.json", "PostcardNavigationWidget.json"};
    if (std::getenv("PELLAVO_LOBBIES")) {
        files.clear();
        for (const auto& file : fs::directory_iterator("assets/lobby"))
            if (file.is_regular_file()) files.push_back(file.path().filename());
    }
    for (const std::string& file : files) {
        SCOPED_TRACE(file);
        // The file must be gone before the game starts. It is put back at the end of the round, so
        // exactly one file is missing each time.
        fs::rename(assets / "lobby" / file, missing);
        Game game({}, assets);
        game.Press("Guest");
        // Either outcome is right, depending on the file. What must not happen is that neither
        // appears.
        game.WaitUntil([&] { return game.Shows("Play") || game.Shows("DefaultSystemAlert"); }, "the lobby or an alert");
        fs::rename(missing, assets / "lobby" / file);
    }
    fs::remove_all(assets);
}

TEST_F(LobbyTest, LobbySurvivesRandomPresses) {
    static constexpr const char* Places[] = {"LeftArrow", "RightArrow", "WorldTour", "Tours", "NewRooms", "Continent1",
        "Continent2", "Continent3", "Continent4", "Continent5", "CloseCategory", "Play", "Shop"};
    // The variable's value is the number of seeds to try, and without it there are two. A text
    // that isn't a number counts as 0, and then nothing is pressed.
    const char* const many = std::getenv("PELLAVO_LOBBIES");
    for (int seed = 1; seed <= (many ? std::atoi(many) : 2); ++seed) {
        // This generator gives the same numbers on every platform, and none of the draws below
        // depends on the state of the game. A failure can be repeated from its seed.
        std::mt19937 random(seed);
        std::string presses = "seed " + std::to_string(seed) + ":";
        for (int i = 0; i < 40; ++i) {
            const std::string place = Places[random() % std::size(Places)];
            // The trace grows with every press, so a failure shows the whole way that led to it.
            presses += " " + place;
            SCOPED_TRACE(presses);
            // Three of the six values disturb joining, so about half of the attempts go on
            // normally.
            if (place == "Play") DisturbJoining(random() % 6);
            // Many of these buttons are hidden or covered at a given moment, so a press that isn't
            // possible is skipped and is no failure.
            _game.TryPress(place);
            // Often press the next button before the last press has had its full effect.
            _game.Pass(static_cast<double>(random() % 6) / 10);
            // Only about one press in four is followed by the checks. The others run into each
            // other, which is the purpose of the test.
            if (random() % 4 != 0) continue;
            _game.Pass(3);
            // Close the alerts about rooms that could not be joined. Another room may still be opening.
            CloseAlerts();
            _game.WaitUntil(
                [] { return !Game::GetService<ClientFSM>()->IsInTransition(); }, "the lobby or a room to open");
            // The checks are about the lobby, so a player who has ended up in a room is led back
            // first.
            if (IsIn(StateId::Room)) {
                Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
                _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
                _game.Pass(2);
            }
            ExpectOneContinent();
            // Stops at the first failure, so the trace ends with the press that revealed it and
            // later rounds don't add more errors.
            if (HasFailure()) return;
        }
    }
}

// Phones get warm if the game draws new frames all the time.
TEST_F(LobbyTest, IdleLobbyRedrawsOnceASecond) {
    // Lets the animations that follow the lobby's opening come to an end, since they are allowed
    // to draw new frames.
    _game.Pass(40);
    stage::ScreenChanges changes;
    // Paints the screen and compares it with the picture from the call before, so each call also
    // sets what the next one is compared with.
    const auto isNew = [&] {
        return !changes.Compare(stage::Get<stage::Painter>().Paint(), stage::Get<stage::Surface>().Size()).empty();
    };
    // The first call has nothing to be compared with, so its answer is ignored.
    isNew();
    constexpr int Seconds = 60;
    int newFrames = 0;
    // 60 seconds at 30 frames each make 1800 frames, of which at most 65 may differ from the one
    // before: one a second, and five to spare.
    for (int frame = 0; frame < Seconds * 30; ++frame) {
        _game.Pass(1.0 / 30);
        newFrames += isNew();
    }
    // Countdowns change once a second, all at the same time.
    EXPECT_LE(newFrames, Seconds + 5);
}

}  // namespace
}  // namespace Engine
