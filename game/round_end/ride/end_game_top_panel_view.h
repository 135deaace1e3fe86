#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/inventory/rows/package_view.h"
#include "game/shop/counters/currency_button.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

// Shows how much of one kind of reward has been collected so far.
class EndGameCurrencyView final : public BaseView<> {
public:
    void SetIcon(const std::shared_ptr<const stage::Sprite>& icon) { _icon->SetSprite(icon); }
    const stage::Ref<stage::Image>& Icon() const { return _icon; }
    void PlayCurrencyCountingAnimation(std::int64_t amount, float seconds, std::function<void()> onComplete);
    // Hides the counter until Appear is called. It keeps its place in the row.
    void HideUntilAppear(bool hasNumber);
    void Appear();
    // Shows the sign for a doubled amount, and then counts the amount a second time.
    void CountDoubledAmount(std::int64_t amount, float seconds);

private:
    void OnBaseMonoDestroy() override;

    stage::Ref<stage::Text> _amountText;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::CanvasGroup> _group;
    // The amount with its background, and the sign for a doubled amount.
    stage::Ref<stage::Object> _number, _double;
    float _appearDuration = 0.2f, _doubleDuration = 0.3f;
    CountingNumber _amount;

    STAGE_DESCRIBE(EndGameCurrencyView, (BaseView<>), _amountText, _icon, _group, _number, _double, _appearDuration,
        _doubleDuration)
};

// A gift on the way to the next level.
class LevelMilestoneView final : public BaseView<> {
public:
    const stage::Ref<Engine::PackageView>& PackageView() const { return _packageView; }

    // `place` is the milestone's position on the bar, and `progress` is how much of the bar is full. Both are from 0 to
    // 1. A milestone that the player had already passed doesn't give its gift again.
    void Initialize(float place, float progress);
    void CheckMilestoneProgress(float progress);
    // Shows the image of the milestone's gift. Call this when the gift's icons have loaded.
    void ShowGift();

private:
    stage::Ref<stage::Object> _checkmark;
    stage::Ref<stage::Image> _icon;
    stage::Ref<Engine::PackageView> _packageView;
    float _place = 1;

    STAGE_DESCRIBE(LevelMilestoneView, (BaseView<>), _checkmark, _icon, _packageView)
};

class PlayerBingoRankView final : public BaseView<> {
public:
    const stage::Ref<Engine::PackageView>& PackageView() const { return _packageView; }

    void SetBingoRank(int place);
    // The badge flies to its place. Then its prizes appear one after the other, rise, and are counted.
    void PlayAnimation(std::function<void()> onComplete);

private:
    void ShowPrize();

    stage::Ref<stage::Text> _titleTxt;
    stage::Ref<stage::RectTransform> _container;
    stage::Ref<Engine::PackageView> _packageView;
    stage::Ref<stage::CanvasGroup> _prize;
    float _animTime = 0.6f;
    float _initialScale = 3;
    // The distance that the prizes rise, and the seconds that it takes. Both are multiplied by the number of prizes.
    float _currencyAnimOffset = 80, _currencyAnimTime = 0.3f;

    STAGE_DESCRIBE(PlayerBingoRankView, (BaseView<>), _titleTxt, _container, _packageView, _prize, _animTime,
        _initialScale, _currencyAnimOffset, _currencyAnimTime)
};

class EndGameTopPanelView final : public SubView<> {
public:
    // Shows a level's number, and how much of the level is full.
    void Initialize(int level, float progress);
    void TweenProgressTo(float progress, std::function<void()> onComplete);
    float Progress() const { return _gainedXpProgressBar->FillAmount(); }

    // Seconds before the bar begins to fill.
    float delayBeforeUpdateXpBar = 1;
    std::vector<stage::Ref<LevelMilestoneView>> _milestoneViews;
    // All counters and badges are copies of these two.
    stage::Ref<EndGameCurrencyView> _counter;
    stage::Ref<PlayerBingoRankView> _bingoRankView;
    stage::Ref<stage::RectTransform> _star;

private:
    stage::Ref<stage::Text> _lvlText;
    // Two bars: one for the player's experience before the round, and one that includes the round.
    stage::Ref<stage::Image> _currentXpProgressBar, _gainedXpProgressBar;
    float _tweenProgressAnimTime = 1;

    STAGE_DESCRIBE(EndGameTopPanelView, (SubView<>), delayBeforeUpdateXpBar, _milestoneViews, _counter, _bingoRankView,
        _star, _lvlText, _currentXpProgressBar, _gainedXpProgressBar, _tweenProgressAnimTime)
};

}  // namespace Engine
