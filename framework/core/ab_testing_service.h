// Feature flags: the server switches experiments and features on or off for this player when he signs in.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "framework/core/base_service.h"

namespace Foundation {

class ABTestingService final : public BaseService<> {
public:
    using Flags = std::map<std::string, bool>;

    // The sign-in answer's flags. They are saved for the next start.
    void InitFlags(Flags flags);
    // Until the next sign-in.
    void SwitchOn(const std::string& flag);
    // A flag that the server did not name is off. `useCache`: before sign-in, the previous run's flags answer.
    bool FlagEnabled(const std::string& flag, bool useCache = false) const;

private:
    std::optional<Flags> _flags;
};

}  // namespace Foundation
