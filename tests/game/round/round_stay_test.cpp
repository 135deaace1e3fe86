// Joining and leaving rooms.
#include <cstdlib>
#include <random>
#include <set>

#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_feature.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataDaub.pb.h"
#include "protocol/cmdDataInstanceAboutToClose.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/core/clock.h"
#include "stage/widgets/input.h"
#include "tests/game/console_player.h"

namespace Engine {
namespace {

// Drives a real client against a practice server in the same process, with each test starting from
// a seat in room 1. Tests call the client's features directly, then let simulated time pass so
// that requests and answers can travel. Callbacks made by `Note` append to `_heard`, so one string
// comparison checks both the results and their order. The fixture is built anew for each test, so
// no seat, fault or text carries over.
class RoundStayTest : public testing::Test {
protected:
    RoundStayTest() { _player.Enter(1); }

    RoomFeature& Room() { return *_player.Feature<RoomFeature>(); }
    CardPurchaseFeature& Purchases() { return *_player.Feature<CardPurchaseFeature>(); }
    practice::Rooms& Hall() { return _player.server.Part<practice::Rooms>(); }
    // Returns a callback that adds its name and its result to `_heard`.
    ResultCallback Note(std::string name) {
        // The name is moved into the callback because the callback may run long after `Note` has
        // returned. It writes through `this`, so it is only valid while the fixture lives.
        return [this, name = std::move(name)](
                   const Result<>& result) { _heard += name + (result.Success() ? "+ " : "- "); };
    }

