#include "framework/core/ab_testing_service.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/browser.h"
#include "framework/texts/player_texts.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/sale_popup_view.h"
#include "game/payments/payments_service.h"
#include "game/session/login_feature.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

REGISTER_SCREEN(SalePopupView, SalePopupController);

void SalePopupView::UpdateDisclaimer(int purchasesLeft, int popupId) {
    PopupId = popupId;
    if (!_disclaimerContainer || !_disclaimerNum || !_disclaimerText) return;
    // Hide this text if the player can buy the offer without limit.
    _disclaimerContainer->SetActive(purchasesLeft > 0);
    _disclaimerNum->SetText(std::to_string(purchasesLeft));
    _disclaimerText->SetText(purchasesLeft == 1 ? " purchase remaining!" : " purchases remaining!");
}

std::optional<double> SalePopupController::SecondsLeft() const {
    const std::int64_t end = InboxFeature::GetSalesExpirationTime(*Data());
    if (end <= 0) return {};
    return std::chrono::duration<double>(GetService<ServerTimeService>()->TimeLeft(end)).count();
}

// Fails if the sale is over, so that the popup isn't shown. The sale may have ended while the popup waited behind
// another one.
void SalePopupController::OnPreLoadAssets(ResultCallback onComplete) {
    onComplete(SecondsLeft().value_or(1) > 0 ? Result<>() : Result<>::Failure("this sale is over"));
}

void SalePopupController::OnViewLoaded() {
    BulletinPopupController::OnViewLoaded();
    View()->UpdateDisclaimer(Data()->Record->purchaselimit() - Data()->purchaseCount, Id());
    // Close the popup when the sale ends. If the player is paying at that moment, wait for the purchase.
    if (const auto seconds = SecondsLeft())
        _end = GetTimerService()->StartTimer(*seconds, WhileAlive([this] {
            const auto payments = GetService<PaymentsService>();
            if (!payments->IsBuying()) return View()->Close();
            Keep(payments->OnPurchaseEnded.Subscribe([this] { View()->Close(); }));
        }),
            TimeMode::RealTime);
    if (!View()->PvBucksContainer || !View()->PvBucksButton) return;
    View()->PvBucksContainer->SetActive(AreGiftCardsSold());
    Keep(View()->PvBucksButton->OnClick.Subscribe([this] { OnClickPvBucks(); }));
}

void SalePopupController::OnChildrenDisposed() {
    if (_end) _end->StopTimer();
}

// Whether this player can buy gift cards. The first flag allows it in the USA, and both flags together allow it
// everywhere.
bool SalePopupController::AreGiftCardsSold() const {
    const auto flags = GetService<ABTestingService>();
    return flags->FlagEnabled("usa_geolocation_sales") &&
           (flags->FlagEnabled("ignore_country_code_in_sales") ||
               CountryUtils::IsUserFromUSA(GetFeature<LoginFeature>()->LoginData()->countrycode()));
}

void SalePopupController::OnClickPvBucks() {
    if (View()->PvBucksLink.empty()) return Debugger::LogError("[Controller][SalePopup] PvBucksLink is null or empty");
    OpenURLUtils::OpenUrl(View()->PvBucksLink);
}

}  // namespace Engine
