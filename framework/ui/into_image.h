// Shows images that have to be loaded first: LoadAsset<stage::Sprite>("icons/coins", IntoImage(View()->_icon)).
#pragma once

#include "framework/core/result.h"
#include "stage/assets/assets.h"
#include "stage/core/ref.h"
#include "stage/core/stage.h"
#include "stage/screen/image.h"

namespace Foundation {

// Returns a callback that shows the loaded sprite in `image`. It does nothing if the sprite is missing, or if `image`
// no longer exists.
inline ResultCallbackOf<stage::Sprite> IntoImage(stage::Ref<stage::Image> image) {
    return [image = std::move(image)](const Result<stage::Sprite>& sprite) {
        if (image && sprite.HasData()) image->SetSprite(sprite.SharedData());
    };
}

// Shows the sprite with this file name. `image` stays empty until the sprite is loaded. If `image` gets another sprite
// in the meantime, it keeps that one. A fully transparent `image` becomes opaque.
inline void ShowWhenLoaded(const stage::Ref<stage::Image>& image, const std::string& name) {
    const auto show = [image](std::shared_ptr<const stage::Sprite> picture) {
        image->SetSprite(std::move(picture));
        if (image->GetColor().a == 0) image->SetAlpha(1);
    };
    auto& assets = stage::Get<stage::Assets>();
    if (auto picture = assets.FindLoaded<stage::Sprite>(name)) return show(std::move(picture));
    const auto nothing = std::make_shared<const stage::Sprite>(name, nullptr, stage::Rect());
    image->SetSprite(nothing);
    assets.LoadLater<stage::Sprite>(
        name, stage::InAnyCase([image, nothing, show](std::shared_ptr<const stage::Sprite> picture) {
            if (image && picture && image->GetSprite() == nothing) show(std::move(picture));
        }));
}

}  // namespace Foundation
