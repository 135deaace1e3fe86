// Two places to be, and everything that can pop up in them: written as features write it. Tests walk through it, and
// tools/showroom shows it in a window.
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
    // In front of the one that is open.
    void ShowGiftOnTop(Gift gift);
};

// Shows a popup with tabs and a long list.
class FriendsFeature final : public Foundation::BaseFeature {
public:
    void ShowFriends();
};

// A place that another source brings along, with a button in the hall:
//
//     const Door wallet{"Wallet", [](Foundation::ServiceResolver& services) { … }, EnterPlace<WalletController>};
struct Door {
    std::string Name;
    // Adds the features that it needs. They are started together with all others.
    std::function<void(Foundation::ServiceResolver& services)> Register;
    std::shared_ptr<Foundation::FSMState> (*MakeState)();

    Door(std::string name, decltype(Register) add, decltype(MakeState) makeState);
    // Of all that this program has.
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

// Registers and starts what a client needs for its screens, and enters the hall.
class Client final : public Foundation::Client {
public:
    Client();
};

}  // namespace Showroom
