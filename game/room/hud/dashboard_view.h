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
    // Shows a sign instead of the number of bingos, while no round is running.
    void SetNoBingoLeft();
    void SetBingoLeft(int bingoLeft);
    // The price is for all of the player's cards together.
    void SetAutoDaubPrice(int price);

    // The state of the button for auto daub. The button is hidden until the player has cards, and below the level that
    // unlocks auto daub. Then it offers auto daub or, once that is bought, switches it on and off.
    enum class AutoDaubState { Hidden, Offered, On, Off };
    void SetAutoDaub(AutoDaubState state);

    const stage::Ref<PatternHintView>& PatternHint() const { return _patternHint; }
    const stage::Ref<ExtendedButton>& AutoDaubButton() const { return _autoDaub; }

private:
    void LightLamps(int count);
    void SwitchOffLamp(stage::Object& lamp, float delay);

    stage::Ref<stage::Text> _playersText, _bingosLeftText, _autoDaubPrice;
    // The labels beside the numbers: "players", "bingos left".
    stage::Ref<stage::Text> _playersTitle, _bingosLeftTitle;
    stage::Ref<stage::Object> _bingosNoLeftSign, _3BingoGlow;
    // `_3BingoGlow` is visible while no more than this many bingos are left.
    int _maxBingoGlow = 3;
    // One lamp for each bingo of a round, lit as long as the bingo can be won.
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
