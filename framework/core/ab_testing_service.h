// Feature flags: when a player signs in, the server switches experiments and features on or off for them.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "framework/core/base_service.h"

namespace Foundation {

class ABTestingService final : public BaseService<> {
public:
    using Flags = std::map<std::string, bool>;

    // Sets the flags that the server sent with the sign-in, and saves them for the next start.
    void InitFlags(Flags flags);
    // Switches a flag on until the next sign-in. Does nothing if the player hasn't signed in yet.
    void SwitchOn(const std::string& flag);
    // Whether the flag is on. Flags that the server didn't name are off. Before the sign-in, all flags are off, unless
    // `useCache` is true: then they are as they were in the last session.
    bool FlagEnabled(const std::string& flag, bool useCache = false) const;

private:
    std::optional<Flags> _flags;
};

}  // namespace Foundation
