/*
 * Tells InboxFeature how letters look to the player. Initialize gives it functions that make the
 * inbox popup and the friend picker; AddRows and AddPopups then fill in the entries of the letter
 * types with the row's controller and template, and with a Show function for the popup. Nothing
 * opens during this setup, as the stored functions run only when they are called later. The Show
 * functions lead to ShowPopup, which builds the controller and passes it to InboxFeature. All
 * these functions capture `this`, so they may only run while this object lives.
 */
#include "game/inbox/inbox_screens.h"

#include "content/gcMain.pb.h"
#include "framework/core/ab_testing_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/inbox/cards/gift_card.h"
#include "game/inbox/cards/message_card.h"
#include "game/inbox/picker/select_friends_popup.h"
#include "game/inbox/popup/inbox_popup.h"
#include "game/inbox/popup/letter_popup.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/session/state_ids.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

namespace {

// Options for popups that may open in the lobby or after a round, but not in a room or a saga.
PopupOptions BetweenRounds(int priority) {
    // The cast is needed because an initializer in braces doesn't let an int narrow to a 16-bit
    // field. Priorities have to stay between -32768 and 32767 to keep their value.
    return {.AllowedStates = {StateId::Lobby, StateId::EndGame},
        .Priority = static_cast<std::int16_t>(priority),
        .CloseReaction = PopupCloseReaction::None};
}

// Options for the popups of letters with coins or other things that the player may need to keep playing. These popups
// also open in rooms and sagas, and after a round.
PopupOptions Everywhere(int priority) {
    return {.AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room, StateId::EndGame},
        .CloseOnBlockerClick = false,
        .Priority = static_cast<std::int16_t>(priority),
        .CloseReaction = PopupCloseReaction::None};
}

}  // namespace

void InboxScreens::Initialize() {
    const auto inbox = GetFeature<InboxFeature>();
    inbox->MakeInboxPopup = [this](int tab) {
        auto popup = Create<InboxPopupController>();
        // The flag is read for each popup that is made, so a change of it takes effect the next
        // time the inbox is opened.
        if (GetService<ABTestingService>()->FlagEnabled("new_friends")) popup->SetConfigAssetName("InboxPopupNew");
        popup->InitialTabIndex = tab;
        return popup;
    };
    inbox->MakeFriendPicker = [this](FriendsChoice choice) {
        return Create<SelectFriendsPopupController>(std::move(choice));
    };
    AddRows(*inbox);
    AddPopups(*inbox);
    // The summary of a round can't be shown if its room has closed. Dismiss the letter: the server then sends the
    // rewards in a new letter.
    Keep(inbox->OnIntroFetched.Subscribe([this] {
        const auto mail = GetFeature<InboxFeature>();
        // The loop runs over a copy of the list, so it stays valid even if Dismiss takes letters
        // out of the mailbox.
        for (const Letter& letter : Mailbox::List(mail->GetMessages("gameSummary")))
            if (!IsRoomActive(letter->roomId)) mail->Dismiss({letter->id});
    }));
}

bool InboxScreens::IsRoomActive(int roomId) const {
    // Find gives null for a room that the content doesn't have. Such a room counts as not active,
    // and the lobby isn't asked about it.
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    return room && GetFeature<LobbyRoomFeature>()->IsRoomShowable(*room);
}

void InboxScreens::AddRows(InboxFeature& inbox) const {
    inbox.Kind("gift").SetCard<GiftMessageController>("MessageGift");
    inbox.Kind("buddy").SetCard<BuddyMessageController>("MessageOffer");
    inbox.Kind("collectible").SetCard<CollectibleMessageController>("MessageCollectible");
    // These three types share a template and a controller. Their Purpose texts below tell them
    // apart.
    for (const char* const type : {"deposit", "refund", "purchaseCashbackVoucher"})
        inbox.Kind(type).SetCard<RewardMessageController>("MessageDeposit");
    inbox.Kind("claimPurchase").SetCard<RewardMessageController>("MessageClaimPurchase");
    for (const char* const type : {"tournamentReward", "cardTournamentReward"})
        inbox.Kind(type).SetCard<TournamentMessageController>("MessageTournament");
    inbox.Kind("system").SetCard<SystemMessageController>("MessageSystem");
    inbox.Kind("gameSummary").SetCard<LostGameMessageController>("MessageLostGame");

    inbox.Kind("deposit").Purpose = "A gift from us.";
    inbox.Kind("refund").Purpose = "You get this back.";
    inbox.Kind("purchaseCashbackVoucher").Purpose = "Part of what you paid, back to you.";
}

