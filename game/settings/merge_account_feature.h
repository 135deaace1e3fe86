// A guest who signs in with Facebook or Apple may already have another account. In that case, this feature asks whether
// to merge the two.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class LoginResponse;
}

namespace Engine {

class MergeAccountsPopupController;

class MergeAccountFeature final : public BaseFeature {
public:
    // The sign-in waits for the player's answer.
    void ShowMergeAccountsPopup(bool isAppleMerge);

private:
    void Initialize() override;
    void OnMergeAccounts();
    void OnMergeResponse(const Result<pellavo::LoginResponse>& response);
    void OnDontMergeAccounts();
    void ClosePopup();

    std::weak_ptr<MergeAccountsPopupController> _mergeAccountsPopup;
};

}  // namespace Engine
