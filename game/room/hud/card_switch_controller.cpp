#include "game/room/hud/card_switch_controller.h"

#include <algorithm>
#include <utility>

#include "framework/states/fsm_state.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/card_switch_view.h"
#include "game/room/play/daub_controllers.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"

namespace Engine {

STAGE_REGISTER(MiniSquareView);
STAGE_REGISTER(MiniCardView);
REGISTER_SCREEN(CardSwitchView, CardSwitchController);

void CardSwitchController::OnViewLoaded() {
    // Do nothing if a tool shows only this view: there is no board then.
    if (!ParentState()) return;
    _board = dynamic_cast<BoardPanelMobileView*>(FindInRoom<BoardController>(*this)->View().Get());
    if (!_board) return View()->GetObject().Hide();
    Keep(View()->SwitchButton()->OnClick.Subscribe([this] { _board->ShowRow(_currentCardRow); }));
    const auto draw = [this](auto&&...) { Draw(); };
    Keep(_board->OnMoved.Subscribe([this, row = _board->CurrentUpperRow()]() mutable {
        OnBoardMoved();
        // Complete the guide only if there is another row at the top now: OnMoved is also raised when the screen is
        // rotated.
        if (std::exchange(row, _board->CurrentUpperRow()) != row)
            GetFeature<TooltipFeature>()->MarkGuideCompleted("scroll_down");
    }));
    Keep(GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe([this](const BallsLineData&) { OnBallAppeared(); }));
    Keep(GetFeature<BoardFeature>()->OnShuffle.Subscribe(draw));
    Keep(GetFeature<BoardFeature>()->OnLayerRemovedFromSquare.Subscribe(draw));
    Keep(GetFeature<BingoFeature>()->OnBingoAchieved.Subscribe(draw));
    if (const auto daubs = FindInRoom<DaubClassicController>(*this)) Keep(daubs->OnDaubed.Subscribe(draw));
    if (const auto daubs = FindInRoom<FreeDaubController>(*this)) Keep(daubs->OnDaubed.Subscribe(draw));
    OnBoardMoved();
}

bool CardSwitchController::IsInSight(int cardRow) const {
    const int total = _board->TotalRows();
    return (cardRow - _board->CurrentUpperRow() + total) % total < _board->VisibleRows();
}

bool CardSwitchController::CheckRowAlerts(int cardRow) const {
    const auto daubs = GetFeature<DaubFeature>();
    const auto board = GetFeature<BoardFeature>();
    for (int column = 1; column <= _board->CardsInRow(); ++column) {
        const int cardPosition = (cardRow - 1) * _board->CardsInRow() + column;
        const auto card = board->FindCard(cardPosition);
        if (!card) continue;
        for (const auto& [position, square] : card->ShuffledSquares())
            if (daubs->CanDaub(cardPosition, position)) return true;
    }
    return false;
}

// Shows a small version of the row that follows those on the board. After the last row, the first one follows.
void CardSwitchController::OnBoardMoved() {
    // Hide this view if all cards are in view now, for example because the window is larger.
    View()->GetObject().SetActive(_board->HasMoreRows());
    _currentCardRow = (_board->CurrentUpperRow() - 1 + _board->VisibleRows()) % _board->TotalRows() + 1;
    Draw();
}

bool CardSwitchController::IsReady(int cardPosition) const {
    const auto bingo = GetFeature<BingoFeature>();
    return bingo->CanStillWin(cardPosition) && bingo->AvailablePatterns(cardPosition).Successful;
}

bool CardSwitchController::HasReadyCard(int cardRow) const {
    const auto board = GetFeature<BoardFeature>();
    for (int column = 1; column <= _board->CardsInRow(); ++column) {
        const int cardPosition = (cardRow - 1) * _board->CardsInRow() + column;
        if (board->FindCard(cardPosition) && IsReady(cardPosition)) return true;
    }
    return false;
}

// This view shows a small version of one hidden row. Switches to another hidden row if that one needs the player more
// urgently: rows with a bingo to claim come before rows with numbers to daub.
void CardSwitchController::OnBallAppeared() {
    for (const auto hasNews : {&CardSwitchController::HasReadyCard, &CardSwitchController::CheckRowAlerts}) {
        if ((this->*hasNews)(_currentCardRow)) break;
        int row = 1;
        while (row <= _board->TotalRows() && (IsInSight(row) || !(this->*hasNews)(row))) ++row;
        if (row > _board->TotalRows()) continue;
        _currentCardRow = row;
        break;
    }
    Draw();
}

void CardSwitchController::Draw() {
    if (!View() || !_board) return;
    const auto cards = View()->Cards();
    for (std::size_t i = 0; i < cards.size(); ++i)
        Draw(*cards[i], (_currentCardRow - 1) * _board->CardsInRow() + static_cast<int>(i) + 1);
    View()->SetNumber(_currentCardRow);
    bool othersWait = false;
    for (int row = 1; row <= _board->TotalRows(); ++row)
        othersWait = othersWait || (row != _currentCardRow && !IsInSight(row) && CheckRowAlerts(row));
    View()->ShowNotifications(othersWait);
}

void CardSwitchController::Draw(MiniCardView& mini, int cardPosition) const {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    mini.GetObject().SetActive(card != nullptr);
    if (!card) return;
    const auto daubs = GetFeature<DaubFeature>();
    for (const auto& [position, square] : card->ShuffledSquares()) {
        const auto index = static_cast<std::size_t>(position - 1);
        if (index >= mini.MiniSquares().size()) break;
        mini.MiniSquares()[index]->SetDaub(square->IsDaubOrFree());
        mini.MiniSquares()[index]->SetAlert(daubs->CanDaub(cardPosition, position));
    }
    const auto& claims = GetFeature<BingoFeature>()->Data();
    mini.SetBingo(claims && std::ranges::count(claims->BingoCardPositions, cardPosition) > 0);
    mini.SetReady(IsReady(cardPosition));
}

}  // namespace Engine
