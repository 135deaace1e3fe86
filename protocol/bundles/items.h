// Arithmetic on reward bundles. Every reward, price and inventory change is sent as `Items`. In answers and pushes,
// what the player has paid has negative amounts.
//
// Each operation applies only to some kinds of items, which the tables in the source file list. It neither reads nor
// changes the other kinds. Amounts wrap around at 64 bits.
#pragma once

#include <cstdint>
#include <span>

namespace pellavo {

class ArtifactContainer;
class ArtifactsContainer;
class CurrenciesContainer;
class CurrencyContainer;
class Items;

// Returns an empty bundle with a container, which the other functions need. It has currencies and artifacts, both
// empty.
Items CreateItems();

// Whether the bundle has an entry, even one with amount 0. Some kinds don't count, such as vouchers.
bool Any(const Items& bundle);

// Adds, subtracts or multiplies the amounts of two bundles. Currencies are paired by position, everything else by id.
//   - A kind that only the right bundle has is copied, even when subtracting: no gems minus 5 gems are 5 gems.
//   - If both bundles have a kind, ids that only the right one has are dropped. But a sum adds new timed boosters.
//
// All functions from here to Join throw std::invalid_argument if a bundle has no container. Only AmountMultiply with
// the factor 1 accepts such a bundle.
Items operator+(const Items& left, const Items& right);
Items operator-(const Items& left, const Items& right);
Items operator*(const Items& left, const Items& right);

// Rounds the products towards zero, and limits them to the range of 32 bits.
Items operator*(const Items& bundle, float factor);
// Covers different kinds than the operators: power-ups and vouchers, for example, but not chests.
Items AmountMultiply(const Items& bundle, std::int32_t factor);

// Puts the entries of all bundles into one. Nothing is added up: aggregate the result if you need totals.
Items Join(std::span<const Items* const> bundles);

// Merges repeated entries. Several amounts of a currency become a total, which is removed unless it is positive; a
// single amount is removed only if it is 0. Artifacts are merged by id, and only totals of 0 are removed. Power-ups and
// their ranks become a single entry, even if their ids differ.
void Aggregate(CurrenciesContainer& currencies);
void Aggregate(ArtifactsContainer& artifacts);
void Aggregate(CurrencyContainer& currency);
void Aggregate(ArtifactContainer& artifact);
void ForceAggregate(ArtifactContainer& artifact);

}  // namespace pellavo
