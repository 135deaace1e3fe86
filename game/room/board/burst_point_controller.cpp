/*
 * Turns the server's reports about one burst point into steps of its marker's animation. Trigger
 * compares the reported charge with the last one shown and lets the view play a step only if the
 * marker would look different. _playing counts the steps still under way, so that each completion
 * can tell the caller whether others remain.
 */
#include "game/room/board/burst_point_controller.h"

#include "game/room/play/show_safely.h"
#include "game/round/balls_line_feature.h"
#include "game/round/burst_point_feature.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "protocol/sharedBonus.pb.h"
#include "stage/screen/texture.h"
#include "stage/sound/audio_clip.h"

namespace Engine {

REGISTER_SCREEN(BurstPointView, BurstPointController);

// Plays the marker's last animation again with each of the first balls, if the server has set this for the burst point.
void BurstPointController::OnViewLoaded() {
    if (!Data()->triggerlimited()) return;
    Keep(GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe([this](const BallsLineData& balls) {
        if (balls.CurrentBallIndex < Data()->despawnafterball()) ShowSafely([this] { View()->Reappear(); });
    }));
}

int BurstPointController::StepOf(float value) const {
    // A charge of 7 out of 10 with 4 animation steps gives 2.8, which is cut down to step 2.
    // Without a positive total the step stays 0, which avoids a division by zero.
    const float whole = Data()->valuetotrigger();
    return whole > 0 ? static_cast<int>(value / whole * static_cast<float>(View()->AnimationCounts())) : 0;
}

void BurstPointController::Trigger(const std::function<stage::Vector3()>& from,
    const pellavo::SharedBonus_BurstPoint& report, const std::function<void(bool isPlaying)>& onComplete) {
    const bool bursts = report.triggered();
    if (!View() || (!bursts && StepOf(report.value()) <= StepOf(_value))) return onComplete(_playing > 0);
    // After a burst, an empty marker appears again, unless the server has removed the burst point.
    _value = bursts ? 0 : report.value();
    const bool returns = bursts && !report.despawned();
    // Counted before the view starts, because the view calls back at once when it has no step
    // left.
    ++_playing;
    const std::function<void()> complete = WhileAlive([this, returns, onComplete] {
        --_playing;
        if (returns && View()) View()->Spawn();
        onComplete(_playing > 0);
    });
    bool isShown = false;
    ShowSafely([&] {
        View()->Trigger(bursts, from, complete);
        isShown = true;
    });
    // If the view's Trigger was not carried through, the step is completed here, so that _playing
    // goes down again and the caller gets its answer.
    if (!isShown) complete();
}

const SquareTriggeringBpConfig* BurstPointController::TryGetTriggeringSquareConfig(
    const CardData& card, int burstPointPosition, int squarePosition) const {
    if (!View()) return nullptr;
    const float distance =
        BurstPointFeature::GetDistance(card, squarePosition, burstPointPosition, Data()->rangefalloffmethod());
    return View()->GetTriggeringSquareConfig(
        BurstPointFeature::GetValue(Data()->valueperdaub(), distance, Data()->valuerangefalloff()));
}

}  // namespace Engine
