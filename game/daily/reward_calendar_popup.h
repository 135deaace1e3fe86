// Shows a week of the calendar. The player opens the current day, and receives a box with its prize.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class DailyPackageView;
class PendingReward;
class RewardCalendarInfoView;
class RewardCalendarPopupView;
class RewardCalendarWeekInfoView;

constexpr int DaysOfAWeek = 7;

struct RewardCalendarModel {
    // The day to open now, counted from 0 over all weeks.
    int Day = 0;
    // The names of templates: for the board that holds the weeks, for each day, and for each week.
    std::string Board;
    std::vector<std::string> Days, Weeks;

    int WeekDayIndex() const { return Day % DaysOfAWeek; }
    int WeekIndex() const { return Day / DaysOfAWeek; }
    // The template of a day in the current week. If the calendar ends within this week, its last day is repeated.
    const std::string& DayAsset(int weekDayIndex) const;
};

class DailyPackageViewController final : public BaseViewController<DailyPackageView> {
public:
    std::string DefaultAssetName() const override { return "RewardCalendarDay"; }

private:
    void OnViewLoaded() override;
};

class RewardCalendarWeekInfoController final : public BaseViewController<RewardCalendarWeekInfoView> {
public:
    std::string DefaultAssetName() const override { return "RewardCalendarWeek"; }

private:
    void OnViewLoaded() override;
};

class RewardCalendarInfoController final : public BaseViewController<RewardCalendarInfoView> {
public:
    std::string DefaultAssetName() const override { return "RewardCalendarInfo"; }

private:
    void OnViewLoaded() override;
};

class RewardCalendarPopupController final
    : public BasePopupController<RewardCalendarPopupView, const RewardCalendarModel> {
public:
    std::string DefaultAssetName() const override { return "RewardCalendarPopup"; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    // The back button opens the day, since the popup can't be closed without that.
    void OnBackPressedInternal() override;
    void ShowDays();
    void ShowWeeks();
    void Open(const std::shared_ptr<PendingReward>& reward);

    std::vector<std::shared_ptr<DailyPackageViewController>> _days;
    std::shared_ptr<RewardCalendarInfoController> _board;
    // Null for a week without a tab.
    std::vector<std::shared_ptr<RewardCalendarWeekInfoController>> _weeks;
};

}  // namespace Engine
