#pragma once

#include <optional>
#include <vector>

#include "framework/engine.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/slots/payout_list.h"
#include "game/slots/reel.h"
#include "stage/motion/clip_player.h"
#include "stage/screen/canvas.h"

namespace Engine {

class SlotMachineView final : public BaseView<> {
public:
    // SpinsForbiddenDueToTimer is the state in the last seconds before the round.
    enum class UIState { None, SpinsAllowed, SpinsForbiddenDueToTimer };
    // The names of the symbols at which a reel stops, from bottom to top.
    using Symbols = std::vector<std::string>;

    // Raised when all reels have stopped.
    stage::Event<> OnSpinCycleCompleted;

    void InitializeReels();
    void Advance(float seconds);
    bool CanBeginSpin() const;
    void BeginSpin();
    // Stops the reels at these symbols, as soon as all reels run at full speed.
    void StopSpin(std::vector<Symbols> symbols, AnticipationMethods methods);

    void ChangeUIState(UIState state);
    void ShowBet(int multiplier, int largest);
    void SelectCurrency(bool isCoins);
    void EnableSpinButton(bool isEnabled) { _spinBtn->SetInteractable(isEnabled); }
    // Makes the lights run around the machine, to celebrate a big win.
    void Celebrate() { _bulbs->Play(); }
    // Adds the view of a prize, which grows in front of the reels and then flies away.
    PackageView& AddWinItem();
    // Removes prizes that haven't landed when the player leaves.
    void RemoveWinItems();

    const stage::Ref<ExtendedButton>& SpinButton() const { return _spinBtn; }
    const stage::Ref<ExtendedButton>& BetButton() const { return _betChangeBtn; }
    const stage::Ref<ExtendedButton>& PayTableButton() const { return _payTableBtn; }
    const stage::Ref<ExtendedButton>& CoinsButton() const { return _selectCoinsBtn; }
    const stage::Ref<ExtendedButton>& CreditsButton() const { return _selectBingoCreditsBtn; }
    const stage::Ref<PackageView>& SpinPrice() const { return _spinPricePackageView; }
    const std::vector<stage::Ref<Reel>>& Reels() const { return _reels; }
    const SpritesConfig& Sprites() const { return _spritesConfig; }
    const stage::Ref<PayoutList>& Payouts() const { return _payouts; }

private:
    struct Stop {
        std::vector<Symbols> symbols;
        AnticipationMethods methods;
    };
    bool CanBeginStop() const;
    void TryBeginStop();

    std::vector<stage::Ref<Reel>> _reels;
    ReelConfig _reelConfig;
    AnticipationConfig _anticipationConfig;
    SpritesConfig _spritesConfig;
    stage::Ref<stage::Text> _betValueText, _maxBetValueText;
    TextFormatter _betFormatter, _maxBetFormatter;
    stage::Ref<ExtendedButton> _betChangeBtn, _spinBtn, _payTableBtn, _selectCoinsBtn, _selectBingoCreditsBtn;
    // Each is shown while the machine for its currency is selected.
    stage::Ref<stage::Object> _coinsChosen, _creditsChosen;
    stage::Ref<stage::CanvasGroup> _disableSpinsInfo;
    stage::Ref<PackageView> _spinPricePackageView;
    stage::Ref<PackageView> _winItem;
    stage::Ref<stage::ClipPlayer> _bulbs, _lever;
    // The pay table below the machine. Hidden if there is no room for it.
    stage::Ref<PayoutList> _payouts;
    // Seconds.
    float SymbolsAndTextCrossFadeDelay = 0.8f, SymbolsAndTextCrossFadeTime = 0.3f;
    float SymbolSize = 130;

    std::vector<stage::Ref<PackageView>> _winItems;
    std::optional<Stop> _stop;
    UIState _uiState = UIState::None;
    stage::Tween _uiStateTween;

    STAGE_DESCRIBE(SlotMachineView, (BaseView<>), _reels, _reelConfig, _anticipationConfig, _spritesConfig,
        _betValueText, _maxBetValueText, _betFormatter, _maxBetFormatter, _betChangeBtn, _spinBtn, _payTableBtn,
        _selectCoinsBtn, _selectBingoCreditsBtn, _coinsChosen, _creditsChosen, _disableSpinsInfo, _spinPricePackageView,
        _winItem, _bulbs, _lever, _payouts, SymbolsAndTextCrossFadeDelay, SymbolsAndTextCrossFadeTime, SymbolSize)
};

}  // namespace Engine
