// The page of the developers' panel that mails recent log files to the selected developers.
#include <algorithm>

#include "framework/logs/file_logger_service.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/toggle_switch.h"
#include "game/tools/back_office_users_service.h"
#include "game/tools/email_service.h"
#include "stage/widgets/button.h"

namespace Engine {

class LogHistoryView final : public SubView<> {
public:
    // The row from which the others are copied.
    stage::Ref<ToggleSwitch> _template;
    stage::Ref<stage::Object> _container;
    stage::Ref<stage::Button> _sendButton;
    STAGE_DESCRIBE(LogHistoryView, (SubView<>), _template, _container, _sendButton)
};

class LogHistoryViewController final : public BaseViewController<LogHistoryView> {
    void OnViewLoaded() override {
        for (const auto& file : GetService<FileLoggerService>()->GetLogFiles()) AddFile(file);
        Keep(View()->_sendButton->OnClick.Subscribe([this] { Send(); }));
    }

    void AddFile(const std::filesystem::path& file) {
        const auto row = ShowCopy(*View()->_template, View()->_container.Get());
        row->GetObject().SetName(file.filename());
        row->SetToggleText(file.filename());
        Keep(row->OnValueChanged.Subscribe([this, file](bool isOn) {
            if (isOn) _selectedFiles.push_back(file);
            else std::erase(_selectedFiles, file);
            _currentFileName = isOn ? file.filename().string() : "";
        }));
    }

    void Send() {
        View()->_sendButton->SetInteractable(false);
        GetService<EmailService>()->SendEmail(GetService<BackOfficeUsersService>()->GetSelectedEmails(),
            _currentFileName, "", _selectedFiles, WhileAlive([this] { View()->_sendButton->SetInteractable(true); }));
    }

    // The files to mail, in the order in which the developer has ticked them.
    std::vector<std::filesystem::path> _selectedFiles;
    std::string _currentFileName;
};
REGISTER_SCREEN(LogHistoryView, LogHistoryViewController);

}  // namespace Engine
