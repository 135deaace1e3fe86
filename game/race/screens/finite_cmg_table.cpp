/*
 * Shows a lamp for each stop and animates the player's progress from its old value to the one in
 * the claim. OnViewLoaded adds the lamps before it claims, because the answer lights those lamps.
 * While the tween runs, each step compares the new progress with the one stored in Data(), lights
 * the lamps in between and takes their rewards from the shared claim. End then either frees the
 * close button or, after a pause, leads to a second popup with what is left of the claim; the two
 * popups close each other.
 */
#include "game/race/screens/finite_cmg_table.h"

#include <algorithm>

#include "framework/core/mono_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/screens/finite_cmg_summary_popup.h"
#include "game/race/screens/race_clock.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/surface.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

// A lamp, and how many lanterns it needs.
class FiniteCmgTableBarView final : public BaseView<> {
public:
    enum BarStates { InProgress, Completed };

    // Needs Required, which AddBar sets. The bar shows fractions but the text doesn't: 12.7 of 50
    // fills 0.254 and reads "12/50". Progress beyond the goal is capped, so 70 reads "50/50".
    void ShowProgress(float current) {
        const auto required = static_cast<float>(Required);
        _progress->SetFillAmount(std::min(current / required, 1.0f));
        _progressText->SetText(
            std::to_string(static_cast<int>(std::min(current, required))) + "/" + std::to_string(Required));
    }
    void Complete() {
        SetState(Completed);
        _progressCompletedText->SetText("x" + std::to_string(Required));
    }

    int Required = 0;
    stage::Ref<PackageView> package;
    stage::Ref<stage::RectTransform> _lamp;

private:
    stage::Ref<stage::Image> _progress;
    stage::Ref<stage::Text> _progressText, _progressCompletedText;

    STAGE_DESCRIBE(
        FiniteCmgTableBarView, (BaseView<>), package, _lamp, _progress, _progressText, _progressCompletedText)
};
STAGE_REGISTER(FiniteCmgTableBarView);

class FiniteCMGTableView final : public BasePopupView<CardMinigameModel> {
public:
    void ShowStops(float reached, int count) {
        _reached = reached;
        megaRewardBarProgress->SetFillAmount(reached / static_cast<float>(count));
        megaRewardBarText->SetText(std::to_string(static_cast<int>(reached)) + "/" + std::to_string(count));
    }
    FiniteCmgTableBarView& AddBar(const CardMinigameStopModel& stop) {
        element->GetObject().Hide();
        stage::Object& copy = element->GetObject().Clone(&*container);
        copy.Show();
        auto& bar = *copy.Find<FiniteCmgTableBarView>();
        bar.Required = stop.ProgressRequired;
        _bars.push_back(&bar);
        return bar;
    }
    const std::vector<stage::Ref<FiniteCmgTableBarView>>& Bars() const { return _bars; }
    // Scrolls the pier until this lamp is on the screen.
    void MoveTo(const stage::Ref<FiniteCmgTableBarView>& bar) {
        constexpr float Seconds = 0.4f;
        _next = bar;
        const auto& walk = _scroll->Content();
        const stage::Vector2 here = walk->AnchoredPosition();
        // ShowRect is used to find the destination: it moves the content at once, the new position
        // is read, and the content is put back so that the tween can start from where it was.
        _scroll->ShowRect(*bar->GetRect());
        const stage::Vector2 there = walk->AnchoredPosition();
        walk->SetAnchoredPosition(here);
        Tweens().Register(stage::Tween::MoveAnchored(walk, there, Seconds));
    }
    // Called when the screen is rotated or the window is resized. An upright screen shows fewer lamps.
    void FollowScreen() {
        if (_next) MoveTo(_next);
    }
    float Reached() const { return _reached; }

