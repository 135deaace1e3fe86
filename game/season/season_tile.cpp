// The lobby tile that opens the season pass. Season points fly there.
#include <algorithm>

#include "framework/ui/view_controller.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/lobby/lobby_tile.h"
#include "game/season/highway_pass_feature.h"

namespace Engine {

class HighwayPassButtonView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    stage::Ref<stage::Transform> _currencyAnimationContainer;
    STAGE_DESCRIBE(HighwayPassButtonView, (SubView<>), _tile, _currencyAnimationContainer)
};

// Refresh derives the whole tile from the feature's present state, so it can run again after any
// update. The tile keeps no copy of the season.
class HighwayPassButtonController final : public BaseViewController<HighwayPassButtonView> {
    void OnViewLoaded() override {
        const auto feature = GetFeature<HighwayPassFeature>();
        Keep(feature->OnActiveSeasonUpdated.Subscribe([this] { Refresh(); }));
        Keep(View()->_tile->OnPress().Subscribe([feature] { feature->ShowMainPopup(); }));
        Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(ItemType::HighwayPassPoints,
            {.TargetTransform = View()->_currencyAnimationContainer, .ViewTransform = View()->GetRect()}));
        // The subscription only reports later updates, so show the state that exists already.
        Refresh();
    }

    void Refresh() {
        const auto feature = GetFeature<HighwayPassFeature>();
        // The loaded check also protects the lines below, which use CurrentSeason without testing
        // it for null. A season whose time is up hides the tile, even if prizes are left.
        const bool isOpen = feature->IsEnabled() && feature->IsCurrentSeasonLoaded() && feature->TimeLeft() > 0;
        View()->_tile->SetShown(isOpen);
        if (!isOpen) return;
        View()->_tile->CountDownTo(feature->CurrentSeason()->EndsAt());
        const HighwayPassSeason& season = *feature->CurrentSeason();
        // Counts prizes, not levels: if two lanes can be claimed at level 3 and one at level 4,
        // the badge shows 3.
        std::int64_t prizes = 0;
        for (const int level : season.Levels())
            prizes += std::ranges::count_if(
                HighwayPassSeason::Lanes, [&](HighwayPassSeason::Lane lane) { return season.CanClaim(level, lane); });
        // Show the number of prizes even if another tile is the one that calls for the player's attention.
        View()->_tile->SetBadge(prizes);
        // Cancel explicitly, because an earlier Refresh may have requested attention for prizes
        // that are claimed by now.
        if (season.HasAvailableRewards()) View()->_tile->RequestAttention(AttentionReason::SeasonReward);
        else View()->_tile->CancelAttention();
        // Reached only while the tile is shown, since the tooltip highlights the tile itself. The
        // last argument is false while the tutorial restricts the rooms.
        GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "highway_lobby_button",
                                                      .Priority = 1,
                                                      .HighlightedElements = {View()->GetRect()},
                                                      .DisplayOnPopup = false,
                                                      .StateRestriction = true},
            !GetFeature<TutorialFeature>()->ShowOnlyTutorialRooms());
    }
};
REGISTER_SCREEN(HighwayPassButtonView, HighwayPassButtonController);

}  // namespace Engine
