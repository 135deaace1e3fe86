// The bar that shows how close the tokens of this round bring the player to the room's minigame.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/minigames/tokens/token_medal.h"

namespace Engine {

class EndGameMinigameTokenProgressView final : public SubView<> {
public:
    stage::Ref<stage::Object> _progressSkinParent;
    std::shared_ptr<const stage::Template> _defaultProgressSkinPrefab;
    // Seconds.
    float animationTime = 0.7f;

    STAGE_DESCRIBE(
        EndGameMinigameTokenProgressView, (SubView<>), _progressSkinParent, _defaultProgressSkinPrefab, animationTime)
};

// Fills the bar when the tokens land, then hides it.
class EndGameMinigameTokenProgressController final : public BaseViewController<EndGameMinigameTokenProgressView> {
public:
    EndGameMinigameTokenProgressController() { AutoViewTransition = false; }
    // Shows the bar if the player has won tokens in the round.
    void ShowIntroAnimation();

private:
    void OnViewLoaded() override;
    void RunProgressAnimation(std::int64_t tokens, std::function<void()> onComplete);
    void SetProgress(std::int64_t amount);

    stage::Ref<MinigameTokenProgress> _progress;
    // Tokens that the player had before this round.
    std::int64_t _before = 0;
    std::int64_t _total = 0;
};

}  // namespace Engine
