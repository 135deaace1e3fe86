#include "game/room/hud/dashboard.h"

#include "framework/states/fsm_state.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/sound_service.h"
#include "game/room/hud/dashboard_view.h"
#include "game/room/hud/pattern_hint.h"
#include "game/room/room_states_controller.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/shop/shop_feature.h"

namespace Engine {

STAGE_REGISTER(DashboardView);

namespace {

constexpr int LastCountedBingos = 10;

void SetShown(const stage::Ref<stage::Object>& object, bool shown) {
    if (object) object->SetActive(shown);
}

}  // namespace

void DashboardView::SetPlayers(int players) {
    if (_playersText) _playersText->SetText(std::to_string(players));
}

void DashboardView::SetNoBingoLeft() {
    SetShown(_3BingoGlow, false);
    SetShown(_bingosNoLeftSign, true);
    _bingosLeftText->GetObject().Hide();
    for (const auto& lamp : _bingoLamps) lamp->Hide();
}

void DashboardView::SetBingoLeft(int bingoLeft) {
    SetShown(_3BingoGlow, bingoLeft <= _maxBingoGlow);
    SetShown(_bingosNoLeftSign, false);
    _bingosLeftText->GetObject().Show();
    _bingosLeftText->SetText(std::to_string(std::max(bingoLeft, 0)));
    for (std::size_t i = 0; i < _bingoLamps.size(); ++i) _bingoLamps[i]->SetActive(static_cast<int>(i) < bingoLeft);
}

void DashboardView::SetAutoDaubPrice(int price) {
    SetShown(_priceLabelGo, price > 0);
    SetShown(_freeLabelGo, price == 0);
    if (_autoDaubPrice)
        _autoDaubPrice->SetText(
            CurrencyUtils::FormatCurrency(price, 1000, 0.001, {.roundMode = CurrencyUtils::Format::RoundMode::Ceil}));
}

void DashboardView::SetAutoDaub(bool isOn) {
    if (_animator) _animator->SetTrigger(isOn ? _onTrigger : _offTrigger);
}

void DashboardView::BuyAutoDaub() {
    if (_animator) _animator->SetTrigger(_buyTrigger);
}

void DashboardView::ShowAutoDaub(bool container, bool button, bool disabledContent) {
    SetShown(_autoDaubContainer, container);
    SetShown(_autoDaubDisabledContent, disabledContent);
    if (_autoDaub) _autoDaub->GetObject().SetActive(button);
}

void DashboardView::HideAutoDaub() { ShowAutoDaub(false, false, false); }
void DashboardView::ShowPurchaseCardAutoDaub() { ShowAutoDaub(_showInPurchaseCard, false, _showInPurchaseCard); }
void DashboardView::ShowGameAutoDaub() { ShowAutoDaub(true, true, false); }

void DashboardController::OnViewLoaded() {
    const auto room = GetFeature<RoomFeature>();
    const auto autoDaub = GetFeature<AutoDaubFeature>();
    if (const auto& hint = View()->PatternHint()) Create<PatternHintController>()->Initialize(*hint, false);
    View()->SetPlayers(room->Data()->PlayersCount);
    if (const auto states = ParentState()->Container().GetChildInHierarchy<RoomStatesController>())
        Keep(states->OnStateInitialized.Subscribe([this](RoomSubState state) { OnStateInitialized(state); }));
    OnStateInitialized(room->CurrentRoomSubState());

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
    Keep(room->OnCardsPurchaseCompleted.Subscribe([this, autoDaub](const Result<>& answer, RoomData* data) {
        if (answer.Success() && data->AutoDaubPrice == 0 && !autoDaub->IsAutoDaubLockedByLevel()) BuyAutoDaub();
    }));
    Keep(autoDaub->OnAutoDaubValueChanged.Subscribe([this](const AutoDaubData& data) {
        if (!std::exchange(_avoidAutoDaubChange, false)) View()->SetAutoDaub(data.IsAutoDaub);
    }));
    if (const auto& button = View()->AutoDaubButton()) Keep(button->OnClick.Subscribe([this] { OnAutoDaubed(); }));
}

void DashboardController::ShowBingosLeft(const RoomData& room) {
    const bool hasRound =
        room.ServerRoomState != ServerRoomState::Idle && room.ServerRoomState != ServerRoomState::InterMission;
    hasRound ? View()->SetBingoLeft(room.BingoesLeft) : View()->SetNoBingoLeft();
}

void DashboardController::OnStateInitialized(RoomSubState state) {
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    ShowBingosLeft(room);
    if (GetFeature<AutoDaubFeature>()->IsAutoDaubLockedByLevel()) return View()->HideAutoDaub();
    state == RoomSubState::PurchaseCards ? View()->ShowPurchaseCardAutoDaub() : View()->ShowGameAutoDaub();
    View()->SetAutoDaubPrice(room.AutoDaubPrice);
}

void DashboardController::OnChangeStateCompleted(const RoomData& room) {
    ShowBingosLeft(room);
    View()->SetPlayers(room.PlayersCount);
    const auto& button = View()->AutoDaubButton();
    if (button && GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game)
        button->SetInteractable(room.ServerRoomState == ServerRoomState::Game);
}

void DashboardController::OnChangeBingoCompleted(const RoomData& room) {
    if (room.BingoesLeft >= 1 && room.BingoesLeft <= LastCountedBingos)
        GetService<SoundService>()->LoadAndPlaySound("sfx_Dashboard_countdown_" + std::to_string(room.BingoesLeft));
}

void DashboardController::OnAutoDaubed() {
    const auto autoDaub = GetFeature<AutoDaubFeature>();
    if (autoDaub->Data().IsAutoDaubBought) return autoDaub->AutoDaub(!autoDaub->Data().IsAutoDaub);
    if (GetFeature<PregameShopFeature>()->CanWithdraw(GetFeature<RoomFeature>()->Data()->AutoDaubPrice, true))
        BuyAutoDaub();
    else GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Coins);
}

void DashboardController::BuyAutoDaub() {
    View()->ShowGameAutoDaub();
    _avoidAutoDaubChange = true;
    GetFeature<AutoDaubFeature>()->BuyAutoDaub();
    View()->BuyAutoDaub();
}

}  // namespace Engine
