// Lets the player choose the stake: a higher one costs more and pays more.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/boosters/booster_countdown.h"

namespace Engine {

class ShadowTierView;
class TimedBoosterUser;

class ShadowTierController final : public BaseViewController<ShadowTierView> {
private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void Refresh();
    // Returns up to two happy hours: the one of the saga, and the first other one that is active in this room.
    std::vector<std::shared_ptr<TimedBoosterUser>> FindHappyHours() const;
    void ShowHappyHours();

    std::vector<BoosterCountdown> _countdowns;
};

}  // namespace Engine
