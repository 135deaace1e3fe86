/*
 * Scrolls a road past the player's car and pays out prizes as the car reaches them. OnViewLoaded
 * measures the road, puts the prizes that are still ahead beside it and moves the scenery to the
 * starting point. ShowRewards attaches the claimed rewards to those prizes in order, and
 * SetProgress moves the road and collects the reward of each prize reached. ShowRewards has to run
 * first: a prize is marked complete when the car passes it, and no reward is attached to it after
 * that.
 */
#include "game/race/screens/card_minigame_tier.h"

#include <cmath>

#include "framework/ui/sound_service.h"
#include "game/cars/car_avatar.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/race/card_minigame_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/motion/tween.h"

namespace Engine {

// A prize beside the road.
class CardMinigameMilestoneView final : public BaseView<> {
public:
    const stage::Ref<PackageView>& Reward() const { return _reward; }
    void Hop() {
        constexpr float Height = 60;
        const auto& body = _body;
        stage::Tween::Sequence()
            .Append(stage::Tween::MoveAnchoredY(body, Height, 0.14f).SetEase(stage::Ease::OutQuad))
            .Append(stage::Tween::MoveAnchoredY(body, 0, 0.12f).SetEase(stage::Ease::InQuad))
            .Call([this] {
                for (const auto& part : _leaving) part->Hide();
            })
            .SetTarget(this);
    }

    float NormalizedProgressRequired = 0;
    // Set when the car reaches the prize and not cleared if progress goes back, so that a prize
    // can't be paid twice.
    bool IsComplete = false;
    // The reward that the server has granted, until the car passes it. Null for prizes that aren't won yet.
    std::shared_ptr<PendingReward> Pending;

private:
    stage::Ref<PackageView> _reward;
    stage::Ref<stage::RectTransform> _body;
    // Parts that disappear when the prize is collected.
    std::vector<stage::Ref<stage::Object>> _leaving;

    STAGE_DESCRIBE(CardMinigameMilestoneView, (BaseView<>), _reward, _body, _leaving)
};
STAGE_REGISTER(CardMinigameMilestoneView);

// A text such as "+5" that rises from a collected prize.
class CardMinigameClaimCounterView final : public BaseView<> {
public:
    // The text stays opaque for about 0.73 seconds and fades during the last 0.37, so the fade
    // ends together with the climb of 1.1 seconds. The end of the fade destroys the view, so each
    // copy can rise once.
    void Rise(std::int64_t amount) {
        constexpr float Seconds = 1.1f, Way = 170;
        _valueText->SetText(_valuePrefix + std::to_string(amount));
        const stage::Vector2 place = GetRect()->AnchoredPosition();
        stage::Tween::MoveAnchoredY(GetRect(), place.y + Way, Seconds).SetEase(stage::Ease::OutCubic);
        stage::Tween::Fade(_valueText, 0, Seconds / 3).SetDelay(Seconds * 2 / 3).OnComplete([this] { DestroyView(); });
    }

private:
    stage::Ref<stage::Text> _valueText;
    std::string _valuePrefix = "+";

    STAGE_DESCRIBE(CardMinigameClaimCounterView, (BaseView<>), _valueText, _valuePrefix)
};
STAGE_REGISTER(CardMinigameClaimCounterView);

struct CardMinigameTierLayer {
    stage::Ref<stage::RectTransform> Target;
    // How fast the layer moves. Distant layers are slower.
    float ParalaxMultiplier = 1;
    // Whether TileObject is repeated along the whole road.
    bool Stretch = false;
    stage::Ref<stage::RectTransform> TileObject;
    STAGE_DESCRIBE(CardMinigameTierLayer, (), Target, ParalaxMultiplier, Stretch, TileObject)
};

struct CardMinigameTierStaticObject {
    stage::Ref<stage::RectTransform> Target;
    float PositionOnTrack = 1;
    STAGE_DESCRIBE(CardMinigameTierStaticObject, (), Target, PositionOnTrack)
};

class CardMinigameTierView final : public BaseView<const CardMinigameModel> {
public:
    // Chooses the length of the road so that the first stop is at the marker in the template.
    void InitLayers(const CardMinigameStopModel& firstStop) {
        // With the marker at x = 600 and a first stop at 0.25, the road is 2400 long, and 0.25 *
        // 2400 brings that stop back to 600. The first stop must lie beyond 0, because its
        // progress is the divisor.
        _totalWidth = _firstMilestonePosition->AnchoredPosition().x / firstStop.NormalizedProgressRequired;
        _firstMilestonePosition->GetObject().Hide();
        _milestonePrefab->GetObject().Hide();
        _claimCounterPrefab->GetObject().Hide();
        for (const CardMinigameTierLayer& layer : _layers)
            if (layer.Stretch && layer.TileObject) Lay(layer);
        for (const CardMinigameTierStaticObject& object : _staticObjects)
            object.Target->SetAnchoredPosition(
                {object.PositionOnTrack * _totalWidth, object.Target->AnchoredPosition().y});
    }

