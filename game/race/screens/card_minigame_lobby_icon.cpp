// The lobby tile of the race, with the time left and the number of lanterns.
#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_tile.h"
#include "game/player/user_level_feature.h"
#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class CardMinigameLobbyIconView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    // Only for the lantern pier: how many of its lamps are lit.
    stage::Ref<stage::Object> _stops;
    stage::Ref<stage::Text> _progressText;

    STAGE_DESCRIBE(CardMinigameLobbyIconView, (SubView<>), _tile, _stops, _progressText)
};

// Each event leads to the same full Refresh from the features' current state, so the handlers
// ignore their arguments and can run in any order.
class CardMinigameLobbyIconController final : public BaseViewController<CardMinigameLobbyIconView> {
    void OnViewLoaded() override {
        const auto races = GetFeature<CardMinigameFeature>();
        Keep(races->OnCardMinigamesUpdated.Subscribe([this] { Refresh(); }));
        Keep(races->OnCardMinigameProgressUpdate.Subscribe([this] { Refresh(); }));
        Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { Refresh(); }));
        Keep(GetService<InventoryBingoService>()->Subscribe(
            ItemType::MinigameToken, [this](const IItemAmountFeature&) { Refresh(); }));
        // Looks the race up at the moment of the press, since the one drawn by the last Refresh
        // may have ended or been replaced by then.
        Keep(View()->_tile->OnPress().Subscribe([races] {
            if (const auto race = races->TryGetActiveCardMinigame()) races->ShowPopup(race);
        }));
        Refresh();
    }

    void Refresh() {
        // The subscriptions can fire while there is no view to draw on.
        if (!View()) return;
        LobbyTile& tile = *View()->_tile;
        const auto races = GetFeature<CardMinigameFeature>();
        const auto race = races->TryGetActiveCardMinigame();
        const int level = GetFeature<UserLevelFeature>()->Userlevel();
        const int opensAt = race ? race->Config->UnlockLevel : 0;
        // Without an active race only the hiding matters. The code below reads the race's
        // configuration, so it must stay behind the null check.
        tile.SetShown(race != nullptr);
        if (!race) return;
        const bool isOpen = level >= opensAt;
        // With an UnlockLevel of 8, a player at level 7 passes 8 here and 0 for both the badge and
        // the end time. At level 8 this gets 0, and the other two get the real values.
        tile.LockBelow(isOpen ? 0 : opensAt);
        const std::int64_t tokens = races->GetCardMinigameTokensAmount(*race);
        tile.SetBadge(isOpen ? tokens : 0);
        tile.CountDownTo(isOpen ? race->Config->Recurrence.EndTime() : 0);
        // The lamps need both conditions: a finite race that is still locked doesn't show them.
        SetShown(View()->_stops, isOpen && race->Config->IsFinite);
        View()->_progressText->SetText(
            std::to_string(race->GetCurrentStop()) + "/" + std::to_string(race->GetStopsCount()));
    }
};
REGISTER_SCREEN(CardMinigameLobbyIconView, CardMinigameLobbyIconController);

}  // namespace Engine
