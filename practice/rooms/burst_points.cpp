#include "practice/rooms/burst_points.h"

#include <algorithm>
#include <vector>

namespace practice {

namespace {

constexpr int Wrapped = 4, Pots = 2;
constexpr int NumbersInAColumn = 15;

struct Place {
    int x, y;
};

// Squares with a number, in any order.
std::vector<Place> FreePlaces(const Card& card, Chance& chance) {
    std::vector<Place> places;
    for (int x = 0; x < card.card_size(); ++x)
        for (int y = 0; y < card.card(x).numbers_size(); ++y)
            if (card.card(x).numbers(y) != 0 && (x < card.layer_size() ? card.layer(x).numbers(y) : 0) == 0)
                places.push_back({x, y});
    std::shuffle(places.begin(), places.end(), chance);
    return places;
}

}  // namespace

void WrapNumbers(Card& card, Chance& chance) {
    std::vector<Place> places = FreePlaces(card, chance);
    places.resize(std::min<std::size_t>(places.size(), Wrapped));
    for (const auto& column : card.card()) {
        auto& layer = *card.add_layer();
        for (int y = 0; y < column.numbers_size(); ++y) layer.add_numbers(0);
    }
    for (const Place place : places) {
        const auto& column = card.card(place.x).numbers();
        auto& layer = *card.mutable_layer(place.x)->mutable_numbers();
        std::vector<int> others;
        for (int number = place.x * NumbersInAColumn + 1; number <= (place.x + 1) * NumbersInAColumn; ++number)
            if (std::ranges::find(column, number) == column.end() && std::ranges::find(layer, number) == layer.end())
                others.push_back(number);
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
    pot.set_despawnaftertrigger(1);
    std::vector<Place> places = FreePlaces(card, chance);
    places.resize(std::min<std::size_t>(places.size(), Pots));
    for (const Place place : places) {
        auto& position = *pot.add_positions();
        position.set_x(place.x);
        position.set_y(place.y);
    }
}

}  // namespace practice
