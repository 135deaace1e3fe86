/*
 * Takes a spin from the click to the collected prize. On every update the controller advances the
 * view's reels, and its state blocks new bets, currency changes and spins from the click until the
 * reels rest or, after a win, until the prize has grown to full size. The server's answer and the
 * reels run independently. The view therefore holds the requested stop until all reels can take
 * it, and the controller holds the answer and prize until the last reel has stopped.
 */
#include "game/slots/slot_machine.h"

#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/slots/slot_machine_feature.h"
#include "game/slots/slot_machine_view.h"
#include "protocol/cmdDataPregameSlotsFetch.pb.h"
#include "protocol/cmdDataSlotMachineSpin.pb.h"
#include "stage/system/text.h"

namespace Engine {

REGISTER_SCREEN(SlotMachineView, SlotMachineController);

namespace {

// A spin is celebrated if it wins at least this many times its price.
constexpr int BigWin = 12;

}  // namespace

// The view

void SlotMachineView::InitializeReels() {
    for (const auto& reel : _reels) reel->Initialize(_reelConfig, _spritesConfig, _anticipationConfig, SymbolSize);
    // The win item is a hidden template that AddWinItem clones. Resetting the UI state to None
    // makes the next ChangeUIState take effect, whichever state it asks for.
    _winItem->GetObject().Hide();
    _stop.reset();
    _uiState = UIState::None;
}

bool SlotMachineView::CanBeginSpin() const {
    return std::ranges::all_of(_reels, [](const auto& reel) { return reel->CanBeginSpin(); });
}

bool SlotMachineView::CanBeginStop() const {
    return std::ranges::all_of(_reels, [](const auto& reel) { return reel->CanBeginStop(); });
}

void SlotMachineView::Advance(float seconds) {
    // Comparing the reels before and after the movement raises the event once per spin, in the
    // step that brings the last reel to rest. In other steps, a stop that came too early is tried
    // again.
    const bool wereStopped = CanBeginSpin();
    for (const auto& reel : _reels) reel->Advance(seconds);
    if (!wereStopped && CanBeginSpin()) OnSpinCycleCompleted.Raise();
    else TryBeginStop();
}

void SlotMachineView::BeginSpin() {
    // A stop left from before would end the new spin at the wrong symbols.
    _stop.reset();
    // With a delay of 0.2 seconds, three reels start after 0, 0.2 and 0.4 seconds.
    for (std::size_t i = 0; i < _reels.size(); ++i)
        _reels[i]->BeginSpin(_reelConfig.DelayBeforeAcceleration * static_cast<float>(i));
    _lever->Play();
}

void SlotMachineView::StopSpin(std::vector<Symbols> symbols, AnticipationMethods methods) {
    // The answer may arrive while the reels are still speeding up. The stop is then kept, and
    // Advance retries it until every reel can stop.
    _stop = Stop{std::move(symbols), methods};
    TryBeginStop();
}

void SlotMachineView::TryBeginStop() {
    if (!_stop || !CanBeginStop()) return;
    // Taking the stop out first ensures that it is carried out once, not again in the next step.
    const Stop stop = *std::exchange(_stop, std::nullopt);
    for (std::size_t i = 0; i < _reels.size(); ++i) {
        std::vector<SpritesConfig::Picture> sprites;
        // The names run from bottom to top, as BeginStop expects. An unknown name adds a null
        // picture, so the others keep their places. There must be an entry for each reel, which
        // OnSpinAnswered ensures.
        for (const std::string& name : stop.symbols[i]) sprites.push_back(_spritesConfig.TryGetSymbolSprite(name));
        const bool isLast = i + 1 == _reels.size();
        _reels[i]->BeginStop(std::move(sprites), _reelConfig.DelayedBeforeDeceleration * static_cast<float>(i),
            isLast ? stop.methods : AnticipationMethods::None);
    }
}

void SlotMachineView::ChangeUIState(UIState state) {
    // OnUpdate asks for a state on each update while the machine is idle, so only a real change
    // may restart the fades.
    if (std::exchange(_uiState, state) == state) return;
    const bool isAllowed = state == UIState::SpinsAllowed;
    SetShown(_spinPricePackageView, isAllowed);
    // A delayed switch to the forbidden look may still be waiting. Without this, it would hide the
    // symbols after spins have been allowed again.
    _uiStateTween.Kill();
    const auto fade = [this, isAllowed] {
        for (const auto& reel : _reels) reel->EnableSymbols(isAllowed, SymbolsAndTextCrossFadeTime);
        SetShown(_disableSpinsInfo, !isAllowed);
        if (isAllowed) return;
        _disableSpinsInfo->SetAlpha(0);
        stage::Tween::Fade(_disableSpinsInfo, 1, SymbolsAndTextCrossFadeTime);
    };
    // Allowing spins takes effect at once. Forbidding them disables the button at once, but
    // cross-fades from the symbols to the text only after a delay.
    if (isAllowed) return fade();
    EnableSpinButton(false);
    _uiStateTween = stage::Tween::Sequence().Wait(SymbolsAndTextCrossFadeDelay).Call(fade).SetTarget(this);
}

void SlotMachineView::ShowBet(int multiplier, int largest) {
    _betValueText->SetText(_betFormatter.GetFormattedString({multiplier}));
    _maxBetValueText->SetText(_maxBetFormatter.GetFormattedString({largest}));
}

void SlotMachineView::SelectCurrency(bool isCoins) {
    SetShown(_coinsChosen, isCoins);
    SetShown(_creditsChosen, !isCoins);
    // Only the button of the other currency can be clicked.
    _selectCoinsBtn->SetInteractable(!isCoins);
    _selectBingoCreditsBtn->SetInteractable(isCoins);
}

PackageView& SlotMachineView::AddWinItem() {
    // Each prize gets its own copy, since a new spin may be won while an earlier prize is still
    // flying. The list lets RemoveWinItems find the copies when the view closes.
    stage::Object& copy = _winItem->GetObject().Clone(_winItem->GetObject().Parent());
    copy.Show();
    return *_winItems.emplace_back(copy.Find<PackageView>());
}

void SlotMachineView::RemoveWinItems() {
    // Items that were destroyed after their flight remain in the list as empty references, hence
    // the check.
    for (const auto& item : std::exchange(_winItems, {}))
        if (item) item->DestroyView();
}

// The controller

void SlotMachineController::OnViewLoaded() {
    // In any other state the view stays inactive and nothing is subscribed, since Open needs the
    // feature's data.
    const bool isThere = GetFeature<SlotMachineFeature>()->State() == SlotMachineFeature::FeatureState::Configured;
    View()->GetObject().SetActive(isThere);
    if (isThere) Open();
}

void SlotMachineController::OnChildrenDisposed() {
    if (View()) View()->RemoveWinItems();
}

void SlotMachineController::Open() {
    View()->InitializeReels();
    Keep(View()->OnSpinCycleCompleted.Subscribe([this] { OnSpinCycleCompleted(); }));
    Keep(View()->SpinButton()->OnClick.Subscribe([this] { OnSpinClicked(); }));
    Keep(View()->BetButton()->OnClick.Subscribe([this] {
        // The bet must not change during a spin, because OnSpinCycleCompleted measures the win
        // against the current bet and currency.
        if (_state != State::ReadyToSpin) return;
        GetFeature<SlotMachineFeature>()->Data()->IncreaseBet();
        ShowBet();
        GetSoundService()->LoadAndPlaySound("sfx_SlotsBet");
    }));
    Keep(View()->CoinsButton()->OnClick.Subscribe([this] { SelectSlotMachine(ItemType::Coins); }));
    Keep(View()->CreditsButton()->OnClick.Subscribe([this] { SelectSlotMachine(ItemType::BingoCredits); }));
    Keep(
        View()->PayTableButton()->OnClick.Subscribe([this] { GetFeature<SlotMachineFeature>()->ShowPayTablePopup(); }));
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double seconds) { OnUpdate(seconds); }));
    ShowBet();
}

