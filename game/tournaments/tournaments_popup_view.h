#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_view.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/tabs.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/tournaments/tournament_player_view.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class TournamentPopup final : public BasePopupView<> {
public:
    int DefaultTabId() const { return _defaultTabId; }

private:
    int _defaultTabId = 0;
    STAGE_DESCRIBE(TournamentPopup, (BasePopupView<>), _defaultTabId)
};

// A tournament on the first tab: when it ends or begins, and the player's place.
class TournamentCardView final : public BaseView<> {
public:
    // Hides this view if `tournament` is null.
    void Show(const TournamentData* tournament, const RecurrenceStatus& status);
    stage::Event<>& OnClick() { return button->OnClick; }

private:
    stage::Ref<stage::Object> card;
    stage::Ref<stage::Button> button;
    // `_endsIn` is visible while the tournament is running, `_beginsIn` between two periods.
    stage::Ref<stage::Object> _endsIn, _beginsIn;
    stage::Ref<TimerText> timer;
    stage::Ref<stage::Object> rankContainer;
    stage::Ref<stage::Text> rankTxt, rankTitleTxt;

    STAGE_DESCRIBE(
        TournamentCardView, (BaseView<>), card, button, _endsIn, _beginsIn, timer, rankContainer, rankTxt, rankTitleTxt)
};

class TournamentMainTabContentView final : public BaseTabContentView<> {
public:
    stage::Ref<TournamentCardView> dailyCard, weeklyCard;
    stage::Ref<stage::Button> hallOfFameBtn;
    STAGE_DESCRIBE(TournamentMainTabContentView, (BaseTabContentView<>), dailyCard, weeklyCard, hallOfFameBtn)
};

// A tab with the leaderboard of one tournament.
class TournamentTabContentView final : public BaseTabContentView<> {
public:
    int DisplayType() const { return _displayType; }
    void Show(const TournamentData* tournament, const RecurrenceStatus& status);

private:
    void ShowTier(const TournamentData& tournament);

    int _displayType = 0;
    stage::Ref<TournamentPlayerListView> playerList;
    // The instructions that are shown instead of an empty list.
    stage::Ref<stage::Object> instructions;
    stage::Ref<TimerText> timer;
    // The text that is shown while there are too few players.
    stage::Ref<stage::Text> minPlayersTxt;
    TextFormatter minPlayersFormatter;
    // The points of the whole group, on which the size of the prizes depends.
    stage::Ref<stage::Object> prizeTierProgress;
    stage::Ref<ImageProgressView> progress;
    stage::Ref<stage::Text> _multiplierTxt;
    // The time until the next period, which is shown between two periods.
    stage::Ref<TimerText> pendingTimer;
    stage::Ref<stage::Object> pendingMessage;

    STAGE_DESCRIBE(TournamentTabContentView, (BaseTabContentView<>), _displayType, playerList, instructions, timer,
        minPlayersTxt, minPlayersFormatter, prizeTierProgress, progress, _multiplierTxt, pendingTimer, pendingMessage)
};

class TournamentHallOfFameTabContentView final : public BaseTabContentView<> {
public:
    stage::Ref<TournamentPlayerListView> playerList;
    stage::Ref<stage::Object> instructions;
    STAGE_DESCRIBE(TournamentHallOfFameTabContentView, (BaseTabContentView<>), playerList, instructions)
};

}  // namespace Engine
