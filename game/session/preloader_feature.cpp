/*
 * Shows the loading screen, fills its bar from the progress of the tracked queues and fades it out
 * when the bar is full. A queue's weight is split evenly among its operations, and each success
 * adds its share to _progress, whose sum goes to the view. When the view's animation has filled
 * the bar, it calls back, which leads to FadeOut and finally to OnFadedOut. Meanwhile,
 * LoadThemedView can swap the view for the one that the server has chosen, once both its name and
 * the asset service are ready.
 */
#include "game/session/preloader_feature.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/logger_service.h"
#include "framework/platform/device_service.h"
#include "framework/ui/resource_view.h"
#include "framework/ui/shown.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/session/login_feature.h"
#include "protocol/sharedAsset.pb.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(PreLoaderFeatureConfig);

class PreLoaderView final : public BaseView<> {
public:
    void Init(const ConfigResolver& configResolver, bool logsEnabled, float progress) {
        GetObject().Root().SetPersistent(true);
        _isDebug = configResolver.IsDebug();
        lastProgress = progress;
        if (_storeButton) _storeButton->GetObject().Hide();
        // Progress is in percent, but the image takes a fraction: 35 becomes 0.35.
        if (_progressBarFillImage) _progressBarFillImage->SetFillAmount(progress / 100);
        if (!_debugPanel) return;
        _debugPanel->SetActive(_isDebug || logsEnabled);
        if (!_environmentText) return;
        _environmentText->SetText(configResolver.EnvironmentName() + (logsEnabled ? " logs enabled" : ""));
        // Outside debug mode the panel is visible only if logs are enabled, so red text means just
        // that.
        if (!_isDebug) _environmentText->SetColor({1, 0, 0, 1});
    }

    void DisplayLoadingProgress(float progress, std::function<void()> onFilled) {
        // The bar never moves back. If a queue had filled 35 and starts again at 0, the bar stays
        // where it was until the new sum exceeds the old one.
        if (progress <= lastProgress) return;
        lastProgress = progress;
        if (!_progressBarFillImage) return;
        _fillTween.Kill();
        // Starts from the amount that is drawn now, not from the former target, so the bar doesn't
        // jump if the last animation was cut short. The reference is tested on each step because
        // the view may be destroyed meanwhile.
        _fillTween = stage::Tween::Value(_progressBarFillImage->FillAmount(), lastProgress / 100, _animationTime,
            [self = stage::Ref<PreLoaderView>(this)](float amount) {
                if (self) self->_progressBarFillImage->SetFillAmount(amount);
            }).OnComplete([full = IsFull(), onFilled = std::move(onFilled)] {
            if (full) onFilled();
        });
    }

    void DisplayText(const std::string& text) {
        // An empty text leaves the template's own text in place. Show relies on this, as it passes
        // _text even if none was ever set.
        if (_text && !text.empty()) _text->SetText(text);
    }

    void SetRelativeLoadingProgressVisible(bool toVisible) {
        SetShown(_text, toVisible);
        SetShown(_progressBar, toVisible);
    }

    // Fades the loading screen out when all images behind it are loaded, but doesn't wait much longer than MostSeconds.
    void StartExitTransition(std::function<void()> onComplete) {
        // Storing the callback is what starts the exit: until then, OnUpdate returns at its first
        // check.
        _onFadedOut = std::move(onComplete);
        _fullSince = stage::Get<stage::Clock>().RealTime();
    }
    void OnUpdate() override {
        constexpr int UntilDrawn = 3;
        constexpr double MostSeconds = 0.5;
        // Frames are counted only once the exit has started, because the first condition cuts the
        // second one short. The counter makes two updates return, and the third goes on.
        if (!_onFadedOut || ++_framesAwaited < UntilDrawn) return;
        const bool isLate = stage::Get<stage::Clock>().RealTime() - _fullSince > MostSeconds;
        if (!isLate && !stage::Get<stage::PicturePages>().ArePicturesComplete()) return;
        // The exchange empties _onFadedOut, so the next update returns early and the fade starts
        // only once.
        stage::Tween::Fade(_canvasGroup, 0, _exitTransitionDuration).OnComplete(std::exchange(_onFadedOut, nullptr));
    }

    const stage::Ref<ExtendedButton>& StoreButton() const { return _storeButton; }
    float Progress() const { return lastProgress; }
    // A sum of 99.99 is full, because 99.99 + 0.02 reaches 100, but 99.9 is not.
    bool IsFull() const { return lastProgress + Precision >= 100; }
    void StopFilling() { _fillTween.Kill(); }

private:
    // In percentage points. The bar counts as full even if rounding leaves it this far below 100.
    static constexpr float Precision = 0.02f;

    stage::Ref<stage::Text> _text;
    stage::Ref<ExtendedButton> _storeButton;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    float _exitTransitionDuration = 0.3f;
    stage::Ref<stage::Text> _environmentText;
    stage::Ref<stage::Object> _debugPanel;
    stage::Ref<stage::Object> _progressBar;
    stage::Ref<stage::Image> _progressBarFillImage;
    float _animationTime = 0.3f;

