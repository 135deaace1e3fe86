// The street that passes by the player's car, up to the finish line.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/transition.h"
#include "stage/scene/transform.h"

namespace Engine {

// Pieces of scenery that follow one another without end.
struct StreetLayer {
    std::vector<stage::Ref<stage::RectTransform>> Pieces;
    // What is far away passes more slowly.
    float Speed = 1;
    STAGE_DESCRIBE(StreetLayer, (), Pieces, Speed)
};

class EndGameTransition final : public Transition {
public:
    // The car crosses the finish line and comes to a halt. Calls back then.
    void ShowOutAnimation(std::function<void()> onComplete);
    // The winners' podium rises.
    void ShowTopPlayersAnimation(std::function<void()> onComplete);

private:
    // From now on the street moves.
    void In() override { _isDriving = true; }
    void OnUpdate() override;
    void Scroll(float distance);

    std::vector<StreetLayer> _layers;
    // What stands on the street once: the rewards, and the finish line with its crowd.
    stage::Ref<stage::RectTransform> _rewardRt, _crowdRt;
    stage::Ref<stage::RectTransform> _podium;
    // Units in a second, at the usual speed.
    float _trackSpeed = 480;
    // From the left edge of the screen, when the street stands still.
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
