// Tells this install of the game from all others, for as long as its protected storage lives.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

class PersistentDeviceIdProvider {
public:
    // The platform's advertising id, asked on another thread. Empty where there is none, or the player keeps it
    // private.
    using AdvertisingIdSource = std::function<std::string()>;

    explicit PersistentDeviceIdProvider(AdvertisingIdSource source = {}) : _advertisingId(std::move(source)) {}

    // Always a GUID. May wait up to three seconds, at the first start.
    std::string GetOrCreate() const;

    static bool IsValidId(std::string_view id);

private:
    std::string TryGetAdvertisingId() const;

    const AdvertisingIdSource _advertisingId;
};

}  // namespace Foundation
