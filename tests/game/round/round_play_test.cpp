// Plays whole rounds against the practice server, and tests what can go wrong in them. PELLAVO_ROUNDS=100 plays 100
// rounds instead of a few.
#include <cstdlib>
#include <limits>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/player/level_tier_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataLeaveRoom.pb.h"
#include "protocol/cmdDataPowerupAddInGame.pb.h"
#include "protocol/cmdDataRoomInfo.pb.h"
#include "protocol/cmdDataUsePowerupCoins.pb.h"
#include "stage/scene/scene.h"
#include "stage/sound/audio_source.h"
#include "tests/game/console_player.h"
#include "tests/game/guest.h"

namespace Engine {

namespace {

// PlayRounds takes turns through these with `i % 4`, so that number must change with the length of
// this list.
constexpr int PlainRooms[] = {1, 8, 9, 10};

// How far a new player gets in the first minutes. They play two cards in each round, together with others. After each
// round, they need time for the ride past the prizes, and to choose new cards.
struct FirstMinutes {
    int level = 1, rounds = 0;
    // How many of the first three rounds have led to a new level.
    int newLevels = 0;
    std::int64_t coinsAtFirst = 0, coins = 0;
};
FirstMinutes PlayAsNewcomer(std::uint64_t seed, double minutes) {
    // Seconds that pass after each round, 14 in all. Shorter pauses would fit more rounds into the
    // same minutes and make the goal easier to reach.
    constexpr double Ride = 9, Choice = 5;
    ConsolePlayer player(seed);
    player.server.Part<practice::Rooms>().bots = 8;
    player.Enter(1);
    FirstMinutes seen{.coinsAtFirst = practice::Held(player.OnServer(), "coins")};
    // The clock is only checked between rounds, so a round that has begun is played to its end,
    // even past the limit.
    const double end = player.Now() + minutes * 60;
    while (player.Now() < end) {
        player.PlayRound(1, 2);
        player.Pass(Ride + Choice);
        const int level = practice::LevelOf(player.OnServer());
        // The counter goes up in each round because the left side of && is always evaluated.
        // Rounds 1 to 3 then compare the levels, and from round 4 on, the sum stays the same.
        seen.newLevels += ++seen.rounds <= 3 && level > seen.level;
        seen.level = level;
    }
    seen.coins = practice::Held(player.OnServer(), "coins");
    return seen;
}

// Plays rounds in four kinds of rooms, over a network with delays and interruptions.
std::string PlayRounds(int count, std::uint64_t seed, std::vector<std::string>& complaints) {
    // The same seed must also give the same delays and interruptions, or
    // SameSeedRepeatsTheSameRounds couldn't compare the stories.
    ConsolePlayer player(seed, {.shortestDelay = 0.01, .longestDelay = 0.3, .cuts = 20});
    player.server.Part<practice::Rooms>().bots = 8;
    std::string story;
    for (int i = 0; i < count; ++i) story += player.PlayRound(PlainRooms[i % 4]) + '\n';
    complaints = player.complaints;
    return story;
}

// Each test gets a new player, so coins, rooms and rigged draws don't carry over from another
// test. `Coins` is what the client shows, and `CoinsOnServer` is what the server holds. Tests
// compare the two to find purchases that only one side has booked.
class RoundPlayTest : public testing::Test {
protected:
    RoomFeature& Room() { return *_player.Feature<RoomFeature>(); }
    CardPurchaseFeature& Purchases() { return *_player.Feature<CardPurchaseFeature>(); }
    practice::Rooms& Hall() { return _player.server.Part<practice::Rooms>(); }
    std::int64_t Coins() { return _player.Service<InventoryBingoService>()->GetAmount(ItemType::Coins)->GetAmount(); }
    std::int64_t CoinsOnServer() { return practice::Held(_player.OnServer(), "coins"); }