    // The option concerns room 6, which RoomThatNeedsAnUpdateIsNotJoined expects to be refused.
    ConsolePlayer _player{1, {}, {"--newer-room 6"}};
    std::string _heard;
};

// Asking for the current room succeeds at once, and JoinRoom fails because the player already has
// a room. The request for 8 is replaced by the one for 9 before any time passes, so its callback
// reports failure instead of staying silent.
TEST_F(RoundStayTest, TheLastRoomChosenIsJoined) {
    Room().ForceJoinRoom(1, Note("same"));
    Room().JoinRoom(8, Note("joined already"));
    Room().ForceJoinRoom(8, Note("8"));
    Room().ForceJoinRoom(9, Note("9"));
    _player.Pass(2);
    EXPECT_EQ(_heard, "same+ joined already- 8- 9+ ");
    EXPECT_EQ(Room().Data()->RoomId, 9);

    // With a callback, LeaveRoom doesn't open the lobby: the caller decides where the player goes next.
    _heard.clear();
    Room().LeaveRoom(Note("a"));
    // Leaving is still under way here, so this call shares its outcome and succeeds too. A second
    // later there is no room left to leave, and the third call fails.
    Room().LeaveRoom(Note("b"));
    _player.Pass(1);
    Room().LeaveRoom(Note("nowhere"));
    EXPECT_EQ(_heard, "a+ b+ nowhere- ");
    EXPECT_FALSE(_player.IsInLobby());
}

// The refusal must come before the old seat is given up: the player is still in room 1 afterwards.
// Compare RefusedRoomSwitchLeadsToTheLobby, where the server refuses only after the player has
// left.
TEST_F(RoundStayTest, RoomThatNeedsAnUpdateIsNotJoined) {
    Room().ForceJoinRoom(6, Note("6"));
    _player.Pass(2);
    EXPECT_EQ(_heard, "6- ");
    EXPECT_TRUE(Room().IsActiveRoom());
    EXPECT_EQ(Room().Data()->RoomId, 1);
}

// When the next room refuses the player, they have already left the old one.
TEST_F(RoundStayTest, RefusedRoomSwitchLeadsToTheLobby) {
    _player.server.RefuseNext("join_room", 1);
    Room().ForceJoinRoom(8, Note("8"));
    _player.PassUntil([&] { return _player.IsInLobby(); }, "the lobby to appear");
    EXPECT_EQ(_heard, "8- ");
}

// While the player is leaving a room, they can't buy cards, because these would be lost. The attempt must not make the
// client leave twice.
TEST_F(RoundStayTest, CardsCantBeBoughtWhileLeaving) {
    // A set of message ids counts a repeated sending of the same request once, so only a second,
    // separate leave request would raise the size above 1.
    std::set<std::string> leaves;
    // Assigning a handler replaces the previous one, so that one is copied into the capture first
    // and called at the end. It may be empty, hence the check.
    _player.server.onTraffic = [&, hear = _player.server.onTraffic](const practice::Traffic& traffic) {
        if (traffic.kind == practice::Traffic::Request && traffic.name == "leave_room") leaves.insert(traffic.msgId);
        if (hear) hear(traffic);
    };
    // Without an answer, leaving is still unfinished when the purchase is attempted a second
    // later. The 20 seconds after it leave time for the request to be repeated.
    _player.server.DropNextAnswer("leave_room");
    Room().LeaveRoom(Note("left"));
    _player.Pass(1);
    Purchases().PurchaseCards(1);
    _player.Pass(20);
    EXPECT_EQ(_heard, "left+ ");
    EXPECT_EQ(leaves.size(), 1U);
}

TEST_F(RoundStayTest, LeavingIsRefusedAsTheRoundBegins) {
    Purchases().PurchaseCards(1);
    Room().ChangeRoomState(RoomSubState::PreGame);
    _player.PassUntil([&] { return Room().Data()->IntermissionTimer == 2; }, "the last seconds");
    // No time passes between these calls and the check, so both refusals have to be reported
    // immediately.
    Room().LeaveRoom(Note("late"));
    Room().ForceJoinRoom(8, Note("8"));
    EXPECT_EQ(_heard, "late- 8- ");
}

TEST_F(RoundStayTest, ClosingInstanceIsReplacedByANewOne) {
    // LeaveInstance gives up the instance but not the room: OnRoomLeft stays silent until the
    // player really leaves, which is why `_heard` is still empty after the next instance has been
    // joined.
    const auto closing = Room().OnInstanceClosingStateChange.Subscribe([&](auto) { Room().LeaveInstance(); });
    const auto left = Room().OnRoomLeft.Subscribe([&](RoomData&) { _heard += "left "; });
    _player.OnServer().PushInRoom(pellavo::InstanceAboutToClose());
    // Wait for the old seat to go first. Otherwise the next wait could end at once, because the
    // old room still counts as active.
    _player.PassUntil([&] { return !Room().IsActiveRoom(); }, "the instance to close");
    _player.PassUntil([&] { return Room().IsActiveRoom(); }, "the next instance to be joined");
    EXPECT_EQ(_heard, "");
    _player.Leave();
    _player.Pass(5);
    EXPECT_EQ(_heard, "left ");
    EXPECT_TRUE(_player.IsInLobby());
}

TEST_F(RoundStayTest, InstanceClosesAfterAnHour) {
    const auto closing = Room().OnInstanceClosingStateChange.Subscribe([&](InstanceClosingState state) {
        if (state == InstanceClosingState::InstanceAboutToClose) Room().LeaveInstance();
    });
    // Starts the round on the server, without buying cards, then waits until the client has seen
    // it begin and end. The last 10 seconds give a closing instance time to be replaced.
    const auto playRound = [&] {
        Hall().FindOpen(1)->StartGame();
        _player.PassUntil(
            [&] { return Room().Data()->ServerRoomState == ServerRoomState::Game; }, "the round to begin");
        _player.PassUntil([&] { return Room().Data()->ServerRoomState != ServerRoomState::Game; }, "the round to end");
        _player.Pass(10);
    };
    const std::string first = Room().Data()->InstanceId;
    playRound();
    EXPECT_EQ(Room().Data()->InstanceId, first);
    // 60 passes of 60 seconds make the hour. The instance is still the first one after it, because
    // closing waits for the end of a round: only the second playRound brings a new id.
    for (int minute = 0; minute < 60; ++minute) {
        // Touch the screen: inactive players have to leave the room.
        stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Began, {});
        stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Ended, {});
        _player.Pass(60);
    }
    ASSERT_TRUE(Room().IsActiveRoom());
    EXPECT_EQ(Room().Data()->InstanceId, first);
    playRound();
    EXPECT_TRUE(Room().IsActiveRoom());
    EXPECT_NE(Room().Data()->InstanceId, first);
}

TEST_F(RoundStayTest, UnknownPatternsLeadBackToTheLobby) {
    // Changes the cards on the server before they are sent, so the client receives pattern names
    // that it doesn't know.
    Hall().rigging.deal = [](std::vector<practice::Card>& cards) {
        for (practice::Card& card : cards)
            for (auto& target : *card.mutable_patterntargets()) target.set_pattern("of another version");
    };
    const auto bought = Purchases().OnCardsPurchaseCompleted.Subscribe(
        [&](const auto&, const RoomData* room) { _heard += room ? "bought" : "failed"; });
    Purchases().PurchaseCards(4);
    _player.PassUntil([&] { return _player.IsInLobby(); }, "the lobby to appear");
    EXPECT_EQ(_heard, "failed");
    // Compares the client's balance with the server's rather than with a fixed amount: after a
    // failed purchase, the two must still agree.
    EXPECT_EQ(_player.Service<InventoryBingoService>()->GetAmount(ItemType::Coins)->GetAmount(),
        practice::Held(_player.OnServer(), "coins"));
}

