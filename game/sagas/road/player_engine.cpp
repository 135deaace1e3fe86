/*
 * Moves the locomotive along the rails and keeps its level and jigsaw progress up to date.
 * PlaceOnRails computes height and tilt for one position, and Ride applies it to each value of a
 * tween. The controller's Refresh fills in the numbers again when the stop, the player's items or
 * their level change.
 */
#include "game/sagas/road/player_engine.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "framework/logs/debugger.h"
#include "game/catalogue/collection.h"
#include "game/collections/collectible_item_feature.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/bingo_actions.h"
#include "stage/motion/tween.h"

namespace Engine {

REGISTER_SCREEN(PlayerView, PlayerController);

namespace {

// The distance from the middle of the locomotive to each of its axles.
constexpr float ToAxle = 100;

// Counts different pieces, not copies: with the amounts 2, 0, 1, 0 and 3 for five pieces, the
// result is 3 of 5.
CollectibleCount CountCollectibles(const CollectibleDictionary& owned, const SagaEpisode& episode) {
    const auto* const collection = episode.Track->Collection;
    const auto* const pieces = collection ? collection->Collectibles.Find(episode.RollingGroup) : nullptr;
    if (!pieces) {
        Debugger::LogError("[Controller][Saga] Failed to find episode id in gcCollection.Collectibles",
            "Id Episode: " + std::to_string(episode.RollingGroup) + " Track: " + episode.Track->AssetName);
        // One of one, so that the progress bar doesn't get a maximum of zero.
        return {1, 1};
    }
    return {static_cast<int>(std::ranges::count_if(*pieces, [&](const auto* piece) { return owned[piece->Id] > 0; })),
        static_cast<int>(pieces->size())};
}

}  // namespace

// Both axles stand on the rails, so the locomotive tilts with them.
void PlayerView::PlaceOnRails(const TrackConfiguration& track, float x) {
    // With the rear axle at height 10 and the front one at 30, the middle is at 20, and the tilt
    // is atan2(20, 200), about 5.7 degrees.
    const float rear = track.RailHeightAt(x - ToAxle), front = track.RailHeightAt(x + ToAxle);
    GetRect()->SetAnchoredPosition({x, (rear + front) / 2});
    GetRect()->SetRotation(std::atan2(front - rear, 2 * ToAxle) * 180 / std::numbers::pi_v<float>);
}

void PlayerView::Ride(const TrackConfiguration& track, float x, float seconds, std::function<void()> onThere) {
    // A ride that is still going on would fight with the new one over the position. The new ride
    // starts wherever the locomotive is now. `track` is captured by reference and must outlive the
    // ride.
    Tweens().KillAllTweens();
    Tweens().Register(stage::Tween::Value(
        GetRect()->AnchoredPosition().x, x, seconds, [this, &track](float x) { PlaceOnRails(track, x); })
                          .SetEase(stage::Ease::InOutSine)
                          .SetTarget(this)
                          .OnComplete(std::move(onThere)));
}

void PlayerView::SetPieces(const CollectibleCount& pieces) {
    _progressBar->SetProgress(static_cast<float>(pieces.current), static_cast<float>(pieces.max));
}

void PlayerController::OnViewLoaded() {
    View()->Picture()->ShowOwn();
    Keep(View()->Button()->OnClick.Subscribe(
        [this] { GetService<IActionService>()->RunAction(BingoActions::ShowPassportPopup); }));
    Keep(
        GetFeature<CollectibleItemFeature>()->OnItemUpdate.Subscribe([this](const IItemAmountFeature&) { Refresh(); }));
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { Refresh(); }));
}

void PlayerController::InjectData(std::shared_ptr<EpisodeData> data) {
    BaseViewController::InjectData(std::move(data));
    if (ViewLoaded()) Refresh();
}

void PlayerController::Refresh() {
    // The events subscribed to in OnViewLoaded can arrive before there is a stop to count pieces
    // for.
    if (!Data()) return;
    View()->SetLevel(GetFeature<UserLevelFeature>()->Userlevel());
    View()->SetPieces(CountCollectibles(GetFeature<CollectibleItemFeature>()->UserCollectibles(), *Data()->Episode));
}

}  // namespace Engine
