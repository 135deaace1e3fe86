// The server restarts while the player is in the game. They finish what they have paid for, and come back to where they
// were.
#include "game/friends/friends_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/recovery/reload_feature.h"
#include "game/round/room_feature.h"
#include "practice/accounts.pb.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataReload.pb.h"
#include "stage/core/clock.h"
#include "stage/system/preferences.h"
#include "tests/game/guest.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"

namespace Engine {
namespace {

// Restarts the client, cuts its connection or holds back answers, then checks which state the
// player lands in and whether client and server agree on the coins. The fixture opens the game and
// enters the lobby. From there, a typical test goes to the room, buys cards, announces the restart
// and answers the question with Restart(). All of this runs through `_game`, which presses buttons
// as the player, changes the account on the practice server and switches the network. Balances
// that were read on the server before a purchase are the yardstick for refunds.
class ReloadTest : public testing::Test {
protected:
    ReloadTest() {
        _game.EnterLobby();
        _game.Pass(1.5);
    }
    // Lets half a second pass after the message, so that a caller can check at once whether the
    // question has come up or is still held back.
    void Announce() {
        _game.OnServer().Push(pellavo::Reload());
        _game.Pass(0.5);
    }
    // Must be called in the lobby. The tests rely on this button leading to room 1, where they
    // also seat their guests and players.
    void GoToRoom() {
        _game.Press("Play");
        _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
        _game.Pass(1);
    }
    // Works wherever the question is still to come, but expects the player to be in the lobby by
    // then. The two waits must stay in this order: the old client is still in the lobby when the
    // button is pressed, so a wait for the lobby alone would succeed before the restart has begun.
    void Restart() {
        _game.WaitFor("SwapConfirmPopup");
        EXPECT_TRUE(IsIn(StateId::Lobby));
        _game.Press("Go");
        _game.WaitUntil([] { return !IsIn(StateId::Lobby); }, "the client to restart");
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    }
    // Compares the two sides only with each other. A test that cares about the amount must also
    // compare it with a balance it has noted before.
    void ExpectSameCoins() { EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(_game.OnServer(), "coins")); }
    // `coins` is the whole balance after the refund, not the refund itself. The client's count is
    // awaited first, then compared with the server's.
    void ExpectRefund(std::int64_t coins) {
        _game.WaitFor("DepositPopup");
        _game.Press("Claim");
        _game.WaitUntil([&] { return Game::Held(ItemType::Coins) == coins; }, "the refund to arrive");
        ExpectSameCoins();
    }

    Game _game;
};

TEST_F(ReloadTest, LobbyAsksOnceBeforeRestarting) {
    // Two messages arrive before the question is answered. One answer must settle both, so no
    // question may be open after the restart.
    Announce();
    Announce();
    _game.WaitFor("Let's go! (14)");
    _game.WaitFor("Let's go! (13)");
    Restart();
    // A return to a room would take a moment, so the lobby is checked only after three seconds.
    _game.Pass(3);
    EXPECT_TRUE(IsIn(StateId::Lobby)) << "the player was in no room before the restart";
    EXPECT_FALSE(_game.Shows("SwapConfirmPopup"));
    ExpectSameCoins();
}

TEST_F(ReloadTest, QuestionFollowsThePlayerToTheRoom) {
    Announce();
    _game.WaitFor("SwapConfirmPopup");
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(1, {});
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    _game.WaitFor("SwapConfirmPopup");
}

TEST_F(ReloadTest, ReconnectLoadsChangesFromAnotherDevice) {
    practice::Player& player = _game.OnServer();
    // The connection goes first and the account changes after it, so the client can't have heard
    // of the 500 coins. Equal balances at the end show that it has loaded the account anew.
    player.Drop();
    player.ChangeAccount().set_latestgame("~");
    practice::Grant(player, {{"coins", 500}});
    _game.WaitFor("Connection lost");
    _game.Press("Reconnect");
    _game.WaitUntil([] { return !IsIn(StateId::Lobby); }, "the client to restart");
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    ExpectSameCoins();
}

// The connection broke while the computer was asleep. The game must say so immediately, and not try to restore it
// first.
TEST_F(ReloadTest, WakingFromSleepReportsTheLostConnection) {
    stage::Get<stage::Clock>().Pass(1000);
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("Connection lost"));
}

