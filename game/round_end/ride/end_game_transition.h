// The street that passes by the player's car, up to the finish line.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/transition.h"
#include "stage/scene/transform.h"

namespace Engine {

// Pieces of scenery that follow one another endlessly.
struct StreetLayer {
    std::vector<stage::Ref<stage::RectTransform>> Pieces;
    // The layer's speed relative to the street. Distant layers pass more slowly.
    float Speed = 1;
    STAGE_DESCRIBE(StreetLayer, (), Pieces, Speed)
};

class EndGameTransition final : public Transition {
public:
    // Shows the finish line and brings the street to a halt, then calls back.
    void ShowOutAnimation(std::function<void()> onComplete);
    // Raises the winners' podium.
    void ShowTopPlayersAnimation(std::function<void()> onComplete);

private:
    // Sets the street in motion.
    void In() override { _isDriving = true; }
    void OnUpdate() override;
    void Scroll(float distance);

    std::vector<StreetLayer> _layers;
    // Parts that appear only once: the rewards, and the finish line with its crowd.
    stage::Ref<stage::RectTransform> _rewardRt, _crowdRt;
    stage::Ref<stage::RectTransform> _podium;
    // Units per second, at the usual speed of the ride.
    float _trackSpeed = 480;
    // Where the crowd comes to a halt, measured from the left edge of the screen. On a narrow screen, it halts in the
    // middle.
    float _crowdPosition = 640;
    stage::Ease _trackOutEase = stage::Ease::OutSine;
    // Seconds.
    float _trackOutDuration = 1.8f;
    float _crowdCheerSoundDelay = 0.5f;
    float _topPlayersDuration = 0.6f;

    bool _isDriving = false;

    STAGE_DESCRIBE(EndGameTransition, (Transition), _layers, _rewardRt, _crowdRt, _podium, _trackSpeed, _crowdPosition,
        _trackOutEase, _trackOutDuration, _crowdCheerSoundDelay, _topPlayersDuration)
};

}  // namespace Engine
