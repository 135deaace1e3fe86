/*
 * Keeps the client's picture of the joined room. The constructor takes it from the answer to the
 * join, converting the server's timers and timestamps; the `Visit` overloads then overwrite parts
 * of it as later messages and the player's purchases arrive. The reward functions combine the
 * server's tables with the tier and the number of cards stored here, so their results can change
 * after a purchase.
 */
#include "game/round/room_data.h"

#include "content/gcRoom.pb.h"
#include "framework/logs/debugger.h"
#include "game/round/room_config.h"
#include "game/round/room_tables.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceInfoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// Returns how long the intermission is: the catalogue's value or, if that is 0, the server's.
int IntermissionSeconds(const RoomData::Joined& joined) {
    const int catalogueMs = joined.CatalogueRoom ? joined.CatalogueRoom->intermissioninms() : 0;
    // Whole seconds: 45500 ms gives 45. A positive value below 1000 ms gives 0 and doesn't fall
    // back to the server's.
    return catalogueMs > 0 ? catalogueMs / 1000 : joined.Answer.totalintermissiontime();
}

// The timer in the answer counts as time already passed: with a total of 60 and a timer of 45, 15
// seconds are left. In the other states the result is -1, NoIntermissionTime.
int SecondsLeft(const pellavo::JoinRoomResponse& answer) {
    const bool isIntermission = answer.state() == static_cast<int>(ServerRoomState::InterMission);
    return isIntermission ? stage::WrappingSubtract(answer.totalintermissiontime(), answer.intermissiontimer())
                          : RoomData::NoIntermissionTime;
}

using Rewards = google::protobuf::RepeatedPtrField<pellavo::RoomInfoResponse_RoomData_BingoReward>;

int BingoReward(const Rewards& table, int tier, int cards, int rank) {
    const auto* const row = FindTier(table, tier);
    if (!row) return 0;
    // Finds the largest number of cards in the row: entries for 1, 2 and 6 cards give 6. A missing
    // tier, number of cards or rank yields a reward of 0.
    if (cards <= 0)
        for (const auto& entry : row->cardsnums()) cards = std::max(cards, entry.cardsnum());
    if (const auto* const entry = FindCards(*row, cards))
        for (const auto& reward : entry->value())
            if (reward.bingorank() == rank) return reward.value();
    return 0;
}

}  // namespace

// `joined.Config` is dereferenced here, so it must not be null. An example for StartedAt: a server
// timestamp of 10000 and a start at 4000 put the start 6 seconds before the client's own present
// time.
RoomData::RoomData(const Joined& joined)
    : RoomId(joined.RoomId),
      IsSaga(joined.IsSaga),
      RoomIdConfig(joined.Config),
      GcContinentRoom(joined.ContentRoom),
      GcRoom(joined.CatalogueRoom),
      InstanceId(joined.Answer.instance_id()),
      InitialDelayInMs(joined.Config->InitialDelayInMs + joined.Config->Animations().InitialAnimationDuration),
      ServerRoomState(static_cast<Engine::ServerRoomState>(joined.Answer.state())),
      PlayersCount(joined.Answer.players_count()),
      BingoesLeft(joined.Answer.bingos_left()),
      IntermissionTimer(SecondsLeft(joined.Answer)),
      TotalInterMissionTime(IntermissionSeconds(joined)),
      // Both timestamps are from the server's clock, so use only their difference.
      StartedAt(
          stage::Get<stage::Clock>().RealTime() -
          static_cast<double>(stage::WrappingSubtract(joined.Answer.server_timestamp(), joined.Answer.started_at())) /
              1000),
      ServerRoomData(joined.Info),
      ShadowTier(joined.ShadowTier),
      TreasureIslandEnabled(joined.Answer.istreasureislandenabled()) {}

void RoomData::Visit(const pellavo::PurchaseCardsResponse& purchase, int cardsNumber) {
    CanCatchBall = purchase.cancatchball();
    BoughtGameId = purchase.game_id();
    SelectedCardsNumber = cardsNumber;
    // A player who has joined after the start of the round hasn't received its id yet.
    if (CanCatchBall && CurrentGameId == 0) CurrentGameId = BoughtGameId;
    Debugger::Assert("incorrect cards number, SelectedCardsNumber {SelectedCardsNumber}",
        cardsNumber >= 1 && cardsNumber <= MaxCardsNumber);
    // If the table has no value for this tier and number of cards, the earlier one stays, which is
    // 0 before the first purchase.
    DaubRewardXp = ValueFor(ServerRoomData->daubrewardxp(), ShadowTier, cardsNumber).value_or(DaubRewardXp);
    AutoDaubPrice = ValueFor(ServerRoomData->autodaubprice(), ShadowTier, cardsNumber).value_or(AutoDaubPrice);
}

void RoomData::Visit(const pellavo::InstanceStateChange& change) {
    TotalInterMissionTime = change.totalintermissiontime();
    ServerRoomState = static_cast<Engine::ServerRoomState>(change.state());
    BingoesLeft = change.bingos_left();
    InGameUserIds.assign(change.in_game_user_ids().begin(), change.in_game_user_ids().end());
    CurrentGameId = change.game_id();
    // Each change of state restarts this count, not just the start of a round.
    TakenHouses = 0;
}

void RoomData::Visit(const pellavo::InstanceBingoChange& change) { BingoesLeft = change.bingos_left(); }

void RoomData::Visit(const pellavo::InstanceInfoChange& change) {
    PlayersCount = change.players();
    BingoesLeft = change.bingos_left();
}

int RoomData::BingoRewardCoins(int rank) const {
    return BingoReward(ServerRoomData->bingorewardcoins(), ShadowTier, SelectedCardsNumber, rank);
}

int RoomData::BingoRewardBingoCredits(int rank) const {
    return BingoReward(ServerRoomData->bingorewardbingocredits(), ShadowTier, SelectedCardsNumber, rank);
}

}  // namespace Engine
