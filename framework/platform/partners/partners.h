// The outside parties that the game works with. Each is an interface with two classes: Missing… has nothing to offer,
// and Practice… is played by the practice server.
#pragma once

#include <memory>

namespace Foundation {

class IAttributionSdk;
class IFacebookSdk;
class IFirebaseSdk;
class IStoreModule;

struct Partners {
    std::shared_ptr<IFacebookSdk> Facebook;
    std::shared_ptr<IAttributionSdk> Attribution;
    std::shared_ptr<IFirebaseSdk> Firebase;
    std::shared_ptr<IStoreModule> Store;
};
// Where the servers play none, nobody is told anything.
Partners MakePartners();

}  // namespace Foundation
