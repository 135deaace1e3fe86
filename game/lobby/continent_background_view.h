#pragma once

#include "framework/ui/canvas_settings.h"
#include "framework/ui/transition.h"
#include "framework/ui/view.h"
#include "game/lobby/continent_background.h"
#include "stage/motion/ease.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"

namespace Engine {

class ContinentBackgroundView final : public BaseView<ContinentBgData> {
public:
    // The callback runs once the background is all there.
    void Init(const Callback& onComplete);
    // Below the one that comes.
    void Lower();

    void OnEnable() override { Cover(); }
    void OnRectResized() override { Cover(); }

private:
    // The whole screen, whatever its shape.
    void Cover();

    stage::Ref<CanvasExtension> _canvasExtension;
    stage::Ref<stage::Image> _bgImage;

    STAGE_DESCRIBE(ContinentBackgroundView, (BaseView<ContinentBgData>), _canvasExtension, _bgImage)
};

// Comes nearer while it appears.
class ContinentBackgroundTransition final : public Transition {
public:
    void OnWake() override;

private:
    void In() override;

    stage::Ref<stage::RectTransform> _rectTransform;
    stage::Ref<stage::CanvasGroup> _bgCanvasGroup;
    float _initialScaleFactor = 1.2f;
    float _animTime = 0.5f;
    stage::Ease _animEase = stage::Ease::OutCubic;
    float _initialAlpha = 0;
    float _finalAlpha = 1;
    stage::Vector3 _originalScale{1, 1, 1};

    STAGE_DESCRIBE(ContinentBackgroundTransition, (Transition), _rectTransform, _bgCanvasGroup, _initialScaleFactor,
                   _animTime, _animEase, _initialAlpha, _finalAlpha)
};

}  // namespace Engine
