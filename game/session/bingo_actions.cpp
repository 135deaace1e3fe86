/*
 * Connects button actions to the services that carry them out. BindServiceActions gives the action
 * service a function for each of these actions. A video button, when it starts, puts its film's
 * data in as the action's argument, and the bound function passes that data on to the video
 * service.
 */
#include "game/session/bingo_actions.h"

#include "framework/net/bootstrap_loader.h"
#include "framework/platform/browser.h"
#include "framework/platform/device_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/video_play_service.h"

namespace Engine {

STAGE_REGISTER(BingoActionButton);

void BingoActionButton::OnStart() {
    const auto films = GetService<IVideoPlayService>();
    // The order matters: the film's data goes in first, and only then is further injection
    // forbidden.
    const auto inject = [this](std::any data) {
        InjectActionArgument(std::move(data));
        ForbidToInjectData();
    };
    // Without a video service or the matching data component nothing is injected, and the button
    // starts like an ordinary one.
    if (films && ActionType() == BingoActions::VideoPlayBegin)
        if (const auto* film = GetObject().Find<BeginVideoPlayDataComponent>())
            inject(films->BuildBeginVideoPlayData(*film));
    if (films && ActionType() == BingoActions::VideoPlayEnd)
        if (const auto* film = GetObject().Find<EndVideoPlayDataComponent>())
            inject(films->BuildEndVideoPlayData(*film));
    // The base class starts last, when the argument is already in place.
    ActionButton::OnStart();
}

void BindServiceActions(const ServiceResolver& services) {
    const auto actions = services.Require<IActionService>();
    // A path such as "/home" is a page on the game's own server.
    actions->BindAction(BingoActions::NavigateToUrl, [](const std::string& url, ResultCallback done) {
        // "/home" is rebased to the login server's address; a URL that doesn't begin with a slash
        // is opened unchanged.
        OpenURLUtils::OpenUrl(url.starts_with('/') ? BootstrapLoader::RebaseToLogin(url) : url, done);
    });
    // Capture weak pointers: these services end before the actions do.
    actions->BindAction(BingoActions::OpenAppStore,
        [device = std::weak_ptr(services.Require<DeviceService>())](const ResultCallback& done) {
            if (const auto open = device.lock()) open->OpenAppStore(done);
        });
    actions->BindAction(
        BingoActions::Close, [popups = std::weak_ptr(services.Require<IPopupService>())](const ResultCallback& done) {
            if (const auto open = popups.lock()) open->CloseCurrent(PopupCloseCommand::Close, done);
        });
    // Both video actions copy this weak pointer, so neither of them keeps the service alive.
    const std::weak_ptr films = services.Require<IVideoPlayService>();
    actions->BindAction(BingoActions::VideoPlayBegin, [films](BeginVideoPlayData film, ResultCallback done) {
        if (const auto open = films.lock()) open->CreateVideoChannel(std::move(film), std::move(done));
    });
    actions->BindAction(BingoActions::VideoPlayEnd, [films](const EndVideoPlayData& film, ResultCallback done) {
        if (const auto open = films.lock()) open->DisposeVideoChannel(film, std::move(done));
    });
    // Changes the state of the view that contains the button.
    actions->BindAction(BingoActions::GoToState, [](const ActionData& button, int state, ResultCallback done) {
        // A button without a view has no state to change, but `done` is still called with a
        // default result so that its caller isn't left waiting.
        button.View ? button.View->SetState(state, done) : done({});
    });
}

}  // namespace Engine
