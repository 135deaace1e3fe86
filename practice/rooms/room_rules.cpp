/*
 * Builds the rules of a room from its catalogue row and its JSON file, and describes them to the
 * client. FindRoom gathers the values, and returns nothing if the row or the animation settings
 * are missing. Describe then turns the rules into tables by stake and number of cards, asking the
 * price and prize methods of RoomRules for each entry.
 */
#include "practice/rooms/room_rules.h"

#include <nlohmann/json.hpp>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/minigames.h"
#include "practice/features/race.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rows.h"
#include "stage/system/files.h"

namespace practice {

namespace {

// Fills a table with a row for each stake, and an entry for each number of cards.
template <class Row, class SetValue>
void Fill(const RoomRules& rules, google::protobuf::RepeatedPtrField<Row>& table, SetValue setValue) {
    // Stakes and numbers of cards both count from 1. With three stakes and four cards, `setValue`
    // is called 12 times, and it writes into the entry through a reference.
    for (int tier = 1; tier <= rules.highestTier; ++tier) {
        Row& row = *table.Add();
        row.set_shadowtier(tier);
        for (int cards = 1; cards <= rules.mostCards; ++cards) {
            auto& entry = *row.add_cardsnums();
            entry.set_cardsnum(cards);
            setValue(entry, tier, cards);
        }
    }
}

// `prize` chooses the method that supplies the values, so coins and credits share this code.
// Prizes don't depend on the number of cards, so the same list is repeated in each entry of a row.
void FillPrizes(const RoomRules& rules,
    google::protobuf::RepeatedPtrField<pellavo::RoomInfoResponse_RoomData_BingoReward>& table,
    int (RoomRules::*prize)(int tier, int rank) const) {
    Fill(rules, table, [&](auto& prizes, int tier, int) {
        for (int rank = 1; rank <= BingosInAGame; ++rank) {
            auto& value = *prizes.add_value();
            value.set_bingorank(rank);
            value.set_value((rules.*prize)(tier, rank));
        }
    });
}

// A missing file reads as an empty object. Comments in the JSON are allowed, and malformed text
// gives a discarded value instead of an exception. contains() is false for both, which
// ReadInitialDelay relies on.
nlohmann::json ReadAsset(const std::string& name) {
    return nlohmann::json::parse(stage::ReadFile("assets/" + name + ".json").value_or("{}"), nullptr, false, true);
}

// Seconds from the start of a game to its first ball. Nullopt if the room has no file, so that players can't enter it.
std::optional<double> ReadInitialDelay(const nlohmann::json& room) {
    if (!room.contains("AnimationConfig")) return std::nullopt;
    const auto animations = ReadAsset(room["AnimationConfig"]);
    // Both values are in milliseconds. With a delay of 500 and no animation duration in the file,
    // the result is (500 + 10000) / 1000 = 10.5.
    return (room.value("InitialDelayInMs", 0.0) + animations.value("InitialAnimationDuration", 10000.0)) / 1000;
}

}  // namespace

pellavo::RoomInfoResponse_RoomData RoomRules::Describe() const {
    pellavo::RoomInfoResponse_RoomData data;
    const std::vector<std::string> discounts = DiscountsFor(id);
    Fill(*this, *data.mutable_cardprice(), [&](auto& price, int tier, int cards) {
        price.set_value(Price(tier, cards));
        // Each discount gets an entry with the same reduced price. Rooms without discounts get no
        // such entries.
        for (const std::string& discount : discounts) {
            auto& value = *price.add_discountedvalues();
            value.set_roomdiscount(discount);
            value.set_value(DiscountedPrice(tier, cards));
        }
    });
    // These are minimums: one card always has a collectible or a bag of them, but no card is sure to have a chest.
    Fill(*this, *data.mutable_shadowcardsmin(), [](auto& count, int, int) { count.set_value(1); });
    Fill(*this, *data.mutable_chestcardmin(), [](auto& count, int, int) { count.set_value(0); });
    Fill(*this, *data.mutable_daubrewardxp(),
        [this](auto& xp, int tier, int cards) { xp.set_value(XpForDaub(tier, cards)); });
    Fill(*this, *data.mutable_autodaubprice(),
        [this](auto& price, int tier, int cards) { price.set_value(AutoDaubPrice(tier, cards)); });
    FillPrizes(*this, *data.mutable_bingorewardcoins(), &RoomRules::CoinsForBingo);
    FillPrizes(*this, *data.mutable_bingorewardbingocredits(), &RoomRules::CreditsForBingo);
    DescribeTokens(*this, data);
    if (!isTutorial) DescribeLanterns(data, highestTier, mostCards);
    return data;
}

// Returns the names in the order of the catalogue, or an empty list if no discount includes the
// room.
std::vector<std::string> DiscountsFor(int roomId) {
    std::vector<std::string> discounts;
    for (const auto& discount : Catalogue().roomdiscounts())
        if (std::find(discount.rooms().begin(), discount.rooms().end(), roomId) != discount.rooms().end())
            discounts.push_back(discount.hri());
    return discounts;
}

std::optional<RoomRules> FindRoom(int roomId) {
    const auto* const room = FindRow(Catalogue().c_continent_room(), roomId);
    const auto look = ReadAsset("rooms/RoomId_" + std::to_string(roomId));
    const auto delay = ReadInitialDelay(look);
    // Leave before `look` is used below: value() throws if the JSON isn't an object, and having a
    // delay proves that it is one.
    if (!room || !delay) return std::nullopt;
    const bool isTutorial = IsTutorialRoom(roomId);
    const std::string kind = look.value("CardControllerType", "");
    // There is at least one stake even if the catalogue says 0, or Fill would make empty tables.
    // The tutorial is tested first for the number of cards, and its limit of two matches Rehearse,
    // which has places for the rows of two cards at most.
    return RoomRules{.id = roomId,
        .continentId = room->continent_id(),
        .isPaidInCoins = room->card_price_currency_id() == 1,
        .stakes = RowOf(Catalogue().rooms(), roomId).ishighrollersroom() == "yes" ? 2 : 1,
        .highestTier = std::max(1, room->max_shadow_tier()),
        .mostCards = isTutorial    ? 2
                     : roomId == 2 ? 6
                                   : 4,
        .gaps = kind == "VerticalUp"     ? Gaps::CloseFromBelow
                : kind == "VerticalDown" ? Gaps::CloseFromAbove
                                         : Gaps::Stay,
        .isAlwaysNitro = look.value("RoomPowerUpType", "") == "AlwaysNitro",
        .initialDelay = *delay,
        .isTutorial = isTutorial,
        .millisecondsBetweenBalls = isTutorial ? 4000 : MillisecondsBetweenBalls};
}

}  // namespace practice
