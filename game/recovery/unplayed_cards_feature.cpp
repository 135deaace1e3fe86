/*
 * Keeps the id of a player with paid, unplayed cards in a preference, so that it outlives the
 * running game. A purchase sets it; reaching EndGame, or leaving the room other than while waiting
 * for a round, clears it. On a later start, TellPlayer reads and clears it, and tells the same
 * player about the refund.
 */
#include "game/recovery/unplayed_cards_feature.h"

#include "framework/states/fsm.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/inbox/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataRoomInfo.pb.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

constexpr const char* OwnerKey = "unplayed_cards_of";

}  // namespace

void UnplayedCardsFeature::Initialize() {
    const auto purchases = GetFeature<CardPurchaseFeature>();
    Keep(purchases->OnCardsPurchaseCompleted.Subscribe([this](const Result<>&, const RoomData* bought) {
        if (!bought) return;
        const auto* const price = GetFeature<CardPurchaseFeature>()->GetCardsNumByIndex(bought->SelectedCardsNumber);
        // Cards without a known price count as paid; just a known price of 0 is free.
        const bool isFree = price && price->value() == 0;
        if (!isFree) Remember(GetFeature<UserStateFeature>()->GetUserId());
    }));
    Keep(GetFeature<RoomFeature>()->OnRoomLeft.Subscribe([this](const RoomData& left) {
        // True if the player chose cards and the round has not begun. Leaving during Game, for
        // example, forgets the cards instead.
        const bool hasWaited =
            left.SelectedCardsNumber > 0 && GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PreGame;
        if (!hasWaited) return Remember(0);
        // Free cards are not remembered, so no refund is promised for them. Otherwise the id stays
        // stored for TellPlayer.
        if (stage::Get<stage::Preferences>().GetInt(OwnerKey) == 0) return;
        GetService<ToasterService>()->ShowToaster(
            "DefaultToaster", "The next time you start the game, you get back what your cards cost.");
    }));
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([](const FSMState& state) {
        if (state.Is(StateId::EndGame)) Remember(0);
    }));
}

void UnplayedCardsFeature::Remember(int userId) {
    auto& preferences = stage::Get<stage::Preferences>();
    if (preferences.GetInt(OwnerKey) == userId) return;
    preferences.SetInt(OwnerKey, userId);
    preferences.Save();
}

void UnplayedCardsFeature::TellPlayer() {
    const int owner = stage::Get<stage::Preferences>().GetInt(OwnerKey);
    // Cleared before the checks, so the message comes at most once, and an id left by another
    // player is dropped as well.
    Remember(0);
    if (owner == 0 || owner != GetFeature<UserStateFeature>()->GetUserId()) return;
    // Its prizes came by mail instead.
    if (!GetFeature<InboxFeature>()->GetMessages("gameSummary").empty()) return;
    GetService<ToasterService>()->ShowToaster(
        "DefaultToaster", "Your last round was cut short. You got back what your cards cost.");
}

}  // namespace Engine
