// Reports to tests what each command takes from a player, and what it gives them.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace practice {

class Player;
class Server;

struct Trades {
    explicit Trades(Server&) {}

    // The name of the command that is being carried out. Empty if there is none.
    std::string command;
    // Called with each item that a command takes or gives, except for boosters. `item` is the item's name in the
    // wallet, or "money", "stamps" or "statusPoints". `amount` is negative if the item is taken.
    std::function<void(const Player& player, const std::string& item, std::int64_t amount)> onTrade;

    void Report(const Player& player, const std::string& item, std::int64_t amount) const {
        if (onTrade && !command.empty() && amount != 0) onTrade(player, item, amount);
    }
};

}  // namespace practice
