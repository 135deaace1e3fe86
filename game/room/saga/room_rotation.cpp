/*
 * Shows which game the current saga track is running, when the next one starts, and hides the
 * strip if there is nothing to rotate. The strip's controller keeps the track's rotation object
 * and redraws on each cycle update, while the popup reads the rotation once when it loads. Both
 * controllers get their data through SagaFeature and pass it to a view that only fills in widgets.
 */
#include "game/room/saga/room_rotation.h"

#include "framework/ui/into_image.h"
#include "game/room/hud/pattern_hint.h"
#include "game/room/hud/pattern_hint_view.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/server_countdown.h"

namespace Engine {

class RoomRotationPopupView final : public BasePopupView<> {
public:
    void Show(const SagaTrackRoomRotationController& rotation);

    stage::Ref<stage::Image> _trackIcon;
    stage::Ref<stage::Text> _gameplayName;
    stage::Ref<TimerText> _nextGameplayTimer;
    std::vector<stage::Ref<stage::Object>> _gameplayIcons;
    stage::Ref<stage::Button> _closeButton;
    stage::Ref<PatternHintView> _patternHintView;

    STAGE_DESCRIBE(RoomRotationPopupView, (BasePopupView<>), _trackIcon, _gameplayName, _nextGameplayTimer,
        _gameplayIcons, _closeButton, _patternHintView)
};

REGISTER_SCREEN(RoomRotationView, RoomRotationController);
REGISTER_SCREEN(RoomRotationPopupView, RoomRotationPopupController);

void RoomRotationView::Show(const SagaTrackRoomRotationController& rotation) {
    ShowGame(_gameplayIcons, rotation.CurrentCycle);
    _gameplayNameText->SetText(rotation.CurrentCycle.GameplayName);
    _nextGameplayNameText->SetText("Next: " + rotation.NextCycle.GameplayName);
    CountDownTo(_nextGameTimer, rotation.NextCycleAt);
}

// Hides this view in rooms that don't belong to a saga, because they always have the same game.
void RoomRotationController::OnViewLoaded() {
    const auto sagas = GetFeature<SagaFeature>();
    const auto& room = GetFeature<RoomFeature>()->Data();
    // Without room data or a current track, the method also ends here, so _rotation stays null.
    // Refresh dereferences it unchecked, so it must run only after the assignment below.
    if (!room || !room->IsSaga || !sagas->CurrentTrack()) return View()->GetObject().Hide();
    _rotation = sagas->CurrentTrack()->RoomRotationController();
    Keep(_rotation->OnCycleUpdated.Subscribe([this] { Refresh(); }));
    Refresh();
}

void RoomRotationController::Refresh() {
    // A later cycle update can show the strip again, because the subscription stays in place while
    // the strip is hidden.
    const bool isShown = !_rotation->IsSingleRotation();
    View()->GetObject().SetActive(isShown);
    if (isShown) View()->Show(*_rotation);
}

void RoomRotationPopupView::Show(const SagaTrackRoomRotationController& rotation) {
    _gameplayName->SetText(rotation.CurrentCycle.GameplayName);
    ShowGame(_gameplayIcons, rotation.CurrentCycle);
    CountDownTo(_nextGameplayTimer, rotation.NextCycleAt);
}

void RoomRotationPopupController::OnViewLoaded() {
    // Subscribe before the check for a track, so that the popup can be closed even when it has
    // nothing to show.
    Keep(View()->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    const auto sagas = GetFeature<SagaFeature>();
    const GameContentSagaTrack* const track = sagas->CurrentTrack();
    if (!track) return;
    sagas->LoadTrackIcon(*track, IntoImage(View()->_trackIcon));
    View()->Show(*track->RoomRotationController());
    Create<PatternHintController>()->Initialize(*View()->_patternHintView);
}

}  // namespace Engine
