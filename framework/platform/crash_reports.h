// What the game was doing when it died. The next start tells.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_service.h"
#include "framework/platform/partners/practice_facebook_sdk.h"

namespace stage {
class WebRequest;
}

namespace Foundation {

// Off where nobody is to read it.
class FirebaseCrashlyticsService final : public BaseService<PartnersConfig> {
public:
    ~FirebaseCrashlyticsService() override;

    void SetCrashlyticsUserId(const std::string& userId);

private:
    void Initialize() override;
    void SendEarlierCrash();

    std::unique_ptr<stage::WebRequest> _report;
};

}  // namespace Foundation
