// The loading screen. It is visible from the start of the program until the player can see the lobby. Some new players
// go straight to a room: for them, it stays until the room is ready.
#pragma once

#include <list>
#include <map>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/operations_queue.h"
#include "stage/core/ref.h"

namespace pellavo {
class SharedAsset;
}
namespace stage {
class Template;
}

namespace Engine {

class PreLoaderView;

class PreLoaderFeatureConfig final : public BaseFeatureConfig {
public:
    const std::string& DefaultAssetName() const { return _defaultAssetName; }

private:
    std::string _defaultAssetName;
    STAGE_DESCRIBE(PreLoaderFeatureConfig, (BaseFeatureConfig), _defaultAssetName)
};

class PreLoaderFeature final : public BaseFeature {
public:
    PreLoaderFeature();
    ~PreLoaderFeature() override;

    // Moves the bar by `weight` percent while the queue runs. Call it before you run the queue. The loading screen
    // closes when the bar is full.
    void TrackOperationQueueProgress(const OperationsQueue& queue, int weight);
    void DisplayLoadingProgressText(const std::string& text);
    // Shows or hides the bar and its text. Without them, the loading screen is the background of the sign-in screen.
    void SetRelativeLoadingProgressVisible(bool toVisible);
    // In percent.
    float Progress() const;

    // Whether the loading screen covers the game. True until it has faded out.
    bool CoversGame() const;
    stage::Event<> OnFadedOut;

    // Loads the loading screen that the server has chosen. Once loaded, it replaces the current one unless that one's
    // bar is already full. The new bar continues from the same point.
    void LoadPreLoader(const pellavo::SharedAsset& preloader);

private:
    struct Tracker;

    void Initialize() override;
    void OnDispose() override;
    void LoadThemedView();
    void Show(const stage::Template& original, float progress);
    void ShowProgress();
    void HurryWhileLoading();
    void ReleaseThemedView();
    void FadeOut();

    stage::Ref<PreLoaderView> _preLoaderView, _leavingView;
    // The text on the loading screen. A themed view that replaces the current one shows it, too.
    std::string _text;
    bool _isProgressVisible = true;
    std::string _dynamicAssetName;
    int _assetRequestID = 0;
    stage::Subscription _assetsReady;
    std::list<Tracker> _trackers;
    // The share of the bar that each queue has filled, in percent. The keys are the queues' flow names. A queue that
    // runs again after a failure starts at 0.
    std::map<std::string, float> _progress;
};

}  // namespace Engine
