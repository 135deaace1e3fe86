/*
 * Keeps the shop that comes with a purchase of cards, sends purchases from it and records the
 * bonuses in the answers. CreateData stores the shop; BuyLuckyNumbers, BuySerial and BuyPicker
 * then hand their request and a handler to Buy, which runs the handler if the same data is still
 * current. The handlers update the data before they raise their event, so listeners see the new
 * state. A game summary drops the data, and from then on the price queries and HasBought answer
 * with 0 or false.
 */
#include "game/round/pregame_shop_feature.h"

#include <numeric>

#include "framework/logs/debugger.h"
#include "framework/net/proto_serializer.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/round/board_feature.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPregameShopPurchase.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

namespace {

PregameShopType PregameShopTypeOf(const std::string& type) {
    if (type == "luckyNumbers") return PregameShopType::LuckyNumbers;
    if (type == "serial") return PregameShopType::SerialType;
    if (type == "picker") return PregameShopType::PickerType;
    return PregameShopType::Unknown;
}

// Returns pointers to the bonuses in a message. Each pointer keeps the whole message in memory.
template <class Owner>
PregameShopData::Bonuses Share(const std::shared_ptr<const Owner>& owner,
    const google::protobuf::RepeatedPtrField<pellavo::SharedBonus>& bonuses) {
    PregameShopData::Bonuses shared;
    // Points at the bonus but shares ownership of the message, so nothing is copied. The bonuses
    // must therefore be part of `owner`, or the pointers could outlive them.
    for (const pellavo::SharedBonus& bonus : bonuses) shared.emplace_back(owner, &bonus);
    return shared;
}

}  // namespace

void PregameShopFeature::Initialize() {
    // Dropping the data also makes Buy ignore answers that are still on their way.
    Keep(GetSocketService()->Register<pellavo::GameSummaryResponse>([this](const auto&) { _data.reset(); }));
}

void PregameShopFeature::CreateData(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& purchase) {
    if (!purchase->has_pregameshop()) return;
    const auto& shop = purchase->pregameshop();
    // A new object, not a reset of the old one: Buy compares pointers to tell whether an answer
    // belongs to this shop.
    _data = std::make_shared<PregameShopData>();
    _data->PregameShop = {purchase, &shop};
    _data->Type = PregameShopTypeOf(shop.type());
    // The offers of a picker each have their own currency. Other types, even Unknown, have one
    // currency for the whole shop.
    if (_data->Type != PregameShopType::PickerType) {
        _data->ItemType = InventoryBingoService::ItemTypeFromString(shop.pricecurrency());
        return;
    }
    for (const auto& offer : shop.offers())
        _data->OffersItemType[offer.id()] = InventoryBingoService::ItemTypeFromString(offer.pricecurrency());
}

bool PregameShopFeature::IsPriceGold() const { return _data && _data->ItemType == ItemType::Coins; }

bool PregameShopFeature::IsOfferPriceGold(const std::string& offerId) const {
    if (!_data) return false;
    // Offers are stored for pickers, so with other types, as with an unknown id, the answer is
    // false.
    const auto offer = _data->OffersItemType.find(offerId);
    return offer != _data->OffersItemType.end() && offer->second == ItemType::Coins;
}

int PregameShopFeature::LuckyNumbersPrice(int count) const {
    if (!_data) return 0;
    const auto& prices = _data->PregameShop->priceamounts();
    // Adds up the prices of the first `count` numbers. With prices 10, 20 and 30, a count of 2
    // costs 30. The clamp keeps the range inside the list: 5 costs 60, and -1 costs 0.
    return std::accumulate(prices.begin(), prices.begin() + std::clamp(count, 0, prices.size()), 0);
}

// Looks through the bonuses of bought pickers; those from serials and lucky numbers don't count
// here. Effects are compared by the name of the enumerator.
bool PregameShopFeature::HasBought(BonusEffectType effect) const {
    return _data && std::ranges::any_of(_data->BoughtPickers, [effect](const auto& picker) {
        return std::ranges::any_of(
            picker.second, [effect](const auto& bonus) { return bonus->effect() == stage::EnumName(effect); });
    });
}

// Sends a purchase. If the round is over or the player has left the room before the answer arrives, ignores the answer:
// neither `onBought` nor `onFailed` is called.
void PregameShopFeature::Buy(const pellavo::PregameShopPurchaseRequest& request,
    std::function<void(PregameShopData&, const std::shared_ptr<const Answer>&)> onBought,
    std::function<void()> onFailed) {
    GetFeature<TradeFeature>()->Claim<Answer>(
        request, InAnyCase([this, data = _data, onBought = std::move(onBought), onFailed = std::move(onFailed)](
                               const auto& answer, const auto&) {
            // The null check matters too: without it, a purchase sent without a shop would match a
            // shop that is still missing, and the handler would get a null object.
            if (!data || data != _data) return;
            if (answer.Success()) onBought(*data, answer.SharedData());
            else if (onFailed) onFailed();
        }));
}

