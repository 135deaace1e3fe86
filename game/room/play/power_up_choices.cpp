/*
 * Lets the player pick the target of a power-up on the board, sends the pick to the server and
 * shows the answer. Start switches the board to selecting and subscribes to taps, which lead to
 * Choose. A target that can't be used is ignored and the choice stays open; a valid one ends the
 * choice through Stop before the request is sent. The joker's answer goes straight to FreeDaub,
 * while the shuffler's passes through Shuffle and, once the columns have stopped, FinishShuffle.
 * The controller is held weakly, so code that needs it locks _use first and gives up if it is
 * gone.
 */
#include "game/room/play/power_up_choices.h"

#include "framework/logs/debugger.h"
#include "framework/ui/sound_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/card_shuffle.h"
#include "game/room/effects/room_game_animation.h"
#include "game/room/find_in_room.h"
#include "game/room/play/bingo_controller.h"
#include "game/room/play/card_guides.h"
#include "game/room/play/show_safely.h"
#include "game/room/play/square_alert_controller.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/patterns/pattern.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataUsePowerupJoker.pb.h"
#include "protocol/cmdDataUsePowerupShuffle.pb.h"
#include "protocol/sharedDaub.pb.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"

namespace Engine {

void JokerChoice::Start() {
    _board = FindInRoom<BoardController>(*this);
    _selections = _board->OnSquareSelected.Subscribe([this](int card, int position, int) { Choose(card, position); });
    _board->ActivateSelectSquareState(true);
    GetSoundService()->LoadAndPlaySound("sfx_Game_PU_jokerGrab");
    const auto guides = GetFeature<TooltipFeature>();
    guides->StopCursorGuide("powerup");
    guides->StopCursorGuide("powerup_joker");
    ShowSafely([this] { ShowHint(); });
    // ShowHint asks for a guide of the same name, so it has to run before this line. The guide is
    // marked even if there was no square to point at or the hint threw.
    guides->MarkGuideCompleted("powerup_joker");
}

// Shows nothing if no daub is suggested or the suggested square isn't on the board; the player can
// still choose freely.
void JokerChoice::ShowHint() const {
    const auto hint = GetFeature<BingoFeature>()->ClosestDaub();
    if (!hint) return;
    const auto square = _board->GetSquare(hint->CardPosition, hint->SquarePosition);
    if (!square) return;
    Debugger::Log("##Guide: Showing guide powerup_joker on view " + square->View()->GetObject().Name());
    GetFeature<TooltipFeature>()->ShowCursorGuide("powerup_joker", square->View()->GetRect(), "joker");
}

void JokerChoice::Stop() {
    _selections.End();
    _board->ActivateSelectSquareState(false);
    // "joker" is the last argument that ShowHint passes. The guides on the button pass "powerup"
    // there, so this call names the hint on the square.
    GetFeature<TooltipFeature>()->StopCursorGuide("joker");
}

void JokerChoice::Choose(int cardPosition, int position) {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    const auto square = card ? card->FindSquare(position) : nullptr;
    const auto use = _use.lock();
    // A tap on a missing, daubed or free square, or on a card that can't win any more, returns
    // before Stop. The choice stays open and the player can tap another square.
    if (!use || !square || square->IsDaubOrFree() || !GetFeature<BingoFeature>()->CanStillWin(cardPosition)) return;
    // Ends the subscription before the request goes out, so a further tap can't send a second one
    // for the same power-up.
    Stop();
    const auto& input = stage::Get<stage::Input>();
    // Read at the tap, because the finger may have moved or lifted by the time the answer arrives.
    // A touch takes precedence over the mouse.
    const stage::Vector2 finger = input.Touches().empty() ? input.MousePosition() : input.Touches().front().position;
    pellavo::UsePowerupJokerRequest request;
    request.set_card(std::to_string(cardPosition));
    request.set_position(card->OriginPosition(position));
    use->Send<pellavo::UsePowerupJokerResponse>(
        request, [this, finger](const pellavo::UsePowerupJokerResponse& answer) {
            const auto user = _use.lock();
            if (!user) return;
            const auto& config = *GetFeature<RoomFeature>()->Data()->RoomIdConfig;
            // Converts the screen point only when called, so the result follows the camera as it
            // is at that moment, not as it was at the tap.
            const auto from = [finger] { return stage::Camera::ScreenToWorld(finger); };
            // Show the daubs on all cards in the answer: the server may also daub cards that the player has not tapped.
            for (const auto& [daubed, daub] : ByCard(answer.card()))
                user->FreeDaub(config.JokerAppearView, daubed, *daub, from, 0, 1);
        });
}

void ShufflerChoice::Start() {
    _board = FindInRoom<BoardController>(*this);
    _selections = _board->OnCardSelected.Subscribe([this](int card) { Choose(card); });
    _board->ActivateSelectCardState(ShuffleButtonState::StartChoosing);
    GetSoundService()->LoadAndPlaySound("sfx_Game_PU_daubclick");
    const auto guides = GetFeature<TooltipFeature>();
    guides->StopCursorGuide("powerup");
    guides->StopCursorGuide("powerup_shuffle");
    // The hint goes to the first card without a bingo, and the return ends the loop there. If all
    // cards have one, no hint is shown.
    for (const auto& card : _board->CardControllers())
        if (!GetFeature<BingoFeature>()->CheckBingo(card->Data()->CardPosition))
            return ShowSafely([&] {
                const auto view = card->GetCardBaseView();
                Debugger::Log("##Guide: Showing guide powerup_shuffle on view " + view->GetObject().Name());
                guides->ShowCursorGuide("powerup_shuffle", view->GetRect(), "shuffle");
            });
}

void ShufflerChoice::Stop() {
    _selections.End();
    _board->ActivateSelectCardState(ShuffleButtonState::StopChoosing);
    GetFeature<TooltipFeature>()->StopCursorGuide("shuffle");
}

void ShufflerChoice::Choose(int cardPosition) {
    const auto use = _use.lock();
    if (!use || !GetFeature<BingoFeature>()->CanStillWin(cardPosition)) return;
    Stop();
    GetFeature<TooltipFeature>()->MarkGuideCompleted("powerup_shuffle");
    // Must follow Stop, which sets the same state to StopChoosing and would otherwise overwrite
    // Use.
    _board->ActivateSelectCardState(ShuffleButtonState::Use);
    pellavo::UsePowerupShuffleRequest request;
    request.set_card(std::to_string(cardPosition));
    use->Send<pellavo::UsePowerupShuffleResponse>(request,
        [this, cardPosition](const pellavo::UsePowerupShuffleResponse& answer) { Shuffle(cardPosition, answer); });
}

// Changes the data first, then starts the animation, then queues the daubs. The alerts are stopped
// before the squares move and come back in FinishShuffle.
void ShufflerChoice::Shuffle(int cardPosition, const pellavo::UsePowerupShuffleResponse& answer) {
    const auto card = _board->GetCard(cardPosition);
    const auto use = _use.lock();
    if (!card || !use) return;
    GetFeature<TooltipFeature>()->StopCursorGuide(GuideOf(cardPosition));
    const auto alerts = FindInRoom<SquareAlertController>(*this);
    if (alerts) alerts->StopAlert(cardPosition);
    ShowSafely([&] { card->StopAlerts(); });
    GetFeature<BoardFeature>()->Shuffle(cardPosition, {answer.shifts().begin(), answer.shifts().end()});
    // If the card can't win any more, or its claim hasn't been answered yet, mark the squares here: FreeDaub does
    // nothing on such a card.
    if (!GetFeature<BingoFeature>()->CanStillWin(cardPosition))
        for (const pellavo::Daub& daub : answer.daubs())
            if (const auto square = card->GetSquareByNumber(daub.number())) square->Data()->SetFreeDaub();
    // Subscribed before the animation starts, so the end can't be missed, however soon it comes.
    _shuffleFinished = card->OnShuffleFinished.Subscribe([this, cardPosition] { FinishShuffle(cardPosition); });
    ShowSafely([&] { card->Shuffle(); });

    // Wait for the columns to stop before a daub lands.
    const auto* const columns = card->GetCardBaseView()->GetObject().Find<CardShuffleAnimView>();
    // Without the animation view there is nothing to wait for, and the daubs get no delay. All
    // daubs of the answer share this one delay, so they aren't staggered.
    const float delay = columns ? columns->Length(card->Data()->Shifts().size()) : 0;
    const auto& config = *GetFeature<RoomFeature>()->Data()->RoomIdConfig;
    for (const pellavo::Daub& daub : answer.daubs())
        use->FreeDaub(config.FreeDaubAssetName, cardPosition, daub, use->CenterOf(cardPosition), delay,
            config.Animations().ShufflePUDurationFactor);
}

// Ends the subscription first, so one shuffle is finished once. The bingo check waits until here
// so that it doesn't run while the columns are still moving.
void ShufflerChoice::FinishShuffle(int cardPosition) {
    _shuffleFinished.End();
    FindInRoom<BingoController>(*this)->CheckAutoBingo(cardPosition, true);
    if (const auto alerts = FindInRoom<SquareAlertController>(*this)) alerts->ResumeAlert(cardPosition);
}

}  // namespace Engine
