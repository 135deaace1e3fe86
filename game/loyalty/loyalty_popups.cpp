/*
 * Fills the loyalty popups when their views are loaded. The status popup and the tier table read a
 * LoyaltyProgress through Data(), pass it to the LoyaltyFrame first, and then fill their lists
 * with callbacks that write one row at a time. Both use Describe, so a bonus reads the same in
 * either popup. The questions popup takes its content from LoyaltyFeature instead. Subscriptions
 * are handed to Keep, and callbacks that may run later, such as the end of a countdown, are
 * wrapped in WhileAlive.
 */
#include "game/loyalty/loyalty_popups.h"

#include <chrono>

#include "framework/core/mono_service.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/lists/scroll_strip.h"
#include "framework/ui/lists/short_list.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/loyalty/loyalty_frame.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/scene/object.h"
#include "stage/screen/surface.h"
#include "stage/widgets/layout.h"

namespace Engine {

namespace {

// The text for a bonus in the table: its value, "Yes" for a bonus without a value, or "-" if the tier doesn't have it.
std::string Describe(const LoyaltyStatusDisplayData& line, int level) {
    // A bonus without a value still has a number for each level: above 0 means that the tier has
    // it.
    if (line.IsBoolType) return line.GetValueByLevel(level) > 0 ? "Yes" : "-";
    const std::string value = line.GetFormattedValueByLevel(level);
    return value.empty() ? "-" : value;
}

}  // namespace

// One bonus of a tier.
class LoyaltyBonusRow final : public BaseEngineBehaviour {
public:
    void Show(const std::string& name, const std::string& value) {
        _name->SetText(name);
        _value->SetText(value);
    }

private:
    stage::Ref<stage::Text> _name, _value;
    STAGE_DESCRIBE(LoyaltyBonusRow, (BaseEngineBehaviour), _name, _value)
};
STAGE_REGISTER(LoyaltyBonusRow);

// One view serves several templates, which is why some of its parts are optional. The frame and
// the FAQ button are used without a check, so a template must have them.
class LoyaltyPopupView final : public BasePopupView<const LoyaltyProgress> {
public:
    stage::Ref<LoyaltyFrame> _frame;
    stage::Ref<ExtendedButton> _btnFAQ;
    // The bonuses of the tier, and how long the player's points are safe. Each is null if the template doesn't show it.
    stage::Ref<ShortList> _bonuses;
    stage::Ref<TimerText> _timerText;
    STAGE_DESCRIBE(LoyaltyPopupView, (BasePopupView<const LoyaltyProgress>), _frame, _btnFAQ, _bonuses, _timerText)
};
REGISTER_SCREEN(LoyaltyPopupView, LoyaltyPopupController);

void LoyaltyPopupController::OnViewLoaded() {
    // This must come before ShowBonuses: the frame sets the icon of the player's tier here, and
    // ChangeCurtain then replaces it with the one below to start its animation.
    View()->_frame->Show(*Data());
    Keep(View()->_btnFAQ->OnClick.Subscribe([this] { GetFeature<LoyaltyFeature>()->ShowFAQPopup(); }));
    if (View()->_bonuses) ShowBonuses();
    if (View()->_timerText)
        CountDownTo(View()->_timerText, Data()->ShieldExpiresAt, WhileAlive([this] { View()->Close(); }));
}

void LoyaltyPopupController::ShowBonuses() {
    const int level = Data()->Tier().Level;
    View()->_frame->ChangeCurtain(level);
    // These point into the programme's own list, so the bonuses aren't copied. The programme must
    // stay alive while the rows are filled.
    std::vector<const LoyaltyStatusDisplayData*> lines;
    // A numeric bonus of 0 is left out. A yes-or-no bonus stays in the list even if the tier lacks
    // it, and then reads "-".
    for (const auto& line : Data()->Programme->DisplayContext)
        if (line.IsBoolType || line.GetValueByLevel(level) != 0) lines.push_back(&line);
    View()->_bonuses->Show<LoyaltyBonusRow>(lines, [&](LoyaltyBonusRow& row, const LoyaltyStatusDisplayData* line) {
        row.Show(line->Name, Describe(*line, level));
    });
}

// The name of a bonus in the table. Every second line is shaded, across all columns.
class LoyaltyTableLine final : public BaseEngineBehaviour {
public:
    void Show(const std::string& name, bool isShaded) {
        _name->SetText(name);
        _shade->SetActive(isShaded);
    }

private:
    stage::Ref<stage::Text> _name;
    stage::Ref<stage::Object> _shade;
    STAGE_DESCRIBE(LoyaltyTableLine, (BaseEngineBehaviour), _name, _shade)
};
STAGE_REGISTER(LoyaltyTableLine);

// The column of a tier in the table, with a line for each bonus.
class LoyaltyTierColumn final : public BaseEngineBehaviour {
public:
    void Show(const LoyaltyTierData& tier, const std::vector<LoyaltyStatusDisplayData>& bonuses, int ownLevel) {
        _icon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(_loyaltyFeatureAssets, tier.Level));
        _name->SetText(tier.Name);
        // The values follow the same list, in the same order, as the names at the side of the
        // table. That keeps each value on the line of its bonus.
        _values->Show<stage::Text>(bonuses, [&tier](stage::Text& value, const LoyaltyStatusDisplayData& bonus) {
            value.SetText(Describe(bonus, tier.Level));
        });
        _own->SetActive(tier.Level == ownLevel);
        // In the highest tier no column has the level after the player's, so none is marked as
        // next.
        _next->SetActive(tier.Level == ownLevel + 1);
    }

private:
    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyFeatureAssets;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _name;
    stage::Ref<ShortList> _values;
    stage::Ref<stage::Object> _own, _next;
    STAGE_DESCRIBE(LoyaltyTierColumn, (BaseEngineBehaviour), _loyaltyFeatureAssets, _icon, _name, _values, _own, _next)
};
STAGE_REGISTER(LoyaltyTierColumn);

