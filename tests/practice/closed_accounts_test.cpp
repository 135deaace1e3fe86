/*
 * Closes one player's account through the web page for it, then checks through another player's
 * requests that the ranking drops the closed account while its gift card remains used.
 */
#include <algorithm>

#include <gtest/gtest.h>

#include "practice/accounts.pb.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataAccomplishmentFetch.pb.h"
#include "protocol/cmdDataPvBucksClaim.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

class ClosedAccountsTest : public testing::Test {
protected:
    // Calls the page's handler directly. The bearer token tells it which account to close.
    void Close(const Player& player) {
        (*Handlers::FindPage("/user/delete-account"))(
            _server, {.method = "POST",
                         .url = "/user/delete-account",
                         .headers = {{"Authorization", "Bearer " + player.GetAccount().jwt()}}});
    }

    Server _server{{.seed = 1}};
    // Ann's account gets closed, and Ben observes the result.
    Player &_ann = _server.SignIn("", 0), &_ben = _server.SignIn("", 0);
};

TEST_F(ClosedAccountsTest, DisappearFromTheAchievementsRanking) {
    const auto isAnnRanked = [&] {
        const auto board = Ask<pellavo::AccomplishmentFetchResponse>(_ben, "AccomplishmentFetch").leaderboard();
        return std::ranges::any_of(board, [&](const auto& row) { return row.userid() == _ann.Id(); });
    };
    // Shows that Ann was ranked at first, so her absence later is due to the closing.
    EXPECT_TRUE(isAnnRanked());
    Close(_ann);
    EXPECT_FALSE(isAnnRanked());
}

TEST_F(ClosedAccountsTest, LeaveTheirGiftCardsUsed) {
    pellavo::PvBucksClaimRequest card;
    card.set_uid("10-anything");
    Ask(_ann, "PvBucksClaim", card);
    Close(_ann);
    // Ben sends the very card that Ann claimed.
    EXPECT_THROW(Ask(_ben, "PvBucksClaim", card), Refusal);
}

}  // namespace
}  // namespace practice
