/*
 * Sets the price of a spin, pays for it, asks the server for the result, and lists the packages on
 * each wheel. Spin connects these: it takes the price from the inventory, then either returns it
 * on failure or hands over the slice with a reward to collect. The second half brings the player
 * to a wheel from elsewhere. It keeps the wanted wheel in _destination until a room can open it,
 * and clears it if the player can't get there.
 */
#include "game/room/wheel/room_wheel_feature.h"

#include "content/gcMain.pb.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/states/fsm.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/achievement_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_by_id.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/lobby/lobby_room_configuration.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/room/hud/room_controller.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/bingo_actions.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataWheelSpin.pb.h"

namespace Engine {

STAGE_REGISTER(RoomWheelConfig);

void RoomWheelFeature::Initialize() {
    // FreeSpins doesn't need the config, but GetSpinCost dereferences it, so no price can be
    // worked out before this.
    _config = GetConfig<RoomWheelConfig>();
    const auto actions = GetService<IActionService>();
    actions->BindAction(
        BingoActions::GoToWheelOfFortuneLow, [this](const ResultCallback& done) { GoToWheelOfFortuneLow(done); });
    actions->BindAction(
        BingoActions::GoToWheelOfFortuneHigh, [this](const ResultCallback& done) { GoToWheelOfFortuneHigh(done); });
}

int RoomWheelFeature::GetSpinCost(const std::string& type) const {
    // Any type other than the high wheel's gets the low wheel's cost.
    return type == WheelTypeHigh() ? _config->highWheelCost : _config->lowWheelCost;
}

int RoomWheelFeature::FreeSpins(const std::string& type) const {
    return static_cast<int>(GetFeature<WheelFeature>()->GetAmount(type));
}

// The result points into the game content and owns nothing, so it must not outlive that content.
// An unknown type gives an empty map.
std::map<int, const pellavo::Package*> RoomWheelFeature::GetPackages(const std::string& type) const {
    std::map<int, const pellavo::Package*> packages;
    const auto add = [&](const auto& rows) {
        // If two rows name the same slice, the later one replaces the earlier.
        for (const auto& row : rows) packages[row.slice()] = &row.package();
    };
    const auto& content = GetFeature<GameContentFeature>()->GameContent();
    if (type == WheelTypeLow()) add(content.c_wheel_low_stakes());
    if (type == WheelTypeHigh()) add(content.c_wheel_high_stakes());
    return packages;
}

// Amounts are negative, so that depositing the price takes it away. With 2 free spins the price is
// -1 spin of this type. With none and a cost of 50 it is -50 credits. Free spins are used up
// before credits.
pellavo::Items RoomWheelFeature::PriceOf(const std::string& type) const {
    pellavo::Items price;
    if (FreeSpins(type) > 0) AddEntry(price, ItemType::Wheel, -1, type);
    else AddEntry(price, ItemType::BingoCredits, -GetSpinCost(type));
    return price;
}

void RoomWheelFeature::Spin(const std::string& type, ResultCallbackOf<Outcome> onComplete) {
    const auto inventory = GetService<InventoryBingoService>();
    // Both callbacks below share this object: one fills it in when it takes the payment, and the
    // other needs the same amounts for a refund. It starts empty.
    const auto price = std::make_shared<pellavo::Items>();
    pellavo::WheelSpinRequest request;
    request.set_wheeltype(type);
    GetFeature<TradeFeature>()->Emit<pellavo::WheelSpinResponse>(request,
        WhileAlive([inventory, price, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Failed()) {
                // Turns the payment round: -50 credits become +50. Working out the price anew
                // could give another result, because the payment may have used up the last free
                // spin.
                inventory->Deposit(pellavo::AmountMultiply(*price, -1));
                return onComplete(Result<Outcome>(answer));
            }
            const auto& spin = answer.Data();
            // The reward goes to the caller uncollected, so that the balance can wait for the
            // wheel to stop.
            onComplete(Outcome{.Slice = spin.slice(), .Reward = inventory->Grant(spin.receiveditems())});
        }),
        [this, inventory, type, price] {
            *price = PriceOf(type);
            // The price is worked out at the moment of payment, from the free spins that the
            // player has then.
            inventory->Deposit(*price);
        });
}

