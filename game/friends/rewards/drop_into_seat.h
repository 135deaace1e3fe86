/*
 * Puts a picture 160 units above its resting place and tweens it back within 0.3 seconds; on
 * landing it is squashed to 90% of its height and springs back to full scale.
 */
#pragma once

#include "framework/ui/sound_service.h"
#include "game/player/profile_picture.h"
#include "stage/motion/tween.h"

namespace Engine {

// Animates a new guest, who falls into a seat and bounces a little.
inline void DropIntoSeat(const stage::Ref<ProfilePictureView>& guest, SoundService& sounds) {
    constexpr float Height = 160, Seconds = 0.3f, Softness = 0.9f;
    sounds.LoadAndPlaySound("sfx_guest_sits", Seconds);
    // Completing a running animation first brings the picture to its end position. Otherwise a
    // second call in mid-fall would take a height in the air for the seat.
    stage::Tween::KillAll(guest, stage::TweenEnd::Complete);
    const stage::Vector2 place = guest->GetRect()->AnchoredPosition();
    guest->GetRect()->SetAnchoredPosition({place.x, place.y + Height});
    stage::Tween::MoveAnchoredY(guest, place.y, Seconds).SetEase(stage::Ease::InQuad).OnComplete([guest] {
        guest->GetRect()->SetLocalScale({1, Softness, 1});
        stage::Tween::Scale(guest, 1, Seconds).SetEase(stage::Ease::OutBack);
    });
}

}  // namespace Engine
