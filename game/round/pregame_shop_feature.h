// Extras for one round, sold between the purchase of cards and the start of the round.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "game/round/card_data.h"

namespace pellavo {
class PregameShopPurchaseRequest;
class PregameShopPurchaseResponse;
class PurchaseCardsResponse;
class PurchaseCardsResponse_PregameShop;
}  // namespace pellavo

namespace Engine {

enum class ItemType;

enum class PregameShopType { Unknown, LuckyNumbers, SerialType, PickerType };
BOOST_DESCRIBE_ENUM(PregameShopType, Unknown, LuckyNumbers, SerialType, PickerType)

struct PregameShopData {
    using Bonuses = std::vector<std::shared_ptr<const pellavo::SharedBonus>>;

    // The server's description of the shop, with its offers and prices.
    std::shared_ptr<const pellavo::PurchaseCardsResponse_PregameShop> PregameShop;
    PregameShopType Type = PregameShopType::Unknown;
    Engine::ItemType ItemType{};
    // The currency of each offer in a shop of the type `PickerType`, by offer id.
    std::map<std::string, Engine::ItemType> OffersItemType;

    int SerialsBought = 0;
    int PickersBought = 0;
    std::vector<int> LuckyNumberBalls;
    // The bonuses that the player has bought. They are shown when the round starts. TriggeredLuckyNumbers are on the
    // squares with the player's lucky numbers; BoughtPickers are stored by the id of their offer.
    Bonuses TriggeredLuckyNumbers;
    std::map<std::string, Bonuses> BoughtPickers;
};

class PregameShopFeature final : public BaseFeature {
public:
    using Bonuses = PregameShopData::Bonuses;

    stage::Event<const PregameShopData&> OnLuckyNumbersBought;
    stage::Event<const PregameShopData&> OnSerialBought;
    stage::Event<const PregameShopData&, const std::string& /*offer*/, const Bonuses&> OnPickerBought;
    stage::Event<> OnPickerBoughtFailed;

    // Null if the round has no shop or is over, and after the player has left the room.
    const std::shared_ptr<PregameShopData>& Data() const { return _data; }
    void CreateData(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& purchase);
    void LeaveRoom() { _data.reset(); }

    bool IsShop() const { return _data && _data->Type != PregameShopType::Unknown; }
    bool IsPriceGold() const;
    bool IsOfferPriceGold(const std::string& offerId) const;
    int LuckyNumbersPrice(int count) const;
    // Whether the player has bought an offer with this effect for the round, in a shop of the type `PickerType`.
    bool HasBought(BonusEffectType effect) const;

    // Each of these functions buys something, and raises its event if the purchase succeeds.
    void BuyLuckyNumbers(const std::vector<int>& numbers);
    void BuySerial();
    void BuyPicker(const std::string& offerId);

    // Converts the name of an effect in a message. Logs an error and returns nullopt if it is unknown.
    static std::optional<BonusEffectType> TryConvertEffectType(const std::string& effect);

private:
    using Answer = pellavo::PregameShopPurchaseResponse;

    void Initialize() override;
    void Buy(const pellavo::PregameShopPurchaseRequest& request,
        std::function<void(PregameShopData&, const std::shared_ptr<const Answer>&)> onBought,
        std::function<void()> onFailed = {});
    void AddSerialBonuses(const Answer& answer);

    std::shared_ptr<PregameShopData> _data;
};

}  // namespace Engine
