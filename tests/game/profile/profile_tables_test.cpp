// The rules behind passports, each tested with a table and without a server.
#include <gtest/gtest.h>

#include "content/gcProfilePicture.pb.h"
#include "game/catalogue/profile.h"
#include "game/friends/buddy_user.h"
#include "game/profile/achievements/accomplishment_data.h"
#include "game/profile/edit/birthday_view.h"
#include "game/profile/edit/pick_picture.h"

namespace Engine {
namespace {

// Everything but digits is dropped first, and then the slashes are put in anew. So "01/1/5"
// becomes 0115 and is shown as 01/15. A slash appears only when a digit follows it, as four digits
// end without one.
TEST(ProfileTablesTest, DateSeparatorsAreAddedWhileTyping) {
    constexpr std::pair<const char*, const char*> typed[]{
        {"0", "0"},
        {"011", "01/1"},
        {"01151", "01/15/1"},
        {"01151990", "01/15/1990"},
        {"01/1/5", "01/15"},
        {"ab1-2", "12"},
        {"", ""},
    };
    for (const auto& [text, shown] : typed) EXPECT_EQ(BirthdayView::Format(text), shown) << text;

    // The list runs from year to day, unlike the typed text, which starts with the month. A list
    // with fewer than three numbers gives an empty date.
    EXPECT_EQ(BirthdayDate::FromList(std::vector{1990, 5, 17}), (BirthdayDate{.Day = 17, .Month = 5, .Year = 1990}));
    EXPECT_TRUE(BirthdayDate::FromList(std::vector{1990, 5}).IsEmpty());
}

// The level is checked before the pack: at level 7, a picture for level 8 stays locked even if its
// pack is owned. Reaching the level exactly is enough, as 10 at 10 shows. Only then does a pack
// that isn't owned make the picture one to buy.
TEST(ProfileTablesTest, PicturesAreFreeForSaleOrLocked) {
    const struct {
        int unlockLevel, level;
        const char* pack;
        bool isOwned;
        CellState state;
    } cases[]{
        {0, 1, "", false, CellState::normal},
        {10, 9, "", false, CellState::locked},
        {10, 10, "", false, CellState::normal},
        {8, 9, "pack", false, CellState::buy},
        {8, 9, "pack", true, CellState::normal},
        {8, 7, "pack", true, CellState::locked},
    };
    for (const auto& [unlockLevel, level, pack, isOwned, state] : cases) {
        pellavo::ProfilePicture row;
        row.mutable_purchasable()->set_unlocklevel(unlockLevel);
        row.mutable_purchasable()->set_shoppack(pack);
        EXPECT_EQ(StateOf(GameContentProfilePicture(row), level, isOwned), state) << unlockLevel << " at " << level;
    }
}

// Each record has five stages and a goal of 10, so a progress of 10 that isn't marked as completed
// is ready to be claimed.
std::shared_ptr<AccomplishmentData> MakeAccomplishment(int order, int stage, int progress, bool isComplete) {
    pellavo::AccomplishmentFetchResponse_Accomplishment record;
    record.set_displayorder(order);
    record.set_completed(isComplete);
    record.mutable_quest()->set_stage(stage);
    record.mutable_quest()->set_laststage(5);
    record.mutable_quest()->set_currentprogress(progress);
    record.mutable_quest()->set_maxprogress(10);
    return std::make_shared<AccomplishmentData>(record);
}

TEST(ProfileTablesTest, ClaimableComeFirstAndCompletedLast) {
    // The orders in the records are 1, 5 and 0, nearly the reverse of what is expected. Sorting by
    // them alone would put the completed one first and the claimable one last.
    const auto onTheWay = MakeAccomplishment(1, 3, 9, false), reached = MakeAccomplishment(5, 1, 10, false),
               complete = MakeAccomplishment(0, 5, 10, true);
    EXPECT_LT(reached->DisplayOrder(), onTheWay->DisplayOrder());
    EXPECT_LT(onTheWay->DisplayOrder(), complete->DisplayOrder());
    // Being at stage 3 means that two stages are done. At the last stage the completed flag
    // decides, so the finished one counts all five and not four.
    EXPECT_EQ(onTheWay->CompletedStages(), 2);
    EXPECT_EQ(complete->CompletedStages(), 5);

    EXPECT_TRUE(onTheWay->SetProgress(10)) << "reaching the goal is reported once";
    EXPECT_FALSE(onTheWay->SetProgress(12));
    // Progress stands at 12 of 10 before this call, so the next stage must not inherit the right
    // to claim.
    onTheWay->GoToNextStage(nullptr);
    EXPECT_FALSE(onTheWay->CanClaim());
}

TEST(ProfileTablesTest, LastAmongFriendsKeepsTheGlobalRank) {
    constexpr int Me = 1;
    const std::map<int, BuddyUser> friends{{2, {.UserId = 2, .Name = "Odile"}}, {3, {.UserId = 3, .Name = "Theo"}}};
    // Builds a leaderboard from pairs of player and score, then writes the resulting rows as one
    // string of ranks and names. Players 7, 8 and 9 aren't in the map, so the lookup returns null
    // for them and they count as strangers.
    const auto rank = [&](std::vector<std::pair<int, int>> leaders, int place, int points) {
        pellavo::AccomplishmentFetchResponse everybody;
        for (const auto& [userId, score] : leaders) {
            auto& leader = *everybody.add_leaderboard();
            leader.set_userid(userId);
            leader.set_score(score);
        }
        everybody.set_rank(place);
        std::string rows;
        for (const auto& row : RankFriends(everybody, {.Score = points, .UserId = Me}, [&](int userId) {
                 const auto found = friends.find(userId);
                 return found == friends.end() ? nullptr : &found->second;
             }))
            rows += std::to_string(row.Rank) + (row.IsMe ? "me " : row.Name + " ");
        return rows;
    };
    // Three of the five leaders are strangers, and place 40 less those three gives 37.
    EXPECT_EQ(rank({{2, 900}, {7, 800}, {3, 700}, {8, 600}, {9, 500}}, 40, 10), "1Odile 2Theo 37me ");
    // Here 5 less 3 would give 2, but two friends are ahead, so the player can't be better than
    // third.
    EXPECT_EQ(rank({{2, 900}, {7, 800}, {3, 700}, {8, 600}, {9, 500}}, 5, 10), "1Odile 2Theo 3me ");
    EXPECT_EQ(rank({{2, 900}, {Me, 1}, {3, 700}}, 2, 800), "1Odile 2me 3Theo ") << "the player's current points count";
    EXPECT_EQ(rank({{2, 10}, {3, 10}, {Me, 10}}, 1, 10), "1me 2Odile 3Theo ")
        << "with equal points, the player comes first";
    EXPECT_EQ(rank({{7, 800}}, 2, 10), "1me ");
}

}  // namespace
}  // namespace Engine
