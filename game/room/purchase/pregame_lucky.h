// Lucky numbers: the player chooses some, and they are daubed on all cards before the first ball.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Engine {

class IntermissionMedals;
class BuyLuckyNumbersPopup;
class LuckyChoiceView;
class PregameShopLuckyView;
class SelectLNumberView;

// Offers lucky numbers beside the bought cards, and shows the ones that were bought. On a phone or a small screen, the
// player chooses them in a popup, because so many buttons need the whole screen.
class PregameShopLuckyController final : public BaseViewController<PregameShopLuckyView> {
public:
    // Returns false if the template doesn't contain this view.
    bool ShowIn(stage::Object& parent, const stage::Template& look);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void ShowNumbers();
    void ShowOffer();
    void ShowChoice(bool isShown);
    void OpenPopup();
    void ShowBought();

    stage::Ref<IntermissionMedals> _medals;
    stage::Subscription _sizes;
    stage::Subscriptions _sale;
};

// All numbers to choose from, and the button that buys the chosen ones.
class LuckyChoiceController final : public BaseViewController<LuckyChoiceView> {
    void OnViewLoaded() override;
    void AddNumbers();
    void Choose(int number);
    void ShowPrice();
    void Buy();

    std::vector<stage::Ref<SelectLNumberView>> _numbers;
    // The chosen numbers, in the order in which they were chosen.
    std::vector<int> _chosen;
    bool _isSaleOver = false;
    stage::Subscriptions _sale;
};

class BuyLuckyNumbersPopupController final : public BasePopupController<BuyLuckyNumbersPopup> {
    void OnViewLoaded() override;

    stage::Subscriptions _sale;
};

}  // namespace Engine
