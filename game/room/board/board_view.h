// The player's cards, as large as there is space for, and the layers above them for effects.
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
    // The cards, in the order in which they are shown.
    std::vector<stage::Ref<CardBaseView>> Cards;

    void In(Callback onComplete = {}) override;

    // Arranges the board for this many cards.
    virtual void UpdateLayout(int cardsCount);
    void AddCard(CardBaseView& card) { Cards.emplace_back(&card); }
    // Call this after adding the last card.
    void UpdateContent() { OnArranged(); }

    // Sets whether the screen is large. Even small squares are readable there, so that all cards can be in view.
    void SetOnLargeScreen(bool isLarge) { _isOnLargeScreen = isLarge; }
    // Whether some cards are out of view even if the board has all the space for itself.
    bool HidesCards() const { return CardsInSight(Arrange(SpaceForCards({}))) < _cardsCount; }
    // Whether squares stay large enough if something else, such as the ball board, takes this much space on the right
    // and below.
    bool CanSpare(stage::Vector2 area) const;
    void ShareSpace(stage::Vector2 area);

    stage::Object& CardsGrid() const { return Grid->GetObject(); }
    const stage::Ref<stage::RectTransform>& BonusesContainer() const { return _bonusesContainer; }
    const stage::Ref<stage::RectTransform>& BurstPointContainer() const { return _burstPointContainer; }

    // Rearranges the cards after the window has changed.
    void OnLateUpdate() override;

protected:
    struct Arrangement {
        int cardsInRow = 1;
        int visibleRows = 1;
        bool isButtonBeside = false;
        float scale = 0;
    };
    // Returns the best arrangement of the cards in this space.
    virtual Arrangement Arrange(stage::Vector2 area) const = 0;
    // Returns the arrangement with bingo buttons below or beside the cards, whichever makes the cards larger.
    static Arrangement Fit(stage::Vector2 area, int cardsInRow, int visibleRows);

    const Arrangement& Arranged() const { return _arrangement; }
    int CardsCount() const { return _cardsCount; }
    int CardsInSight(const Arrangement& cards) const;
    bool IsOnLargeScreen() const { return _isOnLargeScreen; }
    // The distance from one row to the next.
    float RowHeight() const;
    // Places the cards in rows. `rowPlace` returns where each row is on the board, counted from 0 at the top.
    void PlaceCards(const std::function<int(int row)>& rowPlace);
    virtual void OnArranged();

    stage::Ref<stage::RectTransform> Grid, Container;

private:
    stage::Vector2 SpaceForCards(stage::Vector2 shared) const;

    stage::Ref<stage::RectTransform> _bonusesContainer, _burstPointContainer;
    int _cardsCount = 0;
    bool _isOnLargeScreen = false;
    stage::Vector2 _sharedSpace;
    stage::Vector2 _spaceForCards;
    Arrangement _arrangement;

    STAGE_DESCRIBE(BoardBaseView, (BaseView<BoardData>), Grid, Container, _bonusesContainer, _burstPointContainer)
};

// Shows as many rows of cards as are readable. The player brings the other rows into view by swiping or turning the
// mouse wheel. After the last row, the first one follows.
class BoardPanelMobileView final : public BoardBaseView, public stage::DragHandler, public stage::WheelHandler {
public:
    // Raised when other rows have come into view, and when the cards have a new arrangement.
    stage::Event<> OnMoved;

    int VisibleRows() const { return Arranged().visibleRows; }
    int CardsInRow() const { return Arranged().cardsInRow; }
    // The row at the top, counted from 1.
    int CurrentUpperRow() const { return _upperRow + 1; }

    // Moves down by this many rows, or up if `steps` is negative.
    void Move(int steps);
    // Scrolls to this row, up or down, whichever way is shorter.
    void ShowRow(int cardRow);
    int TotalRows() const;
    bool HasMoreRows() const { return TotalRows() > VisibleRows(); }

    bool WantsDrag(const stage::PointerEvent&) const override { return HasMoreRows(); }
    void OnDragBegin(const stage::PointerEvent&) override { _hasSwiped = false; }
    void OnDrag(const stage::PointerEvent& event) override;
    void OnWheel(const stage::PointerEvent& event) override;

protected:
    Arrangement Arrange(stage::Vector2 area) const override;
    void OnArranged() override;

private:
    Arrangement ArrangeAll(stage::Vector2 area) const;
    // How many rows this row is below the upper one. After the last row, the first one follows.
    int RowsAfterUpper(int row) const;

    int _cardsInRow = 2;
    float _moveDuration = 0.2f;
    // Seconds.
    float _scrollLockTime = 0.2f;

    int _upperRow = 0;
    // How many cards were in a row, and how many rows were visible, when the cards were last arranged.
    std::pair<int, int> _inSight;
    // Whether the last step was down. The row that has left view then slides out at the top.
    bool _movedDown = false;
    bool _isLocked = false;
    bool _hasSwiped = false;

    STAGE_DESCRIBE(BoardPanelMobileView, (BoardBaseView), _cardsInRow, _moveDuration, _scrollLockTime)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::BoardBaseView);

}  // namespace stage
