#include "game/chests/chest_feature.h"

#include "game/inventory/inventory_bingo_service.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

void ChestFeature::ShowMyChests(ResultCallback onComplete) {
    ShowPopup(ChestPopupDisplayMode::Inventory, {}, {}, std::move(onComplete));
}

void ChestFeature::ShowPopup(ChestPopupDisplayMode, const std::string&, std::shared_ptr<PendingReward>,
                             ResultCallback onPopupLoaded) {
    if (onPopupLoaded) onPopupLoaded({});
}

void ChestFeature::LoadChestIcon(const GameContentChest&, SpriteCallback onLoaded) {
    LoadItemSprite({}, Style::Default, std::move(onLoaded));
}

void ChestFeature::UnlockChest(const std::string&, ResultCallbackOf<pellavo::Package> onComplete) {
    onComplete(Result<pellavo::Package>::Failure("Failed to unlock chest"));
}

}  // namespace Engine
