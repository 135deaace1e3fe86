#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/room/hud/pattern_hint_view.h"
#include "stage/motion/animator.h"
#include "stage/screen/text.h"

namespace Engine {

class DashboardView final : public BaseView<> {
public:
    void SetPlayers(int players);
    // No round runs.
    void SetNoBingoLeft();
    void SetBingoLeft(int bingoLeft);
    void SetAutoDaubPrice(int price);
    void SetAutoDaub(bool isOn);
    void BuyAutoDaub();

    void HideAutoDaub();
    // While cards are bought it can be seen, but not used.
    void ShowPurchaseCardAutoDaub();
    void ShowGameAutoDaub();

    const stage::Ref<PatternHintView>& PatternHint() const { return _patternHint; }
    const stage::Ref<ExtendedButton>& AutoDaubButton() const { return _autoDaub; }

private:
    void ShowAutoDaub(bool container, bool button, bool disabledContent);

    stage::Ref<stage::Text> _playersText, _bingosLeftText, _autoDaubPrice;
    stage::Ref<stage::Object> _bingosNoLeftSign, _3BingoGlow;
    // Fewer than that glow.
    int _maxBingoGlow = 3;
    // One for each bingo of a round, lit as long as it can be won.
    std::vector<stage::Ref<stage::Object>> _bingoLamps;
    stage::Ref<stage::Object> _autoDaubContainer, _autoDaubDisabledContent, _priceLabelGo, _freeLabelGo;
    stage::Ref<ExtendedButton> _autoDaub;
    stage::Ref<stage::Animator> _animator;
    std::string _buyTrigger, _onTrigger, _offTrigger;
    stage::Ref<PatternHintView> _patternHint;
    bool _showInPurchaseCard = false;

    BOOST_DESCRIBE_CLASS(DashboardView, (BaseView<>), (), (),
                         (_playersText, _bingosLeftText, _autoDaubPrice, _bingosNoLeftSign, _3BingoGlow, _maxBingoGlow,
                          _bingoLamps, _autoDaubContainer, _autoDaubDisabledContent, _priceLabelGo, _freeLabelGo,
                          _autoDaub, _animator, _buyTrigger, _onTrigger, _offTrigger, _patternHint,
                          _showInPurchaseCard))
};

}  // namespace Engine
