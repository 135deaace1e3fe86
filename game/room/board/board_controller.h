// The board of a round: where everybody else finds the player's cards and squares, and hears what he does with them.
#pragma once

#include <memory>
#include <vector>

#include "framework/ui/view_controller.h"
#include "game/room/board/card_controller.h"
#include "game/round/board_feature.h"

namespace Engine {

class BoardBaseView;
class SquareTokenController;

class BoardController final : public BaseViewController<BoardBaseView, BoardData> {
public:
    // A tapped square; in the select-square state, a chosen one.
    stage::Event<int /*card*/, int /*square*/, int /*number*/> OnSquareClicked, OnSquareSelected;
    stage::Event<int /*card*/> OnCardSelected;
    stage::Event<int /*card*/, bool /*cooldown*/> OnBingo;

    const std::vector<std::shared_ptr<ICardController>>& CardControllers() const { return _cards; }
    // Logs an error when there is none.
    std::shared_ptr<ICardController> GetCard(int cardPosition) const;
    std::shared_ptr<SquareController> GetSquare(int cardPosition, int squarePosition) const;

    // Whether the player daubs squares, or chooses one for a power-up.
    void ActivateSelectSquareState(bool activate);
    void ActivateSelectCardState(ShuffleButtonState state);

    SquareTokenController& SquareTokens() const { return *_squareTokens; }
    void ClearSquareTokens(int cardPosition) const;

private:
    enum class BoardState { Daub, SelectSquare };

    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void PrepareCards(ResultCallback onComplete);
    void AddCard(const std::shared_ptr<CardData>& data);
    stage::Ref<CardBaseView> MakeCardView();

    void OnSquareTapped(int cardPosition, int position, int number);
    void OnRoundOver();
    // A daubed square can't be chosen any more.
    void FollowDaubs();
    void ShowWhetherSelectable(SquareController& square) const;

    std::vector<std::shared_ptr<ICardController>> _cards;
    std::shared_ptr<SquareTokenController> _squareTokens;
    BoardState _boardState = BoardState::Daub;
    // To taps and chosen cards, until the round is over.
    stage::Subscriptions _playersActions;
};

}  // namespace Engine