    // Needs the width from InitLayers. Call it in road order, since ShowRewards hands out rewards
    // in the order of _milestones.
    CardMinigameMilestoneView& AddMilestone(const CardMinigameStopModel& stop) {
        stage::Object& copy = _milestonePrefab->GetObject().Clone(&_milestonesContainer->GetObject());
        auto& milestone = *copy.Find<CardMinigameMilestoneView>();
        milestone.NormalizedProgressRequired = stop.NormalizedProgressRequired;
        milestone.GetRect()->SetAnchoredPosition(
            {stop.NormalizedProgressRequired * _totalWidth, milestone.GetRect()->AnchoredPosition().y});
        copy.Show();
        _milestones.push_back(&milestone);
        return milestone;
    }

    // Moves the scenery so that the car is at this point of the tier. Returns the stops that the car has passed on the
    // way.
    std::vector<stage::Ref<CardMinigameMilestoneView>> SetProgress(float part) {
        // On a road of 2400, a part of 0.5 puts a layer with multiplier 1 at -1200 and one with
        // multiplier 0.5 at -600. The position depends on part alone, not on earlier calls.
        for (const CardMinigameTierLayer& layer : _layers)
            layer.Target->SetAnchoredPosition(
                {-part * _totalWidth * layer.ParalaxMultiplier, layer.Target->AnchoredPosition().y});
        std::vector<stage::Ref<CardMinigameMilestoneView>> passed;
        // The exchange runs only for prizes that have been reached, and returns the old flag, so
        // each prize is reported once. A large step can report several prizes together.
        for (const auto& milestone : _milestones)
            if (milestone->NormalizedProgressRequired <= part && !std::exchange(milestone->IsComplete, true))
                passed.push_back(milestone);
        return passed;
    }

    void CountUp(const CardMinigameMilestoneView& milestone, std::int64_t amount) {
        stage::Object& copy = _claimCounterPrefab->GetObject().Clone(&_milestonesContainer->GetObject());
        auto& counter = *copy.Find<CardMinigameClaimCounterView>();
        counter.GetRect()->SetAnchoredPosition(
            {milestone.GetRect()->AnchoredPosition().x, counter.GetRect()->AnchoredPosition().y});
        copy.Show();
        counter.Rise(amount);
    }

    const std::vector<stage::Ref<CardMinigameMilestoneView>>& Milestones() const { return _milestones; }

    stage::Ref<stage::RectTransform> _carContainer;
    // The prize below the arch, at the end of the tier.
    stage::Ref<PackageView> _finishReward;
    // Despite its name, the number of seconds that the car takes for the whole tier.
    float Speed = 10;

private:
    void Lay(const CardMinigameTierLayer& layer) const {
        const stage::RectTransform& tile = *layer.TileObject;
        const float width = tile.Size().x;
        // For a road of 2400, a multiplier of 1, a buffer of 2000 and tiles of 1000, this is
        // ceil(4.4) = 5. The loop starts at 1 because the template is the first tile, so four
        // copies are added.
        const auto count = static_cast<int>(std::ceil((_totalWidth * layer.ParalaxMultiplier + _widthBuffer) / width));
        for (int i = 1; i < count; ++i)
            tile.GetObject()
                .Clone(tile.GetObject().Parent())
                .GetRect()
                ->SetAnchoredPosition(
                    {tile.AnchoredPosition().x + width * static_cast<float>(i), tile.AnchoredPosition().y});
    }

    std::vector<CardMinigameTierLayer> _layers;
    std::vector<CardMinigameTierStaticObject> _staticObjects;
    stage::Ref<stage::RectTransform> _milestonesContainer, _firstMilestonePosition;
    stage::Ref<CardMinigameMilestoneView> _milestonePrefab;
    stage::Ref<CardMinigameClaimCounterView> _claimCounterPrefab;
    // How far the road continues after the arch.
    float _widthBuffer = 2000;

