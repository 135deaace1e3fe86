// A badge that counts errors. A press on it opens a panel that shows them one at a time.
#pragma once

#include <string>
#include <vector>

#include "framework/ui/view.h"
#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

struct ErrorData {
    std::string Message;
    std::string Stacktrace;
    stage::LogType LogType = stage::LogType::Error;
    stage::UtcTime TimeStamp;
};

class ErrorAlertPopup final : public BaseView<> {
public:
    void Init();
    void AddError(ErrorData error);

private:
    void DisplayError(const ErrorData& error);
    void StepThroughErrors(int step);
    void UpdateNavigationArrows();
    void OnMiniButtonClicked();
    void OnClearErrorsClicked();
    void OnCopyButtonClicked() const;
    // Shows the badge with the number of errors. Without any, the badge is invisible and lets presses through.
    void ShowCount();

    stage::Ref<stage::Button> _miniButton;
    stage::Ref<stage::Text> _miniButtonCounter;
    stage::Ref<stage::CanvasGroup> _miniButtonCanvasGroup;
    stage::Ref<stage::Object> _errorsPanel;
    stage::Ref<stage::Button> _clearButton, _closeButton, _nextButton, _previousButton, _copyButton;
    stage::Ref<stage::Text> _timeStamp, _title, _message, _bugIndexText;
    stage::Ref<stage::ScrollView> _messageScroll;

    int _currentErrorIndex = 0;
    // The errors that the panel can show, the oldest first.
    std::vector<ErrorData> _errors;
    stage::Tween _pulse;
    stage::Subscriptions _presses;

    STAGE_DESCRIBE(ErrorAlertPopup, (BaseView<>), _miniButton, _miniButtonCounter, _miniButtonCanvasGroup, _errorsPanel,
        _clearButton, _closeButton, _nextButton, _previousButton, _copyButton, _timeStamp, _title, _message,
        _bugIndexText, _messageScroll)
};

}  // namespace Engine
