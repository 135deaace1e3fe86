#include "game/tools/tools.h"

#include "game/tools/debug_panel_service.h"
#include "game/tools/error_alert_service.h"

namespace Engine {

void Tools::AddTo(Client& client) {
    if (AreWanted) client.GetServiceResolver()->Add<ErrorAlertService, DebugPanelService>();
}

}  // namespace Engine
