/*
 * Fills the tabs of the tournament popup from the tournament feature. The tab controllers look up
 * the data again at every fill and hand it to their views, which keep no tournament between calls.
 * Each tab with a leaderboard is filled twice: at once with what the feature already has, and
 * again when its fetch ends, without looking at the fetch's result. Where no tournament is found,
 * the views get a null pointer and a default status, so they must accept null.
 */
#include "game/tournaments/tournaments_popup.h"

#include "content/gcTournament.pb.h"
#include "framework/ui/shown.h"
#include "game/tournaments/tournament_feature.h"
#include "game/tournaments/tournaments_popup_view.h"
#include "stage/system/format.h"

namespace Engine {

REGISTER_SCREEN(TournamentPopup, TournamentsPopupController);
STAGE_REGISTER(TournamentCardView);

namespace {

// The popup's tabs, in the order of its template.
enum TabIndex { MainTab, DailyTab, WeeklyTab, HallOfFameTab };

}  // namespace

void TournamentsPopupController::OnViewLoaded() {
    // Close the popup when a period begins or ends, because its content is out of date.
    Keep(GetFeature<TournamentFeature>()->OnTournamentUpdated.Subscribe(
        [this](const TournamentData&) { View()->Close(); }));
    // This comes before the base class's own OnViewLoaded, so that the template's default tab is
    // already in place when that runs.
    InitialTabIndex = View()->DefaultTabId();
    BaseTabViewController::OnViewLoaded();
}

void TournamentsPopupController::OnChildrenDisposed() { GetFeature<TournamentFeature>()->UpdateRanks(); }

void TournamentCardView::Show(const TournamentData* tournament, const RecurrenceStatus& status) {
    card->SetActive(tournament != nullptr);
    if (!tournament) return;
    // Any state other than Active counts as not running. The one timer serves both labels: it
    // shows `status.Time` as the time to the end or to the beginning.
    const bool isActive = status.State == RecurrenceState::Active;
    SetShown(_endsIn, isActive);
    SetShown(_beginsIn, !isActive);
    timer->SetTime(status.Time);
    const int rank = tournament->GetMyRank();
    // Hide the place between two periods: it is still the one from the last period.
    SetShown(rankContainer, isActive && rank > 0);
    // The texts are set even if their container is hidden, so GetRankTitle also gets ranks that
    // aren't shown, such as 0.
    rankTxt->SetText(std::to_string(rank));
    rankTitleTxt->SetText(TournamentFeature::GetRankTitle(rank));
}

class TournamentMainTabController final : public BaseTabController<TournamentMainTabContentView> {
    void OnTabInitialized() override {
        // Makes a click handler for a tab. The handler copies `tab`, because the argument is gone
        // when the click comes. The cast isn't checked, so this tab must have a
        // TournamentsPopupController as its parent.
        const auto open = [this](int tab) {
            return [this, tab] { std::static_pointer_cast<TournamentsPopupController>(Parent())->Select(tab); };
        };
        Keep(View()->dailyCard->OnClick().Subscribe(open(DailyTab)));
        Keep(View()->weeklyCard->OnClick().Subscribe(open(WeeklyTab)));
        Keep(View()->hallOfFameBtn->OnClick.Subscribe(open(HallOfFameTab)));
        // Each answer fills only the card of its own type, so the two may arrive in any order.
        for (const int type : {TournamentDisplay::Daily, TournamentDisplay::Weekly}) {
            OnTournamentFetched(type);
            GetFeature<TournamentFeature>()->FetchLeaderboard(
                type, WhileAlive([this, type](const Result<>&) { OnTournamentFetched(type); }));
        }
    }
    void OnTournamentFetched(int type) {
        const auto tournaments = GetFeature<TournamentFeature>();
        const TournamentData* const tournament = tournaments->GetTournament(type);
        const auto& card = type == TournamentDisplay::Daily ? View()->dailyCard : View()->weeklyCard;
        card->Show(tournament, tournament ? tournaments->StatusOf(*tournament) : RecurrenceStatus());
    }
};
REGISTER_SCREEN(TournamentMainTabContentView, TournamentMainTabController);

void TournamentTabContentView::Show(const TournamentData* tournament, const RecurrenceStatus& status) {
    // A template without `pendingMessage` shows a pending tournament like a running one, with its
    // usual timer. `playerList` is required, but the timers, `minPlayersTxt`, `progress` and
    // `_multiplierTxt` may be absent.
    const bool isPending = pendingMessage && tournament && status.State == RecurrenceState::Pending;
    const TournamentPlayers players = tournament ? tournament->GetTopPlayers() : TournamentPlayers();
    // If 10 players are needed and the list has 7, the text about missing players is shown. From
    // 10 on, the prize progress takes its place. Between two periods, the pending message replaces
    // both.
    const bool isSmall = tournament && static_cast<int>(players.size()) < tournament->MinPlayers();
    playerList->GetObject().SetActive(!players.empty());
    playerList->Initialize(players);
    SetShown(instructions, players.empty());
    if (timer) {
        timer->GetObject().SetActive(tournament && !isPending);
        if (tournament) timer->SetTime(status.Time);
    }
    if (minPlayersTxt) {
        minPlayersTxt->GetObject().SetActive(isSmall && !isPending);
        if (isSmall) minPlayersTxt->SetText(minPlayersFormatter.GetFormattedString({tournament->MinPlayers()}));
    }
    SetShown(prizeTierProgress, tournament && !isSmall && !isPending);
    if (tournament) ShowTier(*tournament);
    SetShown(pendingMessage, isPending);
    if (isPending && pendingTimer) pendingTimer->SetTime(status.Time);
}

void TournamentTabContentView::ShowTier(const TournamentData& tournament) {
    const auto* const next = tournament.GetNextTier();
    if (!next || !progress) return;
    const int needed = next->mingroupscore();
    // The score is capped, so that 1200 points of a needed 1000 show as a full bar, 1000 of 1000.
    progress->SetProgress(static_cast<float>(std::min(tournament.GetScore(), needed)), static_cast<float>(needed));
    // Shows at most one decimal: ×1.5, but ×2 rather than ×2.0.
    if (_multiplierTxt) _multiplierTxt->SetText(stage::Format("×{0:0.#}", next->multiplier()));
}

class TournamentTabController final : public BaseTabController<TournamentTabContentView> {
    // Shows the last known leaderboard until the current one has been fetched.
    void OnTabInitialized() override {
        Fill();
        GetFeature<TournamentFeature>()->FetchLeaderboard(
            View()->DisplayType(), WhileAlive([this](const Result<>&) { Fill(); }));
    }
    void Fill() {
        const auto tournaments = GetFeature<TournamentFeature>();
        const TournamentData* const tournament = tournaments->GetTournament(View()->DisplayType());
        View()->Show(tournament, tournament ? tournaments->StatusOf(*tournament) : RecurrenceStatus());
    }
};
REGISTER_SCREEN(TournamentTabContentView, TournamentTabController);

class TournamentHallOfFameTabController final : public BaseTabController<TournamentHallOfFameTabContentView> {
    void OnTabInitialized() override {
        Fill();
        GetFeature<TournamentFeature>()->FetchHOFLeaderboard(WhileAlive([this](const Result<>&) { Fill(); }));
    }
    void Fill() {
        // Either the list or the instructions are visible, depending on whether there are players.
        const TournamentPlayers& players = GetFeature<TournamentFeature>()->GetHallOfFamePlayers();
        View()->playerList->Initialize(players);
        View()->playerList->GetObject().SetActive(!players.empty());
        View()->instructions->SetActive(players.empty());
    }
};
REGISTER_SCREEN(TournamentHallOfFameTabContentView, TournamentHallOfFameTabController);

}  // namespace Engine
