#include "game/lobby/continent_background.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/layout/picture_frame.h"
#include "game/catalogue/saga.h"
#include "game/lobby/continent_background_view.h"
#include "game/sagas/saga_feature.h"

namespace Engine {

REGISTER_SCREEN(ContinentBackgroundView, ContinentBackgroundController);
STAGE_REGISTER(ContinentBackgroundTransition);

void ContinentBackgroundController::LoadContinentAsset(const ContinentBgData& data, ResultCallback onComplete) {
    BgLoadRequest request{
        .Data = data, .DefaultAssetName = "ContinentBg" + std::to_string(data.ContinentId), .OnComplete = onComplete};
    if (data.RoomId > 0) request.ConfigAssetName = "RoomBg" + std::to_string(data.RoomId);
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
    return hasOwn ? request.ConfigAssetName : request.DefaultAssetName;
}

void ContinentBackgroundController::LoadAsset() {
    if (_isLoading || _bgLoadRequests.empty()) return;
    _isLoading = true;
    const BgLoadRequest request = std::move(_bgLoadRequests.front());
    _bgLoadRequests.pop();
    const auto onLoaded = [this, self = shared_from_this(),
                           request](const Result<stage::Ref<ContinentBackgroundView>>& background) {
        _isLoading = false;
        if (IsDisposed()) {
            if (background.Data()) background.Data()->DestroyView();
        } else if (background.Success()) {
            Show(*background.Data(), request);
        } else if (_prevBgName == ChosenName(request)) {
            // The next one who wants it tries again.
            _prevBgName.clear();
        }
        if (request.OnComplete) request.OnComplete(background);
        LoadAsset();
    };
    GetAssetBundlesService()->LoadAsset<ContinentBackgroundView>(
        request.ConfigAssetName, onLoaded, {.FallbackAsset = request.DefaultAssetName, .Managed = false});
}

void ContinentBackgroundController::Show(ContinentBackgroundView& background, const BgLoadRequest& request) {
    const stage::Ref<ContinentBackgroundView> previous = View();
    if (previous) previous->Lower();
    background.GetObject().SetName(ChosenName(request));
    InjectData(std::make_shared<ContinentBgData>(request.Data));
    Initialize(background);
    background.Init([previous] {
        if (previous) previous->DestroyView();
    });
}

void ContinentBackgroundView::Init(const Callback& onComplete) {
    GetObject().SetPersistent(true);
    if (Data()->EnableTransition) return StartTransition(Transition::TransitionType::In, onComplete);
    if (_bgImage) _bgImage->SetColor({1, 1, 1, 1});
    onComplete();
}

void ContinentBackgroundView::Cover() {
    if (!_bgImage || !_bgImage->GetSprite()) return;
    _bgImage->GetRect()->SetSize(CoveringSize(_bgImage->GetSprite()->Size(), GetRect()->Size()));
}

void ContinentBackgroundView::Lower() {
    if (!_canvasExtension) return;
    --_canvasExtension->Settings().SortingOrder;
    _canvasExtension->Init();
}

void ContinentBackgroundTransition::OnWake() {
    if (_rectTransform) _originalScale = _rectTransform->LocalScale();
}

void ContinentBackgroundTransition::In() {
    if (_bgCanvasGroup) _bgCanvasGroup->SetAlpha(_initialAlpha);
    Play(stage::Tween::Fade(_bgCanvasGroup, _finalAlpha, _animTime));
    if (_rectTransform) _rectTransform->SetLocalScale(_originalScale * _initialScaleFactor);
    Play(stage::Tween::Scale(_rectTransform, _originalScale, _animTime).SetEase(_animEase));
}

}  // namespace Engine
