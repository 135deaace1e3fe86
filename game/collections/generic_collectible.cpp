#include "game/collections/generic_collectible.h"

#include "framework/ui/into_image.h"
#include "game/collections/collectible_item_feature.h"

namespace Engine {

REGISTER_SCREEN(CollectibleView, GenericCollectibleController);

void CollectibleView::OnDataInjected() {
    GetFeature<CollectibleItemFeature>()->LoadCollectibleSprite(*Data(), IntoImage(_picture));
}

}  // namespace Engine
