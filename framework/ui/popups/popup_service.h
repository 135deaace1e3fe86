// Decides which popup is on the screen. Features make a popup's controller and hand it over; loading, showing, closing
// and disposing are done here.
//
//     GetPopupService()->Show(Create<InboxPopupController>(mails), {.AllowedStates = {StateId::Lobby}});
#pragma once

#include <memory>
#include <optional>

#include "framework/core/result.h"
#include "framework/ui/popups/popup_options.h"
#include "stage/core/event.h"

namespace Foundation {

class PopupControllerBase;

class IPopupService {
public:
    virtual ~IPopupService() = default;

    // Nothing is shown and nothing waits for its turn any more.
    stage::Event<> OnNoMorePopupsToShow;
    stage::Event<PopupControllerBase&> OnPopupShown;
    stage::Event<PopupControllerBase&> OnPopupClosed;

    // Takes the popup over. The callback tells whether it could be loaded, or why it was refused. Without options,
    // those of the library apply.
    virtual void Show(std::shared_ptr<PopupControllerBase> controller,
        PopupDisplayMode mode = PopupDisplayMode::Regular, ResultCallback onComplete = {},
        std::optional<PopupOptions> customOptions = {}) = 0;
    void Show(std::shared_ptr<PopupControllerBase> controller, PopupOptions options) {
        Show(std::move(controller), PopupDisplayMode::Regular, {}, std::move(options));
    }

    // Calls back when the popups that the command reaches have gone.
    virtual void CloseAllPopups(PopupCloseCommand closeCommand, ResultCallback onComplete = {}) = 0;
    // `closeBeforeShowLegal`: when it still waits, the callback of its Show is dropped instead of told.
    virtual void Close(int id, PopupCloseCommand closeCommand = PopupCloseCommand::Close,
        bool closeBeforeShowLegal = false, ResultCallback onComplete = {}) = 0;
    // The one in front.
    virtual void CloseCurrent(
        PopupCloseCommand closeCommand = PopupCloseCommand::Close, ResultCallback onComplete = {}) = 0;

    virtual bool IsActiveAnyPopup() const = 0;
    virtual bool IsLoadingAnyPopup() const = 0;
    // -1 when there is none.
    virtual int GetTopActivePopupId() const = 0;
    virtual PopupOptionsLibrary& OptionsLibrary() = 0;

    // While it is blocked, popups wait.
    virtual bool IsLogicallyBlocked() const = 0;
    // Until somebody clears it, or another state comes.
    virtual void ChangeBlockState(bool isLogicallyBlocked) = 0;
    // For as long as the owner keeps it: Keep(popups->Block()).
    virtual stage::Subscription Block() = 0;
    // The player is busy for as long as the owner keeps it. Popups with `.WaitsForBreak` are put aside meanwhile, like
    // those of another state; all others come.
    virtual stage::Subscription NoBreak() = 0;

    // Once, when all services have started.
    virtual void InitializeLoadingScreen() = 0;
    // For popups: 1, 2, 3…
    virtual int GiveNextPopupId() = 0;
};

}  // namespace Foundation
