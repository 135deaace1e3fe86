// The list of the players and winners in a room.
#include "game/player/user_state_feature.h"
#include "game/room/hud/leader_board_view.h"
#include "game/round/room_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "practice/company.h"
#include "practice/features/friends.h"
#include "practice/player.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/rooms.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataPlayerLeft.pb.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// The name is made from the id, so "P4" in an expected string means user 4. The id itself goes
// into the nested setting message, where the tests look for it.
pellavo::NewPlayerJoin Player(int id) {
    pellavo::NewPlayerJoin player;
    player.set_name("P" + std::to_string(id));
    player.mutable_setting()->set_user_id(id);
    return player;
}
// The prize is worked out from the place, so a wrong pairing shows up in the amounts: place 1 pays
// 10 coins and 3 credits, place 2 pays 20 coins and 4 credits.
pellavo::InstanceBingoChange Bingo(int userId, int place) {
    pellavo::InstanceBingoChange bingo;
    bingo.set_user_id(userId);
    bingo.set_rank(place);
    bingo.mutable_payout()->set_coins(10 * place);
    bingo.mutable_payout()->set_bingocredits(place + 2);
    return bingo;
}
pellavo::PlayerLeft Left(int userId) {
    pellavo::PlayerLeft left;
    left.set_user_id(userId);
    return left;
}
// The state is passed as a plain number. In the steps below, 2 stands for a break between rounds
// and 3 for the next round.
pellavo::InstanceStateChange State(int state) {
    pellavo::InstanceStateChange change;
    change.set_state(state);
    return change;
}

// Describes the board as in "P1 1 3, P2 2, | P4": winners with their places, then all others.
std::string Read(const LeaderBoardData& board) {
    std::string text;
    // Both loops keep the board's own order, so a comparison with the resulting text checks the
    // order of the players as well as their places.
    for (const auto& [id, winner] : board.RankedPlayers) {
        text += winner.Player.name();
        for (const int place : winner.Ranks) text += " " + std::to_string(place);
        // A winner who leaves stays in the list and is only marked, because the place remains
        // taken until the next round.
        text += winner.HasLeftRound ? " gone, " : ", ";
    }
    text += "|";
    for (const auto& [id, player] : board.NoRankPlayers) text += " " + player.name();
    return text;
}

