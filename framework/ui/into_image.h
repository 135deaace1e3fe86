// For pictures that are still to come: LoadAsset<stage::Sprite>("icons/coins", IntoImage(View()->_icon)).
#pragma once

#include "framework/core/result.h"
#include "stage/core/ref.h"
#include "stage/screen/image.h"

namespace Foundation {

// Shows it there, if both have come and still are.
inline ResultCallbackOf<stage::Sprite> IntoImage(stage::Ref<stage::Image> image) {
    return [image = std::move(image)](const Result<stage::Sprite>& sprite) {
        if (image && sprite.HasData()) image->SetSprite(sprite.SharedData());
    };
}

}  // namespace Foundation
