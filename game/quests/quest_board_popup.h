// The notice board: repeatable quests hang first, then those of the day. And the question before one is swapped.
#pragma once

#include <functional>
#include <memory>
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

    // A card for each quest that has none, and none for those that are gone.
    void HangCards();
    void AddCard(const QuestPtr& quest, float delay, bool isLate);
    void RemoveCard(const QuestCardController& card);
    void ShowForfeitButtons();

    // In the order in which they came.
    std::vector<std::shared_ptr<QuestCardController>> _cards;
    // As they hang.
    std::vector<QuestPtr> _quests;
    std::int64_t _endsAt = 0;
    TimerPtr _timer;
};

struct ForfeitQuestion {
    std::function<void()> OnForfeitQuest;
};

class ForfeitQuestPopupController final : public BasePopupController<ForfeitQuestView, const ForfeitQuestion> {
public:
    std::string DefaultAssetName() const override { return "ForfeitPopup"; }

private:
    void OnViewLoaded() override;
};

// How far the strip of cards has moved to the left after its next page: whole cards, never beyond its ends. `step`
// leads from one card to the next.
float PageScroll(float scrolled, float step, float furthest, int cards);

}  // namespace Engine
