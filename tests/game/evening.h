// Twenty minutes of somebody who does all that the game offers, while everything goes wrong that can. The seed decides
// both, and repeats the evening exactly.
//
//     EXPECT_EQ(Evening(17).Play(), "");
//
// What he does, and what must agree with the server afterwards, stands in evenings/, a file for each concern:
//
//     const Doings doings{
//         {"opens a chest", 0.5, StateId::Lobby, [](Evening& he) { he.Press("Chests") && he.Press("Open"); }},
//     };
//     const Comparisons comparisons{{"keys", [] { return …; }, [](practice::Player& player) { return …; },
//     {"KeyFound"}}};
#pragma once

#include <concepts>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "game/session/state_ids.h"
#include "practice/player.h"
#include "tests/game/evening_ledger.h"
#include "tests/game/evening_reader.h"
#include "tests/game/evening_trouble.h"
#include "tests/game/game.h"
#include "tests/game/room_player.h"

namespace Engine {

class Evening;

struct Doing {
    const char* Name;
    // While the game is in this state.
    double TimesAMinute;
    StateId Where;
    std::function<void(Evening& evening)> Do;
};
class Doings {
public:
    Doings(std::initializer_list<Doing> doings);
};

// A number, or several by name. One that is 0 may as well be missing.
class Amounts {
public:
    // What cannot be seen at the moment is not compared.
    Amounts() = default;
    Amounts(std::integral auto amount) : _amounts{{{"", static_cast<std::int64_t>(amount)}}} {}
    Amounts(std::map<std::string, std::int64_t> amounts) : _amounts(std::move(amounts)) {}

    // "coins 1500, not 1750"; empty when nothing differs.
    std::string CompareWith(const Amounts& right) const;

private:
    std::optional<std::map<std::string, std::int64_t>> _amounts;
};

struct Comparison {
    const char* Name;
    std::function<Amounts()> Here;
    std::function<Amounts(practice::Player& player)> OnServer;
    // Pushes that change it. Named here, it is compared even when others were missed.
    std::vector<std::string> Pushes = {};
};
class Comparisons {
public:
    Comparisons(std::initializer_list<Comparison> comparisons);
    static const std::vector<Comparison>& All();
};

class Evening {
public:
    // The server keeps players in this file, if there is one.
    explicit Evening(std::uint64_t seed, std::filesystem::path players = {});

    Game game;
    // What was wrong; empty after a good evening.
    std::string Play(double minutes = 20);
    // Three players take turns, each on a device of his own. So many times the game is killed in the middle of whatever
    // somebody does, and the server a quarter as often. In the end each owns what the server's file says.
    std::string PlayAmongKills(int kills);
    static int CountPlayers() { return _players; }
    // All that he did and that happened to him.
    const std::string& Diary() const { return _diary; }

    // Waits up to 5 s until it can be pressed. False when it cannot: the evening goes on.
    bool Press(const std::string& name);
    // Any of the buttons that can be reached, rather one that he does not know yet. Popups let him reach only their
    // own.
    void PressAnything();
    void GoBack();
    // Closes the game and starts it again, perhaps by a link. Often he has looked whether all is there.
    void StartAgain(const std::string& link = {});
    // Right now.
    void Restart(const std::string& link = {});
    // Looks whether the game and the server agree about him.
    void Compare();
    bool Sometimes(double probability) { return std::bernoulli_distribution(probability)(_chance); }
    template <class T, std::size_t Count>
    const T& OneOf(const T (&all)[Count]) {
        return all[Between(0, static_cast<int>(Count) - 1)];
    }
    int Between(int first, int last) { return std::uniform_int_distribution(first, last)(_chance); }

private:
    void Live();
    // Whatever he is doing then.
    void LiveFor(double seconds);
    void Kill(int nextPlayer);
    void DoSomething(double seconds);
    void Do(const Doing& doing);
    bool Tap(const std::function<bool()>& tap);
    void PressBeside();
    // All that a finger can use.
    std::vector<const stage::Object*> FindUsable() const;
    void PlayRound();
    void HearTraffic(const practice::Traffic& traffic);

    // The network is whole, every command answered, and every reward taken.
    bool ComeToRest();
    // All but what may have been missed.
    void CompareWithServer();
    // What was there before is there, and opens what it did.
    void InsistOnHabit();
    // In a room.
    void InsistOnWheel();
    // False when something has come between, or it does nothing: that is a complaint.
    bool InsistOn(const std::string& button, const std::function<bool()>& works);
    void GetIntoRound();
    void Note(const std::string& what);
    void Complain(const std::string& what);
    void ComplainOfScreen(const std::string& what);

    static inline int _players = 1;

    std::mt19937_64 _chance;
    std::string _diary, _complaints;
    stage::Subscription _log;
    EveningTrouble _trouble;
    EveningLedger _ledger;
    EveningReader _reader;
    // How much he likes each of his doings today, and which of them he has had a try at.
    std::vector<double> _moods;
    std::set<const Doing*> _done;
    // Before his first press, and when a popup lay over what he wanted.
    const Doing *_begun = nullptr, *_wish = nullptr;
    std::map<std::string, int> _pressed;
    // The buttons that each of his accounts has found in the lobby.
    std::map<int, std::set<std::string>> _habits;
    // What the game has asked the server for.
    std::string _lastRequest;
    // Some can buy whatever there is. Nobody is given it twice.
    std::set<int> _rich;
    bool _isComparing = false;
    std::optional<RoomPlayer> _roomPlayer;
    // Something lies over what he wanted to press.
    bool _isInWay = false;
    int _playedBall = -1;
    // At which the screen did not show what the game knows.
    int _faultyBalls = 0;
    bool _isAfterRound = false;
    bool _wasInRoom = false;
};

}  // namespace Engine
