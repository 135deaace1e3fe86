// How many mega tokens lead to which tier. Beyond the last one the tiers go on in the same steps, and each of those
// takes its step off the tokens when it is claimed.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Engine {

class MegaTiers {
public:
    explicit MegaTiers(std::vector<std::int64_t> required) : _required(std::move(required)) {}

    // They rise at their end. Nothing else may be asked where they don't.
    bool IsValid() const { return !_required.empty() && Step() > 0; }

    // Counted from the start.
    std::int64_t RequiredFor(int tier) const {
        if (tier < 0) return 0;
        return tier < Count() ? _required[static_cast<std::size_t>(tier)] : Last() + Step() * (tier - Count() + 1);
    }
    // The one that they are on the way to.
    int TierOf(std::int64_t tokens) const {
        const auto next = std::ranges::find_if(_required, [&](std::int64_t required) { return tokens < required; });
        if (next != _required.end()) return static_cast<int>(next - _required.begin());
        return Count() + static_cast<int>((tokens - Last()) / Step());
    }
    // Reached, and not claimed yet.
    int Available(std::int64_t tokens, int claimed) const {
        if (claimed >= Count()) return tokens < Last() ? 0 : static_cast<int>((tokens - Last()) / Step()) + 1;
        return std::max(TierOf(tokens) - claimed, 0);
    }
    // Whose prize is given there.
    int InTable(int tier) const { return std::clamp(tier, 0, Count() - 1); }

private:
    int Count() const { return static_cast<int>(_required.size()); }
    std::int64_t Last() const { return _required.back(); }
    std::int64_t Step() const { return Last() - (Count() > 1 ? _required[_required.size() - 2] : 0); }

    std::vector<std::int64_t> _required;
};

}  // namespace Engine