void SlotMachineController::OnUpdate(double seconds) {
    if (!View()) return;
    View()->Advance(static_cast<float>(seconds));
    const auto feature = GetFeature<SlotMachineFeature>();
    // Read after Advance, which may raise OnSpinCycleCompleted and so change the state.
    const bool isReady = _state == State::ReadyToSpin;
    // The look changes only while the reels rest, so a countdown that runs out during a spin
    // doesn't fade moving symbols.
    if (isReady && View()->CanBeginSpin())
        View()->ChangeUIState(feature->DoesTimerForbidToSpin() ? SlotMachineView::UIState::SpinsForbiddenDueToTimer
                                                               : SlotMachineView::UIState::SpinsAllowed);
    View()->EnableSpinButton(
        isReady && feature->IsAllowedToSpin(feature->Data()->CurrentBet(), feature->Data()->SelectedSlotType()));
}

void SlotMachineController::SelectSlotMachine(ItemType type) {
    if (_state != State::ReadyToSpin) return;
    GetFeature<SlotMachineFeature>()->Data()->SelectSlotMachine(type);
    ShowBet();
    GetSoundService()->LoadAndPlaySound("sfx_SlotsBet");
}

void SlotMachineController::ShowBet() {
    const SlotMachineData& data = *GetFeature<SlotMachineFeature>()->Data();
    View()->ShowBet(data.CurrentBet().Multiplier, data.MaxBet().Multiplier);
    View()->SelectCurrency(data.SelectedSlotType() == ItemType::Coins);
    pellavo::Items price;
    AddEntry(price, data.SelectedSlotType(), data.CurrentBet().NewPrice);
    GetService<InventoryBingoService>()->Display(price, *View()->SpinPrice());
    View()->Payouts()->Show(data, View()->Sprites());
}

