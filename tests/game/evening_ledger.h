// Looks into the server's books. The game believes whatever it is told, so the two would agree about a server that
// takes nothing for what it sells, gives nothing to whoever claims, or keeps what cards of a round that never was have
// cost.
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

    // "coins" 500.
    using Held = std::map<std::string, std::int64_t>;

    void Hear(const practice::Traffic& traffic);
    // What he is shown beside the button that he presses. The command that follows has to bring it.
    void Promise(Held prize);
    // When a claim has last brought something.
    double LastPaid() const { return _lastPaid; }
    // When an answer has last told him no. That is no fault, and stands in no log.
    double LastTurnedDown() const { return _lastTurnedDown; }
    // Nothing that the game has asked for is on its way.
    bool IsAllAnswered() const { return _unanswered.empty(); }

private:
    // What cards have cost, with their games. Those bought last come last.
    using Unplayed = std::vector<std::pair<int, Held>>;

    // What becomes of his wallet, if the command succeeds.
    struct Bargain {
        bool costs = false, brings = false;
    };
    struct Command {
        std::string id, payload;
        Bargain bargain;
        Held before, promised;
        // To be paid back by this one.
        Unplayed owed = {};
    };

    static Bargain BargainFor(practice::Player& player, const practice::Traffic& request);
    void Begin(practice::Player& player, const practice::Traffic& request);
    void End(practice::Player& player, const Command& command, const practice::Traffic& answer);

    practice::Server& _server;
    const std::function<void(const std::string& what)> _complain;
    std::set<std::string> _heard;
    // That is carried out right now. What others have changed meanwhile is theirs.
    std::optional<Command> _command;
    Held _promised;
    double _promisedAt = -10, _answeredAt = -10, _lastPaid = -10, _lastTurnedDown = -10;
    std::set<std::string> _unanswered;
    // What was asked, by its id.
    std::map<std::string, std::string> _claims;
    // Claims that have had their prize.
    std::set<std::string> _paid;
    // By player, until their round begins.
    std::map<int, Unplayed> _unplayed;
};

}  // namespace Engine
