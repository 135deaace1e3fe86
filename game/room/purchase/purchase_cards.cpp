/*
 * Runs the screen where the player chooses how many bingo cards to buy, and replaces it with the
 * pregame panel later. OnInitialize takes the view from RoomScreenFeature or reports a failure.
 * OnViewLoaded then starts the smaller controllers, gives each offered number of cards a button,
 * and holds the choice back while a minigame is working. When the room changes to PreGame, the
 * view swaps its contents and PreGameController takes over the panel.
 */
#include "game/room/purchase/purchase_cards.h"

#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/room.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/room/purchase/pregame.h"
#include "game/room/purchase/purchase_cards_number.h"
#include "game/room/purchase/purchase_cards_view.h"
#include "game/room/purchase/room_head_line.h"
#include "game/room/purchase/shadow_tier.h"
#include "game/room/room_screen_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "game/round/room_tables.h"
#include "game/tournaments/tournament_feature.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(PurchaseCardsView);

// The panel appears at once, while the old contents stay for another 0.2 seconds, so that they
// don't vanish as soon as the animation is triggered.
void PurchaseCardsView::ShowPreGame() {
    constexpr float LeaveSeconds = 0.2f;
    if (_toPregameAnimator) _toPregameAnimator->SetTrigger("Pregame");
    Tweens().Register(stage::Tween::Sequence().Wait(LeaveSeconds).OnComplete([this] {
        _shadowTierView->GetObject().Hide();
        _numbersContent->Hide();
    }));
    _preGamePanelView->GetObject().Show();
}

void PurchaseCardsController::OnInitialize(ResultCallback operationComplete) {
    const auto view = GetFeature<RoomScreenFeature>()->GetPurchaseCardsView();
    if (!view) return operationComplete(Result<>::Failure("The view for buying bingo cards was not loaded"));
    Initialize(*view);
    operationComplete({});
}

void PurchaseCardsController::OnViewLoaded() {
    const auto room = GetFeature<RoomFeature>();
    Keep(room->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        if (state == RoomSubState::PreGame) ShowPreGame();
    }));
    Create<ShadowTierController>()->Initialize(*View()->GetShadowTierView());
    Create<RoomHeadLineController>()->Initialize(*View()->GetRoomHeadLineView());
    CreateButtons();
    WaitForMinigame();
    const auto tournaments = GetFeature<TournamentFeature>();
    Keep(GetPopupService()->OnNoMorePopupsToShow.Subscribe([tournaments] { tournaments->UpdateRanks(); }));
    // The ranks are updated now as well as whenever the popups run out, because there may be no
    // popup to wait for.
    tournaments->UpdateRanks();
}

void PurchaseCardsController::CreateButtons() {
    const auto& views = View()->CardSelectionViews();
    // All views are hidden first, so those without an offer stay hidden. If the room's tier has no
    // prices, none is used.
    for (const auto& view : views) view->GetObject().Hide();
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    const auto* const prices = FindTier(room.ServerRoomData->cardprice(), room.ShadowTier);
    if (!prices) return;
    std::size_t next = 0;
    for (const auto& price : prices->cardsnums()) {
        // `next` counts the views in use, not the prices. If the second of three prices isn't
        // offered, the third takes the second view. Offers beyond the last view are dropped.
        if (!IsOffered(*prices, price.cardsnum()) || next == views.size()) continue;
        const auto& view = views[next++];
        const auto button =
            Create(std::make_shared<PurchaseCardsNumberController>(price.cardsnum(), View()->GetPreGamePanelView()));
        button->Initialize(*view);
    }
    // `next` is now the number of buttons in use, so the tutorial doesn't touch the unused views.
    if (room.GcContinentRoom && room.GcContinentRoom->IsTutorialRoom) OpenTutorialButtons(next);
}

// Enables only as many buttons as a new player may use: one at first, then two. The guide's cursor points at the last
// of them.
void PurchaseCardsController::OpenTutorialButtons(std::size_t offered) {
    constexpr double LayoutSeconds = 0.1;
    // If the tutorial allows 2 and 4 are offered, the buttons at 0 and 1 are enabled, those at 2
    // and 3 are disabled, and the cursor points at 1.
    const auto open = std::min(static_cast<std::size_t>(GetFeature<TutorialFeature>()->EnableCards()), offered);
    // Also protects `open - 1` below, which would wrap around to a huge index at 0.
    if (open == 0) return;
    const auto& views = View()->CardSelectionViews();
    for (std::size_t i = 0; i < offered; ++i) views[i]->EnableButton(i < open);
    const auto showBest = [this, best = views[open - 1]] {
        if (best) GetFeature<TooltipFeature>()->ShowCursorGuide("buy_card", best->BuyButton()->GetRect());
    };
    const auto begin = [this, showBest] {
        const auto purchases = GetFeature<CardPurchaseFeature>();
        // While a purchase is under way, the cursor waits for its result. It appears only if that
        // purchase brings no room data.
        if (!purchases->IsPurchasingCards()) return showBest();
        // Players who skip the lobby get their first card automatically. Show them the button if that fails.
        _firstPurchase =
            purchases->OnCardsPurchaseCompleted.Subscribe([this, showBest](const Result<>&, const RoomData* bought) {
                _firstPurchase.End();
                if (!bought) showBest();
            });
    };
    // The button's rectangle is read when the cursor is shown, after this delay, and not while the
    // buttons are still being created.
    GetTimerService()->StartTimer(LayoutSeconds, WhileAlive(begin), TimeMode::RealTime);
}

void PurchaseCardsController::WaitForMinigame() {
    // Seconds until the buttons appear. Usually, the minigame covers them by then. On a slow connection, the player can
    // buy cards until the minigame opens.
    constexpr double LongestWait = 3;
    const auto choice = View()->Choice();
    // Without a working minigame, the choice is left as it is and can be used immediately.
    if (!choice || !GetFeature<SquareMinigameFeature>()->IsMinigameWorking()) return;
    choice->GetObject().Hide();
    GetTimerService()->StartTimer(
        LongestWait, WhileAlive([choice] { choice->StartTransition(Transition::TransitionType::In, {}); }));
}

// The view shows the panel before PreGameController starts on it, so the controller works with an
// active object.
void PurchaseCardsController::ShowPreGame() {
    View()->ShowPreGame();
    Create<PreGameController>()->Initialize(*View()->GetPreGamePanelView());
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::PurchaseCardsView);

}  // namespace stage
