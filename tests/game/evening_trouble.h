// Everything that can go wrong in an evening: the network, the server and files fail, and fingers touch the wrong
// places. New commands and files are affected without being listed here.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "stage/core/event.h"
#include "stage/core/geometry.h"
#include "tests/game/game.h"

namespace Engine {

class EveningTrouble {
public:
    using Report = std::function<void(const std::string& what)>;
    EveningTrouble(Game& game, std::uint64_t seed, Report report);
    ~EveningTrouble();

    void Begin();
    // Ends all trouble. The game then repeats the requests that were lost.
    void End();
    bool IsOn() const { return _isOn; }

    // Whether the player closes the game now, and starts it again. `seconds` have passed since the last call.
    bool IsGameToClose(double seconds) { return _isOn && Happens(4 * _severity, seconds); }
    void OnNewStart();

    // When the last delayed answer arrives. Also counts the quest board, which the game requests again within a minute
    // if it is missing.
    double LastAnswer() const { return _lastAnswer; }
    // Whether something that the game or the server has just sent may still be on its way.
    bool IsAnythingInTransit() const;
    // Whether the game has missed something that it only learns at its next start.
    bool IsAnythingMissed() const { return !_missed.empty(); }
    // Whether the game may have missed one of these pushes, or a command that takes or gives something. If `pushes` is
    // empty, any push or command counts.
    bool MayHaveMissed(const std::vector<std::string>& pushes) const;

private:
    void OnTraffic(const practice::Traffic& traffic);
    void ReadLogLine(const std::string& line);
    void DisturbCommand(const std::string& name);
    std::optional<double> DecideFileDelay(const std::string& file);
    void OnFrame();
    void WatchPopups();
    void MoveFinger();

    bool Sometimes(double probability) { return std::bernoulli_distribution(probability)(_chance); }
    double Between(double least, double most) { return std::uniform_real_distribution(least, most)(_chance); }
    // Whether something that happens `rate` times an hour happens in these seconds.
    bool Happens(double rate, double seconds) { return Sometimes(std::min(rate * seconds / 3600, 1.0)); }

    Game& _game;
    std::mt19937_64 _chance;
    const Report _report;
    // From 0, an evening without trouble, to 1.
    const double _severity;
    bool _isOn = false;

    stage::Subscription _frames, _log;
    std::set<std::string> _heard, _loadedFiles;
    // How many times the game has sent each command, without repeats of the same request.
    std::map<std::string, int> _times;
    double _lastAnswer = 0, _lastMessageAt = 0;
    // Pushes that the server delays, and since when.
    std::map<std::string, double> _heldBack;
    // Pushes that may still be on their way, and when they were sent.
    std::map<std::string, double> _inTransit;
    // Pushes that were lost, and commands whose result the game may not know.
    std::set<std::string> _missed;

    int _popup = -1;
    // When the player's finger will slip. 0 for never.
    double _slip = 0;
    std::optional<stage::Vector2> _finger;
    bool _isBackHeld = false;
};

}  // namespace Engine
