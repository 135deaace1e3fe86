// Lucky numbers: the player marks some, and they are daubed wherever his cards have them.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"
#include "stage/widgets/button.h"

namespace Engine {

class BuyLuckyNumbersPopup;
class LuckyNumberView;
class PregamePriceView;
class PregameShopLuckyView;

// The player's choice, in the panel or in its popup: the numbers that he marked, and what they cost.
class LuckyNumbersChoice final : public BaseController<> {
public:
    // A button for each number, from 1.
    void Show(const std::vector<stage::Ref<LuckyNumberView>>& numbers, const stage::Ref<stage::Button>& buy,
              const stage::Ref<PregamePriceView>& price);
    // For good: the round begins.
    void Close();

private:
    void OnInitialize(ResultCallback operationComplete) override { operationComplete ? operationComplete({}) : void(); }
    void Choose(int number);
    void Buy();
    void ShowPrice();

    std::vector<stage::Ref<LuckyNumberView>> _views;
    stage::Ref<stage::Button> _buy;
    stage::Ref<PregamePriceView> _price;
    // In the order in which they were chosen.
    std::vector<int> _chosen;
    bool _isClosed = false;
};

class PregameShopLuckyController final : public BaseViewController<PregameShopLuckyView> {
public:
    // False when the template is none for it.
    bool ShowIn(stage::Object& parent, const stage::Template& look);

private:
    void OnViewLoaded() override;
    void ShowBought();
    void OpenPopup();
    // Where the panel's buttons are too small for a finger.
    bool OpensPopup() const;

    std::shared_ptr<LuckyNumbersChoice> _choice;
    stage::Subscriptions _sale;
};

class BuyLuckyNumbersPopupController final : public BasePopupController<BuyLuckyNumbersPopup> {
    void OnViewLoaded() override;
    stage::Subscriptions _sale;
};

}  // namespace Engine
