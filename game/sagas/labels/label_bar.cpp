/*
 * Shows the progress of one square minigame and animates it when tokens land. FindMiniGame takes
 * the minigame from the active room or, without one, from the current track, and registers the
 * view as the target of its tokens. From then on, inventory changes set the bar at once through
 * SetProgress, while landings add to the queue in _waiting, which StartNextAnimation plays one
 * entry at a time. _prevProgress holds what the bar shows at rest, and the next animation starts
 * from it.
 */
#include "game/sagas/labels/label_bar.h"

#include <algorithm>

#include "framework/ui/into_image.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/package.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/round/room_feature.h"
#include "game/sagas/labels/label_popups.h"
#include "game/sagas/saga_feature.h"
#include "stage/motion/tween.h"
#include "stage/system/numbers.h"

namespace Engine {

STAGE_REGISTER(LabelCountView);
REGISTER_SCREEN(SagaMiniGameProgressView, SagaMinigameProgressController);

void LabelCountView::SetProgress(float current, std::int64_t total) {
    // A total of 0 counts as 1, which avoids a division by zero. The fill stops at 1, but the text
    // isn't capped: 9 of 8 gives a full bar and "9/8".
    _progressBar->SetFillAmount(std::min(current / static_cast<float>(std::max<std::int64_t>(total, 1)), 1.0f));
    // An animation passes fractions, so the text rounds them: 4.5 becomes 4 and 5.5 becomes 6.
    _progressText->SetText(std::to_string(stage::ToInteger<std::int64_t>(stage::RoundHalfToEven(current))) +
                           _progressDelimiter + std::to_string(total));
}

void SagaMinigameProgressController::OnViewLoaded() {
    const auto rooms = GetFeature<RoomFeature>();
    Keep(GetFeature<SagaFeature>()->OnTrackChanged.Subscribe([this] { FindMiniGame(); }));
    Keep(rooms->OnRoomStateChanged.Subscribe(
        [this](RoomSubState state) { View()->_button->SetInteractable(state != RoomSubState::Game); }));
    const auto inventory = GetService<InventoryBingoService>();
    for (const ItemType type : {ItemType::MinigameMegaRewardProgressToken, ItemType::MinigameToken})
        Keep(inventory->Subscribe(type, [this](const IItemAmountFeature&) { SetProgress(); }));
    Keep(View()->_button->OnClick.Subscribe([this] { OpenPopup(); }));
    View()->_button->SetInteractable(!rooms->IsActiveRoom() || rooms->CurrentRoomSubState() != RoomSubState::Game);
    FindMiniGame();
}

void SagaMinigameProgressController::FindMiniGame() {
    const auto rooms = GetFeature<RoomFeature>();
    const GameContentSagaTrack* const track = GetFeature<SagaFeature>()->CurrentTrack();
    const int roomOfTrack = track && track->Room ? track->Room->Id : 0;
    const int room = rooms->IsActiveRoom() ? rooms->Data()->RoomId : roomOfTrack;
    // Hide this view in rooms that don't belong to a saga. Another medal shows the minigame tokens of these rooms.
    const bool isElsewhere = rooms->IsActiveRoom() && !rooms->Data()->IsSaga;
    const auto* const found =
        isElsewhere ? nullptr : GetFeature<SagaSquareMiniGameFeature>()->TryGetSquareMiniGame(room);
    View()->GetObject().SetActive(found != nullptr);
    // The result is stored even if it is null. If it is the same as before, stop here, or a mere
    // change of track or room would register the target again and reset the bar.
    if (std::exchange(_squareMiniGame, found) == found || !found) return;
    GetFeature<SquareMinigameFeature>()->GetTokenNormalSprite(found->TokenId, IntoImage(View()->_tokenProgress));
    _target = GetFeature<TokenTargets>()->Register(found->TokenId, View()->FlyTarget(), [this] { AnimateProgress(); });
    SetProgress();
}

void SagaMinigameProgressController::ShowReward(const GameContentPackage* reward) {
    if (View()->_package && reward) GetService<InventoryBingoService>()->Display(reward->Items, *View()->_package);
}

void SagaMinigameProgressController::SetProgress() {
    // While an animation runs, its tweens own the bar. Overwriting _prevProgress now would give
    // the next animation a wrong start.
    if (!_squareMiniGame || _isAnimating) return;
    const auto labels = GetFeature<SagaSquareMiniGameFeature>();
    _prevProgress = labels->GetRewardMinProgress(*_squareMiniGame);
    View()->_count->SetProgress(static_cast<float>(_prevProgress.Amount), _prevProgress.Total);
    ShowReward(labels->GetMinMegaReward(*_squareMiniGame));
}

void SagaMinigameProgressController::AnimateProgress() {
    if (!View() || !_squareMiniGame) return;
    // Each landing stores the progress of that moment, so two quick landings give two entries,
    // played in order.
    _waiting.push_back(GetFeature<SagaSquareMiniGameFeature>()->GetRewardMaxProgress(*_squareMiniGame));
    View()->_onUpdateProgress.Raise();
    if (!_isAnimating) StartNextAnimation();
}

void SagaMinigameProgressController::StartNextAnimation() {
    _isAnimating = !_waiting.empty();
    if (!_isAnimating) return;
    const SagaMinigameProgress next = _waiting.front();
    _waiting.pop_front();
    const auto count = [this](std::int64_t from, std::int64_t to, std::int64_t total, float seconds) {
        return stage::Tween::Value(static_cast<float>(from), static_cast<float>(to), seconds,
            [this, total](float amount) { View()->_count->SetProgress(amount, total); });
    };
    const auto view = View();
    auto filling = stage::Tween::Sequence();
    const bool isNextTier = next.Tier > _prevProgress.Tier;
    if (isNextTier) {
        // For example, from 6/8 to 3/10 in the next tier: the bar runs from 6 to 8 of 8, waits,
        // changes the prize, then runs from 0 to 3 of 10. The minimum keeps the bar from running
        // backwards if the old amount is above its total, such as 9/8.
        filling.Append(count(std::min(_prevProgress.Amount, _prevProgress.Total), _prevProgress.Total,
            _prevProgress.Total, view->_prevDuration));
        filling.Call([this] { View()->_onSwitchReward.Raise(); });
        filling.Wait(view->_switchRewardDelay);
        filling.Call(
            [this] { ShowReward(GetFeature<SagaSquareMiniGameFeature>()->GetMaxMegaReward(*_squareMiniGame)); });
    }
    filling.Append(count(isNextTier ? 0 : _prevProgress.Amount, next.Amount, next.Total, view->_duration));
    // Only now does the bar show `next`, so the following entry starts from there. With an empty
    // queue, the call just clears _isAnimating, and SetProgress works again.
    filling.OnComplete([this, next] {
        _prevProgress = next;
        StartNextAnimation();
    });
    Tweens().Register(filling);
}

void SagaMinigameProgressController::OpenPopup() {
    if (!_squareMiniGame) return;
    GetFeature<SquareMinigameFeature>()->LoadConfig(
        _squareMiniGame->Bundle, WhileAlive([this](const Result<MinigameConfig>& config) {
            // The cast gives null for any other kind of config. Then, as after a failed load, no
            // popup opens, because its template is named in this config.
            const auto* const looks =
                config.HasData() ? dynamic_cast<const SagaSquareMiniGameConfig*>(&config.Data()) : nullptr;
            if (!looks) return;
            const auto popup = GetControllerFactory()->Create<SagaMinigameProgressPopupController>(*_squareMiniGame);
            popup->SetDefaultAssetName(looks->SagaProgressPopup());
            GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
        }));
}

}  // namespace Engine
