// Popups for players who have completed a season and want to start it again: their doubles become credits, and the
// album is emptied.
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

    // The credits that the popup has promised. They have to be stored, because the purchase takes the doubles away.
    std::int64_t _credits = 0;
};

// Shows the credits for the player's doubles. The player gets them however the popup is closed.
class ReplayGCConfirmationController final : public BasePopupController<ReplayGCConfirmationView, PendingReward> {
public:
    std::string DefaultAssetName() const override { return "ReplayGCAlbumConfirmationPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
