/*
 * Draws a quest's card and animates it. ShowQuest sets the texts, buttons and reward from the
 * quest and the given time, and starts the cooldown's display if there is one. The room that the
 * card takes in the layout is set in TakeSpace, as a part from 0 to 1 of its full size. Grow
 * animates that part, and a resized screen applies the latest one again. The animations are
 * registered with Tweens(), so that Hide can stop them before it starts its own.
 */
#include "game/quests/quest_card_view.h"

#include "framework/ui/sound_service.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/surface.h"
#include "stage/system/format.h"

namespace Engine {

using stage::Tween;

void QuestCardView::ShowQuest(std::int64_t now, int userRank) {
    const QuestModel& quest = *Data();
    const pellavo::Quest& told = quest.Message;
    const bool isDone = quest.IsComplete(), isOnCooldown = quest.IsOnCooldown(now);
    _title->SetText(told.title());
    _description->SetText(told.description());
    _requirementInfo->SetText(told.requirementinfo());
    _requirementPlate->SetActive(!told.requirementinfo().empty());
    _progressText->SetText(stage::Format("{0}/{1}", quest.CurrentProgress(), quest.MaxProgress()));
    // The casts keep the fraction: 3 of 12 fills 0.25 of the bar.
    _progress->SetFillAmount(static_cast<float>(quest.CurrentProgress()) / static_cast<float>(quest.MaxProgress()));
    _completedBar->SetActive(isDone);
    _completedIcon->SetActive(isDone && !isOnCooldown);
    _play->GetObject().SetActive(!isDone && !isOnCooldown && !told.location().destination().empty());
    _claim->GetObject().SetActive(isDone && !isOnCooldown);
    // Undoes DisableClaim, because the same card can be drawn again for another claim.
    _claim->SetInteractable(true);

    const auto& credits = told.rewarditems().container().currencies().bingocredits().data();
    // If `_rewardRevilAmmount` is 50, a player of tier 3 has a limit of 150: 149 credits are
    // hidden, 150 are shown. The cast drops decimals before the multiplication, so 12.5 counts as
    // 12. Only the first credits entry is compared, and a reward without credits is not hidden.
    const bool isHidden = !credits.empty() && credits[0].amount() < static_cast<int>(_rewardRevilAmmount) * userRank;
    _giftReward->SetActive(isHidden);
    _packageView->GetObject().SetActive(!isHidden);

    _rewardNprogress->SetActive(!isOnCooldown);
    _coolDown->SetActive(isOnCooldown);
    // Ends the updates of an earlier cooldown. Otherwise they would go on after the card has
    // returned to showing its progress.
    _seconds.End();
    if (isOnCooldown) ShowCoolDown();
}

void QuestCardView::DisableClaim() { _claim->SetInteractable(false); }

bool QuestCardView::OpenGift() {
    // Read before the gift is hidden, since the answer would be lost afterwards.
    const bool isGift = _giftReward->IsActive();
    _giftReward->Hide();
    _packageView->GetObject().Show();
    return isGift;
}

void QuestCardView::ShowTimeLeft(std::int64_t endsAt, std::function<void()> onTimeEnd) {
    CountDownTo(_timerText, endsAt, std::move(onTimeEnd));
    // Some quests hide their countdown, but still run out at the end of it.
    if (!Data()->Message.showexpirationtimer()) _timerText->GetObject().Hide();
}

void QuestCardView::ShowCoolDown() {
    CountDownTo(_coolDownTimer, Data()->Message.cooldownexpiresat());
    _seconds = GetTimerService()->OnPerSecondUpdateRealtime.Subscribe([this](double) { UpdateCoolDown(); });
    // Sets the bar now, so that it doesn't show an old value until the first tick.
    UpdateCoolDown();
}

void QuestCardView::UpdateCoolDown() {
    const auto& quest = Data()->Message;
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(
        GetService<ServerTimeService>()->TimeLeft(quest.cooldownexpiresat()));
    const std::int64_t whole = quest.cooldownexpiresat() - quest.cooldownstartedat();
    // The bar shows the share that is left, so it empties over time: 900000 ms left of 3600000
    // fill 0.25. The check avoids a division by zero if both times are equal.
    _coolDownBar->SetFillAmount(whole > 0 ? static_cast<float>(left.count()) / static_cast<float>(whole) : 0);
}

void QuestCardView::ShowForfeitButton(bool isShown, float delay) {
    constexpr float Duration = 0.5f;
    // Repeated calls with the same state don't restart the animation. The state begins as false,
    // so a first call that hides the button does nothing.
    if (std::exchange(_isForfeitShown, isShown) == isShown) return;
    stage::Object& button = _forfeit->GetObject();
    // Set before the animation, so a button that is still shrinking can no longer be pressed.
    _forfeit->SetInteractable(isShown);
    // Stop the last animation: the button may still be disappearing.
    _forfeitMove.Kill();
    if (isShown) {
        button.Show();
        button.GetRect()->SetLocalScale({0, 0, 1});
    }
    _forfeitMove = Tween::Scale(button, isShown ? 1 : 0, Duration).SetDelay(delay).SetEase(stage::Ease::OutCubic);
    if (!isShown) _forfeitMove.OnComplete([&button] { button.Hide(); });
    Tweens().Register(_forfeitMove);
}

// Appearing and disappearing

void QuestCardView::OnEnable() {
    // The two orientations have different sizes. Passing `_part` keeps a card that is still
    // growing at its current part.
    _turning = stage::Get<stage::Surface>().OnResized.Subscribe([this] { TakeSpace(_part); });
    // The screen may have turned while the card was disabled and not subscribed.
    TakeSpace(_part);
}

void QuestCardView::TakeSpace(float part) {
    _part = part;
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    const stage::Vector2 whole = isUpright ? _uprightSize : _size;
    // Only the side along which the cards are lined up shrinks. With the default sizes, a part of
    // 0.5 gives 860 x 150 on an upright screen and 132 x 700 on a wide one.
    _layoutElement->SetPreferredSize(
        isUpright ? stage::Vector2{whole.x, whole.y * part} : stage::Vector2{whole.x * part, whole.y});
}

void QuestCardView::Appear(float delay) {
    // The starting pose is set at once rather than after the delay, so a waiting card stays
    // invisible.
    _canvasGroup->SetAlpha(0);
    GetRect()->SetLocalRotation({0, 0, _startRotation});
    GetRect()->SetLocalScale(_startScale);
    // With a duration of 1, the fade takes a third of a second, the scaling half a second and the
    // rotation the whole second.
    Tweens().Register(Tween::Fade(_canvasGroup, 1, _appearDuration / 3).SetDelay(delay).OnStart([this] {
        GetSoundService()->LoadAndPlaySound("sfx_pin_in_cork");
    }));
    Tweens().Register(Tween::Rotate(*this, 0, _appearDuration).SetDelay(delay).SetEase(_appearCurve));
    Tweens().Register(Tween::Scale(*this, 1, _appearDuration / 2).SetDelay(delay).SetEase(stage::Ease::OutBack));
}

void QuestCardView::Show() {
    Grow(0, 1, _hideDuration);
    // The card starts to appear halfway through the growth, when its neighbours have already made
    // some room.
    Appear(_hideDuration / 2);
}

void QuestCardView::Hide(std::function<void()> onHidden) {
    // Comes first: a running Appear or Grow would work against the new animations, and a later
    // call would stop those too.
    Tweens().KillAllTweens();
    Tweens().Register(Tween::Scale(*this, 0, _hideDuration).SetEase(_hideCurve));
    Grow(1, 0, _hideDuration, std::move(onHidden));
}

void QuestCardView::Grow(float from, float to, float duration, std::function<void()> onComplete) {
    // Applies the first size immediately instead of waiting for the animation's first step.
    TakeSpace(from);
    Tweens().Register(Tween::Value(from, to, duration, [this](float part) { TakeSpace(part); })
                          .SetTarget(this)
                          .OnComplete(std::move(onComplete)));
}

}  // namespace Engine
