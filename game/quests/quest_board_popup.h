// The notice board, with a card for each quest: first the repeatable quests, then the daily ones. Also the popup that
// asks before a quest is swapped.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/quests/quest_models.h"

namespace Engine {

class ForfeitQuestView;
class QuestBoardView;
class QuestCardController;

class QuestBoardPopupController final : public BasePopupController<QuestBoardView> {
public:
    std::string DefaultAssetName() const override { return "QuestBoard"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void WatchEnd();
    void CloseAtItsEnd();

    // Adds cards for new quests, and removes those of quests that are gone.
    void UpdateCards();
    void AddCard(const QuestPtr& quest, float delay, bool isLate);
    void RemoveCard(const QuestCardController& card);
    void ShowForfeitButtons();

    // The cards, in the order in which they were created.
    std::vector<std::shared_ptr<QuestCardController>> _cards;
    // The quests, in the order of their cards on the board.
    std::vector<QuestPtr> _quests;
    std::int64_t _endsAt = 0;
    TimerPtr _timer;
};

struct ForfeitQuestion {
    std::string Quest;  // its title
    std::function<void()> OnForfeitQuest;
};

class ForfeitQuestPopupController final : public BasePopupController<ForfeitQuestView, const ForfeitQuestion> {
public:
    std::string DefaultAssetName() const override { return "ForfeitPopup"; }

private:
    void OnViewLoaded() override;
};

// Returns how far the cards are scrolled after turning a page. `cards` is the number of cards on a page, negative to
// turn back, and `step` the distance from one card to the next. Stops at a whole card, or at the end of the row.
float PageScroll(float scrolled, float step, float furthest, int cards);

}  // namespace Engine
