// The cars in the leaderboard. They are loaded last, after everything that a round needs.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"
#include "stage/core/ref.h"

namespace Engine {

class CarAvatarCosmetics;
class CarAvatarView;

class LeaderBoardCarFeature final : public BaseFeature {
public:
    using CarCallback = std::function<void(const stage::Ref<CarAvatarView>& car)>;

    stage::Event<> OnUnblocked;

    // Whether the player wants to see the cars. The player chooses this in the settings. A change takes effect the next
    // time a room opens, for example after a round.
    bool IsDriveByOn() const;
    void SwitchDriveBy(bool isOn);

    // Loads a car for a row. Calls back once, with null if there is no such car. A cancelled request doesn't call back.
    // If several rows wait for the same car, the row with the latest request gets it first. The row owns the car, and
    // returns it to CarAvatarLoaderFeature.
    void LoadCar(const void* row, const CarAvatarCosmetics& cosmetics, CarCallback onLoaded);
    void CancelLoadCar(const void* row);
    // Cancels all requests.
    void Reset();

    bool IsBlocked() const { return _isBlocked; }
    void Block() { _isBlocked = true; }
    void Unblock() {
        _isBlocked = false;
        OnUnblocked.Raise();
    }

private:
    struct LoadEvent {
        const void* Row;
        std::string Car;
        CarCallback OnLoaded;
    };

    // Requests that haven't been answered, the oldest first.
    std::vector<LoadEvent> _loadEvents;
    bool _isBlocked = false;
};

}  // namespace Engine
