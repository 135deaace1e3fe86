// The popup that shows the collections whose next tier has a double prize, each on its own card. The card's button
// opens the collection's room or saga.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/boosters/booster_countdown.h"

namespace Engine {

class DoubleAchievementPopup;
class DoubleAchievementView;
class TimedRecurrenceBoosterUser;

class DoubleAchievementPopupController final : public BasePopupController<DoubleAchievementPopup> {
public:
    std::string DefaultAssetName() const override { return "DoubleAchievementPopup"; }
    // Puts the card of this achievement in front. Call this before the popup opens.
    void Init(std::string achievementId) { _achievementId = std::move(achievementId); }

private:
    struct Card {
        std::shared_ptr<TimedRecurrenceBoosterUser> Booster;
        stage::Ref<DoubleAchievementView> View;
        std::unique_ptr<BoosterCountdown> Time;
    };

    void OnViewLoaded() override;
    void OnChildrenDisposed() override { _cards.clear(); }
    void AddCards();
    void RemoveEndedCards();
    // Spreads out the cards, with the one at this index in front. If there are fewer cards, the last one is in front.
    void SpreadCards(int selectedCardIndex);
    void Scroll(int direction);
    void ShowArrows();

    std::string _achievementId;
    // Sorted by when the double prize ends, the earliest first.
    std::vector<Card> _cards;
    int _selectedCardIndex = 0;
};

}  // namespace Engine
