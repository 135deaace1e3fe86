/*
 * Connects the stake buttons to ShadowTierFeature, and draws the chosen tier together with the
 * happy hours of the room. A button only changes the tier in the feature; the view is redrawn when
 * OnTierChanged leads to Refresh. Happy hours take a separate path: ShowHappyHours runs when the
 * view loads, and again when a countdown ends. The paths meet in ShadowTierView, which remembers
 * the chosen tier and whether chests are doubled, so that either can change without the other.
 */
#include "game/room/purchase/shadow_tier.h"

#include <algorithm>
#include <iterator>

#include "framework/ui/shown.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/room.h"
#include "game/guide/tooltip_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/room/purchase/shadow_tier_view.h"
#include "game/round/room_feature.h"
#include "game/round/shadow_tier_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_track_room_rotation_controller.h"

namespace Engine {

STAGE_REGISTER(HappyHourView);
STAGE_REGISTER(ShadowTierView);

namespace {

// Names the tooltip's parent in OnViewLoaded and the guide to stop in OnChildrenDisposed, so both
// must use the same text.
constexpr const char* Guide = "shadowtier";

// Shows each object if isShown(index) returns true, and hides it otherwise.
template <class IsShown>
void ShowWhere(const std::vector<stage::Ref<stage::Object>>& objects, IsShown isShown) {
    // The list's own length sets the range, so lists of different lengths, or empty ones, are
    // fine.
    for (std::size_t i = 0; i < objects.size(); ++i) objects[i]->SetActive(isShown(static_cast<int>(i)));
}

}  // namespace

// With chosen = 1, highest = 2 and tiersOfRoom = 4, _barOn fills to 2/4 and _barOff to 3/4.
// Objects 0 to 3 of _tiers are shown, and the first lock is on index 3. tiersOfRoom is a divisor
// and must not be 0.
void ShadowTierView::Show(int chosen, int highest, int tiersOfRoom) {
    const auto fill = [tiersOfRoom](const stage::Ref<stage::Image>& bar, int tier) {
        if (bar) bar->SetFillAmount(static_cast<float>(tier + 1) / static_cast<float>(tiersOfRoom));
    };
    fill(_barOn, chosen);
    fill(_barOff, highest);
    // Must come before ShowDoubleChests, which compares each tier with _chosen.
    _chosen = chosen;
    const auto isChosen = [chosen](int tier) { return tier == chosen; };
    ShowWhere(_tiers, [tiersOfRoom](int tier) { return tier < tiersOfRoom; });
    ShowWhere(_progressParticles, isChosen);
    ShowWhere(_quibbs, isChosen);
    // Passes the remembered flag back in, so that the sign moves to the newly chosen tier.
    ShowDoubleChests(_hasDoubleChests);
    ShowWhere(_locks, [highest](int tier) { return tier > highest; });
}

void ShadowTierView::SetCanIncrease(bool canIncrease) {
    plusButton->SetInteractable(canIncrease);
    SetShown(_description, canIncrease);
    SetShown(_lockDescription, !canIncrease);
}

void ShadowTierView::ShowDoubleChests(bool shown) {
    _hasDoubleChests = shown;
    ShowWhere(_doubleChests, [this](int tier) { return _hasDoubleChests && tier == _chosen; });
}

void ShadowTierController::OnViewLoaded() {
    const auto tiers = GetFeature<ShadowTierFeature>();
    Keep(View()->MinusButton()->OnClick.Subscribe([tiers] { tiers->DecreaseTier(); }));
    Keep(View()->PlusButton()->OnClick.Subscribe([tiers] { tiers->IncreaseTier(); }));
    Keep(tiers->OnTierChanged.Subscribe([this](bool) { Refresh(); }));
    // At this point the view's chosen tier is still its initial 0. The Refresh that follows puts
    // the sign for doubled chests beside the real one.
    ShowHappyHours();
    Refresh();
    // The condition is false for a player on tier 1 who can't go higher: both buttons are disabled
    // then, so there is nothing to explain.
    GetFeature<TooltipFeature>()->ShowTooltip(
        {.TooltipId = "newlobby_shadowtier", .HighlightedElements = {View()->GetRect()}, .ParentName = Guide},
        tiers->GetCurrentTier() >= 2 || tiers->CanIncreaseTier());
}

void ShadowTierController::Refresh() {
    const auto tiers = GetFeature<ShadowTierFeature>();
    const auto* const room = GetFeature<RoomFeature>()->Data()->GcContinentRoom;
    const int tier = tiers->GetCurrentTier();
    // Without room data this counts as a single tier, which hides the view and keeps the divisor
    // in Show above 0.
    const int tiersOfRoom = room ? room->MaxShadowTier : 1;
    // Hide the choice in rooms with a single stake, so that it doesn't puzzle new players.
    View()->GetObject().SetActive(tiersOfRoom > 1);
    View()->SetCanIncrease(tiers->CanIncreaseTier());
    View()->MinusButton()->SetInteractable(tier > 1);
    // The feature counts the current tier from 1 and the view from 0, so tier 3 becomes index 2.
    // PreMaxShadowTier is passed on unchanged, as an index.
    View()->Show(tier - 1, tiers->PreMaxShadowTier(), tiersOfRoom);
    tiers->SetLastShadowTier(tier);
}

std::vector<std::shared_ptr<TimedBoosterUser>> ShadowTierController::FindHappyHours() const {
    const int room = GetFeature<RoomFeature>()->Data()->RoomId;
    const auto boosters = GetFeature<TimedBoosterFeature>();
    const auto sagas = GetFeature<SagaFeature>();
    // The order is the priority, because only the first usable entry is taken: the room's
    // discount, then the active boosters by expiration, then the double achievement. Entries may
    // be null; hasSign skips them.
    std::vector<std::shared_ptr<TimedBoosterUser>> others{boosters->RoomDiscounts().TryGetActiveByRoom(room)};
    for (const auto& booster : boosters->GameSummery().GetAllActiveSortedByExpiration()) others.push_back(booster);
    others.push_back(GetFeature<DoubleAchievementFeature>()->TryGetRoomBooster(room));
    std::vector<std::shared_ptr<TimedBoosterUser>> found;
    const auto hasSign = [&](const auto& booster) {
        return booster && booster->IsActive() && boosters->HasIcon(*booster);
    };
    // CurrentTrack is used only in a saga, and a track without a rotation controller adds nothing.
    // The saga's booster goes in first, so it gets the first view.
    if (const auto rotation = sagas->IsSaga() ? sagas->CurrentTrack()->RoomRotationController() : nullptr)
        if (auto booster =
                boosters->TryGetSagaBooster(rotation->CurrentCycle.ComplementaryTimedBoosters, rotation->NextCycleAt);
            hasSign(booster))
            found.push_back(std::move(booster));
    if (const auto first = std::ranges::find_if(others, hasSign); first != others.end()) found.push_back(*first);
    return found;
}

void ShadowTierController::ShowHappyHours() {
    const auto running = FindHappyHours();
    const auto boosters = GetFeature<TimedBoosterFeature>();
    View()->ShowInfo(running.empty() ? ShadowTierInfoState::Description : ShadowTierInfoState::HappyHour);
    const auto doublesChests = [](const auto& booster) { return booster->DefaultAsset() == "DoubleChests"; };
    // Asks GameSummery as well, because FindHappyHours returns at most two boosters and may have
    // left out the one that doubles chests.
    View()->ShowDoubleChests(!running.empty() && (boosters->GameSummery().HasDoubleChestsHH() ||
                                                     std::ranges::any_of(running, doublesChests)));
    const auto& views = View()->HappyHours();
    // One countdown belongs to each view, at the same index. A happy hour beyond the last view
    // isn't shown.
    _countdowns.resize(views.size());
    for (std::size_t i = 0; i < views.size(); ++i) {
        const auto& view = views[i];
        view->GetObject().SetActive(i < running.size());
        // Stop the countdown of a hidden view too, or the one for an earlier booster could go on
        // running.
        _countdowns[i].Stop();
        if (i >= running.size()) continue;
        const auto& booster = running[i];
        // The view is checked inside the callback, since it may be gone when the icon arrives. If
        // loading fails, the sprite stays as it was.
        boosters->LoadIcon(booster->DefaultAsset(), [view](const Result<stage::Sprite>& icon) {
            if (view && icon.Success()) view->_icon->SetSprite(icon.SharedData());
        });
        // Look for happy hours again when this one has ended: another may still be active.
        _countdowns[i].Show(booster, view->_timer, [this] { ShowHappyHours(); });
    }
}

// The countdowns' callbacks capture this controller and use its view, so they must not run on
// after the children are disposed.
void ShadowTierController::OnChildrenDisposed() {
    for (BoosterCountdown& countdown : _countdowns) countdown.Stop();
    GetFeature<TooltipFeature>()->StopCursorGuide(Guide, false);
}

}  // namespace Engine
