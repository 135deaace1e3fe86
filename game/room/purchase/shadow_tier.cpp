#include "game/room/purchase/shadow_tier.h"

#include "framework/ui/shown.h"
#include "game/boosters/double_achievement_feature.h"
#include "game/boosters/happy_hour_popup.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/room.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/purchase/shadow_tier_view.h"
#include "game/round/room_feature.h"
#include "game/round/shadow_tier_feature.h"
#include "game/sagas/saga_feature.h"

namespace Engine {

STAGE_REGISTER(ShadowTierView);

namespace {

constexpr const char* Guide = "shadowtier";

// Shows those of a list for which this is true of their index.
template <class IsShown>
void ShowWhere(const std::vector<stage::Ref<stage::Object>>& objects, IsShown isShown) {
    for (std::size_t i = 0; i < objects.size(); ++i) objects[i]->SetActive(isShown(static_cast<int>(i)));
}

}  // namespace

void ShadowTierView::Show(int chosen, int highest, int tiersOfRoom) {
    const auto fill = [tiersOfRoom](const stage::Ref<stage::Image>& bar, int tier) {
        if (bar) bar->SetFillAmount(static_cast<float>(tier + 1) / static_cast<float>(tiersOfRoom));
    };
    fill(_barOn, chosen);
    fill(_barOff, highest);
    _chosen = chosen;
    const auto isChosen = [chosen](int tier) { return tier == chosen; };
    ShowWhere(_tiers, [tiersOfRoom](int tier) { return tier < tiersOfRoom; });
    ShowWhere(_progressParticles, isChosen);
    ShowWhere(_quibbs, isChosen);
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
    ShowHappyHour();
    Refresh();
    GetFeature<TooltipFeature>()->ShowTooltip(
        {.TooltipId = "newlobby_shadowtier", .HighlightedElements = {View()->GetRect()}, .ParentName = Guide},
        tiers->GetCurrentTier() >= 2 || tiers->CanIncreaseTier());
}

void ShadowTierController::Refresh() {
    const auto tiers = GetFeature<ShadowTierFeature>();
    const auto* const room = GetFeature<RoomFeature>()->Data()->GcContinentRoom;
    const int tier = tiers->GetCurrentTier();
    const int tiersOfRoom = room ? room->MaxShadowTier : 1;
    // Where there is nothing to choose, a newcomer need not wonder about it.
    View()->GetObject().SetActive(tiersOfRoom > 1);
    View()->SetCanIncrease(tiers->CanIncreaseTier());
    View()->MinusButton()->SetInteractable(tier > 1);
    View()->Show(tier - 1, tiers->PreMaxShadowTier(), tiersOfRoom);
    tiers->SetLastShadowTier(tier);
}

std::shared_ptr<TimedBoosterUser> ShadowTierController::FindHappyHour() const {
    const int room = GetFeature<RoomFeature>()->Data()->RoomId;
    const auto boosters = GetFeature<TimedBoosterFeature>();
    const auto sagas = GetFeature<SagaFeature>();
    const std::shared_ptr<TimedBoosterUser> inOrder[] = {
        sagas->IsSaga() ? boosters->TryGetSagaBooster(*sagas->CurrentTrack()) : nullptr,
        boosters->RoomDiscounts().TryGetActiveByRoom(room),
        boosters->GameSummery().TryGetFirst(),
        GetFeature<DoubleAchievementFeature>()->TryGetRoomBooster(room),
    };
    const auto runs = [](const auto& booster) { return booster && booster->IsActive(); };
    const auto first = std::ranges::find_if(inOrder, runs);
    return first == std::end(inOrder) ? nullptr : *first;
}

void ShadowTierController::ShowHappyHour() {
    const auto booster = FindHappyHour();
    const auto boosters = GetFeature<TimedBoosterFeature>();
    View()->ShowInfo(booster ? ShadowTierInfoState::HappyHour : ShadowTierInfoState::Description);
    View()->ShowDoubleChests(
        booster && (boosters->GameSummery().HasDoubleChestsHH() || booster->DefaultAsset() == "DoubleChests"));
    _explanation.End();
    if (!booster) return;
    boosters->LoadIcon(booster->DefaultAsset(), WhileAlive([this](const Result<stage::Sprite>& icon) {
        if (View()->HappyHourIcon() && icon.Success()) View()->HappyHourIcon()->SetSprite(icon.SharedData());
    }));
    if (const auto& button = View()->HappyHourButton())
        _explanation = button->OnClick.Subscribe(
            [this, booster] { HappyHourPopupController::Show(*GetServiceResolver(), booster); });
    // Another may go on.
    _happyHour.Show(booster, View()->HappyHourTimer(), [this] { ShowHappyHour(); });
}

void ShadowTierController::OnChildrenDisposed() {
    _happyHour.Stop();
    GetFeature<TooltipFeature>()->StopCursorGuide(Guide, false);
}

}  // namespace Engine
