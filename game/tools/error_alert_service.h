// Shows errors on the screen: a badge counts them, and a press on it opens them.
#pragma once

#include <string>

#include "framework/core/base_service.h"
#include "stage/core/ref.h"

namespace Foundation {
struct LogMessage;
}

namespace Engine {

class ErrorAlertPopup;

class ErrorAlertConfig final : public BaseServiceConfig {
public:
    std::string ResourceRelativePath = "tools/ErrorAlertPopup";
    STAGE_DESCRIBE(ErrorAlertConfig, (BaseServiceConfig), ResourceRelativePath)
};

class ErrorAlertService final : public BaseService<ErrorAlertConfig> {
private:
    void Initialize() override;
    void OnDispose() override;
    void ShowError(const Foundation::LogMessage& log);

    stage::Ref<ErrorAlertPopup> _errorAlertPopup;
};

}  // namespace Engine
