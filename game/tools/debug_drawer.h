// The drawer for developers at the left edge of the screen. Its buttons delete the saved sign-in, play videos and
// animations, and show the car ride that follows a round, with made-up results.
#pragma once

#include "framework/states/fsm_state.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/video_play_service.h"
#include "game/session/bingo_actions.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class DebugPanel final : public BaseView<> {
public:
    stage::Ref<stage::RectTransform> _panel;
    stage::Ref<stage::Button> _hide;
    stage::Ref<stage::Text> _stateIndicator;
    stage::Ref<stage::Button> _deleteKey, _deleteUserId, _loginFB, _showEndGameSummary, _colProgPopupBtn, _reloadBtn,
        _forceUpdateBtn, _pendingMaintenanceBtn, _runMinigame, _rewindDefaultVideo, _rewindCustomVideo;
    stage::Ref<BingoActionButton> _startDefaultVideo, _stopDefaultVideo, _startCustomVideo, _stopCustomVideo;
    STAGE_DESCRIBE(DebugPanel, (BaseView<>), _panel, _hide, _stateIndicator, _deleteKey, _deleteUserId, _loginFB,
        _showEndGameSummary, _colProgPopupBtn, _reloadBtn, _forceUpdateBtn, _pendingMaintenanceBtn, _runMinigame,
        _rewindDefaultVideo, _rewindCustomVideo, _startDefaultVideo, _stopDefaultVideo, _startCustomVideo,
        _stopCustomVideo)
};

class DebugDrawerController final : public BaseViewController<DebugPanel> {
    void OnViewLoaded() override;
    void ShowState(const FSMState& state);
    void ShowHide();
    void ShowCurrencyAnim();
    void SetUpFilm(
        const BingoActionButton& start, const BingoActionButton& stop, const stage::Ref<stage::Button>& rewind);
    void ShowScreenWithFilm();

    bool _isHidden = true;
};

}  // namespace Engine
