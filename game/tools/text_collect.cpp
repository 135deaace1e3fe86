// The page of the developers' panel that saves the collected texts, or mails them to the selected developers.
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/tools/back_office_users_service.h"
#include "game/tools/email_service.h"
#include "game/tools/text_collect_service.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/widgets/button.h"

namespace Engine {

namespace {

constexpr const char* FileName = "Texts.csv";

}  // namespace

class TextCollectView final : public SubView<> {
public:
    stage::Ref<stage::Button> _saveButton, _sendButton;
    STAGE_DESCRIBE(TextCollectView, (SubView<>), _saveButton, _sendButton)
};

class TextCollectViewController final : public BaseViewController<TextCollectView> {
    void OnViewLoaded() override {
        // The table is made at the moment of the click, so it has the texts collected up to then.
        Keep(View()->_saveButton->OnClick.Subscribe([this] {
            stage::WriteFile(stage::Get<stage::Folders>().Data() / FileName, GetService<TextCollectService>()->ToCSV());
        }));
        Keep(View()->_sendButton->OnClick.Subscribe([this] { Send(); }));
    }

    // Mails the texts as JSON. They are passed as a string, so the list of files stays empty.
    void Send() {
        // The button stays disabled until the mail service reports back, so that a second click
        // can't send the same mail again. The callback uses the view, which may be gone by then,
        // so it is wrapped in WhileAlive.
        View()->_sendButton->SetInteractable(false);
        GetService<EmailService>()->SendEmail(GetService<BackOfficeUsersService>()->GetSelectedEmails(), FileName,
            GetService<TextCollectService>()->ToJson(), {},
            WhileAlive([this] { View()->_sendButton->SetInteractable(true); }));
    }
};
REGISTER_SCREEN(TextCollectView, TextCollectViewController);

}  // namespace Engine
