/*
 * Keeps what a player owns as a map from item names to amounts plus a list of timed boosters, and
 * moves items in and out of it as bundles. Charge and Grant both end in Deposit, which adds signed
 * amounts to the map; Grant also runs the steps that features have registered, before and after.
 * Bundles are read through protobuf reflection, so the field names of the messages double as item
 * names. Wallets are reached through Open, because the first access has to put in the starting
 * items.
 */
#include "practice/wallet.h"

#include "practice/clock.h"
#include "practice/features/chests.h"
#include "practice/features/mail.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/surprises.h"
#include "practice/trades.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using pellavo::ArtifactsContainer;
using pellavo::CurrenciesContainer;

constexpr int TooLittle = 3;

// What new players start with.
const pellavo::Items& WelcomeItems() {
    static const pellavo::Items items = [] {
        pellavo::Items all = MakeItems({
            {"coins", 20'000},
            {"bingoCredits", 30},
            {"gems", 10},
            {"dailyCoins", 1000},
            {"dailyBingoCredits", 3},
            {"accomplishmentPoints", 10},
            {"goldenSpinTokens", 1},
            {"voucherCents", 200},
            {"aces", 1},
            {"wheels/low", 2},
            {"wheels/high", 1},
            {"chests/oak", 2},
            {"collectibles/101101", 2},
            {"carAvatars/tin_runabout", 1},
            {"profilePictures/ball_sailor", 1},
            {"minigameTokens/shell", 20},
        });
        // MergeFrom appends to repeated fields, so each round adds one more entry to the same list
        // of power-ups instead of replacing it.
        for (int powerUp = 1; powerUp <= KindsOfPowerUps; ++powerUp)
            all.MergeFrom(MakeItems({{"powerups/" + std::to_string(powerUp), 2}}));
        return all;
    }();
    return items;
}

// Items that the player's state lists together, because it has no field for each of them. `type` is their name in that
// list, `item` their name in bundles.
struct InventoryType {
    const char* type;
    const char* item;
};
// The order here is the order of the entries in the client's inventory list.
constexpr InventoryType InventoryTypes[] = {
    {"carAvatar", "carAvatars"},
    {"carAddon", "carAddons"},
    {"minigameToken", "minigameTokens"},
    {"squareMinigameRewardProgress", "squareMinigameRewardProgress"},
    {"gem", "gems"},
    {"profilePicture", "profilePictures"},
    {"accomplishmentPoint", "accomplishmentPoints"},
    {"goldenSpinToken", "goldenSpinTokens"},
    {"treasureIslandKey", "treasureIslandKeys"},
    {"treasureIslandKeyFragment", "treasureIslandKeyFragments"},
    {"treasureIslandBonusChestPaidRewardEntitlement", "treasureIslandBonusChestPaidRewardEntitlements"},
    {"voucherCent", "voucherCents"},
    {"ace", "aces"},
    {"chest", "chests"},
    {"wildcard", "wildcards"},
};

// ListFields reports only the fields that are set, so kinds that a bundle doesn't mention cost
// nothing. The field's name is passed on as the item's name.
template <class TSide, class TVisitor>
void VisitSide(const TSide& side, const TVisitor& visit) {
    std::vector<const FieldDescriptor*> kinds;
    side.GetReflection()->ListFields(side, &kinds);
    for (const FieldDescriptor* kind : kinds) visit(kind->name(), side.GetReflection()->GetMessage(side, kind));
}

// Calls visit(item, amount) for each item in the bundle, but not for those in its packages.
template <class TVisitor>
void VisitAmounts(const pellavo::Items& items, const TVisitor& visit) {
    const auto& container = items.container();
    VisitSide(container.currencies(), [&](const std::string& name, const Message& kind) {
        // The cast relies on every field of the currencies message being a CurrencyContainer, as
        // the one below relies on ArtifactContainer. A field of another type would need its own
        // case here.
        for (const auto& entry : static_cast<const pellavo::CurrencyContainer&>(kind).data())
            visit(name, entry.amount());
    });
    VisitSide(container.artifacts(), [&](const std::string& name, const Message& kind) {
        for (const auto& entry : static_cast<const pellavo::ArtifactContainer&>(kind).data())
            visit(name + "/" + entry.id(), entry.amount());
    });
    // These cards carry no amount, so each one counts as 1.
    for (const auto& card : container.unlockedglobalcollectibles().data()) visit("globalCollectibles/" + card.hri(), 1);
}

// Calls visit(bundle) for the bundle itself and for each bundle inside its packages.
template <class TVisitor>
void VisitBundles(pellavo::Items& items, const TVisitor& visit) {
    // The bundle comes before its packages, and the packages are looked up only afterwards.
    // Packages that `visit` puts into the bundle are therefore visited too.
    visit(items);
    const auto visitAll = [&](pellavo::PackageContainer& packages) {
        for (auto& package : *packages.mutable_data()) VisitBundles(*package.mutable_items(), visit);
    };
    // Ask with has_ first: calling mutable_ on an absent field would create it, and the bundle
    // that goes into the answer would gain empty containers.
    if (items.container().has_unlockedchests()) visitAll(*items.mutable_container()->mutable_unlockedchests());
    if (items.container().has_unlockedrandompackages())
        visitAll(*items.mutable_container()->mutable_unlockedrandompackages());
}

// Finds the entry with the same id and variant, or appends a blank one. A blank entry has neither
// id nor variant yet, so the caller must assign the whole booster to it.
pellavo::ItemTimedBooster& SameBooster(Wallet& wallet, const pellavo::ItemTimedBooster& booster) {
    for (auto& held : *wallet.mutable_boosters())
        if (held.id() == booster.id() && held.variant() == booster.variant()) return held;
    return *wallet.add_boosters();
}

void Deposit(Wallet& wallet, const pellavo::Items& items) {
    auto& held = *wallet.mutable_held();
    VisitAmounts(items, [&](const std::string& item, std::int64_t amount) {
        // An item that isn't in the map starts at 0. Entries that drop to 0 or below are erased,
        // so the map holds only positive amounts: 5 aces and a deposit of -5 leave no entry at
        // all.
        if ((held[item] += amount) <= 0) held.erase(item);
    });
}

// Passes on the signed amounts, negative for a price and positive for a reward. Packages are not
// followed, so Grant calls this once for each nested bundle.
void Report(const Player& player, const pellavo::Items& items) {
    const Trades& trades = player.GetServer().Part<Trades>();
    VisitAmounts(items, [&](const std::string& item, std::int64_t amount) { trades.Report(player, item, amount); });
}

// Adds the minutes of new boosters to those that are running already. A booster with a fixed end never shortens one
// that runs longer.
void DepositBoosters(Wallet& wallet, pellavo::Items& items, std::int64_t now) {
    if (!items.container().has_timedboosters()) return;
    for (auto& booster : *items.mutable_container()->mutable_timedboosters()->mutable_data()) {
        auto& held = SameBooster(wallet, booster);
        // A booster that has run out, or a blank entry whose end is 0, starts from now. One that
        // still runs is extended from its end.
        const std::int64_t begin = std::max(held.expiresat(), now);
        // Times are in milliseconds. If the held booster ends at 1,600,000 and now is 1,000,000,
        // 10 more minutes give 1,600,000 + 600,000 = 2,200,000. With an amount of 0, the later of
        // the fixed end and the current end remains. The result is written into the bundle as
        // well, so the answer that Grant returns shows the real end.
        booster.set_expiresat(std::max(
            booster.expiresat(), begin + std::chrono::milliseconds(std::chrono::minutes(booster.amount())).count()));
        held = booster;
    }
}

Wallet& Open(Player& player) {
    Wallet& wallet = player.Change<Wallet>();
    // The flag, not an empty map, marks a new wallet. A player who has spent everything doesn't
    // get the welcome items again.
    if (!wallet.isopen()) {
        wallet.set_isopen(true);
        // Deposits directly instead of through Grant, so neither the registered steps nor Report
        // run for these items.
        Deposit(wallet, WelcomeItems());
    }
    return wallet;
}

struct Rule {
    std::string kind;
    Granting::Steps steps;
};

// The list is created on first use, because Granting objects may be defined at namespace scope in
// other source files, and the order in which those are initialized isn't fixed.
std::vector<Rule>& AllGranting() {
    static std::vector<Rule> rules;
    return rules;
}

// Looks for the kind as a field of the container itself, then of its currencies, then of its
// artifacts. A field that is set but has an empty `data` list doesn't count as holding the kind.
bool Holds(const pellavo::Items& items, const std::string& kind) {
    const auto& container = items.container();
    for (const Message* const side :
        std::initializer_list<const Message*>{&container, &container.currencies(), &container.artifacts()}) {
        const FieldDescriptor* const field = side->GetDescriptor()->FindFieldByName(kind);
        if (!field || !side->GetReflection()->HasField(*side, field)) continue;
        const Message& list = side->GetReflection()->GetMessage(*side, field);
        if (list.GetReflection()->FieldSize(list, list.GetDescriptor()->FindFieldByName("data")) > 0) return true;
    }
    return false;
}

// Calls visit(id, amount) for everything of one kind that the player holds. Kinds without ids have one entry with an
// empty id.
template <class TVisitor>
void VisitHeld(const Wallet& wallet, const std::string& kind, const TVisitor& visit) {
    // Protobuf maps have no defined order, so sort a copy to give the client a stable list. The
    // order is that of strings: "powerups/10" comes before "powerups/2".
    const std::map<std::string, std::int64_t> sorted(wallet.held().begin(), wallet.held().end());
    // Comparing with the slash included keeps apart kinds of which one name begins with the other.
    // "powerups/3" is visited with the id "3".
    for (const auto& [item, amount] : sorted)
        if (item == kind) visit(std::string(), amount);
        else if (item.starts_with(kind + "/")) visit(item.substr(kind.size() + 1), amount);
}

// Balances are 64 bits wide, but most counts in the state are ints. An amount of 3,000,000,000 is
// shown as 2,147,483,647 instead of wrapping to a negative number.
int Clamp(std::int64_t amount) { return static_cast<int>(std::clamp<std::int64_t>(amount, 0, INT32_MAX)); }

void DescribeBalances(Player& player, pellavo::UserStateGetBeforeResponse& state) {
    auto& info = *state.mutable_base_info();
    info.set_coins(Held(player, "coins"));
    info.set_bingo_credits(Clamp(Held(player, "bingoCredits")));
    info.set_daily_coins(Clamp(Held(player, "dailyCoins")));
    info.set_daily_bingo_credits(Clamp(Held(player, "dailyBingoCredits")));
    info.set_wheel_low_stakes_credits(Clamp(Held(player, "wheels/low")));
    info.set_wheel_high_stakes_credits(Clamp(Held(player, "wheels/high")));
}

void DescribeCountedItems(const Wallet& wallet, pellavo::UserStateGetBeforeResponse& state) {
    // Each list is cleared before it is filled, so describing the same state twice doesn't double
    // the entries.
    state.clear_powerups();
    VisitHeld(wallet, "powerups", [&](const std::string& id, std::int64_t amount) {
        auto& powerUp = *state.add_powerups();
        // std::stoi throws if the id isn't a number, so ids of power-ups and collectibles must be
        // numeric.
        powerUp.set_powerup_id(std::stoi(id));
        powerUp.set_count(Clamp(amount));
    });
    state.clear_collectibles();
    VisitHeld(wallet, "collectibles", [&](const std::string& id, std::int64_t amount) {
        auto& collectible = *state.add_collectibles();
        collectible.set_collectible_id(std::stoi(id));
        collectible.set_count(Clamp(amount));
    });
    state.clear_inventory();
    // Every type gets an entry, even when the player has nothing of it; its list of varieties is
    // then empty.
    for (const auto& [type, item] : InventoryTypes) {
        auto& entry = *state.add_inventory();
        entry.set_type(type);
        VisitHeld(wallet, item, [&](const std::string& id, std::int64_t amount) {
            auto& variety = *entry.add_varieties();
            variety.set_id(id);
            variety.set_count(Clamp(amount));
        });
        // Put the best chests first.
        if (type == std::string_view("chest"))
            std::sort(entry.mutable_varieties()->begin(), entry.mutable_varieties()->end(),
                [](const auto& a, const auto& b) { return RankOfChest(a.id()) > RankOfChest(b.id()); });
    }
}

void DescribeBoosters(const Wallet& wallet, std::int64_t now, pellavo::UserStateGetBeforeResponse& state) {
    state.clear_timedboosters();
    for (const auto& booster : wallet.boosters()) {
        // Boosters that have run out stay in the wallet, where SameBooster finds their entry
        // again, so they have to be left out here.
        if (booster.expiresat() <= now) continue;
        auto& running = *state.add_timedboosters();
        running.set_id(booster.id());
        running.set_variety(booster.variant());
        running.set_charges(booster.charges());
        running.set_expiresat(booster.expiresat());
    }
}

}  // namespace