    // The target in percent. The drawn bar lags behind it while the animation runs.
    float lastProgress = 0;
    stage::Tween _fillTween;
    bool _isDebug = false;
    std::function<void()> _onFadedOut;
    int _framesAwaited = 0;
    // When the bar became full, in seconds of real time.
    double _fullSince = 0;

    STAGE_DESCRIBE(PreLoaderView, (BaseView<>), _text, _storeButton, _canvasGroup, _exitTransitionDuration,
        _environmentText, _debugPanel, _progressBar, _progressBarFillImage, _animationTime)
};
STAGE_REGISTER(PreLoaderView);

// A queue that moves the bar. The queue's event handlers refer to this struct. If they held the queue itself, it would
// never be destroyed.
struct PreLoaderFeature::Tracker {
    OperationsQueue queue;
    int totalWeight;
    // Stays 0 until the queue starts, because its operations are counted only then.
    float stepWeight = 0;
    stage::Subscriptions subscriptions;
};

// Defined here because the list of trackers needs the complete Tracker type, which the header only
// declares.
PreLoaderFeature::PreLoaderFeature() = default;
PreLoaderFeature::~PreLoaderFeature() = default;

void PreLoaderFeature::Initialize() {
    const auto config = GetConfig<PreLoaderFeatureConfig>();
    const auto original = FindResource(config->DefaultAssetName());
    // If the template is missing, there is no view. Progress is still added up, but a themed
    // screen won't appear either, since it only replaces an existing one.
    if (original) Show(*original, 0);
    else
        Debugger::LogError(
            "[Feature][PreLoader] the template of the loading screen is missing", config->DefaultAssetName());

    if (const auto login = GetFeature<LoginFeature>())
        Keep(login->OnPreloaderChosen.Subscribe(
            [this](const pellavo::SharedAsset& preloader) { LoadPreLoader(preloader); }));
    if (const auto assets = GetAssetBundlesService())
        _assetsReady = assets->OnServiceInitialized.Subscribe([this] { LoadThemedView(); });
}

void PreLoaderFeature::OnDispose() {
    _assetsReady.End();
    for (const auto& view : {_preLoaderView, _leavingView})
        if (view) view->GetObject().Root().Destroy();
    // The loop is shared, so it would keep hurrying after this feature is gone.
    stage::Get<stage::Loop>().SetHurried(false);
    ReleaseThemedView();
}

void PreLoaderFeature::Show(const stage::Template& original, float progress) {
    stage::Object& screen = original.Instantiate();
    const stage::Ref<PreLoaderView> view = screen.FindInChildren<PreLoaderView>();
    if (!view) {
        Debugger::LogError(
            "[Feature][PreLoader] the template of the loading screen has no PreLoaderView", screen.Name());
        return screen.Destroy();
    }
    // The current screen is replaced only after the new one has proved to contain a view. A faulty
    // template thus leaves the old screen in place.
    if (const auto former = std::exchange(_preLoaderView, view)) {
        former->StopFilling();
        former->GetObject().Root().Destroy();
    }
    _preLoaderView->Init(*GetConfigResolver(), GetConfig<LoggerConfig>()->EnablesLogs, progress);
    // The new view knows nothing of what was set on the former one, so the text and the visibility
    // are handed over here.
    _preLoaderView->DisplayText(_text);
    _preLoaderView->SetRelativeLoadingProgressVisible(_isProgressVisible);
    if (const auto& store = _preLoaderView->StoreButton())
        Keep(store->OnClick.Subscribe([this] { GetService<DeviceService>()->OpenAppStore(); }));
}

void PreLoaderFeature::LoadPreLoader(const pellavo::SharedAsset& preloader) {
    // If the assets aren't ready yet, only the name is kept, and the subscription made in
    // Initialize loads the view later.
    _dynamicAssetName = preloader.name();
    const auto assets = GetAssetBundlesService();
    if (assets && assets->InitializationState() == IAssetBundlesService::InitializationStates::Success)
        LoadThemedView();
}

void PreLoaderFeature::LoadThemedView() {
    // End the subscription, so that the view isn't loaded a second time: the server's answer and the assets may arrive
    // in the same frame.
    _assetsReady.End();
    const auto assets = GetAssetBundlesService();
    // An empty name means that the assets were ready before the server's choice arrived.
    // LoadPreLoader then calls this method again.
    if (_dynamicAssetName.empty() || !assets->AssetExists(_dynamicAssetName)) return;
    const auto onLoaded = [this, self = shared_from_this()](const Result<stage::Template>& result) {
        if (result.Failed() || !result.HasData())
            return Debugger::LogError("[Feature][PreLoader] Failed to load asset", "AssetName: " + _dynamicAssetName);
        // Keep the current screen if its bar is full: a new one would never close, because the bar fills only once.
        if (!_preLoaderView || _preLoaderView->IsFull()) return;
        Show(*result.SharedData(), _preLoaderView->Progress());
    };
    // If the server chooses a second time, the first asset has to be released before its ID is
    // overwritten.
    ReleaseThemedView();
    // The asset is loaded unmanaged, so this class has to release it through the stored ID. It
    // comes as a template, because Show makes the instance itself.
    _assetRequestID = assets->LoadAsset<stage::Template>(
        _dynamicAssetName, stage::InAnyCase(onLoaded), {.Managed = false, .Instantiate = false});
}

