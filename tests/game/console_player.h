// Simulates a player who uses the real client without screens. The player signs in, buys cards, daubs and claims bingos
// as people do, misses numbers, claims too early, and sometimes walks away. The seed decides everything.
//
//     ConsolePlayer player(7, {.cuts = 20});
//     std::puts(player.PlayRound(1).c_str());      // "room 1: 3 cards, …"
//     EXPECT_EQ(player.complaints, …);             // everything that broke the rules
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "framework/core/feature_resolver.h"
#include "framework/engine.h"
#include "game/shell/game_client.h"
#include "practice/server.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/wire/memory_network.h"

namespace Engine {

class ConsolePlayer {
public:
    explicit ConsolePlayer(
        std::uint64_t seed = 1, stage::wire::Faults faults = {}, std::vector<std::string> serverOptions = {});
    ~ConsolePlayer();

    // Signs in and enters the room. Throws if that takes too long.
    void Enter(int roomId);
    void Leave();
    bool IsInLobby() const;
    // Plays from the purchase to the summary, or until the player walks away. Returns how it went. If `cards` is given,
    // buys that many and stays to the end.
    std::string PlayRound(int roomId, int cards = 0);

    double Now() const;
    void Pass(double seconds);
    // Closes the game, and starts it again after this time.
    void Sleep(double seconds);
    // Waits until `isTrue`. Throws after ten minutes of the game's time.
    void PassUntil(const std::function<bool()>& isTrue, const std::string& what);

    template <class T>
    std::shared_ptr<T> Feature() const {
        return _client->GetServiceResolver()->Require<FeatureResolver>()->Require<T>();
    }
    template <class T>
    std::shared_ptr<T> Service() const {
        return _client->GetServiceResolver()->Require<T>();
    }
    practice::Player& OnServer();
    // Returns the errors, exceptions and warnings in the log since the last call.
    std::vector<std::string> TakeErrors() { return std::exchange(_errors, {}); }

    practice::Server server;
    const std::shared_ptr<stage::wire::MemoryNetwork> network;
    std::vector<std::string> complaints;
    // How often the client has restarted.
    int restarts = 0;

private:
    struct Round;
    using RoundPtr = std::shared_ptr<Round>;

    void Start();
    void Stop();
    bool Chance(double probability) { return static_cast<double>(_random() % 1'000'000) < probability * 1e6; }
    double Between(double least, double most) {
        return least + (most - least) * static_cast<double>(_random() % 1000) / 1000;
    }
    void After(double seconds, std::function<void()> action) { _plans.emplace(Now() + seconds, std::move(action)); }
    void Complain(const std::string& what);

    void KeepAwake();
    void Listen(const RoundPtr& round);
    void LookAtCards(const RoundPtr& round);
    void LookForBingo(const RoundPtr& round, int card);
    void FinishRound(const RoundPtr& round);
    void CompareBalances(const char* when);

    std::mt19937_64 _random;
    std::optional<stage::Stage> _stage;
    stage::Subscriptions _subscriptions;
    std::unique_ptr<GameClient> _client;
    bool _wantsRestart = false;
    std::vector<std::string> _errors;
    // What the player is about to do, by time.
    std::multimap<double, std::function<void()>> _plans;
    // When the server began each game, by game ID.
    std::map<int, double> _gameStarts;
};

}  // namespace Engine
