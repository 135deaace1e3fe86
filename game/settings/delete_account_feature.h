// Deletes the player's account: asks for confirmation, tells the server, and signs out.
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
    // Fails with "canceled" if the player decides against it.
    void TryUserDelete(ResultCallback onComplete);
    // Creates a request that identifies the player in the same way as the last sign-in.
    pellavo::UserDeleteRequest BuildUserDeleteRequest() const;

private:
    void Initialize() override;
    void UserDelete(ResultCallback onComplete);
    void OnDeleted(const Result<pellavo::UserDeleteResponse>& response);
};

}  // namespace Engine
