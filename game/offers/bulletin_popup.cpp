#include "game/offers/bulletin_popup.h"

#include "framework/ui/into_image.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/inbox/inbox_feature.h"
#include "game/inventory/pending_reward.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

REGISTER_SCREEN(BulletinPopupView, PlainBulletinPopupController);

// A picture, by its file's name.
class PictureContextField final : public ContextField {
public:
    void SetContext(ViewBase&, const ContextFieldData& data) override { ShowSoon(_image, data.Value); }

private:
    stage::Ref<stage::Image> _image;
    STAGE_DESCRIBE(PictureContextField, (ContextField), _image)
};
STAGE_REGISTER(PictureContextField);

void BulletinPopupControllerBase::PopupStateChanged() {
    if (State() >= PopupState::FinishedLoadingAssets && Message())
        GetFeature<InboxFeature>()->EmitPopupAnalytics(*Message());
}

void BulletinPopupControllerBase::OnViewLoaded() {
    const auto context = Message() ? Message()->Context() : nullptr;
    if (!context) return;
    const auto view = GetView().As<BulletinPopupView>();
    view->InjectContext(*context);
    for (const auto& button : view->ActionButtons) {
        const bool claims = button->ActionType() == BingoActions::Claim;
        if (claims) Keep(button->OnClick.Subscribe([button] { button->SetInteractable(false); }));
        Keep(button->OnActionCompleted.Subscribe([this, claims](const Result<>& answer) {
            if (claims) MessageClaimed(answer);
            else PopupView()->Close();
        }));
    }
}

void BulletinPopupControllerBase::MessageClaimed(const Result<>& answer) {
    const auto view = GetView().As<BulletinPopupView>();
    const Result<ClaimedMail> claimed(answer);
    if (claimed.Failed() || !claimed.HasData()) {
        // The present is still in there.
        _isRefused = true;
        view->Close();
        return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    }
    const auto reward = claimed.Data().Reward;
    // Without rows it is deposited at once.
    if (!view->Goods) return view->Close();
    reward->ShowIn(*view->Goods, WhileAlive([this, reward](const Result<>&) {
        reward->Collect(*this, [this] { PopupView()->Close(); });
    }));
}

void BulletinPopupControllerBase::OnPreClose() {
    const MailMessage* const letter = Message();
    if (!letter || _isRefused || letter->Record->isnondismissible() || letter->displayTarget == "sale") return;
    const auto inbox = GetFeature<InboxFeature>();
    // What was claimed has gone already.
    if (inbox->TryGetSavedMessage(letter->id)) inbox->Dismiss({letter->id});
}

}  // namespace Engine
