// A few products, of which the player may take some.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Engine {

class PregamePickerController;
class PregameShopPickersView;

class PregameShopPickersController final : public BaseViewController<PregameShopPickersView> {
public:
    // False when the template is none for it.
    bool ShowIn(stage::Object& parent, const stage::Template& look);

private:
    void OnViewLoaded() override;
    void ShowOffers();

    stage::Subscriptions _sale;
    std::vector<std::shared_ptr<PregamePickerController>> _pickers;
};

}  // namespace Engine