    stage::Ref<FiniteCmgTableBarView> element;
    stage::Ref<stage::Object> container;
    stage::Ref<ExtendedButton> closeBtn;
    stage::Ref<stage::Image> megaRewardBarProgress;
    stage::Ref<stage::Text> megaRewardBarText;
    stage::Ref<PackageView> megaRewardPackage;
    stage::Ref<RaceClock> timerText;
    stage::Ref<stage::ScrollView> _scroll;
    stage::Ease progressEase = stage::Ease::Linear;
    // Seconds that it takes to light the lamps.
    float progressDuration = 5;

private:
    std::vector<stage::Ref<FiniteCmgTableBarView>> _bars;
    // The lamp after the one that was lit last. Null until this popup has lit a lamp.
    stage::Ref<FiniteCmgTableBarView> _next;
    float _reached = 0;

    STAGE_DESCRIBE(FiniteCMGTableView, (BasePopupView<CardMinigameModel>), element, container, closeBtn,
        megaRewardBarProgress, megaRewardBarText, megaRewardPackage, timerText, _scroll, progressEase, progressDuration)
};
REGISTER_SCREEN(FiniteCMGTableView, FiniteCmgTableController);

void FiniteCmgTableController::OnPreLoadAssets(ResultCallback onComplete) {
    GetFeature<ChestFeature>()->LoadConfigurations(std::move(onComplete));
}

void FiniteCmgTableController::OnViewLoaded() {
    View()->timerText->Show(*Data());
    if (const auto* const bonus = Data()->GetCurrentTier().LastMilestone().BonusPackage)
        GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(*bonus), *View()->megaRewardPackage);
    View()->ShowStops(static_cast<float>(Data()->GetCurrentStop()), Data()->GetStopsCount());
    ShowBars();
    Claim();
    // MoveTo measures positions, so it waits for one late update after the resize instead of
    // running inside the event.
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe(
        [this] { GetMonoService()->WaitForLateUpdateFrames(1, WhileAlive([this] { View()->FollowScreen(); })); }));
}

void FiniteCmgTableController::PopupStateChanged() {
    // The id is cleared before Close is called, because closing the bonus popup also closes this
    // one and can lead back here.
    if (_summary && Intention() == PopupIntention::Close) GetPopupService()->Close(std::exchange(_summary, 0));
}

// Adds the lamps of the pier: first those that aren't lit yet, then the lit ones.
void FiniteCmgTableController::ShowBars() {
    const float progress = Data()->Progress;
    const auto isLit = [progress](const CardMinigameStopModel& stop) {
        return progress >= static_cast<float>(stop.ProgressRequired);
    };
    // This is a copy, so the model keeps its order. With progress 60, stops at 20, 50, 90 and 140
    // become 90, 140, 20, 50: the next lamp comes first, and each group keeps its own order.
    auto stops = Data()->GetCurrentTier().Milestones;
    std::ranges::stable_partition(stops, std::not_fn(isLit));
    for (const CardMinigameStopModel& stop : stops) {
        FiniteCmgTableBarView& bar = View()->AddBar(stop);
        bar.ShowProgress(progress);
        if (isLit(stop)) bar.Complete();
        GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(*stop.Items), *bar.package);
    }
}

void FiniteCmgTableController::Claim() {
    const auto races = GetFeature<CardMinigameFeature>();
    // The claim gets its own copy of the model, because LightLamps changes Progress in Data()
    // while the lamps are lit.
    races->ClaimMinigame(
        std::make_shared<const CardMinigameModel>(*Data()), WhileAlive([this, races](const auto& claim) {
            if (!claim) return races->ShowRefusal(*Data());
            // If the player had no lanterns to burn, there is no new lamp to light.
            if (claim->Target > Data()->Progress) LightLamps(claim);
        }));
}

