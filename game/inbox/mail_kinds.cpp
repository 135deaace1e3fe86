/*
 * Maps the type of a letter to how it is handled: whether it opens by itself, whether it counts in
 * the inbox, its row, and the function that shows it. KindOf looks the type up in a static table,
 * and the Show of that entry can then be called. The Show functions keep no state of their own and
 * reach services and other features through the InboxFeature that they are given. Some hand the
 * letter to the feature it is about; ShowPopup builds the popups opened here. Bulletins go through
 * ShowBulletin and OpenBulletin, and may first wait for the round's summary.
 */
#include "game/inbox/mail_kinds.h"

#include <map>

#include "content/gcMain.pb.h"
#include "framework/core/ab_testing_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/global_collection_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inbox/cards/gift_card.h"
#include "game/inbox/cards/message_card.h"
#include "game/inbox/inbox_feature.h"
#include "game/inbox/popup/letter_popup.h"
#include "game/island/treasure_island_feature.h"
#include "game/offers/pv_bucks_feature.h"
#include "game/offers/sale_popup_view.h"
#include "game/offers/stamp_card_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/season/highway_pass_feature.h"
#include "game/session/state_ids.h"
#include "game/shop/payments/payments_service.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

namespace {

using Letter = std::shared_ptr<MailMessage>;

// Gives each card type a function without captures, so that the table in KindOf can hold it as a
// plain function pointer. Each call makes a new controller.
template <class TCard>
std::shared_ptr<MessageController> Make() {
    return std::make_shared<TCard>();
}

// Shows a letter in a popup. Its template is `ownAsset` if there is one, otherwise `asset`.
template <class TPopup>
void ShowPopup(InboxFeature& inbox, const Letter& letter, const ResultCallback& onComplete, const std::string& asset,
    PopupOptions options, PopupDisplayMode mode = PopupDisplayMode::Regular, const std::string& ownAsset = {}) {
    const ServiceResolver& services = *inbox.GetServiceResolver();
    const auto popup = services.Require<IControllerFactory>()->Create<TPopup>(letter);
    popup->SetDefaultAssetName(asset);
    popup->SetConfigAssetName(ownAsset);
    // Set here for every popup of a letter, whatever the caller's options say.
    options.WaitsWhileBusy = true;
    services.Require<IPopupService>()->Show(popup, mode, onComplete, std::move(options));
    // Records the popup's id under the id of the letter, so the letter must have its id before it
    // is shown.
    inbox.AddPopupRegistry(letter->id, popup->Id());
}

// Options for popups that open only in the lobby. News starts from these and adds further states.
PopupOptions InLobby(int priority) {
    // The cast is needed because an initializer in braces doesn't let an int narrow to a 16-bit
    // field. Larger values than 32767 would not survive it.
    return {.AllowedStates = {StateId::Lobby},
        .Priority = static_cast<std::int16_t>(priority),
        .CloseReaction = PopupCloseReaction::None};
}

// Options for letters with things that the player may need to go on playing, such as coins. Their popups also open in
// rooms and sagas, and after a round.
PopupOptions Everywhere(int priority) {
    return {.AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room, StateId::EndGame},
        .CloseOnBlockerClick = false,
        .Priority = static_cast<std::int16_t>(priority),
        .CloseReaction = PopupCloseReaction::None};
}

// Also serves refunds, which the table in KindOf maps to this function.
void ShowDeposit(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    ShowPopup<LetterPopupController>(
        inbox, letter, onComplete, "DepositPopup", Everywhere(priority), PopupDisplayMode::OnTopShowPrevious);
}

// Has the template and options of ShowDeposit, but the Regular display mode, since none is passed.
void ShowCashback(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    ShowPopup<LetterPopupController>(inbox, letter, onComplete, "DepositPopup", Everywhere(priority));
}

// If the player goes somewhere else, this popup closes instead of waiting. The letter is still in the inbox.
void ShowPurchase(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    // Only the close reaction differs from a deposit; the states, the priority and the blocker
    // setting stay the same.
    PopupOptions options = Everywhere(priority);
    options.CloseReaction = PopupCloseReaction::ForceCloseWhenMyState;
    ShowPopup<LetterPopupController>(
        inbox, letter, onComplete, "ClaimPurchasePopup", std::move(options), PopupDisplayMode::OnTopShowPrevious);
}

