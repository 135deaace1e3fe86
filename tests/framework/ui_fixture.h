// A client that can show screens, popups and application states.
#pragma once

#include "framework/assets/asset_folder_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_scheduler.h"
#include "framework/ui/view_controller_service.h"
#include "stage/assets/template.h"
#include "stage/screen/canvas.h"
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

    // Clicks the button, even if something covers it.
    static void Press(stage::Button& button) { stage::Get<stage::Pointers>().Click(button.GetObject()); }

    std::shared_ptr<ClientFSM> _fsm;
    std::shared_ptr<PopupService> _popups;
};

// A test with a canvas, for small templates that are written in the test itself.
class CanvasTest : public UiTest {
protected:
    CanvasTest() {
        stage::Get<stage::Pointers>();
        _canvas.Add<stage::Canvas>();
    }
    // Creates an object from the template `text`, and returns its first component of this class.
    template <class T>
    T& Make(const std::string& text) {
        return *stage::ParseTemplate(text, "part")->Instantiate(&_canvas).FindInChildren<T>();
    }

    stage::Object& _canvas = stage::Object::Create("canvas");
};

}  // namespace Foundation
