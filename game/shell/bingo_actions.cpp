/*
 * Binds the actions that are served by a service or by the pressed button's view rather than by a
 * feature: opening a web address or the app store, closing the current popup, and changing a
 * view's state. The services that it requires have to be registered before the call.
 */
#include "game/shell/bingo_actions.h"

#include "framework/platform/browser.h"
#include "framework/platform/device_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/view.h"

namespace Engine {

STAGE_REGISTER(BingoActionButton);

void BindServiceActions(const ServiceResolver& services) {
    const auto actions = services.Require<IActionService>();
    actions->BindAction(BingoActions::NavigateToUrl,
                        [](const std::string& url, ResultCallback done) { OpenURLUtils::OpenUrl(url, done); });
    // Neither of them is held: they end before their actions do.
    actions->BindAction(BingoActions::OpenAppStore,
                        [device = std::weak_ptr(services.Require<DeviceService>())](const ResultCallback& done) {
                            if (const auto open = device.lock()) open->OpenAppStore(done);
                        });
    actions->BindAction(BingoActions::Close,
                        [popups = std::weak_ptr(services.Require<IPopupService>())](const ResultCallback& done) {
                            if (const auto open = popups.lock()) open->CloseCurrent(PopupCloseCommand::Close, done);
                        });
    // Of the view that holds the button.
    actions->BindAction(BingoActions::GoToState, [](const ActionData& button, int state, ResultCallback done) {
        // A button without a view has no state to change, so the action completes at once.
        // Otherwise `done` is handed on to SetState.
        button.View ? button.View->SetState(state, done) : done({});
    });
}

}  // namespace Engine
