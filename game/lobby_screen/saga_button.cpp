// The button in the lobby's bar that opens a saga. It shows whether the saga is running, how much time is left, and
// which level the player needs.
#include "framework/ui/shown.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/lobby_screen/bottom_panel.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/login_feature.h"
#include "stage/core/enum.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"

namespace Engine {

class SagaButtonView final : public SubView<> {
public:
    SagaType Type() const { return _sagaType; }
    bool AvailableForSystemUsers() const { return _availableForSystemUsers; }
    const stage::Ref<ExtendedButton>& Button() const { return _button; }

    // `unlockLevel` is the level that the player still has to reach, or 0 if they have reached it. If the level is too
    // low and the saga isn't running either, a press does nothing.
    void UpdateState(SagaState state, int unlockLevel, stage::Ticks timeLeft);
    bool IsBlocked() const { return _isBlocked; }

private:
    SagaType _sagaType = SagaType::nosaga;
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _sagaIcon;
    stage::Color _activeColor{1, 1, 1, 1}, _inactiveColor{0.67f, 0.67f, 0.67f, 1};
    // _lockImage is shown while the saga isn't running, _lockGo while the player's level is too low.
    stage::Ref<stage::Object> _lockImage, _lockGo;
    stage::Ref<stage::Text> _unlockLabel;
    std::string _unlockText = "Level {0}";
    stage::Ref<stage::Object> _timer;
    stage::Ref<stage::Text> _timerTitleText;
    stage::Ref<TimerText> _timerText;
    std::string timerStartsTxt = "STARTS IN:", timerEndsTxt = "ENDS IN:";
    bool _availableForSystemUsers = true;
    bool _isBlocked = false;

    STAGE_DESCRIBE(SagaButtonView, (SubView<>), _sagaType, _button, _sagaIcon, _activeColor, _inactiveColor, _lockImage,
        _lockGo, _unlockLabel, _unlockText, _timer, _timerTitleText, _timerText, timerStartsTxt, timerEndsTxt,
        _availableForSystemUsers)
};

class SagaButtonController final : public BaseViewController<SagaButtonView>, public IEventButtonController {
public:
    void Init(ViewBase& view) override;
    void Initialize(const ViewBase& original, stage::RectTransform& parent) override;

private:
    // Does nothing yet: the button learns only in Init which saga it opens.
    void OnViewLoaded() override {}
    void Update();

    const GameContentSaga* _saga = nullptr;
};
REGISTER_SCREEN(SagaButtonView, SagaButtonController);

void SagaButtonView::UpdateState(SagaState state, int unlockLevel, stage::Ticks timeLeft) {
    const bool isRunning = state == SagaState::Active || state == SagaState::EndSoon;
    const bool isLocked = unlockLevel > 0;
    _isBlocked = isLocked && !isRunning;
    _sagaIcon->SetColor(isRunning ? _activeColor : _inactiveColor);
    SetShown(_lockImage, !isRunning);
    SetShown(_lockGo, isLocked);
    _unlockLabel->SetText(stage::Format(_unlockText, unlockLevel));
    const bool hasTime = !isLocked && (state == SagaState::StartSoon || state == SagaState::EndSoon);
    SetShown(_timer, hasTime);
    _timerTitleText->SetText(state == SagaState::StartSoon ? timerStartsTxt : timerEndsTxt);
    if (hasTime) _timerText->SetTime(timeLeft);
    else _timerText->Stop();
}

void SagaButtonController::Initialize(const ViewBase& original, stage::RectTransform& parent) {
    stage::Object& copy = original.GetObject().Clone(&parent.GetObject());
    copy.SetName(original.GetObject().Name());
    copy.Show();
    BaseViewController::Initialize(*copy.Find<SagaButtonView>());
    Init(*View());
}

void SagaButtonController::Init(ViewBase&) {
    const auto sagas = GetFeature<SagaFeature>();
    Keep(sagas->OnSagasFetchedLate.Subscribe([this] { Update(); }));
    Keep(sagas->OnSagaStateChanged.Subscribe([this](const GameContentSaga& saga) {
        if (&saga == _saga) Update();
    }));
    Keep(View()->Button()->OnClick.Subscribe([this, sagas] {
        if (!View()->IsBlocked()) sagas->ShowSaga(_saga->Hri);
    }));
    Update();
}

void SagaButtonController::Update() {
    const auto sagas = GetFeature<SagaFeature>();
    _saga = sagas->GetSagaByHri(stage::EnumName(View()->Type()));
    const bool isAlwaysOpen = _saga && View()->AvailableForSystemUsers() && GetFeature<LoginFeature>()->IsSystemUser();
    const SagaState state = isAlwaysOpen ? SagaState::Active : sagas->GetSagaState(_saga);
    View()->GetObject().SetActive(state != SagaState::InActive);
    if (state == SagaState::InActive) return;
    const int level = _saga->Tracks.empty() || isAlwaysOpen ? 0 : _saga->Tracks.front()->UnlockLevel;
    View()->UpdateState(
        state, GetFeature<UserLevelFeature>()->Userlevel() < level ? level : 0, sagas->GetStatus(*_saga).Time);
}

}  // namespace Engine
