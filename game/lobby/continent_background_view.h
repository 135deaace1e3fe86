#pragma once

#include "framework/ui/canvas_settings.h"
#include "framework/ui/layout/background_image.h"
#include "framework/ui/transition.h"
#include "framework/ui/view.h"
#include "game/lobby/continent_background.h"
#include "stage/motion/ease.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"

namespace Engine {

class ContinentBackgroundView final : public BaseView<ContinentBgData> {
public:
    // Calls back once the image is visible: the room's scenery, or the continent's own if `roomScenery` is empty.
    void WhenPainted(const std::string& roomScenery, Callback onPainted) {
        _scenery ? _scenery->Show(roomScenery.empty() ? _picture : roomScenery, std::move(onPainted)) : onPainted();
    }
    // Moves this background behind the one that replaces it.
    void StepBack();

private:
    stage::Ref<BackgroundImage> _scenery;
    std::string _picture;

    STAGE_DESCRIBE(ContinentBackgroundView, (BaseView<ContinentBgData>), _scenery, _picture)
};

// Fades in over the previous background while shrinking to its final size.
class ContinentBackgroundTransition final : public Transition {
    void In() override;

    stage::Ref<stage::RectTransform> _rectTransform;
    stage::Ref<stage::CanvasGroup> _bgCanvasGroup;
    float _initialScaleFactor = 1.2f;
    float _animTime = 0.5f;
    stage::Ease _animEase = stage::Ease::OutCubic;

    STAGE_DESCRIBE(ContinentBackgroundTransition, (Transition), _rectTransform, _bgCanvasGroup, _initialScaleFactor,
        _animTime, _animEase)
};

}  // namespace Engine
