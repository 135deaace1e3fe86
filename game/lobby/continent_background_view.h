#pragma once

#include "framework/ui/canvas_settings.h"
#include "framework/ui/layout/painted_scenery.h"
#include "framework/ui/transition.h"
#include "framework/ui/view.h"
#include "game/lobby/continent_background.h"
#include "stage/motion/ease.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"

namespace Engine {

class ContinentBackgroundView final : public BaseView<ContinentBgData> {
public:
    // Once its picture can be seen: its own, or that of a room.
    void WhenPainted(const std::string& roomScenery, Callback onPainted) {
        _scenery ? _scenery->Show(roomScenery.empty() ? _picture : roomScenery, std::move(onPainted)) : onPainted();
    }
    // Below the one that comes.
    void StepBack();

private:
    stage::Ref<PaintedScenery> _scenery;
    std::string _picture;

    STAGE_DESCRIBE(ContinentBackgroundView, (BaseView<ContinentBgData>), _scenery, _picture)
};

// Appears over the one before, and comes to rest from a little nearer.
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
