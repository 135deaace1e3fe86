/*
 * Fills the calendar popup with the current week, claims the day that is due and hands its prize
 * over to a chest box. OnPreLoadAssets creates the days, the board and the week tabs, and
 * OnViewLoaded relies on them when it places the parts and connects the button. A press goes
 * through DailyClaimFeature to Open, which raises the day's curtain, shows the box and closes the
 * popup. A part whose view failed to load is skipped, and the claim still works.
 */
#include "game/daily/reward_calendar_popup.h"

#include "framework/logs/debugger.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/chests/chest_assets.h"
#include "game/chests/chest_feature.h"
#include "game/daily/daily_claim_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/session/server_countdown.h"
#include "stage/motion/tween.h"
#include "stage/scene/object.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

// A day of the calendar: a little stage with a curtain and a prize.
class DailyPackageView final : public BaseView<> {
public:
    enum class DayState { Normal, Claimed, Today };

    void Show(int day, DayState state) {
        _dayText->SetText("Day " + std::to_string(day));
        _claimed->SetActive(state == DayState::Claimed);
        _reward->GetObject().SetActive(state != DayState::Claimed);
        _today->SetActive(state == DayState::Today);
        GetObject().Show();
    }
    // Raises the curtain, and then makes the prize bigger.
    void Claim(std::function<void()> onComplete) {
        Tweens().Register(stage::Tween::Scale(_curtain, {1, 0, 1}, _claimAnimDuration).SetEase(stage::Ease::InOutQuad));
        // Both tweens start at once, so the delay is what keeps the prize waiting for the curtain.
        // With 0.4 seconds, the curtain is gone at 0.4 and the prize has grown at 0.6, which is
        // when onComplete runs.
        Tweens().Register(stage::Tween::Scale(_reward, 1.25f, _claimAnimDuration / 2)
                              .SetDelay(_claimAnimDuration)
                              .SetEase(stage::Ease::OutBack)
                              .OnComplete(std::move(onComplete)));
    }

private:
    stage::Ref<stage::Object> _claimed, _today;
    stage::Ref<stage::RectTransform> _curtain;
    stage::Ref<stage::Image> _reward;
    stage::Ref<stage::Text> _dayText;
    float _claimAnimDuration = 0.4f;
    STAGE_DESCRIBE(DailyPackageView, (BaseView<>), _claimed, _today, _curtain, _reward, _dayText, _claimAnimDuration)
};
REGISTER_SCREEN(DailyPackageView, DailyPackageViewController);

// The tab of a week.
class RewardCalendarWeekInfoView final : public BaseView<> {
public:
    // Shows the tab. Names it "Week 1", "Week 2" and so on, unless the template already contains a name.
    void Show(int week, bool isSelected, bool isOver) {
        if (_name && _name->GetText().empty()) _name->SetText("Week " + std::to_string(week));
        _selected->SetActive(isSelected);
        _over->SetActive(isOver);
        GetObject().Show();
    }

private:
    stage::Ref<stage::Text> _name;
    stage::Ref<stage::Object> _selected, _over;
    STAGE_DESCRIBE(RewardCalendarWeekInfoView, (BaseView<>), _name, _selected, _over)
};
REGISTER_SCREEN(RewardCalendarWeekInfoView, RewardCalendarWeekInfoController);

class RewardCalendarInfoView final : public BaseView<> {
public:
    // The name of the current week. Hidden if that week has a tab.
    stage::Ref<stage::Text> _weekText;
    // The parent of the tabs. Despite its name, ShowWeeks also puts the current and past weeks
    // here.
    stage::Ref<stage::Object> _nextWeeksContainer;
    STAGE_DESCRIBE(RewardCalendarInfoView, (BaseView<>), _weekText, _nextWeeksContainer)
};
REGISTER_SCREEN(RewardCalendarInfoView, RewardCalendarInfoController);

