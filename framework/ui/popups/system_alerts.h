// The implementation of alerts. Code that shows alerts only needs system_alerts_service.h.
#pragma once

#include "framework/core/base_service.h"
#include "framework/ui/canvas_settings.h"
#include "framework/ui/controller.h"
#include "framework/ui/popups/system_alerts_service.h"

namespace Foundation {

class SystemAlertConfig final : public BaseCommonServiceConfig {
public:
    // The template of alerts that don't name one.
    std::string ResourceRelativePath = "DefaultSystemAlert";
    // The canvas of the blocker behind an alert.
    Foundation::CanvasSettings CanvasSettings;
    AlertInfo InternetDisconnection;
    AlertInfo SocketDisconnection;
    AlertInfo GenericError;
    STAGE_DESCRIBE(SystemAlertConfig, (BaseCommonServiceConfig), ResourceRelativePath, CanvasSettings,
        InternetDisconnection, SocketDisconnection, GenericError)
};

class SystemAlertsService final : public BaseService<SystemAlertConfig>, public ISystemAlertsService {
public:
    using ISystemAlertsService::ShowAlertMessage;
    void ShowAlertMessage(std::optional<AlertInfo> alertInfo, ResultCallback onCloseButtonClicked) override;
    void ShowSmartAlertMessage(std::optional<AlertInfo> alertInfo, ResultCallback onCloseButtonClicked) override;
    void ShowSocketDisconnectionAlert(ResultCallback onCloseButtonClicked) override;
    void ShowInternetDisconnectionAlert(ResultCallback onCloseButtonClicked);

private:
    void DisposeOwned() override;

    // The alerts on the screen. They dispose themselves when they are closed.
    ControllerContainer _alerts;
};

}  // namespace Foundation
