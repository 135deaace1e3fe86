// Reads what the game tells the player, and checks whether it is true. For example, the game may say that a claim has
// failed although the player has received the reward.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "stage/core/event.h"
#include "stage/core/geometry.h"
#include "tests/game/evening_ledger.h"
#include "tests/game/game.h"

namespace Engine {

class ClaimButton;

class EveningReader {
public:
    EveningReader(Game& game, EveningLedger& ledger, std::function<void(const std::string& what)> complain);

    void OnNewStart();
    stage::Vector2 LastTouch() const { return _lastTouch; }
    static stage::Vector2 MiddleOf(const stage::Object& object);

    // Notes what evenings in this process have come across: commands, pushes, and popups by the name of their view.
    static void NoteSeen(const std::string& name);
    static const std::set<std::string>& Seen() { return _seen; }
    // Returns the commands, pushes and popups that no evening has come across, and that were therefore not tested.
    static std::set<std::string> NeverSeen();

private:
    void OnFrame();
    void OnTouch(stage::Vector2 place);
    void ReadAlert();
    void WatchClaim();

    static inline std::set<std::string> _seen;

    Game& _game;
    EveningLedger& _ledger;
    const std::function<void(const std::string& what)> _complain;
    stage::Subscription _frames, _touches, _claim, _log;
    stage::Vector2 _lastTouch;
    // The claim button that the player pressed last, and when.
    stage::Ref<ClaimButton> _claimed;
    double _claimedAt = 0;
    // When the player last read that something did not work.
    double _refusedAt = -1;
    bool _wasDisabled = false;
    // When the log last reported a fault of the network, the server or a file.
    double _lastFault = 0;
    std::optional<double> _alertedAt;
    int _popup = -1;
    double _lookedAt = 0;
};

}  // namespace Engine
