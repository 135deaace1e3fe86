// Features of the practice server can put bonuses on squares. The player must see them on their cards, and get those on
// daubed squares when the round ends.
#include "practice/rooms/square_loot.h"
#include "game/round/card_purchase_feature.h"

#include "game/round/board_feature.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "tests/game/console_player.h"

namespace Engine {
namespace {

// Puts tokens on the cards that the practice server deals, pays one gem for each token collected,
// and compares this with what the client shows. `Deal` adds the bonuses, `Pay` stores their sum in
// `covered`, and the test counts the same tokens on the client's board. `isDealt` switches both
// callbacks on, so it must be set before the purchase and stay set until the round is paid.
bool isDealt = false;
int covered = 0;

const practice::SquareLoot loot{
    .Deal =
        [](practice::Player&, const practice::RoomRules&, practice::Hand& hand, practice::Chance& chance) {
            if (!isDealt) return;
            for (practice::PlayedCard& card : hand.cards) {
                // Each card gets 2 + 3 = 5 tokens, provided that the two squares differ; a shared
                // square would keep only the second bonus.
                card.bonuses[card.PlainSquare(chance)] = {"treasureIslandKeyFragments", 2};
                card.bonuses[card.PlainSquare(chance)] = {"minigameTokens", 3, "shell"};
            }
        },
    .Pay =
        [](practice::Player&, const practice::RoomRules&, const practice::Hand& hand,
            pellavo::GameSummaryResponse& summary) {
            if (!isDealt) return;
            covered = hand.Collected("treasureIslandKeyFragments") + hand.Collected("minigameTokens", "shell");
            // Merging keeps the items that the summary already holds.
            summary.mutable_finalitems()->MergeFrom(practice::MakeItems({{"gems", covered}}));
        }};

TEST(SquareLootTest, IsPaidWhenItsSquareIsDaubed) {
    ConsolePlayer player;
    player.Enter(1);
    isDealt = true;
    const std::int64_t gems = practice::Held(player.OnServer(), "gems");
    int shown = 0, daubed = 0;
    const auto look =
        player.Feature<CardPurchaseFeature>()->OnCardsPurchaseCompleted.Subscribe([&](const auto&, const auto*) {
            for (const auto& [number, card] : player.Feature<BoardFeature>()->Data()->Cards())
                for (const auto& [position, square] : card->ShuffledSquares())
                    if (square->Bonus && square->Bonus->IsToken()) shown += square->Bonus->Amount;
        });
    // Counts on the client's board while the server handles the played hand, before the round is
    // over for the player.
    player.server.Part<practice::Rooms>().rigging.played = [&](const practice::Hand&) {
        for (const auto& [number, card] : player.Feature<BoardFeature>()->Data()->Cards())
            for (const auto& [position, square] : card->ShuffledSquares())
                if (square->Bonus && square->Bonus->IsToken() && square->IsDaubOrFree())
                    daubed += square->Bonus->Amount;
    };
    player.PlayRound(1, 4);
    isDealt = false;
    EXPECT_EQ(shown, 4 * (2 + 3));
    // Without this, a round that collected nothing would pass the comparisons below.
    EXPECT_GT(covered, 0);
    EXPECT_EQ(covered, daubed);
    EXPECT_EQ(practice::Held(player.OnServer(), "gems"), gems + covered);
    EXPECT_EQ(player.complaints, std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