// One board goes through the whole test: it is filled by joining a room, then changed by pushed
// messages, and then read again in a new round. Every step depends on the state that the steps
// before it have left.
TEST(LeaderBoardTest, FollowsTheServersReports) {
    Game game;
    game.EnterLobby();
    const auto board = Game::GetFeature<RoomLeaderBoardFeature>();
    const int me = Game::GetFeature<UserStateFeature>()->GetUserId();
    practice::Player& server = *game.server.FindPlayer(me);

    // Player 9 has left the room, so later winners move up. The player whose key isn't a number is ignored.
    pellavo::JoinRoomResponse room;
    auto& info = *room.mutable_leaderboard_info();
    for (const int id : {1, 2, 3}) (*info.mutable_users())[std::to_string(id)] = Player(id);
    (*info.mutable_users())["somebody"] = Player(8);
    // These bingos carry no rank, so the places must come from their order. Player 9 isn't among
    // the users and is skipped, which gives player 2 the second place instead of the third.
    for (const int id : {1, 9, 2}) info.add_bingos()->set_user_id(id);
    // This amount doesn't fit into 32 bits, so the check of the payout below fails if the coins
    // are narrowed anywhere on their way to the board.
    constexpr std::int64_t Much = 5'000'000'000;
    info.mutable_bingos(0)->mutable_payout()->set_coins(Much);
    // The record is created before the room is joined. The first join must put it beside player 3,
    // which makes two players without a place. The second join must not bring it back, which
    // leaves one.
    board->CreateQuibbRecord(Player(42));
    // Joining the same room again must rebuild the lists, not add to them: there are still two
    // winners after the second pass.
    for (int i = 0; i < 2; ++i) {
        board->OnJoinedRoom(room);
        EXPECT_EQ(board->Data()->RankedPlayers.Size(), 2u);
        EXPECT_EQ(board->Data()->NoRankPlayers.Size(), i == 0 ? 2u : 1u) << "the mascot must appear only once";
        EXPECT_EQ(board->Data()->Payouts.at(1).Coins, Much);
    }

    constexpr int Nobody = 77;
    // The steps are cumulative, so their order matters. A break changes nothing on the board. The
    // next round moves the remaining winner P1 behind P3 and P4, and drops P2, who has left.
    const struct {
        const char* what;
        std::function<void()> push;
        const char* expected;
    } steps[] = {
        {"a second bingo", [&] { server.Push(Bingo(1, 3)); }, "P1 1 3, P2 2, | P3"},
        {"of a player who is not in the room", [&] { server.Push(Bingo(Nobody, 4)); }, "P1 1 3, P2 2, | P3"},
        {"a winner leaves", [&] { server.Push(Left(2)); }, "P1 1 3, P2 2 gone, | P3"},
        {"another one comes", [&] { server.Push(Player(4)); }, "P1 1 3, P2 2 gone, | P3 P4"},
        {"the winner is back", [&] { server.Push(Player(2)); }, "P1 1 3, P2 2, | P3 P4"},
        {"and leaves for good", [&] { server.Push(Left(2)); }, "P1 1 3, P2 2 gone, | P3 P4"},
        {"a break", [&] { server.Push(State(2)); }, "P1 1 3, P2 2 gone, | P3 P4"},
        {"the next round", [&] { server.Push(State(3)); }, "| P3 P4 P1"},
        {"a player without a bingo leaves", [&] { server.Push(Left(3)); }, "| P4 P1"},
    };
    for (const auto& step : steps) {
        step.push();
        // The pushed message needs some game time to reach the board before it is read.
        game.Pass(0.5);
        EXPECT_EQ(Read(*board->Data()), step.expected) << step.what;
    }
    EXPECT_TRUE(board->Data()->Payouts.empty()) << "nobody has won in the new round";
    // The places arrive out of order as 2, 3, 1, and player 4 gets two of them. Looking up holders
    // by place must still give 1, 2, 3.
    for (const auto& [userId, place] : {std::pair(4, 2), {1, 3}, {4, 1}}) server.Push(Bingo(userId, place));
    game.Pass(0.5);
    std::string podium;
    // Place 4 has no holder, so the lookup gives null and adds nothing to the text. Payouts are
    // read only for places that have a holder.
    for (const int place : {1, 2, 3, 4})
        if (const auto* const holder = board->HolderOf(place))
            podium += holder->name() + " " + std::to_string(board->Data()->Payouts.at(place).Coins) + ", ";
    EXPECT_EQ(podium, "P4 10, P4 20, P1 30, ") << "a player with two places stands on both steps";
    EXPECT_FALSE(board->ShouldShowUserAsBot(5)) << "player 5 is a guest";
}

