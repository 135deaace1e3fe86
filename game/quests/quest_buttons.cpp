/*
 * Shows the quests button, which is locked below a minimum level, and the button in a room, which
 * counts completed quests. Both controllers listen to QuestFeature and rebuild their whole state
 * in Refresh, so it doesn't matter which signal came or how often. The first view also runs an
 * endless idle animation, in which waiting and breathing start each other until the view is
 * disabled.
 */
#include "game/quests/quest_buttons.h"

#include "game/player/user_level_feature.h"
#include "game/quests/quest_feature.h"
#include "game/session/bingo_actions.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"
#include "stage/system/random.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

using stage::Tween;

class QuestsButtonView final : public SubView<> {
public:
    enum { StateUnlocked, StateLocked };

    // A locked button can't be pressed and hides its exclamation mark even if quests are
    // completed. The level text is set in both states.
    void InitializeQuestsButton(bool isActive, int minLevel, bool hasCompleted) {
        _questsButton->SetInteractable(isActive);
        _minLevel->SetText(stage::Format("Level {0}", minLevel));
        _exclamationMark->SetActive(isActive && hasCompleted);
        SetState(isActive ? StateUnlocked : StateLocked);
    }
    stage::Object& Container() const { return _questsButton->GetObject(); }
    // Lets the button pop up. Called if the quests have arrived after the bar was shown.
    void PopIn() {
        // Start from nothing, or there would be no growth to see. The easing goes slightly beyond
        // full size before it settles.
        _questsButton->GetRect()->SetLocalScale({0, 0, 1});
        Tweens().Register(Tween::Scale(_questsButton, 1, 0.35f).SetEase(stage::Ease::OutBack));
    }

    void OnEnable() override { IdleAnimation(); }
    // Ends the idle loop. Without this, the next OnEnable would start a second loop beside the
    // first.
    void OnDisable() override { Tweens().KillAllTweens(); }

private:
    // The icon grows a little now and then, unless the player is away.
    void IdleAnimation() {
        // A new pause is drawn for each round, by default between 25 and 35 seconds. If animations
        // are paused when it ends, another pause follows instead of a breath.
        const float pause = stage::Get<stage::Random>().Range(_animeDelayMin, _animeDelayMax);
        Tweens().Register(Tween::Sequence().Wait(pause).SetTarget(this).OnComplete(
            [this] { stage::Get<stage::IdleAnimations>().ArePaused() ? IdleAnimation() : Breathe(); }));
    }
    void Breathe() {
        // The duration covers both directions: with 1 second, the icon takes 0.5 to grow to 1.06
        // and 0.5 to return to 1.
        const float half = _animeBreathDuration / 2;
        Tweens().Register(
            Tween::Sequence()
                .Append(Tween::Scale(_icon, {_targetX, _targetY, 1}, half).SetEase(stage::Ease::InOutSine))
                .Append(Tween::Scale(_icon, 1, half).SetEase(stage::Ease::InOutSine))
                .SetTarget(this)
                .OnComplete([this] { IdleAnimation(); }));
    }

    stage::Ref<BingoActionButton> _questsButton;
    stage::Ref<stage::Object> _exclamationMark;
    stage::Ref<stage::Text> _minLevel;
    stage::Ref<stage::RectTransform> _icon;
    float _animeDelayMin = 25, _animeDelayMax = 35, _animeBreathDuration = 1;
    float _targetX = 1.06f, _targetY = 1.06f;

    STAGE_DESCRIBE(QuestsButtonView, (SubView<>), _questsButton, _exclamationMark, _minLevel, _icon, _animeDelayMin,
        _animeDelayMax, _animeBreathDuration, _targetX, _targetY)
};
REGISTER_SCREEN(QuestsButtonView, QuestsButtonController);

class QuestsRoomButtonView final : public SubView<> {
public:
    void UpdateCompletedCount(int count) {
        _exclamationMark->SetActive(count > 0);
        _completedCount->SetText(std::to_string(count));
    }

private:
    stage::Ref<stage::Object> _exclamationMark;
    stage::Ref<stage::Text> _completedCount;

    STAGE_DESCRIBE(QuestsRoomButtonView, (SubView<>), _exclamationMark, _completedCount)
};
REGISTER_SCREEN(QuestsRoomButtonView, QuestsRoomButtonController);

void QuestsButtonController::OnViewLoaded() {
    const auto quests = GetFeature<QuestFeature>();
    Keep(quests->OnQuestsFetched.Subscribe([this] { Refresh(); }));
    Keep(quests->OnQuestsCompleted.Subscribe([this](bool) { Refresh(); }));
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { Refresh(); }));
    // The quests may have arrived before this view, in which case no signal would come to fill it.
    Refresh();
}

void QuestsButtonController::Refresh() {
    const auto quests = GetFeature<QuestFeature>();
    // Must be read before the container is switched on in the next line; after that the button
    // would no longer look late, and wouldn't pop up.
    const bool isLate = quests->IsQuestsAvailable() && !View()->Container().IsActive();
    View()->Container().SetActive(quests->IsQuestsAvailable());
    if (isLate) View()->PopIn();
    const int minLevel = quests->GetMinLevel();
    // At level 5 with a minimum of 10, the button is locked and says "Level 10". At level 10 it is
    // open.
    View()->InitializeQuestsButton(
        GetFeature<UserLevelFeature>()->Userlevel() >= minLevel, minLevel, quests->HasCompletedQuests());
}

void QuestsRoomButtonController::OnViewLoaded() {
    const auto quests = GetFeature<QuestFeature>();
    Keep(quests->OnQuestsFetched.Subscribe([this] { Refresh(); }));
    Keep(quests->OnQuestsCompleted.Subscribe([this](bool) { Refresh(); }));
    Refresh();
}

void QuestsRoomButtonController::Refresh() {
    const auto quests = GetFeature<QuestFeature>();
    const bool isOpen = GetFeature<UserLevelFeature>()->Userlevel() >= quests->GetMinLevel();
    // Unlike the other button, this one is hidden altogether while the player's level is too low.
    View()->GetObject().SetActive(quests->IsQuestsAvailable() && isOpen);
    View()->UpdateCompletedCount(quests->GetCompletedQuestsAmount());
}

}  // namespace Engine
