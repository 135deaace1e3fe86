/*
 * Moves the scenery past the player's car. While _isDriving is set, each frame scrolls the street
 * at the track speed. ShowOutAnimation clears the flag and scrolls through a tween instead, until
 * the crowd stands in its place. ShowTopPlayersAnimation raises the podium separately.
 */
#include "game/round_end/ride/end_game_transition.h"

#include "framework/ui/sound_service.h"
#include "game/round_end/ride/ride_speed.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(RideSpeed);
STAGE_REGISTER(EndGameTransition);

namespace {

void Move(stage::RectTransform& piece, float x) {
    const stage::Vector2 place = piece.AnchoredPosition();
    piece.SetAnchoredPosition({place.x + x, place.y});
}

}  // namespace

void EndGameTransition::OnUpdate() {
    if (_isDriving) Scroll(_trackSpeed * RideSpeed::Of(*this).Factor() * stage::Get<stage::Clock>().DeltaTime());
}

void EndGameTransition::Scroll(float distance) {
    for (const StreetLayer& layer : _layers)
        for (const auto& piece : layer.Pieces) {
            Move(*piece, -distance * layer.Speed);
            // A piece's position is the distance of its left end from the left edge of the screen. Once the piece has
            // left the screen, move it behind the last one.
            const float length = piece->Width();
            // The pieces of a layer must be equally wide, and wider than 0. With three pieces of
            // 1000, one at -1010 goes to 1990. The loop covers steps longer than a whole round.
            while (piece->AnchoredPosition().x < -length)
                Move(*piece, length * static_cast<float>(layer.Pieces.size()));
        }
    Move(*_rewardRt, -distance);
    if (_crowdRt->GetObject().IsActive()) Move(*_crowdRt, -distance);
}

void EndGameTransition::ShowOutAnimation(std::function<void()> onComplete) {
    const RideSpeed& speed = RideSpeed::Of(*this);
    const auto sounds = GetSoundService();
    sounds->LoadAndPlaySound("sfx_egsCrossFinishLine");
    sounds->LoadAndPlaySound("sfx_gameSummery_ChildrenCrowd", speed.Seconds(_crowdCheerSoundDelay));
    _isDriving = false;
    _crowdRt->GetObject().Show();
    // On a screen of 1280 with a crowd of 400, the crowd goes from 1480 to the default 640. Scroll
    // moves it because it is active by now.
    const float begin = GetRect()->Width() + _crowdRt->Width() / 2;
    _crowdRt->SetAnchoredPosition({begin, _crowdRt->AnchoredPosition().y});
    // The tween gives the whole way so far, while Scroll needs the step since the last call.
    const auto passed = std::make_shared<float>(0.f);
    Tweens()
        .Register(stage::Tween::Value(0, begin - std::min(_crowdPosition, GetRect()->Width() / 2),
            speed.Seconds(_trackOutDuration), [this, passed](float way) { Scroll(way - std::exchange(*passed, way)); })
                      .SetEase(_trackOutEase)
                      .SetTarget(this))
        .OnComplete(std::move(onComplete));
}

void EndGameTransition::ShowTopPlayersAnimation(std::function<void()> onComplete) {
    _podium->GetObject().Show();
    Tweens()
        .Register(stage::Tween::MoveAnchoredY(
            _podium, _podium->AnchoredPosition().y, RideSpeed::Of(*this).Seconds(_topPlayersDuration))
                      .SetEase(stage::Ease::OutBack))
        .OnComplete(std::move(onComplete));
    // Move the podium down only after its place has been read above as the tween's target.
    _podium->SetAnchoredPosition({_podium->AnchoredPosition().x, -_podium->Height()});
}

}  // namespace Engine
