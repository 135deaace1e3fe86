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
    // Returns up to two active happy hours: the saga's, and one other. Leaves out those without an icon.
    std::vector<std::shared_ptr<TimedBoosterUser>> FindHappyHours() const;
    void ShowHappyHours();

    std::vector<BoosterCountdown> _countdowns;
};

}  // namespace Engine
