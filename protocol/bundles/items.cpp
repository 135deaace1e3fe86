/*
 * Calculates with protobuf reward bundles: adds, subtracts, multiplies, joins and aggregates them.
 * Two tables say which operation covers which currency or artifact field, and ForEachKind walks
 * them, so the operations reach these fields by reflection instead of naming each one. Find reads
 * a field without creating it and Make creates it, so the order of these two calls matters
 * throughout. The public operators check for a container, copy a bundle and change the copy, while
 * Aggregate changes its argument in place. Cards and timed boosters aren't in the tables and are
 * handled separately in each operation that includes them.
 */
#include "protocol/bundles/items.h"

#include <limits>
#include <stdexcept>

#include "protocol/sharedPackagesAndItems.pb.h"

namespace pellavo {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::RepeatedPtrField;

// The operations that apply to a kind of item. All other operations ignore that kind.
enum Covers : unsigned {
    InAny = 1,
    InOperators = 2,
    InAggregate = 4,
    // Left out of InAll, because a kind is merged either by id (InAggregate) or into one entry
    // (this bit). A row with both bits would go through both merges.
    InAggregateAsOne = 8,
    InAmountMultiply = 16,
    InJoin = 32,
    InAll = InAny | InOperators | InAggregate | InAmountMultiply | InJoin,
};

struct KindRow {
    // The protobuf field number within the container class that the table belongs to. Numbers from
    // the other container would select a wrong field or none.
    int field;
    // A combination of Covers bits. An operation whose bit is absent skips the field entirely.
    unsigned covers;
};

// Some kinds lack some of the operations. These are rules of the game, not oversights.
constexpr KindRow currencyKinds[] = {
    {CurrenciesContainer::kCoinsFieldNumber, InAll},
    {CurrenciesContainer::kBingoCreditsFieldNumber, InAll},
    {CurrenciesContainer::kTrophiesFieldNumber, InAll},
    {CurrenciesContainer::kGoldenSpinTokensFieldNumber, InAll},
    {CurrenciesContainer::kGoldenSpinStampTokensFieldNumber, InAll},
    {CurrenciesContainer::kLobbyMiniGameCreditsFieldNumber, InAll},
    {CurrenciesContainer::kMiniGameCreditsFieldNumber, InAll},
    {CurrenciesContainer::kPiggyBankTokensFieldNumber, InAll},
    {CurrenciesContainer::kXpFieldNumber, InAll},
    {CurrenciesContainer::kGemsFieldNumber, InAll},
    {CurrenciesContainer::kAccomplishmentPointsFieldNumber, InAll},
    {CurrenciesContainer::kDailyBingoCreditsFieldNumber, InAll},
    {CurrenciesContainer::kDailyCoinsFieldNumber, InAll},
    {CurrenciesContainer::kVoucherCentsFieldNumber, InAggregate | InAmountMultiply | InJoin},
    {CurrenciesContainer::kAcesFieldNumber, InAll},
    {CurrenciesContainer::kWildcardsFieldNumber, InAll},
    {CurrenciesContainer::kMegaRewardTokensFieldNumber, InJoin},
    {CurrenciesContainer::kHighwayPassPointsFieldNumber, InAggregate | InAmountMultiply | InJoin},
    {CurrenciesContainer::kTreasureIslandKeyFragmentsFieldNumber, InAny | InOperators | InAggregate},
    {CurrenciesContainer::kTreasureIslandKeysFieldNumber, InAny | InOperators | InAggregate},
    {CurrenciesContainer::kTreasureIslandBonusChestPaidRewardEntitlementsFieldNumber,
        InAny | InOperators | InAggregate},
};

// Powerups and powerup ranks have InAggregateAsOne in place of InAggregate, so they spell out
// their bits instead of using InAll.
constexpr KindRow artifactKinds[] = {
    {ArtifactsContainer::kPowerupsFieldNumber, InAny | InAggregateAsOne | InAmountMultiply | InJoin},
    {ArtifactsContainer::kScratchCardsFieldNumber, InAll},
    {ArtifactsContainer::kFreeRoundsFieldNumber, InAll},
    {ArtifactsContainer::kCollectiblesFieldNumber, InAll},
    {ArtifactsContainer::kAchievementsFieldNumber, InAll},
    {ArtifactsContainer::kPowerupRanksFieldNumber, InAny | InOperators | InAggregateAsOne | InAmountMultiply | InJoin},
    {ArtifactsContainer::kMinigameTokensFieldNumber, InAll},
    {ArtifactsContainer::kMmgBonusesFieldNumber, InAll},
    {ArtifactsContainer::kRpgSequenceTokensFieldNumber, InAll},
    {ArtifactsContainer::kHighwayPassTokensFieldNumber, InAll},
    {ArtifactsContainer::kHighwayPassPointsFieldNumber, InAny | InOperators | InAggregate | InJoin},
    {ArtifactsContainer::kProfilePicturesFieldNumber, InAll},
    {ArtifactsContainer::kWheelsFieldNumber, InAll},
    {ArtifactsContainer::kCarAvatarsFieldNumber, InAll},
    {ArtifactsContainer::kCarAddonsFieldNumber, InAll},
    {ArtifactsContainer::kSquareMinigameRewardProgressFieldNumber, InAll},
    {ArtifactsContainer::kGlobalCollectiblesFieldNumber, InJoin},
    {ArtifactsContainer::kChestsFieldNumber, InAny | InOperators | InJoin},
    {ArtifactsContainer::kWildcardsFieldNumber, InAny | InOperators | InJoin},
    {ArtifactsContainer::kPremiumHighwayPassTokensFieldNumber, InAny | InOperators | InJoin},
};

// The table of kinds for one side of a bundle: currencies or artifacts.
template <class TSide>
struct Kinds;

template <>
struct Kinds<CurrenciesContainer> {
    using Kind = CurrencyContainer;
    static constexpr std::span<const KindRow> rows = currencyKinds;
};

template <>
struct Kinds<ArtifactsContainer> {
    using Kind = ArtifactContainer;
    static constexpr std::span<const KindRow> rows = artifactKinds;
};

// Visits the fields in table order, whether or not a bundle has them set. A row matches if it
// shares at least one bit with `covers`; callers pass a single operation.
template <class TSide, class TVisitor>
void ForEachKind(unsigned covers, const TVisitor& visit) {
    for (const KindRow& row : Kinds<TSide>::rows)
        if (row.covers & covers) visit(TSide::descriptor()->FindFieldByNumber(row.field));
}

// Returns null if the field isn't set. A field that is set but has no entries still gives a
// pointer, so callers that need entries must also check data().
template <class TSide>
const typename Kinds<TSide>::Kind* Find(const TSide& side, const FieldDescriptor* kind) {
    if (!TSide::GetReflection()->HasField(side, kind)) return nullptr;
    // The cast holds only while each field in the table is a single message of type Kind. Check
    // this when adding a row.
    return static_cast<const typename Kinds<TSide>::Kind*>(&TSide::GetReflection()->GetMessage(side, kind));
}

// Creates the field if it isn't set. Call Find first wherever the difference between absent and
// empty matters.
template <class TSide>
typename Kinds<TSide>::Kind& Make(TSide& side, const FieldDescriptor* kind) {
    return static_cast<typename Kinds<TSide>::Kind&>(*TSide::GetReflection()->MutableMessage(&side, kind));
}

// Passes each kind that `side` contains to `change`, except for those that the operation ignores. `side` is the
// bundle's currencies or its artifacts.
template <class TSide, class TChange>
void ChangeKinds(TSide& side, unsigned covers, const TChange& change) {
    ForEachKind<TSide>(covers, [&](const FieldDescriptor* kind) {
        // Make alone would add an empty kind for each row that the bundle lacks.
        if (Find(side, kind)) change(Make(side, kind));
    });
}

// Removes kinds without entries, which the operators must not leave behind.
template <class TSide>
void DropEmptyKinds(TSide& side) {
    // Limited to the kinds that the operators cover, so an empty kind outside their reach, such as
    // voucher cents, stays as it is.
    ForEachKind<TSide>(InOperators, [&](const FieldDescriptor* kind) {
        const auto* found = Find(side, kind);
        if (found && found->data().empty()) TSide::GetReflection()->ClearField(&side, kind);
    });
}

enum class Operation { Sum, Difference, Product };

// The result is the low 64 bits in two's complement, which is also right for negative amounts: -3
// times 2 gives -6. The largest value plus 1 gives the smallest.
std::int64_t Apply(Operation operation, std::int64_t left, std::int64_t right) {
    // Unsigned arithmetic wraps where signed overflow would be undefined.
    const auto a = static_cast<std::uint64_t>(left), b = static_cast<std::uint64_t>(right);
    switch (operation) {
        case Operation::Sum: return static_cast<std::int64_t>(a + b);
        case Operation::Difference: return static_cast<std::int64_t>(a - b);
        case Operation::Product: return static_cast<std::int64_t>(a * b);
    }
    // Reached only with a value outside the enumeration; the left amount then stays unchanged.
    return left;
}

// Truncates and limits instead of wrapping as Apply does: 7 times 0.5 gives 3, -7 times 0.5 gives
// -3, and 2,000,000,000 times 2 gives 2,147,483,647.
std::int64_t Multiply(std::int64_t amount, float factor) {
    using Limits = std::numeric_limits<std::int32_t>;
    const float product = static_cast<float>(amount) * factor;
    // Arises from a NaN factor or from 0 times infinity. NaN would fail both comparisons below and
    // reach the integer cast, which is undefined for it.
    if (std::isnan(product)) return 0;
    // The largest 32-bit integer has no exact float, but the negated minimum, 2^31, does. Every
    // float below it fits, so the final cast stays in range.
    if (product >= -static_cast<float>(Limits::min())) return Limits::max();
    if (product <= static_cast<float>(Limits::min())) return Limits::min();
    return static_cast<std::int32_t>(product);
}

// If an id occurs more than once, the first entry counts. The pointer is valid only while the list
// isn't changed.
template <class TEntry>
const TEntry* FindById(const RepeatedPtrField<TEntry>& entries, const std::string& id) {
    const auto found = std::find_if(entries.begin(), entries.end(), [&](const TEntry& e) { return e.id() == id; });
    return found == entries.end() ? nullptr : &*found;
}

// Combines the first `count` entries on the left with those on the right that have the same id. A missing one counts as
// 0.
template <class TEntry>
void CombineById(
    RepeatedPtrField<TEntry>& left, const RepeatedPtrField<TEntry>& right, Operation operation, int count) {
    // `count` limits only the left side; the search covers the whole right list. Left entries from
    // `count` on keep their amounts. `count` must not exceed the size of `left`.
    for (int i = 0; i < count; ++i) {
        const TEntry* other = FindById(right, left[i].id());
        // With 0 for a missing entry, a sum or difference keeps the amount, but a product turns it
        // into 0.
        left[i].set_amount(Apply(operation, left[i].amount(), other ? other->amount() : 0));
    }
}

void Combine(RepeatedPtrField<ItemCurrency>& left, const RepeatedPtrField<ItemCurrency>& right, Operation operation) {
    // Surplus entries on the left stay unchanged and surplus ones on the right are ignored: 10, 5
    // minus 3 gives 7, 5.
    for (int i = 0; i < std::min(left.size(), right.size()); ++i)
        left[i].set_amount(Apply(operation, left[i].amount(), right[i].amount()));
}

void Combine(RepeatedPtrField<Item>& left, const RepeatedPtrField<Item>& right, Operation operation) {
    // Covers every left entry, so a:5, b:2 times a:3 gives a:15, b:0. The entry with 0 remains in
    // the list.
    CombineById(left, right, operation, left.size());
}

void Combine(RepeatedPtrField<ItemCard>& left, const RepeatedPtrField<ItemCard>& right, Operation operation) {
    CombineById(left, right, operation, std::min(left.size(), right.size()));
}

void Combine(
    RepeatedPtrField<ItemTimedBooster>& left, const RepeatedPtrField<ItemTimedBooster>& right, Operation operation) {
    if (operation != Operation::Sum) return CombineById(left, right, operation, std::min(left.size(), right.size()));

    // A sum also adds boosters that the left bundle lacks.
    for (const ItemTimedBooster& booster : right) {
        bool found = false;
        // There is no break, so each left entry with this id grows. Added boosters are found too:
        // if the left has no x, then x:1 and x:2 on the right become x:3.
        for (ItemTimedBooster& own : left) {
            if (own.id() != booster.id()) continue;
            own.set_amount(Apply(operation, own.amount(), booster.amount()));
            found = true;
        }
        if (!found) *left.Add() = booster;
    }
}

template <class TSide>
void CombineSides(TSide& left, const TSide& right, Operation operation) {
    ForEachKind<TSide>(InOperators, [&](const FieldDescriptor* kind) {
        const auto* theirs = Find(right, kind);
        if (!theirs) return;
        // Must be determined before Make, which sets the field. What counts is whether the field
        // is set: a kind that is set but empty on the left isn't new, so it takes nothing from the
        // right in the artifact and currency lists and is dropped at the end.
        const bool isNew = !Find(left, kind);
        auto& entries = *Make(left, kind).mutable_data();
        if (isNew) entries = theirs->data();
        else Combine(entries, theirs->data(), operation);
    });
    DropEmptyKinds(left);
}

template <class TSide>
void AppendSide(TSide& joined, const TSide& side) {
    // Make runs even if `side` lacks the kind, so the joined bundle ends up with every joinable
    // kind set, some of them empty. MergeFrom appends, which keeps the entries in the order of the
    // bundles.
    ForEachKind<TSide>(InJoin, [&](const FieldDescriptor* kind) {
        auto& entries = *Make(joined, kind).mutable_data();
        if (const auto* theirs = Find(side, kind)) entries.MergeFrom(theirs->data());
    });
}

template <class TSide>
bool AnyKind(const TSide& side) {
    bool any = false;
    ForEachKind<TSide>(InAny, [&](const FieldDescriptor* kind) {
        const auto* found = Find(side, kind);
        // Checks for entries rather than for set fields, because Join leaves empty kinds behind.
        any = any || (found && !found->data().empty());
    });
    return any;
}

// Replaces several entries with the last one, which gets the total. If the total isn't positive, removes all of them. A
// single entry is removed only if it is 0, not if it is negative.
template <class TEntry>
void MergeIntoOne(RepeatedPtrField<TEntry>& entries) {
    if (entries.size() < 2) {
        if (!entries.empty() && entries[0].amount() == 0) entries.Clear();
        return;
    }
    std::int64_t total = 0;
    for (const TEntry& entry : entries) total = Apply(Operation::Sum, total, entry.amount());
    // Amounts 3 and -5 therefore leave nothing, and so do 3 and -3.
    if (total <= 0) return entries.Clear();
    // Moves the last entry to the front so that its id survives: a:2, b:3, c:4 becomes c:9.
    entries.SwapElements(0, entries.size() - 1);
    entries.DeleteSubrange(1, entries.size() - 1);
    entries[0].set_amount(total);
}

// Passes the amounts of all covered kinds, cards and timed boosters through `change`.
template <class TChange>
void ChangeAmounts(ItemsContainer& container, unsigned covers, const TChange& change) {
    // Works for any message whose data() entries have an amount. Entries that become 0 stay in the
    // list.
    const auto changeAll = [&](auto& list) {
        for (auto& entry : *list.mutable_data()) entry.set_amount(change(entry.amount()));
    };
    // Checking first keeps absent parts absent, since the mutable accessors would create them.
    // `covers` has no effect on cards and timed boosters.
    if (container.has_currencies()) ChangeKinds(*container.mutable_currencies(), covers, changeAll);
    if (container.has_artifacts()) ChangeKinds(*container.mutable_artifacts(), covers, changeAll);
    if (container.has_cards()) changeAll(*container.mutable_cards());
    if (container.has_timedboosters()) changeAll(*container.mutable_timedboosters());
}

// Reading an unset container would yield protobuf's empty default, so a bundle without one would
// pass for an empty bundle. The returned reference points into `bundle`.
const ItemsContainer& RequireContainer(const Items& bundle) {
    if (!bundle.has_container()) throw std::invalid_argument("Reward bundle has no container: nothing was calculated");
    return bundle.container();
}

Items Combine(const Items& left, const Items& right, Operation operation) {
    RequireContainer(left);
    const ItemsContainer& theirs = RequireContainer(right);
    // Parts that no step below touches, such as unlocked chests, therefore come from the left
    // bundle alone.
    Items result = left;
    ItemsContainer& own = *result.mutable_container();

    // Gives the result both sides even if neither bundle has them.
    own.mutable_currencies();
    own.mutable_artifacts();
    if (theirs.has_currencies()) CombineSides(*own.mutable_currencies(), theirs.currencies(), operation);
    if (theirs.has_artifacts()) CombineSides(*own.mutable_artifacts(), theirs.artifacts(), operation);

    // If the right bundle has no cards, its accessor yields an empty list, and the left cards stay
    // unchanged, even in a product. If only the right has cards, they are copied for every
    // operation. Timed boosters follow the same pattern.
    if (own.has_cards()) Combine(*own.mutable_cards()->mutable_data(), theirs.cards().data(), operation);
    else if (!theirs.cards().data().empty()) *own.mutable_cards()->mutable_data() = theirs.cards().data();

    if (own.has_timedboosters())
        Combine(*own.mutable_timedboosters()->mutable_data(), theirs.timedboosters().data(), operation);
    else if (!theirs.timedboosters().data().empty())
        *own.mutable_timedboosters()->mutable_data() = theirs.timedboosters().data();
    return result;
}

}  // namespace

