// A stop that was pressed: its jigsaw, tonight's game, what it is worth, and the way in.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/sagas/saga_data.h"

namespace Engine {

class EpisodePopupView;

class EpisodePopupController final : public BasePopupController<EpisodePopupView, EpisodeData> {
    std::string DefaultAssetName() const override { return "EpisodeCollectionPopup"; }
    void OnViewLoaded() override;
};

}  // namespace Engine