// Returns the name of the popup's own template. For a race, it contains the race's name: "lantern_cup" has
// "Lantern_EndPopup".
std::string TournamentPopupName(const InboxFeature& inbox, const pellavo::MailboxMessage_MailboxTournament& won) {
    constexpr int OfARace = 1, OfAWeek = 5;
    // Stays 0 if the content has no tournament with this id. The result is then an empty name, and
    // the popup falls back to its default template.
    int displayType = 0;
    const auto content = inbox.GetFeatureResolver()->Require<GameContentFeature>();
    for (const auto& tournament : content->GameContent().tournaments())
        if (tournament.id() == won.id()) displayType = tournament.displaytype();
    if (displayType == OfAWeek) return "TournamentRewardPopupWeekly";
    if (displayType != OfARace) return "";
    // Without an underscore, find returns npos and substr takes the whole name, so "lantern" also
    // gives "Lantern_EndPopup".
    std::string race = won.cardminigame().substr(0, won.cardminigame().find('_'));
    // An empty name has no first letter to change. The result is then just "_EndPopup".
    if (!race.empty()) race[0] = static_cast<char>(std::toupper(race[0]));
    return race + "_EndPopup";
}

// Needs the letter's Record, which says what tournament was won. The daily template is used
// whenever TournamentPopupName returns an empty string.
void ShowTournament(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    ShowPopup<TournamentRewardPopupController>(inbox, letter, onComplete, "TournamentRewardPopupDaily",
        InLobby(priority), PopupDisplayMode::Regular, TournamentPopupName(inbox, letter->Record->tournament()));
}

// The room is checked at the moment of showing, since it may have closed after the letter came.
void ShowLostGame(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    if (inbox.IsRoomActive(letter->roomId))
        return ShowPopup<LostGamePopupController>(inbox, letter, onComplete, "LostGamePopup", InLobby(priority));
    // No popup opens in this case, so the callback is the only way for the caller to learn of it.
    // Callers may leave it empty, as ShowSale does by default.
    if (onComplete) onComplete(Result<>::Failure("Room is not active " + std::to_string(letter->roomId)));
}

void ShowSupport(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    ShowPopup<SupportMessagePopupController>(inbox, letter, onComplete, "SupportMessagePopup", InLobby(priority));
}

// Serves the type "vip". It differs from ShowSupport only in the template.
void ShowSupportVip(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    ShowPopup<SupportMessagePopupController>(inbox, letter, onComplete, "SupportMessageVipPopup", InLobby(priority));
}

// Options for popups that may open in the lobby or after a round, but not in a room or a saga.
PopupOptions BetweenRounds(int priority) {
    return {.AllowedStates = {StateId::Lobby, StateId::EndGame},
        .Priority = static_cast<std::int16_t>(priority),
        .CloseReaction = PopupCloseReaction::None};
}

// Ignores the letter's own priority and uses 2000. News with priority 5 gets 105, for example, and
// so stays below it.
void ShowEngagementKey(InboxFeature& inbox, const Letter& letter, int, const ResultCallback& onComplete) {
    constexpr int BeforeAllOthers = 2000;
    ShowPopup<PrizePopupController>(inbox, letter, onComplete, "EngagementKeyPopup", BetweenRounds(BeforeAllOthers));
}

void ShowEmailVerified(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    ShowPopup<LetterPopupController>(inbox, letter, onComplete, "EmailVerifiedPopup", BetweenRounds(priority));
}

