// Loads large tables that the server publishes, such as the content catalogue. A table is downloaded when its address
// changes, and kept for the next start. The game comes with a copy of the content catalogue, but not of the other
// tables.
#pragma once

#include <string>

#include "framework/core/base_service.h"
#include "framework/core/result.h"

namespace google::protobuf {
class Message;
}

namespace Foundation {

class FeatureCacheServiceConfig final : public BaseCommonServiceConfig {
public:
    // Whether the very first start uses the copies that come with the game, so that a new player doesn't have to wait.
    // Only counts until the player has signed in: then the server says whether the player is new.
    bool ForceEmbeddedForNewUsers = true;
    STAGE_DESCRIBE(FeatureCacheServiceConfig, (BaseCommonServiceConfig), ForceEmbeddedForNewUsers)
};

class FeatureCacheService final : public BaseService<FeatureCacheServiceConfig> {
public:
    // Loads a table. Its address, `versionUrl`, changes whenever the content of the table does.
    template <class T>
    void Load(const std::string& featureName, const std::string& versionUrl, ResultCallbackOf<T> onComplete) {
        Load(featureName, versionUrl, T::default_instance(),
            [onComplete = std::move(onComplete)](const Result<>& result) { onComplete(Result<T>(result)); });
    }
    // Makes the next load download the table again. Needed if a table can be decoded, but its content makes no sense.
    void Forget(const std::string& featureName);
    // With true, later loads use only the copies that come with the game.
    void ForceEmbedded(bool forceEmbedded) { _forceEmbedded = forceEmbedded; }

private:
    class Run;

    void Initialize() override;
    void Load(const std::string& featureName, const std::string& versionUrl, const google::protobuf::Message& prototype,
        ResultCallback onComplete);

    bool _forceEmbedded = false;
};

}  // namespace Foundation
