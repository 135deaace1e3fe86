/*
 * Drives one chest on the screen: its images, its small moves while it waits, its scale, and the
 * opening that tells the caller when rewards should come out. Init closes the chest and resets the
 * count of openings, so the next Open plays the big first animation. Open stores the caller's
 * callback, and PopItems hands it back, called either by the animation or when the chest is
 * enabled again.
 */
#include "game/chests/chest_view.h"

#include "framework/core/utilities.h"
#include "framework/ui/shown.h"
#include "game/chests/chest_assets.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"

namespace Engine {

STAGE_REGISTER(ChestView);

namespace {

constexpr stage::AnimatorKey Closed = "Closed", FirstOpening = "Open", FurtherOpening = "OpenMore";

}  // namespace

void ChestView::Init(const ChestAssetData* look) {
    _openCount = 0;
    _onItemsPopped = {};
    if (_animator) _animator->Play(Closed);
    if (!look) return;
    const std::pair<const stage::Ref<stage::Image>&, const std::shared_ptr<const stage::Sprite>&> pictures[] = {
        {_closed, look->Closed}, {_base, look->Base}, {_lid, look->Lid}, {_opened, look->Opened},
        {_closedLight, look->ClosedLight}, {_openedLight, look->OpenedLight}};
    // Where the view has no image or the look has no sprite, the pair is skipped and the previous
    // picture stays.
    for (const auto& [image, sprite] : pictures)
        if (image && sprite) image->SetSprite(sprite);
    const std::shared_ptr<const stage::Sprite> soon[] = {look->Base, look->Lid, look->Opened};
    for (std::size_t i = 0; i < std::min(_preloadedImages.size(), std::size(soon)); ++i)
        _preloadedImages[i]->SetSprite(soon[i]);
}

void ChestView::PreloadHidden(const ChestAssetData* look) {
    // Not 0, because images are only loaded for objects that are visible.
    constexpr float AsGoodAsInvisible = 0.001f;
    GetObject().Show();
    Init(look);
    SetCount(0);
    // A fade that is still running would overwrite the alpha that is set below.
    Tweens().KillAllTweens();
    _canvasGroup->SetAlpha(AsGoodAsInvisible);
}

void ChestView::Appear() {
    Tweens().KillAllTweens();
    GetObject().Show();
    _canvasGroup->SetAlpha(1);
}

void ChestView::Vanish() {
    Tweens().KillAllTweens();
    _canvasGroup->SetAlpha(0);
}

void ChestView::SetCount(std::int64_t count) {
    SetShown(_count, count > 0);
    if (_countText) _countText->SetText("×" + std::to_string(count));
}

void ChestView::Open(std::function<void()> onComplete) {
    const bool isFirst = _openCount++ == 0;
    StopIdleAnimation();
    if (!_animator || !_animator->Controller() || !_animator->Controller()->HasEvent("PopItems")) return onComplete();
    _onItemsPopped = std::move(onComplete);
    _animator->SetTrigger(isFirst ? FirstOpening : FurtherOpening);
}

void ChestView::PopItems() {
    // The callback is taken out before it is called. So it runs once even if both the animation
    // and OnEnable get here, and it may open the chest again without wiping out the new callback.
    if (const auto onItemsPopped = std::exchange(_onItemsPopped, {})) onItemsPopped();
}

void ChestView::SetVisibility(bool isVisible) {
    if (_canvasGroup) Tweens().Register(stage::Tween::Fade(_canvasGroup, isVisible ? 1.f : 0.f, _chestFadeTime));
}

void ChestView::OnUpdate() {
    if (_nextMoveIn <= 0 || _animatorIdleTriggers.empty() || !_animator) return;
    _nextMoveIn -= stage::Get<stage::Clock>().DeltaTime();
    if (_nextMoveIn > 0) return;
    _nextMoveIn = _idleInterval;
    _animator->SetTrigger(GetRandom(_animatorIdleTriggers));
}

void ChestView::OnLateUpdate() {
    if (_distanceForMinScale <= 0) return;
    // With `_distanceForMinScale` at 4 and the chest at x = -2, `distance` is 0.5, and the default
    // limits give a scale of 1 + (0.8 - 1) * 0.5 = 0.9.
    const float distance = std::min(std::abs(GetTransform().Position().x) / _distanceForMinScale, 1.f);
    const float scale = _scaleMinMax.y + (_scaleMinMax.x - _scaleMinMax.y) * distance;
    GetTransform().SetLocalScale({scale, scale, 1});
}

}  // namespace Engine
