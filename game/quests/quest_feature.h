// What the hall asks of the player tonight, and what it pays. The server counts; here his quests are kept, announced,
// claimed and swapped, and lead him into the room where he can go on with them.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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
    // Yesterday's board may hang so much longer: no two clocks are the same.
    static constexpr std::int64_t TimeGapMs = 60'000;

    // Both boards have been asked for, whether or not they came.
    stage::Event<> OnQuestsFetched;
    stage::Event<> OnQuestsUnavailable;
    // Says whether a quest can be claimed. Raised when that may have changed, and when the board has other quests.
    stage::Event<bool> OnQuestsCompleted;

    bool IsQuestsAvailable() const { return _isQuestsAvailable; }
    // So high that nobody has it until the server has told.
    int GetMinLevel() const;
    bool HasCompletedQuests() const { return GetCompletedQuestsAmount() > 0; }
    int GetCompletedQuestsAmount() const;
    const QuestBoardModel& DailyBoard() const { return _daily; }
    const QuestBoardModel& CooldownBoard() const { return _cooldown; }

    // At every connection. What does not come is asked for again after a minute.
    void FetchAllQuests();
    // Lets the quest rest, or takes it from its board. The callback runs once; without a reward it was refused or lost.
    void CompleteQuest(const QuestModel& quest, RewardCallback onComplete);
    // There are swaps left, and none is on its way.
    bool CanForfeit() const { return _daily.CanForfeit() && !_isSwapping; }
    // Asks the player first. Another quest hangs on the board when the server has agreed.
    void ForfeitQuest(const QuestModel& quest);
    void RemoveQuest(const std::string& playerQuestId);
    // Closes the board, and leads to where the quest is played. Nobody is taken out of a round.
    void Play(const pellavo::Quest::Location& location);

    void ShowQuestBoard(ResultCallback onComplete = {});

private:
    static constexpr std::int16_t BoardPriority = -100;

    void Initialize() override;
    void OnDispose() override;

    void Fetch(const char* type, QuestBoardModel& board, int question, ResultCallback onComplete);
    void OnAllFetched(const Result<>& result);
    void FetchLater();
    void WatchLevel();
    void OnQuestProgress(const pellavo::QuestProgress& push);
    void ApplyProgressToCome();
    void OnQuestCompleted(const std::string& id, const pellavo::QuestCompleteResponse& answer);
    void RequestForfeit(const std::string& playerQuestId);
    void QuestsChanged();
    QuestPtr Find(const std::string& playerQuestId) const;

    void GoTo(const pellavo::Quest::Location& location);
    void EndJoining();

    // Once a day the board opens by itself.
    bool IsDueToday() const;
    void OpenByItself();
    void ShowQuestBoard(ResultCallback onComplete, PopupOptions options);

    QuestBoardModel _daily, _cooldown;
    bool _isQuestsAvailable = false;
    // Both answers to the latest question.
    bool _hasCome = false;
    bool _isInitialized = false;
    // The player wants to see the board, which has nothing to show yet.
    bool _isInvited = false;
    bool _isSwapping = false;
    JointClaims<> _claims;
    Questions _questions;
    bool _isAsking = false;
    TimerPtr _timer;
    stage::Subscription _levels;
    // Told before the quest has come, or while a board is on its way.
    std::map<std::string, pellavo::QuestProgress::Progress> _progressToCome;
    std::weak_ptr<QuestBoardPopupController> _currentBoard;
    std::shared_ptr<LoadingScreenController> _joining;
    stage::Subscriptions _untilJoined;
};

}  // namespace Engine
