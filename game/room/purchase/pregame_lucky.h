// Lucky numbers: the player marks some, and they are daubed wherever his cards have them.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Engine {

class BreakMedals;
class BuyLuckyNumbersPopup;
class LuckyChoiceView;
class PregameShopLuckyView;
class SelectLNumberView;

// Offers them beside the bought cards, and shows those that were bought. On a phone they are only seen there, and
// chosen in a popup: so many buttons need the whole screen.
class PregameShopLuckyController final : public BaseViewController<PregameShopLuckyView> {
public:
    // False when the template is none for it.
    bool ShowIn(stage::Object& parent, const stage::Template& look);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void ShowNumbers();
    void ShowOffer();
    void ShowChoice(bool isShown);
    void OpenPopup();
    void ShowBought();

    stage::Ref<BreakMedals> _medals;
    stage::Subscription _sizes;
    stage::Subscriptions _sale;
};

// All numbers to choose from, and the button that buys those that are marked.
class LuckyChoiceController final : public BaseViewController<LuckyChoiceView> {
    void OnViewLoaded() override;
    void AddNumbers();
    void Choose(int number);
    void ShowPrice();
    void Buy();

    std::vector<stage::Ref<SelectLNumberView>> _numbers;
    // In the order in which they were chosen.
    std::vector<int> _chosen;
    bool _isSaleOver = false;
    stage::Subscriptions _sale;
};

class BuyLuckyNumbersPopupController final : public BasePopupController<BuyLuckyNumbersPopup> {
    void OnViewLoaded() override;

    stage::Subscriptions _sale;
};

}  // namespace Engine
