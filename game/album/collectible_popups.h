// The popup for one album card, and the popup for a new card from an event.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/album/global_collection_model.h"
#include "stage/core/event.h"

namespace Engine {

// Declares two popup controllers that share a card model as data: one follows changes to the card
// while it is open, the other only shows a reward.
class GlobalCollectibleFoundPopupView;
class GlobalCollectionCollectiblePopupView;

class GlobalCollectionCollectiblePopupController final
    : public BasePopupController<GlobalCollectionCollectiblePopupView, GlobalCollectionCollectibleModel> {
public:
    std::string DefaultAssetName() const override { return "GlobalCollectionCollectiblePopup"; }

private:
    void OnViewLoaded() override;
    // Runs `ShowTrophy` before `ShowButtons`, which leaves out the countdown if the description is
    // visible.
    void ShowCard();
    void ShowButtons();
    void ShowTrophy();

    // The press handler of the play button, replaced each time `ShowTrophy` runs.
    stage::Subscription _play;
};

class GlobalCollectibleFoundPopupController final
    : public BasePopupController<GlobalCollectibleFoundPopupView, GlobalCollectionCollectibleModel> {
public:
    std::string DefaultAssetName() const override { return "GlobalCollectibleFoundPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
