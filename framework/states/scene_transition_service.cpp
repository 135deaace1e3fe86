/*
 * Fades a canvas group for the transition views, and passes the scene's loading events on to the
 * subscribers of the service, which therefore don't need to know the scene itself.
 */
#include "framework/states/scene_transition_service.h"

#include "framework/logs/debugger.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"

namespace Foundation {

STAGE_REGISTER(SceneServiceConfig);
STAGE_REGISTER(SceneTransitionFade);

void SceneTransitionFade::Fade(float alpha, ResultCallback onComplete) {
    // Stop an earlier fade of this group first. Otherwise, an enter and an exit transition that
    // overlap would both change its alpha.
    Tweens().KillTweensForTarget(_canvasGroup);
    Tweens()
        .Register(stage::Tween::Fade(_canvasGroup, alpha, _animationTime))
        .OnComplete([onComplete = std::move(onComplete)] {
            if (onComplete) onComplete({});
        });
}

void SceneTransitionService::Initialize() {
    if (!GetConfig().DefaultTransition)
        Debugger::LogError("Default transition is not defined - using foundation default loading screen!");
    auto& scene = stage::Get<stage::Scene>();
    Keep(scene.OnLoadingStarted.Subscribe([this] { OnSceneLoadingStarted.Raise(); }));
    Keep(scene.OnLoadingCompleted.Subscribe([this] { OnSceneLoadingCompleted.Raise(); }));
}

}  // namespace Foundation
