/*
 * Builds a row of buttons, one for each continent whose prefab could be loaded, and highlights the
 * one where the lobby stands. LoadContinents fetches the prefabs and announces the end;
 * CreateButtons then clones them and hands their controllers to ContinentHighlight, which holds
 * the buttons and the current selection. A press only sets the continent in LobbyRoomFeature;
 * highlight and music follow in OnContinentUpdated. Buttons of the world tour also show progress,
 * a lock or completion, as it stands when their view loads.
 */
#include "game/lobby_screen/continent_buttons.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby_screen/lobby_screen.h"
#include "stage/screen/image.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

// A button that shows how much of the continent's collections the player has.
class WorldTourContinentButtonView final : public BaseContinentButtonView {
public:
    // x is what the player has and y the total, so 3 of 12 fills a quarter of the bar. A total of
    // 0 leaves the bar as it is, which avoids a division by zero.
    void SetProgress(stage::Vector2 collectedAndTotal) {
        if (collectedAndTotal.y > 0) _progressBar->SetFillAmount(collectedAndTotal.x / collectedAndTotal.y);
    }
    void ShowLocked() {
        if (_isV2) SetShown(_bar, false);
    }
    void ShowComplete() {
        _progressBar->SetFillAmount(1);
        if (_isV2) SetShown(_completeFrame, true);
    }

private:
    stage::Ref<stage::Image> _progressBar;
    stage::Ref<stage::Object> _bar, _completeFrame;
    // Whether the button belongs to the second version of the bottom bar.
    bool _isV2 = false;

    STAGE_DESCRIBE(WorldTourContinentButtonView, (BaseContinentButtonView), _progressBar, _bar, _completeFrame, _isV2)
};

// Highlights the button with a frame and a turning glow, and enlarges the continent's character.
class ContinentButtonTransition final : public Transition {
    void In() override;
    void Out() override;
    void OnBaseMonoDestroy() override {
        // The glow turns endlessly, so its tween has to be stopped here and does not end by
        // itself.
        _rotatingTween.Kill();
        Transition::OnBaseMonoDestroy();
    }
    void SetLit(bool isLit) {
        SetShown(_hlFrame, isLit);
        SetShown(_hlRotator, isLit);
    }

    stage::Ref<stage::RectTransform> _characterRect;
    stage::Ref<stage::Object> _hlFrame, _hlRotator;
    stage::Vector3 _rotationAngle{0, 0, -180};
    float _rotationTime = 1.5f;
    stage::Ease _rotationTransition = stage::Ease::Linear;
    float _characterScale = 1.1f;
    float _charScaleUpDuration = 0.5f, _charScaleDownDuration = 0.3f;
    stage::Ease _charScaleTransition = stage::Ease::OutBounce;
    stage::Tween _rotatingTween;

    STAGE_DESCRIBE(ContinentButtonTransition, (Transition), _characterRect, _hlFrame, _hlRotator, _rotationAngle,
        _rotationTime, _rotationTransition, _characterScale, _charScaleUpDuration, _charScaleDownDuration,
        _charScaleTransition)
};

REGISTER_SCREEN(BaseContinentButtonView, ContinentButtonController);
STAGE_REGISTER(WorldTourContinentButtonView);
STAGE_REGISTER(ContinentButtonTransition);

void ContinentButtonTransition::In() {
    SetLit(true);
    if (_hlRotator) {
        // If In runs again without an Out in between, the old endless tween must not go on beside
        // the new one.
        _rotatingTween.Kill();
        _rotatingTween = stage::PauseWhenIdle(stage::Tween::Rotate(_hlRotator, _rotationAngle, _rotationTime)
                                                  .SetEase(_rotationTransition)
                                                  .SetLoops(stage::Tween::Endless));
    }
    Play(stage::Tween::Scale(_characterRect, _characterScale, _charScaleUpDuration).SetEase(_charScaleTransition));
}

void ContinentButtonTransition::Out() {
    _rotatingTween.Kill();
    // Killing the tween leaves the glow at whatever angle it had reached, so it is turned back to
    // zero for the next In.
    if (_hlRotator) _hlRotator->GetTransform().SetLocalRotation({});
    SetLit(false);
    Play(stage::Tween::Scale(_characterRect, 1, _charScaleDownDuration).SetEase(stage::Ease::Linear));
}

void BaseContinentButtonView::Init(std::function<void()> onClick) {
    _presses = _button->OnClick.Subscribe(std::move(onClick));
}

