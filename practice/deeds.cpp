/*
 * Keeps a total for each deed in the player's Deeds record and passes every counted deed on to the
 * registered listeners. CountOnce ends in Count, so its deeds reach them too, but merging accounts
 * changes totals without calling a listener.
 */
#include "practice/deeds.h"

#include <algorithm>
#include <vector>

#include "practice/deeds.pb.h"
#include "practice/player.h"

namespace practice {

namespace {

// Listeners register from static objects in other files, in no fixed order. A static inside a
// function is ready for whichever comes first.
std::vector<DeedListener::Callback>& Listeners() {
    static std::vector<DeedListener::Callback> listeners;
    return listeners;
}

}  // namespace

DeedListener::DeedListener(Callback callback) { Listeners().push_back(callback); }

void Count(Player& player, const std::string& deed, std::int64_t times) {
    if (times < 1) return;
    (*player.Change<Deeds>().mutable_times())[deed] += times;
    // The total is already raised here, so a listener that asks TimesDone sees the new count.
    for (const auto callback : Listeners()) callback(player, deed, times);
}

void CountOnce(Player& player, const std::string& deed, const std::string& which) {
    const std::string entry = deed + "/" + which;
    const auto& known = player.Recall<Deeds>().once();
    if (std::find(known.begin(), known.end(), entry) != known.end()) return;
    player.Change<Deeds>().add_once(entry);
    Count(player, deed);
}

std::string WithTimes(std::string text, std::int64_t times) {
    constexpr std::string_view Blank = "{n}";
    const std::size_t place = text.find(Blank);
    if (place == text.npos) return text;
    // Write numbers as the game does: with commas if they have five digits or more.
    constexpr std::int64_t FirstWithComma = 10'000;
    // Commas go in from the right: 1234567 becomes "1234,567", then "1,234,567".
    std::string number = std::to_string(times);
    if (times >= FirstWithComma)
        for (std::size_t i = number.size(); i > 3;) number.insert(i -= 3, ",");
    return text.replace(place, Blank.size(), number);
}

std::int64_t TimesDone(Player& player, const std::string& deed) {
    const auto& times = player.Recall<Deeds>().times();
    const auto found = times.find(deed);
    return found == times.end() ? 0 : found->second;
}

void TakeOverDeeds(Player& from, Player& to) {
    const Deeds done = from.Recall<Deeds>();
    auto& deeds = to.Change<Deeds>();
    for (const auto& [deed, times] : done.times()) (*deeds.mutable_times())[deed] += times;
    // If both accounts entered room 7 and one also room 8, the sum is 3, and the shared "rooms/7"
    // takes one off. The deed's name ends at the first slash, so it can't contain one itself.
    for (const std::string& entry : done.once()) {
        const auto& known = deeds.once();
        // If the player has done this in both accounts, for example entered the same room, count it only once.
        if (std::find(known.begin(), known.end(), entry) == known.end()) deeds.add_once(entry);
        else --(*deeds.mutable_times())[entry.substr(0, entry.find('/'))];
    }
}

}  // namespace practice
