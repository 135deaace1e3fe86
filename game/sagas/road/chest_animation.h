// A finished stop gives its chest: the road goes dark, the chest fills with colour, grain by grain, and flies to the
// player's others.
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
    // Above the road, which is dark.
    void Show(stage::Vector3 from);
    void Lighten(std::function<void()> onLight);
    // From a shadow to all of its colours.
    void Fill(const stage::Sprite& chest, std::function<void()> onFull);
    void Hide();

    PackageView& Package() const { return *_package; }
    // It flies off from the package, and leaves nothing behind.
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

    // What is shown, and what it will be. Grains come in an order of their own.
    std::shared_ptr<stage::Texture> _transitionTexture;
    std::vector<stage::Pixel> _colors;
    std::vector<int> _grains;
    std::size_t _grainsFilled = 0;

    STAGE_DESCRIBE(SagaChestAnimatorView, (BaseView<>), _bgImage, _chestContainer, _chestImage, _package, _packageGroup,
        _toBlackScreenColorDuration, _animDuration, _fadeBlackScreenColorDuration, _darkness)
};

class SagaChestAnimatorController final : public BaseViewController<SagaChestAnimatorView> {
public:
    // The chest is the player's whatever becomes of the screen. Calls back unless that has gone.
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
