// The collections whose next set counts twice. Each card leads to its room.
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
struct GameContentRoom;

class DoubleAchievementPopupController final : public BasePopupController<DoubleAchievementPopup> {
public:
    std::string DefaultAssetName() const override { return "DoubleAchievementPopup"; }
    // This one is in front.
    void Init(std::string achievementId) { _achievementId = std::move(achievementId); }

private:
    struct Card {
        std::shared_ptr<TimedRecurrenceBoosterUser> Booster;
        const GameContentRoom* Room;
        stage::Ref<DoubleAchievementView> View;
        std::unique_ptr<BoosterCountdown> Time;
    };

    void OnViewLoaded() override;
    void OnChildrenDisposed() override { _cards.clear(); }
    void AddCards();
    void RemoveEndedCards();
    void ShowArrows();

    std::string _achievementId;
    std::vector<Card> _cards;
};

}  // namespace Engine
