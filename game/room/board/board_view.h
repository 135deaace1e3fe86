// The player's cards, as large as there is room for, and the layers on which effects fly above them.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "game/room/board/card_view.h"
#include "game/round/board_feature.h"
#include "stage/widgets/pointer.h"

namespace Engine {

class BoardBaseView : public BaseView<BoardData> {
public:
    stage::Event<> OnTransitionInComplete;
    // In the order in which they are shown.
    std::vector<stage::Ref<CardBaseView>> Cards;

    void In(Callback onComplete = {}) override;

    // Makes room for so many cards.
    virtual void UpdateLayout(int cardsCount);
    void AddCard(CardBaseView& card) { Cards.emplace_back(&card); }
    // All cards are there.
    void UpdateContent() { OnArranged(); }

    // On a large screen small squares can be read, too: no card need be out of sight.
    void SetOnLargeScreen(bool isLarge) { _isOnLargeScreen = isLarge; }
    // Some are out of sight even when nothing shares the room with them.
    bool HidesCards() const { return CardsInSight(Arrange(RoomForCards({}))) < _cardsCount; }
    // Whether squares stay large when something else, such as the ball board, takes so much at the right and below.
    bool CanSpare(stage::Vector2 room) const;
    void ShareRoom(stage::Vector2 room);

    stage::Object& CardsGrid() const { return Grid->GetObject(); }
    const stage::Ref<stage::RectTransform>& BonusesContainer() const { return _bonusesContainer; }
    const stage::Ref<stage::RectTransform>& BurstPointContainer() const { return _burstPointContainer; }

    // Cards follow the window.
    void OnLateUpdate() override;

protected:
    struct Arrangement {
        int cardsInRow = 1;
        int visibleRows = 1;
        bool isButtonBeside = false;
        float scale = 0;
    };
    // How the cards stand best in so much room.
    virtual Arrangement Arrange(stage::Vector2 room) const = 0;
    // The largest scale at which they find room, with their bingo buttons below or beside them.
    static Arrangement Fit(stage::Vector2 room, int cardsInRow, int visibleRows);

    const Arrangement& Arranged() const { return _arrangement; }
    int CardsCount() const { return _cardsCount; }
    int CardsInSight(const Arrangement& cards) const;
    bool IsOnLargeScreen() const { return _isOnLargeScreen; }
    // From one row to the next.
    float RowHeight() const;
    // In rows, of which `rowPlace` says how far below the top each stands.
    void PlaceCards(const std::function<int(int row)>& rowPlace);
    virtual void OnArranged();

    stage::Ref<stage::RectTransform> Grid, Container;

private:
    stage::Vector2 RoomForCards(stage::Vector2 shared) const;

    stage::Ref<stage::RectTransform> _bonusesContainer, _burstPointContainer;
    int _cardsCount = 0;
    bool _isOnLargeScreen = false;
    stage::Vector2 _sharedRoom;
    stage::Vector2 _roomForCards;
    Arrangement _arrangement;

    STAGE_DESCRIBE(BoardBaseView, (BaseView<BoardData>), Grid, Container, _bonusesContainer, _burstPointContainer)
};

// Shows as many rows as stay readable. The others come by swipe or wheel, and after the last one the first again.
class BoardPanelMobileView final : public BoardBaseView, public stage::DragHandler, public stage::WheelHandler {
public:
    // Other rows are in sight.
    stage::Event<> OnMoved;

    int VisibleRows() const { return Arranged().visibleRows; }
    int CardsInRow() const { return Arranged().cardsInRow; }
    // From 1: the card row at the top.
    int CurrentUpperRow() const { return _upperRow + 1; }

    // One row down, or up with -1.
    void Move(int steps);
    // The shorter way.
    void ShowRow(int cardRow);
    int TotalRows() const;
    bool HasMoreRows() const { return TotalRows() > VisibleRows(); }

    bool WantsDrag(const stage::PointerEvent&) const override { return HasMoreRows(); }
    void OnDragBegin(const stage::PointerEvent&) override { _hasSwiped = false; }
    void OnDrag(const stage::PointerEvent& event) override;
    void OnWheel(const stage::PointerEvent& event) override;

protected:
    Arrangement Arrange(stage::Vector2 room) const override;
    void OnArranged() override;

private:
    Arrangement ArrangeAll(stage::Vector2 room) const;
    // How far below the upper row this one follows.
    int RowsAfterUpper(int row) const;

    int _cardsInRow = 2;
    float _moveDuration = 0.2f;
    // Seconds.
    float _scrollLockTime = 0.2f;

    int _upperRow = 0;
    // When OnMoved was raised last: cards in a row, and rows.
    std::pair<int, int> _inSight;
    // The last step was a step down, so that the row that left went upwards.
    bool _movedDown = false;
    bool _isLocked = false;
    bool _hasSwiped = false;

    STAGE_DESCRIBE(BoardPanelMobileView, (BoardBaseView), _cardsInRow, _moveDuration, _scrollLockTime)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::BoardBaseView);

}  // namespace stage
