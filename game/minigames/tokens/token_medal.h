// The medal of the room's minigame: tokens fly to it, a full one starts the game.
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/minigames/base_minigame_controller.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/clip_player.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class MinigameTokenProgressView final : public SubView<> {
public:
    // Full while cards are in play, and full between rounds.
    enum class ProgressState { Progress, Ready, Play };

    stage::Ref<stage::RectTransform> FlyTarget() const { return _token->GetRect(); }
    const stage::Ref<stage::Button>& PlayButton() const { return _playButton; }
    const stage::Ref<stage::Image>& Token() const { return _token; }

    void SetProgress(const MinigameProgress& progress);
    void ChangeProgressState(ProgressState state);
    // Something has landed.
    void Hop();

private:
    stage::Ref<stage::Image> _token, _ring;
    stage::Ref<stage::Text> _amount;
    stage::Ref<stage::Object> _progressContainer, _readyContainer, _playContainer;
    stage::Ref<stage::Button> _playButton;
    stage::Ref<stage::ClipPlayer> _animation;

    STAGE_DESCRIBE(MinigameTokenProgressView, (SubView<>), _token, _ring, _amount, _progressContainer, _readyContainer,
        _playContainer, _playButton, _animation)
};

class MinigameTokenProgressController final : public BaseViewController<MinigameTokenProgressView> {
public:
    // Of the game whose medal this is. Nothing where the room has none.
    const std::shared_ptr<BaseMinigameController>& Minigame() const;
    void UpdateProgress();

private:
    void OnViewLoaded() override;
    // To a newcomer, after the first round that has brought something.
    void Explain();
    void OnTokenLanded();
    void OnPlayButtonClick();

    // Once for each time that it fills.
    bool _canPlayProgressFullSound = true;
};

}  // namespace Engine
