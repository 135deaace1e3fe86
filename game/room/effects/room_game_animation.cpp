/*
 * Plays template-based effects on squares and reports when each one should have arrived.
 * PlayOnSquare waits for the delay, looks up the square, lets Show place a copy of the template on
 * the board, and calls back after the effect's duration. The copy lives on its own timer, which is
 * separate from that callback. Showing is optional at each step: without a square, container or
 * template the duration stays 0 and the callback still comes.
 */
#include "game/room/effects/room_game_animation.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/sound_service.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/effects/effect_views.h"
#include "game/room/find_in_room.h"
#include "game/room/play/daub_controllers.h"
#include "game/room/play/show_safely.h"
#include "game/round/board_feature.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

// The place is remembered when the function is created and again on each call, so "last" means the
// last time somebody asked. A null `thing` gives an empty function, which Show replaces with the
// target's own position.
std::function<stage::Vector3()> PlaceOf(const stage::Ref<stage::RectTransform>& thing) {
    if (!thing) return {};
    return [thing, last = thing->Position()]() mutable {
        if (thing) last = thing->Position();
        return last;
    };
}

void RoomGameAnimationController::OnInitialize(ResultCallback operationComplete) {
    const auto assets = GetAssetBundlesService();
    if (assets->AssetExists(_assetName))
        assets->LoadAsset<stage::Template>(_assetName, WhileAlive([this](const auto& loaded) {
            // Until this has run, or if loading fails, effects without their own Look are not
            // shown, but their callbacks still run.
            if (loaded.Success()) _look = loaded.SharedData();
        }));
    if (operationComplete) operationComplete({});
}

std::shared_ptr<BoardController> RoomGameAnimationController::Board() const {
    return FindInRoom<BoardController>(*this);
}

std::shared_ptr<FreeDaubController> RoomGameAnimationController::FreeDaubs() const {
    return FindInRoom<FreeDaubController>(*this);
}

std::shared_ptr<ICardController> RoomGameAnimationController::FindCard(int cardPosition) const {
    for (const auto& card : Board()->CardControllers())
        if (card->Data()->CardPosition == cardPosition) return card;
    return nullptr;
}

std::shared_ptr<SquareController> RoomGameAnimationController::Find(const Target& target) const {
    const auto card = FindCard(target.CardPosition);
    // Position 0 stands for "no square", so a missing card, a target without data and an unknown
    // square all end in null.
    const int position = card && target.Square ? card->Data()->PositionOf(*target.Square) : 0;
    return position ? card->GetSquare(position) : nullptr;
}

bool RoomGameAnimationController::IsCardVisible(int cardPosition) const {
    const auto card = FindCard(cardPosition);
    return card && card->GetCardBaseView() && card->GetCardBaseView()->IsVisible;
}

void RoomGameAnimationController::StartTimer(float delay, std::function<void()> onComplete) {
    GetTimerService()->StartTimer(delay, WhileAlive(std::move(onComplete)), TimeMode::RealTime);
}

void RoomGameAnimationController::PlayOnSquare(const Play& play, std::function<void()> landed) {
    StartTimer(play.Delay, [this, play, landed = std::move(landed)] {
        float duration = 0;
        ShowSafely([&] {
            // Looks up the square only now, after the delay, because the squares may have been
            // shuffled meanwhile.
            const auto square = Find(play.To);
            // Don't show the effect on a card that is on cooldown. Its result appears anyway.
            if (!square || GetFeature<BoardFeature>()->CheckCooldown(play.To.CardPosition)) return;
            const RoomEffectView* const view = Show(*square->View()->GetRect(), play);
            if (view) duration = view->Duration(play.DurationFactor);
            if (view && view->ShakesCard())
                StartTimer(duration, [this, card = play.To.CardPosition] {
                    ShowSafely([&] { FindCard(card)->GetCardBaseView()->AnimateSmallShake(); });
                });
        });
        // Stays outside ShowSafely so that the result doesn't depend on the visuals. With a Delay
        // of 0.5 and a duration of 1.2, `landed` runs after 1.7 seconds.
        StartTimer(duration, landed);
    });
}

// The returned pointer doesn't own the view. Use it at once, because the timer below destroys the
// copy.
RoomEffectView* RoomGameAnimationController::Show(const stage::RectTransform& target, const Play& play) {
    const auto& look = play.Look ? play.Look : _look;
    const auto container = Board()->View()->BonusesContainer();
    if (!look || !container) return nullptr;
    stage::Object& copy = look->Instantiate(&container->GetObject());
    auto* const view = copy.Find<RoomEffectView>();
    if (!view) {
        copy.Destroy();
        return nullptr;
    }
    // If the card is out of view, the effect stays invisible but takes the same time.
    if (!play.IsAlwaysSeen && !IsCardVisible(play.To.CardPosition)) copy.Hide();
    else if (!play.IsSilent) PlaySound(*view);
    // Give the effect the same scale as the cards.
    const float scale =
        target.GetObject().GetTransform().LossyScale().x / container->GetObject().GetTransform().LossyScale().x;
    // The quotient converts the square's world scale to the container's local scale: 0.6 in a
    // container of 1.2 gives 0.5.
    copy.GetTransform().SetLocalScale({scale, scale, 1});
    if (play.Prepare) play.Prepare(*view);
    view->Animate(target, play.From ? play.From() : target.GetObject().GetTransform().Position(), play.DurationFactor);
    // Uses ParticleDuration, whereas PlayOnSquare times the landing with Duration. The reference
    // is checked because the copy may already have been destroyed with the board.
    StartTimer(view->ParticleDuration(play.DurationFactor), [gone = stage::Ref<stage::Object>(&copy)] {
        if (gone) gone->Destroy();
    });
    return view;
}

void RoomGameAnimationController::PlaySound(const RoomEffectView& view) {
    const std::int64_t frame = stage::Get<stage::Clock>().FrameCount();
    // An effect without a clip returns before std::exchange, so it doesn't silence another effect
    // in the same frame.
    if (!view.AudioClip() || std::exchange(_lastSoundFrame, frame) == frame) return;
    GetSoundService()->PlaySoundClip(view.AudioClip(), {}, view.SoundDelay());
}

}  // namespace Engine