// Options for news, which is shown before other letters. Outside the lobby, a news popup opens only if the player is
// still in the state in which the letter arrived, and that state is one of `elsewhere`.
PopupOptions News(int priority, std::initializer_list<StateId> elsewhere = {StateId::EndGame}) {
    // A letter with priority 5 gets 105 and so goes before other letters with priorities up to
    // 104. The sum still has to fit into 16 bits, because InLobby casts it.
    constexpr int BeforeLetters = 100;
    PopupOptions options = InLobby(priority + BeforeLetters);
    // The lobby is allowed without a condition. Each state added here gets a condition that holds
    // a copy of the state number from when the options were made. Once the player has moved on,
    // the current number differs and the popup doesn't open there, even in a state of the same
    // kind.
    for (const StateId state : elsewhere)
        options.AllowedStates.emplace_back(
            state, [visit = options.CreatedOnStateNumber] { return visit == PopupOptions::CurrentStateNumber(); });
    return options;
}

// Returns a function that shows the letter later. It does nothing if InboxFeature has been disposed by then.
std::function<void()> Later(decltype(MailKind::Show) show, InboxFeature& inbox, const Letter& letter, int priority,
    const ResultCallback& onComplete) {
    // The returned function shares ownership of the inbox, so IsDisposed can still be asked
    // however late it runs. This requires that `inbox` is already owned by a shared_ptr.
    const auto self = std::static_pointer_cast<InboxFeature>(inbox.shared_from_this());
    // The letter and the callback are captured by value, since the caller's references may be gone
    // when this runs. After disposal, onComplete isn't called either.
    return [self, show, letter, priority, onComplete] {
        if (!self->IsDisposed()) show(*self, letter, priority, onComplete);
    };
}

// Adds a sale to the list of sales, and opens it once.
void AnnounceSale(InboxFeature& inbox, const Letter& sale, int priority, const ResultCallback& onComplete) {
    constexpr double Delay = 5;
    const ServiceResolver& services = *inbox.GetServiceResolver();
    const auto flags = services.Require<ABTestingService>();
    // Wrapped into a function without arguments, so that the branches below can call it at once or
    // give it to the timer.
    const auto show = Later(ShowSale, inbox, sale, priority, onComplete);
    // This flag is asked first: if both flags are on, the delay isn't used.
    if (flags->FlagEnabled("trigger_sales_only_after_payments_init")) {
        if (services.Require<PaymentsService>()->IsInit()) show();
        else Debugger::LogError("[Inbox][Bulletin] Failed to show sales, payments is not init");
    } else if (flags->FlagEnabled("show_sales_with_delay")) {
        // Waits five seconds of real time. The inbox may be disposed meanwhile, which `show`
        // checks when it runs.
        services.Require<ITimerService>()->StartTimer(Delay, show, TimeMode::RealTime);
    } else {
        show();
    }
    // Reached from each branch, so the sale is listed even if its popup hasn't opened or still
    // waits for the timer.
    inbox.AddSale(sale);
}

// Called by ShowBulletin at once, or through Later after the round's summary. The checks are made
// only now, so a sale whose island ended during the wait is skipped too.
void OpenBulletin(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    // Skip a sale for the treasure island if that has ended.
    if (inbox.GetFeatureResolver()->Require<TreasureIslandFeature>()->IsTiSaleWhileFeatureInactive(letter->assetName)) {
        // Skipping the sale isn't reported as a Failure, unlike the rejected targets in
        // ShowBulletin.
        if (onComplete) onComplete({});
        return;
    }
    if (letter->displayTarget == "sale") return AnnounceSale(inbox, letter, priority, onComplete);
    // The bulletin's assetName is its own template. If it is empty, "BulletinPopup" is used.
    ShowPopup<PlainBulletinPopupController>(
        inbox, letter, onComplete, "BulletinPopup", News(priority), PopupDisplayMode::Regular, letter->assetName);
}

