// A set of achievements in a room, or in a saga's episode, is complete.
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
    // In place of the room's name.
    std::shared_ptr<const stage::Sprite> Title;
    std::shared_ptr<PendingReward> Reward;
    // With whether his friends shall hear of it. Nothing where he cannot tell them.
    std::function<void(bool isShared)> OnShare;
};

class AchievementPopupController final : public BasePopupController<AchievementPopupView, const CompletedTier> {
    void OnViewLoaded() override;
    void Claim();
};

}  // namespace Engine
