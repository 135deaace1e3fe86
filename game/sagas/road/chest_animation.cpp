#include "game/sagas/road/chest_animation.h"

#include <algorithm>
#include <numeric>
#include <random>

#include "game/sagas/road/episode_station.h"

namespace Engine {

REGISTER_SCREEN(SagaChestAnimatorView, SagaChestAnimatorController);

namespace {

// The width and height of a grain in pixels.
constexpr int GrainSize = 4;
constexpr stage::Pixel Shadow{26, 6, 56, 0};

}  // namespace

void SagaChestAnimatorView::Show(stage::Vector3 from) {
    GetObject().Show();
    _chestContainer->SetPosition(from);
    _chestContainer->SetLocalScale({1, 1, 1});
    _chestImage->GetObject().Show();
    _bgImage->SetAlpha(0);
    Tweens().Register(stage::Tween::Fade(_bgImage, _darkness, _toBlackScreenColorDuration));
    Tweens().Register(stage::Tween::Scale(_chestContainer, 1.6f, _toBlackScreenColorDuration + _animDuration)
                          .SetEase(stage::Ease::OutSine));
}

void SagaChestAnimatorView::Scatter(const stage::Sprite& chest) {
    const auto picture = chest.Texture()->Content();
    const stage::Rect part = chest.Rect();
    const int width = static_cast<int>(part.width), height = static_cast<int>(part.height);
    // The sprite's rectangle is measured from the lower left corner, but the texture's rows are counted from the top.
    // Convert the rectangle.
    const int left = static_cast<int>(part.x), top = picture->Height() - static_cast<int>(part.y) - height;
    _colors.assign(static_cast<std::size_t>(width * height), {});
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            _colors[static_cast<std::size_t>(y * width + x)] =
                picture->Pixels()[static_cast<std::size_t>((top + y) * picture->Width() + left + x)];
    _transitionTexture = std::make_shared<stage::Texture>(width, height);
    const auto pixels = _transitionTexture->Write();
    for (std::size_t i = 0; i < _colors.size(); ++i) {
        pixels[i] = Shadow;
        pixels[i].a = _colors[i].a;
    }
    _grains.resize(
        static_cast<std::size_t>((width + GrainSize - 1) / GrainSize * ((height + GrainSize - 1) / GrainSize)));
    std::iota(_grains.begin(), _grains.end(), 0);
    std::ranges::shuffle(_grains, std::minstd_rand());
    _grainsFilled = 0;
    _chestImage->SetTexture(_transitionTexture);
    // Give the image the proportions of the chest, so that it looks like the chest that flies off from here later.
    _chestImage->GetRect()->SetWidth(_chestImage->GetRect()->Height() * part.width / part.height);
}

void SagaChestAnimatorView::FillGrains(float share) {
    const int width = _transitionTexture->Width(), height = _transitionTexture->Height();
    const int inARow = (width + GrainSize - 1) / GrainSize;
    const auto pixels = _transitionTexture->Write();
    for (const auto wanted = static_cast<std::size_t>(share * static_cast<float>(_grains.size()));
         _grainsFilled < wanted; ++_grainsFilled) {
        const int grain = _grains[_grainsFilled];
        const int left = grain % inARow * GrainSize, top = grain / inARow * GrainSize;
        for (int y = top; y < std::min(top + GrainSize, height); ++y)
            for (int x = left; x < std::min(left + GrainSize, width); ++x) {
                const auto i = static_cast<std::size_t>(y * width + x);
                pixels[i] = _colors[i];
            }
    }
}

void SagaChestAnimatorView::Fill(const stage::Sprite& chest, std::function<void()> onFull) {
    Scatter(chest);
    Tweens().Register(stage::Tween::Value(0, 1, _animDuration, [this](float share) { FillGrains(share); })
                          .SetDelay(_toBlackScreenColorDuration)
                          .SetTarget(this)
                          .OnComplete(std::move(onFull)));
}

void SagaChestAnimatorView::TakeOff() {
    constexpr float Seconds = 0.15f;
    _chestImage->GetObject().Hide();
    _packageGroup->SetAlpha(1);
    Tweens().Register(stage::Tween::Fade(_packageGroup, 0, Seconds));
}

void SagaChestAnimatorView::Lighten(std::function<void()> onLight) {
    Tweens().Register(stage::Tween::Fade(_bgImage, 0, _fadeBlackScreenColorDuration).OnComplete(std::move(onLight)));
}

void SagaChestAnimatorView::Hide() {
    Tweens().KillAllTweens();
    GetObject().Hide();
    _package->Clear();
    _transitionTexture.reset();
}

// The controller

// Drop the callback, which keeps the road and its celebration in memory. During a celebration, popups with the option
// WaitsWhileBusy can't open.
void SagaChestAnimatorController::OnChildrenDisposed() {
    _onComplete = nullptr;
    _chests.reset();
}

void SagaChestAnimatorController::AnimateChest(
    const EpisodeController& episode, std::shared_ptr<PendingReward> chests, std::function<void()> onComplete) {
    _chests = std::move(chests);
    _onComplete = std::move(onComplete);
    const stage::Ref<stage::Image>& place = episode.View()->ChestIcon();
    episode.LoadChestIcon(WhileAlive([this, place](const Result<stage::Sprite>& chest) {
        // If the image can't be loaded, skip the animation. The player gets the chest anyway.
        if (!chest.HasData() || !place) return End();
        View()->Show(place->GetRect()->Position());
        // Hide the chest at the stop: it flies away from there now, and a finished stop shows no chest.
        place->GetObject().Hide();
        View()->Fill(*chest.SharedData(), [this] { Fly(); });
    }));
}

void SagaChestAnimatorController::Fly() {
    _chests->ShowIn(View()->Package());
    _chests->Collect(*this, [this] { View()->Lighten([this] { End(); }); });
    View()->TakeOff();
}

void SagaChestAnimatorController::End() {
    if (!_onComplete) return;
    View()->Hide();
    _chests.reset();
    std::exchange(_onComplete, nullptr)();
}

}  // namespace Engine