class LoyaltyInfoPopupView final : public BasePopupView<const LoyaltyProgress> {
public:
    stage::Ref<LoyaltyFrame> _frame;
    stage::Ref<ExtendedButton> _btnFAQ;
    stage::Ref<ShortList> _names, _tiers;
    stage::Ref<ScrollRectExtended> _mainScroll;
    // How long the player's points are safe: in days, or as a countdown on the last day.
    stage::Ref<stage::Text> _daysText;
    stage::Ref<TimerText> _timerText;
    STAGE_DESCRIBE(LoyaltyInfoPopupView, (BasePopupView<const LoyaltyProgress>), _frame, _btnFAQ, _names, _tiers,
        _mainScroll, _daysText, _timerText)
};
REGISTER_SCREEN(LoyaltyInfoPopupView, LoyaltyInfoPopupController);

void LoyaltyInfoPopupController::OnViewLoaded() {
    View()->_frame->Show(*Data());
    Keep(View()->_btnFAQ->OnClick.Subscribe([this] { GetFeature<LoyaltyFeature>()->ShowFAQPopup(); }));
    ShowTiers();
    ShowTimeLeft();
}

void LoyaltyInfoPopupController::ShowTiers() {
    const LoyaltyData& programme = *Data()->Programme;
    bool isShaded = false;
    View()->_names->Show<LoyaltyTableLine>(
        programme.DisplayContext, [&isShaded](LoyaltyTableLine& line, const LoyaltyStatusDisplayData& bonus) {
            // The exchange passes the old value and flips it for the next call: the first line is
            // plain, the second shaded, the third plain again.
            line.Show(bonus.Name, std::exchange(isShaded, !isShaded));
        });
    // The level is also used below as an index into the columns, so levels must count from 0 in
    // the order of Tiers. A level beyond the last column makes at() throw.
    const int own = Data()->Tier().Level;
    const auto columns = View()->_tiers->Show<LoyaltyTierColumn>(
        programme.Tiers, [&](LoyaltyTierColumn& column, const LoyaltyTierData& tier) {
            column.Show(tier, programme.DisplayContext, own);
        });
    // Wait until the columns are in their places. Scroll to the last one and back, so that the player's own tier
    // becomes the first visible one.
    const auto showOwn = [this, columns, own = static_cast<std::size_t>(own)] {
        // The columns and the level are held by value, because a resize can run this long after
        // ShowTiers has returned.
        GetMonoService()->WaitForUpdateFrames(2, WhileAlive([this, columns, own] {
            View()->_mainScroll->SettingUpScroll(static_cast<int>(columns.size()), true);
            // With five tiers and a player at level 2, this shows column 4 and then column 2. The
            // order matters, because the last call decides where the scroll ends.
            for (const auto& column : {columns.back(), columns.at(own)})
                if (column) View()->_mainScroll->ShowRect(*column->GetRect());
        }));
    };
    showOwn();
    // A resize can move the columns, so the player's tier is scrolled into view again.
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe(showOwn));
}

