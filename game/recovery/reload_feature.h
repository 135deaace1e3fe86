// The server announces that it is about to start anew. The player finishes what he has paid for, reads why he is led
// out, and comes back to where he was.
#pragma once

#include <optional>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/session/state_ids.h"

namespace Engine {

class SwapConfirmController;

class ReloadFeature final : public BaseFeature {
public:
    // Each tells once where he was: in which room, or on which saga.
    std::optional<int> TryRecoverReloadRoomState();
    std::optional<std::string> TryRecoverReloadSagaState();
    // Until it has been told.
    bool IsComingBack() const;

    // Nobody knows what a command without an answer has cost and brought. As soon as no round is played and the line
    // is there, the game begins anew, which shows it, and brings the player back to where he was.
    void OnTradeAnswered(int errorCode);

    // He would lose something there: a round, its prizes, or cards whose round is about to begin.
    bool IsForbiddenReloadState(StateId state) const;

private:
    void Initialize() override;

    // As soon as the player may be disturbed. Asked again whenever he has gone on.
    void TryReload();
    void TryBeginAnew(StateId state);
    void LeaveRoom();
    void ShowConfirmationPopup();
    void SaveReloadState() const;
    bool IsRecoverable(StateId state) const;

    bool _isAnnounced = false;
    bool _isAnswerMissing = false;
    std::shared_ptr<SwapConfirmController> _confirmation;
};

}  // namespace Engine
