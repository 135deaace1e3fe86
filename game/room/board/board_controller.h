// The board of a round with the player's cards. Other controllers find cards and squares here, and learn from its
// events what the player does with them.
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
    // A tap on a square raises OnSquareSelected while the player chooses a square for a power-up, otherwise
    // OnSquareClicked.
    stage::Event<int /*card*/, int /*square*/, int /*number*/> OnSquareClicked, OnSquareSelected;
    stage::Event<int /*card*/> OnCardSelected;
    stage::Event<int /*card*/, bool /*cooldown*/> OnBingo;

    const std::vector<std::shared_ptr<ICardController>>& CardControllers() const { return _cards; }
    // Both return null if there is no such card. GetCard also logs an error then.
    std::shared_ptr<ICardController> GetCard(int cardPosition) const;
    std::shared_ptr<SquareController> GetSquare(int cardPosition, int squarePosition) const;

    // Switches between daubing squares and choosing one for a power-up.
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
    // Ensures that the player can't choose a square for a power-up once it is daubed.
    void FollowDaubs();
    void UpdateSelectable(SquareController& square) const;

    std::vector<std::shared_ptr<ICardController>> _cards;
    std::shared_ptr<SquareTokenController> _squareTokens;
    BoardState _boardState = BoardState::Daub;
    // Subscriptions to taps and chosen cards. They end with the round.
    stage::Subscriptions _playersActions;
};

}  // namespace Engine