// Chooses the way by displayTarget, for "bulletin" and "mergeReward" letters alike. A video opens
// only in the lobby, targets shown elsewhere are rejected, and the rest go to OpenBulletin.
void ShowBulletin(InboxFeature& inbox, const Letter& letter, int priority, const ResultCallback& onComplete) {
    const std::string& target = letter->displayTarget;
    // The claim goes out before the target is looked at further. A notification without an asset
    // name is therefore claimed, although it is then reported as rejected.
    if (target == "notification" && letter->Record->autoclaim()) inbox.ClaimRequest(letter->id, "", {});
    if (target == "video")
        return ShowPopup<VideoPopupController>(
            inbox, letter, onComplete, "VideoPopup", InLobby(priority), PopupDisplayMode::Regular, letter->assetName);
    // The shop and other features show these.
    if (target == "shopStatic") inbox.OnSalesUpdated.Raise();
    // A notification that has an asset name passes this test and opens as a plain bulletin.
    if (target == "shopStatic" || target == "featureFlag" || (target == "notification" && letter->assetName.empty())) {
        if (onComplete) onComplete(Result<>::Failure("rejected " + target));
        return;
    }
    if (!inbox.GetServiceResolver()->Require<ClientFSM>()->CurrentState()->Is(StateId::EndGame))
        return OpenBulletin(inbox, letter, priority, onComplete);
    // First show everything that the round has brought.
    const auto waiting = std::make_shared<stage::Subscription>();
    *waiting = inbox.GetFeatureResolver()->Require<EndGameSummaryFeature>()->OnBulletinMessageReceived.Subscribe(
        [waiting, open = Later(OpenBulletin, inbox, letter, priority, onComplete)] {
            // Ends the subscription first, so that a second message doesn't open the letter again.
            // The subscription lies in a shared object because this handler is created before
            // Subscribe returns it.
            waiting->End();
            open();
        });
}

// `HasRewards` is a template argument so that both season letters get a function with the exact
// signature of MailKind::Show, which has no room for another parameter.
template <bool HasRewards>
void ShowSeasonEnd(InboxFeature& inbox, const Letter& letter, int, const ResultCallback& onComplete) {
    // The callback is handed over, so reporting the result is up to the feature.
    inbox.GetFeatureResolver()->Require<HighwayPassFeature>()->HandleSeasonEnd(*letter, HasRewards, onComplete);
}

// Leaves a letter to the feature that it is about.
template <class TFeature, auto Show>
void ShowBy(InboxFeature& inbox, const Letter& letter, int, const ResultCallback& onComplete) {
    // `Show` is a pointer to a member of TFeature, chosen in the table. The letter's priority
    // isn't passed on.
    std::invoke(Show, *inbox.GetFeatureResolver()->Require<TFeature>(), letter);
    // Reports as soon as the member function returns, so a caller can't take this as a sign that
    // the player has closed a popup.
    if (onComplete) onComplete({});
}

}  // namespace

// The sale's assetName is its own template, and "EveningBag" is the default. The options are made
// when this runs, so for a sale delayed by AnnounceSale the state after the delay is the one that
// counts.
void ShowSale(InboxFeature& inbox, const Letter& sale, int priority, const ResultCallback& onComplete) {
    ShowPopup<SalePopupController>(inbox, sale, onComplete, "EveningBag",
        News(priority, {StateId::EndGame, StateId::Saga}), PopupDisplayMode::Regular, sale->assetName);
}

