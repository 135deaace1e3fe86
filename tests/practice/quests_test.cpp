/*
 * Tests the quest boards from the first fetch to the claimed reward. The fixture keeps one server,
 * one player at level 8 and a clock; its helpers send the requests that fetch, claim and swap
 * quests. Progress comes from Count, which records deeds, and depends on the room that
 * RememberVisit or Join has set before. Tests therefore choose the room first, count deeds next,
 * and then fetch the board to see the result.
 */
#include <optional>
#include <set>

#include <gtest/gtest.h>

#include "practice/deeds.h"
#include "practice/features/lobby.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/quests.pb.h"
#include "practice/rooms/cards.h"
#include "practice/rooms/rooms.h"
#include "practice/rooms/summary.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataQuestComplete.pb.h"
#include "protocol/cmdDataQuestFetch.pb.h"
#include "protocol/cmdDataQuestForfeit.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

// In seconds, the unit that Pass and Poll use.
constexpr double Hour = 3600, Day = 24 * Hour;
// The names must match the ones under which the game counts deeds. A quest whose deed is missing
// here would stay incomplete after DoEverything.
const char* const AllDeeds[] = {"rounds", "daubs", "bingos", "powerups", "finds", "chests", "columns", "chests_found",
    "sets", "wins_with_four_cards", "quick_bingos", "first_places"};

// The order of the fields matters: the player is a reference into the server, so the server must
// be created before it and destroyed after it.
class QuestsTest : public testing::Test {
protected:
    // Quests begin at level 6, so level 8 gives every test a player with boards.
    QuestsTest() { LiftToLevel(_player, 8); }

    pellavo::QuestFetchResponse Board(const std::string& type) { return Board(_player, type); }
    pellavo::QuestFetchResponse Board(Player& player, const std::string& type) {
        pellavo::QuestFetchRequest request;
        request.set_questboardtype(type);
        return Ask<pellavo::QuestFetchResponse>(player, "QuestFetch", request);
    }
    pellavo::QuestCompleteResponse Claim(const std::string& id) {
        pellavo::QuestCompleteRequest request;
        request.set_playerquestid(id);
        return Ask<pellavo::QuestCompleteResponse>(_player, "QuestComplete", request);
    }
    pellavo::QuestForfeitResponse Swap(const std::string& id) {
        pellavo::QuestForfeitRequest request;
        request.set_playerquestid(id);
        return Ask<pellavo::QuestForfeitResponse>(_player, "QuestForfeit", request);
    }
    // Does everything that a quest can ask for, at the Harbour Light.
    void DoEverything() {
        // The room must be set before counting, as some quests only count deeds done in their own
        // room.
        RememberVisit(_player, 1);
        for (const char* const deed : AllDeeds) Count(_player, deed, 1000);
    }
    // Poll needs the time since the start, so the steps are added up in _now: two calls with Day
    // poll at 86400 and at 172800.
    void Pass(double seconds) { _server.Poll(_now += seconds); }

    double _now = 0;
    Server _server{{.seed = 1}};
    Player& _player = _server.SignIn("", 0);
};

TEST_F(QuestsTest, BoardsHaveThreeDailyAndTwoRepeatableQuests) {
    // This is a second player, still at the first level; the fixture's own player is already past
    // level 6.
    EXPECT_EQ(Board(_server.SignIn("", 0), "daily").quests_size(), 0) << "no quests below level 6";
    EXPECT_THROW(Board("weekly"), Refusal);
    std::set<std::string> seen, yesterday;
    // Sixty days give rare quests a chance to appear, and test the rules on many different boards.
    for (int day = 0; day < 60; ++day, Pass(Day)) {
        std::set<std::string> texts;
        const auto daily = Board("daily"), repeatable = Board("cooldown");
        ASSERT_EQ(daily.quests_size(), 3) << day;
        ASSERT_EQ(repeatable.quests_size(), 2) << day;
        // The clock moves by whole days, so every fetch happens at the same time of day, and the
        // board always ends exactly one day later.
        EXPECT_EQ(daily.endsat(), (_server.UtcNow().time_since_epoch() + std::chrono::days(1)).count());
        for (const auto& board : {daily, repeatable})
            for (const auto& quest : board.quests()) {
                texts.insert(quest.title());
                seen.insert(quest.title());
                EXPECT_FALSE(quest.titleimage().empty()) << quest.title();
                // A brace would mean that a placeholder in the text was never filled in.
                EXPECT_EQ(quest.description().find('{'), std::string::npos) << quest.description();
            }
        // 3 daily and 2 repeatable quests must have 5 different titles.
        EXPECT_EQ(texts.size(), 5u);
        for (const auto& quest : daily.quests()) EXPECT_FALSE(yesterday.contains(quest.title())) << quest.title();
        yesterday = texts;
        // The quest that was swapped in was on yesterday's board as well, so it mustn't come back
        // today either. The remainder swaps each of the three places in turn.
        yesterday.insert(Swap(daily.quests(day % 3).playerquestid()).quest().title());
    }
    EXPECT_TRUE(seen.contains("Roll of the dice"));
    EXPECT_FALSE(seen.contains("Sandy shoes")) << "the Sugar Dunes are still locked at level 8";
}