class RewardCalendarPopupView final : public BasePopupView<const RewardCalendarModel> {
public:
    stage::Ref<ExtendedButton> _claimBtn;
    // Stays hidden until the day is claimed, and then takes the place of the button.
    stage::Ref<TimerText> _timerText;
    // The areas for the seven days of the week.
    std::vector<stage::Ref<stage::RectTransform>> _days;
    stage::Ref<stage::Object> _infoContainer;
    STAGE_DESCRIBE(RewardCalendarPopupView, (BasePopupView<const RewardCalendarModel>), _claimBtn, _timerText, _days,
        _infoContainer)
};
REGISTER_SCREEN(RewardCalendarPopupView, RewardCalendarPopupController);

namespace {

// Moves the part into an area of the popup, and stretches it to fill that area.
void PutInto(stage::Object& place, ViewBase& part) {
    part.GetObject().SetParent(&place, stage::Reparent::KeepLocal);
    part.GetRect()->SetAnchors({0, 0}, {1, 1});
    part.GetRect()->SetOffsetMin({});
    part.GetRect()->SetOffsetMax({});
}

}  // namespace

// For Day 9, position 4 of the week has the index 1 * 7 + 4 = 11. With 24 templates, position 5 of
// week index 3 gives 26, which is logged and answered with the last template, index 23. The
// reference may point into Days, so it must not outlive the model.
const std::string& RewardCalendarModel::DayAsset(int weekDayIndex) const {
    static const std::string none;
    const auto index = static_cast<std::size_t>(WeekIndex() * DaysOfAWeek + weekDayIndex);
    if (index < Days.size()) return Days[index];
    Debugger::LogError("[Feature][RewardCalendar] GetWeekDayPackage",
        "Count " + std::to_string(Days.size()) + " weekDayIndex " + std::to_string(weekDayIndex));
    return Days.empty() ? none : Days.back();
}

// A part has no place in the popup yet when its view loads, so it stays hidden until ShowDays or
// ShowWeeks has moved it there. The same holds for the two below.
void DailyPackageViewController::OnViewLoaded() { View()->GetObject().Hide(); }
void RewardCalendarWeekInfoController::OnViewLoaded() { View()->GetObject().Hide(); }
void RewardCalendarInfoController::OnViewLoaded() { View()->GetObject().Hide(); }

void RewardCalendarPopupController::OnPreLoadAssets(ResultCallback onComplete) {
    if (!Data() || Data()->Days.empty()) return onComplete({});
    OperationsQueue queue = CreateOperationQueue();
    // Holds the queue by reference, which works because load is called only inside this method.
    // The queued step keeps its own pointer to the part.
    const auto load = [&](const std::shared_ptr<ViewControllerBase>& part, const std::string& asset) {
        part->SetConfigAssetName(asset);
        queue.AndOptional([part](ResultCallback done) { part->Initialize(std::move(done)); });
    };
    for (int day = 0; day < DaysOfAWeek; ++day)
        load(_days.emplace_back(Create<DailyPackageViewController>()), Data()->DayAsset(day));
    load(_board = Create<RewardCalendarInfoController>(), Data()->Board);
    for (const std::string& week : Data()->Weeks) {
        // A week without a template gets a null entry rather than none, because the index in
        // _weeks is the number of the week.
        const auto& tab = _weeks.emplace_back(week.empty() ? nullptr : Create<RewardCalendarWeekInfoController>());
        if (tab) load(tab, week);
    }
    // Reports success whatever the result, so that a part that can't be loaded doesn't keep the
    // player from the prize.
    queue.Finally([onComplete = std::move(onComplete)](const Result<>&) { onComplete({}); });
    queue.Run("Load daily packages");
}