void PreLoaderFeature::TrackOperationQueueProgress(const OperationsQueue& queue, int weight) {
    // The handlers below keep this iterator. It must stay valid while other trackers come and go,
    // which a list guarantees and a vector wouldn't.
    const auto tracker = _trackers.insert(_trackers.end(), Tracker{queue, weight});
    tracker->subscriptions += queue.OnOperationQueueStartedEvent().Subscribe([this, tracker] {
        const int count = tracker->queue.OperationsCount();
        // A weight of 70 and two operations give 35 each. An empty queue gets 0, which avoids
        // dividing by zero.
        tracker->stepWeight = count > 0 ? static_cast<float>(tracker->totalWeight) / static_cast<float>(count) : 0;
        Debugger::Log(
            "[Feature][Preloader] OnQueueStarted", stage::Format("{0}, {1}, {2}, {3}", tracker->totalWeight, count,
                                                       tracker->stepWeight, tracker->queue.FlowName()));
        // The share is stored apart from the tracker, so it still counts after the queue has
        // completed and its tracker is erased. Queues with the same flow name would overwrite each
        // other's share.
        _progress[tracker->queue.FlowName()] = 0;
        HurryWhileLoading();
    });
    tracker->subscriptions += queue.OnOperationCompleteEvent().Subscribe([this, tracker](const Result<>& result) {
        if (result.Failed()) return;
        _progress[tracker->queue.FlowName()] += tracker->stepWeight;
        ShowProgress();
    });
    tracker->subscriptions += queue.OnOperationQueueCompleteEvent().Subscribe([this, tracker](const Result<>&) {
        _trackers.erase(tracker);
        HurryWhileLoading();
    });
}

// Runs frames as fast as possible while queues run, but not while the sign-in screen is open: the player may take any
// time there.
void PreLoaderFeature::HurryWhileLoading() {
    stage::Get<stage::Loop>().SetHurried(_isProgressVisible && !_trackers.empty());
}

void PreLoaderFeature::ShowProgress() {
    float progress = 0;
    // With 70 from one queue and 15 from another, the bar goes to 85. The weights of all queues
    // have to add up to 100 for the screen to close.
    for (const auto& [flow, share] : _progress) progress += share;
    if (_preLoaderView) _preLoaderView->DisplayLoadingProgress(progress, InAnyCase([this] { FadeOut(); }));
}

void PreLoaderFeature::DisplayLoadingProgressText(const std::string& text) {
    _text = text;
    if (_preLoaderView) _preLoaderView->DisplayText(text);
}

void PreLoaderFeature::SetRelativeLoadingProgressVisible(bool toVisible) {
    _isProgressVisible = toVisible;
    HurryWhileLoading();
    if (_preLoaderView) _preLoaderView->SetRelativeLoadingProgressVisible(toVisible);
}

bool PreLoaderFeature::CoversGame() const { return _preLoaderView || _leavingView; }

// Drops back to 0 when FadeOut takes the view away, so 0 doesn't prove that loading has yet to
// begin.
float PreLoaderFeature::Progress() const { return _preLoaderView ? _preLoaderView->Progress() : 0; }

void PreLoaderFeature::ReleaseThemedView() {
    const auto assets = GetAssetBundlesService();
    // 0 stands for no request. The exchange resets the ID, so a second call releases nothing.
    if (assets && _assetRequestID != 0) assets->ReleaseUnManagedAsset(std::exchange(_assetRequestID, 0));
}

void PreLoaderFeature::FadeOut() {
    // With no trackers left, the next call turns hurried frames off.
    _trackers.clear();
    HurryWhileLoading();
    ReleaseThemedView();
    if (!_preLoaderView) return;
    // From here on, progress and text no longer reach the view, but CoversGame() stays true until
    // the fade has ended. A second call of FadeOut stops at the check above.
    _leavingView = std::exchange(_preLoaderView, nullptr);
    _leavingView->StopFilling();
    _leavingView->StartExitTransition(WhileAlive([this] {
        // The reference is cleared before the event is raised, so its handlers already see
        // CoversGame() return false.
        std::exchange(_leavingView, nullptr)->GetObject().Root().Destroy();
        OnFadedOut.Raise();
    }));
}

}  // namespace Engine