void PregameShopFeature::BuyLuckyNumbers(const std::vector<int>& numbers) {
    pellavo::PregameShopPurchaseRequest request;
    request.mutable_luckynumbers()->Add(numbers.begin(), numbers.end());
    Buy(request, [this](PregameShopData& data, const std::shared_ptr<const Answer>& answer) {
        for (const pellavo::SharedBonus& bonus : answer->triggeredbonuses()) {
            // An unknown effect gives nullopt and has already been logged, so the message below is
            // for known effects of the wrong kind.
            const auto effect = TryConvertEffectType(bonus.effect());
            if (effect && effect != BonusEffectType::luckyNumbers)
                Debugger::LogError("[Feature][PregameShop] AddLuckyNumbers: Effect type is not equal luckyNumbers",
                    "Effect type: " + bonus.effect());
            // Stops at the first bonus of another kind. Balls added before it stay, and the event
            // is still raised.
            if (effect != BonusEffectType::luckyNumbers) break;
            data.LuckyNumberBalls.insert(
                data.LuckyNumberBalls.end(), bonus.luckynumbers().begin(), bonus.luckynumbers().end());
            // Replaces the earlier list, while the balls above are added to those already bought.
            data.TriggeredLuckyNumbers = Share(answer, bonus.triggeredbonuses());
        }
        OnLuckyNumbersBought.Raise(data);
    });
}

void PregameShopFeature::BuySerial() {
    Buy({}, [this](PregameShopData& data, const std::shared_ptr<const Answer>& answer) {
        ++data.SerialsBought;
        // Has to come before the event, so that listeners find the bonuses on the cards.
        AddSerialBonuses(*answer);
        Debugger::Log("OnBuySerialResponse " + LogText(*answer));
        OnSerialBought.Raise(data);
    });
}

void PregameShopFeature::AddSerialBonuses(const Answer& answer) {
    for (const pellavo::SharedBonus& bonus : answer.triggeredbonuses()) {
        const auto effect = TryConvertEffectType(bonus.effect());
        if (effect && effect != BonusEffectType::bonusSquares)
            Debugger::LogError("[Feature][PregameShop] AddSerials: Effect type is not equal bonusSquares",
                "Effect type: " + bonus.effect());
        // Leaves out this bonus and those after it, but the serial still counts as bought. A
        // missing card, below, costs just the one bonus.
        if (effect != BonusEffectType::bonusSquares) return;
        const auto card = GetFeature<BoardFeature>()->FindCard(bonus.position().card());
        if (card) card->AddSharedBonus(*effect, card->CurrentPosition(bonus.position()), bonus);
        else
            Debugger::LogError(
                "[Feature][PregameShop] A bonus was left out: the player has no such card", LogText(bonus));
    }
}

void PregameShopFeature::BuyPicker(const std::string& offerId) {
    pellavo::PregameShopPurchaseRequest request;
    request.set_offerid(offerId);
    Buy(
        request,
        [this, offerId](PregameShopData& data, const std::shared_ptr<const Answer>& answer) {
            ++data.PickersBought;
            // Buying the same offer again replaces its bonuses here, while PickersBought and the
            // balls keep growing.
            const Bonuses& bonuses = data.BoughtPickers[offerId] = Share(answer, answer->triggeredbonuses());
            // Lucky numbers from a picker join the same list as those bought directly. Other
            // effects stay in BoughtPickers, where HasBought finds them.
            for (const auto& bonus : bonuses)
                if (TryConvertEffectType(bonus->effect()) == BonusEffectType::luckyNumbers)
                    data.LuckyNumberBalls.insert(
                        data.LuckyNumberBalls.end(), bonus->luckynumbers().begin(), bonus->luckynumbers().end());
            OnPickerBought.Raise(data, offerId, bonuses);
        },
        [this] { OnPickerBoughtFailed.Raise(); });
}

// Compares the text with the name of each enumerator. The match is exact, so a difference in upper
// or lower case gives nullopt.
std::optional<BonusEffectType> PregameShopFeature::TryConvertEffectType(const std::string& effect) {
    std::optional<BonusEffectType> type;
    stage::ForEachEnumerator<BonusEffectType>([&](BonusEffectType known, std::string_view name) {
        if (name == effect) type = known;
    });
    if (!type) Debugger::LogError("[Feature][PregameShop] Invalid effect in BonusEffectType enum", effect);
    return type;
}

}  // namespace Engine
