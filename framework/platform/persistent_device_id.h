// Provides an id for this installation of the game. The id is kept in the protected storage.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

class PersistentDeviceIdProvider {
public:
    // Returns the platform's advertising id. Called on another thread. Empty if there is none, or the player keeps it
    // private.
    using AdvertisingIdSource = std::function<std::string()>;

    explicit PersistentDeviceIdProvider(AdvertisingIdSource source = {}) : _advertisingId(std::move(source)) {}

    // Returns the id, which is always a GUID. At the first start, this can take up to three seconds.
    std::string GetOrCreate() const;

    static bool IsValidId(std::string_view id);

private:
    std::string TryGetAdvertisingId() const;

    const AdvertisingIdSource _advertisingId;
};

}  // namespace Foundation