void RewardCalendarPopupController::OnViewLoaded() {
    ShowDays();
    ShowWeeks();
    View()->_timerText->GetObject().Hide();
    // Counts within the week, like the labels of the days: for Day 9 the button says "Open day 3".
    View()->_claimBtn->SetButtonText("Open day " + std::to_string(Data()->WeekDayIndex() + 1));
    Keep(View()->_claimBtn->WhenPressed([this](ResultCallback done) {
        GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
        GetFeature<DailyClaimFeature>()->ClaimDailyClaim(
            InAnyCase([this, done = std::move(done)](const std::shared_ptr<PendingReward>& reward) {
                // The button gets its answer first, even if the popup is gone by now. A null
                // reward means that the claim failed.
                done(reward ? Result<>() : Result<>::Failure("the prize of this day could not be claimed"));
                if (IsDisposed() || !View()) return;
                if (reward) Open(reward);
                else View()->Close();
            }));
    }));
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "newlobby_weeklyrewardpopup"});
}

void RewardCalendarPopupController::ShowDays() {
    using State = DailyPackageView::DayState;
    const int today = Data()->WeekDayIndex();
    for (int i = 0; i < static_cast<int>(_days.size()); ++i) {
        const auto day = _days[static_cast<std::size_t>(i)]->View();
        if (!day) continue;
        // The popup's template needs an area for each of the seven days: at() throws if there are
        // fewer.
        PutInto(View()->_days.at(static_cast<std::size_t>(i))->GetObject(), *day);
        // For Day 9, today is 2: positions 0 and 1 are claimed, 2 is today, and 3 to 6 are normal.
        day->Show(i + 1, i < today ? State::Claimed : i == today ? State::Today : State::Normal);
    }
}

void RewardCalendarPopupController::ShowWeeks() {
    const auto board = _board ? _board->View() : nullptr;
    if (!board) return;
    PutInto(*View()->_infoContainer, *board);
    board->GetObject().Show();
    const int now = Data()->WeekIndex();
    // Set in any case, and hidden again below if the current week has a tab that loaded.
    board->_weekText->SetText("Week " + std::to_string(now + 1));
    for (int i = 0; i < static_cast<int>(_weeks.size()); ++i) {
        const auto& tab = _weeks[static_cast<std::size_t>(i)];
        const auto week = tab ? tab->View() : nullptr;
        if (!week) continue;
        week->GetObject().SetParent(board->_nextWeeksContainer.Get(), stage::Reparent::KeepLocal);
        week->Show(i + 1, i == now, i < now);
        if (i == now) board->_weekText->GetObject().Hide();
    }
}

void RewardCalendarPopupController::Open(const std::shared_ptr<PendingReward>& reward) {
    View()->_claimBtn->GetObject().Hide();
    CountDownTo(View()->_timerText, GetFeature<DailyClaimFeature>()->Data()->NextDailyClaimAt);
    std::function<void()> showPrize = WhileAlive([this, reward] {
        const auto chests = GetFeature<ChestFeature>();
        chests->LoadConfigurations(WhileAlive([this, chests, reward](const Result<>&) {
            // Show the box with the day's own look, if there is one.
            const std::string own = "Chest_" + Data()->DayAsset(Data()->WeekDayIndex());
            // The look counts only if it carries the very name that was asked for. Otherwise, and
            // for null, the common box is used.
            const ChestAssetData* const look = chests->FindLook(own);
            chests->ShowPopup(look && look->AssetName == own ? own : "Chest_RewardCalendarDay", reward, {});
            View()->Close();
        }));
    });
    const auto today = _days.at(static_cast<std::size_t>(Data()->WeekDayIndex()))->View();
    if (today) today->Claim(std::move(showPrize));
    else showPrize();
}

// Raises the button's own click, so that the back button takes the same path as a press. It does
// nothing unless the popup is in the Shown state and the button can be pressed.
void RewardCalendarPopupController::OnBackPressedInternal() {
    if (State() == PopupState::Shown && View()->_claimBtn->IsInteractable()) View()->_claimBtn->OnClick.Raise();
}

}  // namespace Engine
