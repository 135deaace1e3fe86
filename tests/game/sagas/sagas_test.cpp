// Sagas: from the lobby to a road, into a room whose game changes, and back.
#include "framework/ui/sound_service.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_config.h"
#include "game/sagas/saga_square_mini_game_feature.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataReload.pb.h"
#include "stage/scene/scene.h"
#include "stage/sound/audio_clip.h"
#include "stage/system/preferences.h"
#include "tests/game/reading.h"
#include "tests/game/sagas/saga_player.h"
#include "tests/game/sample_summary.h"

namespace Engine {
namespace {

using SagasTest = SagaPlayer;

// Plays the sagas from the outside: the tests press buttons, grant items, let the game's clock
// run, and compare the state and the screen with what the player should see. Most build on
// SagaPlayer, which starts shortly before noon, so that letting eleven minutes pass opens the
// weekend's saga and changes the games of the tracks. The later fixtures shift this start or
// level, or add steps around the change of rooms. Where something must not happen, a test first
// lets time pass, because an immediate check would succeed too early.
TEST_F(SagasTest, NamesLeadToTheirTracks) {
    // The number after the caret counts from one, so ^2 leads to index 1. A number that is too
    // high, such as ^9, ends at index 2, and a suffix that isn't a number leads to the first
    // track.
    for (const auto& [name, track] : std::map<std::string, std::size_t>{
             {"fairytalesaga", 0}, {"fairytalesaga^2", 1}, {"fairytalesaga^9", 2}, {"fairytalesaga^x", 0}}) {
        Show(name);
        EXPECT_EQ(Sagas()->CurrentTrack(), &Track("fairytalesaga", track)) << name;
        EXPECT_TRUE(Sagas()->IsSaga());
    }
    int answers = 0;
    // Only failures are counted, and no time passes before the check. So an unknown name must be
    // answered with one failure before ShowSaga returns.
    Sagas()->ShowSaga("nosaga", [&](const Result<>& shown) { answers += shown.Failed(); });
    EXPECT_EQ(answers, 1);
    Sagas()->GoToLobbyState({});
    WaitForState(StateId::Lobby);
    EXPECT_FALSE(Sagas()->IsSaga());
    // The weekend's saga has not begun yet.
    Sagas()->ShowSaga("weekendsaga");
    // Two seconds would be enough to leave the lobby if the request were accepted.
    _game.Pass(2);
    EXPECT_TRUE(IsIn(StateId::Lobby));
}

TEST_F(SagasTest, FetchingAgainAddsNoDuplicates) {
    const int count = Sagas()->SagasCount();
    // The address is compared later, not just the name: other code may hold pointers to a saga, so
    // fetching again must keep the same object.
    const GameContentSaga* const known = Sagas()->GetSagaByHri("fairytalesaga");
    // Drops the errors from the start, so that the check at the end sees only those of the second
    // fetch.
    _game.TakeErrors();
    bool isAnswered = false;
    Sagas()->FetchSagas([&](const Result<>& fetched) { isAnswered = fetched.Success(); });
    _game.Pass(1);
    EXPECT_TRUE(isAnswered);
    EXPECT_EQ(Sagas()->SagasCount(), count);
    EXPECT_EQ(Sagas()->GetSagaByHri("fairytalesaga"), known);
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST(LateSagasTest, AppearInTheLobbyOnceFetched) {
    for (const std::set<std::string>& flags : {std::set<std::string>(), {"lobby_bottom_bar_v2"}}) {
        // The refusal must be in place before the game asks for the sagas while it starts, so it
        // is set in the callback and not after the constructor.
        Game game([](Game& starting) { starting.server.RefuseNext("SagasFetch", 1); }, "assets",
            {.seed = 1, .level = 14, .flags = flags});
        game.EnterLobby(2);
        EXPECT_FALSE(game.TryPress("Events") || game.TryPress("NightTrain"));
        // Long enough for the game to ask for the sagas a second time, which the server then
        // answers.
        game.Pass(70);
        // Without the flag, the train is behind the Events button. With the bottom bar, it can be
        // pressed directly.
        if (flags.empty()) game.Press("Events");
        game.Press("NightTrain");
        game.WaitUntil([] { return IsIn(StateId::Saga); }, "the night train's road to open");
    }
}

TEST(NewcomersSagasTest, SeeTheRequiredLevel) {
    Game game({}, "assets", {.seed = 1, .level = 13});
    game.EnterLobby(2);
    game.Press("Events");
    game.WaitFor("Level 14");
    game.Pass(1);
    game.CheckScreen("saga-locked-in-the-lobby");
    // A saga that is locked by the level shows no countdown, since waiting wouldn't open it.
    EXPECT_EQ(CompareWithScreen({{"Words/Time/Until", ""}}), "");
}

class ScheduleTest : public SagaPlayer {
protected:
    // The weekend's saga needs level 19.
    ScheduleTest() : SagaPlayer(19) {}
};

TEST_F(ScheduleTest, StateFollowsTheSchedule) {
    const GameContentSaga* const weekend = Sagas()->GetSagaByHri("weekendsaga");
    std::vector<const GameContentSaga*> changed;
    const auto changes =
        Sagas()->OnSagaStateChanged.Subscribe([&](const GameContentSaga& saga) { changed.push_back(&saga); });
    EXPECT_EQ(Sagas()->GetSagaState(weekend), SagaState::StartSoon);
    EXPECT_EQ(Sagas()->GetSagaState(Sagas()->GetSagaByHri("fairytalesaga")), SagaState::Active);
    // No saga at all is a valid question, and counts as inactive.
    EXPECT_EQ(Sagas()->GetSagaState(nullptr), SagaState::InActive);
    _game.Press("Events");
    _game.Pass(1);
    // It is a few seconds after 11:50 by now, so the time left until noon is cut down to nine full
    // minutes.
    EXPECT_EQ(
        CompareWithScreen({{"Words/Time/Until", "Starts in"}, {"Words/Time/Left", "09m"}, {"Icon/Closed", "padlock"}}),
        "");
    _game.Pass(11 * 60);
    // The vector must hold exactly one pointer: the weekend's saga reports its opening once, and
    // no other saga reports anything in these eleven minutes.
    EXPECT_EQ(changed, std::vector{weekend});
    // With two days left, the state goes straight from StartSoon to EndSoon and isn't Active in
    // between.
    EXPECT_EQ(Sagas()->GetSagaState(weekend), SagaState::EndSoon);
    EXPECT_EQ(CompareWithScreen({{"Words/Time/Until", "Ends in"}, {"Words/Time/Left", "2d"}, {"Icon/Closed", ""}}), "");
}

// The player can join the room of a track from anywhere. This track then becomes the current one.
TEST_F(SagasTest, JoiningATracksRoomSelectsTheTrack) {
    const GameContentSagaTrack& train = Track("fairytalesaga");
    // Stops the test here if the track has no room, because the next lines dereference it.
    ASSERT_TRUE(train.Room);
    EXPECT_FALSE(Sagas()->IsSaga());
    Join(train.Room->Id);
    EXPECT_TRUE(Sagas()->IsSaga());
    EXPECT_EQ(Sagas()->CurrentTrack(), &train);
    // The player owns no pieces yet, so the first stop is selected.
    EXPECT_EQ(Sagas()->SelectedEpisode()->Name, "Departure");
    EXPECT_EQ(Game::GetService<SoundService>()->GetCurrentMusicClip(),
        Game::GetFeature<RoomFeature>()->Data()->RoomIdConfig->BackgroundClip->Name());
    // The current saga stays the same if the requested one doesn't exist.
    Sagas()->ShowSaga("nosaga");
    EXPECT_EQ(Sagas()->CurrentSaga(), Sagas()->GetSagaByHri("fairytalesaga"));
    // Leaving a track's room leads to the saga's road and not to the lobby. Room 1 is then joined
    // from there, which must end the saga.
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    WaitForState(StateId::Saga);
    Join(1);
    EXPECT_FALSE(Sagas()->IsSaga()) << "room 1 belongs to no saga";
}

// At noon, each track gets another game, so the saga doesn't open before the server has named the new room.
TEST_F(SagasTest, JoiningARoomCancelsTheOpeningSaga) {
    _game.Pass(11 * 60);
    CloseAll();
    // Holds back the name of the new room, so that the saga is still waiting for it 0.7 seconds
    // later, when the player chooses room 1.
    _game.server.DelayNext("RoomRotationFetch", 1);
    Sagas()->ShowSaga("fairytalesaga");
    _game.Pass(0.7);
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    // Gives the late answer time to arrive. It must not pull the player out of the room.
    _game.Pass(2);
    EXPECT_TRUE(Game::GetFeature<RoomFeature>()->IsActiveRoom());
}

// Whether a stop is done depends on the pieces that the player owns.
TEST_F(SagasTest, StopIsCompletedByItsPieces) {
    const GameContentSagaTrack& train = Track("fairytalesaga");
    const SagaEpisode& first = train.Stories[0].Levels[0];
    EXPECT_EQ(Sagas()->TryGetCurrentEpisode(train), &first);
    GivePieces(train, 1, 1);
    // After the restart, the game must work out the completed stop from what the server holds. The
    // content is loaded anew as well, so the track is looked up again below instead of using the
    // old reference.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    const GameContentSagaTrack& again = Track("fairytalesaga");
    EXPECT_TRUE(Sagas()->IsEpisodeCompleted(again.Stories[0].Levels[0]));
    EXPECT_EQ(Sagas()->TryGetCurrentEpisode(again), &again.Stories[0].Levels[1]);
}

// The player gets the last pieces for a stop while they aren't on the saga's road. The chests of this stop must be
// granted immediately.
TEST_F(SagasTest, StopChestsAreGrantedImmediately) {
    std::int64_t before = 0;
    for (const bool isInRoom : {false, true}) {
        SCOPED_TRACE(isInRoom);
        if (isInRoom) Join(1);
        // The two passes complete different stops, 1 to 4 from the lobby and 5 to 8 from room 1,
        // because pieces that the player already owns would complete nothing new.
        GivePieces(Track("fairytalesaga"), isInRoom ? 5 : 1, isInRoom ? 8 : 4);
        _game.Pass(2);
        std::int64_t all = 0;
        for (const std::string chest : {"copper", "silver"}) {
            const std::int64_t held = practice::Held(_game.OnServer(), "chests/" + chest);
            // The game must know about the chests without a restart, so its own count is compared
            // with the server's.
            EXPECT_EQ(Game::GetFeature<ChestFeature>()->GetAmount(chest), held);
            all += held;
        }
        // The exchange stores the new sum and returns the old one. The first pass must therefore
        // end above zero, and the second above the first.
        EXPECT_GT(all, std::exchange(before, all));
    }
}

// The tiers are at 50, 130 and 220 luggage labels. The player can reach the last tier again and again.
TEST_F(SagasTest, LabelsAdvanceThroughTheTiers) {
    const auto labels = Game::GetFeature<SagaSquareMiniGameFeature>();
    const SagaSquareMiniGameData& data = *labels->TryGetSquareMiniGame(Track("fairytalesaga").Room->Id);
    struct Case {
        // The player's labels and the number of tiers already claimed. A progress holds the labels
        // counted towards a tier, the labels it needs, and its number; next is the lowest
        // unclaimed tier, filling the one that new labels go to, and due the number of prizes to
        // claim.
        int owned, claimed;
        SagaMinigameProgress next, filling;
        std::size_t due;
    };
    int owned = 0, claimed = 0;
    // With 60 labels, the first tier is full at 60/50, and 60 - 50 = 10 count towards the second,
    // which needs 130 - 50 = 80. With 230, all three are due, and the last shows 230 - 130 = 100
    // of 220 - 130 = 90. With three claimed, this last tier is due once more.
    for (const Case& here : {Case{0, 0, {0, 50, 1}, {0, 50, 1}, 0}, Case{60, 0, {60, 50, 1}, {10, 80, 2}, 1},
             Case{230, 0, {230, 50, 1}, {100, 90, 3}, 3}, Case{230, 2, {100, 90, 3}, {100, 90, 3}, 1},
             Case{230, 3, {100, 90, 3}, {100, 90, 3}, 1}}) {
        SCOPED_TRACE(here.owned * 10 + here.claimed);
        // Grants add to what the player has, so only the difference from the case before is given:
        // from 60 to 230 labels, that is 170. The exchanges remember the new amounts for the next
        // case.
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(
            _game.OnServer(), {{"minigameTokens/" + data.TokenId, here.owned - std::exchange(owned, here.owned)},
                                  {"squareMinigameRewardProgress/" + data.ProgressId,
                                      here.claimed - std::exchange(claimed, here.claimed)}}));
        EXPECT_EQ(labels->GetRewardMinProgress(data), here.next);
        EXPECT_EQ(labels->GetRewardMaxProgress(data), here.filling);
        EXPECT_EQ(labels->GetUnClaimedRewards(data).size(), here.due);
        EXPECT_EQ(labels->IsRewardAchieved(data), here.due > 0);
    }
}

TEST_F(SagasTest, RestartReturnsToTheSaga) {
    for (const bool isInRoom : {false, true}) {
        SCOPED_TRACE(isInRoom);
        Show("fairytalesaga");
        if (isInRoom) Join(Track("fairytalesaga").Room->Id);
        _game.OnServer().Push(pellavo::Reload());
        _game.WaitFor("SwapConfirmPopup");
        _game.Press("Go");
        // The restarted game passes through the lobby first. Waiting for it makes sure that the
        // next line sees the return, and not the state from before the restart.
        WaitForState(StateId::Lobby);
        WaitForState(isInRoom ? StateId::Room : StateId::Saga);
        EXPECT_TRUE(Sagas()->IsSaga());
    }
}

// The player was in the lobby when the game requested the summary of a round, but is already on the saga's road when it
// arrives.
TEST_F(SagasTest, LateSummaryStartsTheRideFromTheRoad) {
    Show("fairytalesaga");
    Game::GetFeature<EndGameSummaryFeature>()->OnReceiveGameSummary({}, 1);
    WaitForState(StateId::EndGame);
}

TEST_F(SagasTest, ChosenRoomGoesBeforeTheCelebration) {
    const auto room = Game::GetFeature<RoomFeature>();
    Join(Track("fairytalesaga").Room->Id);
    Game::GetFeature<EndGameSummaryFeature>()->OnReceiveGameSummary(UsualSummary(), room->Data()->RoomId);
    _game.WaitFor("ClaimButton");
    // Completing this stop would normally lead to its celebration on the road. The room chosen in
    // the next line must win.
    GivePieces(Track("fairytalesaga"), 1, 1);
    room->ForceJoinRoom(1);
    _game.Pass(1);
    _game.WaitUntil(
        [&] {
            // Which popups are in the way depends on the round, so whatever button is there gets
            // pressed. Buy 1 comes last, after the ones that close something; buying a card ends
            // the loop, because the room then goes to PreGame.
            for (const char* const way : {"ClaimButton", "Ok", "Claim", "Close", "Buy 1"})
                if (_game.TryPress(way)) _game.Pass(0.5);
            return room->CurrentRoomSubState() == RoomSubState::PreGame;
        },
        "the bought card");
    EXPECT_EQ(RoomId(), 1);
}

TEST_F(SagasTest, FinishedStopLeadsFromItsRoomToTheRoad) {
    // The first four stops are done before the restart, so the player boards at the fifth, whose
    // pieces are given only after the round.
    GivePieces(Track("fairytalesaga"), 1, 4);
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    CloseAll();
    Show("fairytalesaga");
    CloseAll();
    // The first Play opens the popup of the current stop, and the one in that popup joins the
    // room.
    _game.Press("Play");
    _game.WaitFor("EpisodeCollectionPopup");
    _game.Press("Play");
    _game.WaitFor("Buy 2");
    CloseAll();
    Game::GetFeature<EndGameSummaryFeature>()->OnReceiveGameSummary(UsualSummary(), RoomId());
    _game.WaitFor("ClaimButton");
    GivePieces(Track("fairytalesaga"), 5, 5);
    _game.Press("ClaimButton");
    // The comma presses Ok if it is there, ignores whether that worked, and lets only the state
    // decide when the wait ends.
    _game.WaitUntil([&] { return _game.TryPress("Ok"), IsIn(StateId::Saga); }, "the saga's road");
    // It was the last stop of its story. The road opens there, and then leads to the next story.
    _game.Pass(1);
    ASSERT_EQ(CompareWithScreen({{"Dawn/Here/Object", "sagas/stop-here"}, {"Dawn/Done/Object", ""},
                  {"Engine(Clone)/Pieces/Words", "6/6"}}),
        "");
    const auto place = [](const char* name) {
        return stage::Get<stage::Scene>().Find(name)->GetRect()->AnchoredPosition().x;
    };
    // The road must have scrolled: the player's engine stands within 300 units of the finished
    // stop.
    EXPECT_NEAR(place("Engine(Clone)"), place("Dawn"), 300);
    _game.Press("Claim");
    _game.WaitFor("Blank page");
}

class WeekendInvitationTest : public SagaPlayer {
protected:
    // An hour later, at 12:50, the weekend's saga is already open, and level 19 is enough to enter
    // it.
    WeekendInvitationTest() : SagaPlayer(19, FridayMorning + std::chrono::hours(1)) {}
};

TEST_F(WeekendInvitationTest, AppearsUntilTheLastStopIsDone) {
    constexpr int LastStop = 6;
    // The invitation belongs to the start of the game, so this restarts it and gives the popup ten
    // seconds to appear in the lobby.
    const auto isInvited = [this] {
        _game.StartAgain();
        _game.WaitFor("WorldTour");
        _game.Pass(10);
        return _game.Shows("WeekendRacePopup");
    };
    // The first pass completes stops 1 to 5 and leaves one to play, so the invitation appears. The
    // second completes stop 6, and nothing is left to invite to.
    for (const auto& [from, to] : {std::pair(1, LastStop - 1), std::pair(LastStop, LastStop)}) {
        GivePieces(Track("weekendsaga"), from, to);
        // Forgets when the last invitation was shown. Otherwise the daily limit would hide the
        // popup in the second pass, and the test would succeed for the wrong reason.
        stage::Get<stage::Preferences>().Delete("WeekendRaceTimeStamp");
        EXPECT_EQ(isInvited(), to < LastStop);
        if (to < LastStop) {
            _game.Press("Go");
            WaitForState(StateId::Saga);
            EXPECT_FALSE(isInvited()) << "one invitation a day is enough";
        }
    }
}

// Every track changes its game ten minutes after the start.
class RotationTest : public SagaPlayer {
protected:
    // Must come before WaitForNextGame, which recognises the new room by its difference from
    // _first.
    void JoinFirstGame() {
        _first = Track("fairytalesaga").Room->Id;
        Join(_first);
        EXPECT_TRUE(_game.Shows("Next: Classic"));
    }
    void WaitForNextGame() {
        _game.WaitUntil([this] { return RoomId() != _first && IsIn(StateId::Room); }, "the room of the next game");
        // The catalogue's track must name the new room too, not just the player's current data.
        EXPECT_EQ(RoomId(), Track("fairytalesaga").Room->Id);
        _game.WaitFor("Buy 2");
        EXPECT_TRUE(_game.Shows("Next: River"));
    }
    // Lets time pass until this many seconds remain before the change. With 500 seconds left,
    // PassUntil(2) passes 498. The server's clock is used because the schedule follows it.
    void PassUntil(double secondsBefore) {
        const auto& rotation = *Track("fairytalesaga").RoomRotationController();
        const auto left = Game::GetService<ServerTimeService>()->TimeLeft(rotation.NextCycleAt);
        _game.Pass(std::chrono::duration<double>(left).count() - secondsBefore);
    }

