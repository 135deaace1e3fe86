// The cars in the ranks. They come once the room stands: what is played with comes first.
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

    // Calls back once, unless the row cancels; with nothing when there is no such car. Of rows that wait for equal
    // cars the latest gets the first one. It belongs to the row, which gives it back to the CarAvatarLoaderFeature.
    void LoadCar(const void* row, const CarAvatarCosmetics& cosmetics, CarCallback onLoaded);
    void CancelLoadCar(const void* row);
    // Nobody waits any more.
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

    // By time.
    std::vector<LoadEvent> _loadEvents;
    bool _isBlocked = false;
};

}  // namespace Engine
