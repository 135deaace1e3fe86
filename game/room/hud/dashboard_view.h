#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/room/hud/pattern_hint_view.h"
#include "stage/screen/text.h"

namespace Engine {

class DashboardView final : public BaseView<> {
public:
    void SetPlayers(int players);
    // No round runs.
    void SetNoBingoLeft();
    void SetBingoLeft(int bingoLeft);
    void SetAutoDaubPrice(int price);

    // Only for those who have cards. It is offered, or bought and switched on or off.
    enum class AutoDaubState { Hidden, Offered, On, Off };
    void SetAutoDaub(AutoDaubState state);

    const stage::Ref<PatternHintView>& PatternHint() const { return _patternHint; }
    const stage::Ref<ExtendedButton>& AutoDaubButton() const { return _autoDaub; }

private:
    void LightLamps(int count);
    void PutOut(stage::Object& lamp, float delay);

    stage::Ref<stage::Text> _playersText, _bingosLeftText, _autoDaubPrice;
    // What is counted.
    stage::Ref<stage::Text> _playersTitle, _bingosLeftTitle;
    stage::Ref<stage::Object> _bingosNoLeftSign, _3BingoGlow;
    // So many, or fewer, glow.
    int _maxBingoGlow = 3;
    // One for each bingo of a round, lit as long as it can be won.
    std::vector<stage::Ref<stage::Object>> _bingoLamps;
    int _litLamps = 0;
    stage::Ref<stage::Object> _autoDaubContainer, _priceLabelGo, _autoDaubOn, _autoDaubOff;
    stage::Ref<ExtendedButton> _autoDaub;
    stage::Ref<PatternHintView> _patternHint;

    STAGE_DESCRIBE(DashboardView, (BaseView<>), _playersText, _bingosLeftText, _autoDaubPrice, _playersTitle,
        _bingosLeftTitle, _bingosNoLeftSign, _3BingoGlow, _maxBingoGlow, _bingoLamps, _autoDaubContainer, _priceLabelGo,
        _autoDaubOn, _autoDaubOff, _autoDaub, _patternHint)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::DashboardView);

}  // namespace stage
