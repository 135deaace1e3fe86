/*
 * Follows a new player's tutorial from sign-in to the final reward. CheckTutorial finds the
 * tutorial's row and room and takes the round number from the user state. The query methods answer
 * from these fields, and HandleEndGameSummary advances the round on the client. A tutorial whose
 * row or room can't be found counts as completed, so it doesn't lock the other rooms.
 */
#include "game/guide/tutorial_feature.h"

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_popups.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/session/bingo_analytics.h"
#include "game/session/marketing_analytics.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataTutorialComplete.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

namespace {

constexpr const char* FirstCarGuide = "tutorial_car";

}  // namespace

void TutorialFeature::CheckTutorial(ResultCallback onComplete) {
    // This runs again after each sign-in. The pointers are cleared first, so that a failed lookup
    // below leaves them null instead of keeping the previous room.
    _tutorialRoom.reset();
    _gcTutorialRoom = nullptr;
    _tutorialContinent = nullptr;
    if (IsTutorialExist()) {
        const auto& mine = GetFeature<UserStateFeature>()->UserStateBefore().tutorialv2();
        const auto& rows = GetFeature<GameContentFeature>()->GameContent().tutorialrooms();
        const auto row = std::ranges::find(rows, mine.tutorialroom(), &pellavo::TutorialRoom::id);
        if (row == rows.end())
            Debugger::LogError("[Feature][Tutorial] CheckTutorial, TutorialRoom == null", mine.tutorialroom());
        else _tutorialRoom = std::make_shared<pellavo::TutorialRoom>(*row);
        if (_tutorialRoom && !TrySetTutorialRoom(_tutorialRoom->room()))
            Debugger::LogError(
                "[Feature][Tutorial] CheckTutorial, TrySetTutorialRoom false", std::to_string(_tutorialRoom->room()));
        _round = mine.round();
    }
    if (!IsTutorialCompleted() && _round == 1)
        GetService<BingoAnalyticsService>()->Emit(EventName::tutorial_start, EventCategory::completed);
    onComplete({});
}

bool TutorialFeature::TrySetTutorialRoom(int roomId) {
    for (const auto& [id, continent] : GetFeature<GameContentFeature>()->GetGameContentModel().Continents)
        for (const GameContentRoom* room : continent->Rooms) {
            if (room->Id != roomId) continue;
            // These two point into the content model and don't own anything, unlike
            // `_tutorialRoom`, which is a copy of its row.
            _gcTutorialRoom = room;
            _tutorialContinent = continent;
            return true;
        }
    return false;
}

bool TutorialFeature::IsTutorialExist() const {
    return !GetFeature<UserStateFeature>()->UserStateBefore().tutorialv2().tutorialroom().empty();
}

bool TutorialFeature::IsTutorialCompleted() const {
    // The order matters: the last check reads the room. HasAllSouvenirs must be set before it is
    // reached, because calling an empty std::function throws.
    return !IsTutorialExist() || !_gcTutorialRoom || HasAllSouvenirs(_gcTutorialRoom->CollectionId);
}

bool TutorialFeature::ShowOnlyTutorialRooms() const {
    // `_tutorialRoom` can't be null here: an uncompleted tutorial has a `_gcTutorialRoom`, which
    // is set only after the row was found. Round 1 locks the other rooms even if the row is
    // skippable; in round 2, a skippable row opens them.
    return !IsTutorialCompleted() && (_round == 1 || !_tutorialRoom->skippable());
}

void TutorialFeature::HandleEndGameSummary(ResultCallback onComplete) {
    if (!IsTutorialCompleted()) {
        const auto tooltips = GetFeature<TooltipFeature>();
        // The guide's id serves as a flag: once it is marked, this check fails after later rounds,
        // and OnFirstCar isn't raised again.
        if (tooltips->CheckShowTooltip(FirstCarGuide)) {
            OnFirstCar.Raise();
            tooltips->MarkGuideCompleted(FirstCarGuide);
        }
        const auto& summary = GetFeature<EndGameSummaryFeature>()->Data().Response;
        // Without payouts, the round stays the same. Going from 1 to 2 raises EnableCards from 1
        // to 2; in round 3 it is still 2.
        if (summary && summary->payouts_size() > 0) ++_round;
    }
    onComplete({});
}

void TutorialFeature::CompleteTutorial(ResultCallback onComplete) {
    const auto done = GetService<BingoAnalyticsService>()->Track(EventName::tutorial_end, std::move(onComplete));
    GetFeature<TradeFeature>()->Claim<pellavo::TutorialCompleteResponse>(
        pellavo::TutorialCompleteRequest(), InAnyCase([this, done](const auto& answer, const auto& reward) {
            // Without a reward, the caller still gets the server's answer, but there is no popup
            // and no marketing event.
            if (!reward) {
                Debugger::LogError("[Feature][Tutorial] Server returned error upon completing tutorial");
                return done(answer);
            }
            // Use a high priority, so that this popup is shown before any news, which is meant for players who have
            // finished the tutorial.
            GetPopupService()->Show(Create<TutorialCompletePopupController>(reward),
                {.AllowedStates = {StateId::Lobby}, .WaitsWhileBusy = true, .Priority = 100});
            GetService<IMarketingAnalyticsService>()->SendEvent(MarketingAnalyticsEvent::finished_tutorial);
            done(answer);
        }));
}

}  // namespace Engine
