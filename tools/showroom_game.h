// The whole game for the showroom. It has a practice server in the same program, and buttons above the game that make
// things happen.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/core/feature_resolver.h"
#include "game/session/state_ids.h"
#include "game/shell/game_client.h"
#include "practice/server.h"
#include "stage/core/event.h"
#include "stage/core/ref.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/showroom.h"

namespace Showroom {

class PlayedGame {
public:
    PlayedGame();
    virtual ~PlayedGame() = default;

protected:
    // Called when the guest has reached the lobby. Add the buttons in this function.
    virtual void OnSignedIn() = 0;

    // Adds a button to one of the rows "Round", "Bonuses" and "Rides".
    void AddButton(const std::string& name, std::function<void()> press, const char* row = "Round");
    template <class T>
    std::shared_ptr<T> GetService() const {
        return _client->GetServiceResolver()->Require<T>();
    }
    template <class T>
    std::shared_ptr<T> GetFeature() const {
        return GetService<Foundation::FeatureResolver>()->template Require<T>();
    }

    practice::Server _server{{.seed = 1, .level = 60, .more = {"--medals"}}};

private:
    bool IsIn(Engine::StateId state) const;
    void SignIn();

    const std::shared_ptr<stage::wire::MemoryNetwork> _network;
    std::unique_ptr<Engine::GameClient> _client;
    stage::Subscriptions _frames, _presses;
    stage::Ref<stage::Object> _panel;
    bool _isStarted = false;
    bool _isSigningIn = false;
};

// Lets a door of the showroom open a PlayedGame:
//
//     const Door round{"Round", [](ServiceResolver&) {}, EnterGame<RoundTable>};
template <class TGame>
class GamePlace final : public Foundation::FSMState {
    void OnStateEnter(Foundation::ResultCallback onComplete) override {
        _game = std::make_unique<TGame>();
        onComplete({});
    }
    std::unique_ptr<TGame> _game;
};
template <class TGame>
std::shared_ptr<Foundation::FSMState> EnterGame() {
    return std::make_shared<GamePlace<TGame>>();
}

}  // namespace Showroom
