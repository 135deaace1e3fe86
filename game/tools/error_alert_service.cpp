/*
 * Forwards logged errors and exceptions to a popup on the screen. Initialize creates and prepares
 * the popup before it subscribes to the logger, so that the first message already finds it.
 */
#include "game/tools/error_alert_service.h"

#include "framework/logs/debugger.h"
#include "framework/logs/logger_service.h"
#include "game/tools/error_alert_popup.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(ErrorAlertConfig);

void ErrorAlertService::Initialize() {
    const auto popup = stage::Get<stage::Assets>().Load<stage::Template>(GetConfig().ResourceRelativePath);
    // Look for the component in the template itself, so that an unsuitable one is never
    // instantiated. The service then runs on without a popup or subscriptions.
    if (!popup || !popup->Root().Find<ErrorAlertPopup>())
        return Debugger::LogError(
            "[Tools][Errors] errors are not shown on the screen: the template is missing, or has no ErrorAlertPopup",
            GetConfig().ResourceRelativePath);
    _errorAlertPopup = popup->Instantiate().Find<ErrorAlertPopup>();
    _errorAlertPopup->Init();
    const auto logger = GetService<LoggerService>();
    const auto show = [this](const LogMessage& log) { ShowError(log); };
    Keep(logger->OnLogExceptionReceivedEvent.Subscribe(show));
    Keep(logger->OnLogErrorReceivedEvent.Subscribe(show));
}

void ErrorAlertService::OnDispose() {
    if (_errorAlertPopup) _errorAlertPopup->DestroyView();
}

void ErrorAlertService::ShowError(const LogMessage& log) {
    if (!_errorAlertPopup) return;
    // Copy the texts into strings, because the popup keeps the error after this call. The time is
    // that of the arrival here.
    _errorAlertPopup->AddError({.Message = std::string(log.Text) + "\n" + std::string(log.MetaData),
        .Stacktrace = std::string(log.Stack),
        .LogType = log.Type,
        .TimeStamp = stage::Get<stage::Clock>().UtcNow()});
}

}  // namespace Engine
