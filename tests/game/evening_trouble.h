// All that can go wrong in an evening: with the network, the servers, the files, and fingers that touch what they
// should not. Whatever the game learns to do, it is hit as well.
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
    using Tell = std::function<void(const std::string& what)>;
    EveningTrouble(Game& game, std::uint64_t seed, Tell tell);
    ~EveningTrouble();

    void Begin();
    // Nothing goes wrong any more, and what was lost on the way is sent again.
    void End();
    bool IsOn() const { return _isOn; }

    // The player may close the game at any moment, and start it again.
    bool IsGameToClose(double seconds) { return _isOn && Happens(4 * _severity, seconds); }
    void OnNewStart();

    // When the server will have answered all that came by now, and what the game asks for again.
    double LastAnswer() const { return _lastAnswer; }
    // What he or the server has said a moment ago is still on its way.
    bool IsToldSomething() const;
    // Only a new start tells the game of it.
    bool IsAnythingMissed() const { return !_missed.empty(); }
    // Any of these pushes, or what commands have cost and brought. Without names: anything at all.
    bool MayHaveMissed(const std::vector<std::string>& pushes) const;

private:
    void HearTraffic(const practice::Traffic& traffic);
    void HearLog(const std::string& line);
    void HitCommand(const std::string& name);
    std::optional<double> Deliver(const std::string& file);
    void HitFrame();
    void WatchPopups();
    void MoveFinger();

    bool Sometimes(double probability) { return std::bernoulli_distribution(probability)(_chance); }
    double Between(double least, double most) { return std::uniform_real_distribution(least, most)(_chance); }
    // So many times in an hour.
    bool Happens(double rate, double seconds) { return Sometimes(std::min(rate * seconds / 3600, 1.0)); }

    Game& _game;
    std::mt19937_64 _chance;
    const Tell _tell;
    // From 0, an evening without any, to 1.
    const double _severity;
    bool _isOn = false;

    stage::Subscription _frames, _log;
    std::set<std::string> _heard, _loadedFiles;
    // How often each command came.
    std::map<std::string, int> _times;
    double _lastAnswer = 0, _lastWord = 0;
    // Pushes that the server keeps for a while, and since when.
    std::map<std::string, double> _heldBack;
    // Pushes that may still be on their way, and when they set out.
    std::map<std::string, double> _underWay;
    // Pushes, and commands that the game has given up.
    std::set<std::string> _missed;

    int _popup = -1;
    // When the player's finger slips.
    double _slip = 0;
    std::optional<stage::Vector2> _finger;
    bool _isBackHeld = false;
};

}  // namespace Engine
