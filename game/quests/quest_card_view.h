// The view of a quest's card. Its logic is in quest_card.h.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/quests/quest_models.h"
#include "stage/motion/ease.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class QuestCardView final : public BaseView<QuestModel> {
public:
    const stage::Ref<stage::Image>& CardIcon() const { return _icon; }
    const stage::Ref<stage::Image>& Host() const { return _host; }
    const stage::Ref<stage::Image>& TitleBack() const { return _titleBackground; }
    const stage::Ref<Engine::PackageView>& PackageView() const { return _packageView; }
    const stage::Ref<ClaimButton>& ClaimBtn() const { return _claim; }
    stage::Event<>& OnPlay() { return _play->OnClick; }
    stage::Event<>& OnForfeit() { return _forfeit->OnClick; }

    // `userRank` is the player's level tier. A reward that is small for that tier is hidden in a gift until it is
    // claimed.
    void ShowQuest(std::int64_t now, int userRank);
    // Disables the claim button while the reward flies off.
    void DisableClaim();
    // Shows what was in the gift. Returns false if there is no gift.
    bool OpenGift();
    // `endsAt` is 0 for a quest that doesn't run out.
    void ShowTimeLeft(std::int64_t endsAt, std::function<void()> onTimeEnd);
    void ShowForfeitButton(bool isShown, float delay);

    // Appear is for cards that are on the board when it opens. Show is for a card that is added later: its neighbours
    // make room for it.
    void Appear(float delay);
    void Show();
    void Hide(std::function<void()> onHidden);

    void OnEnable() override;
    void OnDisable() override { _turning.End(); }

private:
    void ShowCoolDown();
    void UpdateCoolDown();
    void TakeSpace(float part);
    void Grow(float from, float to, float duration, std::function<void()> onComplete = {});

    stage::Ref<stage::Text> _title, _description, _requirementInfo, _progressText;
    // The plate behind `_requirementInfo`. Hidden if the quest has no such text.
    stage::Ref<stage::Object> _requirementPlate;
    // The picture of the quest, and the host of the room where it is played.
    stage::Ref<stage::Image> _icon, _host, _titleBackground;
    stage::Ref<stage::Image> _progress;
    // Shown when the quest is done: a green bar, and a golden rim.
    stage::Ref<stage::Object> _completedBar, _completedIcon;
    stage::Ref<TimerText> _timerText;
    stage::Ref<ExtendedButton> _play, _forfeit;
    stage::Ref<ClaimButton> _claim;
    stage::Ref<stage::Object> _rewardNprogress;
    stage::Ref<Engine::PackageView> _packageView;
    stage::Ref<stage::Object> _giftReward;
    // A reward is small if it has fewer credits than this number times the level tier. 0 shows every reward.
    float _rewardRevilAmmount = 0;
    stage::Ref<stage::Object> _coolDown;
    stage::Ref<TimerText> _coolDownTimer;
    stage::Ref<stage::Image> _coolDownBar;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Ref<stage::LayoutElement> _layoutElement;
    stage::Curve _appearCurve, _hideCurve;
    float _appearDuration = 1, _hideDuration = 1;
    float _startRotation = 15;
    stage::Vector3 _startScale{0.72f, 1, 1};
    // The size of the card on a wide screen, and on an upright one.
    stage::Vector2 _size{264, 700}, _uprightSize{860, 300};

    float _part = 1;
    bool _isForfeitShown = false;
    stage::Tween _forfeitMove;
    stage::Subscription _turning, _seconds;

    STAGE_DESCRIBE(QuestCardView, (BaseView<QuestModel>), _title, _description, _requirementInfo, _progressText,
        _requirementPlate, _icon, _host, _titleBackground, _progress, _completedBar, _completedIcon, _timerText, _play,
        _forfeit, _claim, _rewardNprogress, _packageView, _giftReward, _rewardRevilAmmount, _coolDown, _coolDownTimer,
        _coolDownBar, _canvasGroup, _layoutElement, _appearCurve, _hideCurve, _appearDuration, _hideDuration,
        _startRotation, _startScale, _size, _uprightSize)
};

}  // namespace Engine