// Joins are interrupted at different moments: the connection is lost for a short or a long time, or the server
// restarts. If the client shows a room afterwards, the player must be able to buy cards there.
TEST_F(RoundStayTest, ShownRoomAlwaysHasASeat) {
    _player.Leave();
    // 2 kinds of interruption, 3 downtimes and 8 moments make 48 joins. The moments lie 0 to 0.7
    // seconds after the request; with a fixed delay of 0.2 seconds, they fall into different steps
    // of the join.
    for (const bool isRestart : {false, true})
        for (const double downtime : {3.0, 10.0, 30.0})
            for (int moment = 0; moment < 8; ++moment) {
                SCOPED_TRACE(std::to_string(moment) + ", " + std::to_string(downtime) + (isRestart ? " restart" : ""));
                _player.PassUntil([&] { return _player.IsInLobby(); }, "the lobby to appear");
                _player.network->SetFaults({.shortestDelay = 0.2, .longestDelay = 0.2, .downtime = downtime});
                Room().JoinRoom(1);
                _player.Pass(moment * 0.1);
                if (isRestart) {
                    _player.network->Restart();
                } else {
                    _player.network->SetReachable(false);
                    _player.Pass(downtime);
                    _player.network->SetReachable(true);
                }
                _player.Pass(downtime + 60);
                // Ending up without a room is acceptable. Only a room that is shown but sells no
                // cards is a failure.
                if (!Room().IsActiveRoom()) continue;
                bool isBought = false;
                const auto bought = Purchases().OnCardsPurchaseCompleted.Subscribe(
                    [&](const auto&, const RoomData* room) { isBought = room != nullptr; });
                Purchases().PurchaseCards(1);
                _player.Pass(5);
                EXPECT_TRUE(isBought);
                _player.Leave();
            }
}

TEST_F(RoundStayTest, FailedJoinReleasesTheSeat) {
    _player.Leave();
    _player.PassUntil([&] { return _player.IsInLobby(); }, "the lobby to appear");
    const auto lobby = _player.Feature<LobbyRoomFeature>();
    const std::string before = lobby->InstanceId();
    // Refuses a later step than `join_room`: the player has already been given an instance, so the
    // seat has to be handed back.
    _player.server.RefuseNext("RoomInfo", 1);
    Room().JoinRoom(8, Note("8"));
    Room().JoinRoom(9, Note("9"));
    _player.Pass(2);
    EXPECT_NE(lobby->InstanceId(), before) << "error reports must name the new instance";
    // 9 is heard first because it is turned down at once while the join of 8 is pending; 8 fails
    // only when the server's refusal arrives.
    EXPECT_EQ(_heard, "9- 8- ");
    EXPECT_FALSE(_player.OnServer().IsInRoom());
    Room().JoinRoom(8, Note("8"));
    _player.Pass(2);
    EXPECT_EQ(_heard, "9- 8- 8+ ");
}

// The message names the player as taking part in the running round, but they hold no cards, so the
// client must not enter it.
TEST_F(RoundStayTest, JoiningARoundNeedsCards) {
    pellavo::InstanceStateChange change;
    change.set_state(static_cast<int>(ServerRoomState::Game));
    change.add_in_game_user_ids(std::to_string(_player.OnServer().Id()));
    Room().OnInstanceStateChanged(change);
    EXPECT_FALSE(Purchases().CanJoinRoomAfterInstanceStateChange());
}

// The device was suspended while four balls were called. The game must then show them in four consecutive frames, and
// the next ball when it is due.
TEST_F(RoundStayTest, MissedBallsComeOneByOne) {
    Purchases().PurchaseCards(1);
    const auto line = _player.Feature<BallsLineFeature>();
    std::vector<std::int64_t> frames;
    const auto balls = line->OnBallAppeared.Subscribe(
        [&](const BallsLineData&) { frames.push_back(stage::Get<stage::Clock>().FrameCount()); });
    _player.PassUntil([&] { return frames.size() == 3; }, "the third ball");
    // Moves the clock without letting the game show frames in between. At one ball every 3
    // seconds, 12 seconds hide four balls: 3 seen + 4 missed = 7.
    stage::Get<stage::Clock>().Pass(12);
    _player.Pass(0.7);
    ASSERT_EQ(frames.size(), 7u);
    // frames[3] is the first missed ball, so the comparison starts with the one after it.
    for (int i = 4; i < 7; ++i) EXPECT_EQ(frames[i], frames[i - 1] + 1);
    // 0.7 + 2.1 = 2.8 seconds after the suspension, the eighth ball isn't due yet; at 3.2 seconds
    // it is.
    _player.Pass(2.1);
    EXPECT_EQ(frames.size(), 7u);
    _player.Pass(0.4);
    EXPECT_EQ(frames.size(), 8u);
}

