/*
 * Loads protobuf tables from the newest source that works: a download, the file stored by an
 * earlier download, or the table that comes with the game. Each Load creates a Run, whose steps
 * are queued and skipped once `_featureData` is set. Reading, decoding and writing happen on
 * another thread, while the decisions between them are made on the main thread. The preferences
 * hold the URL of the stored file as its version, so a table is downloaded only if its URL has
 * changed.
 */
#include "framework/net/feature_cache.h"

#include "framework/core/operations_queue.h"
#include "framework/logs/debugger.h"
#include "framework/net/http_service.h"
#include "framework/net/message_result.h"
#include "framework/net/proto_serializer.h"
#include "framework/platform/device_service.h"
#include "stage/assets/assets.h"
#include "stage/assets/text_asset.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"

namespace Foundation {

STAGE_REGISTER(FeatureCacheServiceConfig);

namespace {

// For a feature "Shop" the key is "ShopVersion".
std::string VersionKey(const std::string& featureName) { return featureName + "Version"; }

// An empty version means that no usable file is known. It differs from any URL that isn't empty,
// so the next load downloads the table.
void RememberVersion(const std::string& featureName, const std::string& version) {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(VersionKey(featureName), version);
    preferences.Save();
}

}  // namespace

// Loads one table. This object lives until the table is loaded or loading has failed.
class FeatureCacheService::Run : public std::enable_shared_from_this<Run> {
public:
    using Message = google::protobuf::Message;

    Run(std::shared_ptr<ServiceResolver> services, std::string featureName, std::string versionUrl,
        const Message& prototype, bool forceEmbedded)
        : _services(std::move(services)),
          _featureName(std::move(featureName)),
          _versionUrl(std::move(versionUrl)),
          _file(stage::Get<stage::Folders>().Data() / (_featureName + ".bin")),
          _serializer(_services->Resolve<IProtoSerializer>()),
          _prototype(prototype),
          _forceEmbedded(forceEmbedded) {
        // Not fatal: without a URL the download is skipped, and the stored or embedded table is
        // used.
        if (_versionUrl.empty())
            Debugger::LogError("[Service][FeatureCache] FeatureCache, _versionUrl.IsNullOrEmpty()" + _featureName);
    }

    // The steps hold `self`, which keeps this object alive after the caller has let go of it.
    void Load(ResultCallback onComplete) {
        const auto self = shared_from_this();
        const auto isMissing = [self] { return !self->_featureData; };
        OperationsQueue queue;
        // With `_forceEmbedded`, neither the network nor the stored file is tried.
        if (!_forceEmbedded) {
            queue.Then([self](ResultCallback done) { self->UpdateFeatureData(std::move(done)); })
                .If(isMissing)
                .Then([self](ResultCallback done) { self->LoadFile(done); });
        }
        queue.If(isMissing)
            .Then([self](ResultCallback done) { self->LoadEmbedded(std::move(done)); })
            .Finally([self, onComplete = std::move(onComplete)](const Result<>& result) {
                // The data decides, not the result of the queue: a failed download doesn't matter
                // if a later source has delivered the table.
                if (self->_featureData) return onComplete(MessageResult(self->_featureData));
                onComplete(Result<>::Failure("Failed to load feature data: " + self->_featureName) + result);
            })
            .Run("Update feature data");
    }

private:
    // Runs `work` on another thread, because a large table takes longer than a frame. Then calls `done` on the main
    // thread.
    void InBackground(std::function<bool()> work, std::function<void(bool)> done) {
        // Carries the result from the other thread to the main thread, and is false until `work`
        // has returned true. The second function below also holds this object, which is why `work`
        // and `done` may capture a plain pointer to it.
        const auto isDone = std::make_shared<bool>();
        stage::Get<stage::Loop>().InBackground(stage::InAnyCase([isDone, work = std::move(work)] { *isDone = work(); }),
            stage::InAnyCase([self = shared_from_this(), isDone, done = std::move(done)] { done(*isDone); }));
    }

    std::string Details() const { return stage::Format("_featureName {0}, url {1}", _featureName, _versionUrl); }

    void UpdateFeatureData(ResultCallback done) {
        // The URL serves as the version. If it equals the remembered one, the stored file is up to
        // date.
        const bool isCurrent =
            _versionUrl.empty() || _versionUrl == stage::Get<stage::Preferences>().GetString(VersionKey(_featureName));
        const auto http = isCurrent ? nullptr : _services->Resolve<IHttpService>();
        // Finishing without data isn't an error here: `_featureData` is still empty, so LoadFile
        // comes next.
        if (!http) return done({});
        Debugger::Log("[Service][FeatureCache] UpdateFeatureData", Details());
        HTTPRequestConfig config = http->GetBasicConfig().Repeatable();
        // The downloaded data is stored as a file, so the web cache isn't needed.
        config.DisableCache = true;
        http->GetBytes(_versionUrl,
            stage::InAnyCase([self = shared_from_this(), done = std::move(done)](
                                 const Result<std::string>& answer) { self->OnFeatureDataDownloaded(answer, done); }),
            config);
    }