Items CreateItems() {
    Items bundle;
    bundle.mutable_container()->mutable_currencies();
    bundle.mutable_container()->mutable_artifacts();
    return bundle;
}

bool Any(const Items& bundle) {
    // Without a container this is protobuf's empty default, so the function returns false instead
    // of throwing.
    const ItemsContainer& container = bundle.container();
    return AnyKind(container.currencies()) || AnyKind(container.artifacts()) || !container.cards().data().empty() ||
           !container.timedboosters().data().empty() || !container.fromboosters().data().empty() ||
           !container.activatedwildcards().data().empty() || !container.unlockedchests().data().empty() ||
           !container.unlockedglobalcollectibles().data().empty() || !container.unlockedrandompackages().data().empty();
}

Items operator+(const Items& left, const Items& right) { return Combine(left, right, Operation::Sum); }
Items operator-(const Items& left, const Items& right) { return Combine(left, right, Operation::Difference); }
Items operator*(const Items& left, const Items& right) { return Combine(left, right, Operation::Product); }

Items operator*(const Items& bundle, float factor) {
    RequireContainer(bundle);
    Items result = bundle;
    ItemsContainer& container = *result.mutable_container();
    ChangeAmounts(container, InOperators, [&](std::int64_t amount) { return Multiply(amount, factor); });
    // The mutable accessors create missing sides, so the result has both. Only kinds without
    // entries go; entries that were scaled to 0 stay.
    DropEmptyKinds(*container.mutable_currencies());
    DropEmptyKinds(*container.mutable_artifacts());
    return result;
}

