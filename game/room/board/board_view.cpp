#include "game/room/board/board_view.h"

#include <algorithm>
#include <cmath>

#include "framework/core/timer_service.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"

namespace Engine {

STAGE_REGISTER(BoardPanelMobileView);

namespace {

// The size of a card at a scale of 1, with its bingo button below or beside it. A square is 100 units large.
constexpr stage::Vector2 CardWithButtonBelow{540, 758}, CardWithButtonBeside{648, 616};
constexpr float CardGap = 12;
constexpr float LargestCard = 1.6f;
// The smallest scales at which squares are easy to tap, readable on a phone, and readable on a large screen.
constexpr float ComfortableScale = 1.2f, SmallestScale = 0.9f, SmallestOnLargeScreen = 0.6f;
// If squares can't be readable, more rows are shown only if that makes the squares at least this many times larger.
constexpr float ClearlyLarger = 1.15f;
constexpr float SwipeDistance = 60;
// With this many cards in rows of two, the last one is alone.
constexpr std::size_t UnevenCards = 5;

stage::Vector2 SizeOf(bool isButtonBeside) { return isButtonBeside ? CardWithButtonBeside : CardWithButtonBelow; }

int RowsFor(int cards, int cardsInRow) { return (cards + cardsInRow - 1) / std::max(cardsInRow, 1); }

}  // namespace

void BoardBaseView::In(Callback onComplete) {
    BaseView::In([self = stage::Ref<BoardBaseView>(this), onComplete = std::move(onComplete)] {
        if (self) self->OnTransitionInComplete.Raise();
        if (onComplete) onComplete();
    });
}

stage::Vector2 BoardBaseView::SpaceForCards(stage::Vector2 shared) const {
    const stage::Vector2 area = Container->GetObject().Parent()->GetRect()->Size();
    return area - shared - stage::Vector2{2 * CardGap, 2 * CardGap};
}

BoardBaseView::Arrangement BoardBaseView::Fit(stage::Vector2 area, int cardsInRow, int visibleRows) {
    const auto fit = [&](bool isButtonBeside) {
        const stage::Vector2 card = SizeOf(isButtonBeside);
        const auto scaleAlong = [](float available, float size, int count) {
            return available / (size * static_cast<float>(count) + CardGap * static_cast<float>(count - 1));
        };
        const float scale = std::min(scaleAlong(area.x, card.x, cardsInRow), scaleAlong(area.y, card.y, visibleRows));
        return Arrangement{cardsInRow, visibleRows, isButtonBeside, std::min(scale, LargestCard)};
    };
    const Arrangement below = fit(false), beside = fit(true);
    return below.scale > beside.scale ? below : beside;
}

bool BoardBaseView::CanSpare(stage::Vector2 area) const {
    const Arrangement shared = Arrange(SpaceForCards(area)), alone = Arrange(SpaceForCards({}));
    if (CardsInSight(shared) < CardsInSight(alone)) return false;
    return shared.scale >= ComfortableScale || (shared.scale >= SmallestScale && shared.scale > 0.97f * alone.scale);
}

int BoardBaseView::CardsInSight(const Arrangement& cards) const {
    return std::min(cards.cardsInRow * cards.visibleRows, _cardsCount);
}

void BoardBaseView::ShareSpace(stage::Vector2 area) {
    if (_sharedSpace == area) return;
    _sharedSpace = area;
    UpdateLayout(_cardsCount);
}

void BoardBaseView::UpdateLayout(int cardsCount) {
    _cardsCount = cardsCount;
    _spaceForCards = SpaceForCards(_sharedSpace);
    _arrangement = Arrange(_spaceForCards);
    const auto [cardsInRow, visibleRows, isButtonBeside, scale] = _arrangement;
    const stage::Vector2 card = SizeOf(isButtonBeside);
    const auto along = [](float size, int count) { return (size + CardGap) * static_cast<float>(count) - CardGap; };
    Container->SetSize({along(card.x, cardsInRow), along(card.y, visibleRows)});
    Container->SetLocalScale({scale, scale, 1});
    Container->SetAnchoredPosition({-_sharedSpace.x / 2, _sharedSpace.y / 2});
    OnArranged();
}

void BoardBaseView::OnLateUpdate() {
    if (_cardsCount > 0 && _spaceForCards != SpaceForCards(_sharedSpace)) UpdateLayout(_cardsCount);
}

float BoardBaseView::RowHeight() const { return SizeOf(_arrangement.isButtonBeside).y + CardGap; }

void BoardBaseView::PlaceCards(const std::function<int(int row)>& rowPlace) {
    const stage::Vector2 size = SizeOf(_arrangement.isButtonBeside);
    for (std::size_t i = 0; i < Cards.size(); ++i) {
        if (!Cards[i]) continue;
        const int row = static_cast<int>(i) / _arrangement.cardsInRow;
        const int column = static_cast<int>(i) % _arrangement.cardsInRow;
        const int place = rowPlace(row);
        // Centre a last row that isn't full.
        const int lacking = std::max((row + 1) * _arrangement.cardsInRow - _cardsCount, 0);
        const float x = static_cast<float>(column) + static_cast<float>(lacking) / 2;
        Cards[i]->SetButtonBeside(_arrangement.isButtonBeside);
        // Chests are at the outer edges of each pair of cards or, if six cards are in rows of three, of each row. With
        // five cards, all chests are on the left.
        const bool isInThrees = _arrangement.cardsInRow == 3 && Cards.size() == 6;
        const bool isAtRight = isInThrees ? column == 2 : i % 2 == 1;
        Cards[i]->SetChestAtRight(isAtRight && Cards.size() != UnevenCards);
        stage::RectTransform& rect = *Cards[i]->GetRect();
        rect.SetAnchors({0, 1}, {0, 1});
        rect.SetPivot({0.5f, 0.5f});
        rect.SetSizeDelta(size);
        rect.SetAnchoredPosition({(x + 0.5f) * (size.x + CardGap) - CardGap / 2,
            -(static_cast<float>(place) + 0.5f) * (size.y + CardGap) + CardGap / 2});
        Cards[i]->IsVisible = place >= 0 && place < _arrangement.visibleRows;
    }
}

void BoardBaseView::OnArranged() {
    PlaceCards([](int row) { return row; });
}

// Shows as many rows as possible while the squares are still readable. If the squares are too small in every
// arrangement, chooses the one with the largest squares.
BoardBaseView::Arrangement BoardPanelMobileView::Arrange(stage::Vector2 area) const {
    if (IsOnLargeScreen() && CardsCount() > 2)
        if (const Arrangement all = ArrangeAll(area); all.scale >= SmallestOnLargeScreen) return all;
    const int mostInRow = std::clamp(CardsCount(), 1, std::max(_cardsInRow, 1));
    Arrangement best = Fit(area, mostInRow, 1);
    for (int cardsInRow = std::min(mostInRow, 2); cardsInRow <= mostInRow; ++cardsInRow) {
        for (int rows = 2; rows <= RowsFor(CardsCount(), cardsInRow); ++rows) {
            const Arrangement more = Fit(area, cardsInRow, rows);
            const bool isBetter =
                more.scale >= SmallestScale
                    ? more.scale > best.scale || CardsInSight(more) > CardsInSight(best)
                    : more.scale > ClearlyLarger * best.scale && CardsInSight(more) >= CardsInSight(best);
            if (isBetter) best = more;
        }
    }
    return best;
}

// Shows all cards in two columns, in three, or in one row, whichever makes the squares largest.
BoardBaseView::Arrangement BoardPanelMobileView::ArrangeAll(stage::Vector2 area) const {
    Arrangement best;
    for (const int cardsInRow : {2, 3, CardsCount()}) {
        const Arrangement all = Fit(area, cardsInRow, RowsFor(CardsCount(), cardsInRow));
        if (all.scale > best.scale) best = all;
    }
    return best;
}

int BoardPanelMobileView::TotalRows() const { return RowsFor(CardsCount(), Arranged().cardsInRow); }

int BoardPanelMobileView::RowsAfterUpper(int row) const {
    const int total = std::max(TotalRows(), 1);
    return (row - _upperRow + total) % total;
}

void BoardPanelMobileView::OnArranged() {
    const bool hasMoreRows = HasMoreRows();
    if (!hasMoreRows) _upperRow = 0;
    PlaceCards([&](int row) {
        const int place = RowsAfterUpper(row);
        return hasMoreRows && _movedDown && place == TotalRows() - 1 ? -1 : place;
    });
    if (auto* const mask = Container->Find<stage::Mask>()) mask->SetEnabled(hasMoreRows);
    const std::pair inSight{CardsInRow(), VisibleRows()};
    if (std::exchange(_inSight, inSight) != inSight) OnMoved.Raise();
}

// Scrolls the rows in a circle: after the last row, the first one follows. The cards get their new positions
// immediately, and an animation shows them sliding there.
void BoardPanelMobileView::Move(int steps) {
    if (!HasMoreRows()) return;
    const int total = TotalRows();
    _upperRow = ((_upperRow + steps) % total + total) % total;
    _movedDown = steps > 0;
    OnArranged();
    Tweens().KillAllTweens();
    Grid->SetAnchoredPosition({0, -RowHeight() * static_cast<float>(steps)});
    Tweens().Register(stage::Tween::MoveAnchored(Grid, {}, _moveDuration).SetEase(stage::Ease::OutSine));
    _isLocked = true;
    GetTimerService()->StartTimer(_scrollLockTime, WhileAlive([this] { _isLocked = false; }), TimeMode::RealTime);
    OnMoved.Raise();
}

void BoardPanelMobileView::ShowRow(int cardRow) {
    const int total = TotalRows();
    int steps = cardRow - CurrentUpperRow();
    if (std::abs(steps) * 2 > total) steps -= steps > 0 ? total : -total;
    if (!_isLocked && steps != 0) Move(steps);
}

void BoardPanelMobileView::OnDrag(const stage::PointerEvent& event) {
    const float way = event.position.y - event.pressPosition.y;
    const auto* canvas = GetObject().FindInParents<stage::Canvas>();
    if (_hasSwiped || _isLocked || std::abs(way) < SwipeDistance * (canvas ? canvas->ScaleFactor() : 1)) return;
    _hasSwiped = true;
    Move(way > 0 ? 1 : -1);
}

void BoardPanelMobileView::OnWheel(const stage::PointerEvent& event) {
    if (!_isLocked && event.wheel.y != 0) Move(event.wheel.y < 0 ? 1 : -1);
}

}  // namespace Engine