void FiniteCmgTableController::LightLamps(const std::shared_ptr<CardMinigameClaim>& claim) {
    // Wait a moment before lighting new lamps, so that the player sees which ones were already lit.
    constexpr float SecondsToArrive = 0.6f;
    // Stays disabled until the lamps are lit or, if the pier is finished, until the bonus appears.
    // End and ShowBonus enable it again.
    View()->closeBtn->SetInteractable(false);
    // Each lamp removes its reward from the claim, so that only the bonus is left for ShowBonus.
    const auto light = [this, claim](float progress) {
        const auto& bars = View()->Bars();
        for (std::size_t i = 0; i < bars.size(); ++i) {
            const auto& bar = bars[i];
            const auto required = static_cast<float>(bar->Required);
            // Data() still has the progress of the previous step. Going from 48.5 to 51 lights a
            // lamp that needs 50; on the next step the same test is false.
            const bool isNew = Data()->Progress < required && required <= progress;
            if (Data()->Progress < required) bar->ShowProgress(progress);
            if (!isNew) continue;
            bar->Complete();
            // ShowBars put the unlit lamps first, so the following entry is the next goal as long
            // as one is left.
            if (i + 1 < bars.size()) View()->MoveTo(bars[i + 1]);
            GetSoundService()->LoadAndPlaySound("sfx_race_lantern");
            stage::Tween::PunchScale(bar->_lamp, {0.2f, 0.2f, 0}, 0.4f, 4, 0.5f);
            if (claim->Rewards.empty()) continue;
            // The pointer is copied before the erase, so the reward survives until it has been
            // shown and collected. Rewards are matched to lamps by order, and a lamp without one
            // is still lit.
            const auto reward = claim->Rewards.front();
            claim->Rewards.erase(claim->Rewards.begin());
            reward->ShowIn(*bar->package, ItemsAggregator::Aggregate(reward->Items()),
                WhileAlive([this, reward](const Result<>&) { reward->Collect(*this); }));
        }
        // Must come after the loop: stored earlier, it would equal progress and no lamp would
        // count as new.
        Data()->Progress = progress;
        View()->ShowStops(static_cast<float>(Data()->GetCurrentStop()), Data()->GetStopsCount());
    };
    // The duration is the same for a few lanterns or many. With the default duration, End runs
    // about 5.6 seconds after this call: 0.6 of delay and 5 of lighting.
    Tweens().Register(stage::Tween::Value(
        Data()->Progress, claim->Target, View()->progressDuration, std::function<void(float)>(light))
                          .SetEase(View()->progressEase)
                          .SetDelay(SecondsToArrive)
                          .SetTarget(View())
                          .OnComplete([this, claim] { End(claim); }));
}

void FiniteCmgTableController::End(const std::shared_ptr<CardMinigameClaim>& claim) {
    if (!Data()->IsFinished()) return View()->closeBtn->SetInteractable(true);
    // Let the player see the last lamp, and where its prize flies, before the bonus covers them.
    constexpr float SecondsToSee = 1.5f;
    GetTimerService()->StartTimer(SecondsToSee, WhileAlive([this, claim] {
        if (View()) ShowBonus(*claim);
    }));
}

// Shows the bonus, which the player gets in addition to the last lamp's prize.
void FiniteCmgTableController::ShowBonus(const CardMinigameClaim& claim) {
    View()->closeBtn->SetInteractable(true);
    // Rewards already taken by lamps are gone from the claim. If five came for four new lamps, the
    // fifth is passed on; if nothing is left, the popup can only display the catalogue's bonus.
    const auto summary = GetControllerFactory()->Create<FiniteCmgSummaryPopupController>(
        FiniteCmgSummary{.AssetName = Data()->Config->AssetName,
            .Reward = claim.Rewards.empty() ? nullptr : claim.Rewards.back(),
            .Bonus = Data()->GetCurrentTier().LastMilestone().BonusPackage});
    _summary = summary->Id();
    // This closes the table with the bonus popup; PopupStateChanged handles the other direction.
    Keep(summary->OnClose.Subscribe([this](const PopupControllerBase&) {
        if (View()) View()->Close();
    }));
    GetPopupService()->Show(summary, PopupDisplayMode::OnTopShowPrevious);
}

}  // namespace Engine
