#include "tests/game/promises.h"

#include <algorithm>
#include <cmath>
#include <regex>
#include <set>
#include <string_view>

#include "game/inventory/inventory_bingo_service.h"
#include "game/session/login_feature.h"
#include "practice/player.h"
#include "practice/trades.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"
#include "stage/widgets/strike_line.h"
#include "tests/game/game.h"

namespace Engine {

namespace {

// Seconds from a press until its command has arrived, if the network is fast. Commands that arrive later weren't caused
// by this press.
constexpr double UntilCommand = 0.04;

// The item that each icon stands for. A name that ends in a slash stands for all icons in that folder.
constexpr std::pair<std::string_view, const char*> Icons[] = {{"coin", "coins"}, {"icons/coins", "coins"},
    {"icons/credits", "bingoCredits"}, {"icons/gems", "gems"}, {"icons/power-ups", "powerups"},
    {"offers/stamp", "stamps"}, {"progression/loyalty/", "statusPoints"}};
constexpr const char* Money = "money";

// Commands that don't give exactly what the player reads beside the button.
constexpr std::string_view Surprises[] = {
    // The player doesn't know what is in a chest, on the reels, in a square or in a minigame.
    "ChestUnlock", "SlotMachineSpin", "TreasureIsland", "UsePowerup", "AbstractMinigameClaim", "RiskMinigameClaim",
    // The prize beside the button is for a whole set, which this command may not complete.
    "CollectibleTrade", "WildcardClaim", "AceClaim",
    // The car may pass several prizes.
    "CardMinigameProgress",
    // The player's bonus is added to the daily prizes, whose numbers may still be counting up.
    "DailyClaim", "GoldenSpinClaim",
    // The game sends the first two by itself. The bingo button promises no amount.
    "UserStateGet", "GameSummary", "bingo"};

bool IsPartSeen(const stage::Object& object) {
    const auto* const group = object.IsActive() ? object.Find<stage::CanvasGroup>() : nullptr;
    return object.IsActive() && (!group || group->Alpha() > 0);
}

// Visits the visible parts of the object. The object itself may have been hidden by the press.
void VisitParts(const stage::Object& object, const std::function<void(const stage::Object&)>& visit) {
    visit(object);
    for (std::size_t i = 0; i < object.ChildCount(); ++i)
        if (IsPartSeen(*object.Child(i))) VisitParts(*object.Child(i), visit);
}

// Returns the item that the icons in this place show. Empty if there are no icons, or if they show different items.
std::string ItemIn(const stage::Object& place) {
    std::string item;
    bool isClear = true;
    VisitParts(place, [&](const stage::Object& part) {
        const auto* const image = part.Find<stage::Image>();
        if (!image || !image->ShownSprite()) return;
        const std::string& name = image->ShownSprite()->AssetName();
        for (const auto& [icon, meaning] : Icons) {
            if (icon.ends_with('/') ? !name.starts_with(icon) : name != icon) continue;
            isClear &= item.empty() || item == meaning;
            item = meaning;
        }
    });
    return isClear ? item : "";
}

// Reads texts such as "250", "+300" and "12.5K". Money may be in the middle of a text.
std::optional<Promises::Amount> ReadAmount(const std::string& text) {
    static const std::regex Price(R"(\$(\d+)\.(\d\d))"), Number(R"([+×x]*(\d[\d,]*)(\.\d+)?([KMBT]?))");
    std::smatch parts;
    if (std::regex_search(text, parts, Price))
        return Promises::Amount{Money, std::stod(parts[1].str() + parts[2].str())};
    if (!std::regex_match(text, parts, Number)) return {};
    std::string digits = parts[1].str() + parts[2].str();
    std::erase(digits, ',');
    if (parts[3].length() == 0) return Promises::Amount{.Value = std::stod(digits)};
    const double unit = std::pow(1000, std::string_view("KMBT").find(parts[3].str()) + 1);
    const int places = std::max<int>(static_cast<int>(parts[2].length()) - 1, 0);
    return Promises::Amount{.Value = std::stod(digits) * unit, .Precision = unit / std::pow(10, places)};
}

bool IsStruckThrough(const stage::Object& text) {
    for (std::size_t i = 0; i < text.ChildCount(); ++i)
        if (text.Child(i)->IsActive() && text.Child(i)->Find<stage::StrikeLine>()) return true;
    return false;
}

// Returns the amounts in this place: prices in dollars, and numbers with an icon beside them. Nullopt if one of them
// belongs to another button.
std::optional<Promises::Amounts> ReadPlace(const stage::Object& place, const stage::Selectable& button) {
    constexpr int Near = 2;
    Promises::Amounts amounts;
    bool isOther = false;
    VisitParts(place, [&](const stage::Object& part) {
        const auto* const text = part.Find<stage::Text>();
        auto amount = text ? ReadAmount(text->VisibleText()) : std::nullopt;
        if (!amount || IsStruckThrough(part)) return;
        const stage::Object* around = &part;
        for (int up = 0; up <= Near && amount->Item.empty(); ++up) {
            amount->Item = ItemIn(*around);
            if (around == &place) break;
            around = around->Parent();
        }
        if (amount->Item.empty()) return;
        const auto* const owner = part.FindInParents<stage::Selectable>();
        isOther |= owner && owner != &button && owner->GetObject().IsChildOf(place);
        amounts.push_back(*amount);
    });
    if (isOther) return {};
    return amounts;
}

// Whether the object is one of several in a list, each with a prize of its own.
bool IsOneOfMany(const stage::Object& object) {
    const stage::Object& list = *object.Parent();
    for (std::size_t i = 0; i < list.ChildCount(); ++i)
        if (list.Child(i) != &object && list.Child(i)->IsActive() && list.Child(i)->Name() == object.Name())
            return true;
    return false;
}

// Reads the amounts in larger and larger areas around the button. Stops at the whole screen or list entry, or before an
// area that contains an amount of another button.
std::vector<Promises::Amounts> ReadAround(const stage::Ref<stage::Selectable>& button) {
    std::vector<Promises::Amounts> places;
    const stage::Object* place = button ? &button->GetObject() : nullptr;
    while (place && place->Parent() && !place->Find<stage::Canvas>() && !IsOneOfMany(*place)) {
        place = place->Parent();
        auto amounts = ReadPlace(*place, *button);
        if (!amounts) break;
        places.push_back(std::move(*amounts));
    }
    return places;
}

std::string Describe(const Promises::Amounts& amounts) {
    std::string all;
    for (const auto& amount : amounts)
        all += (all.empty() ? "" : ", ") + std::to_string(std::llround(amount.Value)) + " " + amount.Item;
    return all.empty() ? "nothing" : all;
}

bool IsAmong(const auto& beginnings, const std::string& name) {
    return std::ranges::any_of(beginnings, [&](std::string_view beginning) { return name.starts_with(beginning); });
}

// Whether this is the player of the running game. Tests may add others.
bool IsOwn(const practice::Player& player) {
    const Client* const client = Client::BaseInstance();
    return client && client->GetServiceResolver()->Has<InventoryBingoService>() &&
           Game::GetFeature<LoginFeature>()->UserId() == player.Id();
}

bool IsPrice(const std::string& item) {
    return item == "coins" || item == "bingoCredits" || item == "gems" || item == Money;
}
bool IsPrize(const std::string& item) {
    return item == "coins" || item == "bingoCredits" || item == "gems" || item == "powerups";
}

Promises::Amounts Only(const Promises::Amounts& amounts, const std::function<bool(const std::string& item)>& isMeant) {
    Promises::Amounts some;
    std::ranges::copy_if(amounts, std::back_inserter(some), isMeant, &Promises::Amount::Item);
    return some;
}

}  // namespace

bool Promises::Amount::Fits(std::int64_t amount) const {
    return std::abs(static_cast<double>(amount) - Value) <= std::max(Precision, 0.5);
}

Promises::Promises(practice::Server& server, std::function<void(const std::string& what)> complain)
    : _server(server),
      _complain(std::move(complain)),
      _inputs(stage::Get<stage::Input>().OnRead.Subscribe([this] { OnInput(); })) {}

Promises::~Promises() {
    if (_deal) Judge(*_deal);
    _server.Part<practice::Trades>().onTrade = {};
}

void Promises::OnInput() {
    if (_deal) Judge(*std::exchange(_deal, std::nullopt));
    for (const auto& change : stage::Get<stage::Input>().PointerChanges())
        if (change.phase == stage::TouchPhase::Began) OnPress(change.position);
}

void Promises::OnPress(stage::Vector2 place) {
    stage::Object* const touched = stage::Get<stage::Pointers>().ObjectAt(place);
    auto* const button = touched ? touched->FindInParents<stage::Selectable>() : nullptr;
    _former = std::exchange(_pressed, {.Widget = button, .PressedAt = _server.Now()});
    if (!button) return;
    _pressed.Name = button->GetObject().Path();
    // Read the price now: a free spin may change it in the same frame.
    _pressed.Read = ReadPlace(button->GetObject(), *button).value_or(Amounts());
    // Set the callback for each press, because the server forgets it when it restarts.
    _server.Part<practice::Trades>().onTrade = [this](const auto&... trade) { OnTrade(trade...); };
}

void Promises::OnTrade(const practice::Player& player, const std::string& item, std::int64_t amount) {
    if (_pressed.Name.empty() || _server.Now() > _pressed.PressedAt + UntilCommand || !IsOwn(player)) return;
    const std::string& command = _server.Part<practice::Trades>().command;
    if (!_deal) {
        for (Button* const button : {&_pressed, &_former}) button->Around = ReadAround(button->Widget);
        _deal = Deal{command, _pressed, _former};
    }
    if (_deal->Command != command) return;
    // Vouchers are worth money.
    const std::string kind = item == "voucherCents" ? Money : item.substr(0, item.find('/'));
    (amount < 0 ? _deal->Taken : _deal->Given)[kind] += std::abs(amount);
}

void Promises::Judge(const Deal& deal) const {
    JudgePrice(deal);
    JudgeExtras(deal);
    JudgePrize(deal);
}

void Promises::JudgePrice(const Deal& deal) const {
    for (const auto& [item, amount] : deal.Taken) {
        if (!IsPrice(item)) continue;
        const auto isMeant = [&](const std::string& shown) { return shown == item; };
        Amounts shown = Only(deal.Pressed.Read, isMeant);
        // In a popup that asks how to pay, the price is beside the button.
        for (const Amounts& place : deal.Pressed.Around)
            if (shown.empty() && item == Money) shown = Only(place, isMeant);
        if (shown.empty()) shown = Only(deal.Former.Read, isMeant);
        // Bingo cards may cost half of the visible price: a discount may have begun just before the press.
        const bool isDiscounted =
            deal.Command == "purchase_cards" && shown.size() == 1 && shown.front().Fits(2 * amount);
        if (!isDiscounted && (shown.size() != 1 || !shown.front().Fits(amount)))
            _complain(
                deal.Pressed.Name + " takes " + std::to_string(amount) + " " + item + ", but says " + Describe(shown));
    }
}

// Compares the stamps and status points that the player gets with the numbers on the button.
void Promises::JudgeExtras(const Deal& deal) const {
    for (const char* const item : {"stamps", "statusPoints"}) {
        const auto found = deal.Given.find(item);
        const auto isMeant = [&](const std::string& shown) { return shown == item; };
        Amounts shown = Only(deal.Pressed.Read, isMeant);
        if (shown.empty()) shown = Only(deal.Former.Read, isMeant);
        if (found != deal.Given.end() && shown.size() == 1 && !shown.front().Fits(found->second))
            _complain(deal.Pressed.Name + " brings " + std::to_string(found->second) + " " + item + ", but says " +
                      Describe(shown));
    }
}

// Returns the prize on the button or, if there is none, the nearest one around it. Leaves out the price.
Promises::Amounts Promises::FindPrize(const Button& button, const Sums& taken) {
    Amounts prize = Only(button.Read, [&](const std::string& item) { return IsPrize(item) && !taken.contains(item); });
    for (Amounts place : button.Around) {
        if (!prize.empty()) break;
        for (const Amount& price : button.Read)
            if (const auto same = std::ranges::find(place, price); same != place.end()) place.erase(same);
        prize = Only(place, IsPrize);
    }
    return prize;
}

void Promises::JudgePrize(const Deal& deal) const {
    Sums given;
    for (const auto& [item, amount] : deal.Given)
        if (IsPrize(item)) given[item] = amount;
    // "Claim all" also claims what is out of sight.
    if (given.empty() || IsAmong(Surprises, deal.Command) || deal.Pressed.Name.ends_with("/ClaimAll")) return;
    // This purchase boosts the island's bonus chest, which pays the visible prizes later.
    if (deal.Given.contains("treasureIslandBonusChestPaidRewardEntitlements")) return;
    // A wheel shows everything that it may pay. Its button shows only a price.
    const bool isWheel = deal.Command == "WheelSpin";
    Button pressed = deal.Pressed;
    if (isWheel) pressed.Read.clear();
    Amounts promised = FindPrize(pressed, deal.Taken);
    if (promised.empty() && deal.Taken.contains(Money)) promised = FindPrize(deal.Former, deal.Taken);
    if (promised.empty()) return;
    for (const Amount& part : promised)
        if (!isWheel) given.try_emplace(part.Item, 0);
    for (const auto& [item, amount] : given) {
        Amount sum{item}, most{item};
        bool isOne = false;
        for (const Amount& part : promised) {
            if (part.Item != item) continue;
            sum.Value += part.Value;
            sum.Precision += part.Precision;
            if (part.Value > most.Value) most = part;
            isOne |= part.Fits(amount);
        }
        // A pack may show a total, and below it the amounts that it consists of. Then the largest amount counts.
        if (!(isWheel ? isOne : sum.Fits(amount) || most.Fits(amount)))
            _complain(deal.Pressed.Name + " brings " + std::to_string(amount) + " " + item + ", but says " +
                      Describe(promised));
    }
}

}  // namespace Engine
