// Decides which popup is on the screen. A feature only creates the popup's controller and passes it on; this service
// loads, shows, closes and disposes it.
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

    // Raised when no popup is open or waiting for its turn. A change of the application state raises it too, even if
    // there was no popup before. Popups for other application states may still be waiting.
    stage::Event<> OnNoMorePopupsToShow;
    stage::Event<PopupControllerBase&> OnPopupShown;
    stage::Event<PopupControllerBase&> OnPopupClosed;

    // Shows a popup as soon as its turn comes. The callback is called when the popup has been loaded, or with a failure
    // if it won't be shown. If no options are passed, those in OptionsLibrary() are used.
    virtual void Show(std::shared_ptr<PopupControllerBase> controller,
        PopupDisplayMode mode = PopupDisplayMode::Regular, ResultCallback onComplete = {},
        std::optional<PopupOptions> customOptions = {}) = 0;
    void Show(std::shared_ptr<PopupControllerBase> controller, PopupOptions options) {
        Show(std::move(controller), PopupDisplayMode::Regular, {}, std::move(options));
    }

    // Closes the popups that `closeCommand` selects, and calls back when they are gone. Popups that are requested in
    // the meantime aren't shown.
    virtual void CloseAllPopups(PopupCloseCommand closeCommand, ResultCallback onComplete = {}) = 0;
    // Closes a popup. If it is still waiting, the callback of its Show gets a failure. With `closeBeforeShowLegal`,
    // that callback isn't called at all.
    virtual void Close(int id, PopupCloseCommand closeCommand = PopupCloseCommand::Close,
        bool closeBeforeShowLegal = false, ResultCallback onComplete = {}) = 0;
    // Closes the popup in front.
    virtual void CloseCurrent(
        PopupCloseCommand closeCommand = PopupCloseCommand::Close, ResultCallback onComplete = {}) = 0;

    virtual bool IsActiveAnyPopup() const = 0;
    virtual bool IsLoadingAnyPopup() const = 0;
    // Returns the id of the popup in front. -1 if no popup is open.
    virtual int GetTopActivePopupId() const = 0;
    virtual PopupOptionsLibrary& OptionsLibrary() = 0;

    // Whether popups are blocked. Requested popups wait until the block ends.
    virtual bool IsLogicallyBlocked() const = 0;
    // Blocks or unblocks popups, until the next call or the next change of the application state.
    virtual void ChangeBlockState(bool isLogicallyBlocked) = 0;
    // Blocks popups as long as the subscription is kept: Keep(popups->Block()).
    virtual stage::Subscription Block() = 0;
    // Marks the player as busy, as long as the subscription is kept. In the meantime, popups with `.WaitsWhileBusy`
    // have to wait. Other popups are still shown.
    virtual stage::Subscription MarkBusy() = 0;

    // Called once, when all services have started.
    virtual void InitializeLoadingScreen() = 0;
    // Returns a new id for a popup: 1, 2, 3…
    virtual int GiveNextPopupId() = 0;
};

}  // namespace Foundation