// If the server doesn't answer a spin of the wheel, the game doesn't know what the player has paid and won. It has to
// restart, but only after the round.
TEST_F(ReloadTest, UnansweredRequestRestartsAfterTheRound) {
    GoToRoom();
    RoomPlayer player(_game, 1);
    player.Buy(1);
    _game.WaitUntil([] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
    // Has to be set before the wheel is spun, because it applies to the next request of this name.
    _game.server.DelayNext("WheelSpin", 100);
    _game.Press("WheelTab");
    _game.Press("Spin");
    // Expires together with the present client. It is taken before the restart, since afterwards
    // it would belong to the new client and tell nothing.
    const auto life = Client::BaseInstance()->Life();
    player.PlayRound();
    _game.WaitFor("ClaimButton");
    EXPECT_FALSE(life.expired());
    _game.Press("ClaimButton");
    _game.WaitUntil(
        [&] {
            // Presses whichever of these buttons is on the screen, until the client is gone. The
            // check in front of each press keeps the loop from pressing buttons of the new client.
            for (const char* const way : {"Continue", "GoOn", "Close"}) life.expired() || _game.TryPress(way);
            return life.expired();
        },
        "the client to restart");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the player's room to open");
}

// The game has to restart because of an unanswered request, but the connection is lost. It must wait for the
// connection: without one, the player couldn't get back in.
TEST_F(ReloadTest, UnansweredRequestRestartsOnceOnline) {
    GoToRoom();
    _game.server.DelayNext("WheelSpin", 100);
    _game.Press("WheelTab");
    _game.Press("Spin");
    const auto life = Client::BaseInstance()->Life();
    // Neither these 25 seconds nor the ten offline ones may end in a restart. The check after them
    // covers both.
    _game.Pass(25);
    _game.network->SetReachable(false);
    _game.Pass(10);
    EXPECT_FALSE(life.expired());
    _game.network->SetReachable(true);
    _game.WaitUntil([&] { return life.expired(); }, "the client to restart");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the player's room to open");
}

TEST_F(ReloadTest, RestartReturnsToTheRoom) {
    GoToRoom();
    _game.server.AnnounceRestart();
    // The player is in the room now, but Restart() expects the question in the lobby. The client
    // therefore has to leave the room by itself before it asks.
    Restart();
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the player's room to open");
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->RoomId, 1);
    ExpectSameCoins();
    EXPECT_FALSE(Game::GetFeature<ReloadFeature>()->TryRecoverReloadRoomState()) << "the room is restored only once";
}

// When the restart is announced: after the purchase but before a ball is called, once the first
// ball is out, or after the last daub while the rewards are still unclaimed.
enum class Moment { LastCall, FirstBall, RideHome };
class ReloadAndRoundTest : public ReloadTest, public testing::WithParamInterface<Moment> {};
INSTANTIATE_TEST_SUITE_P(
    Announced, ReloadAndRoundTest, testing::Values(Moment::LastCall, Moment::FirstBall, Moment::RideHome));

TEST_P(ReloadAndRoundTest, RoundIsFinishedBeforeTheRestart) {
    GoToRoom();
    RoomPlayer player(_game, 1);
    player.Buy(2);
    if (GetParam() == Moment::LastCall) Announce();
    _game.WaitUntil([] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
    // This case goes through the server's own announcement, while the other two push the message
    // to the player directly.
    if (GetParam() == Moment::FirstBall) _game.server.AnnounceRestart();
    player.PlayRound();
    EXPECT_EQ(player.Faults(), "");
    if (GetParam() == Moment::RideHome) Announce();
    // In all three cases, the question has to wait until the rewards are claimed.
    EXPECT_FALSE(_game.Shows("SwapConfirmPopup"));
    player.ClaimRewards();
    Restart();
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the player's room to open");
    ExpectSameCoins();
}

// Another player is still choosing cards, so the round doesn't begin yet.
TEST_F(ReloadTest, CardsForAnUnstartedRoundAreRefunded) {
    Guest ann(_game.server, "Ann");
    ann.Join(1);
    GoToRoom();
    const std::int64_t before = practice::Held(_game.OnServer(), "coins");
    RoomPlayer(_game, 1).Buy(2);
    // Without this check, a purchase that cost nothing would make the refund below look right.
    EXPECT_LT(practice::Held(_game.OnServer(), "coins"), before);
    Announce();
    ExpectRefund(before);
    Restart();
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the player's room to open");
    ExpectSameCoins();
}

// The player was offline for so long that the server no longer keeps their seat.
TEST_F(ReloadTest, LostSeatLeadsToTheLobby) {
    GoToRoom();
    _game.network->SetReachable(false);
    _game.Pass(62);
    _game.network->SetReachable(true);
    _game.WaitFor("DefaultSystemAlert");
    _game.Pass(1);
    _game.Press("Close");
    _game.WaitUntil([] { return !IsIn(StateId::Room); }, "the client to restart");
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    _game.Pass(1.5);
    GoToRoom();
    RoomPlayer(_game, 1).Buy(1);
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->CurrentRoomSubState(), RoomSubState::PreGame);
    ExpectSameCoins();
}

