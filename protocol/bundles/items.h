// Arithmetic on reward bundles. Every reward, price and inventory change travels as `Items`; prices are negative.
//
// Each operation covers its own choice of kinds (the tables in the source) and neither reads nor changes the others.
// Amounts wrap around at 64 bits.
#pragma once

#include <cstdint>
#include <span>

namespace pellavo {

class ArtifactContainer;
class ArtifactsContainer;
class CurrenciesContainer;
class CurrencyContainer;
class Items;

// An empty bundle with both of its sides in place, ready for kinds to be set.
Items CreateItems();

// Whether the bundle holds any entry worth showing. An entry with amount 0 counts.
bool Any(const Items& bundle);

// The left bundle, with the right one's amounts worked in. Currencies pair by position, everything else by id. A kind
// that only the right bundle has is taken over unchanged, by a difference too; single ids that only it has are dropped,
// except that a sum gains new timed boosters.
// These and the two below throw std::invalid_argument for a bundle without a container.
Items operator+(const Items& left, const Items& right);
Items operator-(const Items& left, const Items& right);
Items operator*(const Items& left, const Items& right);

// Amounts are cut to whole numbers of 32 bits.
Items operator*(const Items& bundle, float factor);
Items AmountMultiply(const Items& bundle, std::int32_t factor);

// All entries one after another. Nothing is summed: aggregate the result where totals matter.
Items Join(std::span<const Items* const> bundles);

// Merges repeated entries: currencies into one total, which goes when it is not positive; artifacts by id, where only a
// total of 0 goes. Power-ups and their ranks merge into one entry, whatever their ids.
void Aggregate(CurrenciesContainer& currencies);
void Aggregate(ArtifactsContainer& artifacts);
void Aggregate(CurrencyContainer& currency);
void Aggregate(ArtifactContainer& artifact);
void ForceAggregate(ArtifactContainer& artifact);

}  // namespace pellavo
