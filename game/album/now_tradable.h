// The popup with cards that usually can't be sent to friends, but can be for a few hours.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/album/global_collection_model.h"

namespace Engine {

class NowTradableCollectibleView;
class NowTradablePopupView;

class NowTradablePopupController final : public BasePopupController<NowTradablePopupView> {
public:
    std::string DefaultAssetName() const override { return "NowTradablePopup"; }

private:
    void OnViewLoaded() override;
    void ShowCollectible(NowTradableCollectibleView& card, const AlbumCollectiblePtr& collectible);
};

}  // namespace Engine
