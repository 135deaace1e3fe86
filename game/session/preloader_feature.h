// The loading screen: from the first moment until the lobby stands.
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

    // Moves the bar by `weight` percent while the queue goes on. Call it before the queue runs. A full bar ends the
    // loading screen.
    void TrackOperationQueueProgress(const OperationsQueue& queue, int weight);
    void DisplayLoadingProgressText(const std::string& text);
    // Without bar and text it is the background of the sign-in screen.
    void SetRelativeLoadingProgressVisible(bool toVisible);
    // In percent.
    float Progress() const;

    // It covers whatever is behind it, from the first moment until it has faded.
    bool IsThere() const;
    stage::Event<> OnGone;

    // Another look, from the server's answer. It takes over where the bar stands once it has been loaded.
    void LoadPreLoader(const pellavo::SharedAsset& preloader);

private:
    struct Tracker;

    void Initialize() override;
    void OnDispose() override;
    void LoadThemedView();
    void Show(const stage::Template& original, float progress);
    void ShowProgress();
    void Hurry();
    void ReleaseThemedView();
    void Leave();

    stage::Ref<PreLoaderView> _preLoaderView, _leavingView;
    // What the next view shows too.
    std::string _text;
    bool _isProgressVisible = true;
    std::string _dynamicAssetName;
    int _assetRequestID = 0;
    stage::Subscription _assetsReady;
    std::list<Tracker> _trackers;
    // What each flow has done, in percent. One that runs again after a failure begins anew.
    std::map<std::string, float> _progress;
};

}  // namespace Engine
