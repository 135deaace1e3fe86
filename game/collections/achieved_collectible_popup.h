// The popup for a collectible that is new to the player. It opens at the end of a round.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/catalogue/collection.h"

namespace Engine {

class AchievedCollectiblePopupView;

class AchievedCollectiblePopupController final
    : public BasePopupController<AchievedCollectiblePopupView, const GameContentCollectible> {
    void OnViewLoaded() override;
    std::string WhereItBelongs() const;
    void Claim();
};

}  // namespace Engine
