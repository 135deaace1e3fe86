/*
 * Shows the game's own share popup and reports once where the content went. Share creates the
 * controller, hands it the callback and shows it. The buttons then end in Finish, and closing the
 * popup in any other way reports None. All of these paths meet in End, which uses up the callback.
 */
#include "framework/platform/share_sheet.h"

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/system/device.h"

namespace Foundation {

class ShareSheetView final : public BasePopupView<const SharedContent> {
public:
    stage::Ref<stage::Text> _text, _link;
    stage::Ref<stage::Object> _linkPlace;
    stage::Ref<ExtendedButton> _copyButton, _messengerButton;
    STAGE_DESCRIBE(
        ShareSheetView, (BasePopupView<const SharedContent>), _text, _link, _linkPlace, _copyButton, _messengerButton)
};

class ShareSheetController final : public BasePopupController<ShareSheetView, const SharedContent> {
public:
    // Calls back, unless that has already happened.
    void End(ShareTarget target) {
        // The exchange empties OnComplete before calling it, so a second End does nothing, for
        // example the one from OnPreClose after Finish.
        if (const auto onComplete = std::exchange(OnComplete, {})) onComplete(target);
    }

    ShareSheet::Callback OnComplete;

private:
    void OnViewLoaded() override {
        const auto view = View();
        // The title only stands in for a missing text. With the title "Join me" and no text, the
        // popup shows "Join me", but neither button sends the title.
        const std::string& words = Data()->Text.empty() ? Data()->Title : Data()->Text;
        if (!words.empty()) view->_text->SetText(words);
        view->_link->SetText(Data()->Link);
        view->_linkPlace->SetActive(!Data()->Link.empty());
        Keep(view->_copyButton->OnClick.Subscribe([this] {
            stage::Get<stage::Device>().SetClipboard(Data()->Link.empty() ? Data()->Text : Data()->Link);
            Finish(ShareTarget::Clipboard);
            GetService<ToasterService>()->ShowResult("ToasterInbox", "Copied. Send it to a friend!");
        }));
        const auto& give = GetService<ShareSheet>()->GiveToMessenger;
        view->_messengerButton->GetObject().SetActive(static_cast<bool>(give));
        if (!give) return;
        // Capturing `give` copies the function, so this button keeps working with it even if
        // GiveToMessenger is replaced later.
        Keep(view->_messengerButton->WhenPressed([this, give](const ResultCallback& onAnswer) {
            // The text "Hi" and the link "L" become "Hi L". If either is empty, no stray space is
            // added.
            const std::string separator = Data()->Text.empty() || Data()->Link.empty() ? "" : " ";
            give(Data()->Text + separator + Data()->Link, WhileAlive([this, onAnswer](const Result<>& taken) {
                onAnswer(taken);
                // After a failure the popup stays open, so the player can choose another way.
                if (taken.Success()) Finish(ShareTarget::Messenger);
            }));
        }));
    }
    void OnPreClose() override { End(ShareTarget::None); }

    void Finish(ShareTarget target) {
        // Must come before Close: OnPreClose reports None, and the first report wins.
        End(target);
        View()->Close();
    }
};
REGISTER_SCREEN(ShareSheetView, ShareSheetController);

void ShareSheet::Share(SharedContent content, Callback onComplete) {
    const auto sheet = GetService<IControllerFactory>()->Create<ShareSheetController>(std::move(content));
    sheet->OnComplete = std::move(onComplete);
    GetService<IPopupService>()->Show(sheet, PopupDisplayMode::OnTopShowPrevious, [sheet](const Result<>& shown) {
        // A popup that was never shown can't be closed by the player, so the caller gets its
        // answer here.
        if (shown.Failed()) sheet->End(ShareTarget::None);
    });
}

}  // namespace Foundation
