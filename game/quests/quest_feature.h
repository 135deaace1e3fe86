// The player's quests. The server counts their progress. This feature stores, announces, claims and swaps them, and
// takes the player to the room where a quest is played.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_options.h"
#include "game/inventory/joint_claims.h"
#include "game/quests/quest_models.h"
#include "protocol/cmdDataQuestProgress.pb.h"
#include "stage/core/event.h"

namespace Foundation {
class LoadingScreenController;
}
namespace pellavo {
class QuestCompleteResponse;
}  // namespace pellavo

namespace Engine {

class QuestBoardPopupController;

class QuestFeature final : public BaseFeature {
public:
    // How long yesterday's board stays after its end, in case the clocks of client and server differ.
    static constexpr std::int64_t TimeGapMs = 60'000;

    // Raised when both boards have arrived, or could not be fetched.
    stage::Event<> OnQuestsFetched;
    stage::Event<> OnQuestsUnavailable;
    // Raised when the quests or their progress have changed. The flag says whether a quest can be claimed.
    stage::Event<bool> OnQuestsCompleted;

    bool IsQuestsAvailable() const { return _isQuestsAvailable; }
    // The level that unlocks the quests. The highest int until the server has sent the level.
    int GetMinLevel() const;
    bool HasCompletedQuests() const { return GetCompletedQuestsAmount() > 0; }
    int GetCompletedQuestsAmount() const;
    const QuestBoardModel& DailyBoard() const { return _daily; }
    const QuestBoardModel& CooldownBoard() const { return _cooldown; }

    // Fetches both boards. Tries again after a minute if one of them can't be fetched.
    void FetchAllQuests();
    // Claims the reward of a quest. Then the quest is on cooldown, or gone from its board. Calls back once, with null
    // if the claim failed.
    void CompleteQuest(const QuestModel& quest, RewardCallback onComplete);
    // Whether the player has a swap left, and no swap is under way.
    bool CanForfeit() const { return _daily.CanForfeit() && !_isSwapping; }
    // Asks the player, and then swaps the quest for another one.
    void ForfeitQuest(const QuestModel& quest);
    void RemoveQuest(const std::string& playerQuestId);
    // Closes the board. Then goes to where the quest is played, unless the player is in the middle of a round.
    void Play(const pellavo::Quest::Location& location);

    void ShowQuestBoard(ResultCallback onComplete = {});

private:
    static constexpr std::int16_t BoardPriority = -100;

    void Initialize() override;
    void OnDispose() override;

    void Fetch(const char* type, QuestBoardModel& board, int requestNumber, ResultCallback onComplete);
    void OnAllFetched(const Result<>& result);
    void FetchLater();
    void WatchLevel();
    void OnQuestProgress(const pellavo::QuestProgress& push);
    void ApplyPendingProgress();
    void OnQuestCompleted(const std::string& id, const pellavo::QuestCompleteResponse& answer);
    void RequestForfeit(const std::string& playerQuestId);
    void QuestsChanged();
    QuestPtr Find(const std::string& playerQuestId) const;

    void GoTo(const pellavo::Quest::Location& location);
    void EndJoining();

    // Whether the board has to open by itself, which it does once a day.
    bool IsDueToday() const;
    void OpenByItself();
    void ShowQuestBoard(ResultCallback onComplete, PopupOptions options);

    QuestBoardModel _daily, _cooldown;
    bool _isQuestsAvailable = false;
    // Whether the last fetch has loaded both boards.
    bool _areBoardsFetched = false;
    bool _isInitialized = false;
    // Whether the board has to open by itself as soon as it has quests.
    bool _isOpeningDue = false;
    bool _isSwapping = false;
    JointClaims<> _claims;
    RequestTracker _requestTracker;
    bool _isFetching = false;
    TimerPtr _timer;
    stage::Subscription _levels;
    // Progress that arrived before its quest, or while the boards were being fetched.
    std::map<std::string, pellavo::QuestProgress::Progress> _pendingProgress;
    std::weak_ptr<QuestBoardPopupController> _currentBoard;
    std::shared_ptr<LoadingScreenController> _joining;
    stage::Subscriptions _untilJoined;
};

}  // namespace Engine
