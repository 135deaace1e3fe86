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

using Amount = int (RoomRules::*)(int tier, int cards) const;
using PrizeRule = int (RoomRules::*)(int tier, int cards, int rank) const;

template <class Row>
void Fill(const RoomRules& rules, google::protobuf::RepeatedPtrField<Row>& table, Amount amount) {
    for (int tier = 1; tier <= rules.highestTier; ++tier) {
        Row& row = *table.Add();
        row.set_shadowtier(tier);
        for (int cards = 1; cards <= rules.mostCards; ++cards) {
            auto& entry = *row.add_cardsnums();
            entry.set_cardsnum(cards);
            entry.set_value((rules.*amount)(tier, cards));
        }
    }
}

void Fill(const RoomRules& rules,
    google::protobuf::RepeatedPtrField<pellavo::RoomInfoResponse_RoomData_BingoReward>& table, PrizeRule prize) {
    for (int tier = 1; tier <= rules.highestTier; ++tier) {
        auto& row = *table.Add();
        row.set_shadowtier(tier);
        for (int cards = 1; cards <= rules.mostCards; ++cards) {
            auto& entry = *row.add_cardsnums();
            entry.set_cardsnum(cards);
            for (int rank = 1; rank <= BingosInAGame; ++rank) {
                auto& value = *entry.add_value();
                value.set_bingorank(rank);
                value.set_value((rules.*prize)(tier, cards, rank));
            }
        }
    }
}

nlohmann::json ReadAsset(const std::string& name) {
    return nlohmann::json::parse(stage::ReadFile("assets/" + name + ".json").value_or("{}"), nullptr, false, true);
}

// In seconds. A room without a file can't be joined.
std::optional<double> ReadInitialDelay(const nlohmann::json& room) {
    if (!room.contains("AnimationConfig")) return std::nullopt;
    const auto animations = ReadAsset(room["AnimationConfig"]);
    return (room.value("InitialDelayInMs", 0.0) + animations.value("InitialAnimationDuration", 10000.0)) / 1000;
}

}  // namespace

pellavo::RoomInfoResponse_RoomData RoomRules::Tell() const {
    pellavo::RoomInfoResponse_RoomData data;
    Fill(*this, *data.mutable_cardprice(), &RoomRules::Price);
    for (auto& tier : *data.mutable_cardprice())
        for (auto& price : *tier.mutable_cardsnums())
            for (const std::string& discount : DiscountsFor(id)) {
                auto& value = *price.add_discountedvalues();
                value.set_roomdiscount(discount);
                value.set_value(DiscountedPrice(tier.shadowtier(), price.cardsnum()));
            }
    Fill(*this, *data.mutable_shadowcardsmin(), &RoomRules::CollectibleCards);
    Fill(*this, *data.mutable_chestcardmin(), &RoomRules::ChestCards);
    Fill(*this, *data.mutable_daubrewardxp(), &RoomRules::XpForDaub);
    Fill(*this, *data.mutable_autodaubprice(), &RoomRules::AutoDaubPrice);
    Fill(*this, *data.mutable_bingorewardcoins(), &RoomRules::CoinsForBingo);
    Fill(*this, *data.mutable_bingorewardbingocredits(), &RoomRules::CreditsForBingo);
    TellTokens(*this, data);
    if (!isTutorial) TellLanterns(data, highestTier, mostCards);
    return data;
}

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
    if (!room || !delay) return std::nullopt;
    const bool isTutorial = IsTutorialRoom(roomId);
    const std::string kind = look.value("CardControllerType", "");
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
        .initialDelay = *delay,
        .isTutorial = isTutorial,
        .millisecondsBetweenBalls = isTutorial ? 4000 : MillisecondsBetweenBalls};
}

}  // namespace practice