// Quests begin at level 6. They must count nothing of the round that leads to this level: players would wonder why the
// round has counted, but not the power-ups in it.
TEST_F(QuestsTest, CountNothingOfTheRoundThatUnlocksThem) {
    const RoomRules harbour = *FindRoom(1);
    Chance chance(1);
    PlayedCard card{.card = DealCard(harbour.id, chance)};
    // Daubs the first five squares, so that the round has daubs to count.
    for (int square = 1; square <= 5; ++square) card.daubed.insert(card.NumberAt(square));
    // Each newcomer may get other quests, so twenty of them cover more kinds of deeds than one
    // would.
    for (int newcomer = 0; newcomer < 20; ++newcomer) {
        Player& player = _server.SignIn("", 0);
        LiftToLevel(player, 5);
        // The loop ends right after the round that reaches level 6, which is the one that must not
        // count.
        while (LevelOf(player) < 6) {
            pellavo::GameSummaryResponse summary;
            // Four equal cards and a first place advance several kinds of deeds at once.
            SumUp(player, harbour, {.cards = {card, card, card, card}, .ranks = {1}}, summary);
        }
        for (const auto& board : {Board(player, "daily"), Board(player, "cooldown")})
            for (const auto& quest : board.quests()) EXPECT_EQ(quest.currentprogress(), 0) << quest.description();
    }
}

TEST_F(QuestsTest, SurviveATimeZoneChange) {
    const std::string first = Board("daily").quests(0).playerquestid();
    // A flight from New York to Bangkok moves midnight by twelve hours.
    for (const int hours : {-9, 9, 12}) {
        auto& boards = _player.Change<QuestBoards>();
        // Moves the stored end of the board away from the one the server has just given, as if it
        // had been saved in another time zone. The next fetch must keep the quests, whether the
        // end is nine hours too early or twelve too late.
        boards.set_endsat(Board("daily").endsat() + std::chrono::milliseconds(std::chrono::hours(hours)).count());
        EXPECT_EQ(Board("daily").quests(0).playerquestid(), first);
    }
    // A real day later, the quests must change, so the tolerance above can't keep a board forever.
    Pass(Day);
    EXPECT_NE(Board("daily").quests(0).playerquestid(), first);
}

TEST_F(QuestsTest, ProgressCountsOnlyInTheRequiredRoom) {
    // Wait until the board has the quest "Roll of the dice", which counts only in one room.
    const auto find = [&]() -> std::optional<pellavo::Quest> {
        const auto board = Board("daily");
        for (const auto& quest : board.quests())
            if (quest.title() == "Roll of the dice") return quest;
        return std::nullopt;
    };
    while (!find()) Pass(Day);
    RememberVisit(_player, 1);
    Count(_player, "daubs", 100);
    EXPECT_EQ(find()->currentprogress(), 0);
    // The quest names its own room. The 100 daubs before this line were made in room 1 and are not
    // made up for.
    RememberVisit(_player, find()->location().id());
    Count(_player, "daubs", 100);
    EXPECT_EQ(find()->currentprogress(), 100);
    // Daubs in a saga's room must not count, even though the lobby still remembers the required room as the last one.
    LiftToLevel(_player, 14);
    pellavo::JoinRoomResponse seat;
    // Joining goes through the real rooms, unlike RememberVisit, and so leaves the lobby's memory
    // and the player's seat in disagreement.
    _server.Part<Rooms>().Join(_player, 60005, seat);
    Count(_player, "daubs", 50);
    EXPECT_EQ(find()->currentprogress(), 100);
    _server.Part<Rooms>().Join(_player, 8, seat);
    // Together with the first 100, these daubs complete the quest. The 50 from the saga's room are
    // not needed for that, and the check above has shown that they were ignored.
    Count(_player, "daubs", 100);
    EXPECT_EQ(find()->currentprogress(), find()->maxprogress());
}