    int _first = 0;
};

// In a saga's room, a popup announces which game is played, and for how long. It must also open if another popup has
// just explained the rules.
TEST_F(RotationTest, EachGameIsAnnounced) {
    // Join would close the popups that this test is about, so the room is joined directly.
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(Track("fairytalesaga").Room->Id);
    _game.WaitFor("Got it");
    _game.Press("Got it");
    _game.WaitFor("Changes in");
    _game.Pass(1);
    _game.CheckScreen("saga-game-announced");
    // The seconds in this text come from the waits above, so a longer or shorter wait there
    // changes it.
    EXPECT_EQ(
        CompareWithScreen({{"Paper/Game", "Dice"}, {"Pictures/dice", "sagas/games/dice"},
            {"Rules/dice", "Four blue or six yellow dice win a bingo."}, {"UntilNext/Time", "Changes in 09m 55s"}}),
        "");
    CloseAll();
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.WaitUntil([] { return !IsIn(StateId::Room); }, "the room to close");
    _game.Pass(3);
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(Track("fairytalesaga").Room->Id);
    _game.WaitFor("Buy 2");
    _game.Pass(3);
    EXPECT_FALSE(_game.Shows("Changes in")) << "once is enough";
}

TEST_F(RotationTest, RoomSwitchesImmediatelyWithoutCards) {
    JoinFirstGame();
    _game.CheckScreen("saga-room");
    EXPECT_EQ(CompareWithScreen({{"RoomRotation/Game", "Dice"}, {"GamePictures/dice", "sagas/games/dice"},
                  {"Object/RoomName", "The Night Train"}, {"Chat/Instance", "Departure"}, {"MedalCount/Amount", "0/50"},
                  {"Collection/Pieces", "0/4"}, {"Tier", ""}}),
        "");
    PassUntil(2);
    // Either the button is gone, or pressing it starts no purchase. Both are right, but cards
    // bought now would belong to a game that is about to end.
    EXPECT_FALSE(_game.TryPress("Buy 2") && Game::GetFeature<CardPurchaseFeature>()->IsPurchasingCards())
        << "it is too late to buy cards for this game";
    WaitForNextGame();
    EXPECT_EQ(CompareWithScreen({{"RoomRotation/Game", "Classic"}, {"GamePictures/classic", "sagas/games/classic"},
                  {"GamePictures/dice", ""}, {"UntilNext/Time", "1h 39m"}}),
        "");
    _game.CheckScreen("saga-room-next");
}

// A track may have its own booster. The room must show it beside any other active booster.
TEST_F(RotationTest, TwoHappyHoursShowBesideTheStake) {
    constexpr double EndOfTheFirst = 500;
    _game.Pass(EndOfTheFirst);
    pellavo::Items items;
    auto& booster = *items.mutable_container()->mutable_timedboosters()->add_data();
    booster.set_id("double_xp");
    // The expiry is counted from the server's clock, as the game is set to January 2024 and the
    // computer's own clock would be far off.
    const auto end = Game::GetService<ServerTimeService>()->GetUtcTime().time_since_epoch() + std::chrono::minutes(7);
    booster.set_expiresat(std::chrono::duration_cast<std::chrono::milliseconds>(end).count());
    Game::GetService<InventoryBingoService>()->Deposit(items);
    Join(Track("fairytalesaga").Room->Id);
    _game.WaitFor("AlsoHappy");
    _game.CheckScreen("saga-two-happy-hours");
    EXPECT_EQ(CompareWithScreen({{"Happy/Time", "1h"}, {"Happy/Icon", "boosters/double-chests"},
                  {"AlsoHappy/Time", "05m"}, {"AlsoHappy/Icon", "icons/double-xp"}}),
        "");
}

// A jigsaw can also be completed between rounds, for example by trading pieces.
TEST_F(RotationTest, CompletedJigsawLeadsFromItsRoomToTheRoad) {
    JoinFirstGame();
    GivePieces(Track("fairytalesaga"), 1, 1);
    // The jigsaw is complete, but the road must wait until the prize popup is closed, which
    // CloseAll does below.
    _game.Pass(3);
    EXPECT_TRUE(IsIn(StateId::Room)) << "the player sees the prize first";
    CloseAll();
    WaitForState(StateId::Saga);
}

TEST_F(RotationTest, RoomSwitchWaitsForBoughtCards) {
    JoinFirstGame();
    PassUntil(5);
    _game.Press("Buy 2");
    _game.WaitUntil(
        [] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::PurchaseCards; },
        "the bought cards");
    // Only five seconds were left when the cards were bought, so the change is now overdue. The
    // player must still be in the first room.
    _game.Pass(20);
    EXPECT_EQ(RoomId(), _first);
    // Looks once a minute whether the round has ended, for at most eight minutes, so that a round
    // that never ends can't hang the test.
    for (int minutes = 0; minutes < 8 && !IsIn(StateId::EndGame); ++minutes) _game.Pass(60);
    EXPECT_EQ(RoomId(), _first);
    _game.Pass(30);
    // The summary of the round is the last thing that holds the player back. Once it is closed,
    // the overdue change may happen.
    CloseAll();
    WaitForNextGame();
}

}  // namespace
}  // namespace Engine
