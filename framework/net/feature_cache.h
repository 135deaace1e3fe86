// Large tables that the server publishes, such as the content catalogue: downloaded when their address changes, and
// kept for the next start. The game ships with a copy of each.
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
    // At the first start the shipped copies do, so that the player waits less.
    bool ForceEmbeddedForNewUsers = true;
    STAGE_DESCRIBE(FeatureCacheServiceConfig, (BaseCommonServiceConfig), ForceEmbeddedForNewUsers)
};

class FeatureCacheService final : public BaseService<FeatureCacheServiceConfig> {
public:
    // The address is the version: another one means new content.
    template <class T>
    void Load(const std::string& featureName, const std::string& versionUrl, ResultCallbackOf<T> onComplete) {
        Load(featureName, versionUrl, T::default_instance(),
            [onComplete = std::move(onComplete)](const Result<>& result) { onComplete(Result<T>(result)); });
    }
    // For content that could be read, but makes no sense: the next start downloads it again.
    void Forget(const std::string& featureName);
    // For all later loads.
    void ForceEmbedded(bool forceEmbedded) { _forceEmbedded = forceEmbedded; }

private:
    class Run;

    void Initialize() override;
    void Load(const std::string& featureName, const std::string& versionUrl, const google::protobuf::Message& prototype,
        ResultCallback onComplete);

    bool _forceEmbedded = false;
};

}  // namespace Foundation
