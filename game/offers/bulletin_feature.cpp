/*
 * Takes letters of two kinds from the inbox and decides whether, when and in which popup they
 * appear. ShowBulletin turns some targets away and holds the rest back at the end of a round.
 * OpenBulletin then separates sales from plain news, and AnnounceSale applies the feature flags to
 * sales. The popups that result go back to the inbox through ShowPopup, together with the options
 * that say where they may open.
 */
#include "game/offers/bulletin_feature.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "game/inbox/popup/letter_popup.h"
#include "game/island/treasure_island_feature.h"
#include "game/offers/sale_popup_view.h"
#include "game/payments/payments_service.h"
#include "game/round/end_game_summary_feature.h"
#include "game/session/state_ids.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

namespace {

// Options for news, which is shown before other letters. News can open in the lobby, and in the states in `elsewhere`.
// Outside the lobby, it opens only if the player is still in the state in which the popup was requested.
PopupOptions News(int priority, std::initializer_list<StateId> elsewhere = {StateId::EndGame}) {
    // Lifts news above letters that use their bare priority: 3 becomes 103.
    constexpr int BeforeLetters = 100;
    PopupOptions options = LetterInLobby(priority + BeforeLetters);
    for (const StateId state : elsewhere)
        options.AllowedStates.emplace_back(
            state, [visit = options.CreatedOnStateNumber] { return visit == PopupOptions::CurrentStateNumber(); });
    return options;
}

}  // namespace

void BulletinFeature::Initialize() {
    for (const char* const type : {"bulletin", "mergeReward"})
        GetFeature<InboxFeature>()->Kind(type).Show = [this](const Letter& letter, int priority,
                                                          const ResultCallback& onComplete) {
            ShowBulletin(letter, priority, onComplete);
        };
}

// Defined in this source file, so the popup classes it is used with have to be instantiated here.
template <class TPopup>
void BulletinFeature::ShowPopup(
    const Letter& letter, const ResultCallback& onComplete, const std::string& asset, PopupOptions options) const {
    GetFeature<InboxFeature>()->ShowPopupOf(
        *letter, Create<TPopup>(letter), asset, letter->assetName, std::move(options), onComplete);
}

void BulletinFeature::ShowBulletin(const Letter& letter, int priority, const ResultCallback& onComplete) {
    const auto inbox = GetFeature<InboxFeature>();
    const std::string& target = letter->displayTarget;
    // The claim comes before the checks below: a notification without an asset name is claimed and
    // then rejected, with no popup.
    if (target == "notification" && letter->Record->autoclaim()) inbox->ClaimRequest(letter->id, "", {});
    // Videos return here, so they neither wait for the end of the round nor get the higher
    // priority of news.
    if (target == "video")
        return ShowPopup<VideoPopupController>(letter, onComplete, "VideoPopup", LetterInLobby(priority));
    // Leave letters with these targets to the shop and to other features, which show them.
    if (target == "shopStatic") inbox->OnSalesUpdated.Raise();
    // A notification is rejected only if it names no asset. With one, it goes on like any other
    // bulletin.
    if (target == "shopStatic" || target == "featureFlag" || (target == "notification" && letter->assetName.empty()))
        return onComplete(Result<>::Failure("rejected " + target));
    if (!GetService<ClientFSM>()->CurrentState()->Is(StateId::EndGame))
        return OpenBulletin(letter, priority, onComplete);
    // Wait until the player has seen everything that they won in the round.
    const auto waiting = std::make_shared<stage::Subscription>();
    *waiting = GetFeature<EndGameSummaryFeature>()->OnBulletinMessageReceived.Subscribe(
        WhileAlive([this, waiting, letter, priority, onComplete] {
            // The callback shares ownership of its own subscription, so it can end it here.
            // Without this, the next such message would open the same letter again.
            waiting->End();
            OpenBulletin(letter, priority, onComplete);
        }));
}

void BulletinFeature::OpenBulletin(const Letter& letter, int priority, const ResultCallback& onComplete) {
    // Skip a sale for a treasure island that isn't open now.
    if (GetFeature<TreasureIslandFeature>()->IsTiSaleWhileFeatureInactive(letter->assetName)) return onComplete({});
    if (letter->displayTarget == "sale") return AnnounceSale(letter, priority, onComplete);
    ShowPopup<PlainBulletinPopupController>(letter, onComplete, "BulletinPopup", News(priority));
}

void BulletinFeature::AnnounceSale(const Letter& sale, int priority, const ResultCallback& onComplete) {
    constexpr double Delay = 5;
    const auto flags = GetService<ABTestingService>();
    // This flag is tested first, so when both flags are on, the delay doesn't apply.
    if (flags->FlagEnabled("trigger_sales_only_after_payments_init")) {
        if (GetService<PaymentsService>()->IsInit()) ShowSale(sale, priority, onComplete);
        else Debugger::LogError("[Inbox][Bulletin] Failed to show sales, payments is not init");
    } else if (flags->FlagEnabled("show_sales_with_delay")) {
        GetTimerService()->StartTimer(Delay,
            WhileAlive([this, sale, priority, onComplete] { ShowSale(sale, priority, onComplete); }),
            TimeMode::RealTime);
    } else {
        ShowSale(sale, priority, onComplete);
    }
    // Reached from each branch, so the sale joins the list even while its popup is delayed or left
    // out.
    GetFeature<InboxFeature>()->AddSale(sale);
}

// Callers outside this class enter here directly, which skips the flags, the wait for the end of
// the round and the list of sales.
void BulletinFeature::ShowSale(const Letter& sale, int priority, const ResultCallback& onComplete) const {
    // A list passed to News replaces its default, so EndGame has to be repeated beside Saga.
    ShowPopup<SalePopupController>(sale, onComplete, "EveningBag", News(priority, {StateId::EndGame, StateId::Saga}));
}

}  // namespace Engine