TEST_F(ReloadTest, ClosedRoomLeadsToTheLobby) {
    GoToRoom();
    Announce();
    // Set before the restart, because the new client asks to join the room on its own as soon as
    // it is back.
    _game.server.RefuseNext("join_room", 1);
    Restart();
    _game.WaitFor("DefaultSystemAlert");
    _game.Press("Close");
    _game.Pass(1);
    EXPECT_TRUE(IsIn(StateId::Lobby));
    ExpectSameCoins();
    // Only one request was refused, so the same room must open again.
    GoToRoom();
}

TEST_F(ReloadTest, InterruptedRoundIsRefunded) {
    GoToRoom();
    const std::int64_t before = practice::Held(_game.OnServer(), "coins");
    RoomPlayer(_game, 1).Buy(2);
    _game.WaitUntil([] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
    ChargePowerUp(PowerUpType::Daub, _game.server);
    // Read after charging and before use, so it is the number that the refund has to restore. The
    // next check shows that one was really spent.
    const std::int64_t bag = practice::Held(_game.OnServer(), "powerups/1");
    _game.Press("PowerUp");
    _game.Pass(1);
    EXPECT_EQ(practice::Held(_game.OnServer(), "powerups/1"), bag - 1);
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    // Nothing is claimed here, unlike in ExpectRefund(): the server must have paid everything back
    // by the time the lobby is shown.
    EXPECT_EQ(practice::Held(_game.OnServer(), "coins"), before);
    EXPECT_EQ(practice::Held(_game.OnServer(), "powerups/1"), bag);
    ExpectSameCoins();
}

TEST_F(ReloadTest, LeavingBeforeTheRoundIsRefunded) {
    GoToRoom();
    const std::int64_t before = practice::Held(_game.OnServer(), "coins");
    RoomPlayer(_game, 1).Buy(2);
    _game.Pass(1);
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    ExpectRefund(before);
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    EXPECT_EQ(practice::Held(_game.OnServer(), "coins"), before) << "the refund is paid only once";
}

// The player leaves just before the round. The connection is lost at the same moment, so the server learns of it late.
TEST_F(ReloadTest, LeavingInTimeWhileOfflineIsRefunded) {
    GoToRoom();
    const std::int64_t before = practice::Held(_game.OnServer(), "coins");
    RoomPlayer(_game, 1).Buy(2);
    const auto room = Game::GetFeature<RoomFeature>();
    _game.WaitUntil([&] { return room->Data()->IntermissionTimer <= 4; }, "the last call");
    // No time passes between leaving and losing the connection.
    room->LeaveRoom();
    _game.network->SetReachable(false);
    _game.Pass(1.5);
    _game.network->SetReachable(true);
    ExpectRefund(before);
}

TEST_F(ReloadTest, LeavingDuringTheRoundIsNotRefunded) {
    GoToRoom();
    RoomPlayer(_game, 1).Buy(2);
    _game.WaitUntil([] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
    _game.Pass(1);
    const std::int64_t paid = practice::Held(_game.OnServer(), "coins");
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.WaitFor("WorldTour");
    EXPECT_FALSE(practice::HasMail(_game.OnServer(), "refund"));
    // A refund might also be paid at the next start, as after an interrupted round. The balance is
    // therefore checked once more behind it.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    EXPECT_EQ(practice::Held(_game.OnServer(), "coins"), paid);
    ExpectSameCoins();
}

// The connection breaks before the round, but works again when the round begins.
TEST_F(ReloadTest, PlayedRoundIsNotRefundedAfterADisconnect) {
    GoToRoom();
    RoomPlayer player(_game, 1);
    player.Buy(2);
    _game.OnServer().Drop();
    const auto covered = [] {
        return std::ranges::count_if(
            RoomPlayer::Look().Squares, [](const auto& square) { return square.second.IsCovered; });
    };
    const auto before = covered();
    // PlayOn() has to be called again and again for the player to go on daubing. Squares that were
    // covered before don't count, only an increase does.
    _game.WaitUntil([&] { return player.PlayOn() && covered() > before; }, "the player's first daub");
    _game.Pass(1);
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    EXPECT_FALSE(practice::HasMail(_game.OnServer(), "refund"));
}

TEST_F(ReloadTest, RoomOfAnotherPlayerIsNotRestored) {
    auto& preferences = stage::Get<stage::Preferences>();
    GoToRoom();
    Announce();
    _game.WaitFor("SwapConfirmPopup");
    // The question is open, so the room has been stored by now. Changing the stored player before
    // the restart makes that room look like someone else's.
    preferences.SetInt("reload_player", preferences.GetInt("reload_player") + 1);
    EXPECT_FALSE(Game::GetFeature<ReloadFeature>()->TryRecoverReloadRoomState());
    Restart();
    _game.Pass(2);
    EXPECT_TRUE(IsIn(StateId::Lobby));
}

}  // namespace
}  // namespace Engine
