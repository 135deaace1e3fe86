#include "framework/ui/layout/background_image.h"

#include <utility>

#include "framework/ui/layout/covering_image.h"
#include "stage/assets/assets.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/screen/window.h"

namespace Foundation {

STAGE_REGISTER(BackgroundImage);

namespace {

void CallAll(std::vector<std::function<void()>>& waiting) {
    for (const auto& onShown : std::exchange(waiting, {})) onShown();
}

// Calls `show` when the image is ready to be drawn. An image that was loaded with its screen may still have to be
// unpacked, and the screen would be empty in the meantime.
void WhenUnpacked(
    std::shared_ptr<const stage::Sprite> picture, std::function<void(std::shared_ptr<const stage::Sprite>)> show) {
    // Don't call Texture() without a window: it would draw vector images that are never shown.
    const auto texture = stage::Get<stage::Window>().IsOpen() ? picture->Texture() : nullptr;
    if (!texture || texture->ContentAtHand()) return show(std::move(picture));
    stage::Get<stage::Loop>().InBackground(
        stage::InAnyCase([texture, screen = stage::Get<stage::Surface>().Size()] { texture->Prepare(screen); }),
        stage::InAnyCase([picture, show = std::move(show)] { show(picture); }));
}

}  // namespace

void BackgroundImage::Show(std::string name, std::function<void()> onShown) {
    _name = std::move(name);
    if (onShown) _waiting->push_back(std::move(onShown));
    Compose();
}

void BackgroundImage::Compose() {
    Cover();
    const std::string wanted = stage::Get<stage::Surface>().IsUpright() ? _name + "-upright" : _name;
    if (_name.empty() || !_picture || wanted == _chosen) {
        if (!_isLoading) CallAll(*_waiting);
        return;
    }
    _chosen = wanted;
    _isLoading = true;
    const auto show = [self = stage::Ref<BackgroundImage>(this), wanted, waiting = _waiting](
                          std::shared_ptr<const stage::Sprite> picture) {
        if (self) {
            if (self->_chosen != wanted) return;
            self->_isLoading = false;
            if (picture && self->_picture) {
                self->_picture->SetSprite(std::move(picture));
                self->_picture->SetAlpha(1);
                self->Cover();
            }
        }
        CallAll(*waiting);
    };
    auto& assets = stage::Get<stage::Assets>();
    if (auto picture = assets.FindLoaded<stage::Sprite>(wanted)) WhenUnpacked(std::move(picture), show);
    else assets.LoadLater<stage::Sprite>(wanted, stage::InAnyCase(show));
}

void BackgroundImage::Cover() {
    if (_picture && _picture->GetSprite())
        _picture->GetRect()->SetSize(CoveringSize(_picture->GetSprite()->Size(), GetRect()->Size()));
}

}  // namespace Foundation