// Builds one list entry per pair. {"powerups/3", 2} becomes an entry with id "3" and amount 2 in
// the `powerups` field of the artifacts, while {"coins", 500} becomes an entry without id in the
// `coins` field of the currencies. Negative amounts are kept, which Charge uses.
pellavo::Items MakeItems(Amounts amounts) {
    pellavo::Items bundle;
    auto& currencies = *bundle.mutable_container()->mutable_currencies();
    auto& artifacts = *bundle.mutable_container()->mutable_artifacts();
    for (const auto& [item, amount] : amounts) {
        const std::size_t slash = item.find('/');
        const bool hasId = slash != std::string::npos;
        Message& side = hasId ? static_cast<Message&>(artifacts) : currencies;
        // Without a slash, `slash` is npos and substr returns the whole name.
        const FieldDescriptor* const kind = side.GetDescriptor()->FindFieldByName(item.substr(0, slash));
        if (!kind) throw std::invalid_argument("there is no item \"" + item + "\" that players can own");
        // Skipped only after the name has been checked, so a misspelled item throws even if its
        // amount happens to be 0.
        if (amount == 0) continue;
        Message& list = *side.GetReflection()->MutableMessage(&side, kind);
        if (hasId) {
            auto& entry = *static_cast<pellavo::ArtifactContainer&>(list).add_data();
            entry.set_id(item.substr(slash + 1));
            entry.set_amount(amount);
        } else {
            static_cast<pellavo::CurrencyContainer&>(list).add_data()->set_amount(amount);
        }
    }
    return bundle;
}

