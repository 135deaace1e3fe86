#include "game/tools/tools.h"

#include "game/tools/back_office_users_service.h"
#include "game/tools/debug_panel_service.h"
#include "game/tools/email_service.h"
#include "game/tools/error_alert_service.h"
#include "game/tools/frame_rate_service.h"
#include "game/tools/text_collect_service.h"
#include "game/tools/udp_logger_service.h"

namespace Engine {

void Tools::AddTo(Client& client) {
    // Players need the frame rate service, too, though they don't see its counter.
    client.GetServiceResolver()->Add<FrameRateService>();
    if (!AreWanted) return;
    client.GetServiceResolver()
        ->Add<BackOfficeUsersService, ErrorAlertService, DebugPanelService, UDPLoggerService, EmailService,
            TextCollectService>();
}

}  // namespace Engine