// Sets Show for the types whose popups are made here. "gift", "buddy" and "collectible" have a row
// but get no popup here, while "vip", "engagementKey" and "emailVerified" get a popup but no row.
void InboxScreens::AddPopups(InboxFeature& inbox) const {
    for (const char* const type : {"deposit", "refund"})
        inbox.Kind(type).Show = [this](const Letter& letter, int priority, const ResultCallback& onComplete) {
            ShowPopup<LetterPopupController>(
                letter, onComplete, "DepositPopup", Everywhere(priority), PopupDisplayMode::OnTopShowPrevious);
        };
    // Has the template and options of a deposit, but passes no display mode and so gets Regular.
    inbox.Kind("purchaseCashbackVoucher").Show = [this](const Letter& letter, int priority,
                                                     const ResultCallback& onComplete) {
        ShowPopup<LetterPopupController>(letter, onComplete, "DepositPopup", Everywhere(priority));
    };
    inbox.Kind("claimPurchase").Show = [this](const Letter& letter, int priority, const ResultCallback& onComplete) {
        PopupOptions options = Everywhere(priority);
        // If the player goes somewhere else, close this popup instead of letting it wait. The letter is still in the
        // inbox.
        options.CloseReaction = PopupCloseReaction::ForceCloseWhenMyState;
        ShowPopup<LetterPopupController>(
            letter, onComplete, "ClaimPurchasePopup", std::move(options), PopupDisplayMode::OnTopShowPrevious);
    };
    for (const char* const type : {"tournamentReward", "cardTournamentReward"})
        inbox.Kind(type).Show = [this](const Letter& letter, int priority, const ResultCallback& onComplete) {
            ShowTournament(letter, priority, onComplete);
        };
    inbox.Kind("gameSummary").Show = [this](const Letter& letter, int priority, const ResultCallback& onComplete) {
        ShowLostGame(letter, priority, onComplete);
    };
    // `asset` points to a string literal, so the stored function can keep the pointer after the
    // loop has ended.
    for (const auto& [type, asset] : {std::pair("system", "SupportMessagePopup"), {"vip", "SupportMessageVipPopup"}})
        inbox.Kind(type).Show = [this, asset](const Letter& letter, int priority, const ResultCallback& onComplete) {
            ShowPopup<SupportMessagePopupController>(letter, onComplete, asset, LetterInLobby(priority));
        };
    // The priority that comes with the call is ignored: this popup gets 2000 each time.
    inbox.Kind("engagementKey").Show = [this](const Letter& letter, int, const ResultCallback& onComplete) {
        constexpr int BeforeAllOthers = 2000;
        ShowPopup<PrizePopupController>(letter, onComplete, "EngagementKeyPopup", BetweenRounds(BeforeAllOthers));
    };
    inbox.Kind("emailVerified").Show = [this](const Letter& letter, int priority, const ResultCallback& onComplete) {
        ShowPopup<LetterPopupController>(letter, onComplete, "EmailVerifiedPopup", BetweenRounds(priority));
    };
}

// Defined here and not in the header, which works because the template is private and used only in
// this file.
template <class TPopup>
void InboxScreens::ShowPopup(const Letter& letter, const ResultCallback& onComplete, const std::string& asset,
    PopupOptions options, PopupDisplayMode mode, const std::string& ownAsset) const {
    GetFeature<InboxFeature>()->ShowPopupOf(
        *letter, Create<TPopup>(letter), asset, ownAsset, std::move(options), onComplete, mode);
}

void InboxScreens::ShowTournament(const Letter& letter, int priority, const ResultCallback& onComplete) const {
    constexpr int OfARace = 1, OfAWeek = 5;
    const auto& won = letter->Record->tournament();
    // Stays 0 if the content has no tournament with this id. `ownAsset` is then empty, and the
    // popup uses the daily template.
    int displayType = 0;
    for (const auto& tournament : GetFeature<GameContentFeature>()->GameContent().tournaments())
        if (tournament.id() == won.id()) displayType = tournament.displaytype();
    std::string ownAsset;
    if (displayType == OfAWeek) ownAsset = "TournamentRewardPopupWeekly";
    if (displayType == OfARace) {
        // The template is named after the race: "lantern_cup" has "Lantern_EndPopup".
        ownAsset = won.cardminigame().substr(0, won.cardminigame().find('_')) + "_EndPopup";
        // The suffix is already appended, so there is a first character even if the race has no
        // name. In "lantern_cup" the underscore is at 7, which gives "lantern", then
        // "lantern_EndPopup", and here "Lantern_EndPopup". A name without an underscore is taken
        // whole.
        ownAsset[0] = static_cast<char>(std::toupper(ownAsset[0]));
    }
    ShowPopup<TournamentRewardPopupController>(
        letter, onComplete, "TournamentRewardPopupDaily", LetterInLobby(priority), PopupDisplayMode::Regular, ownAsset);
}

// Checks the room at the moment of showing, since it may have closed after the letter came. If it
// isn't active, no popup opens and the caller gets a Failure that names the room.
void InboxScreens::ShowLostGame(const Letter& letter, int priority, const ResultCallback& onComplete) const {
    if (IsRoomActive(letter->roomId))
        return ShowPopup<LostGamePopupController>(letter, onComplete, "LostGamePopup", LetterInLobby(priority));
    onComplete(Result<>::Failure("Room is not active " + std::to_string(letter->roomId)));
}

}  // namespace Engine