void SlotMachineController::OnSpinClicked() {
    const auto feature = GetFeature<SlotMachineFeature>();
    const Bet bet = feature->Data()->CurrentBet();
    const ItemType type = feature->Data()->SelectedSlotType();
    // Checked again here because the button is refreshed only once per update, and time or money
    // may have run out since.
    if (_state != State::ReadyToSpin || !View()->CanBeginSpin() || !feature->IsAllowedToSpin(bet, type)) return;
    constexpr float UntilReelsSound = 0.2f;
    // The state and the reels must change before the request. BeginSpin discards a waiting stop,
    // so calling it after an immediate answer would lose that answer's stop.
    _state = State::StartSpin;
    View()->BeginSpin();
    GetSoundService()->LoadAndPlaySound("sfx_SlotsStartSequence", UntilReelsSound);
    feature->Spin(bet, type, WhileAlive([this](const Answer& answer, const std::shared_ptr<PendingReward>& prize) {
        OnSpinAnswered(answer, prize);
    }));
}

void SlotMachineController::OnSpinAnswered(const Answer& answer, const std::shared_ptr<PendingReward>& prize) {
    if (!View()) return;
    if (!answer) {
        View()->GetObject().Hide();
        return OnSpinRefused.Raise();
    }
    _answer = answer;
    _prize = prize;
    std::vector<SlotMachineView::Symbols> symbols;
    for (const auto& reel : answer->reels())
        symbols.push_back({reel.bottomsymbol(), reel.centersymbol(), reel.topsymbol()});
    // Fits the list to the number of reels, since TryBeginStop reads one entry for each. If the
    // server sends two reels for three, the third gets an entry of three blank names.
    symbols.resize(View()->Reels().size(), SlotMachineView::Symbols(ReelConfig::SymbolsPerReel));

    const bool hasWon = !answer->winningpayoutid().empty();
    // The methods are combined as flags. "slow" and "snap" in a winning spin give 2 | 4 = 6, while
    // "snap" in a losing spin gives 8. An unknown method is logged and skipped, and the reels
    // still stop.
    auto methods = AnticipationMethods::None;
    for (const std::string& method : answer->anticipationmethods()) {
        if (stage::EqualIgnoringCase(method, "snap"))
            methods = methods | (hasWon ? AnticipationMethods::WinSnap : AnticipationMethods::LoseSnap);
        else if (stage::EqualIgnoringCase(method, "slow")) methods = methods | AnticipationMethods::Slow;
        else if (stage::EqualIgnoringCase(method, "delayed")) methods = methods | AnticipationMethods::Delay;
        else Debugger::LogError("[Controller][Slot] Can't parse method to enum", "Method: " + method);
    }
    View()->StopSpin(std::move(symbols), methods);
    _state = State::StopSpin;
}

void SlotMachineController::OnSpinCycleCompleted() {
    _state = State::ReadyToSpin;
    // Emptying both members keeps this result out of the next spin. The prize lives on in the
    // callbacks below.
    const auto prize = std::exchange(_prize, nullptr);
    const Answer answer = std::exchange(_answer, nullptr);
    if (!answer || answer->winningpayoutid().empty()) return GetSoundService()->LoadAndPlaySound("sfx_SlotsNoWin");

    _state = State::FinalizeSpin;
    GetSoundService()->LoadAndPlaySound("sfx_SlotsBigWin");
    const auto feature = GetFeature<SlotMachineFeature>();
    const auto won = TotalOf(answer->receiveditems(), feature->Data()->SelectedSlotType());
    // At a price of 50, a win of 600 or more in the selected currency is celebrated.
    if (won >= BigWin * feature->Data()->CurrentBet().NewPrice) View()->Celebrate();

    constexpr float ScaleTime = 0.3f, UntilFlown = 0.8f;
    const stage::Ref<PackageView> item = &View()->AddWinItem();
    prize->ShowIn(*item, ItemsAggregator::Aggregate(prize->Items()));
    // The item grows from nothing, slightly overshooting its full size, and only then is the prize
    // collected.
    item->GetTransform().SetLocalScale({0, 0, 1});
    stage::Tween::Scale(item, 1, ScaleTime).SetEase(stage::Ease::OutBack).OnComplete(WhileAlive([this, prize, item] {
        // The player may spin again while the prize flies.
        _state = State::ReadyToSpin;
        // The item may already be gone if RemoveWinItems ran during the flight.
        prize->Collect(*this, [item] {
            if (item) item->DestroyView();
        });
        stage::Tween::Scale(item, 0, ScaleTime).SetDelay(UntilFlown);
    }));
}

}  // namespace Engine
