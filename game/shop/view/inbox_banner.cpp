/*
 * Sells or gives away the offer of one inbox message. Init has to run before the view loads,
 * because OnViewLoaded reads the expiry time and the context from the stored message. The context
 * decides whether the button leads to OnPurchaseClick or to OnClaimClick. Both paths and the
 * expiry timer end in `_onClaimed`, and the button's enabled state tells the timer whether a claim
 * is running.
 */
#include "game/shop/view/inbox_banner.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"

namespace Engine {

class ShopInboxSaleBannerView final : public ContextView<> {
public:
    stage::Ref<ExtendedButton> _actionBtn;
    stage::Ref<Engine::PackageView> PackageView;

    STAGE_DESCRIBE(ShopInboxSaleBannerView, (ContextView<>), _actionBtn, PackageView)
};
REGISTER_SCREEN(ShopInboxSaleBannerView, ShopInboxSaleBannerController);

// The asset name has to be read first, since the move leaves `message` empty.
void ShopInboxSaleBannerController::Init(std::shared_ptr<MailMessage> message, std::function<void()> onClaimed) {
    SetConfigAssetName(message->assetName);
    _mailMessage = std::move(message);
    _onClaimed = std::move(onClaimed);
}

// The letter may list several things. The button buys or claims the first one that can be bought or claimed.
void ShopInboxSaleBannerController::OnViewLoaded() {
    // Keep the banner for a second after the offer expires, so that the next offer can arrive.
    constexpr double ExtraSeconds = 1;
    const stage::Ticks left = GetService<ServerTimeService>()->TimeLeft(_mailMessage->expiresAt);
    // With 90 seconds left, the timer fires after 91.
    _end = GetTimerService()->StartTimer(std::chrono::duration<double>(left).count() + ExtraSeconds, WhileAlive([this] {
        // Don't remove the banner while the player is claiming: the items fly off from here.
        if (View()->_actionBtn->IsEnabled()) _onClaimed();
    }),
        TimeMode::RealTime);
    const auto context = _mailMessage->Context();
    if (!context) return;
    View()->InjectContext(*context);
    // The first field of type "claim" or "purchase" ends the loop. If its pack isn't in the
    // catalogue, later fields aren't tried and the button gets no handler.
    for (const auto& [key, field] : context->Context()) {
        if (field.Type == "claim") return Keep(View()->_actionBtn->OnClick.Subscribe([this] { OnClaimClick(); }));
        if (field.Type != "purchase") continue;
        _shopPack = GetFeature<GameContentFeature>()->TryGetShopPackByHri(field.Value);
        if (!_shopPack)
            return Debugger::LogError("[Controller][Shop] pack was not found in GameContent!", "Value: " + field.Value);
        return Keep(View()->_actionBtn->OnClick.Subscribe([this] { OnPurchaseClick(); }));
    }
}

// There is no timer if the view was never loaded.
void ShopInboxSaleBannerController::OnChildrenDisposed() {
    if (_end) _end->StopTimer();
}

void ShopInboxSaleBannerController::OnPurchaseClick() {
    // Captures copies instead of `this`, because the banner may be gone by the time the purchase
    // ends. Buy calls this after a failure, too, so it only leaves a callback in the result and
    // doesn't end the offer itself.
    const auto onPurchase = [inbox = GetFeature<InboxFeature>(), id = _mailMessage->id, onClaimed = _onClaimed](
                                PurchaseResult& result) {
        result.OnUnpacked = [inbox, id, onClaimed] {
            if (inbox->PurchaseSale(id)) onClaimed();
        };
    };
    GetFeature<ShopFeature>()->Buy(*_shopPack, View(), onPurchase, {.MessageId = _mailMessage->id});
}

void ShopInboxSaleBannerController::OnClaimClick() {
    // Blocks a second request, and makes the timer leave the banner alone until the answer is
    // here.
    View()->_actionBtn->SetEnabled(false);
    GetFeature<InboxFeature>()->ClaimRequest(
        _mailMessage->id, "", WhileAlive([this](const Result<ClaimedMail>& claimed) {
            if (claimed.Failed()) {
                // Lets the player try again, and lets a timer that is still running remove the
                // banner later.
                View()->_actionBtn->SetEnabled(true);
                GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
                // Remove the banner if the offer has expired in the meantime.
                if (!_end->IsActive()) _onClaimed();
                return;
            }
            const auto reward = claimed.Data().Reward;
            // Collect waits until ShowIn has reported back, whatever the result. It gets
            // `_onClaimed` to call, so the banner isn't given up before that.
            reward->ShowIn(*View()->PackageView, WhileAlive([this, reward](const Result<>&) {
                reward->Collect(*this, {.Destination = Destination}, _onClaimed);
            }));
        }));
}

}  // namespace Engine