// The client must not crash if the server's answers are damaged. PELLAVO_DAMAGES=10000 repeats this test 10,000 times.
TEST_F(RoundStayTest, DamagedAnswersDontCrashTheClient) {
    const char* const wanted = std::getenv("PELLAVO_DAMAGES");
    // Fixed seeds make each run repeat the same damages, so a failure can be reproduced.
    std::mt19937_64 random(1);
    practice::Chance chance(1);
    pellavo::PurchaseCardsResponse purchase;
    for (const int room : {1, 8, 10}) *purchase.add_cards() = practice::DealCard(room, chance);
    // Unset fields take up no bytes in a serialized message, so optional parts are filled in to
    // give the damage something to hit.
    for (auto& card : *purchase.mutable_cards()) {
        auto& bonus = *card.add_bonuses();
        bonus.set_type("coins");
        bonus.add_square(250);
        bonus.add_square(7);
        card.add_burstpoints()->add_positions()->set_x(3);
        card.add_minigametokens()->set_daubnum(4);
        card.add_layer()->add_numbers(9);
    }
    purchase.add_powerups("4");
    auto& bonus = *purchase.add_complementarybonuses();
    bonus.set_effect("bonusSquares");
    bonus.mutable_secondarybonus()->set_effect("coins");
    bonus.mutable_position()->set_card(2);
    pellavo::InstanceStateChange change;
    change.set_state(3);
    change.set_time_between_balls_in_mill(3000);
    for (const int ball : practice::DrawBalls(chance)) change.add_balls(ball);
    pellavo::DaubResponse daub;
    *daub.add_confirmeddaubs() = bonus;
    daub.mutable_confirmeddaubs(0)->add_triggeredbonuses();

    // Overwrites 0 to 3 random bytes of a fresh copy. The result of parsing is ignored on purpose,
    // since a half-read message is a useful input too; the loop repeats only while required fields
    // are missing.
    const auto damaged = [&]<class T>(const T& message) {
        T read;
        do {
            std::string bytes = message.SerializeAsString();
            for (std::size_t i = random() % 4; i > 0; --i) bytes[random() % bytes.size()] = static_cast<char>(random());
            read.ParseFromString(bytes);
        } while (!read.IsInitialized());
        return read;
    };
    const auto daubs = _player.Feature<DaubFeature>();
    const auto bingo = _player.Feature<BingoFeature>();
    for (int left = wanted ? std::atoi(wanted) : 100; left > 0; --left) {
        auto answer = damaged(purchase);
        // Read before the call, because `answer` may already have been moved from when the other
        // argument is evaluated.
        const int count = answer.cards_size();
        Purchases().OnCardPurchased(std::move(answer), count);
        Room().OnInstanceStateChanged(damaged(change));
        _player.Feature<BoardFeature>()->Shuffle(1, {{"4", static_cast<int>(random() % 7)}});
        for (int i = 0; i < 30; ++i) _player.Feature<BallsLineFeature>()->RevealNextBall();
        // The intact answer has three cards, so some of these five numbers fit no card and must be
        // tolerated as well.
        for (int card = 0; card < 5; ++card) {
            for (int position = 0; position < 30; ++position)
                if (daubs->CanDaub(card, position)) daubs->DaubSquare(card, position, position);
            bingo->AvailablePatterns(card);
        }
        bingo->ClosestDaub();
        const auto confirmed = damaged(daub);
        for (const auto& bonus : confirmed.confirmeddaubs()) daubs->TriggeredBonusesAndBurstPoint(bonus);
        // A damaged message can throw the player out of the room; the next pass needs them back in
        // one.
        if (!Room().IsActiveRoom()) _player.Enter(1);
    }
    // Matches both "Exception" and "exception". Other errors are a legitimate reply to damaged
    // data.
    for (const std::string& error : _player.TakeErrors()) EXPECT_EQ(error.find("xception"), std::string::npos) << error;
}

}  // namespace
}  // namespace Engine
