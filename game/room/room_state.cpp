/*
 * Opens a room as one queue of loading steps, and releases what it holds when the player leaves.
 * OnStateEnter creates the controllers first, but initializes them only after the pooled views and
 * round templates have been queued. A failure in a required step reaches Finally and closes the
 * room again, while the optional steps may fail. OnStateReady then starts what should wait for a
 * visible room, and OnStateExit drops the controllers and templates.
 */
#include "game/room/room_state.h"

#include "framework/assets/asset_bundles_service.h"
#include "game/daubers/dauber_feature.h"
#include "game/lobby/top_panel.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/race/room_race_feature.h"
#include "game/room/hud/leader_board_car_feature.h"
#include "game/room/hud/room_controller.h"
#include "game/room/room_screen_feature.h"
#include "game/room/room_states_controller.h"
#include "game/room/saga/saga_room_controller.h"
#include "game/room/wheel/go_to_wheel_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/slots/slot_machine_feature.h"
#include "stage/assets/template.h"

namespace Engine {

void RoomState::OnStateEnter(ResultCallback onComplete) {
    const auto cars = GetFeature<LeaderBoardCarFeature>();
    // The cars stay blocked while the room loads. OnStateReady lifts this if the drive-by is on.
    cars->Reset();
    cars->Block();
    const auto room = GetFeature<RoomFeature>();
    const auto screens = GetFeature<RoomScreenFeature>();
    const auto screen = CreateController<RoomController>();
    const auto topPanel = CreateController<TopPanelRoomController>();
    // This controller and the saga's are fields because later methods need them. The other two are
    // used only in this method and its queue.
    _roomStatesController = CreateController<RoomStatesController>();
    _sagaRoomController = room->Data()->IsSaga ? CreateController<SagaRoomController>() : nullptr;

    OperationsQueue queue;
    queue.EnableLogs();
    queue.ThenOptional([screens](ResultCallback done) { screens->TryShowRoomInfoPopup(std::move(done)); });
    // The lambdas copy the minigame, although the variable is a reference, so they don't depend on
    // it after this method returns. The tutorial comes after the configuration has been requested.
    if (const auto& minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame())
        queue.AndOptional([minigame](ResultCallback done) { minigame->TryLoadConfig(std::move(done)); })
            .ThenOptional([minigame](const ResultCallback& done) { minigame->TryShowTutorial(done); });
    // Required, unlike the steps before it. These are the views that may already have been
    // prepared after the previous round.
    queue.Then([screens](ResultCallback done) { screens->PrepareRoomAssets(std::move(done)); });
    AddRoundTemplates(queue);
    queue
        .ThenOptional([race = GetFeature<RoomRaceFeature>()](
                          ResultCallback done) { race->TryLoadCardMinigameGameAssets(std::move(done)); })
        .ThenOptional([this](const ResultCallback& done) { GetFeature<DauberFeature>()->LoadConfigurations(done); })
        .AndOptional([topPanel](ResultCallback done) { topPanel->Initialize(std::move(done)); })
        .AndOptional(
            [slots = GetFeature<SlotMachineFeature>()](const ResultCallback& done) { slots->FetchSlotsData(done); })
        .And([states = _roomStatesController](ResultCallback done) { states->Initialize(std::move(done)); })
        .And([screen](ResultCallback done) { screen->Initialize(std::move(done)); });
    // A null controller adds no step, so a room outside a saga doesn't wait for one.
    if (_sagaRoomController)
        queue.And([saga = _sagaRoomController](ResultCallback done) { saga->Initialize(std::move(done)); });
    queue
        .Finally([room, onComplete = std::move(onComplete)](const Result<>& result) {
            // Leave a room that can't be shown. Otherwise the player couldn't join another one.
            if (result.Failed()) room->LeaveRoom([](const Result<>&) {});
            // Reports the original result, whatever comes of leaving the room.
            onComplete(result);
        })
        .Run("Room state");
}

void RoomState::AddRoundTemplates(OperationsQueue& queue) {
    // Builds a loading step for one template. The step keeps its own copy of the name, because the
    // array below is gone when this method returns. Holding `self` keeps the state alive until the
    // callback has used _roundTemplates.
    const auto load = [this, self = shared_from_this()](const std::string& name) {
        return [this, self, name](const ResultCallback& done) {
            GetAssetBundlesService()->LoadAsset<stage::Template>(
                name, stage::InAnyCase([this, self, done](const auto& loaded) {
                    // Keeping the shared pointer holds the template until OnStateExit clears the
                    // list.
                    _roundTemplates.push_back(loaded.SharedData());
                    // Passes the load's own result on, so that a missing template fails its step.
                    done(loaded);
                }));
        };
    };
    const RoomIdConfigNew& config = *GetFeature<RoomFeature>()->Data()->RoomIdConfig;
    // Templates that a round can't do without.
    const std::string needed[] = {"RoomUI", "PurchaseCards", "CardStandard", "CardGrid", "CardFrame", "Square",
        "SquareNumber", "BuyCards", config.BoardAssetViewOneRowName, config.BallsLineAssetViewName,
        config.BallsLineAssetViewOneRowName, config.BallAssetViewName};
    // Compares addresses, not texts: the flag is false for the first element, "RoomUI", and true
    // for the others.
    for (const std::string& name : needed) queue.Add(load(name), &name != needed);
    // A round works without these, but loading them later would delay it.
    if (config.RoomPowerUpType == RoomPowerUpType::NoPowerUp)
        queue.AndOptional(load(config.NoPowerUpAssetView)).AndOptional(load(config.NoPowerUpAssetViewOneRowName));
    else queue.AndOptional(load(config.PowerUpAssetViewOneRowName));
}

// Ignores the result. If the drive-by is off, the cars stay blocked as OnStateEnter left them.
void RoomState::OnStateReady(const Result<>&) {
    if (const auto cars = GetFeature<LeaderBoardCarFeature>(); cars->IsDriveByOn()) cars->Unblock();
    if (_sagaRoomController) _sagaRoomController->ShowInfoPopup();
    GetFeature<GoToWheelFeature>()->CheckIfActionButtonGoToWheelOfFortune();
}

// HandleBackButton relies on the null left by the first reset. Clearing the templates gives up
// only this state's share of them.
void RoomState::OnStateExit() {
    _roomStatesController.reset();
    _sagaRoomController.reset();
    _roundTemplates.clear();
}

void RoomState::HandleBackButton() {
    // The controller is null after OnStateExit, but the room stays the current state until the next state is ready.
    if (_roomStatesController) _roomStatesController->HandleBackButton();
}

}  // namespace Engine
