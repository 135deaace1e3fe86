/*
 * Collects errors and shows them in two places that share one list: a badge with their number, and
 * a panel with the error at the current index. Init must run before the buttons react. A new error
 * updates the badge and the arrows but doesn't replace the error in an open panel, while opening
 * the panel goes to the newest one.
 */
#include "game/tools/error_alert_popup.h"

#include "framework/logs/logger_service.h"
#include "stage/core/stage.h"
#include "stage/system/dates.h"
#include "stage/system/device.h"
#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(ErrorAlertPopup);

void ErrorAlertPopup::Init() {
    GetObject().SetPersistent(true);
    _errorsPanel->Hide();
    ShowCount();
    _presses += _miniButton->OnClick.Subscribe([this] { OnMiniButtonClicked(); });
    _presses += _nextButton->OnClick.Subscribe([this] { StepThroughErrors(1); });
    _presses += _previousButton->OnClick.Subscribe([this] { StepThroughErrors(-1); });
    _presses += _closeButton->OnClick.Subscribe([this] { _errorsPanel->Hide(); });
    _presses += _clearButton->OnClick.Subscribe([this] { OnClearErrorsClicked(); });
    _presses += _copyButton->OnClick.Subscribe([this] { OnCopyButtonClicked(); });
}

void ErrorAlertPopup::AddError(ErrorData error) {
    _errors.push_back(std::move(error));
    ShowCount();
    _miniButtonCanvasGroup->SetAlpha(0);
    _pulse = stage::Tween::Fade(_miniButtonCanvasGroup, 1, 1).SetLoops(2);
    // The new error may be the first one after the current: at index 0, a second error makes 0 + 1
    // < 2 true, and the next button appears.
    UpdateNavigationArrows();
}

void ErrorAlertPopup::ShowCount() {
    // Stop the fade first, or it would go on changing the alpha that is set here.
    _pulse.Kill();
    _miniButtonCanvasGroup->SetAlpha(_errors.empty() ? 0 : 1);
    _miniButtonCanvasGroup->SetCatchesPointer(!_errors.empty());
    _miniButtonCounter->SetText(_errors.empty() ? "" : std::to_string(_errors.size()));
}

void ErrorAlertPopup::UpdateNavigationArrows() {
    _nextButton->GetObject().SetActive(_currentErrorIndex + 1 < std::ssize(_errors));
    _previousButton->GetObject().SetActive(_currentErrorIndex > 0);
}

void ErrorAlertPopup::DisplayError(const ErrorData& error) {
    _title->SetText(std::string(LoggerService::GetLogTypeName(error.LogType)));
    // Holds the local clock reading in a UTC type for DateText, so use it for nothing but this
    // text.
    const stage::UtcTime local(stage::ToLocalTime(error.TimeStamp).time_since_epoch());
    _timeStamp->SetText(stage::DateText(local, "hh:mm:ss"));
    _message->SetText(
        error.Stacktrace.empty() ? error.Message : error.Message + "\n\nStack trace:\n" + error.Stacktrace);
    _messageScroll->SetVerticalPosition(1);
    _bugIndexText->SetText(stage::Format("{0} / {1}", _currentErrorIndex + 1, _errors.size()));
    UpdateNavigationArrows();
}

void ErrorAlertPopup::StepThroughErrors(int step) {
    const int index = _currentErrorIndex + step;
    if (index < 0 || index >= std::ssize(_errors)) return;
    _currentErrorIndex = index;
    DisplayError(_errors[index]);
}

void ErrorAlertPopup::OnMiniButtonClicked() {
    // While the panel is open, a press on the badge must not take the reader from the current
    // error to the newest.
    if (_errorsPanel->IsActive() || _errors.empty()) return;
    _errorsPanel->Show();
    _currentErrorIndex = static_cast<int>(_errors.size()) - 1;
    DisplayError(_errors.back());
}

void ErrorAlertPopup::OnClearErrorsClicked() {
    _errors.clear();
    // Reset the index together with the list, or AddError would set the arrows for a position that
    // no longer exists.
    _currentErrorIndex = 0;
    ShowCount();
    _errorsPanel->Hide();
}

// Copies the message as displayed, so the stack trace is included, but not the title or the time.
void ErrorAlertPopup::OnCopyButtonClicked() const { stage::Get<stage::Device>().SetClipboard(_message->GetText()); }

}  // namespace Engine
