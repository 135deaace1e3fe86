/*
 * Builds the player's cards on a board view and passes on what the player does with them as
 * events. OnInitialize loads a one-row view or takes the one that the room screen already holds.
 * OnViewLoaded then adds the cards, and PrepareCards loads what else they need before the board
 * reports that it is ready. The board state, shared by the tap handler and the update of the
 * squares, decides which event a tap raises and which squares can be chosen.
 */
#include "game/room/board/board_controller.h"

#include <cmath>

#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/board/board_view.h"
#include "game/room/board/card_kinds.h"
#include "game/room/board/square_token_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/daub_controllers.h"
#include "game/room/room_screen_feature.h"
#include "game/room/room_states_controller.h"
#include "game/room/views_pooling_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/burst_point_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"

namespace Engine {

REGISTER_SCREEN(BoardBaseView, BoardController);

namespace {

constexpr double LongestPreparation = 2;  // seconds

// Whether the device has a large screen. Above 8 inches, the shape of the screen is ignored, because a wide monitor has
// the same shape as a phone.
bool IsLarge(const DeviceInfo& device) {
    constexpr float LargestPhoneInches = 8;
    const float inches = device.DiagonalSizeInches();
    // A size that is not finite tells nothing, so IsTablet alone decides then. Otherwise 6.5
    // inches is not large unless the device is a tablet, exactly 8 isn't either, and 24 is.
    return device.IsTablet() || (std::isfinite(inches) && inches > LargestPhoneInches);
}

}  // namespace

void BoardController::OnInitialize(ResultCallback operationComplete) {
    const auto room = GetFeature<RoomFeature>();
    if (!room->IsActiveRoom())
        return operationComplete(Result<>::Failure("The board can't open: the player is not in a room"));
    // Shared by both ways of getting a view. If loading failed, or the board was disposed of
    // meanwhile, the result is passed on and the cards are left alone.
    const auto prepare = [this, operationComplete = std::move(operationComplete)](const Result<>& result) {
        result.Success() && !IsDisposed() ? PrepareCards(operationComplete) : operationComplete(result);
    };
    if (GetFeature<BoardFeature>()->IsOneRow()) {
        SetDefaultAssetName(room->Data()->RoomIdConfig->BoardAssetViewOneRowName);
        return BaseViewController::OnInitialize(prepare);
    }
    const auto view = GetFeature<RoomScreenFeature>()->GetBoardBaseView();
    if (!view) return prepare(Result<>::Failure("The view of the board was not loaded"));
    Initialize(*view);
    prepare({});
}

void BoardController::OnViewLoaded() {
    Keep(GetFeature<RoomFeature>()->OnGameSubStateChanged.Subscribe([this](GameSubState state) {
        if (state == GameSubState::RoundOver) OnRoundOver();
    }));
    // The daub controllers are looked up in the room, so this waits until the Game state has been
    // initialized.
    if (const auto states = FindInRoom<RoomStatesController>(*this))
        Keep(states->OnStateInitialized.Subscribe([this](RoomSubState state) {
            if (state == RoomSubState::Game) FollowDaubs();
        }));
    _squareTokens = Create<SquareTokenController>();
    _squareTokens->Initialize();

    View()->SetOnLargeScreen(IsLarge(GetService<DeviceService>()->Info()));
    View()->UpdateLayout(static_cast<int>(Data()->Cards().size()));
    for (const auto& [position, card] : Data()->Cards()) AddCard(card);
    View()->UpdateContent();
    // Has to follow the loop that adds the cards, because it goes through their squares to set the
    // buttons.
    ActivateSelectSquareState(false);
}

void BoardController::AddCard(const std::shared_ptr<CardData>& data) {
    const auto room = GetFeature<RoomFeature>();
    const auto screen = GetFeature<RoomScreenFeature>();
    // Must agree with the choice in MakeCardView. If the room's cards are not standard and their
    // template is missing, the view comes from the pool, so the card gets the Standard controller
    // instead of the configured type.
    const bool hasOwnTemplate = screen->IsCardStandard() || screen->CardBaseView;
    const auto view = MakeCardView();
    if (!view)
        return Debugger::LogError("[Controller][Board] a bingo card is not shown: its view was not loaded",
            "card " + std::to_string(data->CardPosition));
    View()->AddCard(*view);
    const auto card = Create(MakeCard(
        hasOwnTemplate ? room->Data()->RoomIdConfig->CardControllerType : CardControllerType::Standard, *view));
    card->InjectData(data);
    _cards.push_back(card);
    card->Initialize(*view);
    for (const auto& square : card->SquareControllers())
        _playersActions += square->OnSquareDaubed.Subscribe(
            [this](int tapped, int position, int number) { OnSquareTapped(tapped, position, number); });
    _playersActions += card->OnCardSelected.Subscribe([this](int selected) { OnCardSelected.Raise(selected); });
    // Kept apart from _playersActions, which ends with the round, so a bingo reported after that
    // is still passed on.
    Keep(card->OnBingo.Subscribe([this](int claimed, bool cooldown) { OnBingo.Raise(claimed, cooldown); }));
}

stage::Ref<CardBaseView> BoardController::MakeCardView() {
    const auto screen = GetFeature<RoomScreenFeature>();
    // A card that is not standard is cloned from the room's template into the grid. In other cases
    // the pool supplies the view, and the caller has to handle null.
    if (!screen->IsCardStandard() && screen->CardBaseView)
        return screen->CardBaseView->GetObject().Clone(&View()->CardsGrid()).Find<CardBaseView>();
    return GetFeature<ViewsPoolingFeature>()->TryGetView<CardBaseView>(&View()->CardsGrid());
}

void BoardController::PrepareCards(ResultCallback onComplete) {
    OperationsQueue queue = CreateOperationQueue();
    for (const auto& card : _cards)
        queue.AndOptional([card](ResultCallback done) { card->InitializeBurstPoints(std::move(done)); })
            .AndOptional([card](ResultCallback done) { card->InitializeBonusConfigs(std::move(done)); });
    // The queue and the timer both hold this callback. Whichever finishes first empties it before
    // calling, so the board reports completion once, and the later one does nothing.
    const auto awaited = std::make_shared<ResultCallback>(std::move(onComplete));
    const auto complete = [awaited](const Result<>& result) {
        if (const auto onComplete = std::exchange(*awaited, {})) onComplete(result);
    };
    queue.Finally(complete).Run("");
    // Wait no longer than this, because the round has already started. Anything that is still loading appears later.
    GetTimerService()->StartTimer(
        LongestPreparation, stage::InAnyCase([complete] { complete({}); }), TimeMode::RealTime);
    // The cast gives null for other kinds of board view, which then need no subscription.
    if (auto* const rows = dynamic_cast<BoardPanelMobileView*>(View().Get()))
        Keep(rows->OnMoved.Subscribe([this] { GetFeature<TooltipFeature>()->StopCursorGuide(); }));
}

std::shared_ptr<ICardController> BoardController::GetCard(int cardPosition) const {
    // Collected for the error message: with cards at 1 and 3, a search for 2 logs "/1/3".
    std::string positions;
    for (const auto& card : _cards) {
        if (card->Data()->CardPosition == cardPosition) return card;
        positions += "/" + std::to_string(card->Data()->CardPosition);
    }
    Debugger::LogError("[Controller][Board] No controller has cardPosition",
        "Position: " + std::to_string(cardPosition) + ", Count " + std::to_string(_cards.size()) + ", " + positions);
    return nullptr;
}

std::shared_ptr<SquareController> BoardController::GetSquare(int cardPosition, int squarePosition) const {
    for (const auto& card : _cards)
        if (card->Data()->CardPosition == cardPosition) return card->GetSquare(squarePosition);
    return nullptr;
}

void BoardController::ClearSquareTokens(int cardPosition) const { _squareTokens->Clear(cardPosition); }

void BoardController::ActivateSelectSquareState(bool activate) {
    // Set before the loop, because UpdateSelectable reads it for each square.
    _boardState = activate ? BoardState::SelectSquare : BoardState::Daub;
    for (const auto& card : _cards)
        for (const auto& square : card->SquareControllers()) UpdateSelectable(*square);
}

void BoardController::ActivateSelectCardState(ShuffleButtonState state) {
    for (const auto& card : _cards) card->ActivateSelectCardState(state);
}

// The square must belong to a card in Data(), because the card is dereferenced for the burst point
// check. That check comes last, so it is skipped for squares that are already ruled out.
void BoardController::UpdateSelectable(SquareController& square) const {
    const auto& select = square.View()->GetSquareSelectView();
    const auto card = Data()->FindCard(square.CardPosition());
    const bool isSelectable = _boardState == BoardState::SelectSquare && !square.Data()->IsDaubOrFree() &&
                              GetFeature<BingoFeature>()->CanStillWin(square.CardPosition()) &&
                              !GetFeature<BurstPointFeature>()->IsSquareBurstPoint(*card, square.Position());
    // When daubing, the square sets its own button. isSelectable is then false, so the next line
    // can't override that.
    if (_boardState == BoardState::Daub) square.CheckButton();
    if (isSelectable) square.View()->Button()->SetEnabled(true);
    if (select) select->ShowChoice(_boardState == BoardState::SelectSquare, isSelectable);
}

void BoardController::OnSquareTapped(int cardPosition, int position, int number) {
    // Taps on a card that is being shuffled are dropped in both board states. GetCard finds the
    // card, because the taps come from squares of cards in _cards.
    if (GetCard(cardPosition)->IsShuffling()) return;
    (_boardState == BoardState::SelectSquare ? OnSquareSelected : OnSquareClicked)
        .Raise(cardPosition, position, number);
}

void BoardController::FollowDaubs() {
    const auto follow = [this](DaubBaseController& daubs) {
        Keep(daubs.OnDaubed.Subscribe([this](int card, int position) {
            // Looks at the square again after a daub: it now counts as daubed, so it is no longer
            // offered as a choice.
            if (const auto square = GetSquare(card, position)) UpdateSelectable(*square);
        }));
    };
    if (const auto free = FindInRoom<FreeDaubController>(*this)) follow(*free);
    if (const auto classic = FindInRoom<DaubClassicController>(*this)) follow(*classic);
}

void BoardController::OnRoundOver() {
    // Ends taps and card selection for all rooms, before the check below. With AutoBingo the
    // buttons on the cards are left as they are.
    _playersActions.End();
    if (GetFeature<RoomFeature>()->Data()->RoomIdConfig->AutoBingo) return;
    for (const auto& card : _cards) card->GetCardBaseView()->DeactivateButtons();
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::BoardBaseView);

}  // namespace stage
