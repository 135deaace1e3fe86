// Reports when another scene is being loaded. The views in this file can hide the change, but the game shows its reload
// screen instead (reload_screen.h).
#pragma once

#include "framework/core/base_service.h"
#include "framework/ui/view.h"
#include "stage/assets/template.h"
#include "stage/screen/canvas.h"

namespace Foundation {

// A view that hides the change from one scene to another.
class SceneTransition : public BaseView<> {
public:
    virtual void StartEnterTransition(ResultCallback onComplete) = 0;
    virtual void StartExitTransition(ResultCallback onComplete) = 0;
    // Keeps the view when another scene is loaded.
    void Init() { GetObject().SetPersistent(true); }

    STAGE_DESCRIBE(SceneTransition, (BaseView<>))
};

class SceneTransitionFade final : public SceneTransition {
public:
    void StartEnterTransition(ResultCallback onComplete) override { Fade(1, std::move(onComplete)); }
    void StartExitTransition(ResultCallback onComplete) override { Fade(0, std::move(onComplete)); }

private:
    void Fade(float alpha, ResultCallback onComplete);

    float _animationTime = 0.3f;
    stage::Ref<stage::CanvasGroup> _canvasGroup;

    STAGE_DESCRIBE(SceneTransitionFade, (SceneTransition), _animationTime, _canvasGroup)
};

class SceneServiceConfig final : public BaseCommonServiceConfig {
public:
    std::shared_ptr<const stage::Template> DefaultTransition;
    int TransitionTimeoutMS = 5000;
    STAGE_DESCRIBE(SceneServiceConfig, (BaseCommonServiceConfig), DefaultTransition, TransitionTimeoutMS)
};

class ISceneTransitionService {
public:
    virtual ~ISceneTransitionService() = default;

    stage::Event<> OnSceneLoadingStarted;
    stage::Event<> OnSceneLoadingCompleted;
};

class SceneTransitionService final : public BaseService<SceneServiceConfig>, public ISceneTransitionService {
    void Initialize() override;
};

}  // namespace Foundation
