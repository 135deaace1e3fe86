#pragma once

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/player/profile_picture.h"
#include "stage/screen/text.h"

namespace Engine {

class OvertakenCarView final : public SubView<> {
public:
    stage::Ref<stage::RectTransform> firstOvertakenCar, secondOvertakenCar;
    // Seconds.
    float _duration = 3;

    STAGE_DESCRIBE(OvertakenCarView, (SubView<>), firstOvertakenCar, secondOvertakenCar, _duration)
};

class PolePositionView final : public SubView<> {
public:
    // The place, counted from 1. A player who holds several places stands on each of them.
    int _place = 1;
    stage::Ref<stage::Text> playerNickname;
    stage::Ref<stage::RectTransform> avatarContainer;
    // Shown in place of the car if the player has no car.
    stage::Ref<ProfilePictureView> profilePictureView;
    // A label that says "you".
    stage::Ref<stage::Object> _isLocalPlayer;

    STAGE_DESCRIBE(
        PolePositionView, (SubView<>), _place, playerNickname, avatarContainer, profilePictureView, _isLocalPlayer)
};

}  // namespace Engine
