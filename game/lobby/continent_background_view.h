#pragma once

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
    // Comes from one side, while the one before leaves to the other. 1 is the right one.
    void Come(int side, const Callback& onComplete);
    void Leave(int side, const Callback& onComplete);
    // Over the one before, which is still there.
    void Appear(const Callback& onComplete);

private:
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    float _fadeTime = 0.25f;
    stage::Ref<PaintedScenery> _scenery;
    std::string _picture;

    STAGE_DESCRIBE(ContinentBackgroundView, (BaseView<ContinentBgData>), _canvasGroup, _fadeTime, _scenery, _picture)
};

// Continents lie side by side.
class ContinentBackgroundTransition final : public Transition {
public:
    void SetSide(int side) { _side = static_cast<float>(side); }

private:
    void In() override { Slide(_side, 0); }
    void Out() override { Slide(0, _side); }
    void Slide(float from, float to);

    stage::Ref<stage::RectTransform> _rectTransform;
    float _animTime = 0.5f;
    stage::Ease _animEase = stage::Ease::OutCubic;
    float _side = 1;

    STAGE_DESCRIBE(ContinentBackgroundTransition, (Transition), _rectTransform, _animTime, _animEase)
};

}  // namespace Engine
