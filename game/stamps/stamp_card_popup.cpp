/*
 * Fills the stamp card popup and sees that the reward of a full card is claimed. Init has to hand
 * over the stamp counts and the letter id before the view loads, since OnViewLoaded picks the
 * visible button by the id and ShowStamps builds the places from the counts. SplitStamps works out
 * which places have a stamp at once and which get a falling one. A letter id that isn't empty
 * means that a reward is still to be claimed, so both the button and OnPreClose empty it as they
 * send the claim.
 */
#include "game/stamps/stamp_card_popup.h"

#include <algorithm>

#include "framework/ui/widgets/timer_text.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/session/server_countdown.h"
#include "game/stamps/stamp_card_feature.h"
#include "game/stamps/stamp_view.h"
#include "protocol/sharedPunchcard.pb.h"
#include "stage/assets/wired_event.h"

namespace Engine {

class StampCardMainPopupView final : public BasePopupView<> {
public:
    // The lines of the card, and the place for a stamp, which is copied into each line as often as needed.
    std::vector<stage::Ref<stage::Object>> _lines;
    stage::Ref<StampView> _place;
    stage::Ref<stage::Text> _count;
    stage::Ref<TimerText> _timer;
    stage::Ref<PackageView> _reward;
    // The first button closes the popup. On a full card it is replaced by the second one, which claims the reward.
    stage::Ref<ExtendedButton> _actionButton;
    stage::Ref<ClaimButton> _claimButton;
    // Seconds from one falling stamp to the next.
    float _justStampedElementDelaySeconds = 0.2f;
    // Raised when the last stamp of a full card is in place.
    stage::WiredEvent<> _onFull;

    STAGE_DESCRIBE(StampCardMainPopupView, (BasePopupView<>), _lines, _place, _count, _timer, _reward, _actionButton,
        _claimButton, _justStampedElementDelaySeconds, _onFull)
};
REGISTER_SCREEN(StampCardMainPopupView, StampCardMainPopupController);

// With ten places, the upper line gets 10 / 2 + 1 = 6 and the lower one 4. For 4 old and 4 new
// stamps, the upper line takes the 4 old and 2 new ones, and the lower line the other 2. For 7 old
// and 1 new, the upper line is full, and the lower one has 1 old and 1 new.
std::vector<StampLine> SplitStamps(int required, int stamped, int justStamped) {
    const int top = required / 2 + 1, bottom = required - top, all = stamped + justStamped;
    if (all >= required) return {{top, 0, top, 0}, {bottom, 0, bottom, top - 1}};
    if (all <= top) return {{top, stamped, justStamped, 0}, {bottom, 0, 0, 0}};
    if (stamped > top) return {{top, top, 0, 0}, {bottom, stamped - top, justStamped, 0}};
    return {{top, stamped, top - stamped, 0}, {bottom, 0, all - top, all - top - 1}};
}

void StampCardMainPopupController::Init(int stamped, int justStamped, std::string letterId) {
    _stamped = stamped;
    _justStamped = justStamped;
    _letterId = std::move(letterId);
}

void StampCardMainPopupController::OnViewLoaded() {
    const auto view = View();
    const pellavo::Punchcard& card = GetFeature<StampCardFeature>()->Card();
    GetService<InventoryBingoService>()->Display(card.reward().items(), *view->_reward);
    // When the time is up, the popup closes by itself unless it holds a letter, so a reward that
    // waits for the button stays on the screen.
    CountDownTo(view->_timer, card.endsat(), WhileAlive([this] {
        if (_letterId.empty()) View()->Close();
    }));
    view->_actionButton->GetObject().SetActive(_letterId.empty());
    view->_claimButton->GetObject().SetActive(!_letterId.empty());
    Keep(view->_actionButton->OnClick.Subscribe([this] { View()->Close(); }));
    Keep(view->_claimButton->WhenPressed(
        *this, *view->_reward,
        [this](RewardCallback onAnswer) {
            // Emptied before the request goes out, so that closing the popup while the answer is
            // pending doesn't claim a second time.
            const std::string id = std::exchange(_letterId, {});
            GetFeature<StampCardFeature>()->Claim(
                id, InAnyCase([this, id, onAnswer = std::move(onAnswer)](const auto& reward) {
                    // After a refusal the id comes back, so that the reward can be requested
                    // again.
                    if (!reward) _letterId = id;
                    onAnswer(reward);
                }));
        },
        [this] { View()->Close(); }));
    ShowStamps();
}

void StampCardMainPopupController::ShowStamps() {
    const auto view = View();
    const int required = GetFeature<StampCardFeature>()->Card().punchcountrequired();
    view->_count->SetText(std::to_string(_stamped + _justStamped) + "/" + std::to_string(required));
    const auto lines = SplitStamps(required, _stamped, _justStamped);
    int number = 0;
    // The view needs an entry in _lines for each of the two lines that SplitStamps returns.
    for (std::size_t i = 0; i < lines.size(); ++i)
        for (int place = 0; place < lines[i].Places; ++place) {
            StampView& stamp = *view->_place->GetObject().Clone(view->_lines[i].Get()).Find<StampView>();
            stamp.GetObject().Show();
            stamp.SetNumber(++number);
            // Take 6 places, 2 old stamps, 3 new ones and no initial delay: places 0 and 1 are
            // negative here and on at once, places 2 to 4 give 0 to 2 and fall after 0, 0.2 and
            // 0.4 seconds, and place 5 gets no stamp.
            const int falling = place - lines[i].Stamped;
            if (falling < 0) stamp.SetOn(true);
            else if (falling < lines[i].JustStamped)
                GetTimerService()->StartTimer(
                    view->_justStampedElementDelaySeconds * static_cast<float>(falling + lines[i].InitialDelay),
                    WhileAlive([stamp = stage::Ref<StampView>(&stamp)] {
                        if (stamp) stamp->SwitchOn({});
                    }),
                    TimeMode::RealTime);
        }
    if (_stamped + _justStamped < required) return;
    // With ten places and 0.2 seconds between stamps, the event comes after 2 seconds.
    GetTimerService()->StartTimer(view->_justStampedElementDelaySeconds * static_cast<float>(required),
        WhileAlive([view] {
            if (view) view->_onFull.Raise();
        }),
        TimeMode::RealTime);
}

// Claims the reward of a full card, even if the player closes the popup without pressing the button for that.
void StampCardMainPopupController::OnPreClose() {
    if (!_letterId.empty()) GetFeature<StampCardFeature>()->Claim(std::exchange(_letterId, {}), {});
}

}  // namespace Engine