// The winners come first, with their places and prizes, and then the prizes that can still be won. Below them are the
// player, the mascot, friends, and all others by name.
TEST(LeaderBoardTest, ScreenListsWinnersFirst) {
    Game game;
    // The number of bots is set before the game enters the lobby and the room. The row count near
    // the end of the test relies on it.
    game.server.Part<practice::Rooms>().bots = 3;
    game.EnterLobby(1);
    game.Press("Play");
    game.Press("RanksTab");
    const auto board = Game::GetFeature<RoomLeaderBoardFeature>();
    // Four players without a place are the player and three others. The test needs three others:
    // two become winners, and the third stays among the strangers.
    game.WaitUntil([&] { return board->Data() && board->Data()->NoRankPlayers.Size() >= 4; }, "the other players");
    const int me = Game::GetFeature<UserStateFeature>()->GetUserId();
    std::vector<std::pair<int, std::string>> others;
    for (const auto& [id, player] : board->Data()->NoRankPlayers)
        if (id != me) others.emplace_back(id, player.name());
    for (const int place : {1, 2})
        game.OnServer().Push(Bingo(others[static_cast<std::size_t>(place - 1)].first, place));
    game.Pass(1);
    // Five rows are expected: two winners, the prize for the third place, the player's own row and
    // one other player. That is why there are three badges, and why the fourth background differs.
    EXPECT_EQ(CompareWithScreen({{"Row(Clone)/Place", "badge-gold|badge-silver|badge-bronze"},
                  {"Content/Row(Clone)", "page|page|page|row-own|page"}}),
        "");
    std::string faces, drivers;
    // The last word of a matching line is taken as the picture's name. The two texts are equal
    // only if the rows and the cars show the same pictures in the same order.
    for (const std::string& line : ReadWidgets(stage::Get<stage::Scene>().Root()))
        for (const auto& [place, read] : {std::pair("Row(Clone)/Picture/Ball", &faces), {"/Driver/Ball", &drivers}})
            if (const auto at = line.find(place); at != line.npos) *read += line.substr(line.rfind(' '));
    EXPECT_EQ(faces, drivers) << "all players sit in their own cars";
    const int buddy = practice::RegularId(11);
    practice::Befriend(game.OnServer(), buddy);
    // The names are pushed in an order that is neither alphabetical nor the expected one. Yves
    // must come before Aaron because he is a friend, so sorting by name alone would fail.
    for (const auto& [id, name] : {std::pair(7001, "Zoe"), {buddy, "Yves"}, {7002, "Aaron"}}) {
        pellavo::NewPlayerJoin player = Player(id);
        player.set_name(name);
        player.set_lastname("Berg");
        game.OnServer().Push(player);
    }
    game.Pass(1);
    std::vector<std::pair<float, std::string>> rows;
    for (const auto* const row : stage::Get<stage::Scene>().Root().FindAllInChildren<LeaderBoardPlayerView>()) {
        stage::Object& seen = row->GetObject();
        // Rows that are hidden or have no data are skipped, because they would spoil the count and
        // the order.
        if (!seen.IsActiveInHierarchy() || !row->Data()) continue;
        std::string words;
        // Only visible parts add words, each followed by a space. A player without a place
        // therefore gives just a name, such as "Yves B. ".
        for (const char* const part : {"Place/Number", "Name", "Coins/Amount", "Credits/Amount"})
            if (const auto* const text = seen.Descendant(part); IsSeen(*text))
                words += text->Find<stage::Text>()->VisibleText() + " ";
        // The height is negated so that an ascending sort puts the topmost row first.
        rows.emplace_back(-seen.GetTransform().Position().y, words);
    }
    std::ranges::sort(rows);
    // Two winners, one open prize, the player, one friend and three strangers make eight. The test
    // must stop here if the number differs, because the rows are then read by index.
    ASSERT_EQ(rows.size(), 8u);
    EXPECT_EQ(rows[0].second, "1 " + others[0].second + " 10 3 ");
    EXPECT_EQ(rows[1].second, "2 " + others[1].second + " 20 4 ");
    // The open prize is computed from the rules of the room that was actually joined, so this
    // check doesn't depend on which room that is.
    const auto rules = practice::FindRoom(Game::GetFeature<RoomFeature>()->Data()->RoomId);
    EXPECT_EQ(rows[2].second, "3 Up for grabs " + std::to_string(rules->CoinsForBingo(1, 3)) + " " +
                                  std::to_string(rules->CreditsForBingo(1, 3)) + " ")
        << "what the server pays for the third bingo";
    EXPECT_EQ(rows[3].second, LeaderBoardName(*board->Data()->NoRankPlayers.Find(me)) + " ");
    EXPECT_EQ(rows[4].second, "Yves B. ");
    // The bot's name is known only at run time, so the expected order of the strangers has to be
    // sorted here too.
    std::vector<std::string> strangers{others[2].second + " ", "Aaron B. ", "Zoe B. "};
    std::ranges::sort(strangers);
    for (std::size_t i = 0; i < 3; ++i) EXPECT_EQ(rows[5 + i].second, strangers[i]);
    game.OnServer().Push(Player(7003));
    game.Pass(0.5);
    EXPECT_TRUE(game.Shows("P7003")) << "a new player appears immediately";
    EXPECT_FALSE(game.Shows("Asked"));
    // The server's answer is late, so that only the press itself can have changed the row.
    game.server.DelayNext("MailboxSend", 1);
    game.Press("Add");
    EXPECT_TRUE(game.Shows("Asked")) << "the player has asked a winner to be friends";
    // A row may offer to add a friend or say that the player was asked, but it must not show both
    // at once.
    for (const auto* const row : stage::Get<stage::Scene>().Root().FindAllInChildren<LeaderBoardPlayerView>())
        EXPECT_FALSE(IsSeen(*row->GetObject().Descendant("Asked")) && IsSeen(*row->GetObject().Descendant("Add")));
}

}  // namespace
}  // namespace Engine
