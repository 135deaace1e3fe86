/*
 * Sells extras for one round and applies them to the hand as soon as they are paid for.
 * OfferExtras adds the shop's limits and prices to the answer when cards are bought, so the hand
 * must already hold its cards and stake by then. SellExtra asks IsShopOpen first, then picks the
 * kind of sale by the room's shop. Each sale charges the player, records the purchase in
 * `hand.extras`, and then changes the cards and describes the result in the answer. `hand.extras`
 * is what limits further purchases, so a sale that didn't add to it could be repeated without end.
 */
#include "practice/rooms/pregame_shop.h"

#include <algorithm>
#include <numeric>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms/bombs.h"
#include "practice/rows.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPregameShopPurchase.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "protocol/sharedBonus.pb.h"

namespace practice {

namespace {

using pellavo::SharedBonus;

// The kinds of extras, as the catalogue names them.
constexpr std::string_view PickerShop = "picker", SerialShop = "serial", LuckyNumberShop = "luckyNumbers";
// The limits for serials and lucky numbers must not exceed the lengths of the price tables below,
// because the number of purchases or chosen numbers decides how far those tables are read.
constexpr int MostPicks = 2, MostSerials = 3, MostLuckyNumbers = 5;
constexpr int HighestNumber = 75;

// Prices for one card at stake 1. Extras win more with more cards and at a higher stake, so their prices rise
// accordingly. A spark is on a single card, so its price does not depend on the number of cards.
constexpr int SerialPrices[] = {25, 30, 35};
// Each entry is the price of one more number, not a total: three numbers cost 6 + 6 + 7 = 19.
constexpr int LuckyNumberPrices[] = {6, 6, 7, 8, 8};
constexpr int CoinsInAPurse = 50;

// `currency` is the plural name that Charge gets. The offers show the singular, which NameOfPrice
// makes from it.
constexpr struct {
    const char *id, *asset, *currency;
    int price;
} Pickers[] = {
    {"daubs", "PregameDaubs", "coins", 35},
    {"lucky", "PregameLucky", "coins", 35},
    {"treasure", "PregameTreasure", "coins", 35},
    {"payout", "PregamePayout", "bingoCredits", 1},
};

// Only prices in coins rise with the stake. In the room that also sells extras for credits, bingos pay more coins at a
// higher stake, but not more credits.
int PriceFor(const Hand& hand, int price, std::string_view currency = "coins") {
    // With two cards at stake 3, a price of 35 coins becomes 35 * 2 * 3 = 210, while 1 credit
    // becomes 2.
    return price * static_cast<int>(hand.cards.size()) * (currency == "coins" ? hand.tier : 1);
}

// The kind of extras that the room sells. Empty for most rooms.
std::string_view ShopOf(int roomId) { return RowOf(Catalogue().rooms(), roomId).pregameshop().type(); }

// Calls `add` only for cards that have a plain square, so the answer gets no empty bonus for a
// card without one. Square 0 means that there is none. Indexes start at 0, but card numbers start
// at 1.
template <class Add>
void FreeOnEachCard(Hand& hand, Chance& chance, Add add) {
    for (std::size_t i = 0; i < hand.cards.size(); ++i)
        if (const int square = hand.cards[i].PlainSquare(chance))
            CoverForFree(hand, static_cast<int>(i) + 1, square, *add(), chance);
}

// Puts all numbers into one bonus, with a nested bonus for each square that they cover. One number
// can cover squares on several cards. Squares that are already covered are skipped, so they don't
// trigger anything again.
void AddLuckyNumbers(Hand& hand, const std::vector<int>& numbers, SharedBonus& bonus, Chance& chance) {
    bonus.set_effect("luckyNumbers");
    for (const int number : numbers) {
        bonus.add_luckynumbers(number);
        for (std::size_t i = 0; i < hand.cards.size(); ++i)
            if (const int square = hand.cards[i].SquareOf(number); square && !hand.cards[i].IsCovered(square))
                CoverForFree(hand, static_cast<int>(i) + 1, square, *bonus.add_triggeredbonuses(), chance);
    }
}

// Draws lucky numbers. Exactly one of them is on a card that is chosen at random. If all numbers were random, the
// player might pay for nothing.
std::vector<int> RandomNumbers(const Hand& hand, std::size_t count, Chance& chance) {
    const PlayedCard& card = hand.cards[chance() % hand.cards.size()];
    // Begin with the number of a plain square, which is the one that is sure to be on this card.
    std::set<int> numbers{card.NumberAt(card.PlainSquare(chance))};
    // The set ignores a number that is drawn twice, and numbers on the chosen card are rejected,
    // so the loop runs until there are enough different ones. They may still be on the player's
    // other cards.
    while (numbers.size() < count)
        if (const int number = static_cast<int>(chance() % HighestNumber) + 1; !card.SquareOf(number))
            numbers.insert(number);
    // The set returns the numbers in ascending order, so their order doesn't reveal which one was
    // taken from the card.
    return {numbers.begin(), numbers.end()};
}

// The last branch handles "payout" without testing for it, because SellPick has already checked
// the id against `Pickers`. A new picker needs its own branch here, or it would double the payout.
void Pick(const std::string& id, Hand& hand, pellavo::PregameShopPurchaseResponse& answer, Chance& chance) {
    if (id == "daubs") {
        FreeOnEachCard(hand, chance, [&] { return answer.add_triggeredbonuses(); });
    } else if (id == "lucky") {
        AddLuckyNumbers(hand, RandomNumbers(hand, 3, chance), *answer.add_triggeredbonuses(), chance);
    } else if (id == "treasure") {
        for (std::size_t i = 0; i < hand.cards.size(); ++i) {
            const int square = hand.cards[i].PlainSquare(chance);
            if (!square) continue;
            auto& bonus = *answer.add_triggeredbonuses();
            bonus.set_effect("bonusSquares");
            *bonus.mutable_position() = PositionOf(hand.cards[i], static_cast<int>(i) + 1, square);
            bonus.mutable_secondarybonus()->set_effect("coins");
            bonus.mutable_secondarybonus()->set_amount(CoinsInAPurse * hand.tier);
            // The hand keeps the same amount that the answer announces, for example 50 * 3 = 150
            // coins at stake 3. Change both together.
            hand.cards[i].bonuses[square] = {"coins", CoinsInAPurse * hand.tier};
        }
    } else {
        answer.add_triggeredbonuses()->set_effect("doublePayout");
        hand.isPaidDouble = true;
    }
}

void SellPick(
    Player& player, Hand& hand, const std::string& id, pellavo::PregameShopPurchaseResponse& answer, Chance& chance) {
    const auto* const picker = std::ranges::find(Pickers, id, [](const auto& offer) { return offer.id; });
    // Both checks come before Charge, so an unknown id or a second purchase of the same picker
    // costs nothing.
    if (picker == std::end(Pickers) || hand.extras.contains(id)) throw Refusal{};
    *answer.mutable_removeditems() =
        Charge(player, {{picker->currency, PriceFor(hand, picker->price, picker->currency)}});
    hand.extras.insert(id);
    Pick(id, hand, answer, chance);
}

// Sells a spark. Each further spark costs more.
void SellSpark(Player& player, Hand& hand, pellavo::PregameShopPurchaseResponse& answer, Chance& chance) {
    // The number of sparks bought so far is the index of the next price. IsShopOpen keeps it below
    // the length of the table: at stake 2, the three sparks cost 50, 60 and 70 coins.
    const auto bought = hand.extras.size();
    *answer.mutable_removeditems() = Charge(player, {{"coins", SerialPrices[bought] * hand.tier}});
    // The keys are "0", "1" and "2". They only have to differ, so that the set grows with each
    // purchase.
    hand.extras.insert(std::to_string(bought));
    const int cardNumber = static_cast<int>(chance() % hand.cards.size()) + 1;
    PlayedCard& card = *hand.FindCard(cardNumber);
    const int square = card.PlainSquare(chance);
    if (!square) return;
    auto& bonus = *answer.add_triggeredbonuses();
    bonus.set_effect("bonusSquares");
    bonus.set_assetname("PregameSparks");
    *bonus.mutable_position() = PositionOf(card, cardNumber, square);
    card.bonuses[square] = {"bonusSquares", 0};
}

void SellLuckyNumbers(Player& player, Hand& hand, const pellavo::PregameShopPurchaseRequest& request,
    pellavo::PregameShopPurchaseResponse& answer, Chance& chance) {
    // The set is sorted and has no duplicates. Its first and last elements are therefore enough to
    // check the range, and the price counts only different numbers: 5, 5 and 9 are charged as two.
    const std::set<int> numbers(request.luckynumbers().begin(), request.luckynumbers().end());
    const bool isValid = !numbers.empty() && numbers.size() <= MostLuckyNumbers && *numbers.begin() >= 1 &&
                         *numbers.rbegin() <= HighestNumber;
    if (!isValid) throw Refusal{};
    // Adds up the first entries of the table. Three numbers for two cards at stake 2 cost 19 * 2 *
    // 2 = 76 coins.
    const int price = std::accumulate(LuckyNumberPrices, LuckyNumberPrices + numbers.size(), 0);
    *answer.mutable_removeditems() = Charge(player, {{"coins", PriceFor(hand, price)}});
    // A single entry closes this shop, however many numbers were bought, because IsShopOpen wants
    // the set to be empty.
    hand.extras.insert("numbers");
    AddLuckyNumbers(
        hand, {request.luckynumbers().begin(), request.luckynumbers().end()}, *answer.add_triggeredbonuses(), chance);
}

// The name of a currency in a price, which is the singular: "coin".
std::string NameOfPrice(std::string_view currency) { return std::string(currency.substr(0, currency.size() - 1)); }

}  // namespace

void OfferExtras(int roomId, Hand& hand, pellavo::PurchaseCardsResponse& answer, Chance& chance) {
    const std::string_view kind = ShopOf(roomId);
    if (kind.empty()) return;
    auto& shop = *answer.mutable_pregameshop();
    shop.set_type(std::string(kind));
    shop.set_pricecurrency(NameOfPrice("coins"));
    if (kind == PickerShop) {
        shop.set_maxpicks(MostPicks);
        for (const auto& picker : Pickers) {
            auto& offer = *shop.add_offers();
            offer.set_id(picker.id);
            offer.set_assetname(picker.asset);
            offer.set_pricecurrency(NameOfPrice(picker.currency));
            offer.set_priceamount(PriceFor(hand, picker.price, picker.currency));
        }
        // Add a free daub on the first card.
        hand.hasComplementaryBonuses = true;
        auto& present = *answer.add_complementarybonuses();
        present.set_assetname("PregameDaubs");
        if (const int square = hand.cards[0].PlainSquare(chance)) CoverForFree(hand, 1, square, present, chance);
    } else if (kind == SerialShop) {
        shop.set_assetname("PregameSparks");
        shop.set_maxpicks(MostSerials);
        // As in SellSpark, the number of cards doesn't matter here.
        for (const int price : SerialPrices) shop.add_priceamounts(price * hand.tier);
    } else {
        shop.set_maxpicks(MostLuckyNumbers);
        // These are prices for each further number. PriceFor only multiplies, so their sum is
        // exactly what SellLuckyNumbers charges.
        for (const int price : LuckyNumberPrices) shop.add_priceamounts(PriceFor(hand, price));
    }
}

// Lucky numbers are sold in one purchase, the other kinds one at a time up to their limit. The
// free daub of the picker shop isn't in `hand.extras`, so it doesn't use up a pick.
bool IsShopOpen(int roomId, const Hand& hand) {
    const std::string_view kind = ShopOf(roomId);
    if (kind == LuckyNumberShop) return hand.extras.empty();
    return !kind.empty() && std::ssize(hand.extras) < (kind == PickerShop ? MostPicks : MostSerials);
}

void SellExtra(Player& player, int roomId, Hand& hand, const pellavo::PregameShopPurchaseRequest& request,
    pellavo::PregameShopPurchaseResponse& answer, Chance& chance) {
    // This must come before the sales: SellSpark reads its price table without checking the index
    // itself.
    if (!IsShopOpen(roomId, hand)) throw Refusal{};
    const std::string_view kind = ShopOf(roomId);
    if (kind == PickerShop) SellPick(player, hand, request.offerid(), answer, chance);
    else if (kind == SerialShop) SellSpark(player, hand, answer, chance);
    else SellLuckyNumbers(player, hand, request, answer, chance);
}

}  // namespace practice
