// Extras for one round, sold between the purchase of cards and the first ball.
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

    // What is offered.
    std::shared_ptr<const pellavo::PurchaseCardsResponse_PregameShop> PregameShop;
    PregameShopType Type = PregameShopType::Unknown;
    Engine::ItemType ItemType{};
    // Of pickers, by offer.
    std::map<std::string, Engine::ItemType> OffersItemType;

    int SerialsBought = 0;
    int PickersBought = 0;
    std::vector<int> LuckyNumberBalls;
    // Played when the round begins: squares that lucky numbers hit, and bought pickers by offer.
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

    // Nothing when the round has no shop.
    const std::shared_ptr<PregameShopData>& Data() const { return _data; }
    void CreateData(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& purchase);
    void LeaveRoom() { _data.reset(); }

    bool IsShop() const { return _data && _data->Type != PregameShopType::Unknown; }
    bool IsPriceGold() const;
    bool IsOfferPriceGold(const std::string& offerId) const;
    int LuckyNumbersPrice(int count) const;
    // As a picker, for this round.
    bool HasBought(BonusEffectType effect) const;

    // Each ends in an event, if the server agrees.
    void BuyLuckyNumbers(const std::vector<int>& numbers);
    void BuySerial();
    void BuyPicker(const std::string& offerId);

    // The one place where effects are read. Logs what it does not know.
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