// The table is built on the first call and is const, so the returned reference stays valid until
// the program ends. Test MakeCard and Show before calling them: "gift" has no Show, "vip" has no
// MakeCard, and "notification" has neither.
const MailKind& KindOf(const std::string& type) {
    // clang-format off
    static const std::map<std::string, MailKind> kinds{
        {"gift", {.CountsInInbox = true, .CardAsset = "MessageGift", .MakeCard = Make<GiftMessageController>}},
        {"buddy", {.CountsInInbox = true, .CardAsset = "MessageOffer", .MakeCard = Make<BuddyMessageController>}},
        {"collectible", {.CountsInInbox = true, .CardAsset = "MessageCollectible", .MakeCard = Make<CollectibleMessageController>}},
        {"globalCollectible", {.CountsInInbox = true, .CardAsset = "MessageGlobalCollectible", .MakeCard = Make<GlobalCollectibleMessageController>}},
        {"deposit", {.OpensByItself = true, .CountsInInbox = true, .Purpose = "A gift from us.", .CardAsset = "MessageDeposit", .MakeCard = Make<RewardMessageController>, .Show = ShowDeposit}},
        {"refund", {.OpensByItself = true, .CountsInInbox = true, .Purpose = "You get this back.", .CardAsset = "MessageDeposit", .MakeCard = Make<RewardMessageController>, .Show = ShowDeposit}},
        {"purchaseCashbackVoucher", {.OpensByItself = true, .CountsInInbox = true, .Purpose = "Part of what you paid, back to you.", .CardAsset = "MessageDeposit", .MakeCard = Make<RewardMessageController>, .Show = ShowCashback}},
        {"claimPurchase", {.OpensByItself = true, .CountsInInbox = true, .CardAsset = "MessageClaimPurchase", .MakeCard = Make<RewardMessageController>, .Show = ShowPurchase}},
        {"tournamentReward", {.OpensByItself = true, .CountsInInbox = true, .CardAsset = "MessageTournament", .MakeCard = Make<TournamentMessageController>, .Show = ShowTournament}},
        {"cardTournamentReward", {.OpensByItself = true, .CountsInInbox = true, .CardAsset = "MessageTournament", .MakeCard = Make<TournamentMessageController>, .Show = ShowTournament}},
        {"system", {.OpensByItself = true, .CountsInInbox = true, .CardAsset = "MessageSystem", .MakeCard = Make<SystemMessageController>, .Show = ShowSupport}},
        {"gameSummary", {.OpensByItself = true, .CountsInInbox = true, .CardAsset = "MessageLostGame", .MakeCard = Make<LostGameMessageController>, .Show = ShowLostGame}},
        {"pvBucksGift", {.OpensByItself = true, .CountsInInbox = true, .CardAsset = "PVBucksMailboxMessage", .MakeCard = Make<PVBucksMessageController>, .Show = ShowBy<PVBucksFeature, &PVBucksFeature::EnqueueGiftPopup>}},
        {"pvBucksClaim", {.OpensByItself = true, .CountsInInbox = true, .CardAsset = "PVBucksMailboxMessage", .MakeCard = Make<PVBucksMessageController>, .Show = ShowBy<PVBucksFeature, &PVBucksFeature::ShowClaimPopup>}},
        {"bulletin", {.OpensByItself = true, .Show = ShowBulletin}},
        {"mergeReward", {.OpensByItself = true, .Show = ShowBulletin}},
        {"vip", {.OpensByItself = true, .Show = ShowSupportVip}},
        {"engagementKey", {.OpensByItself = true, .Show = ShowEngagementKey}},
        {"emailVerified", {.OpensByItself = true, .Show = ShowEmailVerified}},
        {"globalCollectionCompleted", {.OpensByItself = true, .Show = ShowBy<GlobalCollectionFeature, &GlobalCollectionFeature::ShowCollectionCompletePopup>}},
        {"globalCollectionAlbumCompleted", {.OpensByItself = true, .Show = ShowBy<GlobalCollectionFeature, &GlobalCollectionFeature::ShowAlbumCompleted>}},
        {"megaRewardCompleted", {.OpensByItself = true, .Show = ShowBy<GlobalCollectionFeature, &GlobalCollectionFeature::ShowMegaRewardCompleted>}},
        {"punchcardProgress", {.OpensByItself = true, .Show = ShowBy<StampCardFeature, &StampCardFeature::ReceiveLetter>}},
        {"punchcardCompleted", {.OpensByItself = true, .Show = ShowBy<StampCardFeature, &StampCardFeature::ReceiveLetter>}},
        {"highwayPassSeasonEndWithRewards", {.OpensByItself = true, .Show = ShowSeasonEnd<true>}},
        {"highwayPassSeasonEndNoRewards", {.OpensByItself = true, .Show = ShowSeasonEnd<false>}},
        {"notification", {.OpensByItself = true}},
    };
    // clang-format on
    static const MailKind unknown;
    // The type has to match exactly, including upper and lower case. Otherwise the result is the
    // default entry, with both flags false and both functions null.
    const auto kind = kinds.find(type);
    return kind == kinds.end() ? unknown : kind->second;
}

// The letter's own text goes first. A "refund" without a body gives "You get this back.", and a
// "system" letter without one gives an empty string, as its entry has no Purpose.
std::string PurposeOf(const MailMessage& letter) {
    return letter.body.empty() ? KindOf(letter.type).Purpose : letter.body;
}

}  // namespace Engine