    std::vector<stage::Ref<CardMinigameMilestoneView>> _milestones;
    // The length of the road. It is 0 until InitLayers has run, and AddMilestone, SetProgress and
    // Lay depend on it.
    float _totalWidth = 0;

    STAGE_DESCRIBE(CardMinigameTierView, (BaseView<const CardMinigameModel>), _carContainer, _finishReward, Speed,
        _layers, _staticObjects, _milestonesContainer, _firstMilestonePosition, _milestonePrefab, _claimCounterPrefab,
        _widthBuffer)
};
REGISTER_SCREEN(CardMinigameTierView, CardMinigameTierController);

// An Index of 0 gives "_Tier1", the same ending as in DefaultAssetName.
std::string CardMinigameTierController::ConfigAssetName() const {
    return Data()->Config->AssetName + "_Tier" + std::to_string(Data()->GetCurrentTier().Index + 1);
}

std::string CardMinigameTierController::DefaultAssetName() const { return Data()->Config->AssetName + "_Tier1"; }

void CardMinigameTierController::OnViewLoaded() {
    const CardMinigameTierModel& tier = Data()->GetCurrentTier();
    const auto inventory = GetService<InventoryBingoService>();
    View()->InitLayers(tier.FirstMilestone());
    for (const CardMinigameStopModel& stop : tier.Milestones) {
        const pellavo::Items prize = ItemsAggregator::Aggregate(*stop.Items);
        // A stop of another type uses the package below the arch. Milestones that were passed
        // earlier aren't added, so the first view in Milestones() is the next prize to reach.
        if (stop.Type != CardMinigameStopType::milestone) inventory->Display(prize, *View()->_finishReward);
        else if (Data()->Progress < static_cast<float>(stop.ProgressRequired))
            inventory->Display(prize, *View()->AddMilestone(stop).Reward());
    }
    // This calls the view directly and ignores the stops it returns, so opening the screen causes
    // no hop, sound or payout.
    View()->SetProgress(Data()->GetCurrentTierNormalizedProgress());
    _car = Create<CarAvatarController>();
    _car->Init({}, View()->_carContainer, {.Animation = CarAvatarAnimation::idle});
}

// Pairs rewards and prizes that aren't complete by their order. With three rewards and a completed
// tier, two go beside the road and the third is left out; if the tier isn't complete, all three go
// there. A prize that gets no reward keeps a null Pending.
void CardMinigameTierController::ShowRewards(const CardMinigameClaim& claim) {
    auto reward = claim.Rewards.begin();
    for (const auto& milestone : View()->Milestones()) {
        if (milestone->IsComplete) continue;
        // If the tier is complete, its last reward is shown below the arch, not beside the road.
        if (reward == claim.Rewards.end() || (claim.IsTierComplete && std::next(reward) == claim.Rewards.end())) return;
        (*reward)->ShowIn(*milestone->Reward(), ItemsAggregator::Aggregate((*reward)->Items()));
        milestone->Pending = *reward++;
    }
}

void CardMinigameTierController::SetProgress(float part) {
    for (const auto& milestone : View()->SetProgress(part)) {
        const auto& rows = milestone->Reward()->Pairs();
        // Only the first row's amount rises, even if the prize has more rows.
        if (!rows.empty()) View()->CountUp(*milestone, rows.front()->Amount());
        milestone->Hop();
        GetSoundService()->LoadAndPlaySound("sfx_race_lantern");
        // Taking the reward out of Pending before collecting it ensures that it is collected once.
        // A prize without a reward still hops and plays its sound.
        if (const auto reward = std::exchange(milestone->Pending, nullptr)) reward->Collect(*this);
    }
}

void CardMinigameTierController::SetDriving(bool isDriving) {
    if (isDriving) GetSoundService()->LoadAndPlaySound("sfx_race_engine");
    _car->PlayAnimation(isDriving ? CarAvatarAnimation::street : CarAvatarAnimation::idle);
}

// Expects a distance, not a place: driving from 0.5 to 0.75 is 0.25, or 2.5 seconds at the default
// Speed of 10.
float CardMinigameTierController::Duration(float part) const { return View()->Speed * part; }

}  // namespace Engine
