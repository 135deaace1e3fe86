// Who has won how much in this room, what can still be won, and who else is here.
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
    void ListAnew();
    LeaderBoardOrder Order() const;
    std::shared_ptr<const LeaderBoardRow> RowAt(int index);

    // Whatever happens within a frame is shown once.
    bool _isStale = true;
    // Empty when somebody has come or gone since.
    LeaderBoardOrder _order;
};

// A row's car, and whether he who drives it is a friend. The car stays as long as the row shows one like it.
class LeaderboardPlayerController final : public BaseViewController<LeaderBoardPlayerView, const LeaderBoardRow> {
private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override { LetGoOfCar(); }
    void ConfigureCar();
    void ShowCar(const stage::Ref<CarAvatarView>& car);
    void LetGoOfCar();
    void RequestAddBuddy();
    void ShowBuddyState();

    stage::Ref<CarAvatarView> _car;
    // What it is, or will be. Nobody at the wheel is the player himself.
    std::string _currentCar;
    std::optional<PlayerPicture> _driver;
};

}  // namespace Engine