// The client claims a bingo immediately, but sends the last daubs with the next ball.
TEST_F(QuestsTest, BingoCountsItsColumnBeforeTheDaubsArrive) {
    constexpr int Room = 1;
    Instance& table = _server.Part<Rooms>().OpenTable(_player, Room);
    // The card is dealt by hand with the table's own random source, so that the test knows its
    // numbers.
    const Card card = DealCard(Room, table.GetChance());
    table.Deal(_player, {card});
    while (!table.GetDraw().coming.empty()) Pass(1);
    pellavo::BingoRequest bingo;
    // The card is named "1" in the request, though its numbers are at index 0. No daubs are sent
    // before this, so the server learns of them only from the claim.
    bingo.set_card_num("1");
    *bingo.mutable_marked_numbers() = card.card(0).numbers();
    pellavo::BingoResponse answer;
    table.Judge(_player, bingo, answer);
    EXPECT_EQ(TimesDone(_player, "columns"), 1);
}

TEST_F(QuestsTest, CompletedQuestCanBeClaimedAfterMidnight) {
    // A copy, taken before the level changes, which keeps the reward as the player first saw it.
    const auto first = Board("daily").quests(0);
    EXPECT_THROW(Claim(first.playerquestid()), Refusal);
    DoEverything();
    // A higher level would give better rewards to new quests. The old quest must still pay what it
    // promised at level 8.
    LiftToLevel(_player, 60);
    Pass(Day);
    const std::int64_t coins = Held(_player, "coins");
    // The completed quests stay on the board next to the three new ones until they are claimed.
    EXPECT_GT(Board("daily").quests_size(), 3) << "the new day's quests must have been added";
    // A quest from an earlier day gets no successor when it is claimed.
    EXPECT_EQ(Claim(first.playerquestid()).newquest().id(), "");
    EXPECT_EQ(Held(_player, "coins") - coins, first.rewarditems().container().currencies().coins().data(0).amount())
        << "the reward that was shown first, in a lower tier";
    EXPECT_THROW(Claim(first.playerquestid()), Refusal);
}

TEST_F(QuestsTest, RepeatableQuestCoolsDownForHalfAnHour) {
    // The deeds come before the first fetch of the board, and the claim must succeed all the same.
    DoEverything();
    const std::string id = Board("cooldown").quests(0).playerquestid();
    const auto claimed = Claim(id);
    ASSERT_EQ(claimed.cooldowns_size(), 1);
    // The timestamps are in milliseconds: 30 * 60 * 1000 = 1,800,000.
    EXPECT_EQ(claimed.cooldowns(0).cooldownexpiresat() - claimed.cooldowns(0).cooldownstartedat(), 30 * 60 * 1000);
    DoEverything();
    EXPECT_THROW(Claim(id), Refusal) << "the quest is cooling down";
    EXPECT_GT(Board("cooldown").quests(0).cooldownexpiresat(), 0);
    // This is exactly the end of the cooldown, which must already count as over.
    Pass(Hour / 2);
    EXPECT_EQ(Board("cooldown").quests(0).cooldownexpiresat(), 0);
    DoEverything();
    // A repeatable quest keeps its id, so the same one is claimed a second time.
    Claim(id);
}

TEST_F(QuestsTest, SwappedQuestHasTheSameLength) {
    const auto board = Board("daily");
    const auto swapped = Swap(board.quests(1).playerquestid()).quest();
    EXPECT_NE(swapped.title(), board.quests(1).title());
    // The new quest must take as long as the old one, or players could swap their way to shorter
    // ones.
    EXPECT_EQ(swapped.requirementinfo(), board.quests(1).requirementinfo());
    EXPECT_EQ(Board("daily").quests_size(), 3);
    EXPECT_THROW(Swap(board.quests(0).playerquestid()), Refusal) << "only one swap a day";
    // The new day allows another swap, so a refusal below can't come from the daily limit.
    Pass(Day);
    DoEverything();
    const auto done = Board("daily");
    for (const auto& quest : done.quests()) {
        // A quest that needs another room than the Harbour Light is still incomplete here, and
        // could be swapped.
        if (quest.currentprogress() < quest.maxprogress()) continue;
        EXPECT_THROW(Swap(quest.playerquestid()), Refusal) << "a completed quest can't be swapped";
    }
}

}  // namespace
}  // namespace practice
