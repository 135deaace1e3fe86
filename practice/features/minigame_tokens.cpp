// The minigames' tokens on bingo cards.
#include <algorithm>

#include "practice/features/minigame_parts.h"
#include "practice/features/minigames.h"
#include "practice/player.h"
#include "practice/rooms/hand.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/rooms.h"
#include "practice/rooms/square_loot.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace practice {

namespace {

using pellavo::SquareMinigame;
using Reward = pellavo::SquareMinigame_Reward;

// The pieces that make up one token. Each bingo card has one of each. Empty if tokens are not divided into pieces.
std::vector<SquareMinigame::Reward::Price::Token> PiecesOf(const SquareMinigame& minigame) {
    // Only the first reward of this type is read. The pieces are copied, so the result doesn't
    // depend on the minigame.
    for (const Reward& reward : minigame.rewards())
        if (reward.type() == "minigameToken") return {reward.price().tokens().begin(), reward.price().tokens().end()};
    return {};
}

// What lies on one square: a whole token or a piece, and how many of it.
struct Dealt {
    std::string token;
    int amount;
};

// Decides what a card holds, for both DealTokens and DescribeTokens, so that the client is told
// what is really dealt. The result is empty only if the minigame has no goal.
std::vector<Dealt> TokensForCard(const SquareMinigame& minigame) {
    constexpr std::size_t SquaresACard = 2;
    const Reward* const goal = GoalOf(minigame);
    if (!goal) return {};
    std::vector<Dealt> dealt;
    for (const auto& piece : PiecesOf(minigame)) dealt.push_back({piece.token(), piece.amount()});
    const std::string& token = goal->price().token();
    // Without pieces, a card has two squares with the same token. That makes 2 tokens a card, or 4
    // for "knot", which lies there in twos.
    if (dealt.empty()) dealt.assign(SquaresACard, {token, token == "knot" ? 2 : 1});
    return dealt;
}

// Puts the tokens on each card of the hand separately, so the number of tokens grows with the
// number of cards. A room without a minigame and a plain game get none.
void DealTokens(Player& player, const RoomRules& room, Hand& hand, Chance& chance) {
    if (player.GetServer().Part<Rooms>().rigging.isPlain) return;
    const SquareMinigame* const minigame = MinigameOf(room.id);
    if (!minigame) return;
    for (PlayedCard& card : hand.cards)
        for (const Dealt& dealt : TokensForCard(*minigame))
            if (const int square = card.PlainSquare(chance))
                card.bonuses[square] = {"minigameTokens", dealt.amount, dealt.token};
}

// How many tokens were collected. If tokens are divided into pieces, only complete tokens count.
int CollectedTokens(const SquareMinigame& minigame, const Hand& hand) {
    // The minigame must have a goal, which PayTokens has checked before.
    const auto pieces = PiecesOf(minigame);
    if (pieces.empty()) return hand.Collected("minigameTokens", GoalOf(minigame)->price().token());
    int least = INT32_MAX;
    // The scarcest piece sets the number: with 3, 1 and 2 collected, there is one complete token.
    for (const auto& piece : pieces) least = std::min(least, hand.Collected("minigameTokens", piece.token()));
    return least;
}

// Adds the collected tokens to the prizes, but only as many as the player still needs for the minigame.
void PayTokens(Player& player, const RoomRules& room, const Hand& hand, pellavo::GameSummaryResponse& summary) {
    const SquareMinigame* const minigame = MinigameOf(room.id);
    const Reward* const goal = minigame ? GoalOf(*minigame) : nullptr;
    if (!goal) return;
    std::int64_t amount = CollectedTokens(*minigame, hand);
    if (goal->price().amount() > 0)
        amount = std::clamp<std::int64_t>(goal->price().amount() - Held(player, TokensOf(*goal)), 0, amount);
    if (amount == 0) return;
    auto& told = *summary.add_squareminigames();
    told.set_id(minigame->id());
    told.set_type(minigame->type());
    auto& collected = *told.add_tokenscollected();
    collected.set_token(goal->price().token());
    collected.set_type("progress");
    collected.set_amount(static_cast<int>(amount));
    // One complete token is paid under the goal's name, even if pieces were collected. It goes
    // into both the base rewards and the final items of the summary, while this function itself
    // changes nothing in the wallet.
    const pellavo::Items tokens = MakeItems({{TokensOf(*goal), amount}});
    summary.mutable_baserewards()->mutable_items()->MergeFrom(tokens);
    summary.mutable_finalitems()->MergeFrom(tokens);
}

const SquareLoot tokens{.Deal = DealTokens, .Pay = PayTokens};

}  // namespace

void DescribeTokens(const RoomRules& room, pellavo::RoomInfoResponse_RoomData& data) {
    const SquareMinigame* const minigame = MinigameOf(room.id);
    const Reward* const goal = minigame ? GoalOf(*minigame) : nullptr;
    if (!goal) return;
    const std::vector<Dealt> dealt = TokensForCard(*minigame);
    // If tokens are divided into pieces, the pieces on one card make up a single token.
    const int squares = static_cast<int>(dealt.size());
    // There is a goal, so dealt has at least one entry. Two squares with 1 token make 2 a card,
    // and with 2 "knot" they make 4. Four pieces of amount 1 fill four squares but make 1. The
    // first piece stands for all of them here.
    const int ofACard = PiecesOf(*minigame).empty() ? squares * dealt.front().amount : dealt.front().amount;
    // The figures are the same for each tier, but the answer has a row for each one.
    for (int tier = 1; tier <= room.highestTier; ++tier) {
        auto& row = *data.add_minigametokens();
        row.set_shadowtier(tier);
        for (int cards = 1; cards <= room.mostCards; ++cards) {
            auto& entry = *row.add_cardsnums();
            entry.set_cardsnum(cards);
            auto& value = *entry.add_value();
            value.set_squareminigameid(minigame->id());
            // Least and most are equal because the number of squares a card is fixed. Three cards
            // with two squares each give 6 for both.
            value.set_minsquares(squares * cards);
            value.set_maxsquares(squares * cards);
            auto& token = *value.add_tokens();
            token.set_id(goal->price().token());
            token.set_min(dealt.front().amount);
            token.set_max(dealt.front().amount);
            token.set_mintotal(ofACard * cards);
            token.set_maxtotal(ofACard * cards);
        }
    }
}

}  // namespace practice
