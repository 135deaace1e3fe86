// The tutorial's rounds go as planned, whatever cards the player gets.
#include "practice/rooms/rehearsal.h"

#include <gtest/gtest.h>

namespace practice {
namespace {

constexpr int TheRehearsal = 16;

// How many balls it takes until the card has a bingo.
int BallsUntilBingo(const Card& card, const std::vector<int>& balls) {
    std::set<int> called;
    for (const int ball : balls) {
        called.insert(ball);
        if (HasBingo(card, called)) break;
    }
    return static_cast<int>(called.size());
}

TEST(RehearsalTest, EachCardGetsItsBingoOnTime) {
    for (unsigned seed = 0; seed < 200; ++seed) {
        SCOPED_TRACE(seed);
        Chance chance(seed);
        for (const std::vector<int>& rows : {std::vector{6}, std::vector{8, 14}}) {
            std::vector<Card> cards;
            for (std::size_t i = 0; i < rows.size(); ++i) cards.push_back(DealCard(TheRehearsal, chance));
            std::vector<int> balls = DrawBalls(chance);
            Rehearse(balls, cards);
            EXPECT_EQ(std::set(balls.begin(), balls.end()).size(), 75u) << "each number must be called once";
            EXPECT_EQ(balls.front(), cards.front().card(0).numbers(2))
                << "the first number must be on the player's card";
            for (std::size_t i = 0; i < rows.size(); ++i) EXPECT_EQ(BallsUntilBingo(cards[i], balls), rows[i]);
        }
    }
}

}  // namespace
}  // namespace practice
