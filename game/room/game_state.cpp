/*
 * Builds one round on the screen and watches for what ends it. OnInitialize moves the room to its
 * round sub-state, subscribes to the events that end a round, creates the controllers and starts
 * them through one operations queue. When the queue finishes, the caller gets its result and the
 * shown controllers start their entry transition. The ending events all lead to EndGame, which
 * acts on the first and asks for the summary after an animation. The room data stored at the start
 * later tells whether the player is still in this round.
 */
#include "game/room/game_state.h"

#include "framework/states/fsm_state.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/sound_service.h"
#include "game/room/board/board_controller.h"
#include "game/room/effects/bonus_disappear_controller.h"
#include "game/room/effects/collectibles_animation_controller.h"
#include "game/room/effects/initial_animation_controller.h"
#include "game/room/effects/round_anim_controller.h"
#include "game/room/effects/triggering_bonuses_controller.h"
#include "game/room/hud/balls_line.h"
#include "game/room/play/alert_boost_controller.h"
#include "game/room/play/auto_daub_controller.h"
#include "game/room/play/bingo_controller.h"
#include "game/room/play/daub_controllers.h"
#include "game/room/play/power_up_controllers.h"
#include "game/room/play/square_alert_controller.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_analytics.h"
#include "stage/widgets/double_tap.h"

