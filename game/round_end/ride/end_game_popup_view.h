#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/round_end/ride/end_game_reward.h"
#include "game/round_end/ride/end_game_top_panel_view.h"
#include "game/round_end/ride/end_game_transition.h"
#include "game/round_end/ride/ride_cars_view.h"
#include "game/round_end/ride/ride_speed.h"
#include "game/round_end/ride/street_scenery.h"

namespace Engine {

class EndGamePopupView final : public BasePopupView<> {
public:
    stage::Ref<EndGameTransition> _street;
    stage::Ref<StreetScenery> _scenery;
    stage::Ref<RideSpeed> _speed;
    stage::Ref<stage::Object> fastForwardButton;
    stage::Ref<EndGameTopPanelView> topPanelView;
    stage::Ref<stage::RectTransform> _car;
    // The part of the car that touches the rewards on the street.
    stage::Ref<stage::RectTransform> _bumper;
    stage::Ref<OvertakenCarView> overtakenCarView;
    // The winners on the podium, by place.
    std::vector<stage::Ref<PolePositionView>> topPlayerViews;
    // The view that is copied for each reward on the street.
    stage::Ref<EndGameRewardView> _reward;

    stage::Ref<Transition> doubleXp, _doublePayout;
    stage::Ref<PackageView> _doublePayoutItems;
    // The callouts for happy hours. Each has the name of its happy hour.
    std::vector<stage::Ref<Transition>> timedBoosterCallout;

    // The panel with the player's prizes. The player can leave the ride only with the button on this panel.
    stage::Ref<stage::RectTransform> _claimPanel;
    stage::Ref<stage::Text> _title;
    TextFormatter _placeTitle;
    stage::Ref<PackageView> _items;
    stage::Ref<stage::Object> _nothingWon;
    stage::Ref<ExtendedButton> _claimBtn;

    // Seconds. `delayBeforePayoutsAppear`: the pause after the car has collected the rewards, and again after the
    // player's bingos. `_effectDuration`: the time in which a double payout is counted up.
    float delayBeforePayoutsAppear = 0.7f, _effectDuration = 0.5f;

    STAGE_DESCRIBE(EndGamePopupView, (BasePopupView<>), _street, _scenery, _speed, fastForwardButton, topPanelView,
        _car, _bumper, overtakenCarView, topPlayerViews, _reward, doubleXp, _doublePayout, _doublePayoutItems,
        timedBoosterCallout, _claimPanel, _title, _placeTitle, _items, _nothingWon, _claimBtn, delayBeforePayoutsAppear,
        _effectDuration)
};

}  // namespace Engine
