// A client that shows screens, popups and application states, driven by hand.
#pragma once

#include "framework/assets/asset_folder_service.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_scheduler.h"
#include "framework/ui/view_controller_service.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {

class UiTest : public ClientTest {
protected:
    UiTest() {
        Inject<IAssetBundlesService>(std::make_shared<AssetFolderService>());
        Inject<IBackHandleService>(std::make_shared<BackHandleService>());
        Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
        _fsm = Inject<ClientFSM>(std::make_shared<ClientFSM>());
        Inject<IControllerFactory>(std::make_shared<ControllerFactory>());
        Inject<IViewControllerService>(std::make_shared<ViewControllerService>());
        Inject<LoadingScreenService>(std::make_shared<LoadingScreenService>());
        _popups = Inject<IPopupService>(std::make_shared<PopupService>());
        _popups->InitializeLoadingScreen();
    }

    IControllerFactory& Factory() { return *Services().Resolve<IControllerFactory>(); }

    // As a finger does.
    static void Press(stage::Button& button) { stage::Get<stage::Pointers>().Click(button.GetObject()); }

    std::shared_ptr<ClientFSM> _fsm;
    std::shared_ptr<PopupService> _popups;
};

}  // namespace Foundation