Items AmountMultiply(const Items& bundle, std::int32_t factor) {
    // Comes before the container check, which is why the factor 1 accepts any bundle.
    if (factor == 1) return bundle;
    RequireContainer(bundle);
    Items result = bundle;
    // Uses Apply, so products wrap at 64 bits instead of being limited to 32. A factor of 0 keeps
    // the entries with amount 0.
    ChangeAmounts(*result.mutable_container(), InAmountMultiply,
        [&](std::int64_t amount) { return Apply(Operation::Product, amount, factor); });
    return result;
}

Items Join(std::span<const Items* const> bundles) {
    Items joined = CreateItems();
    ItemsContainer& all = *joined.mutable_container();
    // The pointers must not be null. Without any bundles, the result is the empty bundle from
    // CreateItems. An exception for one bundle discards everything joined so far.
    for (const Items* bundle : bundles) {
        const ItemsContainer& container = RequireContainer(*bundle);
        if (container.has_artifacts()) AppendSide(*all.mutable_artifacts(), container.artifacts());
        if (container.has_currencies()) AppendSide(*all.mutable_currencies(), container.currencies());
        all.mutable_cards()->mutable_data()->MergeFrom(container.cards().data());
        all.mutable_timedboosters()->mutable_data()->MergeFrom(container.timedboosters().data());
        all.mutable_unlockedglobalcollectibles()->mutable_data()->MergeFrom(
            container.unlockedglobalcollectibles().data());
        all.mutable_activatedwildcards()->mutable_data()->MergeFrom(container.activatedwildcards().data());
    }
    return joined;
}

