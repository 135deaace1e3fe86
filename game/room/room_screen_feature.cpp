/*
 * Prepares the large views of a room in advance, and answers the room's questions about cards,
 * scrolling, info popups and theme. The PooledViews table drives the preparation:
 * PrepareRoomAssets creates each pool once, then queues one step for each entry, and the getters
 * take their views from the same pools. Preparation can start from InitRoomAssetsPool, from the
 * end of a ride or from RoomState, whichever comes first. The methods that use Room() read the
 * current data at each call, so they need a room to be set.
 */
#include "game/room/room_screen_feature.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/operations_queue.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/hud/room_controller.h"
#include "game/room/hud/room_popups.h"
#include "game/room/hud/room_view.h"
#include "game/room/play/power_up_view.h"
#include "game/room/purchase/purchase_cards_view.h"
#include "game/room/views_pooling_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

// Both the template of the pooled cards and the name that IsCardStandard compares with, so the two
// can't drift apart.
constexpr const char* StandardCard = "CardStandard";
constexpr const char* ThemeKey = "LastChosenRoomTheme";
constexpr const char* DefaultTheme = "Dark";

// The view's type is hidden inside the two functions, so that one array can hold entries for
// different types.
struct PooledView {
    void (*Init)(ViewsPoolingFeature&);
    void (*Prepare)(ViewsPoolingFeature&, ResultCallback);
};

template <class TView, int Amount = 1>
constexpr PooledView Pooled(void (*init)(ViewsPoolingFeature&)) {
    // Only a lambda without captures converts to a function pointer. That is why Amount is a
    // template parameter and not an argument.
    return {
        init, [](ViewsPoolingFeature& pool, ResultCallback done) { pool.PrepareView<TView>(std::move(done), Amount); }};
}

// Views that are made in advance: the large views of a room, and four bingo cards.
const PooledView PooledViews[] = {
    Pooled<RoomView>([](ViewsPoolingFeature& pool) { pool.InitPool<RoomView>("RoomUI"); }),
    Pooled<PowerUpBaseView>([](ViewsPoolingFeature& pool) { pool.InitPool<PowerUpBaseView>("PlayPowerUp"); }),
    Pooled<PurchaseCardsView>([](ViewsPoolingFeature& pool) { pool.InitPool<PurchaseCardsView>("PurchaseCards"); }),
    Pooled<BoardBaseView>([](ViewsPoolingFeature& pool) { pool.InitPool<BoardBaseView>("BoardPanel"); }),
    Pooled<Engine::CardBaseView, 4>(
        [](ViewsPoolingFeature& pool) { pool.InitPool<Engine::CardBaseView>(StandardCard); }),
};

// There may be no current state, so this is checked before asking for its id.
bool IsInRoom(const ClientFSM& fsm) { return fsm.CurrentState() && fsm.CurrentState()->Is(StateId::Room); }

}  // namespace

void RoomScreenFeature::Initialize() {
    // The question doesn't leave the room itself: `go` is handed to the popup as its confirm
    // callback. The popup is allowed only in the Room state, where the question makes sense.
    Keep(GetFeature<RoomFeature>()->OnAskToLeave.Subscribe([this](const std::function<void()>& go) {
        const auto question = Create<LeaveRoomConfirmationPopupController>();
        question->SetConfirmCallback(go);
        GetPopupService()->Show(
            question, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.AllowedStates = {StateId::Room}});
    }));
    // After a round, the player's car drives past the prizes. Prepare the room's views at the end of this ride, because
    // the player will probably return to the room.
    Keep(GetFeature<EndGameSummaryFeature>()->OnRideFinished.Subscribe([this] { PrepareRoomAssets(); }));
}

// Dereferences the data without a check, so call it only while RoomFeature has a room.
const RoomData& RoomScreenFeature::Room() const { return *GetFeature<RoomFeature>()->Data(); }

void RoomScreenFeature::InitRoomAssetsPool() { PrepareRoomAssets(); }

