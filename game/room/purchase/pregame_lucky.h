// Lucky numbers: the player marks some, and they are daubed wherever his cards have them.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Engine {

class BuyLuckyNumbersPopup;
class PregameShopLuckyView;
class SelectLNumberView;

// Offers them beside the bought cards, and shows those that were bought. They are chosen in a popup: so many buttons
// need the whole screen.
class PregameShopLuckyController final : public BaseViewController<PregameShopLuckyView> {
public:
    // False when the template is none for it.
    bool ShowIn(stage::Object& parent, const stage::Template& look);

private:
    void OnViewLoaded() override;
    void OpenPopup();
    void ShowBought();

    stage::Subscriptions _sale;
};

class BuyLuckyNumbersPopupController final : public BasePopupController<BuyLuckyNumbersPopup> {
    void OnViewLoaded() override;
    void AddNumbers();
    void Choose(int number);
    void ShowPrice();
    void Buy();

    std::vector<stage::Ref<SelectLNumberView>> _numbers;
    // In the order in which they were chosen.
    std::vector<int> _chosen;
    stage::Subscriptions _sale;
};

}  // namespace Engine
