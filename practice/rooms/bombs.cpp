/*
 * Works out what a daubed square sets off, and reports it as a tree of bonuses. AddTriggered looks
 * up the bonus on a square, and CoverForFree covers a further square and calls AddTriggered again,
 * so each step of a chain is nested in the one before. SetOff starts the chain and then lets the
 * pots fill.
 */
#include "practice/rooms/bombs.h"

#include "practice/rooms/burst_points.h"
#include "protocol/sharedBonus.pb.h"

namespace practice {

namespace {

void AddTriggered(Hand& hand, int cardNumber, int square, pellavo::SharedBonus& confirmed, Chance& chance) {
    PlayedCard& card = *hand.FindCard(cardNumber);
    const auto bonus = card.bonuses.find(square);
    if (bonus == card.bonuses.end()) return;
    if (bonus->second.effect == "bonusSquares") {
        // Square 0 means that there is none to hit. No bonus is added to the report then.
        if (const int hit = card.PlainSquare(chance))
            CoverForFree(hand, cardNumber, hit, *confirmed.add_triggeredbonuses(), chance);
    } else if (bonus->second.effect == "daubs" && hand.hasComplementaryBonuses) {
        for (const int hit : card.NeighboursOf(square))
            if (!card.IsCovered(hit)) CoverForFree(hand, cardNumber, hit, *confirmed.add_triggeredbonuses(), chance);
    } else if (bonus->second.effect == "treasureIslandKeyFragments") {
        // Tell the client about key fragments, so that it shows them flying to the treasure island's medal.
        pellavo::SharedBonus& fragments = *confirmed.add_triggeredbonuses();
        fragments.set_effect(bonus->second.effect);
        fragments.set_amount(bonus->second.amount);
    }
    if (!confirmed.triggeredbonuses().empty()) *confirmed.mutable_position() = PositionOf(card, cardNumber, square);
}

}  // namespace

void CoverForFree(Hand& hand, int cardNumber, int square, pellavo::SharedBonus& bonus, Chance& chance) {
    PlayedCard& card = *hand.FindCard(cardNumber);
    bonus.set_effect("daubs");
    *bonus.mutable_position() = PositionOf(card, cardNumber, square);
    // This comes before the next step of the chain, which then finds the number already in
    // `freed`.
    card.freed.insert(card.NumberAt(square));
    AddTriggered(hand, cardNumber, square, bonus, chance);
}

std::optional<pellavo::SharedBonus> SetOff(Hand& hand, int cardNumber, int square, Chance& chance) {
    PlayedCard& card = *hand.FindCard(cardNumber);
    pellavo::SharedBonus confirmed;
    AddTriggered(hand, cardNumber, square, confirmed, chance);
    // Only the daubed square fills pots here, not those that a bomb has covered.
    FillPots(card, cardNumber, square, confirmed);
    // Popcorn sets off whatever is on the squares that it covers.
    for (auto& pot : *confirmed.mutable_triggeredburstpoints())
        for (pellavo::SharedBonus& corn : *pot.mutable_triggeredbonuses())
            AddTriggered(hand, cardNumber, card.SquareAt(corn.position().x(), corn.position().y()), corn, chance);
    // FillPots sets a position as soon as the card has pots, so only the two lists tell whether
    // anything was set off.
    if (confirmed.triggeredbonuses().empty() && confirmed.triggeredburstpoints().empty()) return std::nullopt;
    return confirmed;
}

}  // namespace practice
