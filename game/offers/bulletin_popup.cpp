#include "game/offers/bulletin_popup.h"

#include <algorithm>
#include <cmath>

#include "framework/core/operations_queue.h"
#include "framework/platform/device_service.h"
#include "framework/ui/into_image.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/inbox_feature.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

REGISTER_SCREEN(BulletinPopupView, PlainBulletinPopupController);

// Shows the picture that the letter names for this slot.
class PictureContextField final : public ContextField {
public:
    void SetContext(ViewBase&, const ContextFieldData& data) override { ShowWhenLoaded(_image, data.Value); }

private:
    stage::Ref<stage::Image> _image;
    STAGE_DESCRIBE(PictureContextField, (ContextField), _image)
};
STAGE_REGISTER(PictureContextField);

namespace {

// Shows how much the shop sells for the price of this offer, rounded down to a multiple of the step. Does nothing if
// the offer has no such amount, or the template sets no rate.
template <class List>
void ShowOrigin(const stage::Ref<RichTextCurrencyView>& text, const List& amounts, float rate,
    const std::function<int(float origin)>& stepFor) {
    if (!text || amounts.empty() || rate <= 0) return;
    float origin = static_cast<float>(amounts[0].amount()) / rate;
    if (const int step = stepFor(origin)) origin -= std::fmod(origin, static_cast<float>(step));
    if (!std::isfinite(origin)) return;
    text->SetText(static_cast<std::int64_t>(origin));
    text->GetObject().Show();
}

}  // namespace

void BulletinPopupView::InitDiscount() {
    for (std::size_t i = 0; i < std::min(PackageViews.size(), _discountPackageViews.size()); ++i) {
        const DiscountPackageView& discount = _discountPackageViews[i];
        if (discount.DiscountLabel) discount.DiscountLabel->Show();
        if (!PackageViews[i]->Items()) continue;
        const auto& currencies = PackageViews[i]->Items()->container().currencies();
        ShowOrigin(discount.CoinOriginText, currencies.coins().data(), discount.CoinDiscountRate,
            [&](float) { return discount.CoinRound; });
        ShowOrigin(discount.BcOriginText, currencies.bingocredits().data(), discount.BcDiscountRate, [&](float origin) {
            return origin > 500 ? discount.bcRound500toInf : origin > 100 ? discount.bcRound : 0;
        });
    }
}

void BulletinPopupControllerBase::PopupStateChanged() {
    // Count the letter as read only if the player has closed the popup. If the popup closes because the player leaves
    // this part of the game, or to make room for another popup, the letter has to be shown again.
    const bool isClosing = State() == PopupState::HideTransition && Intention() == PopupIntention::Close;
    if (isClosing && !GetPopupService()->IsLogicallyBlocked()) _isRead = true;
    if (State() >= PopupState::FinishedLoadingAssets && Message())
        GetFeature<InboxFeature>()->EmitPopupAnalytics(*Message());
}

void BulletinPopupControllerBase::OnViewLoaded() {
    const auto context = Message() ? Message()->Context() : nullptr;
    if (!context) return;
    const auto view = GetView().As<BulletinPopupView>();
    view->InjectContext(*context);
    if (GetService<DeviceService>()->GetPlatformType() == PlatformAppType::Webapp) view->InitDiscount();
    for (const auto& button : view->ActionButtons) {
        const BingoActions action = button->ActionType();
        if (action == BingoActions::Claim) {
            Keep(button->OnClick.Subscribe([this, button] {
                button->SetInteractable(false);
                _awaitsGift = true;
            }));
            Keep(button->OnActionCompleted.Subscribe([this](const Result<>& answer) { MessageClaimed(answer); }));
        } else if (action != BingoActions::GoToState) {
            // Close the popup first: what the button opens may have to wait until this popup is gone.
            Keep(button->OnActionBegun.Subscribe([this] {
                _isRead = true;
                PopupView()->Close();
            }));
        }
    }
}

void BulletinPopupControllerBase::MessageClaimed(const Result<>& answer) {
    const auto view = GetView().As<BulletinPopupView>();
    const Result<ClaimedMail> claimed(answer);
    if (claimed.Failed() || !claimed.HasData()) {
        view->Close();
        return GetFeature<InboxFeature>()->ShowWherePrizeIs(*Message());
    }
    _awaitsGift = false;
    _isRead = true;
    const auto reward = claimed.Data().Reward;
    auto rows = CreateOperationQueue();
    for (const auto& goods : view->PackageViews)
        if (goods->Items() && goods->GetObject().IsActiveInHierarchy())
            rows.And([goods, reward](ResultCallback done) {
                reward->ShowIn(goods->PackageView(), *goods->Items(), std::move(done));
            });
    // If no package is visible, Collect adds the reward to the inventory immediately.
    rows.Finally([this, reward](const Result<>&) { reward->Collect(*this, [this] { PopupView()->Close(); }); })
        .Run("Claim context operation");
}

void BulletinPopupControllerBase::OnPreClose() {
    const MailMessage* const letter = Message();
    if (!letter || !_isRead || _awaitsGift) return;
    if (letter->Record->isnondismissible() || letter->displayTarget == "sale") return;
    GetFeature<InboxFeature>()->Dismiss({letter->id});
}

}  // namespace Engine
