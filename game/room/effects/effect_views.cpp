/*
 * Moves, scales and fills in the effect views. Each Animate first calls Begin, which places the
 * view and adapts its clips, and then starts any tweens towards the target. The target's position
 * is read once at the start, so a target that moves later isn't followed. `speed` multiplies
 * durations, and therefore divides clip speeds.
 */
#include "game/room/effects/effect_views.h"

#include "framework/ui/shown.h"
#include "game/room/hud/balls_line_view.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(RoomEffectView);
STAGE_REGISTER(DaubBonusAppearView);
STAGE_REGISTER(TextAnimationView);
STAGE_REGISTER(TokenFlightView);
STAGE_REGISTER(CollectiblesAnimationView);

namespace {

// The heights of leaps, in world units. The screen is 10 units high.
constexpr float LeapFromButton = 0.3f, LeapFromCenter = 0.5f;

}  // namespace

void RoomEffectView::Begin(stage::Vector3 place, float speed) {
    GetTransform().SetPosition(place);
    // Zero would cause a division by zero below, so such values leave the clips as they are.
    if (speed <= 0) return;
    // With `speed` 2, a clip at speed 1 drops to 0.5 and lasts twice as long, in step with
    // Duration. The division applies to the current speed, so a second Begin on the same view
    // would bring it to 0.25.
    for (const auto& player : _animations)
        if (player)
            for (auto& clip : player->States()) clip.SetSpeed(clip.Speed() / speed);
}

void RoomEffectView::Animate(const stage::RectTransform&, stage::Vector3 source, float speed) { Begin(source, speed); }

void RoomEffectView::SetAmount(const std::string& amount) {
    if (_numberText) _numberText->SetText(amount);
}

void RoomEffectView::SetPicture(const std::shared_ptr<const stage::Sprite>& picture) {
    if (_picture && picture) _picture->SetSprite(picture);
}

void DaubBonusAppearView::Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) {
    Begin(source, speed);
    const float duration = Duration(speed);
    const stage::Vector3 place = target.GetObject().GetTransform().Position();
    switch (_freeDaubFrom) {
        case FreeDaubFrom::PowerUpsView:
            stage::Tween::Jump(*this, place, LeapFromButton, 1, duration).SetEase(stage::Ease::InSine);
            return;
        case FreeDaubFrom::CardCenter:
            stage::Tween::Jump(*this, place, LeapFromCenter, 1, duration).SetEase(stage::Ease::InQuad);
            return;
        case FreeDaubFrom::OtherSquare: stage::Tween::Move(*this, place, duration); return;
        // This overrides the place set by Begin: the daub appears on its square, wherever `source`
        // was.
        case FreeDaubFrom::CurrentSquare: GetTransform().SetPosition(place); return;
    }
}

void TextAnimationView::Animate(const stage::RectTransform& target, stage::Vector3, float speed) {
    // The source is ignored, because the number starts at the target and its motion comes from the
    // clip.
    Begin(target.GetObject().GetTransform().Position(), speed);
}

void TextAnimationView::Show(int amount, const std::shared_ptr<const stage::AnimationClip>& clip) {
    SetAmount(_plus + std::to_string(amount));
    if (!_animation) return;
    // A null clip, as for bonus types other than credits and coins, keeps the clip that the player
    // already has.
    if (clip) _animation->SetClip(clip);
    _animation->Play();
}

void TextAnimationView::ShowBonus(int amount, BonusEffectType type) {
    Show(amount, type == BonusEffectType::bingoCredits ? _creditClip
                 : type == BonusEffectType::coins      ? _coinClip
                                                       : nullptr);
}

void TokenFlightView::Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) {
    Begin(source, speed);
    const stage::Vector3 place = target.GetObject().GetTransform().Position();
    // The leap is part of the total duration. With a leap time of 0.2, a duration of 0.5 and
    // `speed` 2, the leap takes 0.4 seconds and the flight the remaining 0.6. The template's
    // duration must therefore exceed its leap time.
    const float leap = _leapTime * speed, flight = Duration(speed) - leap;
    // Read before the scale changes, since all later sizes are relative to it: the token starts at
    // 0.6 of it, swells to 1.2 and shrinks or grows to `_endScale` in flight.
    const float size = GetTransform().LocalScale().x;
    GetTransform().SetLocalScale({size * 0.6f, size * 0.6f, 1});
    stage::Tween::Scale(*this, size * 1.2f, leap).SetEase(stage::Ease::OutBack);
    stage::Tween::Scale(*this, size * _endScale, flight).SetDelay(leap);
    // The two axes use different easing, which bends the path into an arc. Halfway through the
    // flight, x has covered about 29% of its distance and y 25%.
    stage::Tween::MoveX(*this, place.x, flight).SetDelay(leap).SetEase(stage::Ease::InSine);
    stage::Tween::MoveY(*this, place.y, flight).SetDelay(leap).SetEase(stage::Ease::InQuad);
}

void CollectiblesAnimationView::Animate(const stage::RectTransform& target, stage::Vector3 source, float speed) {
    Begin(source, speed);
    // By default the collectible arrives after 0.85 + 0.35 = 1.2 seconds, or 2.4 with `speed` 2.
    // Duration uses a separate field, so the two must agree for the badge to appear on arrival.
    const stage::Tween& way =
        stage::Tween::Move(*this, target.GetObject().GetTransform().Position(), _moveToCardTime * speed)
            .SetDelay(_moveDelay * speed)
            .SetEase(_moveToCardEase);
    static_cast<void>(way);
}

void CollectiblesAnimationView::DisplayOrdinalNumber(int ordinalNumber) {
    SetShown(_number, ordinalNumber > 0);
    if (_ordinalText) _ordinalText->SetText(std::to_string(ordinalNumber));
}

}  // namespace Engine
