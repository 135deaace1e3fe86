/*
 * Deals cards with the targets of their winning patterns, and later reads those targets back to
 * judge a claim. DealCard fills the columns first and then adds targets, because random patterns
 * may only use squares that have a number. HasBingo judges only patterns that have a target on the
 * card, so every pattern that can win must leave at least one there. Places are a column x and a
 * row y, both from 0. All random choices draw from the caller's generator, so the same seed gives
 * the same result only if the order of the draws stays the same.
 */
#include "practice/rooms/cards.h"

#include <array>
#include <map>
#include <numeric>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/rooms/burst_points.h"
#include "practice/rows.h"

namespace practice {

namespace {

using Target = pellavo::PurchaseCardsResponse_Card_PatternTarget;
using pellavo::Pattern;

// Both the columns and the rows of a dealt card. Pattern cells are converted to places with it,
// too.
constexpr int Size = 5;

// The comparison is needed to keep places in a std::set. It orders them by column, then by row.
struct CardPlace {
    int x, y;
    auto operator<=>(const CardPlace&) const = default;
};
using CardPlaces = std::set<CardPlace>;

// `count` must not be 0, since the remainder would be undefined.
std::size_t Below(std::size_t count, Chance& chance) { return chance() % count; }

// Fisher-Yates from the back: each step fixes the last open position with one of the items up to
// it. Lists with fewer than two items draw nothing from `chance`.
template <class T>
void Shuffle(std::vector<T>& all, Chance& chance) {
    for (std::size_t left = all.size(); left > 1; --left) std::swap(all[left - 1], all[Below(left, chance)]);
}

// For example, NumbersFrom(16, 15) gives 16 to 30.
std::vector<int> NumbersFrom(int first, int count) {
    std::vector<int> numbers(static_cast<std::size_t>(count));
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

// Adds one target for one square. A group with several squares needs a call for each, with the
// same group and instance.
void AddTarget(Card& card, const Pattern& pattern, const std::string& group, int instance, CardPlace place) {
    Target& target = *card.add_patterntargets();
    target.set_pattern(pattern.id());
    target.set_group(group);
    target.set_instance(instance);
    target.set_x(place.x);
    target.set_y(place.y);
}

// Chooses random squares for the pattern's groups. No square belongs to two groups.
void Scatter(Card& card, const Pattern& pattern, Chance& chance) {
    // The centre is left out: its number is 0, so it counts as covered from the start and would
    // give its group a square for nothing.
    std::vector<CardPlace> free;
    for (int x = 0; x < Size; ++x)
        for (int y = 0; y < Size; ++y)
            if (card.card(x).numbers(y) != 0) free.push_back({x, y});
    // After one shuffle, taking squares from the back gives random squares without repeats. If
    // they run out, later groups get fewer or none.
    Shuffle(free, chance);
    for (const auto& group : pattern.groups())
        for (int i = 0; i < group.distributedcount() && !free.empty(); ++i) {
            AddTarget(card, pattern, group.id(), 0, free.back());
            free.pop_back();
        }
}

// Places the pattern's rectangles at random, so that they don't overlap. Starts again if one of them no longer fits on
// the card.
void LayOut(Card& card, const Pattern& pattern, Chance& chance) {
    // Rectangles are collected here first, so that an abandoned attempt leaves no targets on the
    // card.
    struct Rectangle {
        std::string group;
        int instance;
        CardPlaces places;
    };
    // Only a complete layout ends this loop, so the pattern's rectangles must be able to fit on
    // the card together.
    for (;;) {
        std::vector<Rectangle> laid;
        CardPlaces taken;
        bool fits = true;
        for (const auto& group : pattern.groups())
            for (int instance = 0; instance < group.instances() && fits; ++instance) {
                std::vector<CardPlaces> choices;
                // Tries each position that keeps the rectangle on the card. One that is 2 wide and
                // 3 high has 4 * 3 = 12 of them, minus those that touch a taken square.
                for (int left = 0; left + group.width() <= Size; ++left)
                    for (int top = 0; top + group.height() <= Size; ++top) {
                        CardPlaces places;
                        for (int x = 0; x < group.width(); ++x)
                            for (int y = 0; y < group.height(); ++y) places.insert({left + x, top + y});
                        const bool isFree = std::none_of(places.begin(), places.end(),
                            [&](const CardPlace& place) { return taken.contains(place); });
                        if (isFree) choices.push_back(std::move(places));
                    }
                fits = !choices.empty();
                // This leaves only the inner loop. For the remaining groups, `fits` in the loop's
                // condition prevents further placing.
                if (!fits) break;
                CardPlaces& chosen = choices[Below(choices.size(), chance)];
                // Copy the squares to `taken` before the next line moves them away.
                taken.insert(chosen.begin(), chosen.end());
                laid.push_back({group.id(), instance, std::move(chosen)});
            }
        if (!fits) continue;
        for (const Rectangle& rectangle : laid)
            for (const CardPlace& place : rectangle.places)
                AddTarget(card, pattern, rectangle.group, rectangle.instance, place);
        return;
    }
}

// A cell counts along the rows: cell 7 is column 2, row 1.
bool HasShape(const Pattern& pattern, const CardPlaces& covered) {
    return std::all_of(pattern.data().begin(), pattern.data().end(), [&](int cell) {
        return covered.contains({cell % Size, cell / Size});
    });
}

// Whether covered squares form a path across the card, to the edge that the pattern names.
bool HasPath(const Pattern& pattern, const CardPlaces& covered) {
    const std::string& edge = pattern.direction();
    // How far a place is from the edge that must be reached. For "bottom", row 4 has 0 steps left
    // and row 0 has 4. Text other than the three named edges means the right edge.
    const auto stepsLeft = [&](const CardPlace& place) {
        const int steps = edge == "top" || edge == "bottom" ? place.y : place.x;
        return edge == "top" || edge == "left" ? steps : Size - 1 - steps;
    };
    std::vector<CardPlace> open;
    for (const CardPlace& place : covered)
        if (stepsLeft(place) == Size - 1) open.push_back(place);
    // A depth-first search from the covered squares at the opposite edge. `seen` lets each square
    // in only once, so the search ends even if the squares form a ring.
    for (CardPlaces seen(open.begin(), open.end()); !open.empty();) {
        const CardPlace place = open.back();
        open.pop_back();
        if (stepsLeft(place) == 0) return true;
        // Diagonal steps don't count. Places beyond the card need no check, because `covered`
        // never contains them.
        for (const CardPlace next : {CardPlace{place.x - 1, place.y}, CardPlace{place.x + 1, place.y},
                 CardPlace{place.x, place.y - 1}, CardPlace{place.x, place.y + 1}})
            if (covered.contains(next) && seen.insert(next).second) open.push_back(next);
    }
    return false;
}

// The pattern's squares on this card, by group and instance.
std::map<std::string, std::map<int, CardPlaces>> Groups(const Card& card, const Pattern& pattern) {
    std::map<std::string, std::map<int, CardPlaces>> groups;
    for (const Target& target : card.patterntargets())
        if (target.pattern() == pattern.id() && !target.dummy())
            groups[target.group()][target.instance()].insert({target.x(), target.y()});
    return groups;
}

int CountCovered(const CardPlaces& places, const CardPlaces& covered) {
    return static_cast<int>(
        std::count_if(places.begin(), places.end(), [&](const CardPlace& place) { return covered.contains(place); }));
}

// Whether any group has enough covered squares.
bool HasScattered(const Card& card, const Pattern& pattern, const CardPlaces& covered) {
    // Scatter gives all its targets instance 0, so the first instance holds the whole group.
    // Groups that disqualify can't win, however many of their squares are covered.
    for (const auto& [id, instances] : Groups(card, pattern)) {
        const auto* const group = FindRow(pattern.groups(), id);
        if (group && !group->disqualify() && CountCovered(instances.begin()->second, covered) >= group->requiredcount())
            return true;
    }
    return false;
}

// Whether each group has enough covered rectangles.
bool HasCompound(const Card& card, const Pattern& pattern, const CardPlaces& covered) {
    for (const auto& [id, instances] : Groups(card, pattern)) {
        const auto* const group = FindRow(pattern.groups(), id);
        // A rectangle counts only when all its squares are covered. A group may have more
        // rectangles than it requires.
        const auto complete = std::count_if(instances.begin(), instances.end(), [&](const auto& entry) {
            return CountCovered(entry.second, covered) == static_cast<int>(entry.second.size());
        });
        if (!group || complete < group->instancesrequired()) return false;
    }
    return true;
}

}  // namespace

// Each column has its own range of numbers: column 2 draws from 31 to 45. Taking the first five of
// a shuffled range rules out duplicates.
Card DealCard(int roomId, Chance& chance) {
    Card card;
    for (int x = 0; x < Size; ++x) {
        std::vector<int> numbers = NumbersFrom(x * NumbersInAColumn + 1, NumbersInAColumn);
        Shuffle(numbers, chance);
        auto& column = *card.add_card();
        for (int y = 0; y < Size; ++y)
            column.add_numbers(x == Size / 2 && y == Size / 2 ? 0 : numbers[static_cast<std::size_t>(y)]);
    }
    if (roomId == PopcornPalace) {
        WrapNumbers(card, chance);
        PlacePots(card, chance);
    }
    // The room names a group of patterns, and the group lists their ids. Ids that the catalogue
    // doesn't have are skipped.
    const auto& group = RowOf(Catalogue().patterngroups(), RowOf(Catalogue().rooms(), roomId).patterngroup());
    for (const std::string& id : group.patterns()) {
        const Pattern* const pattern = FindRow(Catalogue().patterns(), id);
        if (!pattern) continue;
        if (pattern->type() == "randomSquares") Scatter(card, *pattern, chance);
        else if (pattern->type() == "compoundRects") LayOut(card, *pattern, chance);
        else AddTarget(card, *pattern, "", 0, {0, 0});
    }
    return card;
}

// Each number from 1 to 75 comes exactly once.
std::vector<int> DrawBalls(Chance& chance) {
    std::vector<int> balls = NumbersFrom(1, Size * NumbersInAColumn);
    Shuffle(balls, chance);
    return balls;
}

// Squares are judged by where they are in `card`. If columns have moved, pass the card from
// PlayedCard::Layout: it moves the numbers, while the targets stay in place.
bool HasBingo(const Card& card, const std::set<int>& numbers) {
    CardPlaces covered;
    for (int x = 0; x < card.card_size(); ++x)
        for (int y = 0; y < card.card(x).numbers_size(); ++y) {
            const int number = card.card(x).numbers(y);
            if (number == 0 || numbers.contains(number)) covered.insert({x, y});
        }
    // A pattern can have many targets, but needs judging only once. Its later targets get a null
    // pattern and are skipped.
    std::set<std::string> judged;
    for (const Target& target : card.patterntargets()) {
        const Pattern* const pattern =
            judged.insert(target.pattern()).second ? FindRow(Catalogue().patterns(), target.pattern()) : nullptr;
        if (!pattern) continue;
        const bool isComplete = pattern->type() == "static"          ? HasShape(*pattern, covered)
                                : pattern->type() == "path"          ? HasPath(*pattern, covered)
                                : pattern->type() == "randomSquares" ? HasScattered(card, *pattern, covered)
                                                                     : HasCompound(card, *pattern, covered);
        if (isComplete) return true;
    }
    return false;
}

}  // namespace practice