void ContinentButtonController::OnViewLoaded() {
    const int continentId = View()->ContinentId();
    View()->Init([this, continentId] {
        const auto lobby = GetFeature<LobbyRoomFeature>();
        // Pressing the current continent does nothing, so the lobby keeps its room. For another
        // continent, no particular room is asked for.
        if (lobby->Continent().Id != continentId) lobby->SetContinent(continentId, LobbyRoomFeature::NoRoom);
    });
    const auto tour = View().As<WorldTourContinentButtonView>();
    if (!tour) return;
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    // Completion is tested first, so a continent that is both complete and locked appears
    // complete.
    if (collectibles->IsContinentComplete(continentId)) tour->ShowComplete();
    else if (GetFeature<LobbyRoomFeature>()->IsContinentLocked(continentId)) tour->ShowLocked();
    else tour->SetProgress(collectibles->CalculateContinentProgress(continentId));
}

void ContinentHighlight::Set(std::vector<std::shared_ptr<ContinentButtonController>> buttons, int continentId) {
    _buttons = std::move(buttons);
    // The old selection is dropped without a Deselect, because CreateButtons has already disposed
    // of the old buttons by now.
    _current.reset();
    MoveTo(continentId);
}

bool ContinentHighlight::MoveTo(int continentId) {
    const auto button = std::ranges::find_if(
        _buttons, [continentId](const auto& candidate) { return candidate->View()->ContinentId() == continentId; });
    // If the continent has no button, the previous highlight stays, and the caller can tell from
    // the result.
    if (button == _buttons.end()) return false;
    if (_current) _current->View()->Deselect();
    _current = *button;
    _current->View()->Select();
    return true;
}

void ContinentButtonGroupController::LoadContinents() {
    _isLoading = true;
    // Each call subscribes again, so a second one would make the handler run twice for each event.
    // Until CreateButtons has run, the handler finds no button and changes nothing.
    Keep(GetFeature<LobbyRoomFeature>()->OnContinentUpdated.Subscribe([this] { OnContinentUpdated(); }));
    const auto& continents = GetFeature<GameContentFeature>()->GetGameContentModel().Continents;
    OperationsQueue queue = CreateOperationQueue();
    for (const int id : Data()->ContinentIds) {
        if (!continents.Find(id)) continue;
        queue.AndOptional([this, id](ResultCallback done) {
            // Holding self keeps the controller alive until the asset has arrived or failed, as
            // the handler writes to its members.
            const auto keep = [this, self = shared_from_this(), id, done](
                                  const Result<stage::Ref<BaseContinentButtonView>>& button) {
                // A failure is logged and leaves no entry in the map, so CreateButtons passes over
                // that id.
                if (button.Success()) _continentPrefabs[id] = button.Data();
                else Debugger::LogError("Failed to load a continent with id #" + std::to_string(id));
                done(button);
            };
            GetAssetBundlesService()->LoadAsset<BaseContinentButtonView>(
                "Continent" + std::to_string(id), stage::InAnyCase(keep), {.Instantiate = false});
        });
    }
    // The result is ignored: listeners hear of the end even if some prefabs are missing.
    queue.Finally([this](const Result<>&) {
        _isLoading = false;
        OnContinentsLoaded.Raise();
    });
    queue.Run("Load Continent Prefabs");
}

void ContinentButtonGroupController::CreateButtons() {
    // The old buttons go first, so that a repeated call does not double the row. With the ids 1, 2
    // and 3 and no prefab for 2, the new row has 1 and 3, in the order of ContinentIds.
    Release();
    std::vector<std::shared_ptr<ContinentButtonController>> buttons;
    for (const int id : Data()->ContinentIds) {
        const auto found = _continentPrefabs.find(id);
        if (found == _continentPrefabs.end()) continue;
        stage::Object& copy = found->second->GetObject().Clone(&Data()->ContentContainer->GetObject());
        copy.SetName("Continent" + std::to_string(id));
        const auto button = Create<ContinentButtonController>();
        button->Initialize(*copy.Find<BaseContinentButtonView>());
        buttons.push_back(button);
    }
    _highlight.Set(std::move(buttons), GetFeature<LobbyRoomFeature>()->Continent().Id);
}

void ContinentButtonGroupController::Release() {
    // This is a copy taken before Clear, so that the highlight has let go of the controllers by
    // the time they are disposed of.
    const auto buttons = _highlight.Buttons();
    _highlight.Clear();
    for (const auto& button : buttons) button->Dispose();
}

void ContinentButtonGroupController::OnContinentUpdated() {
    const int continentId = GetFeature<LobbyRoomFeature>()->Continent().Id;
    // The music changes only for a continent that has a button in this group.
    if (_highlight.MoveTo(continentId)) GetSoundService()->LoadAndPlayMusic(LobbyMusicName(continentId));
}

}  // namespace Engine
