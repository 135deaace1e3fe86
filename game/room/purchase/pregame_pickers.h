// A shop with a few products. The player can buy some of them.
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
    // Returns false if the template doesn't contain this view.
    bool ShowIn(stage::Object& parent, const stage::Template& look);

private:
    void OnViewLoaded() override;
    void ShowOffers();

    stage::Subscriptions _sale;
    std::vector<std::shared_ptr<PregamePickerController>> _pickers;
};

}  // namespace Engine
