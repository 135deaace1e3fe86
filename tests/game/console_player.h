// Somebody who plays the real client without screens: signs in, buys, daubs and claims as people do, misses a number,
// claims too early, walks away. Everything follows from the seed.
//
//     ConsolePlayer player(7, {.cuts = 20});
//     std::puts(player.PlayRound(1).c_str());      // "room 1: 3 cards, …"
//     EXPECT_EQ(player.complaints, …);             // what went against the rules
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

    // Signed in, and in that room. Throws when that takes too long.
    void Enter(int roomId);
    void Leave();
    bool IsInLobby() const;
    // From the purchase to the summary, or until he has walked away. Tells how it went. With a number of cards he
    // buys so many and stays to the end.
    std::string PlayRound(int roomId, int cards = 0);

    double Now() const;
    void Pass(double seconds);
    // He closes the game, and starts it again so much later.
    void Sleep(double seconds);
    // Throws after ten minutes of the game's time.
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
    // Errors, exceptions and warnings since the last call.
    std::vector<std::string> TakeErrors() { return std::exchange(_errors, {}); }

    practice::Server server;
    const std::shared_ptr<stage::wire::MemoryNetwork> network;
    std::vector<std::string> complaints;
    // How often the client has started anew.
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
    // What he is about to do.
    std::multimap<double, std::function<void()>> _plans;
    // When the server began each game.
    std::map<int, double> _gameStarts;
};

}  // namespace Engine
