// The two power-ups for which the player chooses a target: the joker daubs a square, and the shuffler shifts the
// columns of a card.
#pragma once

#include <memory>

#include "game/room/play/use_power_up_controller.h"

namespace pellavo {
class UsePowerupShuffleResponse;
}

namespace Engine {

class BoardController;

class JokerChoice final : public PowerUpChoice {
public:
    explicit JokerChoice(std::weak_ptr<UsePowerUpController> use) : _use(std::move(use)) {}
    void Start() override;
    void Stop() override;

private:
    void Choose(int cardPosition, int position);
    // Points at the square that brings a card closest to a bingo.
    void ShowHint() const;

    const std::weak_ptr<UsePowerUpController> _use;
    std::shared_ptr<BoardController> _board;
    stage::Subscription _selections;
};

class ShufflerChoice final : public PowerUpChoice {
public:
    explicit ShufflerChoice(std::weak_ptr<UsePowerUpController> use) : _use(std::move(use)) {}
    void Start() override;
    void Stop() override;

private:
    void Choose(int cardPosition);
    void Shuffle(int cardPosition, const pellavo::UsePowerupShuffleResponse& answer);
    void FinishShuffle(int cardPosition);

    const std::weak_ptr<UsePowerUpController> _use;
    std::shared_ptr<BoardController> _board;
    stage::Subscription _selections, _shuffleFinished;
};

}  // namespace Engine
