/*
 * Sends claims to the bingo feature and turns its answers into changes on the card. A claim starts
 * from the bingo button, from CheckAutoBingo or from a square with an instant bingo, and usually
 * covers the screen. The answer arrives as an event: achieved, check failed or request failed,
 * each of which uncovers it. A request that failed is kept in _failedClaims and looked at again
 * when the next ball appears.
 */
#include "game/room/play/bingo_controller.h"

#include <utility>

#include "framework/ui/sound_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/card_guides.h"
#include "game/room/play/show_safely.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"

namespace Engine {

void BingoController::OnInitialize(ResultCallback operationComplete) {
    _board = FindInRoom<BoardController>(*this);
    const auto board = GetFeature<BoardFeature>();
    const auto bingo = GetFeature<BingoFeature>();
    Keep(board->OnCoolDownFinished.Subscribe(
        [this](int card) { ShowOnCard(card, [](ICardController& shown) { shown.SetCoolDown(false); }); }));
    Keep(board->OnCoolDownTick.Subscribe([this](int card, float secondsLeft) {
        ShowOnCard(card, [secondsLeft](ICardController& shown) { shown.SetCoolDownTimer(secondsLeft); });
    }));
    Keep(_board->OnBingo.Subscribe([this](int card, bool cooldown) { OnBingoButton(card, cooldown); }));
    Keep(bingo->OnBingoAchieved.Subscribe([this](int card, int rank) { OnBingoAchieved(card, rank); }));
    Keep(bingo->OnBingoCheckFailed.Subscribe([this](int card) { OnBingoCheckFailed(card); }));
    Keep(bingo->OnBingoRequestFailed.Subscribe([this](int card) { OnBingoRequestFailed(card); }));
    Keep(bingo->OnDisqualified.Subscribe(
        [this](int card) { ShowOnCard(card, [](ICardController& shown) { shown.BlockCard(true); }); }));
    Keep(GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe([this](const BallsLineData&) { ClaimAgain(); }));
    operationComplete({});
}

template <class Show>
void BingoController::ShowOnCard(int cardPosition, Show show) const {
    if (const auto card = _board->GetCard(cardPosition)) ShowSafely([&] { show(*card); });
}

// Tries the patterns first, and a daubed star only if that fails. A claim with a disqualifying
// pattern counts as made, but doesn't cover the screen.
bool BingoController::ClaimAndWait(int cardPosition) {
    const auto claim = GetFeature<BingoFeature>()->TryRequestBingo(cardPosition);
    if (claim.Successful && !claim.HasDisqualifying()) CoverScreen(true);
    return claim.Successful || ClaimStar(cardPosition);
}

bool BingoController::ClaimStar(int cardPosition) {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    if (!card) return false;
    // Returns at the first match, so one call makes at most one request.
    for (const auto& [position, square] : card->ShuffledSquares())
        if (square->IsInstantBingo && square->IsDaubOrFree()) return TryRequestInstantBingo(cardPosition, position);
    return false;
}

void BingoController::CoverScreen(bool covered) {
    // std::exchange yields the old state, so repeated calls with the same value do nothing, and
    // showing and hiding the loading screen always alternate. The flag is shared by all cards.
    if (std::exchange(_isCovered, covered) == covered) return;
    covered ? ShowLoadingScreen(false, false) : HideLoadingScreen();
}

void BingoController::CheckAutoBingo(int cardPosition, bool forcePlayBingoAlert) {
    const auto bingo = GetFeature<BingoFeature>();
    const auto room = GetFeature<RoomFeature>();
    // The round may be over already, because this is also called at the end of a shuffle.
    if (bingo->CheckBingo(cardPosition) || room->CurrentGameSubState() == GameSubState::RoundOver) return;
    // The player has nothing to press in such a room, so the method ends here without alerts,
    // whether or not a claim was made.
    if (room->Data()->RoomIdConfig->AutoBingo) return void(ClaimAndWait(cardPosition));

    const auto card = _board->GetCard(cardPosition);
    if (!card || card->IsShuffling()) return;
    const auto patterns = bingo->AvailablePatterns(cardPosition);
    if (!patterns.Successful) return;
    ShowSafely([&] { card->PlayAlerts(patterns.PatternResults, forcePlayBingoAlert); });
    // The alerts above are played for a disqualifying pattern too, but the player isn't urged to
    // press the button.
    if (patterns.HasDisqualifying()) return;
    ShowSafely([&] {
        GetFeature<TooltipFeature>()->ShowCursorGuide("bingo", card->GetCardBaseView()->BingoButton()->GetRect(),
            GuideOf(cardPosition), !GetFeature<BoardFeature>()->CheckCooldown(cardPosition), true);
        card->AnimateBingoReady();
    });
}

bool BingoController::TryRequestInstantBingo(int cardPosition, int position) {
    const auto square = GetFeature<BoardFeature>()->FindSquare(cardPosition, position);
    if (!square || !square->IsInstantBingo) return false;
    const auto bingo = GetFeature<BingoFeature>();
    // No second request is sent in this case, yet the caller still learns that the square is an
    // instant bingo.
    if (bingo->CheckBingo(cardPosition)) return true;
    bingo->RequestInstantBingo(cardPosition, position);
    // The daub is shown at once, ahead of the answer.
    ShowOnCard(cardPosition, [position](ICardController& shown) { shown.SetFreeDaub(position); });
    CoverScreen(true);
    return true;
}

void BingoController::OnBingoButton(int cardPosition, bool cooldown) {
    const auto board = GetFeature<BoardFeature>();
    // The order of these tests matters: ClaimAndWait sends the claim as a side effect, so it must
    // run only for a card that can still win. The penalty below is reached when there was nothing
    // to claim and the event's cooldown flag is set.
    if (!GetFeature<BingoFeature>()->CanStillWin(cardPosition) || ClaimAndWait(cardPosition) || !cooldown) return;
    // At the limit, the card is locked instead of getting another cooldown.
    if (board->CheckCooldownLimit(cardPosition)) {
        board->LockCard(cardPosition);
        ShowOnCard(cardPosition, [](ICardController& shown) { shown.BlockCard(true); });
    } else {
        CoolDown(cardPosition);
        ShowOnCard(cardPosition, [](ICardController& shown) { shown.FixWrongDaubs(); });
    }
    GetFeature<TooltipFeature>()->StopCursorGuide(GuideOf(cardPosition));
}

void BingoController::CoolDown(int cardPosition) {
    GetFeature<BoardFeature>()->SetCoolDown(cardPosition);
    ShowOnCard(cardPosition, [](ICardController& shown) {
        shown.SetCoolDown(true);
        shown.GetCardBaseView()->AnimateSmallShake();
    });
    const auto sounds = GetSoundService();
    sounds->LoadAndPlaySound("sfx_Game_wrong_bingo");
    sounds->LoadAndPlayVoice("_voice_wrongBingo");
}

void BingoController::OnBingoCheckFailed(int cardPosition) {
    CoverScreen(false);
    // A rejected claim brings the same cooldown, shake and sounds as a wrong press of the button.
    CoolDown(cardPosition);
}

void BingoController::OnBingoRequestFailed(int cardPosition) {
    CoverScreen(false);
    // A failed request brings no penalty: the button works again, and the card is noted for
    // ClaimAgain.
    ShowOnCard(cardPosition, [](ICardController& shown) { shown.EnableBingoButton(); });
    _failedClaims.insert(cardPosition);
}

void BingoController::ClaimAgain() {
    const bool claimsByItself = GetFeature<RoomFeature>()->Data()->RoomIdConfig->AutoBingo;
    // Repeated claims may cover the screen on the way. Restoring this state after the loop
    // uncovers it again, unless it was already covered for an earlier claim.
    const bool wasCovered = _isCovered;
    // The set is emptied before the loop, so a claim that fails again during it lands in the new
    // set, for the next ball, and doesn't disturb the iteration.
    for (const int cardPosition : std::exchange(_failedClaims, {})) {
        if (!GetFeature<BingoFeature>()->CanStillWin(cardPosition)) continue;
        if (claimsByItself) CheckAutoBingo(cardPosition, false);
        else ClaimStar(cardPosition);
    }
    // A claim normally blocks all input until it is answered. Repeated claims must not: the player hasn't pressed
    // anything, and can go on playing.
    CoverScreen(wasCovered);
}

void BingoController::OnBingoAchieved(int cardPosition, int rank) {
    CoverScreen(false);
    ShowOnCard(cardPosition, [rank](ICardController& shown) { shown.SetBingo(rank); });
    ShowSafely([&] { _board->ClearSquareTokens(cardPosition); });
    GetSoundService()->LoadAndPlaySound("sfx_Game_bingo");
    const auto guides = GetFeature<TooltipFeature>();
    guides->MarkGuideCompleted("bingo");
    guides->StopCursorGuide(GuideOf(cardPosition));
}

}  // namespace Engine
