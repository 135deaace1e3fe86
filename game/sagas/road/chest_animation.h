// Shows how the player gets the chest of a finished stop: the road goes dark, the chest fills with colour grain by
// grain, and flies to its counter.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"

namespace Engine {

class EpisodeController;

class SagaChestAnimatorView final : public BaseView<> {
public:
    // Darkens the road, and shows the chest in front of it.
    void Show(stage::Vector3 from);
    void Lighten(std::function<void()> onLight);
    // Fills the dark outline of the chest with its colours.
    void Fill(const stage::Sprite& chest, std::function<void()> onFull);
    void Hide();

    PackageView& Package() const { return *_package; }
    // Hides the animated chest and fades out Package(). The chest that the player receives flies from there to its
    // counter.
    void TakeOff();

private:
    void Scatter(const stage::Sprite& chest);
    void FillGrains(float share);

    stage::Ref<stage::Image> _bgImage;
    stage::Ref<stage::RectTransform> _chestContainer;
    stage::Ref<stage::TextureImage> _chestImage;
    stage::Ref<PackageView> _package;
    stage::Ref<stage::CanvasGroup> _packageGroup;
    float _toBlackScreenColorDuration = 0.3f, _animDuration = 0.8f, _fadeBlackScreenColorDuration = 0.3f;
    float _darkness = 0.7f;

    // The texture that is shown, the colours that it will have in the end, and the grains in the order in which they
    // are filled.
    std::shared_ptr<stage::Texture> _transitionTexture;
    std::vector<stage::Pixel> _colors;
    std::vector<int> _grains;
    std::size_t _grainsFilled = 0;

    STAGE_DESCRIBE(SagaChestAnimatorView, (BaseView<>), _bgImage, _chestContainer, _chestImage, _package, _packageGroup,
        _toBlackScreenColorDuration, _animDuration, _fadeBlackScreenColorDuration, _darkness)
};

class SagaChestAnimatorController final : public BaseViewController<SagaChestAnimatorView> {
public:
    // Calls back at the end, unless the screen has been closed. The player gets the chest in any case.
    void AnimateChest(
        const EpisodeController& episode, std::shared_ptr<PendingReward> chests, std::function<void()> onComplete);

private:
    void OnViewLoaded() override { View()->GetObject().Hide(); }
    void OnChildrenDisposed() override;
    void Fly();
    void End();

    std::shared_ptr<PendingReward> _chests;
    std::function<void()> _onComplete;
};

}  // namespace Engine
