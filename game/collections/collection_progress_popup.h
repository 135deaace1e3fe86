// A popup that shows one set of a collection, without its prize.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/collections/collection_data.h"

namespace Engine {

class CollectionProgressPopupView;

class CollectionProgressPopupController final
    : public BasePopupController<CollectionProgressPopupView, CollectionData> {
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
};

}  // namespace Engine