pellavo::Items SomePowerUps(Player& player, int count) {
    std::map<unsigned, int> kinds;
    // Count by kind first, so that each kind appears once in the bundle: drawing 4, 9 and 4 gives
    // two of kind 4 and one of kind 9.
    for (int i = 0; i < count; ++i) ++kinds[1 + player.GetServer().Random() % KindsOfPowerUps];
    pellavo::Items powerUps;
    for (const auto& [kind, number] : kinds)
        powerUps.MergeFrom(MakeItems({{"powerups/" + std::to_string(kind), number}}));
    return powerUps;
}

std::int64_t Held(Player& player, const std::string& item) {
    const auto& held = Open(player).held();
    const auto found = held.find(item);
    // A missing entry means 0, because Deposit erases amounts that are used up.
    return found == held.end() ? 0 : found->second;
}

bool HasBooster(Player& player, const std::string& id, const std::string& variant) {
    const auto& boosters = Open(player).boosters();
    return std::any_of(boosters.begin(), boosters.end(), [&, now = Now(player)](const auto& booster) {
        return booster.id() == id && booster.variant() == variant && booster.expiresat() > now;
    });
}

// Works in two passes: the loop checks every item and builds the negative bundle, and only then
// does the wallet change. A refusal thrown halfway through the loop leaves the balances as they
// were. Only plain amounts count as a price; boosters and packages in it are ignored.
pellavo::Items Charge(Player& player, const pellavo::Items& price) {
    std::map<std::string, std::int64_t> sums;
    // Add up repeated items before comparing. Two entries of 5 aces need 10 aces, whereas checking
    // them one by one would accept a player with 5.
    VisitAmounts(price, [&](const std::string& item, std::int64_t amount) { sums[item] += std::abs(amount); });
    pellavo::Items taken;
    for (const auto& [item, amount] : sums) {
        if (Held(player, item) < amount) throw Refusal{TooLittle};
        taken.MergeFrom(MakeItems({{item, -amount}}));
    }
    Deposit(Open(player), taken);
    Report(player, taken);
    // Comes after the deposit, when the balance already lacks the price.
    HelpIfPoor(player);
    return taken;
}
pellavo::Items Charge(Player& player, Amounts price) { return Charge(player, MakeItems(price)); }

