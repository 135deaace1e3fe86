// The player as the server knows him.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"

namespace pellavo {
class UserStateGetBeforeResponse;
}

namespace Engine {

class UserStateFeature final : public Foundation::BaseFeature {
public:
    // What the game needs before it can show anything.
    void GetUserStateBefore(Foundation::ResultCallback onComplete);
    // Nothing until it has arrived.
    const std::shared_ptr<const pellavo::UserStateGetBeforeResponse>& UserStateBefore() const {
        return _userStateBefore;
    }

    int GetUserId() const;
    std::string GetFullName() const;

private:
    std::shared_ptr<const pellavo::UserStateGetBeforeResponse> _userStateBefore;
};

}  // namespace Engine
