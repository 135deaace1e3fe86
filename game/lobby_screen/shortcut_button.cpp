/*
 * Connects the lobby's shortcut buttons to their actions and badges. The shared OnViewLoaded hides
 * a button without a bound action, or else keeps its badge up to date. The friends and inbox
 * controllers call it first and then add their own waiting and guides, since the inbox has to know
 * whether its button was hidden.
 */
#include "game/lobby_screen/shortcut_button.h"

#include "framework/ui/shown.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/lobby/newcomer.h"
#include "game/session/button_counts.h"

namespace Engine {

REGISTER_SCREEN(ShortcutButtonView, ShortcutButtonController);
REGISTER_SCREEN(LobbyFriendsButtonView, LobbyFriendsButtonController);
REGISTER_SCREEN(LobbyInboxButtonView, LobbyInboxButtonController);

void ShortcutButtonView::SetCounter(std::int64_t count) {
    constexpr std::int64_t Highest = 99;
    SetShown(_icon, count != 0);
    // 99 is shown as it is, and 100 becomes "99+". A negative count shows the badge without a
    // number.
    if (_counter) _counter->SetText(count <= 0 ? "" : count > Highest ? "99+" : std::to_string(count));
}

template <class TView>
void ShortcutButtonControllerFor<TView>::OnViewLoaded() {
    const BingoActions action = this->View()->Action();
    if (!this->template GetService<IActionService>()->IsBound(action)) return this->View()->GetObject().Hide();
    const auto counts = this->template GetFeature<ButtonCounts>();
    const auto show = [this, counts, action](BingoActions changed) {
        if (changed == action && this->View()) this->View()->SetCounter(counts->Get(action));
    };
    this->Keep(counts->OnChanged.Subscribe(show));
    // OnChanged reports only later changes, so the present number is shown by a direct call.
    show(action);
}

void LobbyFriendsButtonController::OnViewLoaded() {
    ShortcutButtonControllerFor::OnViewLoaded();
    const auto buddies = GetFeature<BuddyFeature>();
    if (!buddies->HasAnswer()) {
        View()->EnableButton(false);
        // An answer doesn't enable the button while a tutorial locks the UI.
        Keep(buddies->OnFetchAnswered.Subscribe(
            [this] { View()->EnableButton(!GetFeature<TutorialFeature>()->IsTutorialUILock()); }));
    }
    const auto quibb = GetFeature<QuibbBuddyFeature>();
    Keep(quibb->OnTutorialStarted.Subscribe(
        [this, quibb] { quibb->ShowGuide(QuibbStep::LobbyRequest, {View()->ViewTarget()}); }));
}

void LobbyInboxButtonController::OnViewLoaded() {
    ShortcutButtonControllerFor::OnViewLoaded();
    // Don't show a guide to a button that is hidden.
    if (!View()->GetObject().IsActive()) return;
    ShowAround(*GetFeatureResolver(), {.TooltipId = "newlobby_tutorial4",
                                          .UseArrow = true,
                                          .Priority = 2,
                                          .HighlightedElements = {View()->ViewTarget()}});
}

}  // namespace Engine
