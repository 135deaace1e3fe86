// What a tap on a square does, and what a daub changes on the board.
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
    // The board shows it from now on.
    stage::Event<int /*card*/, int /*square*/> OnDaubed;

protected:
    void OnInitialize(ResultCallback operationComplete) override;

    // Collects what lay on the square, or shows what the daub itself is worth.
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
    // For bonuses that bring a look of their own.
    std::shared_ptr<BonusDisappearController> _bonusTakeAnim;
};

// The player's own daubs.
class DaubClassicController final : public DaubBaseController {
public:
    // What a tap does on a square whose number was called. False, and nothing happens, for any other.
    bool TryDaub(int cardPosition, int position);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void ToggleFakeDaub(int cardPosition, int position);
    void ShowDaub(int cardPosition, int position);
};

// Daubs that nobody tapped for.
class FreeDaubController final : public DaubBaseController {
public:
    // `bonus`: what brought it, if anything. The square's data are marked already.
    void Daub(int cardPosition, int squarePosition, const pellavo::SharedBonus* bonus);
};

// A daubed bomb clears the squares around it, one after the other.
class DaubBombController final : public BaseController<> {
private:
    void OnInitialize(ResultCallback operationComplete) override;
    void BombExplosion(int cardPosition, int bombPosition, const std::vector<int>& squares);

    std::shared_ptr<DaubBonusAppearController> _bombExplosion;
};

}  // namespace Engine
