#include "practice/rooms/small_talk.h"

#include <algorithm>

#include "practice/company.h"
#include "practice/server.h"

namespace practice {

namespace {

constexpr double SecondsBetweenLines = 3.5;
// Seconds. After that, players wouldn't know what the line is about.
constexpr double LongestWait = 9;

struct Manner {
    double probability;
    const Lines& (Company::*lines)() const;
};
// How likely the bots are to say something, and from which lines they choose, by occasion.
constexpr Manner Manners[] = {
    {0.5, &Company::entrances}, {1, &Company::greetings}, {0.35, &Company::purchases}, {0.5, &Company::bingos}};

}  // namespace

double SmallTalk::Chance() const { return static_cast<double>(_server.Random()) / 4294967296.0; }

void SmallTalk::Comment(Occasion occasion, int userId, const std::string& name) {
    if (Chance() >= Manners[static_cast<std::size_t>(occasion)].probability) return;
    const double now = _server.Now();
    const double due = std::max(now + 1.2 + 2 * Chance(), _nextTurn);
    if (due > now + LongestWait) return;
    _nextTurn = due + SecondsBetweenLines;
    _server.After(due - now, [weak = std::weak_ptr(_say), line = Line{occasion, userId, Choose(occasion, name)}] {
        if (const auto say = weak.lock()) (*say)(line);
    });
}

std::string SmallTalk::Choose(Occasion occasion, const std::string& name) {
    std::string line = PickUnusedLine(_server, (TheCompany().*Manners[static_cast<std::size_t>(occasion)].lines)());
    if (const auto place = line.find("{name}"); place != line.npos) line.replace(place, 6, name);
    return line;
}

}  // namespace practice
