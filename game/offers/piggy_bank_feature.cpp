/*
 * Keeps the client's copy of the piggy bank in `_data` and updates it from three sources: a fetch,
 * the summary of a round and a completed purchase. The fetch has to come first, because it alone
 * can turn IsActive on or set EndsAt; the other two can only keep a box active or switch it off.
 * Changes reach the lobby tile through OnChanged. Rounds and purchases also report their change to
 * the request tracker that runs the fetches.
 */
#include "game/offers/piggy_bank_feature.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/offers/piggy_bank_popup.h"
#include "game/payments/payments_service.h"
#include "game/round/end_game_summary_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPigBankFetch.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace Engine {

STAGE_REGISTER(PiggyBankConfig);

void PiggyBankFeature::Initialize() {
    _config = GetConfig<PiggyBankConfig>();
    GetService<IActionService>()->BindAction(BingoActions::ShowPiggyBankPopup, [this](const ResultCallback& done) {
        ShowClaimPopup();
        done({});
    });
    Keep(GetFeature<EndGameSummaryFeature>()->OnRideBegins.Subscribe([this] { Fill(); }));
    // Handle every purchase, even one that was paid for in an earlier session and is delivered now.
    Keep(GetService<PaymentsService>()->OnPurchaseCompleted.Subscribe([this](const PurchaseResult& result) {
        if (!result.Data().has_pigbank()) return;
        _requestTracker.NoteChange();
        // The purchase replaces the box, so the next full one may open the popup by itself again.
        _isFullPopupShown = false;
        Read(result.Data().pigbank());
    }));
}

void PiggyBankFeature::Fetch(ResultCallback onComplete) {
    if (_config->IsDisabled()) {
        if (onComplete) onComplete({});
        return;
    }
    _requestTracker.Fetch<pellavo::PigBankFetchResponse>(
        *this, pellavo::PigBankFetchRequest(),
        [this](const auto& answer) {
            // An answer without a piggy bank leaves the old data in place and raises no event.
            if (!answer.Data().has_pigbank()) return;
            // Set this before Read(), which can only keep the flag or clear it.
            _data.IsActive = answer.Data().pigbank().active();
            _data.EndsAt = answer.Data().pigbank().endsat();
            Read(answer.Data().pigbank());
        },
        std::move(onComplete));
}

void PiggyBankFeature::Read(const pellavo::PigBank& box) {
    _data.IsActive = _data.IsActive && box.active();
    _data.CurrentBingoCredits = box.currentbingocredits();
    _data.MinBingoCredits = box.minbingocredits();
    _data.MaxBingoCredits = box.maxbingocredits();
    _data.ShopPack = GetFeature<GameContentFeature>()->TryGetShopPackByHri(box.shoppack());
    // The popup dereferences ShopPack for its buy button, so a box whose pack isn't in the
    // catalogue is switched off here. ShowClaimPopup() then does nothing.
    if (_data.IsActive && !_data.ShopPack) {
        Debugger::LogError("[Config][PiggyBank] Parse ShopPack not found.", "HRI: " + box.shoppack());
        _data.IsActive = false;
    }
    OnChanged.Raise();
}

void PiggyBankFeature::Fill() {
    const pellavo::GameSummaryResponse& summary = *GetFeature<EndGameSummaryFeature>()->Data().Response;
    // Do nothing if the round's summary came in a letter: such a summary doesn't say how full the piggy bank is.
    if (!summary.has_pigbankprogress()) return;
    _requestTracker.NoteChange();
    if (!_data.IsActive) return;
    const auto& progress = summary.pigbankprogress();
    // A round brings only the state and the credits. The limits and the pack stay as Read() last
    // set them, so IsCreditsFull() compares the new credits with the known maximum.
    _data.IsActive = progress.pigbank().active();
    _data.CurrentBingoCredits = progress.pigbank().currentbingocredits();
    OnChanged.Raise();
    if (!_data.IsActive) return;
    // The flag is set only when the box is full, and later rounds with the same full box then
    // don't open the popup again.
    if (_data.IsCreditsFull() && !std::exchange(_isFullPopupShown, true)) ShowClaimPopup(true);
    if (progress.chargedbingocredits() <= 0 && progress.discardedbingocredits() <= 0) return;
    // With 8 charged credits the note says "+8"; with 0 charged and 8 discarded it says "Full".
    // The template depends on the fill level instead, so 8 credits that just fill the box show
    // "+8" in the full template.
    const std::string added =
        progress.chargedbingocredits() > 0 ? "+" + std::to_string(progress.chargedbingocredits()) : "Full";
    GetService<ToasterService>()->ShowToaster(
        _data.IsCreditsFull() ? _config->FullToasterAssetName : _config->PiggyBankToasterAssetName, added, {}, {},
        ToasterConfig::AllowOnlyOnState(StateId::EndGame));
}

void PiggyBankFeature::ShowClaimPopup(bool byItself) {
    if (!_data.IsActive) return;
    GetPopupService()->Show(
        Create<PiggyBankClaimPopupController>(), {.AllowedStates = {StateId::Lobby, StateId::EndGame, StateId::Saga},
                                                     .CloseOnBlockerClick = false,
                                                     .WaitsWhileBusy = byItself,
                                                     // If the popup opens by itself, show it after the popups with the
                                                     // round's rewards.
                                                     .Priority = static_cast<std::int16_t>(byItself ? -1 : 0)});
}

}  // namespace Engine
