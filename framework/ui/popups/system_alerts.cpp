/*
 * Shows alert windows on top of the game and calls back once the player has closed them. Requests
 * end up in ShowAlertMessage, which picks a text and a template, creates a controller and keeps it
 * in a container. The smart variant first asks the connection service whether a connection problem
 * should be reported instead. Each controller puts a blocker behind its view, and the close button
 * and the back key lead to the same closing step, which disposes the alert before it calls back.
 */
#include "framework/ui/popups/system_alerts.h"

#include "framework/core/back_handle_service.h"
#include "framework/net/connection_service.h"
#include "framework/ui/popups/ui_blocker.h"
#include "framework/ui/resource_view.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/widgets/double_tap.h"

namespace Foundation {

// Every alert template must provide the close button, because it is used without a check. The
// title and the message are optional.
class SystemAlertView final : public BaseView<AlertInfo> {
public:
    stage::Event<>& OnCloseButtonClicked() { return _closeButton->OnClick; }

private:
    void OnDataInjected() override {
        const AlertInfo& info = *Data();
        // A text that isn't set leaves the template's own text in place.
        if (info.Title && _title) _title->SetText(*info.Title);
        if (info.Message && _message) _message->SetText(*info.Message);
        if (info.ButtonText) _closeButton->SetButtonText(*info.ButtonText);
    }

    stage::Ref<stage::Text> _title;
    stage::Ref<stage::Text> _message;
    stage::Ref<ExtendedButton> _closeButton;

    STAGE_DESCRIBE(SystemAlertView, (BaseView<AlertInfo>), _title, _message, _closeButton)
};

// The controller of an alert. When the player closes the alert, the controller disposes itself and calls back. It
// doesn't call back if the client ends while the alert is open.
class SystemAlertController final : public BaseViewController<SystemAlertView, AlertInfo>,
                                    public IBackHandleFeatureListener {
public:
    // Closes the alert and nothing else: the back key must not close a screen that the alert covers.
    BackHandleResult OnBackButtonPressed() override {
        Close();
        return BackHandleResult::Handled;
    }
    void Init(const CanvasSettings& canvasSettings, ResultCallback onCloseButtonClicked) {
        _onCloseButtonClicked = std::move(onCloseButtonClicked);
        const UiBlockerData data{.Settings = canvasSettings};
        // The blocker is a separate controller held by this one, so it has to be disposed
        // explicitly in OnChildrenDisposed.
        _uiBlocker =
            UiBlockerController::CreateUiBlocker(*GetControllerFactory(), data, "UI Blocker of SystemAlertController");
        _uiBlocker->SetNoDestroy();
    }

private:
    void OnViewLoaded() override {
        stage::Get<stage::DoubleTap>().NoteNewFront();
        View()->GetObject().Root().SetPersistent(true);
        Keep(View()->OnCloseButtonClicked().Subscribe([this] { Close(); }));
        // Without this service, the alert can still be closed with its button. The registration
        // holds a reference to this controller, so it must be undone when the alert goes away.
        if (const auto backHandle = GetService<IBackHandleService>())
            backHandle->Register(*this, BackHandlePriority::API);
    }
    void OnChildrenDisposed() override {
        stage::Get<stage::DoubleTap>().NoteNewFront();
        if (const auto backHandle = GetService<IBackHandleService>()) backHandle->Unregister(*this);
        if (_uiBlocker) std::exchange(_uiBlocker, nullptr)->Dispose();
    }

    void Close() {
        // The callback moves to a local variable first, so that nothing after Dispose needs a
        // member of this controller. Since the alert is disposed by then, the callback may open
        // another one.
        const ResultCallback onClosed = std::move(_onCloseButtonClicked);
        Dispose();
        if (onClosed) onClosed({});
    }

    ResultCallback _onCloseButtonClicked;
    std::shared_ptr<UiBlockerController> _uiBlocker;
};

REGISTER_SCREEN(SystemAlertView, SystemAlertController);
STAGE_REGISTER(SystemAlertConfig);

void SystemAlertsService::DisposeOwned() {
    _alerts.Dispose();
    BaseService::DisposeOwned();
}

void SystemAlertsService::ShowAlertMessage(std::optional<AlertInfo> alertInfo, ResultCallback onCloseButtonClicked) {
    // Only a missing alertInfo selects the generic error. An AlertInfo with just a Message is used
    // as it is, with the title and button text of the template.
    const AlertInfo info = alertInfo.value_or(GetConfig().GenericError);
    const std::string& name = info.ResourceName.empty() ? GetConfig().ResourceRelativePath : info.ResourceName;
    auto resource = FindResource(name);
    // A default-constructed config supplies the built-in name. If the template "Foo" isn't found,
    // "DefaultSystemAlert" is tried, even if the service's config names another default.
    if (!resource) resource = FindResource(SystemAlertConfig().ResourceRelativePath);

    auto alert = CreateFromResource<SystemAlertController>(*GetControllerFactory(), resource);
    // If the alert can't be shown, call back immediately: the caller waits until it has been read.
    if (!alert) return onCloseButtonClicked ? onCloseButtonClicked({}) : void();
    alert->InjectData(std::make_shared<AlertInfo>(info));
    alert->Init(GetConfig().CanvasSettings, std::move(onCloseButtonClicked));
    _alerts.Add(alert);
}

void SystemAlertsService::ShowSmartAlertMessage(
    std::optional<AlertInfo> alertInfo, ResultCallback onCloseButtonClicked) {
    const auto connection = GetService<IConnectionService>();
    if (!connection) return ShowAlertMessage(std::move(alertInfo), std::move(onCloseButtonClicked));
    connection->CheckConnection(
        InAnyCase([this, alertInfo = std::move(alertInfo), callback = std::move(onCloseButtonClicked)](
                      const Result<ConnectionStatus>& status) {
            // A connection problem replaces the caller's alert: with NoInternetConnection, a
            // "Purchase failed" message is dropped and the InternetDisconnection text is shown.
            // The caller's callback is kept in all three cases.
            switch (status.Data()) {
                case ConnectionStatus::NoSocketConnection: return ShowSocketDisconnectionAlert(callback);
                case ConnectionStatus::NoInternetConnection: return ShowInternetDisconnectionAlert(callback);
                case ConnectionStatus::Connected: return ShowAlertMessage(alertInfo, callback);
            }
        }),
        false);
}

void SystemAlertsService::ShowSocketDisconnectionAlert(ResultCallback onCloseButtonClicked) {
    ShowAlertMessage(GetConfig().SocketDisconnection, std::move(onCloseButtonClicked));
}

void SystemAlertsService::ShowInternetDisconnectionAlert(ResultCallback onCloseButtonClicked) {
    ShowAlertMessage(GetConfig().InternetDisconnection, std::move(onCloseButtonClicked));
}

}  // namespace Foundation
