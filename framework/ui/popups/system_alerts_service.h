// Messages that the player must have seen: above everything, whatever else is going on.
#pragma once

#include <optional>
#include <string>

#include "framework/core/result.h"
#include "stage/core/describe.h"

namespace Foundation {

// A text that is not set keeps what the alert's template says.
struct AlertInfo {
    std::optional<std::string> Title;
    std::optional<std::string> Message;
    std::optional<std::string> ButtonText;
    // The alert's template.
    std::string ResourceName;

    STAGE_DESCRIBE(AlertInfo, (), Title, Message, ButtonText, ResourceName)
};

class ISystemAlertsService {
public:
    virtual ~ISystemAlertsService() = default;

    // The callback runs when the alert is closed.
    void ShowAlertMessage(
        std::string title, std::string message, std::string buttonText, ResultCallback onCloseButtonClicked = {}) {
        ShowAlertMessage(AlertInfo{std::move(title), std::move(message), std::move(buttonText), {}},
            std::move(onCloseButtonClicked));
    }
    // Without texts: something went wrong.
    virtual void ShowAlertMessage(std::optional<AlertInfo> alertInfo, ResultCallback onCloseButtonClicked = {}) = 0;
    // Speaks of the connection instead, when that is lost.
    virtual void ShowSmartAlertMessage(
        std::optional<AlertInfo> alertInfo = {}, ResultCallback onCloseButtonClicked = {}) = 0;
    virtual void ShowSocketDisconnectionAlert(ResultCallback onCloseButtonClicked = {}) = 0;
};

}  // namespace Foundation
