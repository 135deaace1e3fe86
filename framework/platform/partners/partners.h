// The outside parties that the game works with. Each is an interface with two classes: Missing… has nothing to offer,
// and Practice… is played by the practice server.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_config.h"

namespace Foundation {

class ConfigResolver;
class IAttributionSdk;
class IFacebookSdk;
class IFirebaseSdk;
class IStoreModule;

class PartnersConfig final : public BaseServiceConfig {
public:
    // Where they are played. Without it there are none, and nobody is told anything.
    std::string Address() const;

private:
    std::string _address;

    STAGE_DESCRIBE(PartnersConfig, (BaseServiceConfig), _address)
};

struct Partners {
    std::shared_ptr<IFacebookSdk> Facebook;
    std::shared_ptr<IAttributionSdk> Attribution;
    std::shared_ptr<IFirebaseSdk> Firebase;
    std::shared_ptr<IStoreModule> Store;
};
Partners MakePartners(ConfigResolver& configs);

}  // namespace Foundation
