// The player leaves for good: asks once more, tells the server, and signs out.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class UserDeleteRequest;
class UserDeleteResponse;
}  // namespace pellavo

namespace Engine {

class DeleteAccountFeature final : public BaseFeature {
public:
    // Fails with "canceled" when he stays.
    void TryUserDelete(ResultCallback onComplete);
    // Who is to be deleted, as the last sign-in named him.
    pellavo::UserDeleteRequest BuildUserDeleteRequest() const;

private:
    void Initialize() override;
    void UserDelete(ResultCallback onComplete);
    void OnDeleted(const Result<pellavo::UserDeleteResponse>& response);
};

}  // namespace Engine
