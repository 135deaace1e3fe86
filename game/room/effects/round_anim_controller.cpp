/*
 * Loads the callouts in the background and plays each one as a transition in, a transition out and
 * a completion callback. Show is the common path, and it completes even when a callout is missing,
 * so that callers who wait for it can go on. The start callout can be requested before it has
 * loaded; a flag then lets Load show it on arrival. The end of the round also waits for the last
 * bingo, whose time is recorded by a subscription made during initialization.
 */
#include "game/room/effects/round_anim_controller.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/states/fsm_state.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/transitions.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/card_view.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/balls_line.h"
#include "game/room/play/power_up_controllers.h"
#include "game/room/play/power_up_view.h"
#include "game/round/bingo_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

// Seconds to wait if a callout hasn't been loaded, so that the player can still hear its sound.
constexpr double Pause = 1.5;
// How long the last bingo is visible before the end of the round is announced.
constexpr double LastBingoSeconds = 2;

}  // namespace

// Loads the callouts. The round doesn't wait for them.
void RoundAnimController::OnInitialize(ResultCallback operationComplete) {
    const RoomIdConfigNew& config = *GetFeature<RoomFeature>()->Data()->RoomIdConfig;
    Load(config.RoundStartAssetName, _roundStartAnim);
    Load(config.RoundOverAssetName, _roundOverAnim);
    Load("DoubleXp", _doubleXpAnim);
    Load("DoublePayout", _doublePayoutAnim);
    Load("NitroCallout", _nitro);
    // Each bingo moves the limit: one at second 100 sets it to 102.
    Keep(GetFeature<BingoFeature>()->OnBingoAchieved.Subscribe(
        [this](int, int) { _roundLastsUntil = stage::Get<stage::Clock>().Time() + LastBingoSeconds; }));
    operationComplete({});
}

void RoundAnimController::Load(const std::string& assetName, Callout& callout) {
    const auto assets = GetAssetBundlesService();
    if (!assets->AssetExists(assetName)) return;
    assets->LoadAsset<AnimatorTransition>(assetName, InAnyCase([this, &callout](const Result<Callout>& loaded) {
        const Callout& view = loaded.Data();
        if (!view) return;
        // InAnyCase lets this callback run even after disposal. OnDispose has then already run and
        // can't destroy this view, so it has to be destroyed here, before it is stored.
        if (IsDisposed()) return view->GetObject().Destroy();
        callout = view;
        view->GetObject().Hide();
        // The address tells which callout has just arrived. Only the start callout is shown late.
        if (&callout == &_roundStartAnim && _isRoundStarting) Show(callout, {});
    }));
}

// A missing callout takes Pause seconds instead, and `onComplete` may be empty.
void RoundAnimController::Show(const Callout& callout, ResultCallback onComplete) {
    const auto finish = [onComplete = std::move(onComplete)] {
        if (onComplete) onComplete({});
    };
    if (!callout) {
        GetTimerService()->StartTimer(Pause, stage::InAnyCase(finish), TimeMode::RealTime);
        return;
    }
    callout->GetObject().Show();
    callout->StartTransition(Transition::TransitionType::In, [callout, finish] {
        // The object can be destroyed between the two transitions. `finish` still has to run, or
        // the caller would wait forever.
        if (!callout) return finish();
        callout->StartTransition(Transition::TransitionType::Out, [callout, finish] {
            if (callout) callout->GetObject().Hide();
            finish();
        });
    });
}

// If the callout hasn't loaded yet, Load shows it later.
void RoundAnimController::ShowRoundStartAnimation() {
    _isRoundStarting = true;
    if (_roundStartAnim) Show(_roundStartAnim, {});
}

void RoundAnimController::ShowRoundOverAnimation(ResultCallback onComplete) {
    // If the last bingo set the limit to 102, a call at 101.5 waits 0.5 seconds. A call at 105
    // gives a negative difference, which std::max turns into 0. If the controller is disposed
    // during the wait, neither the callout nor the callback follows.
    GetTimerService()->StartTimer(std::max(0.0, _roundLastsUntil - stage::Get<stage::Clock>().Time()),
        WhileAlive([this, onComplete = std::move(onComplete)] {
            GetSoundService()->LoadAndPlayVoice("_voice_roundOver");
            FadeBanners();
            Show(_roundOverAnim, onComplete);
        }));
}

// Hides the bingo banners, which are in the same place as the callout.
void RoundAnimController::FadeBanners() const {
    if (!ParentState()) return;
    if (const auto board = FindInRoom<BoardController>(*this))
        for (const auto& card : board->CardControllers())
            if (auto* const banner = card->GetCardBaseView()->GetObject().FindInChildren<BingoAnimationView>())
                banner->Out();
}

void RoundAnimController::ShowDoubleXpAnim(ResultCallback onComplete) {
    GetSoundService()->LoadAndPlaySound("sfx_Game_PU_double_XP");
    // The sign appears only when the callout has finished. InAnyCase makes sure that `onComplete`
    // is passed on even if this controller has been disposed by then.
    Show(_doubleXpAnim, InAnyCase([this, onComplete = std::move(onComplete)](const Result<>& result) {
        ShowSign(PowerUpType::DoubleXp);
        if (onComplete) onComplete(result);
    }));
}

void RoundAnimController::ShowDoublePayoutAnim(ResultCallback onComplete) {
    GetSoundService()->LoadAndPlaySound("sfx_Game_PU_double_payout");
    Show(_doublePayoutAnim, InAnyCase([this, onComplete = std::move(onComplete)](const Result<>& result) {
        ShowSign(PowerUpType::DoublePayout);
        if (onComplete) onComplete(result);
    }));
}

// Unlike the two callouts above, this one sets no sign and reports no completion.
void RoundAnimController::ShowNitroAnimation() {
    GetSoundService()->LoadAndPlaySound("sfx_Game_PU_nitro");
    Show(_nitro, {});
}

void RoundAnimController::ShowSign(PowerUpType type) const {
    // The callers use InAnyCase, so this can run after disposal, when the room must not be
    // searched any more.
    if (IsDisposed() || !ParentState()) return;
    // The sign is shown in two places, and each is updated only if it exists.
    if (const auto powerUp = FindInRoom<PowerUpStandardController>(*this))
        if (powerUp->View()) powerUp->View()->SetActiveSign(type);
    if (const auto line = FindInRoom<BallsLineController>(*this)) line->SetActiveSign(type);
}

void RoundAnimController::OnDispose() {
    // Callouts that are still loading are empty here. Load destroys them when they arrive.
    for (const auto& callout : {_roundStartAnim, _roundOverAnim, _doubleXpAnim, _doublePayoutAnim, _nitro})
        if (callout) callout->GetObject().Destroy();
}

}  // namespace Engine
