// The tiers of mega rewards, and the number of mega tokens that each needs. Only the last tier uses up tokens when it
// is claimed, and the player can claim it again and again. Each time, it uses up the tokens that it needs beyond the
// tier before it: with tiers at 10, 30 and 60 tokens, 30 each time.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Engine {

class MegaTiers {
public:
    explicit MegaTiers(std::vector<std::int64_t> required) : _required(std::move(required)) {}

    // Whether the last tier needs more tokens than the one before it. Check this before you call the other functions,
    // because they divide by the difference.
    bool IsValid() const { return !_required.empty() && Step() > 0; }

    // The number of tokens that the player needs for this tier, including those for the tiers before it.
    std::int64_t RequiredFor(int tier) const {
        if (tier < 0) return 0;
        return tier < Count() ? _required[static_cast<std::size_t>(tier)] : Last() + Step() * (tier - Count() + 1);
    }
    // The lowest tier for which this number of tokens isn't enough.
    int TierOf(std::int64_t tokens) const {
        const auto next = std::ranges::find_if(_required, [&](std::int64_t required) { return tokens < required; });
        if (next != _required.end()) return static_cast<int>(next - _required.begin());
        return Count() + static_cast<int>((tokens - Last()) / Step());
    }
    // The number of tiers that have been reached, but not claimed.
    int Available(std::int64_t tokens, int claimed) const {
        if (claimed >= Count()) return tokens < Last() ? 0 : static_cast<int>((tokens - Last()) / Step()) + 1;
        return std::max(TierOf(tokens) - claimed, 0);
    }
    // The tier in the table that has the same prize as `tier`. For all tiers after the table, this is the last one in
    // it.
    int InTable(int tier) const { return std::clamp(tier, 0, Count() - 1); }

private:
    int Count() const { return static_cast<int>(_required.size()); }
    std::int64_t Last() const { return _required.back(); }
    std::int64_t Step() const { return Last() - (Count() > 1 ? _required[_required.size() - 2] : 0); }

    std::vector<std::int64_t> _required;
};

}  // namespace Engine
