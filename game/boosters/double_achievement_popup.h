// The collections whose next set counts twice. Each card leads to its room, or to its story's road.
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
    // This one is in front.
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
    // In a fan around this one, or the last.
    void Deal(int selectedCardIndex);
    void Scroll(int direction);
    void ShowArrows();

    std::string _achievementId;
    // Those that end first come first.
    std::vector<Card> _cards;
    int _selectedCardIndex = 0;
};

}  // namespace Engine