void RoomWheelFeature::GoToWheel(bool isHigh, const ResultCallback& onComplete) {
    // Overwrites an earlier request that is still waiting, so the last wheel asked for is the one
    // that opens.
    _destination = isHigh ? Destination::High : Destination::Low;
    if (GetFeature<RoomFeature>()->IsActiveRoom()) {
        // If the room isn't ready yet, this does nothing now, and is called again when it is.
        CheckIfActionButtonGoToWheelOfFortune();
        // The answer means that the request was accepted, not that the wheel is already open.
        return onComplete({});
    }
    const Result<int> room = ChooseRoom();
    if (room.Failed()) {
        // Forget the wheel, or the next room that gets ready would open it.
        _destination = Destination::None;
        return onComplete(room);
    }
    const auto saga = GetFeature<SagaFeature>();
    // Outside a saga the player can join directly. Inside one, joining has to wait until the lobby
    // has been reached.
    if (!saga->IsSaga()) return JoinRoom(room.Data(), onComplete);
    saga->GoToLobbyState(WhileAlive([this, roomId = room.Data(), onComplete](const Result<>& left) {
        if (left.Success()) return JoinRoom(roomId, onComplete);
        _destination = Destination::None;
        onComplete(left);
    }));
}

void RoomWheelFeature::JoinRoom(int roomId, const ResultCallback& onComplete) {
    GetFeature<RoomFeature>()->JoinRoom(roomId, WhileAlive([this, onComplete](const Result<>& joined) {
        // Only a failure clears the request. After a success,
        // CheckIfActionButtonGoToWheelOfFortune still needs it.
        if (joined.Failed()) _destination = Destination::None;
        onComplete(joined);
    }));
}

Result<int> RoomWheelFeature::ChooseRoom() const {
    const auto& last = GetFeature<RoomFeature>()->Data();
    // Rooms of a saga don't count as the last room, so after one of those the search below
    // decides.
    if (last && last->RoomId != LobbyRoomFeature::NoRoom && !last->IsSaga) return last->RoomId;

    const auto lobby = GetFeature<LobbyRoomFeature>();
    const auto& content = GetFeature<GameContentFeature>()->GetGameContentModel();
    const GameContentContinent* const continent =
        content.Continents.Find(lobby->Configuration().NewEventsContinentId());
    if (!continent) return Result<int>::Failure("no continent id Found!");
    const GameContentRoom* first = nullptr;
    for (const GameContentRoom* const room : lobby->FilterRooms(*continent)) {
        if (!lobby->IsRoomPlayable(*room, false)) continue;
        if (!first) first = room;
        const GameContentCollection* const collection = content.CollectionsById.Find(room->CollectionId);
        // A room whose collection isn't found can't be returned here, but can still serve as the
        // fallback.
        if (collection && !GetFeature<AchievementFeature>()->IsAllRoomAchievementsCompleted(*collection))
            return room->Id;
    }
    // Reached when no playable room has souvenirs left to find. It fails only if no room was
    // playable at all.
    return first ? Result<int>(first->Id) : Result<int>::Failure("no room with a wheel is open to this player");
}

void RoomWheelFeature::CheckIfActionButtonGoToWheelOfFortune() {
    const auto state = GetService<ClientFSM>()->CurrentState();
    // Makes the call harmless when nobody asked for a wheel, so a room can make it each time it is
    // ready.
    if (_destination == Destination::None || !state) return;
    if (const auto room = state->Container().GetChild<RoomController>())
        room->GotoWheelOfFortune(std::exchange(_destination, Destination::None) == Destination::High);
}

}  // namespace Engine
