/*
 * Puts hidden numbers and popcorn pots on new cards, and tracks how full the pots are during play.
 * WrapNumbers and PlacePots change the card itself, SetUpPots then creates an empty charge for
 * each pot, and FillPots raises the charges with each daub. WrapNumbers has to run before
 * PlacePots if no pot is to stand on a hidden number, because FreePlaces skips only layers that
 * exist already.
 */
#include "practice/rooms/burst_points.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "protocol/sharedBonus.pb.h"

namespace practice {

namespace {

constexpr int Wrapped = 4, Pots = 2;
// On one card in this many, the pots remain after they have burst, and can fill up a second time.
constexpr int CardsWithMoreCorn = 4;
constexpr std::size_t CoveredByABurst = 3;

struct FreePlace {
    int x, y;
};

// Returns the squares whose number isn't hidden under a layer with another number, in random order. Leaves out the free
// square.
std::vector<FreePlace> FreePlaces(const Card& card, Chance& chance) {
    std::vector<FreePlace> places;
    for (int x = 0; x < card.card_size(); ++x)
        for (int y = 0; y < card.card(x).numbers_size(); ++y)
            if (card.card(x).numbers(y) != 0 && (x < card.layer_size() ? card.layer(x).numbers(y) : 0) == 0)
                places.push_back({x, y});
    std::shuffle(places.begin(), places.end(), chance);
    return places;
}

}  // namespace

void WrapNumbers(Card& card, Chance& chance) {
    std::vector<FreePlace> places = FreePlaces(card, chance);
    // The minimum keeps resize from growing a short list, which would add places at 0, 0.
    places.resize(std::min<std::size_t>(places.size(), Wrapped));
    for (const auto& column : card.card()) {
        auto& layer = *card.add_layer();
        for (int y = 0; y < column.numbers_size(); ++y) layer.add_numbers(0);
    }
    for (const FreePlace place : places) {
        const auto& column = card.card(place.x).numbers();
        auto& layer = *card.mutable_layer(place.x)->mutable_numbers();
        std::vector<int> others;
        for (int number = place.x * NumbersInAColumn + 1; number <= (place.x + 1) * NumbersInAColumn; ++number)
            if (std::ranges::find(column, number) == column.end() && std::ranges::find(layer, number) == layer.end())
                others.push_back(number);
        // `others` must not be empty, or this divides by zero. With 15 numbers to a column, 5 of
        // them on the card and 3 already in the layer, 7 are left.
        layer[place.y] = others[chance() % others.size()];
    }
}

void PlacePots(Card& card, Chance& chance) {
    auto& pot = *card.add_burstpoints();
    pot.mutable_asset()->set_name("PopcornPot");
    pot.set_rangefalloffmethod("square");
    pot.set_valueperdaub(2);
    pot.set_valuerangefalloff(1);
    pot.set_valuetotrigger(6);
    // Drawn once per card: all its pots share this one entry, so they all come back or none does.
    const bool comesBack = chance() % CardsWithMoreCorn == 0;
    pot.set_despawnaftertrigger(comesBack ? 2 : 1);
    // If a pot remains after it has burst, its square counts as covered, because players can't daub it.
    pot.set_countsasdaub(comesBack);
    std::vector<FreePlace> places = FreePlaces(card, chance);
    places.resize(std::min<std::size_t>(places.size(), Pots));
    for (const FreePlace place : places) {
        auto& position = *pot.add_positions();
        position.set_x(place.x);
        position.set_y(place.y);
    }
}

void SetUpPots(PlayedCard& card) {
    for (const auto& point : card.card.burstpoints())
        for (const auto& place : point.positions()) {
            const int square = card.SquareAt(place.x(), place.y());
            card.charges[square] = {};
            if (point.countsasdaub()) card.freed.insert(card.NumberAt(square));
        }
}

void FillPots(PlayedCard& card, int cardNumber, int daubedSquare, pellavo::SharedBonus& confirmed) {
    if (card.charges.empty()) return;
    // Charges come only from burst points, so entry 0 exists if there is a charge. Its rules apply
    // to all pots.
    const auto& rules = card.card.burstpoints(0);
    *confirmed.mutable_position() = PositionOf(card, cardNumber, daubedSquare);
    const auto [x, y] = card.PlaceOf(daubedSquare);
    // Loops over a copy, because a pot that disappears is erased from the real map.
    for (const auto& [burstPoint, before] : std::map(card.charges)) {
        const auto [pointX, pointY] = card.PlaceOf(burstPoint);
        const int distance = std::max(std::abs(pointX - x), std::abs(pointY - y));
        // With the values from PlacePots, a daub beside the pot, even diagonally, adds 2, one at
        // distance 2 adds 1, and one at distance 3 adds 0. Three daubs beside a pot thus reach the
        // 6 that it needs.
        const float added = rules.valueperdaub() - static_cast<float>(distance - 1) * rules.valuerangefalloff();
        if (added <= 0) continue;
        auto& report = *confirmed.add_triggeredburstpoints();
        *report.mutable_position() = PositionOf(card, cardNumber, burstPoint);
        auto& charge = card.charges[burstPoint];
        report.set_value(charge.value += added);
        if (report.value() < rules.valuetotrigger()) continue;
        report.set_triggered(true);
        std::vector<int> covered;
        // The charge starts again at 0, and any excess is lost: 5 + 2 is reported as 7, but no 1
        // is carried over.
        charge = {.bursts = before.bursts + 1};
        if (charge.bursts >= rules.despawnaftertrigger()) {
            report.set_despawned(true);
            // From here on, `charge` refers to a deleted entry and must not be used.
            card.charges.erase(burstPoint);
            covered.push_back(burstPoint);
        }
        // Determined anew for each burst, because a pot earlier in this loop may have covered
        // squares.
        const std::vector<int> open = card.OpenSquares();
        // The pot's own square counts towards the three: a pot that disappears covers at most two
        // neighbours, one that remains up to three.
        for (const int neighbour : card.NeighboursOf(burstPoint))
            if (covered.size() < CoveredByABurst && std::ranges::find(open, neighbour) != open.end())
                covered.push_back(neighbour);
        for (const int freed : covered) {
            auto& bonus = *report.add_triggeredbonuses();
            bonus.set_effect("daubs");
            *bonus.mutable_position() = PositionOf(card, cardNumber, freed);
            card.freed.insert(card.NumberAt(freed));
        }
    }
}

}  // namespace practice
