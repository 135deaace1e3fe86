// The screen of a saga: the road of a track, the row of all tracks, and the buttons that lead to the story and to the
// lobby.
#pragma once

#include <map>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class LaneController;
class SagaChestAnimatorController;
class SagaMainScreenView;
class StoryController;
struct GameContentSagaTrack;

class SagaMainScreenController final : public BaseViewController<SagaMainScreenView> {
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void LoadBackground(const ResultCallback& onComplete);
    void Build();

    // Loads the road of a track. This is done when the track is selected for the first time. If it fails, the other
    // roads still work.
    void LoadRoad(const GameContentSagaTrack& track, ResultCallback onComplete);
    void OnTrackChanged();
    // Covers the road with a padlock until the player reaches the track's level.
    void ShowLock();
    void ShowRoad(const GameContentSagaTrack& track);
    bool IsShowing(const GameContentSagaTrack& track) const;
    void OpenStory();

    std::map<const GameContentSagaTrack*, std::shared_ptr<StoryController>> _storyControllers;
    std::shared_ptr<StoryController> _selectedStory;
    std::shared_ptr<LaneController> _laneController;
    std::shared_ptr<SagaChestAnimatorController> _chestAnimator;
};

}  // namespace Engine
