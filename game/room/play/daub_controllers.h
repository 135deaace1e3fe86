// Handles taps on squares, and shows what a daub changes on the board.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace pellavo {
class SharedBonus;
}

namespace Engine {

class BingoController;
class BoardController;
class BonusDisappearController;
class DaubBonusAppearController;
class SquareController;
class TextAnimationController;

class DaubBaseController : public BaseController<> {
public:
    // Raised for each daub that the board shows.
    stage::Event<int /*card*/, int /*square*/> OnDaubed;

protected:
    void OnInitialize(ResultCallback operationComplete) override;

    // Collects the square's bonus. If it has none, shows the experience that the player earns with the daub.
    void CheckBonus(SquareController& square);
    void RemoveLayer(SquareController& square);

    BoardController& Board() const { return *_board; }
    BingoController& Bingo() const { return *_bingo; }

private:
    std::shared_ptr<BonusDisappearController> CreateTakeAnimation(const std::string& assetName);

    std::shared_ptr<BoardController> _board;
    std::shared_ptr<BingoController> _bingo;
    std::shared_ptr<TextAnimationController> _textAnimation;
    std::shared_ptr<BonusDisappearController> _coinTakeAnim, _creditTakeAnim, _houseTakeAnim;
    // Plays the animation of a bonus that has its own template.
    std::shared_ptr<BonusDisappearController> _bonusTakeAnim;
};

// Handles daubs that the player makes by tapping, and those that auto daub makes.
class DaubClassicController final : public DaubBaseController {
public:
    // Daubs a square whose number was called, or removes its layer. For any other square, returns false and does
    // nothing.
    bool TryDaub(int cardPosition, int position);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void ToggleFakeDaub(int cardPosition, int position);
    void ShowDaub(int cardPosition, int position);
};

// Free daubs from a power-up or a bonus.
class FreeDaubController final : public DaubBaseController {
public:
    // Call SetFreeDaub on the square's data first. `bonus` is the server's message about this daub, or null.
    void Daub(int cardPosition, int squarePosition, const pellavo::SharedBonus* bonus);
};

// Shows the explosion of a daubed bomb: the squares that it hits are daubed one after the other.
class DaubBombController final : public BaseController<> {
private:
    void OnInitialize(ResultCallback operationComplete) override;
    void BombExplosion(int cardPosition, int bombPosition, const std::vector<int>& squares);

    std::shared_ptr<DaubBonusAppearController> _bombExplosion;
};

}  // namespace Engine
