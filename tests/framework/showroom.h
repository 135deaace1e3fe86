// A small application with two places and all kinds of popups, written like a feature of the game. Tests walk through
// it, and tools/showroom shows it in a window.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/client.h"
#include "framework/states/fsm_state.h"
#include "stage/core/enum.h"

namespace Showroom {

enum class Place { Hall, Garden };
BOOST_DESCRIBE_ENUM(Place, Hall, Garden)
enum class Way { ToHall, ToGarden, ThroughFirstDoor = 10 };
BOOST_DESCRIBE_ENUM(Way, ToHall, ToGarden, ThroughFirstDoor)

struct Gift {
    std::string From;
};

class GiftFeature final : public Foundation::BaseFeature {
public:
    void ShowGift(Gift gift);
    // Shows the popup in front of the open one, which is hidden until the new one closes.
    void ShowGiftOnTop(Gift gift);
};

class FriendsFeature final : public Foundation::BaseFeature {
public:
    void ShowFriends();
};

// A place that any source file can add to the showroom, with a button in the hall:
//
//     const Door wallet{"Wallet", [](Foundation::ServiceResolver& services) { … }, EnterPlace<WalletController>};
struct Door {
    std::string Name;
    // Registers the features that the place needs. They are started together with all others.
    std::function<void(Foundation::ServiceResolver& services)> Register;
    std::shared_ptr<Foundation::FSMState> (*MakeState)();

    Door(std::string name, decltype(Register) add, decltype(MakeState) makeState);
    // Returns the names of all doors in this program.
    static std::vector<std::string> Names();
};

template <class TController>
class PlaceState final : public Foundation::FSMState {
    void OnStateEnter(Foundation::ResultCallback onComplete) override {
        CreateController<TController>()->Initialize(onComplete);
    }
};
template <class TController>
std::shared_ptr<Foundation::FSMState> EnterPlace() {
    return std::make_shared<PlaceState<TController>>();
}

// Starts the services that screens need, and enters the hall.
class Client final : public Foundation::Client {
public:
    Client();
};

}  // namespace Showroom
