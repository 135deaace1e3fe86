#include "game/lobby/continent_background.h"

#include "framework/assets/asset_bundles_service.h"
#include "game/lobby/continent_background_view.h"
#include "game/sagas/saga.h"
#include "game/sagas/saga_feature.h"

namespace Engine {

REGISTER_SCREEN(ContinentBackgroundView, ContinentBackgroundController);
STAGE_REGISTER(ContinentBackgroundTransition);

void ContinentBackgroundController::LoadContinentAsset(const ContinentBgData& data, ResultCallback onComplete) {
    BgLoadRequest request{
        .Data = data, .DefaultAssetName = "ContinentBg" + std::to_string(data.ContinentId), .OnComplete = onComplete};
    if (data.RoomId > 0) request.ConfigAssetName = "RoomBg" + std::to_string(data.RoomId);
    if (!data.RoomScenery.empty()) request.DefaultAssetName = "RoomBg";
    const auto saga = GetFeature<SagaFeature>();
    if (saga->IsSaga() && saga->CurrentTrack())
        request.ConfigAssetName = "ContinentBg_" + saga->CurrentTrack()->AssetName;

    if (ChosenName(request) == _prevBgName) {
        if (onComplete) onComplete({});
        return;
    }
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
    const auto finish = [this, self = shared_from_this(), request](
                            const Result<stage::Ref<ContinentBackgroundView>>& background) {
        _isLoading = false;
        if (IsDisposed()) {
            if (background.Data()) background.Data()->DestroyView();
        } else if (background.Success() && background.Data()) {
            Show(*background.Data(), request);
        } else if (_prevBgName == ChosenName(request)) {
            // The next one who wants it tries again.
            _prevBgName.clear();
        }
        if (request.OnComplete) request.OnComplete(background);
        LoadAsset();
    };
    const auto onLoaded = [finish, request](const Result<stage::Ref<ContinentBackgroundView>>& background) {
        if (background.Failed() || !background.Data()) return finish(background);
        background.Data()->WhenPainted(request.Data.RoomScenery, [finish, background] { finish(background); });
    };
    GetAssetBundlesService()->LoadAsset<ContinentBackgroundView>(
        request.ConfigAssetName, onLoaded, {.FallbackAsset = request.DefaultAssetName, .Managed = false});
}

void ContinentBackgroundController::Show(ContinentBackgroundView& background, const BgLoadRequest& request) {
    const stage::Ref<ContinentBackgroundView> previous = View();
    const int side = previous && Data() && Data()->ContinentId > request.Data.ContinentId ? -1 : 1;
    background.GetObject().SetName(ChosenName(request));
    background.GetObject().SetPersistent(true);
    InjectData(std::make_shared<ContinentBgData>(request.Data));
    Initialize(background);
    const auto remove = [previous] {
        if (previous) previous->DestroyView();
    };
    if (!previous) return;
    // A room lies in its continent; only continents lie side by side.
    if (!request.Data.EnableTransition || !request.Data.RoomScenery.empty()) return background.Appear(remove);
    previous->Leave(-side, remove);
    background.Come(side, {});
}

void ContinentBackgroundView::Appear(const Callback& onComplete) {
    if (!_canvasGroup) return onComplete();
    _canvasGroup->SetAlpha(0);
    Tweens().Register(stage::Tween::Fade(_canvasGroup, 1, _fadeTime), true).OnComplete(onComplete);
}

void ContinentBackgroundView::Come(int side, const Callback& onComplete) {
    if (auto* const slide = GetObject().Find<ContinentBackgroundTransition>()) slide->SetSide(side);
    StartTransition(Transition::TransitionType::In, onComplete);
}

void ContinentBackgroundView::Leave(int side, const Callback& onComplete) {
    if (auto* const slide = GetObject().Find<ContinentBackgroundTransition>()) slide->SetSide(side);
    StartTransition(Transition::TransitionType::Out, onComplete);
}

void ContinentBackgroundTransition::Slide(float from, float to) {
    if (!_rectTransform) return;
    const float width = _rectTransform->Size().x;
    _rectTransform->SetAnchoredPosition({from * width, 0});
    Play(stage::Tween::MoveAnchoredX(_rectTransform, to * width, _animTime).SetEase(_animEase));
}

}  // namespace Engine
