// Look-ups in a room's tables of prices and rewards. A table has a row for each stake, and a row has an entry for each
// number of cards.
#pragma once

#include <optional>

#include "protocol/cmdDataRoomInfo.pb.h"

namespace Engine {

template <class Row>
const Row* FindTier(const google::protobuf::RepeatedPtrField<Row>& table, int shadowTier) {
    for (const Row& row : table)
        if (row.shadowtier() == shadowTier) return &row;
    return nullptr;
}

template <class Row>
auto FindCards(const Row& row, int cardsNumber) -> decltype(&row.cardsnums(0)) {
    for (const auto& entry : row.cardsnums())
        if (entry.cardsnum() == cardsNumber) return &entry;
    return nullptr;
}

// Whether the player can choose this number of cards. A room with prices for 1 to 6 cards offers only 2, 3, 4 and 6.
inline bool IsOffered(const pellavo::RoomInfoResponse_RoomData_CardPrice& row, int cardsNumber) {
    constexpr int AllCounts = 6;
    return row.cardsnums_size() != AllCounts || (cardsNumber != 1 && cardsNumber != 5);
}

// Returns the value for this stake and number of cards. If there are several, the last one counts. Returns nullopt if
// there is none.
inline std::optional<int> ValueFor(
    const google::protobuf::RepeatedPtrField<pellavo::RoomInfoResponse_RoomData_CardValue>& table, int shadowTier,
    int cardsNumber) {
    std::optional<int> value;
    if (const auto* const row = FindTier(table, shadowTier))
        for (const auto& entry : row->cardsnums())
            if (entry.cardsnum() == cardsNumber) value = entry.value();
    return value;
}

}  // namespace Engine