// Runs in three stages: the Before steps of all rules, then the deposits for the bundle and its
// packages, then the After steps. Since `items` is a copy, the Before steps can change it freely,
// and the changed copy is what gets deposited and returned.
pellavo::Items Grant(Player& player, pellavo::Items items) {
    std::vector<void (*)(Player&)> after;
    // Rules run in the order of their registration. A rule sees what the Before steps of earlier
    // rules have added, but not what later ones add.
    for (const auto& [kind, steps] : AllGranting()) {
        bool isThere = false;
        VisitBundles(items, [&](pellavo::Items& bundle) {
            if (steps.Before && Holds(bundle, kind)) steps.Before(player, bundle);
            // Checked again after Before has run, since that step may have removed or added the
            // kind. After runs only if some bundle still holds it.
            isThere |= Holds(bundle, kind);
        });
        if (isThere && steps.After) after.push_back(steps.After);
    }
    // Boosters come last and get their final end time written into `bundle`, which is part of the
    // returned `items`.
    VisitBundles(items, [&player, &wallet = Open(player), now = Now(player)](pellavo::Items& bundle) {
        Deposit(wallet, bundle);
        Report(player, bundle);
        DepositBoosters(wallet, bundle, now);
    });
    for (const auto step : after) step(player);
    return items;
}
pellavo::Items Grant(Player& player, Amounts amounts) { return Grant(player, MakeItems(amounts)); }