void Aggregate(CurrenciesContainer& currencies) {
    // Kinds that lose all their entries here stay set but empty.
    ChangeKinds(currencies, InAggregate, [](CurrencyContainer& kind) { Aggregate(kind); });
}

void Aggregate(ArtifactsContainer& artifacts) {
    // No row has both bits, so each artifact kind goes through at most one of the two merges.
    // Chests and wildcards have neither and stay as they are.
    ChangeKinds(artifacts, InAggregate, [](ArtifactContainer& kind) { Aggregate(kind); });
    ChangeKinds(artifacts, InAggregateAsOne, [](ArtifactContainer& kind) { ForceAggregate(kind); });
}

void Aggregate(CurrencyContainer& currency) { MergeIntoOne(*currency.mutable_data()); }

void ForceAggregate(ArtifactContainer& artifact) { MergeIntoOne(*artifact.mutable_data()); }

// Adds up the amounts of each id. The last id comes first, because players see their rewards in this order. But if an
// id adds up to 0, the next new id takes its place: d:4, b:1, w:9, b:-1 becomes d:4, w:9.
void Aggregate(ArtifactContainer& artifact) {
    auto& entries = *artifact.mutable_data();
    // A single entry is removed if its amount is 0, but kept if it is negative.
    if (entries.size() < 2) return MergeIntoOne(entries);

    struct Place {
        // A copy, because the entries are cleared before the ids are written back.
        std::string id;
        std::int64_t total;
    };
    std::vector<Place> places;
    // Indexes of places whose total is 0, reused from the latest to the earliest.
    std::vector<std::size_t> freed;
    std::unordered_map<std::string_view, std::size_t> placeOf;  // the keys are views of ids in `entries`
    // For the example above: b:-1 takes place 0, w:9 takes place 1, b:1 brings b to 0 and frees
    // place 0, and d:4 moves in there. The list must not change during this loop, since the map's
    // keys point into it.
    for (int i = entries.size() - 1; i >= 0; --i) {
        const Item& entry = entries[i];
        // Assumes a place at the end; if a freed one is available, the index is corrected below.
        auto [found, isNew] = placeOf.try_emplace(entry.id(), places.size());
        if (isNew && !freed.empty()) {
            found->second = freed.back();
            freed.pop_back();
        } else if (isNew) {
            places.emplace_back();
        }
        Place& place = places[found->second];
        if (isNew) place = {entry.id(), 0};
        place.total = Apply(Operation::Sum, place.total, entry.amount());
        // Also frees the place at once if the first amount of an id is 0.
        if (place.total != 0) continue;
        freed.push_back(found->second);
        // Forgetting the id makes a later entry with it count as new, so it may land in a
        // different place. The index has to be saved first, because erasing invalidates `found`.
        placeOf.erase(found);
    }

    entries.Clear();
    for (Place& place : places) {
        // These are the freed places that no other id has taken. Negative totals are kept, unlike
        // in MergeIntoOne.
        if (place.total == 0) continue;
        Item& entry = *entries.Add();
        entry.set_id(std::move(place.id));
        entry.set_amount(place.total);
    }
}

}  // namespace pellavo
