/*
 * Keeps track of which instance of a room each player is in, and answers the commands that players
 * send there. An instance is filed under its room and a user id, which is 0 for shared rooms and
 * the player's own id in the tutorial. join_room opens or reuses an instance and notes the
 * player's seat; the commands of a game then find the instance through that seat and leave the
 * work to it. Without a seat they are refused.
 */
#include "practice/rooms/rooms.h"

#include "practice/features/guides.h"
#include "practice/features/lobby.h"
#include "practice/features/mail.h"
#include "practice/features/sagas.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/round_prices.h"
#include "practice/server.h"
#include "practice/whereabouts.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "protocol/cmdDataDaub.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataInstantBingo.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataLeaveRoom.pb.h"
#include "protocol/cmdDataPregameShopPurchase.pb.h"
#include "protocol/cmdDataPurchaseAutoDaub.pb.h"

namespace practice {

// The first number is at most 1,000,000,000, so a 32-bit int has room for more than a billion
// others.
Rooms::Rooms(Server& server)
    : bots(server.GetOptions().bots), _server(server), _lastNumber(static_cast<int>(server.Random() % 1'000'000'000)) {}

Instance& Rooms::Open(int roomId, int userId) {
    // This adds a null entry if there is none. If the room turns out to be closed, the null stays:
    // FindOpen still returns null, and the next call tries again.
    auto& instance = _instances[{roomId, userId}];
    if (!instance) {
        const auto rules = FindRoom(roomId);
        if (!rules) throw Refusal{};
        instance = std::make_shared<Instance>(*this, *rules);
    }
    return *instance;
}

void Rooms::Join(Player& player, int roomId, pellavo::JoinRoomResponse& answer) {
    // Open comes first because it throws if the room is closed: the player then keeps their
    // present seat.
    Instance& instance = Open(roomId, IsTutorialRoom(roomId) ? player.Id() : 0);
    player.LeaveRoom();
    instance.Join(player, answer);
    _seats[player.Id()] = instance.shared_from_this();
    _server.Part<Whereabouts>().Moved(player.Id());
}

void Rooms::Close(const Instance& instance) {
    // Seats refer to instances weakly, so if the map held the last reference, `instance` is
    // destroyed here.
    std::erase_if(_instances, [&](const auto& open) { return open.second.get() == &instance; });
}

Instance& Rooms::OpenTable(Player& player, int roomId) {
    const auto rules = FindRoom(roomId);
    if (!rules) throw Refusal{};
    // The table isn't filed in `_instances`, so Join and FindOpen don't come across it. The next
    // table replaces it.
    _table = std::make_shared<Instance>(*this, *rules);
    player.JoinRoom();
    _seats[player.Id()] = _table;
    _table->StartGame();
    return *_table;
}

Instance& Rooms::Of(const Player& player) {
    Instance* const seat = FindSeat(player);
    if (!seat) throw Refusal{};
    return *seat;
}

Instance* Rooms::FindSeat(const Player& player) const {
    const auto seat = _seats.find(player.Id());
    // Nothing here removes entries from `_seats`, so IsInRoom has to confirm them. The returned
    // pointer doesn't keep the instance alive: use it at once and don't store it.
    return player.IsInRoom() && seat != _seats.end() ? seat->second.lock().get() : nullptr;
}

Instance* Rooms::FindOpen(int roomId) const {
    // Finds only shared rooms, because tutorial instances are filed under the player's id.
    const auto open = _instances.find({roomId, 0});
    return open == _instances.end() ? nullptr : open->second.get();
}

namespace {

Instance& InstanceOf(Player& player) {
    // This has to come before Of, which throws if there is no seat.
    player.ReloadIfSeatIsLost();
    return player.GetServer().Part<Rooms>().Of(player);
}

const Handlers roomHandlers{
    Command("RoomInfo",
        [](Player&, const pellavo::RoomInfoRequest& request, pellavo::RoomInfoResponse& answer) {
            // Closed rooms are left out of the answer; they don't make the command fail.
            for (const int roomId : request.roomids())
                if (const auto rules = FindRoom(roomId))
                    (*answer.mutable_roomdata())[std::to_string(roomId)] = rules->Describe();
        }),
    Command("join_room",
        [](Player& player, const pellavo::JoinRoomRequest& request, pellavo::JoinRoomResponse& answer) {
            if (!HasTicket(player, request.roomid())) throw Refusal{};
            player.GetServer().Part<Rooms>().Join(player, request.roomid(), answer);
            // The lobby opens at the room that is remembered here. Skip sagas' rooms, which have no postcard in the
            // lobby.
            if (!IsSagaRoom(request.roomid())) RememberVisit(player, request.roomid());
        }),
    Command("leave_room",
        [](Player& player, const pellavo::LeaveRoomRequest&, pellavo::LeaveRoomResponse&) {
            // GiveUpGame is reached through the seat, so it comes before leaving. Without the
            // check, a player in no room would be refused here, and the steps below would be
            // skipped.
            if (player.IsInRoom()) InstanceOf(player).GiveUpGame(player);
            player.LeaveVoluntarily();
            // Whatever is still noted is mailed back, so the price of a game that was given up
            // must be forgotten before this.
            MailPrices(player);
            if (BeginLesson(player)) SendGuides(player);
            CheckMailAfterAnswer(player);
        }),
    Command("purchase_cards",
        [](Player& player, const pellavo::PurchaseCardsRequest& request, pellavo::PurchaseCardsResponse& answer) {
            InstanceOf(player).SellCards(player, request, answer);
        }),
    Command("daub", [](Player& player, const pellavo::DaubRequest& request,
                        pellavo::DaubResponse& answer) { InstanceOf(player).Daub(player, request, answer); }),
    Command("PregameShopPurchase",
        [](Player& player, const pellavo::PregameShopPurchaseRequest& request,
            pellavo::PregameShopPurchaseResponse& answer) { InstanceOf(player).SellExtra(player, request, answer); }),
    Command("bingo", [](Player& player, const pellavo::BingoRequest& request,
                         pellavo::BingoResponse& answer) { InstanceOf(player).Judge(player, request, answer); }),
    Command("InstantBingo",
        [](Player& player, const pellavo::InstantBingoRequest& request, pellavo::InstantBingoResponse& answer) {
            InstanceOf(player).JudgeInstantBingo(player, request, answer);
        }),
    Command("chat_msg", [](Player& player, const pellavo::ChatMsgRequest& request,
                            pellavo::ChatMsgResponse&) { InstanceOf(player).Chat(player, request.msg()); }),
    Command("purchase_auto_daub",
        [](Player& player, const pellavo::PurchaseAutoDaubRequest& request, pellavo::PurchaseAutoDaubResponse& answer) {
            InstanceOf(player).SellAutoDaub(player, request, answer);
        }),
    Command("GameSummary",
        [](Player& player, const pellavo::GameSummaryRequest& request, pellavo::GameSummaryResponse& answer) {
            InstanceOf(player).Summarize(player, request, answer);
        }),
};

}  // namespace

}  // namespace practice
