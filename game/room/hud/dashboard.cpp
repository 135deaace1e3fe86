/*
 * Shows the state of a room's round: the number of players, the bingos left with a row of lamps,
 * and the auto daub button with its price. The view draws what it is given and remembers how many
 * lamps are lit, so that it can animate the next drop. The controller takes its data from
 * RoomFeature and AutoDaubFeature and draws again when they raise their events. A tap on the
 * button only calls AutoDaubFeature; the new look follows from that feature's events.
 */
#include "game/room/hud/dashboard.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/trade_feature.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/dashboard_view.h"
#include "game/room/hud/pattern_hint.h"
#include "game/room/room_states_controller.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(DashboardView);

namespace {

// The countdown is heard from this number down to 1. A higher limit needs a sound for each added
// number, because the number is part of the sound's name.
constexpr int LastCountedBingos = 10;

// Either text may be missing. Only exactly 1 takes the singular, so zero gives "0 players".
void Count(const stage::Ref<stage::Text>& number, const stage::Ref<stage::Text>& title, int count, const char* one,
    const char* many) {
    if (number) number->SetText(std::to_string(count));
    if (title) title->SetText(count == 1 ? one : many);
}

}  // namespace

void DashboardView::SetPlayers(int players) { Count(_playersText, _playersTitle, players, "player", "players"); }

void DashboardView::SetNoBingoLeft() {
    SetShown(_3BingoGlow, false);
    SetShown(_bingosNoLeftSign, true);
    _bingosLeftText->GetObject().Hide();
    if (_bingosLeftTitle) _bingosLeftTitle->SetText("bingos left");
    LightLamps(0);
}

// A drop is animated; the same or a higher number is drawn at once, which also ends a running
// animation. Numbers beyond the row light all lamps: with 12 lamps, 20 bingos light 12, and the
// first lamp goes out when 11 are left.
void DashboardView::SetBingoLeft(int bingoLeft) {
    SetShown(_3BingoGlow, bingoLeft <= _maxBingoGlow);
    SetShown(_bingosNoLeftSign, false);
    _bingosLeftText->GetObject().Show();
    Count(_bingosLeftText, _bingosLeftTitle, std::max(bingoLeft, 0), "bingo left", "bingos left");
    const int left = std::clamp(bingoLeft, 0, static_cast<int>(_bingoLamps.size()));
    if (left >= _litLamps) return LightLamps(left);
    constexpr float BetweenLamps = 0.15f;
    // Goes from the last lamp to the front. From 5 lit lamps to 3, lamp 4 (counted from 0) starts
    // at once and lamp 3 after 0.15 seconds. _litLamps drops right away, so another drop during
    // the animation goes on with the next lamp.
    for (float delay = 0; _litLamps > left; delay += BetweenLamps) SwitchOffLamp(*_bingoLamps[--_litLamps], delay);
}

void DashboardView::LightLamps(int count) {
    // Without this, a lamp that is still going out would shrink again after being lit here.
    Tweens().KillAllTweens();
    // Ignore missing lamps, for example if their template is damaged.
    std::erase(_bingoLamps, nullptr);
    // The caller may have counted missing lamps too: with 10 entries and one of them null, count
    // can be 10, but only 9 lamps remain.
    _litLamps = std::min(count, static_cast<int>(_bingoLamps.size()));
    for (std::size_t i = 0; i < _bingoLamps.size(); ++i) {
        _bingoLamps[i]->SetActive(static_cast<int>(i) < count);
        // SwitchOffLamp leaves a lamp active but at scale 0, so it would stay invisible without
        // this.
        _bingoLamps[i]->GetTransform().SetLocalScale({1, 1, 1});
    }
}

// Lets the lamp flare up once more, and then go out.
void DashboardView::SwitchOffLamp(stage::Object& lamp, float delay) {
    // The lamp grows to 2.4 times its size in 0.1 seconds, then shrinks to nothing in 0.25.
    Tweens().Register(stage::Tween::Sequence()
                          .Wait(delay)
                          .Append(stage::Tween::Scale(lamp, 2.4f, 0.1f))
                          .Append(stage::Tween::Scale(lamp, 0, 0.25f)));
}

void DashboardView::SetAutoDaubPrice(int price) {
    if (_autoDaubPrice)
        _autoDaubPrice->SetText(price == 0 ? "Free"
                                           : CurrencyUtils::FormatCurrency(price, 1000, 0.001,
                                                 {.roundMode = CurrencyUtils::Format::RoundMode::Ceil}));
}

void DashboardView::SetAutoDaub(AutoDaubState state) {
    SetShown(_autoDaubContainer, state != AutoDaubState::Hidden);
    SetShown(_priceLabelGo, state == AutoDaubState::Offered);
    SetShown(_autoDaubOn, state == AutoDaubState::On);
    SetShown(_autoDaubOff, state == AutoDaubState::Off);
}

