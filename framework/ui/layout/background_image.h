#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "stage/screen/image.h"

namespace Foundation {

// The scenery behind a screen. It covers the whole screen, whatever its shape. On an upright screen, it shows another
// image, whose name ends in "-upright".
class BackgroundImage final : public BaseEngineBehaviour {
public:
    // Shows an image. If several are requested, the last one is shown. `onShown` is called once, even if the image is
    // missing.
    void Show(std::string name, std::function<void()> onShown = {});
    // Calls back when the image is visible: immediately if it already is.
    void WhenShown(std::function<void()> onShown) { Show(_name, std::move(onShown)); }
    bool HasPicture() const { return _picture && _picture->GetSprite(); }

    void OnEnable() override { Compose(); }
    void OnRectResized() override { Compose(); }

private:
    using Callbacks = std::vector<std::function<void()>>;

    void Compose();
    void Cover();

    stage::Ref<stage::Image> _picture;
    std::string _name;
    // The name of the image that is shown or being loaded.
    std::string _chosen;
    bool _isLoading = false;
    // Callbacks that wait for the image. They are shared with the load request, which calls them even if the screen is
    // destroyed.
    std::shared_ptr<Callbacks> _waiting = std::make_shared<Callbacks>();

    STAGE_DESCRIBE(BackgroundImage, (BaseEngineBehaviour), _picture, _name)
};

}  // namespace Foundation
