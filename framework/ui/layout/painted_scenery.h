#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "stage/screen/image.h"

namespace Foundation {

// The scenery behind a screen covers it, whatever its shape. For a screen held upright it is composed anew, in a
// picture whose name ends in "-upright".
class PaintedScenery final : public BaseEngineBehaviour {
public:
    // Of several asked for, the last one shows. `onShown` comes once, also when the picture cannot be had.
    void Show(std::string name, std::function<void()> onShown = {});
    // At once when its picture shows already.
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
    // The one that shows, or is on its way.
    std::string _chosen;
    bool _isLoading = false;
    // Shared with what is being loaded, so that they hear of it even if the screen goes.
    std::shared_ptr<Callbacks> _waiting = std::make_shared<Callbacks>();

    STAGE_DESCRIBE(PaintedScenery, (BaseEngineBehaviour), _picture, _name)
};

}  // namespace Foundation
