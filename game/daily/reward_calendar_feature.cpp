/*
 * Decides when the reward calendar opens, and keeps it in step with two deadlines. If the next day
 * isn't due yet, one timer asks again when it is. The other runs until the player's progress is
 * lost; if the popup is open then, it is closed and opened again with the progress reset. Both
 * rely on the due times stored by the daily claim feature, whose updates restart the loss timer.
 */
#include "game/daily/reward_calendar_feature.h"

#include "framework/core/action_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/daily/daily_claim_feature.h"
#include "game/daily/reward_calendar_popup.h"
#include "game/guide/tutorial_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataDailyClaimFetch.pb.h"

namespace Engine {

namespace {

constexpr std::int16_t BeforeAllOthers = 1000;

// Empties the field before stopping the timer, and accepts a field that is already empty.
void Stop(TimerPtr& timer) {
    if (timer) std::exchange(timer, nullptr)->StopTimer();
}

}  // namespace

void RewardCalendarFeature::Initialize() {
    GetService<IActionService>()->BindAction(
        BingoActions::ShowRewardCalendar, [this](const ResultCallback& done) { ShowRewardCalendarPopup(done); });
    Keep(GetFeature<DailyClaimFeature>()->OnDailyClaimUpdated.Subscribe(
        [this](const DailyClaimData&) { StartLossTimer(); }));
}

void RewardCalendarFeature::OnDispose() {
    Stop(_nextDayTimer);
    Stop(_lossTimer);
}

bool RewardCalendarFeature::IsAvailable() {
    // Asking has a side effect: once a call sees the tutorial lock, the flag stays set, and the
    // calendar stays unavailable even after the lock ends.
    if (GetFeature<TutorialFeature>()->IsTutorialUILock()) _wasTutorialLockedInSession = true;
    const auto daily = GetFeature<DailyClaimFeature>();
    return !_wasTutorialLockedInSession && daily->Data() && !daily->DailyCalendar().days().empty() &&
           daily->MillisecondsUntil(daily->Data()->NextDailyClaimAt) < 1;
}

void RewardCalendarFeature::ShowRewardCalendarPopup(const ResultCallback& onComplete) {
    if (IsAvailable()) ShowPopup();
    else WaitForNextDay();
    // Reports success at once, whether the popup opens, waits for the next day or can't be shown.
    if (onComplete) onComplete({});
}

void RewardCalendarFeature::WaitForNextDay() {
    const auto daily = GetFeature<DailyClaimFeature>();
    if (_wasTutorialLockedInSession || !daily->Data() || daily->DailyCalendar().days().empty()) return;
    Stop(_nextDayTimer);
    _nextDayTimer = GetTimerService()->StartTimerMs(daily->MillisecondsUntil(daily->Data()->NextDailyClaimAt),
        WhileAlive([this] { ShowRewardCalendarPopup(); }), TimeMode::RealTime);
}

std::int64_t RewardCalendarFeature::TimeUntilLoss() const {
    const auto daily = GetFeature<DailyClaimFeature>();
    return daily->Data() ? daily->MillisecondsUntil(daily->Data()->NextDailyRetentionLossAt) : 0;
}

void RewardCalendarFeature::ShowPopup() {
    if (_popup) return;
    StartLossTimer();
    const auto daily = GetFeature<DailyClaimFeature>();
    // Day is the number of days before the next one, so a next day of 4 gives 3. Past the loss
    // deadline it is 0. Without data TimeUntilLoss returns 0, so Data() isn't dereferenced.
    RewardCalendarModel model{.Day = TimeUntilLoss() < 1 ? 0 : daily->Data()->NextDailyClaimDay - 1,
        .Board = daily->DailyCalendar().asset().name()};
    if (model.Day < 0)
        return Debugger::LogError("[Feature][RewardCalendar] the calendar can't open: the server has sent no next day");
    for (const auto& day : daily->DailyCalendar().days()) model.Days.push_back(day.asset().name());
    for (const auto& week : daily->DailyCalendar().weeks()) model.Weeks.push_back(week.asset().name());

    _popup = Create<RewardCalendarPopupController>(std::move(model));
    _popupEnd = _popup->OnClose.Subscribe([this](PopupControllerBase&) {
        // Must be emptied before reopening, because ShowPopup returns early while _popup is set.
        _popup.reset();
        if (std::exchange(_reopensAfterClose, false)) ShowRewardCalendarPopup();
    });
    GetPopupService()->Show(_popup, PopupOptions{.AllowedStates = {StateId::Lobby},
                                        .CloseOnBlockerClick = false,
                                        .WaitsWhileBusy = true,
                                        .Priority = BeforeAllOthers,
                                        .CloseReaction = PopupCloseReaction::None});
}

void RewardCalendarFeature::StartLossTimer() {
    const std::int64_t left = TimeUntilLoss();
    if (left < 1) return;
    Stop(_lossTimer);
    _lossTimer = GetTimerService()->StartTimerMs(left, WhileAlive([this] {
        if (!_popup) return;
        // Set before Close, because the OnClose handler reads it. If the calendar is still
        // available, ShowPopup then finds the deadline past and starts with Day 0.
        _reopensAfterClose = true;
        GetPopupService()->Close(_popup->Id());
    }),
        TimeMode::RealTime);
}

}  // namespace Engine
