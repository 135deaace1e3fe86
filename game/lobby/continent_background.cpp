/*
 * Loads backgrounds one at a time from a queue and swaps each in for the one before.
 * LoadContinentAsset picks the asset names and queues the request, LoadAsset takes the oldest, and
 * its finish step shows the result, reports it and starts the next. _prevBgName holds the name
 * requested last, so an immediate repeat isn't queued, and _isLoading keeps loads from
 * overlapping.
 */
#include "game/lobby/continent_background.h"

#include "framework/assets/asset_bundles_service.h"
#include "game/lobby/continent_background_view.h"

namespace Engine {

REGISTER_SCREEN(ContinentBackgroundView, ContinentBackgroundController);
STAGE_REGISTER(ContinentBackgroundTransition);

void ContinentBackgroundController::LoadContinentAsset(const ContinentBgData& data, ResultCallback onComplete) {
    // Continent 3, room 12 and scenery "Beach" give "RoomBg12", with "RoomBg" as the fallback. A
    // saga background would take the place of "RoomBg12".
    BgLoadRequest request{
        .Data = data, .DefaultAssetName = "ContinentBg" + std::to_string(data.ContinentId), .OnComplete = onComplete};
    if (data.RoomId > 0) request.ConfigAssetName = "RoomBg" + std::to_string(data.RoomId);
    if (!data.RoomScenery.empty()) request.DefaultAssetName = "RoomBg";
    if (!data.SagaBackground.empty()) request.ConfigAssetName = data.SagaBackground;

    if (ChosenName(request) == _prevBgName) {
        if (onComplete) onComplete({});
        return;
    }
    // Must come before the next line, which moves the request away.
    _prevBgName = ChosenName(request);
    _bgLoadRequests.push(std::move(request));
    LoadAsset();
}

std::string ContinentBackgroundController::ChosenName(const BgLoadRequest& request) const {
    const bool hasOwn =
        !request.ConfigAssetName.empty() && GetAssetBundlesService()->AssetExists(request.ConfigAssetName, {});
    return hasOwn ? request.ConfigAssetName : request.DefaultAssetName + request.Data.RoomScenery;
}

void ContinentBackgroundController::LoadAsset() {
    if (_isLoading || _bgLoadRequests.empty()) return;
    _isLoading = true;
    const BgLoadRequest request = std::move(_bgLoadRequests.front());
    _bgLoadRequests.pop();
    // Holding self keeps the controller alive until the load ends, so the callback can still use
    // its members after disposal.
    const auto finish = [this, self = shared_from_this(), request](
                            const Result<stage::Ref<ContinentBackgroundView>>& background) {
        // Cleared before OnComplete runs, so that a request made from that callback can start
        // loading. The LoadAsset call at the end then returns early.
        _isLoading = false;
        if (IsDisposed()) {
            if (background.Data()) background.Data()->DestroyView();
        } else if (background.Success() && background.Data()) {
            Show(*background.Data(), request);
        } else if (_prevBgName == ChosenName(request)) {
            // Forget the name, so that the next request for this background tries to load it again.
            _prevBgName.clear();
        }
        if (request.OnComplete) request.OnComplete(background);
        LoadAsset();
    };
    const auto onLoaded = [finish, request](const Result<stage::Ref<ContinentBackgroundView>>& background) {
        if (background.Failed() || !background.Data()) return finish(background);
        // Waits for the image, so that the old background isn't removed before the new one can
        // cover it.
        background.Data()->WhenPainted(request.Data.RoomScenery, [finish, background] { finish(background); });
    };
    GetAssetBundlesService()->LoadAsset<ContinentBackgroundView>(request.ConfigAssetName, stage::InAnyCase(onLoaded),
        {.FallbackAsset = request.DefaultAssetName, .Managed = false});
}

void ContinentBackgroundController::Show(ContinentBackgroundView& background, const BgLoadRequest& request) {
    // Must be read before Initialize gives the controller its new view. Null for the first
    // background.
    const stage::Ref<ContinentBackgroundView> previous = View();
    if (previous) previous->StepBack();
    background.GetObject().SetName(ChosenName(request));
    background.GetObject().SetPersistent(true);
    InjectData(std::make_shared<ContinentBgData>(request.Data));
    Initialize(background);
    const auto remove = [previous] {
        if (previous) previous->DestroyView();
    };
    // With a transition, the old view stays beneath the new one until the fade has ended.
    if (request.Data.EnableTransition) background.StartTransition(Transition::TransitionType::In, remove);
    else remove();
}

void ContinentBackgroundView::StepBack() {
    auto* const canvas = GetObject().Find<CanvasExtension>();
    if (!canvas) return;
    --canvas->Settings().SortingOrder;
    canvas->Init();
}

void ContinentBackgroundTransition::In() {
    _bgCanvasGroup->SetAlpha(0);
    Play(stage::Tween::Fade(_bgCanvasGroup, 1, _animTime));
    _rectTransform->SetLocalScale({_initialScaleFactor, _initialScaleFactor, 1});
    Play(stage::Tween::Scale(_rectTransform, 1, _animTime).SetEase(_animEase));
}

}  // namespace Engine
