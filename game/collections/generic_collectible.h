// A collectible on the screen, as its collection draws it.
//
//     Create<GenericCollectibleController>(collectible, *View()->_collectible);
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/catalogue/collection.h"
#include "stage/screen/image.h"

namespace Engine {

class CollectibleView final : public BaseView<const GameContentCollectible> {
    void OnDataInjected() override;

    stage::Ref<stage::Image> _picture;

    STAGE_DESCRIBE(CollectibleView, (BaseView<const GameContentCollectible>), _picture)
};

class GenericCollectibleController final : public BaseViewController<CollectibleView, const GameContentCollectible> {
    void OnViewLoaded() override {}
};

}  // namespace Engine
