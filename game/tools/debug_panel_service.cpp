#include "game/tools/debug_panel_service.h"

#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/tools/circle_detector.h"
#include "game/tools/debug_drawer.h"
#include "game/tools/debug_panel.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"

namespace Engine {

STAGE_REGISTER(DebugPanelConfig);
STAGE_REGISTER(DebugPanelUIConfig);

namespace {

std::shared_ptr<const stage::Template> FindTemplate(const std::string& name) {
    auto found = stage::Get<stage::Assets>().Load<stage::Template>(name);
    if (!found) Debugger::LogError("[Tools][Panel] there is no such template", name);
    return found;
}

// Adds a page, which is empty if its template is missing. Without the empty page, each of the tabs after it would open
// the wrong page.
void AddPage(const DebugScreenItem& page, stage::Object& container) {
    if (const auto found = FindTemplate(page._debugScreenPrefab)) found->Instantiate(&container);
    else stage::Object::Create(page._screenName, &container);
}

}  // namespace

void DebugPanelService::Initialize() {
    stage::Object& holder = stage::Object::Create("GestureDetector");
    holder.SetPersistent(true);
    _circleDetector = &holder.Add<CircleDetector>();
    // Require two circles: players draw a single one by accident when they drag a list back and forth.
    _circleDetector->numOfCircleToShow = 2;
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double) {
        if (_circleDetector->IsGestureDone()) ShowDebugScreen();
    }));
}

void DebugPanelService::OnDispose() {
    CloseDebugScreen();
    if (_drawer) _drawer->Dispose();
    if (_circleDetector) _circleDetector->GetObject().Destroy();
}

bool DebugPanelService::IsOpen() const { return _debugPanelController && !_debugPanelController->IsDisposed(); }

void DebugPanelService::ShowDebugScreen() {
    if (!IsEnabled() || IsOpen()) return;
    const auto config = GetConfigResolver()->GetConfig<DebugPanelUIConfig>();
    if (!config || config->DebugPanelPrefab.empty()) return;
    const auto panel = FindTemplate(config->DebugPanelPrefab);
    if (!panel) return;

    stage::Object& object = panel->Instantiate();
    // Keep the panel open if the game loads another scene.
    object.SetPersistent(true);
    auto& view = *object.Find<DebugPanelView>();
    for (const DebugScreenItem& page : config->_debugScreens) AddPage(page, *view._screenContainer);
    _debugPanelController = GetControllerFactory()->Create<DebugPanelController>(config);
    _debugPanelController->Initialize(view);
    // Release the finger that has drawn the circles, so that it doesn't press what is below it.
    stage::Get<stage::Input>().FeedReleaseAll();
    if (!_drawer) ShowDrawer();
}

void DebugPanelService::ShowDrawer() {
    const auto drawer = FindTemplate("tools/DebugPanel");
    if (!drawer) return;
    stage::Object& object = drawer->Instantiate();
    object.SetPersistent(true);
    _drawer = GetControllerFactory()->Create<DebugDrawerController>();
    _drawer->Initialize(*object.Find<DebugPanel>());
}

void DebugPanelService::CloseDebugScreen() {
    if (IsOpen()) _debugPanelController->Dispose();
    _debugPanelController.reset();
}

}  // namespace Engine
