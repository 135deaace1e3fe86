// Simulates a player who tries everything in the game for twenty minutes, while the network, the server and files keep
// failing. The seed decides what happens, so an evening can be repeated exactly.
//
//     EXPECT_EQ(Evening(17).Play(), "");
//
// What the player does, and what must agree with the server afterwards, is in evenings/, with a file for each topic:
//
//     const Activities activities{
//         {"opens a chest", 0.5, StateId::Lobby, [](Evening& evening) {
//             evening.Press("Chests") && evening.Press("Open");
//         }},
//     };
//     const Comparisons comparisons{
//         {"keys", [] { return …; }, [](practice::Player& player) { return …; }, {"KeyFound"}},
//     };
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

struct Activity {
    const char* Name;
    // How often the player does this while the game is in the state `Where`.
    double TimesAMinute;
    StateId Where;
    std::function<void(Evening& evening)> Do;
};
class Activities {
public:
    Activities(std::initializer_list<Activity> activities);
};

// One amount, or several by name. A missing name counts as 0.
class Amounts {
public:
    // An amount that is unknown at the moment, and is not compared.
    Amounts() = default;
    Amounts(std::integral auto amount) : _amounts{{{"", static_cast<std::int64_t>(amount)}}} {}
    Amounts(std::map<std::string, std::int64_t> amounts) : _amounts(std::move(amounts)) {}

    // Returns the differences, such as "coins 1500, not 1750". Empty if there are none.
    std::string CompareWith(const Amounts& right) const;

private:
    std::optional<std::map<std::string, std::int64_t>> _amounts;
};

struct Comparison {
    const char* Name;
    std::function<Amounts()> Here;
    std::function<Amounts(practice::Player& player)> OnServer;
    // The pushes that change this amount. If the game may have missed one of them, or a command that takes or gives
    // something, the amount isn't compared. An empty list stands for any push or command.
    std::vector<std::string> Pushes = {};
};
class Comparisons {
public:
    Comparisons(std::initializer_list<Comparison> comparisons);
    static const std::vector<Comparison>& All();
};

class Evening {
public:
    // The server keeps its players in the file `players`, or only in memory if that is empty.
    explicit Evening(std::uint64_t seed, std::filesystem::path players = {});

    Game game;
    // Returns what was wrong. Empty after a good evening.
    std::string Play(double minutes = 20);
    // Three players take turns, each on their own device. The game is killed this many times, at any moment, and the
    // server a quarter as often. In the end, each player must own what the server's file says.
    std::string PlayAmongKills(int kills);
    static int CountPlayers() { return _players; }
    // Everything that the player did, and everything that happened to them.
    const std::string& Diary() const { return _diary; }

    // Presses a button. Waits up to 5 s until that is possible, but only 1 s for the first button of an activity.
    // Returns false if it isn't possible.
    bool Press(const std::string& name);
    // Presses a button that can be reached, preferably one that the player doesn't know yet. If a popup is open,
    // usually presses one of its buttons. Sometimes goes back instead, or presses the edge of the screen.
    void PressAnything();
    void GoBack();
    // Closes the game and starts it again, perhaps with a link. Often compares the game with the server before that.
    void StartAgain(const std::string& link = {});
    // Closes the game and starts it again without a comparison.
    void Restart(const std::string& link = {});
    // Checks whether the game and the server agree about the player.
    void Compare();
    bool Sometimes(double probability) { return std::bernoulli_distribution(probability)(_chance); }
    template <class T, std::size_t Count>
    const T& OneOf(const T (&all)[Count]) {
        return all[Between(0, static_cast<int>(Count) - 1)];
    }
    int Between(int first, int last) { return std::uniform_int_distribution(first, last)(_chance); }

private:
    void PlayStep();
    // Plays for this many seconds, and then stops, even in the middle of an activity.
    void PlayFor(double seconds);
    void Kill(int nextPlayer);
    void DoSomething(double seconds);
    void Do(const Activity& activity);
    bool Tap(const std::function<bool()>& tap);
    void PressBeside();
    // Returns all widgets that a finger can use.
    std::vector<const stage::Object*> FindUsable() const;
    void PlayRound();
    void OnTraffic(const practice::Traffic& traffic);

    // Waits until the connection works, every command is answered, and every reward is taken. Returns false if that
    // takes more than ten minutes.
    bool WaitUntilIdle();
    // Compares the game's amounts with the server's. Leaves out amounts that may differ because a message was lost. If
    // there are no differences, also checks the buttons of the lobby, or the wheel of the room.
    void CompareWithServer();
    // Checks that the buttons which the player knows from the lobby are still there, and that one of them still opens
    // the right popup.
    void CheckLobbyButtons();
    // Checks that the wheel in a room can still be opened and spun.
    void CheckWheel();
    // Presses the button until it works. Returns false if something else interrupts the player. Also returns false, and
    // complains, if the button does nothing.
    bool PressUntilItWorks(const std::string& button, const std::function<bool()>& works);
    void EnterRound();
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
    // `_moods` contains a factor for each activity: how much more or less often than usual the player does it this
    // evening. `_done` contains the activities that the player has already tried.
    std::vector<double> _moods;
    std::set<const Activity*> _done;
    // `_begun` is an activity that has begun, but whose first button hasn't been pressed yet. `_wish` is an activity to
    // try again later, because a popup covered its button.
    const Activity *_begun = nullptr, *_wish = nullptr;
    std::map<std::string, int> _pressed;
    // The buttons that each account has found in the lobby, by user ID.
    std::map<int, std::set<std::string>> _habits;
    // The name of the game's latest request.
    std::string _lastRequest;
    // Accounts that have received enough to buy everything. Each account receives it only once.
    std::set<int> _rich;
    bool _isComparing = false;
    std::optional<RoomPlayer> _roomPlayer;
    // Whether the player couldn't press the last button that they wanted. Something may be covering it.
    bool _isInWay = false;
    int _playedBall = -1;
    // For how many balls in a row the screen has been wrong.
    int _faultyBalls = 0;
    bool _isAfterRound = false;
    bool _wasInRoom = false;
};

}  // namespace Engine
