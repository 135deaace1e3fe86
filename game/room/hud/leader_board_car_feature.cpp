/*
 * Keeps a list of rows that wait for a car, and hands each loaded view to a waiting row, matched
 * by the car's look rather than by the request. A cancelled row just leaves the list, so a view
 * that finds nobody waiting goes back to the pool. The player's choice to see the cars is kept as
 * a preference, on by default.
 */
#include "game/room/hud/leader_board_car_feature.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "game/cars/car_avatar_loader_feature.h"
#include "game/cars/car_avatar_view.h"
#include "game/catalogue/car.h"
#include "game/catalogue/car_avatar_cosmetics.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

constexpr const char* ENABLE_DRIVEBY = "enable_driveby";

}  // namespace

bool LeaderBoardCarFeature::IsDriveByOn() const {
    return stage::Get<stage::Preferences>().GetInt(ENABLE_DRIVEBY, 1) != 0;
}

void LeaderBoardCarFeature::SwitchDriveBy(bool isOn) {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetInt(ENABLE_DRIVEBY, isOn ? 1 : 0);
    preferences.Save();
}

void LeaderBoardCarFeature::LoadCar(const void* row, const CarAvatarCosmetics& cosmetics, CarCallback onLoaded) {
    const std::string car = cosmetics.Avatar->AssetName + " " + cosmetics.GenerateHash();
    _loadEvents.push_back({row, car, std::move(onLoaded)});
    GetFeature<CarAvatarLoaderFeature>()->Instantiate(this, cosmetics,
        WhileAlive([this, car](const stage::Ref<CarAvatarView>& view) {
            // A search in reverse makes base() point just past the latest match, so begin() means
            // no match. If rows A and B wait for one car in that order, B gets the first view and
            // A the next.
            const auto latest = std::ranges::find(_loadEvents | std::views::reverse, car, &LoadEvent::Car).base();
            if (latest == _loadEvents.begin())
                return GetFeature<CarAvatarLoaderFeature>()->ReturnCarAvatarViewToPool(view);
            const auto event = std::prev(latest);
            const CarCallback give = std::move(event->OnLoaded);
            // Erase before the call: a callback that starts or cancels a request would change the
            // list and invalidate the iterator.
            _loadEvents.erase(event);
            give(view);
        }),
        true);
}

void LeaderBoardCarFeature::CancelLoadCar(const void* row) {
    std::erase_if(_loadEvents, [&](const LoadEvent& event) { return event.Row == row; });
}

void LeaderBoardCarFeature::Reset() {
    _loadEvents.clear();
    GetFeature<CarAvatarLoaderFeature>()->StopLoader(this);
}

}  // namespace Engine
