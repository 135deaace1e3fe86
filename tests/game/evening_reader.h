// Reads what the game tells him, and judges whether it is so. Both ends may agree about all that he owns, and he still
// reads that he got nothing.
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

    // What evenings of this process have met: commands, pushes, and popups by their views.
    static void Meet(const std::string& name);
    static const std::set<std::string>& Met() { return _met; }
    // What nobody ever does, no evening can judge.
    static std::set<std::string> NeverMet();

private:
    void LookAround();
    void HearTouch(stage::Vector2 place);
    void ReadAlert();
    void WatchClaim();

    static inline std::set<std::string> _met;

    Game& _game;
    EveningLedger& _ledger;
    const std::function<void(const std::string& what)> _complain;
    stage::Subscription _frames, _touches, _claim, _log;
    stage::Vector2 _lastTouch;
    // The one that he has pressed last, and when.
    stage::Ref<ClaimButton> _claimed;
    double _claimedAt = 0;
    // When he last read that something did not work.
    double _refusedAt = -1;
    bool _hasRested = false;
    // When the log last had a fault in it: of the network, the server, or a file.
    double _lastFault = 0;
    std::optional<double> _alertedAt;
    int _popup = -1;
    double _lookedAt = 0;
};

}  // namespace Engine
