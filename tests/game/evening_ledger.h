// Checks that the practice server takes and gives the right amounts. The game believes everything that the server says,
// so comparing the two would not reveal a server that takes nothing for a purchase, gives nothing for a claim, or keeps
// the price of cards whose round was never played.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "practice/server.h"

namespace Engine {

class EveningLedger {
public:
    EveningLedger(practice::Server& server, std::function<void(const std::string& what)> complain)
        : _server(server), _complain(std::move(complain)) {}

    // Amounts by the name of the item: {"coins", 500}.
    using Held = std::map<std::string, std::int64_t>;

    void Record(const practice::Traffic& traffic);
    // Tells the ledger which prize is visible beside a claim button that the player presses. The next command that
    // claims something must grant it.
    void ExpectPrize(Held prize);
    // When a claim last granted something.
    double LastPaid() const { return _lastPaid; }
    // When the server last turned down a request without an error code. The log doesn't mention that.
    double LastTurnedDown() const { return _lastTurnedDown; }
    // Whether every request of the game has been answered.
    bool IsAllAnswered() const { return _unanswered.empty(); }

private:
    // The price of cards, by game ID. The latest purchase is at the end.
    using Unplayed = std::vector<std::pair<int, Held>>;

    // What happens to the player's wallet if the command succeeds.
    struct Effect {
        bool costs = false, brings = false;
    };
    struct Command {
        std::string id, payload;
        Effect effect;
        Held before, expected;
        // The price of unplayed cards that this command has to pay back.
        Unplayed owed = {};
    };

    static Effect EffectOf(practice::Player& player, const practice::Traffic& request);
    void Begin(practice::Player& player, const practice::Traffic& request);
    void End(practice::Player& player, const Command& command, const practice::Traffic& answer);

    practice::Server& _server;
    const std::function<void(const std::string& what)> _complain;
    std::set<std::string> _heard;
    // The command that the server is carrying out. If another command begins before this one ends, this one is
    // forgotten, because both may change the same amounts.
    std::optional<Command> _command;
    Held _expected;
    double _expectedSince = -10, _answeredAt = -10, _lastPaid = -10, _lastTurnedDown = -10;
    std::set<std::string> _unanswered;
    // The requests of open claims, by message ID.
    std::map<std::string, std::string> _claims;
    // Claims of prizes that can be won only once, and that have already been granted.
    std::set<std::string> _paid;
    // Cards whose round hasn't begun yet, by player.
    std::map<int, Unplayed> _unplayed;
};

}  // namespace Engine
