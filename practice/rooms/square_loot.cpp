/*
 * Lets features put bonuses on bought cards and pay for them when the round is summed up, without
 * naming the features here. Each SquareLoot enlists itself when it is constructed; DealSquareLoot
 * and PaySquareLoot then call the functions that it has set.
 */
#include "practice/rooms/square_loot.h"

#include <vector>

#include "practice/rooms/hand.h"
#include "practice/rooms/room_rules.h"

namespace practice {

namespace {

std::vector<const SquareLoot*>& All() {
    // Features enlist from other source files while the program starts, in no fixed order. A
    // static inside the function exists by the first call, whichever file comes first.
    static std::vector<const SquareLoot*> all;
    return all;
}

// Describes a bonus in the answer for the client. A minigame token is described on its card, and any other bonus in the
// list of free bonuses.
void DescribeLoot(int cardNumber, const PlayedCard& card, int square, const PlayedCard::Bonus& bonus,
    pellavo::PurchaseCardsResponse& answer) {
    if (bonus.effect == "minigameTokens") {
        // Cards are numbered from 1, so card 1 is at index 0. The answer must already have an
        // entry for this card.
        auto& token = *answer.mutable_cards(cardNumber - 1)->add_minigametokens();
        token.set_id(bonus.id);
        token.set_amount(bonus.amount);
        token.set_daubnum(square);
        return;
    }
    auto& added = *answer.add_complementarybonuses();
    added.set_effect("bonusSquares");
    *added.mutable_position() = PositionOf(card, cardNumber, square);
    auto& what = *added.mutable_secondarybonus();
    what.set_effect(bonus.effect);
    what.set_variant(bonus.id);
    what.set_amount(bonus.amount);
}

}  // namespace

bool SquareLoot::Enlist(const SquareLoot& loot) {
    All().push_back(&loot);
    return true;
}

void DealSquareLoot(
    Player& player, const RoomRules& room, Hand& hand, pellavo::PurchaseCardsResponse& answer, Chance& chance) {
    // Remember which squares had a bonus before, so that only new ones are described to the
    // client.
    std::vector<std::map<int, PlayedCard::Bonus>> before;
    for (const PlayedCard& card : hand.cards) before.push_back(card.bonuses);
    for (const SquareLoot* const loot : All())
        if (loot->Deal) loot->Deal(player, room, hand, chance);
    for (std::size_t i = 0; i < hand.cards.size(); ++i)
        for (const auto& [square, bonus] : hand.cards[i].bonuses)
            if (!before[i].contains(square))
                DescribeLoot(static_cast<int>(i) + 1, hand.cards[i], square, bonus, answer);
    // Minigame tokens alone don't count here, but free bonuses that were in the answer before this
    // call do.
    hand.hasComplementaryBonuses = answer.complementarybonuses_size() > 0;
}

void PaySquareLoot(Player& player, const RoomRules& room, const Hand& hand, pellavo::GameSummaryResponse& summary) {
    for (const SquareLoot* const loot : All())
        if (loot->Pay) loot->Pay(player, room, hand, summary);
}

}  // namespace practice