void DashboardController::OnViewLoaded() {
    const auto room = GetFeature<RoomFeature>();
    const auto autoDaub = GetFeature<AutoDaubFeature>();
    if (const auto& hint = View()->PatternHint()) Create<PatternHintController>()->Initialize(*hint, false);
    View()->SetPlayers(room->Data()->PlayersCount);
    if (const auto states = FindInRoom<RoomStatesController>(*this))
        Keep(states->OnStateInitialized.Subscribe([this](RoomSubState state) { OnStateInitialized(state); }));
    // The subscription above only reports later states, so draw the current one here.
    OnStateInitialized(room->CurrentRoomSubState());

    // Updates the number only during the server's game. Otherwise, a change of the room's data
    // between rounds would replace the sign that no bingos are left.
    const auto showWhilePlaying = [this](const RoomData& data) {
        if (data.ServerRoomState == ServerRoomState::Game) View()->SetBingoLeft(data.BingoesLeft);
    };
    Keep(room->OnInterMissionTimerEnded.Subscribe(showWhilePlaying));
    Keep(room->OnChangeInfoCompleted.Subscribe([this, showWhilePlaying](RoomData& data) {
        View()->SetPlayers(data.PlayersCount);
        showWhilePlaying(data);
    }));
    Keep(room->OnChangeStateCompleted.Subscribe([this](RoomData& data) { OnChangeStateCompleted(data); }));
    Keep(room->OnChangeBingoCompleted.Subscribe([this, showWhilePlaying](RoomData& data) {
        showWhilePlaying(data);
        OnChangeBingoCompleted(data);
    }));
    Keep(GetFeature<CardPurchaseFeature>()->OnCardsPurchaseCompleted.Subscribe(
        [autoDaub](const Result<>&, const RoomData* bought) {
            // If auto daub is free, the player gets it along with the cards, without a tap.
            if (bought && bought->AutoDaubPrice == 0 && !autoDaub->IsAutoDaubLockedByLevel()) autoDaub->BuyAutoDaub();
        }));
    Keep(autoDaub->OnAutoDaubValueChanged.Subscribe([this](const AutoDaubData&) { ShowAutoDaub(); }));
    Keep(autoDaub->OnPurchaseFailed.Subscribe([this] { ShowAutoDaub(); }));
    if (const auto& button = View()->AutoDaubButton()) {
        // OnAutoDaubed switches between on and off once auto daub is bought, so a double tap would
        // undo itself.
        Keep(button->OnClick.Subscribe(IgnoringDoubleTaps([this] { OnAutoDaubed(); })));
        // Disable auto daub when the player's round is over. The server's round may go on for other players.
        Keep(room->OnGameSubStateChanged.Subscribe([button](GameSubState state) {
            if (state == GameSubState::RoundOver) button->SetInteractable(false);
        }));
    }
}

void DashboardController::ShowBingosLeft(const RoomData& room) {
    const bool hasRound =
        room.ServerRoomState != ServerRoomState::Idle && room.ServerRoomState != ServerRoomState::InterMission;
    hasRound ? View()->SetBingoLeft(room.BingoesLeft) : View()->SetNoBingoLeft();
}

void DashboardController::OnStateInitialized(RoomSubState state) {
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    ShowBingosLeft(room);
    View()->SetAutoDaubPrice(room.AutoDaubPrice);
    // Set this before ShowAutoDaub, which reads it: auto daub stays hidden while the player is
    // still buying cards.
    _hasCards = state != RoomSubState::PurchaseCards;
    ShowAutoDaub();
}

void DashboardController::OnChangeStateCompleted(const RoomData& room) {
    ShowBingosLeft(room);
    View()->SetPlayers(room.PlayersCount);
    const auto& button = View()->AutoDaubButton();
    // The player's state and the server's state are separate. The button changes here only if the
    // player is in the game, and then it works only while the server's game runs too.
    if (button && GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game)
        button->SetInteractable(room.ServerRoomState == ServerRoomState::Game);
}

void DashboardController::OnChangeBingoCompleted(const RoomData& room) {
    if (room.BingoesLeft >= 1 && room.BingoesLeft <= LastCountedBingos)
        GetSoundService()->LoadAndPlaySound("sfx_Dashboard_countdown_" + std::to_string(room.BingoesLeft));
}

void DashboardController::OnAutoDaubed() {
    const auto autoDaub = GetFeature<AutoDaubFeature>();
    // Once bought, a tap costs nothing: it only switches auto daub on or off.
    if (autoDaub->Data().IsAutoDaubBought) return autoDaub->AutoDaub(!autoDaub->Data().IsAutoDaub);
    const int price = GetFeature<RoomFeature>()->Data()->AutoDaubPrice;
    if (GetFeature<TradeFeature>()->CanPayOrShop(ItemType::Coins, price)) autoDaub->BuyAutoDaub();
}

void DashboardController::ShowAutoDaub() {
    using State = DashboardView::AutoDaubState;
    const auto autoDaub = GetFeature<AutoDaubFeature>();
    const bool isOffered = _hasCards && !autoDaub->IsAutoDaubLockedByLevel();
    // The order of the cases matters. A level lock hides auto daub even if it is bought, and on or
    // off counts only after the purchase: bought but switched off gives Off, not Offered.
    View()->SetAutoDaub(!isOffered                           ? State::Hidden
                        : !autoDaub->Data().IsAutoDaubBought ? State::Offered
                        : autoDaub->Data().IsAutoDaub        ? State::On
                                                             : State::Off);
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::DashboardView);

}  // namespace stage
