// A set of flags, made of an enumeration whose members are single bits.
#pragma once

#include <string>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

template <stage::DescribedEnum TEnum>
class IReadOnlyFlagEnumAdapter {
public:
    virtual ~IReadOnlyFlagEnumAdapter() = default;
    virtual TEnum Value() const = 0;
    virtual int IntValue() const = 0;
    // Whether exactly these flags are set, and no others.
    virtual bool Equals(TEnum flags) const = 0;
    virtual bool IsSetAnyOf(TEnum flags) const = 0;
};

template <stage::DescribedEnum TEnum>
class FlagEnumAdapter final : public IReadOnlyFlagEnumAdapter<TEnum> {
public:
    explicit FlagEnumAdapter(TEnum flags = {}) : _flags(static_cast<int>(flags)) {}

    TEnum Value() const override { return static_cast<TEnum>(_flags); }
    int IntValue() const override { return _flags; }
    bool Equals(TEnum flags) const override { return _flags == static_cast<int>(flags); }
    bool IsSetAnyOf(TEnum flags) const override { return (_flags & static_cast<int>(flags)) != 0; }
    bool operator==(const FlagEnumAdapter& other) const { return _flags == other._flags; }

    void SetValue(TEnum flags) { _flags = static_cast<int>(flags); }
    void SetFlags(TEnum flags, bool resetOthers = false) {
        _flags = (resetOthers ? 0 : _flags) | static_cast<int>(flags);
    }
    void ResetFlags(TEnum flags) { _flags &= ~static_cast<int>(flags); }

    // Returns the names of the flags and, after an apostrophe, their value. For logs: "Loading, Shown'40".
    std::string ToString() const {
        std::string names;
        int named = 0;
        stage::ForEachEnumerator<TEnum>([&](TEnum flag, std::string_view name) {
            const int bits = static_cast<int>(flag);
            if (bits == 0 ? _flags != 0 : (_flags & bits) != bits) return;
            names += (names.empty() ? "" : ", ") + std::string(name);
            named |= bits;
        });
        return (named == _flags && !names.empty() ? names : std::to_string(_flags)) + "'" + std::to_string(_flags);
    }

private:
    int _flags;
};

}  // namespace Foundation
