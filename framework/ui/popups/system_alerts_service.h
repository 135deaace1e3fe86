// Messages that the player has to see. They are shown immediately, in front of everything else.
#pragma once

#include <optional>
#include <string>

#include "framework/core/result.h"
#include "stage/core/describe.h"

namespace Foundation {

// What an alert says. If a text isn't set, the one in the alert's template stays.
struct AlertInfo {
    std::optional<std::string> Title;
    std::optional<std::string> Message;
    std::optional<std::string> ButtonText;
    // The alert's template. Empty for the usual one.
    std::string ResourceName;

    STAGE_DESCRIBE(AlertInfo, (), Title, Message, ButtonText, ResourceName)
};

class ISystemAlertsService {
public:
    virtual ~ISystemAlertsService() = default;

    // Shows an alert. The callback is called when the player closes it.
    void ShowAlertMessage(
        std::string title, std::string message, std::string buttonText, ResultCallback onCloseButtonClicked = {}) {
        ShowAlertMessage(AlertInfo{std::move(title), std::move(message), std::move(buttonText), {}},
            std::move(onCloseButtonClicked));
    }
    // Shows an alert. Without `alertInfo`, it says that something went wrong.
    virtual void ShowAlertMessage(std::optional<AlertInfo> alertInfo, ResultCallback onCloseButtonClicked = {}) = 0;
    // Shows an alert. If the connection is lost, it says that instead of `alertInfo`.
    virtual void ShowSmartAlertMessage(
        std::optional<AlertInfo> alertInfo = {}, ResultCallback onCloseButtonClicked = {}) = 0;
    virtual void ShowSocketDisconnectionAlert(ResultCallback onCloseButtonClicked = {}) = 0;
};

}  // namespace Foundation