    ConsolePlayer _player;
};

// At least nine out of ten new players must reach a new level in each of the first three rounds. After ten minutes,
// they must have reached level 5, which opens the second room, and own more coins than at the start.
TEST(RoundsTest, NewPlayersReachLevelFiveInTenMinutes) {
    const char* const wanted = std::getenv("PELLAVO_ROUNDS");
    // PELLAVO_ROUNDS=100 gives ten newcomers. Values below 10, or text that isn't a number, give
    // one, and without the variable there are three.
    const int newcomers = wanted ? std::max(std::atoi(wanted) / 10, 1) : 3;
    int content = 0;
    for (int seed = 1; seed <= newcomers; ++seed) {
        const FirstMinutes seen = PlayAsNewcomer(static_cast<std::uint64_t>(seed), 10);
        if (wanted)
            std::printf("%d: %d rounds, a new level after %d of the first three, level %d, coins %+lld\n", seed,
                seen.rounds, seen.newLevels, seen.level, static_cast<long long>(seen.coins - seen.coinsAtFirst));
        content += seen.level >= 5 && seen.coins > seen.coinsAtFirst && seen.newLevels == 3;
    }
    // Whole numbers avoid rounding. With three newcomers, 2 * 10 is less than 3 * 9, so all three
    // must succeed; with ten, one may fail.
    EXPECT_GE(content * 10, newcomers * 9) << "of " << newcomers;
}

TEST(RoundsTest, SameSeedRepeatsTheSameRounds) {
    constexpr int AtOnce = 20;
    const char* const wanted = std::getenv("PELLAVO_ROUNDS");
    const int count = wanted ? std::atoi(wanted) : AtOnce;
    // Rounds are played in blocks of 20 with a seed for each block, so the count is rounded up:
    // for 50, seeds 1 to 3 play 60 rounds.
    for (int seed = 1; (seed - 1) * AtOnce < count; ++seed) {
        std::vector<std::string> complaints, again;
        const std::string story = PlayRounds(AtOnce, static_cast<std::uint64_t>(seed), complaints);
        if (wanted) std::fputs(story.c_str(), stdout);
        EXPECT_EQ(complaints, std::vector<std::string>()) << "seed " << seed << '\n' << story;
        EXPECT_EQ(PlayRounds(AtOnce, static_cast<std::uint64_t>(seed), again), story) << "seed " << seed;
    }
}

// Between two rounds, the player should have only one thing to open: the minigame, the prizes of a new level, or a
// mystery chest.
TEST_F(RoundPlayTest, MysteryChestWaitsForARoundWithoutMinigame) {
    constexpr int LevelBeforeLanterns = 6, Full = 40;
    _player.Enter(1);
    Hall().rigging.isPlain = false;
    practice::Player& player = _player.OnServer();
    practice::LiftToLevel(player, LevelBeforeLanterns);
    practice::Grant(player, {{"minigameTokens/shell", Full}});
    const auto chests = [&] { return player.Recall<practice::Surprises>().mysterychests(); };
    for (int round = 0; round < 5; ++round) _player.PlayRound(1, 1);
    EXPECT_EQ(chests(), 0) << "no chest while the room's minigame waits";
    // Take what the player holds now rather than `Full`, because the five rounds may have changed
    // the number of tokens.
    practice::Charge(player, {{"minigameTokens/shell", practice::Held(player, "minigameTokens/shell")}});
    // Play up to two rounds: if the player reaches a new level in the first one, the mystery chest waits for the
    // second.
    for (int round = 0; round < 2 && chests() == 0; ++round) _player.PlayRound(1, 1);
    // The loop ends with the first chest, so more than one would mean that a single round gave
    // several.
    EXPECT_EQ(chests(), 1);
}

TEST_F(RoundPlayTest, CardsArePaidForOnce) {
    // `heard` records events in their order. An event that is reported twice appears twice, so
    // comparing the whole string also shows that nothing was repeated.
    std::string heard;
    _player.Enter(1);
    const auto bought = Purchases().OnCardsPurchaseCompleted.Subscribe(
        [&](const auto&, const RoomData* room) { heard += room ? "bought " : "refused "; });
    const auto begun = Room().OnChangeStateCompleted.Subscribe([&](const RoomData& room) {
        if (room.ServerRoomState == ServerRoomState::Game) heard += "game ";
    });
    // Each purchase is requested twice in a row, like a double tap, but may be reported and paid
    // for only once. Client and server must agree on the coins afterwards, whether or not the
    // purchase succeeded.
    const auto buy = [&](double seconds) {
        heard.clear();
        Purchases().PurchaseCards(4);
        Purchases().PurchaseCards(4);
        _player.Pass(seconds);
        EXPECT_EQ(Coins(), CoinsOnServer());
        return heard;
    };
    const std::int64_t before = CoinsOnServer();

    // The answer is lost, and the client repeats the request.
    _player.server.DropNextAnswer("purchase_cards");
    EXPECT_EQ(buy(12), "bought game ");
    // Four cards cost 1000 coins. Paying for the repeated request as well would make it 2000.
    EXPECT_EQ(Coins(), before - 1000);
    EXPECT_EQ(buy(0.5), "refused ") << "the player already has cards for this round";

    // The player buys cards during a break, but the next round begins before the server has answered. The cards are
    // then for the round after that one.
    _player.PassUntil([&] { return Room().Data()->ServerRoomState == ServerRoomState::GameEnd; }, "the round to end");
    _player.PassUntil([&] { return Room().Data()->ServerRoomState == ServerRoomState::InterMission; },
        "the break between two rounds");
    // The answer takes 3 seconds. The round is started after 1 second, and the 3 seconds after
    // that leave time for the answer to arrive.
    _player.server.DelayNext("purchase_cards", 3);
    Purchases().PurchaseCards(2);
    _player.Pass(1);
    heard.clear();
    Hall().Of(_player.OnServer()).StartGame();
    _player.Pass(3);
    EXPECT_EQ(heard, "bought game ");
    // The cards belong to the following round, so they don't let the player join the one that has
    // just begun.
    EXPECT_FALSE(Purchases().CanJoinRoomAfterPurchaseCards());

    // The player leaves before the answer arrives.
    _player.server.DelayNext("purchase_cards", 2);
    // The answer to this purchase comes after the player has left and entered again. Reporting it
    // then would mix it up with the new purchase, so the log must hold a single "bought".
    Purchases().PurchaseCards(1);
    _player.Leave();
    _player.Enter(1);
    heard.clear();
    Purchases().PurchaseCards(2);
    _player.Pass(5);
    EXPECT_EQ(heard, "bought ") << "only the new purchase must be reported";
    EXPECT_EQ(Coins(), CoinsOnServer());

    _player.Leave();
    _player.Enter(1);
    // Leave 999 coins, one fewer than four cards cost. The refused purchase must not take any of
    // them.
    practice::Charge(_player.OnServer(), practice::MakeItems({{"coins", CoinsOnServer() - 999}}));
    heard.clear();
    Purchases().PurchaseCards(4);
    _player.Pass(1);
    EXPECT_EQ(heard, "refused ");
    EXPECT_EQ(CoinsOnServer(), 999);
}

// Whenever players join, they must see all balls called so far, and each further ball when it is due.
TEST_F(RoundPlayTest, JoiningMidRoundShowsAllCalledBalls) {
    _player.Enter(1);
    // The instance is looked up through the player, so get it while they are in the room. The
    // reference is still used after they have left.
    practice::Instance& instance = Hall().Of(_player.OnServer());
    _player.Leave();
    instance.StartGame();
    const double start = _player.server.Now();
    for (int i = 0; i < 30; ++i) {
        _player.Enter(1);
        const auto line = _player.Feature<BallsLineFeature>();
        // Look shortly after joining, when the balls called before must be there, and again 4
        // seconds later, when the line must have kept up with new ones.
        for (const double wait : {0.2, 4.0}) {
            _player.Pass(wait);
            // The first ball is due 5 seconds after the start, and the others follow every 3
            // seconds. After 11.5 seconds, this gives 6.5 / 3 + 1 = 3.17, so 3 balls. Before the
            // first ball the result is 0, and 75 is the most it can be.
            const int due = std::clamp(static_cast<int>((_player.server.Now() - start - 5) / 3 + 1), 0, 75);
            ASSERT_TRUE(line->Data());
            EXPECT_NEAR(static_cast<int>(line->Data()->AppearedBallNumbers.size()), due, 1)
                << _player.server.Now() - start;
        }
        _player.Leave();
    }
}

TEST_F(RoundPlayTest, CardsCanBeBoughtEarlyInTheRound) {
    _player.Enter(1);
    practice::Instance& instance = Hall().Of(_player.OnServer());
    const auto line = _player.Feature<BallsLineFeature>();
    // Waiting 6 seconds before joining makes sure that the first ball is due. The purchase follows
    // at an exact number of balls, because the limit for joining the round lies between 5 and 7.
    const auto buyAfter = [&](std::size_t balls) {
        _player.Leave();
        instance.StartGame();
        _player.Pass(6);
        _player.Enter(1);
        _player.PassUntil([&] { return line->Data()->AppearedBallNumbers.size() == balls; }, "the next ball");
        Purchases().PurchaseCards(1);
        _player.Pass(0.5);
        return Purchases().CanJoinRoomAfterPurchaseCards();
    };
    auto& happyHour = *_player.OnServer().Change<practice::Wallet>().add_boosters();
    happyHour.set_id("double_chests");
    // The largest value keeps the booster from expiring during the test. It's added before the
    // purchase, so it's active when the cards are bought.
    happyHour.set_expiresat(std::numeric_limits<std::int64_t>::max());
    EXPECT_TRUE(buyAfter(5));
    EXPECT_EQ(Room().Data()->CurrentGameId, Room().Data()->BoughtGameId)
        << "otherwise, the player's bingos wouldn't count";
    EXPECT_TRUE(instance.FindPlayed(_player.OnServer())->findsTwinChests);
    EXPECT_FALSE(buyAfter(7)) << "cards that are bought this late are for the next round";
}

TEST_F(RoundPlayTest, RoundsCanHaveFewBalls) {
    _player.Enter(1);
    const auto line = _player.Feature<BallsLineFeature>();
    std::string heard;
    const auto balls = line->OnBallAppeared.Subscribe([&](const BallsLineData&) { heard += "ball "; });
    const auto end = line->OnBallsLineCompleted.Subscribe([&] { heard += "end "; });
    practice::Instance& instance = Hall().Of(_player.OnServer());
    // Without balls, nothing is reported, not even the end.
    for (const auto& [count, expected] :
        {std::pair(0, ""), std::pair(1, "ball end "), std::pair(2, "ball ball end ")}) {
        heard.clear();
        // The rigged draw is kept after this iteration, so it holds its own copy of `count`. The
        // last one, with two balls, still applies to the round after the loop.
        Hall().rigging.draw = [count = count](std::vector<int>& all) { all.resize(static_cast<std::size_t>(count)); };
        instance.StartGame();
        // Two balls need 8 seconds: 5 until the first and 3 until the second.
        _player.Pass(9);
        EXPECT_EQ(heard, expected);
    }
    // A player who joins after the last ball sees all balls at the same time.
    heard.clear();
    instance.StartGame();
    _player.Leave();
    _player.Pass(9.2);
    _player.Enter(1);
    // Two balls were drawn, but catching up raises a single event for both, followed by the end.
    EXPECT_EQ(heard, "ball end ");
}

// The server answers each bingo claim, and also announces each bingo with a push. The first answer (a) belongs to the
// first push (p), whichever of them arrives first.
TEST_F(RoundPlayTest, BingoRanksMatchInAnyMessageOrder) {
    _player.Enter(1);
    Purchases().PurchaseCards(2);
    _player.Pass(1);
    const auto bingo = _player.Feature<BingoFeature>();
    std::vector<std::pair<int, int>> heard;
    const auto won = bingo->OnBingoAchieved.Subscribe([&](int card, int rank) { heard.emplace_back(card, rank); });
    for (const std::string order : {"aapp", "apap", "appa", "paap", "papa", "ppaa"}) {
        heard.clear();
        bingo->CreateData(PatternType::Static);
        // Answers are for cards 1 and 2, and pushes carry the ranks 4 and 6, so the pairs must be
        // (1, 4) and (2, 6).
        int card = 0, rank = 2;
        for (const char step : order) {
            if (step == 'a') {
                // No claim is really sent, so its request is entered by hand before the answer is
                // handled.
                bingo->Data()->BingoRequests.push_back(++card);
                pellavo::BingoResponse answer;
                answer.set_is_bingo(true);
                bingo->OnBingoResponse(answer, card);
            } else {
                pellavo::InstanceBingoChange push;
                push.set_user_id(_player.OnServer().Id());
                push.set_game_id(Room().Data()->BoughtGameId);
                push.set_rank(rank += 2);
                bingo->OnInstanceBingoChange(push);
            }
        }
        // Either card may be reported first, depending on the order of the messages. Only the
        // pairs of card and rank matter.
        std::sort(heard.begin(), heard.end());
        EXPECT_EQ(heard, (std::vector<std::pair<int, int>>{{1, 4}, {2, 6}})) << order;
    }
}

TEST_F(RoundPlayTest, RefusedRequestsDontBlockThePlayer) {
    // A refused join must still call back, with a failure, and leave no active room behind.
    // Otherwise, the player would wait forever.
    _player.server.RefuseNext("join_room", 1);
    std::string joined;
    _player.PassUntil([&] { return _player.IsInLobby(); }, "the lobby to appear");
    Room().JoinRoom(1, [&](const Result<>& result) { joined = result.Success() ? "yes" : "no"; });
    _player.Pass(1);
    EXPECT_EQ(joined, "no");
    EXPECT_FALSE(Room().IsActiveRoom());
    _player.server.AnswerNext("RoomInfo", pellavo::RoomInfoResponse());
    joined.clear();
    Room().JoinRoom(8, [&](const Result<>& result) { joined = result.Success() ? "yes" : "no"; });
    _player.Pass(1);
    EXPECT_EQ(joined, "no") << "a room without prices can't be joined";

    // The next bingo claim is refused. A round without any places proves nothing, so the loop
    // plays on until a round has some, and the refusal must not have led to a complaint.
    _player.server.RefuseNext("bingo", 7);
    while (_player.PlayRound(1).find("places []") != std::string::npos) continue;
    EXPECT_EQ(_player.complaints, std::vector<std::string>());
    Hall().rigging.falseClaims = 1;
    while (Hall().rigging.falseClaims) _player.PlayRound(1);
    EXPECT_EQ(_player.complaints.size(), 1u) << "the player must have complained about the wrong answer";

    // If leaving fails, the game restarts, and the player gets back what they have paid.
    _player.Enter(1);
    const std::int64_t before = CoinsOnServer();
    _player.PassUntil([&] { return Room().Data()->ServerRoomState == ServerRoomState::InterMission; },
        "the break between two rounds");
    // Buy during the break, so that the cards are paid for but their round hasn't begun when
    // leaving fails.
    Purchases().PurchaseCards(4);
    _player.Pass(1);
    EXPECT_EQ(CoinsOnServer(), before - 1000);
    _player.server.RefuseNext("leave_room", 7);
    Room().LeaveRoom();
    _player.PassUntil([&] { return _player.restarts == 1 && _player.IsInLobby(); }, "the client to restart");
    EXPECT_EQ(CoinsOnServer(), before);
}

TEST_F(RoundPlayTest, ServerRestartRefundsTheRound) {
    _player.Enter(1);
    const std::int64_t before = CoinsOnServer();
    Purchases().PurchaseCards(4);
    // After 40 seconds, the round is under way. The assertion makes sure of it, since a restart
    // during the break would be another case.
    _player.Pass(40);
    ASSERT_EQ(Room().Data()->ServerRoomState, ServerRoomState::Game);
    _player.network->Restart();
    _player.PassUntil([&] { return _player.restarts == 1 && _player.IsInLobby(); }, "the client to restart");
    EXPECT_EQ(CoinsOnServer(), before);
    _player.PlayRound(1);
    EXPECT_EQ(_player.complaints, std::vector<std::string>());
}

TEST_F(RoundPlayTest, BuyingEarlyShortensTheBreak) {
    const auto isInState = [&](ServerRoomState state) {
        // `state` is copied because the returned condition is used after this call has ended, when
        // the parameter no longer exists.
        return [&, state] { return Room().Data()->ServerRoomState == state; };
    };
    _player.Enter(1);
    Purchases().PurchaseCards(1);
    _player.PassUntil(isInState(ServerRoomState::Game), "the round to begin");
    _player.Leave();
    _player.Enter(1);
    EXPECT_EQ(Room().Data()->ServerRoomState, ServerRoomState::GameEnd);
    Purchases().PurchaseCards(1);
    _player.PassUntil(isInState(ServerRoomState::InterMission), "the end of the round");
    // The break is 20 seconds long in LatecomersSeeTheTimeLeft. Here, the player has bought cards
    // before it begins, so it's set to 8 from the start.
    EXPECT_EQ(Room().Data()->TotalInterMissionTime, 8);
}

TEST_F(RoundPlayTest, LeavingPlayerShortensTheBreak) {
    Guest ann(_player.server, "Ann");
    _player.Enter(1);
    // Ann buys no cards. While she is in the room, the break must keep its length although the
    // other player is ready.
    ann.Join(1);
    Purchases().PurchaseCards(1);
    _player.Pass(2);
    EXPECT_GT(Room().Data()->IntermissionTimer, 15);
    ann.Ask<pellavo::LeaveRoomResponse>("leave_room", pellavo::LeaveRoomRequest());
    _player.Pass(1);
    EXPECT_LT(Room().Data()->IntermissionTimer, 8);
}

TEST_F(RoundPlayTest, LatecomersSeeTheTimeLeft) {
    Guest ann(_player.server, "Ann");
    ann.Join(1);
    // Ann's arrival starts the break, so the time is measured from here. The player enters about 6
    // seconds later and must see about 14 seconds, not a new 20.
    const double begin = _player.Now();
    _player.Pass(6);
    _player.Enter(1);
    EXPECT_NEAR(Room().Data()->IntermissionTimer, 20 - (_player.Now() - begin), 1.5);
}

TEST_F(RoundPlayTest, PricesFollowTheLevelTier) {
    _player.Enter(1);
    pellavo::RoomInfoResponse answer;
    // `told` refers to the copy inside the answer, so the higher prices don't change the client's
    // data before the answer arrives.
    auto& told = (*answer.mutable_roomdata())["1"] = *Room().Data()->ServerRoomData;
    for (auto& tier : *told.mutable_cardprice())
        for (auto& price : *tier.mutable_cardsnums()) price.set_value(price.value() + 50);
    _player.server.AnswerNext("RoomInfo", answer);
    const auto tiers = _player.Feature<LevelTierFeature>();
    // Raising the event by hand makes the client ask for the prices again, without a real change
    // of level.
    tiers->OnLevelTierChanged.Raise(*tiers->TryGetCurrentLevelTier(), nullptr);
    _player.Pass(0.5);
    EXPECT_EQ(Purchases().GetCardsNumByIndex(1)->value(), 300);
}

// A room can set its own time between two balls. The server's time applies to all other rooms.
TEST_F(RoundPlayTest, RoomsCanHaveTheirOwnPace) {
    _player.Enter(1);
    const RoomData& room = *Room().Data();
    pellavo::Room hasty;
    pellavo::JoinRoomResponse joined;
    joined.set_state(static_cast<int>(ServerRoomState::Game));
    pellavo::InstanceStateChange change;
    change.set_time_between_balls_in_mill(3000);
    change.add_balls(7);
    const auto line = _player.Feature<BallsLineFeature>();
    // 0 means that the room sets no time of its own, so the server's 3000 apply, while 1500
    // replaces them.
    for (const int own : {0, 1500}) {
        hasty.set_delaybetweenballsinms(own);
        line->OnInstanceStateChanged(change, RoomData({.RoomId = 1,
                                                 .Answer = joined,
                                                 .Info = room.ServerRoomData,
                                                 .Config = room.RoomIdConfig,
                                                 .CatalogueRoom = &hasty}));
        EXPECT_EQ(line->Data()->TimeBetweenBallsInMill, own > 0 ? own : 3000);
    }
}

TEST_F(RoundPlayTest, BreakIsLongerWhileExtrasAreChosen) {
    _player.Enter(10);
    Purchases().PurchaseCards(1);
    _player.Pass(2);
    // In room 10, the break also waits for the lucky numbers, even though the player has cards.
    // Once they are bought, less than 8 seconds remain.
    EXPECT_GT(Room().Data()->IntermissionTimer, 15);
    _player.Feature<PregameShopFeature>()->BuyLuckyNumbers({7, 40});
    _player.Pass(2);
    EXPECT_LT(Room().Data()->IntermissionTimer, 8);
}

TEST_F(RoundPlayTest, ExtrasCostTheirShownPrice) {
    const auto shop = _player.Feature<PregameShopFeature>();
    const std::vector<int> numbers{7, 40};
    // The prices are functions because the shop gets its data only when cards are bought, long
    // after this table is made.
    const std::tuple<int, std::function<int()>, std::function<void()>> extras[] = {
        {8, [&] { return shop->Data()->PregameShop->offers(0).priceamount(); }, [&] { shop->BuyPicker("daubs"); }},
        {9, [&] { return shop->Data()->PregameShop->priceamounts(0); }, [&] { shop->BuySerial(); }},
        {10, [&] { return shop->LuckyNumbersPrice(2); }, [&] { shop->BuyLuckyNumbers(numbers); }}};
    for (const auto& [room, price, buy] : extras) {
        _player.Enter(room);
        Room().Data()->ShadowTier = 4;
        Purchases().PurchaseCards(3);
        _player.Pass(1);
        const std::int64_t before = CoinsOnServer();
        buy();
        _player.Pass(1);
        EXPECT_EQ(CoinsOnServer(), before - price()) << room;
        EXPECT_EQ(Coins(), CoinsOnServer()) << room;
        _player.Leave();
        EXPECT_FALSE(shop->IsShop()) << "the next room may have no extras";
    }
}

// The coins of a purse are spread over several squares, and the player gets only those on daubed squares. So a purse
// must hold more than it costs.
TEST_F(RoundPlayTest, PurseHoldsMoreThanItsPrice) {
    const auto shop = _player.Feature<PregameShopFeature>();
    for (const auto& [stake, cards] : {std::pair(1, 1), {1, 4}, {4, 1}, {4, 4}}) {
        _player.Enter(8);
        Room().Data()->ShadowTier = stake;
        Purchases().PurchaseCards(cards);
        _player.Pass(1);
        const std::int64_t before = CoinsOnServer();
        shop->BuyPicker("treasure");
        _player.Pass(1);
        const std::int64_t paid = before - CoinsOnServer();
        std::int64_t held = 0;
        for (const auto& bonus : shop->Data()->BoughtPickers["treasure"]) held += bonus->secondarybonus().amount();
        EXPECT_GT(held, paid) << cards << " cards at stake " << stake;
        // The upper limit keeps a purse from being too generous: for a price of 1000, it may hold
        // 1001 to 1699 coins.
        EXPECT_LT(held, paid * 1.7) << cards << " cards at stake " << stake;
        _player.Leave();
    }
}

TEST_F(RoundPlayTest, OneLuckyNumberIsOnTheCard) {
    const auto shop = _player.Feature<PregameShopFeature>();
    for (int round = 0; round < 20; ++round) {
        _player.Enter(8);
        Purchases().PurchaseCards(1);
        _player.Pass(1);
        shop->BuyPicker("lucky");
        _player.Pass(1);
        EXPECT_EQ(shop->Data()->BoughtPickers["lucky"].at(0)->triggeredbonuses_size(), 1) << round;
        _player.Leave();
    }
}

bool IsHeard(const std::string& sound) {
    // A source counts by the name of its clip, whether or not it is still playing. Sources without
    // a clip are skipped before their name is asked for.
    const auto sources = stage::Get<stage::Scene>().Find("SoundService")->FindAll<stage::AudioSource>();
    return std::ranges::any_of(
        sources, [&](auto* source) { return source->Clip() && source->Clip()->Name() == sound; });
}

TEST_F(RoundPlayTest, PowerUpsChargeAndCoolDown) {
    _player.Enter(1);
    Purchases().PurchaseCards(1);
    _player.Pass(1);
    const auto powerUps = _player.Feature<PowerUpsFeature>();
    PowerUpsData& data = *powerUps->Data();
    data.PowerUpIds = {PowerUpType::Coins, PowerUpType::Nitro};
    const auto daub = [&](int times) {
        for (int i = 0; i < times; ++i) powerUps->UpdateDaubProgress();
        return data.State;
    };
    // Uses the current power-up and checks its cooling time from both sides: half a second before
    // the end it still cools, and half a second after the end it charges. The time is read after
    // StartCooling and returned for comparison.
    const auto use = [&] {
        powerUps->Use();
        powerUps->SendPowerUpRequest<pellavo::UsePowerupCoinsResponse>(pellavo::UsePowerupCoinsRequest(), {});
        powerUps->StartCooling();
        const int seconds = powerUps->TotalCoolingSeconds();
        _player.Pass(seconds - 0.5);
        EXPECT_EQ(data.State, PowerUpState::Cooldown);
        _player.Pass(1);
        EXPECT_EQ(data.State, PowerUpState::Charging);
        return seconds;
    };
    EXPECT_EQ(daub(2), PowerUpState::Charging);
    EXPECT_EQ(daub(1), PowerUpState::Ready);
    _player.Pass(0.1);
    EXPECT_TRUE(IsHeard("sfx_Dashboard_PU_ready"));

    // The server refuses the power-up, and the player gets it back.
    _player.server.RefuseNext("UsePowerupCoins", 7);
    EXPECT_EQ(use(), 20);
    EXPECT_EQ(powerUps->CurrentPowerUp(), PowerUpType::Coins);

    // With nitro, a power-up needs only two daubs. Daubs from before the nitro count, too.
    daub(2);
    // Two daubs were too few while three were needed. Turning on nitro must check the count again
    // right away, without waiting for another daub.
    powerUps->SetNitro(true);
    EXPECT_EQ(data.State, PowerUpState::Ready);
    EXPECT_EQ(use(), 10);
    EXPECT_EQ(daub(2), PowerUpState::Ready);
    // The flag shortens just the next cooling to 2 seconds. The use after it takes 10 again.
    data.ActivateNitroReadyCooldown = true;
    // The server refuses the last power-up, so the player can use it again.
    _player.server.RefuseNext("UsePowerupCoins", 7);
    EXPECT_EQ(use(), 2);
    EXPECT_EQ(daub(2), PowerUpState::Ready);
    EXPECT_EQ(use(), 10);
    // Remove the player's remaining power-ups from this round.
    EXPECT_FALSE(data.PowerUpIds.empty());
    data.PowerUpIds.clear();
    EXPECT_EQ(daub(1), PowerUpState::NoPowerUps);
    pellavo::PowerupAddInGame push;
    // One entry is a number and the other isn't. The push must still give the player something to
    // charge.
    push.add_powerups("3");
    push.add_powerups("none");
    _player.OnServer().Push(push);
    _player.Pass(1);
    EXPECT_EQ(data.State, PowerUpState::Charging);
}

TEST_F(RoundPlayTest, CooldownSoundPlaysOnlyInItsRound) {
    // The round that the player leaves comes first. IsHeard looks at clips and not at playback, so
    // the sound of a completed cooling could otherwise still be found.
    for (const bool isLeft : {true, false}) {
        _player.Enter(1);
        Purchases().PurchaseCards(1);
        _player.Pass(1);
        _player.Feature<PowerUpsFeature>()->StartCooling();
        if (isLeft) _player.Leave();
        _player.Pass(25);
        EXPECT_EQ(IsHeard("sfx_Dashboard_PU_cooldownEnded"), !isLeft);
    }
}

}  // namespace
}  // namespace Engine