namespace Engine {

namespace {

constexpr float MusicFade = 2;  // seconds

// Returns a step that initializes the controller.
auto Begin(const std::shared_ptr<ControllerBase>& controller) {
    // The step holds its own shared pointer, because it runs after the function that queued it has
    // returned.
    return [controller](ResultCallback done) { controller->Initialize(std::move(done)); };
}

}  // namespace

template <class T>
std::shared_ptr<T> GameState::CreateInRoom() {
    // The controller joins the container of the parent state, beside this object and not under it,
    // because FindInRoom searches from a controller's parent state. Nothing is initialized here;
    // that is left to the steps made by Begin.
    auto controller = GetControllerFactory()->template Create<T>();
    controller->SetParentState(ParentState());
    ParentState()->Container().Add(controller);
    return controller;
}

void GameState::OnInitialize(ResultCallback operationComplete) {
    const auto room = GetFeature<RoomFeature>();
    // IsStillHere compares this pointer with the room's current data, so it must be stored before
    // anything can call EndGame.
    _played = room->Data();
    Emit(EventName::game_start, EventCategory::intent);
    room->ChangeSubState(GameSubState::Round);
    ShowLoadingScreen(false, false);
    FollowEndOfRound();
    GetSoundService()->SetLoweredMusicMode(true, MusicFade);

    // The two calls below create their controllers at once but only queue the initialization. No
    // controller starts before Run.
    OperationsQueue queue = CreateOperationQueue(true);
    AddViewControllers(queue);
    AddRoundControllers(queue);
    queue
        .Finally([this, operationComplete = std::move(operationComplete)](
                     const Result<>& result) { OnReady(result, operationComplete); })
        .Run("Game state");
}

void GameState::FollowEndOfRound() {
    const auto room = GetFeature<RoomFeature>();
    // A completed line or a skipped round counts only while the server's state is Game. The state
    // subscription below covers the opposite case: it ends the round as soon as a change leaves
    // the server in another state.
    const auto endWhileServerPlays = [this, room] {
        if (room->Data()->ServerRoomState == ServerRoomState::Game) EndGame();
    };
    Keep(GetFeature<BallsLineFeature>()->OnBallsLineCompleted.Subscribe(endWhileServerPlays));
    Keep(room->OnRoundSkipped.Subscribe(endWhileServerPlays));
    Keep(room->OnChangeStateCompleted.Subscribe([this](RoomData& data) {
        if (data.ServerRoomState != ServerRoomState::Game) EndGame();
    }));
    Keep(room->OnChangeBingoCompleted.Subscribe([this](RoomData& data) {
        if (data.BingoesLeft == 0) EndGame();
    }));
    Keep(GetFeature<BingoFeature>()->OnAllCardsAchievedBingo.Subscribe([this](const BingoData&) { EndGame(); }));
}

// All controllers of a round are created before the first one starts, so that they can find each other.
void GameState::AddViewControllers(OperationsQueue& queue) {
    _ballsLineController = CreateInRoom<BallsLineController>();
    _boardController = CreateInRoom<BoardController>();
    // The board gets its data before its step runs, since the queue initializes it later.
    _boardController->InjectData(GetFeature<BoardFeature>()->Data());
    queue.Then(Begin(_boardController)).AndOptional(Begin(_ballsLineController));

    if (GetFeature<RoomFeature>()->Data()->RoomIdConfig->RoomPowerUpType == RoomPowerUpType::NoPowerUp) {
        queue.AndOptional(Begin(CreateInRoom<PowerUpNoController>()));
    } else {
        // In rooms without power-ups this member stays null, which is why ForEachShown checks for
        // null.
        _powerUpStandardController = CreateInRoom<PowerUpStandardController>();
        queue.AndOptional(Begin(_powerUpStandardController));
    }
    queue.AndOptional(Begin(CreateInRoom<CollectiblesAnimationController>()));
    queue.AndOptional(Begin(CreateInRoom<TextAnimationController>()));
    // Kept as a member because EndGame needs it long after the queue has finished.
    _roundAnimController = CreateInRoom<RoundAnimController>();
    queue.AndOptional(Begin(_roundAnimController));
}

void GameState::AddRoundControllers(OperationsQueue& queue) {
    const auto initialAnimation = CreateInRoom<InitialAnimationController>();
    const auto bingo = CreateInRoom<BingoController>();
    const auto autoDaub = CreateInRoom<AutoDaubController>();
    const auto daubClassic = CreateInRoom<DaubClassicController>();
    const auto daubBomb = CreateInRoom<DaubBombController>();
    const auto freeDaub = CreateInRoom<FreeDaubController>();
    const auto triggeringBonuses = CreateInRoom<TriggeringBonusesController>();
    const auto squareAlert = CreateInRoom<SquareAlertController>();
    const auto alertBoost = CreateInRoom<AlertBoostController>();
    // The order of starting differs from the order of creation: classic daubing first, then bingo,
    // then the optional controllers one after another as listed, with automatic daubing last.
    queue.Then(Begin(daubClassic)).Then(Begin(bingo));
    for (const std::shared_ptr<ControllerBase>& controller : std::initializer_list<std::shared_ptr<ControllerBase>>{
             daubBomb, freeDaub, triggeringBonuses, alertBoost, squareAlert, initialAnimation, autoDaub})
        queue.ThenOptional(Begin(controller));
}

// Runs on failure too: the screen is uncovered and the transitions start either way, and only the
// category of the event differs.
void GameState::OnReady(const Result<>& result, const ResultCallback& operationComplete) {
    // Keep the screen covered for a moment: the player may still be tapping on something that was for sale until now.
    GetTimerService()->StartTimer(
        stage::DoubleTap::ReactionTime, WhileAlive([this] { HideLoadingScreen(); }), TimeMode::RealTime);
    operationComplete(result);
    ForEachShown([](ControllerBase& shown) { shown.StartAutoInTransition(); });
    Emit(EventName::game_start, result.Success() ? EventCategory::completed : EventCategory::failed);
}

template <class StartTransition>
void GameState::ForEachShown(StartTransition start) const {
    // The explicit list type converts the different controllers to their common base. Null entries
    // are skipped, and so are controllers that were disposed before this one, which matters when
    // OnDispose calls this.
    for (const std::shared_ptr<ControllerBase>& shown : std::initializer_list<std::shared_ptr<ControllerBase>>{
             _boardController, _ballsLineController, _powerUpStandardController})
        if (shown && !shown->IsDisposed()) start(*shown);
}

void GameState::EndGame() {
    const auto room = GetFeature<RoomFeature>();
    // Several events can end a round. Only the first one counts.
    if (room->CurrentGameSubState() == GameSubState::RoundOver || !IsStillHere()) return;
    Emit(EventName::game_end, EventCategory::completed);
    // The sub-state changes before the animation starts, so that a second event finds RoundOver
    // and returns. For example, if the last bingo also completes all cards, the first handler
    // shows the animation and the second does nothing.
    room->ChangeSubState(GameSubState::RoundOver);
    // WhileAlive covers the case that this object is gone when the animation ends; IsStillHere
    // covers the case that it lives on but the room has changed.
    _roundAnimController->ShowRoundOverAnimation(WhileAlive([this](const Result<>&) {
        // A player who has left the room in the meantime gets the round's summary through the inbox.
        if (IsStillHere()) GetFeature<EndGameSummaryFeature>()->GetGameSummary();
    }));
}

bool GameState::IsStillHere() const {
    const auto room = GetFeature<RoomFeature>();
    // Compares the objects, not their contents: data of another room fails the test even if its
    // values are equal.
    return room->IsActiveRoom() && !room->IsLeavingRoom() && room->Data() == _played;
}

void GameState::Emit(EventName event, EventCategory category) const {
    GetService<BingoAnalyticsService>()->Emit(event, category,
        {{"game_id", std::to_string(GetFeature<RoomFeature>()->Data()->CurrentGameId)},
            {OneRowKey, GetFeature<BoardFeature>()->IsOneRow() ? "True" : "False"}});
}

void GameState::OnDispose() {
    // Undoes the lowering from OnInitialize, with the same fade.
    GetSoundService()->SetLoweredMusicMode(false, MusicFade);
    ForEachShown([](ControllerBase& shown) { shown.StartAutoOutTransition(); });
}

}  // namespace Engine
