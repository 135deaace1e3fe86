/*
 * Turns the server's answer into a popup with boards to pick from. CreateGame converts the prizes
 * of each step, keeps them in _steps and gives the popup a copy. The popup starts the hub, reports
 * each find to the minigame, and closes when the hub is done. GetCollectedItems works from _steps
 * and not from the finds reported during play.
 */
#include "game/minigames/picks/picker_minigame.h"

#include <algorithm>

#include "game/minigames/minigame_popup.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"

namespace Engine {

class MinigamePickerPopupView final : public BaseMinigamePopupView {
public:
    stage::Ref<MinigamePickerViewHub> _pickerHub;
    STAGE_DESCRIBE(MinigamePickerPopupView, (BaseMinigamePopupView), _pickerHub)
};

struct PickerGame {
    // Shared ownership keeps the minigame alive as long as the popup's data.
    std::shared_ptr<BaseMinigameController> Minigame;
    std::vector<MinigameStepData> Steps;
};

class MinigamePickerPopupController final : public BasePopupController<MinigamePickerPopupView, const PickerGame> {
    void OnViewLoaded() override {
        const auto& hub = View()->_pickerHub;
        Keep(View()->_infoButton->OnClick.Subscribe([this] { Data()->Minigame->TryOpenInfoPopup(); }));
        Keep(hub->OnItemWon.Subscribe([this](const MinigameItemData& item) { Data()->Minigame->Count(item); }));
        Keep(hub->OnMinigameEnd.Subscribe([this] {
            if (Data()->Minigame) Data()->Minigame->OnMinigameEnd();
            View()->Close();
        }));
        // This comes after the subscriptions, because a hub that has no board to play raises
        // OnMinigameEnd during the call.
        hub->StartGame(Data()->Steps);
    }
};

REGISTER_SCREEN(MinigamePickerPopupView, MinigamePickerPopupController);

std::shared_ptr<PopupControllerBase> MinigamePickerController::CreateGame(const Answer& answer) {
    _steps.clear();
    const auto count = static_cast<std::size_t>(answer.steps_size());
    // The roles of step i are read from BaseData().Steps[i] below, so both lists must have the
    // same length.
    if (count != BaseData().Steps.size()) return nullptr;
    for (std::size_t i = 0; i < count; ++i) {
        const auto read = [&](const auto& prizes) {
            std::vector<MinigameItemData> items;
            for (const auto& prize : prizes)
                items.push_back(ToMinigameItem(prize.package().items(), BaseData().Steps[i], *GetFeatureResolver()));
            return items;
        };
        const auto& step = answer.steps(static_cast<int>(i));
        _steps.push_back({read(step.rolls()), read(step.reveals())});
        // Only a pick can finish a board, so a step without rolls would never end.
        if (_steps.back().Rolls.empty()) return nullptr;
    }
    if (_steps.empty()) return nullptr;
    const auto game = GetControllerFactory()->Create<MinigamePickerPopupController>(
        PickerGame{std::static_pointer_cast<BaseMinigameController>(shared_from_this()), _steps});
    game->SetDefaultAssetName(MinigameConfig()->MinigamePopupAssetName());
    return game;
}

std::map<MinigameItemType, std::int64_t> MinigamePickerController::GetCollectedItems() const {
    std::map<MinigameItemType, std::int64_t> collected;
    if (_steps.empty()) return collected;
    for (const MinigameItemData& item : _steps.back().Rolls) collected[item.Type] += item.Amount;
    if (!collected.contains(MinigameItemType::Jackpot)) return collected;
    // With rolls of 50 coins and a jackpot, and 100 coins and a fail in the other cells, the
    // result is 150 coins and the jackpot.
    for (const MinigameItemData& item : _steps.back().Reveals)
        if (item.Type != MinigameItemType::Fail) collected[item.Type] += item.Amount;
    return collected;
}

}  // namespace Engine
