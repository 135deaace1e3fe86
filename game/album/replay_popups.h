// Whoever has filled a season may fill it once more: his doubles become credits, and its pages are empty again.
#pragma once

#include <cstdint>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/album/global_collection_model.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class PurchaseResult;
class ReplayAlbumView;
class ReplayGCConfirmationView;

class ReplayAlbumController final : public BasePopupController<ReplayAlbumView, GlobalCollectionAlbumModel> {
public:
    std::string DefaultAssetName() const override { return "ReplayGCAlbumPopup"; }

private:
    void OnViewLoaded() override;
    void OnPurchased(PurchaseResult& result);
    std::shared_ptr<PendingReward> TakeCredits(PurchaseResult& result) const;

    // As he was promised: the purchase takes his doubles away.
    std::int64_t _credits = 0;
};

// The player has these credits, however he closes it.
class ReplayGCConfirmationController final : public BasePopupController<ReplayGCConfirmationView, PendingReward> {
public:
    std::string DefaultAssetName() const override { return "ReplayGCAlbumConfirmationPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
