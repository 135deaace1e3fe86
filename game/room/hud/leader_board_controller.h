// The leaderboard of a room: winners and their prizes, prizes that can still be won, and all other players.
#pragma once

#include <optional>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/player/profile_picture.h"
#include "game/room/hud/leader_board_rows.h"

namespace Engine {

class CarAvatarView;
class LeaderBoardPlayerView;
class LeaderBoardView;

class LeaderBoardController final : public BaseViewController<LeaderBoardView> {
private:
    void OnViewLoaded() override;
    void RebuildList();
    LeaderBoardOrder Order() const;
    std::shared_ptr<const LeaderBoardRow> RowAt(int index);

    // Whether the list has to be updated, which happens at most once in each frame.
    bool _isStale = true;
    // Empty if the players have changed since the last update.
    LeaderBoardOrder _order;
};

// Shows a row's car, and whether its driver is a friend. If the list reuses the row for a player whose car looks the
// same, the row keeps the car and only changes the driver.
class LeaderboardPlayerController final : public BaseViewController<LeaderBoardPlayerView, const LeaderBoardRow> {
private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override { ReleaseCar(); }
    void ConfigureCar();
    void ShowCar(const stage::Ref<CarAvatarView>& car);
    void ReleaseCar();
    void RequestAddBuddy();
    void ShowBuddyState();

    stage::Ref<CarAvatarView> _car;
    // The car that is shown or being loaded, with its parts. Empty if there is none.
    std::string _currentCar;
    // The player who sits in the car. Nullopt if there is no car, or if it is the player's own car, which always shows
    // their current picture.
    std::optional<PlayerPicture> _driver;
};

}  // namespace Engine
