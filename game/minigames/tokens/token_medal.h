// The medal of the room's minigame. Tokens fly to it. When it is full, the player can press it to start the game.
#pragma once

#include <initializer_list>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/minigames/base_minigame_controller.h"
#include "stage/assets/template.h"
#include "stage/motion/clip_player.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class MinigameConfig;

// Shows the progress towards a minigame, as a medal or as a bar. A minigame can have its own medal and bar, which may
// show a percentage instead of the number of tokens.
class MinigameTokenProgress final : public BaseEngineBehaviour {
public:
    using Look = std::shared_ptr<const stage::Template>;
    // Shows the first look that isn't null. Returns null if there is none.
    static stage::Ref<MinigameTokenProgress> Show(std::initializer_list<Look> looks, stage::Object& place);

    // The medal is full in both `Ready` and `Play`. The player can start the game in `Play`, between rounds.
    enum class State { Progress, Ready, Play };

    const stage::Ref<stage::Image>& Token() const { return _token; }
    void SetProgress(const MinigameProgress& progress);
    void ChangeState(State state);
    // Makes the medal hop. Call this when a token lands on it.
    void Hop();

private:
    stage::Ref<stage::Image> _token, _ring;
    stage::Ref<stage::Text> _amount;
    bool ShowPercents = false;
    stage::Ref<stage::Object> _progressContainer, _readyContainer, _playContainer;
    stage::Ref<stage::ClipPlayer> _animation;

    STAGE_DESCRIBE(MinigameTokenProgress, (BaseEngineBehaviour), _token, _ring, _amount, ShowPercents,
        _progressContainer, _readyContainer, _playContainer, _animation)
};

class MinigameTokenProgressView final : public SubView<> {
public:
    void SetProgressSkin(const MinigameConfig* game);
    const stage::Ref<MinigameTokenProgress>& Skin() const { return _currentProgress; }
    const stage::Ref<stage::Button>& PlayButton() const { return _playButton; }

private:
    stage::Ref<stage::Object> _progressSkinParent;
    std::shared_ptr<const stage::Template> _defaultProgressSkinPrefab;
    stage::Ref<stage::Button> _playButton;
    stage::Ref<MinigameTokenProgress> _currentProgress;

    STAGE_DESCRIBE(MinigameTokenProgressView, (SubView<>), _progressSkinParent, _defaultProgressSkinPrefab, _playButton)
};

class MinigameTokenProgressController final : public BaseViewController<MinigameTokenProgressView> {
public:
    // The minigame that this medal belongs to. Null if the room has none.
    const std::shared_ptr<BaseMinigameController>& Minigame() const;
    void UpdateProgress();

private:
    void OnViewLoaded() override;
    void OnTokenLanded();
    void OnPlayButtonClick();

    // Whether the sound of a full medal can be played. It is played once each time the medal fills up.
    bool _canPlayProgressFullSound = true;
};

}  // namespace Engine
