/*
 * Draws the progress between two stops and plays a claim as one sequence of steps. Fill moves the
 * bar piece by piece, lets Collect hand out a prize at a stop, and redraws the bar for the next
 * one. The steps write to the caller's model as they run, and the draw methods read it from there.
 */
#include "game/race/screens/card_minigame_stop_bar.h"

#include <algorithm>

#include "framework/core/base_engine_behaviour.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/race/card_minigame_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/motion/tween.h"
#include "stage/system/numbers.h"

namespace Engine {

STAGE_REGISTER(CardMinigameStopBar);

void CardMinigameStopBar::Show(const CardMinigameModel& race) {
    ShowProgress(race);
    ShowReward(race);
}

void CardMinigameStopBar::ShowProgress(const CardMinigameModel& race) {
    // With stops at 10 and 30 and a progress of 15, current is 5 and total is 20: the bar is
    // filled to 0.25 and the text says 5 of 20.
    const auto [milestone, previous] = race.GetNextMilestoneInfo();
    const float current = race.Progress - static_cast<float>(previous);
    const int total = milestone.ProgressRequired - previous;
    _progressBar->SetFillAmount(std::min(current / static_cast<float>(total), 1.0f));
    _progressText->SetText(
        std::to_string(static_cast<int>(stage::RoundHalfToEven(current))) + _progressDelimiter + std::to_string(total));
}

void CardMinigameStopBar::ShowReward(const CardMinigameModel& race) {
    const CardMinigameStopModel& milestone = race.GetNextMilestoneInfo().Milestone;
    // Skips the rebuild if this stop's prize is already shown. Stops are compared by address, and
    // a null _currentMilestone forces a redraw.
    if (std::exchange(_currentMilestone, &milestone) == &milestone) return;
    GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(*milestone.Items), *_package);
}

void CardMinigameStopBar::Collect(
    stage::TweenSequence& way, ControllerBase& owner, const std::shared_ptr<PendingReward>& reward) {
    // The holder keeps the owner alive until the prize has been shown, so that IsDisposed can
    // still be asked then.
    way.Call([this, reward, holder = std::static_pointer_cast<ControllerBase>(owner.shared_from_this())] {
        GetSoundService()->LoadAndPlaySound("sfx_race_lantern");
        stage::Tween::PunchScale(_prize, {0.25f, 0.25f, 0}, 0.4f, 4, 0.5f);
        reward->ShowIn(*_package, ItemsAggregator::Aggregate(reward->Items()), [reward, holder](const Result<>&) {
            if (!holder->IsDisposed()) reward->Collect(*holder);
        });
    });
    // The sequence waits for this fixed time, not for the prize to finish.
    way.Wait(NextRewardDelay);
}

void CardMinigameStopBar::Fill(ControllerBase& owner, const std::shared_ptr<CardMinigameModel>& race,
    const std::shared_ptr<CardMinigameClaim>& claim, std::function<void()> onComplete) {
    auto way = stage::Tween::Sequence();
    std::size_t stop = 0;
    for (const CardMinigameModel::Piece& piece : race->WayTo(claim->Target)) {
        way.Call([this] { GetSoundService()->LoadAndPlaySound("sfx_race_engine"); });
        // End just before the stop. At the stop itself, the bar would already show the way to the next stop.
        const float to = piece.Stop ? std::nextafter(piece.To, piece.From) : piece.To;
        // Part scales the time: half the way between stops takes 1 second if ProgressDuration is
        // 2.
        way.Append(stage::Tween::Value(piece.From, to, piece.Part * ProgressDuration, [this, race](float progress) {
            race->Progress = progress;
            ShowProgress(*race);
        }).SetEase(ProgressEase));
        if (!piece.Stop) continue;
        // Stops beyond the number of rewards are passed without a prize.
        if (stop < claim->Rewards.size()) Collect(way, owner, claim->Rewards[stop++]);
        way.Call([this, race, to = piece.To] {
            race->Progress = to;
            // Forces a redraw even if the next stop is the same object, since Collect has used
            // _package for the reward.
            _currentMilestone = nullptr;
            Show(*race);
        });
    }
    way.Call([this, race, claim, onComplete = std::move(onComplete)] {
        // The final progress comes from the claim and may differ from the target. It is set before
        // onComplete, so the caller sees it.
        race->Progress = claim->NewProgress;
        _currentMilestone = nullptr;
        Show(*race);
        onComplete();
    });
    way.SetTarget(this);
}

}  // namespace Engine