    void OnFeatureDataDownloaded(const Result<std::string>& answer, const ResultCallback& done) {
        Debugger::Log("[Service][FeatureCache] OnFeatureDataDownloaded", Details());
        // The stored file and its remembered version remain untouched, so LoadFile can still use
        // the older table and the next load tries the download again.
        if (answer.Failed())
            return done(Result<>::Failure("[Service][FeatureCache] Failed to download data: " + _featureName));
        // Remember the version only when the table is safely on the disk. If writing fails, the next start then
        // downloads the table again. Decoding the file would not always reveal the fault: if a power failure has cut
        // the file short, it may still be decoded without an error.
        const auto store = [this, bytes = answer.SharedData()] {
            // Decoding comes first, so a damaged download never replaces a file that may still be
            // good.
            return TryDeserialize(*bytes) && stage::WriteFile(_file, *bytes, {.isDurable = true});
        };
        InBackground(store, [this, done](bool isStored) {
            if (isStored) RememberVersion(_featureName, _versionUrl);
            // If only the writing failed, the table has already been decoded and is used for this
            // session.
            if (!_featureData)
                return done(Result<>::Failure(
                    "[Service][FeatureCache] Failed to deserialize binary data for feature: " + _featureName));
            Debugger::Log("[Service][FeatureCache] OnFeatureDataDownloaded data downloaded successfully!", Details());
            done({});
        });
    }

    void LoadFile(const ResultCallback& done) {
        const auto read = [this] {
            const auto bytes = stage::ReadFile(_file);
            return bytes && TryDeserialize(*bytes);
        };
        InBackground(read, [this, done](bool isLoaded) {
            Debugger::Log(stage::Format("Try load from cache: {0} success: {1}", _featureName, isLoaded));
            if (!isLoaded) {
                Debugger::LogError("[Service][FeatureCache] Failed loading cached data!" + _featureName);
                // Without this, the remembered version would still match the URL, and each later
                // load would try the same unusable file instead of downloading a new one.
                RememberVersion(_featureName, {});
            }
            // Reports no failure, because the embedded table is still to be tried.
            done({});
        });
    }

    void LoadEmbedded(ResultCallback done) {
        const auto read = [self = shared_from_this(), done = std::move(done)](
                              const std::shared_ptr<const stage::TextAsset>& embedded) {
            if (!embedded)
                Debugger::LogError(stage::Format(
                    "Feature Cache: TryLoadFromResources {0} is missed in Resources", self->_featureName));
            // Also runs if the asset is missing: `work` then returns false, and the failure is
            // reported in the same way as for a damaged table. Holding `embedded` keeps its text
            // alive while the other thread decodes it.
            self->InBackground(
                [self = self.get(), embedded] { return embedded && self->TryDeserialize(embedded->Text()); },
                [self = self.get(), embedded, done](bool isLoaded) {
                    if (embedded)
                        Debugger::Log(
                            stage::Format("Try load from resources: {0} success: {1}", self->_featureName, isLoaded));
                    done(isLoaded ? Result<>()
                                  : Result<>::Failure(
                                        "[Service][FeatureCache] Failed loading embedded data! " + self->_featureName));
                });
        };
        stage::Get<stage::Assets>().LoadLater<stage::TextAsset>(_featureName, stage::InAnyCase(read));
    }

    // Runs on the other thread. It decodes into a new message and sets `_featureData` only on
    // success, so a half-decoded table is never visible.
    bool TryDeserialize(const std::string& bytes) {
        const std::shared_ptr<Message> message(_prototype.New());
        // Empty input is refused explicitly, because protobuf can decode zero bytes as a message
        // in which no field is set.
        const bool isDecoded = _serializer && !bytes.empty() && _serializer->TryDecodeBytes(bytes, *message);
        if (isDecoded) _featureData = message;
        else
            Debugger::LogError("[Service][FeatureCache] TryDeserializeFeatureData decode failed",
                stage::Format("type={0}, len={1}", _prototype.GetTypeName(), bytes.size()));
        return isDecoded;
    }

    // Members are initialized in the order of their declaration: `_file` needs `_featureName`, and
    // `_serializer` needs `_services`, so these must stay first.
    const std::shared_ptr<ServiceResolver> _services;
    const std::string _featureName, _versionUrl;
    const std::filesystem::path _file;
    const std::shared_ptr<IProtoSerializer> _serializer;
    // Only a reference, so the caller's prototype must live until loading has ended.
    const Message& _prototype;
    const bool _forceEmbedded;
    // Set by the first source that could be decoded. The main thread looks at it between the
    // steps, when no background work for this table is running.
    std::shared_ptr<const Message> _featureData;
};

void FeatureCacheService::Initialize() {
    const auto device = GetService<DeviceService>();
    // Read once at the start and then used for every table. Without a device service, the normal
    // order of sources applies.
    _forceEmbedded = device && device->ProbablyNew() && GetConfig().ForceEmbeddedForNewUsers;
}

// Leaves the stored file in place. The next load tries a download first, and can still fall back
// on that file if the download fails.
void FeatureCacheService::Forget(const std::string& featureName) { RememberVersion(featureName, {}); }

void FeatureCacheService::Load(const std::string& featureName, const std::string& versionUrl,
    const google::protobuf::Message& prototype, ResultCallback onComplete) {
    // A disabled service has no resolver, which Run needs to find the serializer and the HTTP
    // service.
    if (!GetServiceResolver()) return onComplete(Result<>::Failure("Failed to load feature data: " + featureName));
    std::make_shared<Run>(GetServiceResolver(), featureName, versionUrl, prototype, _forceEmbedded)
        ->Load(std::move(onComplete));
}

}  // namespace Foundation
