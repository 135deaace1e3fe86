/*
 * Joins the tutorial's room and acts on the states it reports: at PurchaseCards it buys cards, and
 * at Game it marks the welcome guides as seen and sets up the tooltips. `_arrival` lasts until the
 * next change of state, `_roomStates` until the round begins or the join fails.
 */
#include "game/guide/skip_lobby_tutorial.h"

#include "framework/core/action_service.h"
#include "framework/states/fsm.h"
#include "game/catalogue/room.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/state_ids.h"

namespace Engine {

bool SkipLobbyTutorialFeature::IsDue() const {
    return !_hasTried && GetFeature<TooltipFeature>()->SkipLobbyTutorial() &&
           !GetFeature<TutorialFeature>()->IsTutorialCompleted();
}

void SkipLobbyTutorialFeature::GoToRoom(ResultCallback onComplete) {
    // Set before the join, so that a player sent to the lobby by a failed one isn't due again.
    _hasTried = true;
    const auto fsm = GetService<ClientFSM>();
    _arrival = fsm->OnStateChange.Subscribe([this, onComplete = std::move(onComplete)](FSMState&) {
        _arrival.End();
        onComplete({});
    });
    const auto room = GetFeature<RoomFeature>();
    _roomStates = room->OnRoomStateInitialized.Subscribe([this](RoomSubState state) {
        if (state == RoomSubState::PurchaseCards) BuyCards();
        if (state == RoomSubState::Game) OnRoundBegun();
    });
    room->JoinRoom(GetFeature<TutorialFeature>()->GcTutorialRoom()->Id, WhileAlive([this, fsm](const Result<>& joined) {
        if (joined.Success()) return;
        _roomStates.End();
        // This change of state also reaches `_arrival`, so `onComplete` is called after a failed
        // join too.
        fsm->PerformTransition(StateTransitionId::ToLobby);
    }));
}

// Buys the player's first bingo cards. If the server refuses, the player can still buy them.
void SkipLobbyTutorialFeature::BuyCards() {
    const auto purchases = GetFeature<CardPurchaseFeature>();
    // Don't start a second purchase while one is under way.
    if (!purchases->IsPurchasingCards()) purchases->PurchaseCards(GetFeature<TutorialFeature>()->EnableCards());
}

void SkipLobbyTutorialFeature::OnRoundBegun() {
    // Ended first, so that a later Game state doesn't repeat these steps.
    _roomStates.End();
    const auto tooltips = GetFeature<TooltipFeature>();
    tooltips->SetTooltipSeen("newlobby_welcome");
    tooltips->SetTooltipSeen("newlobby_welcome_gift");
    tooltips->ResetLobbySkipTutorial();
    tooltips->Init();
    GetService<IActionService>()->RunAction(BingoActions::ShowRewardCalendar);
}

}  // namespace Engine