// Rules defined in different source files have no guaranteed order, so one feature's steps mustn't
// count on running before another's.
Granting::Granting(const char* kind, Steps steps) { AllGranting().push_back({kind, steps}); }

// A tier below 1 counts as 1, so coins are never wiped out. At tier 3, 500 coins become 1,500.
// Coins inside packages are not multiplied.
pellavo::Items AtTier(int levelTier, pellavo::Items items) {
    if (items.container().currencies().has_coins())
        for (auto& entry : *items.mutable_container()->mutable_currencies()->mutable_coins()->mutable_data())
            entry.set_amount(entry.amount() * std::max(levelTier, 1));
    return items;
}
pellavo::Items AtTier(Player& player, pellavo::Items items) { return AtTier(LevelTierOf(player), std::move(items)); }
pellavo::Items AtTier(Player& player, Amounts amounts) { return AtTier(player, MakeItems(amounts)); }

void TakeOver(Player& from, Player& to) {
    // Works on a copy, so the amounts stay fixed while the other wallet is opened and changed. The
    // source keeps its items, so a second call would add them again.
    const Wallet owned = Open(from);
    Wallet& wallet = Open(to);
    for (const auto& [item, amount] : owned.held()) {
        std::int64_t& held = (*wallet.mutable_held())[item];
        // Keep the larger number of each achievement, and of the coins and credits that the player gets each day. Add
        // up everything else.
        const bool isOne = item.starts_with("achievements/") || item.starts_with("daily");
        // Two untouched new wallets end up with 20,000 + 20,000 = 40,000 coins, but with max(1000,
        // 1000) = 1000 daily coins.
        held = isOne ? std::max<std::int64_t>(held, amount) : held + amount;
    }
    for (const auto& booster : owned.boosters()) {
        auto& held = SameBooster(wallet, booster);
        // Add up the minutes, as if one player had collected them. If both boosters have a fixed end, the later one
        // counts.
        const std::int64_t now = Now(to), left = std::max<std::int64_t>(booster.expiresat() - now, 0);
        // With 10 minutes left on the held booster and 20 on the other, the sum ends 30 minutes
        // from now. A booster that has run out adds 0.
        const auto end = booster.amount() > 0 ? std::max(held.expiresat(), now) + left
                                              : std::max(held.expiresat(), booster.expiresat());
        // Computed before the assignment below, which overwrites the held end and charges.
        const int charges = held.charges() + booster.charges();
        held = booster;
        held.set_expiresat(end);
        held.set_charges(charges);
    }
}

void DescribeOwnedItems(Player& player, pellavo::UserStateGetBeforeResponse& state) {
    // Has to come first, so that the lists filled below already include what the happy hour
    // brings.
    Grant(player, HappyHourFor(player));
    const Wallet& wallet = Open(player);
    DescribeBalances(player, state);
    DescribeCountedItems(wallet, state);
    DescribeBoosters(wallet, Now(player), state);
}

}  // namespace practice
