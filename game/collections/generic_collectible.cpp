#include "game/collections/generic_collectible.h"

#include "game/collectibles/collectible_item_feature.h"

namespace Engine {

REGISTER_SCREEN(CollectibleView, GenericCollectibleController);

void CollectibleView::OnDataInjected() {
    GetFeature<CollectibleItemFeature>()->LoadCollectibleSprite(
        *Data(), [picture = _picture](const Result<stage::Sprite>& sprite) {
            if (picture && sprite.HasData()) picture->SetSprite(sprite.SharedData());
        });
}

}  // namespace Engine
