// A week of the hall's calendar. Who opens his day finds a box with its prize.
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
    // The one to open now, counted from 0 over all weeks.
    int Day = 0;
    // Templates: of the board on which the weeks stand, of what there is to win, and of each week.
    std::string Board;
    std::vector<std::string> Days, Weeks;

    int WeekDayIndex() const { return Day % DaysOfAWeek; }
    int WeekIndex() const { return Day / DaysOfAWeek; }
    // Of the week that is shown. A calendar that ends within it goes on with its last day.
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
    // There is no way out but to open the day.
    void OnBackPressedInternal() override;
    void ShowDays();
    void ShowWeeks();
    void Open(const std::shared_ptr<PendingReward>& reward);

    std::vector<std::shared_ptr<DailyPackageViewController>> _days;
    std::shared_ptr<RewardCalendarInfoController> _board;
    // Nothing for a week without a tab.
    std::vector<std::shared_ptr<RewardCalendarWeekInfoController>> _weeks;
};

}  // namespace Engine
