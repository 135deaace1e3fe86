// Checks that a button takes and gives what the player reads on it. Every test with a Game checks this for each button
// that it presses: prices, packs, prizes, gifts.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "practice/server.h"
#include "stage/core/event.h"
#include "stage/core/geometry.h"
#include "stage/widgets/selectable.h"

namespace Engine {

class Promises {
public:
    Promises(practice::Server& server, std::function<void(const std::string& what)> complain);
    ~Promises();
    Promises(const Promises&) = delete;
    Promises& operator=(const Promises&) = delete;

    // An amount on the screen. A shortened amount such as "12.5K" fits a range of exact amounts.
    struct Amount {
        std::string Item;
        double Value = 0, Precision = 0;
        bool Fits(std::int64_t amount) const;
        bool operator==(const Amount&) const = default;
    };
    using Amounts = std::vector<Amount>;

private:
    using Sums = std::map<std::string, std::int64_t>;

    struct Button {
        stage::Ref<stage::Selectable> Widget;
        std::string Name;
        // The amounts on the button, and those in larger and larger areas around it.
        Amounts Read;
        std::vector<Amounts> Around;
        double PressedAt = -1;
    };
    // What a command takes and gives.
    struct Deal {
        std::string Command;
        Button Pressed, Former;
        Sums Taken, Given;
    };

    static Amounts FindPrize(const Button& button, const Sums& taken);
    void OnInput();
    void OnPress(stage::Vector2 place);
    void OnTrade(const practice::Player& player, const std::string& item, std::int64_t amount);
    void Judge(const Deal& deal) const;
    void JudgePrice(const Deal& deal) const;
    void JudgePrize(const Deal& deal) const;
    void JudgeExtras(const Deal& deal) const;

    practice::Server& _server;
    const std::function<void(const std::string& what)> _complain;
    stage::Subscription _inputs;
    // The last two buttons that were pressed. The earlier one may have opened a popup that asked how to pay.
    Button _pressed, _former;
    std::optional<Deal> _deal;
};

}  // namespace Engine