// May be called repeatedly. The pools are created the first time only, but the views are prepared
// again at each call, which can replace those taken since.
void RoomScreenFeature::PrepareRoomAssets(ResultCallback onComplete) {
    // Create the pools if they don't exist yet: the player may enter a room before the lobby has called
    // InitRoomAssetsPool.
    if (!std::exchange(_hasPools, true))
        for (const PooledView& view : PooledViews) view.Init(*GetFeature<ViewsPoolingFeature>());
    OperationsQueue queue;
    queue.EnableLogs();
    // Capturing `view` by reference is fine even if a step ends after this method returns, because
    // PooledViews is a constant that lives as long as the program.
    for (const PooledView& view : PooledViews)
        queue.Then(InAnyCase(
            [this, &view](ResultCallback done) { view.Prepare(*GetFeature<ViewsPoolingFeature>(), std::move(done)); }));
    queue.Finally(std::move(onComplete)).Run("Prepare room assets");
}

// The type of each getter here has an entry in PooledViews, which creates its pool. A new getter
// needs an entry there too.
stage::Ref<RoomView> RoomScreenFeature::GetRoomView() {
    return GetFeature<ViewsPoolingFeature>()->TryGetView<RoomView>();
}
stage::Ref<PowerUpBaseView> RoomScreenFeature::GetPowerUpBaseView() {
    return GetFeature<ViewsPoolingFeature>()->TryGetView<PowerUpBaseView>();
}
stage::Ref<PurchaseCardsView> RoomScreenFeature::GetPurchaseCardsView() {
    return GetFeature<ViewsPoolingFeature>()->TryGetView<PurchaseCardsView>();
}
stage::Ref<BoardBaseView> RoomScreenFeature::GetBoardBaseView() {
    return GetFeature<ViewsPoolingFeature>()->TryGetView<BoardBaseView>();
}

bool RoomScreenFeature::IsCardStandard() const { return Room().RoomIdConfig->CardAssetViewName == StandardCard; }

// True if the player has more cards than the board shows at once. With 2 visible rows of 2 cards,
// 6 selected cards give 4 < 6, so true, while 4 cards give false. WebGL, other states, and a board
// whose view isn't a BoardPanelMobileView give false.
bool RoomScreenFeature::IsInScrollGameMode() const {
    const auto fsm = GetService<ClientFSM>();
    if (GetService<DeviceService>()->CurrentPlatform() == PlatformType::WebGL || !IsInRoom(*fsm)) return false;
    // The board is looked up at each call, since it isn't there in every phase of a room.
    const auto board = fsm->CurrentState()->Container().GetChildInHierarchy<BoardController>();
    const auto* rows = board ? dynamic_cast<BoardPanelMobileView*>(board->View().Get()) : nullptr;
    return rows && rows->VisibleRows() * rows->CardsInRow() < Room().SelectedCardsNumber;
}

// A configured name isn't enough: the asset must exist too.
bool RoomScreenFeature::CheckIfRoomHasInfoPopup() const {
    const std::string& name = Room().RoomIdConfig->RoomInfoPopupAssetName;
    return !name.empty() && GetAssetBundlesService()->AssetExists(name);
}

void RoomScreenFeature::ShowRoomInfoPopup() {
    if (!CheckIfRoomHasInfoPopup()) return;
    const auto popup = Create<RoomInfoPopupController>();
    // All rooms share this controller class, so the asset name selects the room's popup and has to
    // be set before Show.
    popup->SetDefaultAssetName(Room().RoomIdConfig->RoomInfoPopupAssetName);
    GetPopupService()->Show(popup);
}

// insert().second is true only for an id that is new to the set, so the popup is offered once per
// room for the lifetime of this feature. The id is kept even if the room has no popup. Completes
// at once, without waiting for the player to close the popup, so that loading can go on behind it.
void RoomScreenFeature::TryShowRoomInfoPopup(ResultCallback onComplete) {
    if (_shownInfoPopupsInRooms.insert(Room().RoomId).second) ShowRoomInfoPopup();
    onComplete({});
}

std::string RoomScreenFeature::ChosenRoomTheme() const {
    return stage::Get<stage::Preferences>().GetString(ThemeKey, DefaultTheme);
}

// The theme is stored before the event is raised, so a listener that calls ChosenRoomTheme gets
// the new one. Outside a room nothing is raised.
void RoomScreenFeature::SetRoomTheme(const std::string& theme) {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(ThemeKey, theme);
    preferences.Save();
    if (IsInRoom(*GetService<ClientFSM>())) OnRoomThemeChanged.Raise();
}

}  // namespace Engine