void LoyaltyInfoPopupController::ShowTimeLeft() {
    using std::chrono::days;
    const std::int64_t end = Data()->ShieldExpiresAt;
    const auto left = GetService<ServerTimeService>()->TimeLeft(end);
    // Exactly one day left already counts as the last day. Without an end time, the text in days
    // stays hidden too.
    const bool isLong = end > 0 && left > days{1};
    // The cast drops the started day: 2 days and 23 hours give "2 days", and 1 day and 5 hours
    // give "1 day".
    const auto whole = std::chrono::duration_cast<days>(left).count();
    View()->_daysText->GetObject().SetActive(isLong);
    View()->_daysText->SetText("Your points are safe for " + std::to_string(whole) + (whole == 1 ? " day" : " days"));
    // The countdown gets the real end only when the text in days is hidden, so the two don't both
    // tell the time.
    CountDownTo(View()->_timerText, isLong ? 0 : end, WhileAlive([this] { View()->Close(); }));
}

// A question. A press shows or hides its answer.
class LoyaltyFAQItem final : public BaseEngineBehaviour {
public:
    void Show(const LoyaltyFAQData& data) {
        _questionText->SetText(data.Question);
        _descriptionText->SetText(data.Description);
        // The answer starts hidden, to match the initial value of _isOpen.
        _descriptionText->GetObject().Hide();
    }
    stage::Event<>& OnPress() const { return _button->OnClick; }
    void Turn() {
        _isOpen = !_isOpen;
        // A quick second press can come while the room is still moving. Stop that tween, or two of
        // them would set the same height. It is found by the room, which is the target set below.
        stage::Tween::KillAll(_room.Get());
        // The answer has to be visible during both movements. When closing, it is hidden only
        // after the room has shrunk.
        _descriptionText->GetObject().Show();
        const float height = _descriptionText->PreferredHeight();
        stage::Tween::Value(_isOpen ? 0 : height, _isOpen ? height : 0, _duration,
            [this, height](float shown) {
                _room->SetPreferredSize({-1, shown});
                // The text fades along with the height: with 20 of 80 shown, its alpha is 0.25.
                _descriptionText->SetAlpha(shown / height);
            })
            .SetEase(stage::Ease::OutQuad)
            .SetTarget(_room)
            .OnComplete([this] {
                // The fixed height is needed only during the movement, so both sizes go back to
                // -1.
                _room->SetPreferredSize({-1, -1});
                _descriptionText->GetObject().SetActive(_isOpen);
            });
    }

private:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Text> _questionText, _descriptionText;
    // The space for the answer.
    stage::Ref<stage::LayoutElement> _room;
    // Seconds.
    float _duration = 0.2f;
    bool _isOpen = false;
    STAGE_DESCRIBE(LoyaltyFAQItem, (BaseEngineBehaviour), _button, _questionText, _descriptionText, _room, _duration)
};
STAGE_REGISTER(LoyaltyFAQItem);

class LoyaltyFAQPopupView final : public BasePopupView<> {
public:
    stage::Ref<ShortList> _questions;
    STAGE_DESCRIBE(LoyaltyFAQPopupView, (BasePopupView<>), _questions)
};
REGISTER_SCREEN(LoyaltyFAQPopupView, LoyaltyFAQPopupController);

void LoyaltyFAQPopupController::OnViewLoaded() {
    View()->_questions->Show<LoyaltyFAQItem>(
        GetFeature<LoyaltyFeature>()->FAQData(), [this](LoyaltyFAQItem& item, const LoyaltyFAQData& data) {
            item.Show(data);
            // Each item gets its own double-tap guard. The handler refers to the item itself, so
            // the item must live as long as the subscription.
            Keep(item.OnPress().Subscribe(IgnoringDoubleTaps([&item] { item.Turn(); })));
        });
}

}  // namespace Engine
