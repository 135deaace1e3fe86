// A popup for a complete set of souvenirs, in a room or at a stop of a saga. Nothing in the game opens it, only a
// showroom.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace stage {
class Sprite;
}

namespace Engine {

class AchievementPopupView;
class PendingReward;

struct CompletedTier {
    std::string Room, Name, Next;
    std::shared_ptr<const stage::Sprite> Icon;
    // If not null, shown instead of the room's name.
    std::shared_ptr<const stage::Sprite> Title;
    std::shared_ptr<PendingReward> Reward;
    // Called with the player's choice: true to share this with friends. Empty if they can't share it.
    std::function<void(bool isShared)> OnShare;
};

class AchievementPopupController final : public BasePopupController<AchievementPopupView, const CompletedTier> {
    void OnViewLoaded() override;
    void Claim();
};

}  // namespace Engine
