// The external partners that the game works with. Each is an interface with two implementations: Practice… works with
// the practice server, and Missing… is used if there is no practice server.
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
// Creates the Practice… partners if the current environment has a practice server, and otherwise the Missing… ones.
Partners MakePartners();

}  // namespace Foundation
