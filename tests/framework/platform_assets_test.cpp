// Assets that the game downloads.
#include "framework/assets/asset_delivery.h"
#include "framework/core/ab_testing_service.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/net/http_service.h"
#include "framework/platform/device_service.h"
#include "stage/assets/bundle_packer.h"
#include "stage/assets/text_asset.h"
#include "stage/core/json.h"
#include "stage/system/digest.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "tests/framework/practice_fixture.h"
#include "tests/zip.h"

namespace Foundation {
namespace {

// Runs the asset service against a practice server inside the test process, to check what is
// downloaded, cached, retried and refused. The fixture itself listens as the host "practice" and
// passes requests on to `_server`, so that it can hold back a request or spoil an answer on the
// way. A test packs texts into bundles, publishes them, opens the service and loads assets by
// name; `_asked` then tells which files the client requested since the log was last cleared.
// Publishing comes before `Open`, because the service asks for the manifest when it starts.
class DeliveryTest : public PracticeTest, public stage::wire::Service {
protected:
    explicit DeliveryTest(RequestMethods method = RequestMethods::EngineWebRequest) {
        _network->Listen("practice", *this);
        stage::Get<BootstrapLoader>().SetShippedDocument(
            R"({"payload": {"development": {"assets": "http://practice"}}})");
        stage::Get<BootstrapLoader>().Ready([] {});
        Inject<DeviceService>(std::make_shared<DeviceService>());
        _flags = Inject<ABTestingService>(std::make_shared<ABTestingService>());
        HTTPServiceConfig http = *_client.GetConfigResolver()->GetConfig<HTTPServiceConfig>();
        http.HTTPMethod = method;
        _client.GetConfigResolver()->SetConfig(http);
        Inject<IHttpService>(std::make_shared<HTTPService>());
        _server.onTraffic = [this](const practice::Traffic& traffic) {
            const std::string name = traffic.name.substr(traffic.name.rfind('/') + 1);
            // Cuts the name at the first `~`, `-` or `_`, so the log doesn't depend on what
            // follows: "winter~old" is noted as "winter ". A name without such a sign is kept
            // whole.
            if (traffic.kind == practice::Traffic::Page) _asked += name.substr(0, name.find_first_of("~-_")) + ' ';
        };
        AssetBundlesConfig config = *_client.GetConfigResolver()->GetConfig<AssetBundlesConfig>();
        config.ForceEmbeddedForNewUsers = false;
        // Short enough for the stalled downloads below: they wait 600 steps of 0.05 seconds, which
        // is 30 seconds and covers three timeouts of 5 seconds.
        config.BundleRequestTimeoutSeconds = 5;
        _client.GetConfigResolver()->SetConfig(config);
    }

    // Answers with a header that lets the client cache each file for an hour, even a damaged one, as real servers do.
    void OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer)> reply) override {
        // Stalling is tested before damage, so a file that is marked as both gets no answer at
        // all. The reply is kept without being called, which leaves the request open and lets a
        // test count the attempts by the length of `_unanswered`.
        if (!_stalled.empty() && request.url.find(_stalled) != std::string::npos)
            return _unanswered.push_back(std::move(reply));
        // Decided now and captured by value, because `request` is moved away in the next statement
        // and the answer may come after a test has changed `_damaged`.
        const bool isDamaged = !_damaged.empty() && request.url.find(_damaged) != std::string::npos;
        _server.OnRequest(std::move(request), [isDamaged, reply = std::move(reply)](stage::wire::Answer answer) {
            // Only the body changes. The status stays as the server sent it, so the client can
            // notice the damage only by the content.
            if (isDamaged) answer.body = "half of it";
            answer.headers.emplace_back("Cache-Control", "max-age=3600");
            reply(std::move(answer));
        });
    }
    void OnSocket(std::string, std::shared_ptr<stage::wire::WebSocket>) override {}

    // Packs these texts into bundles. The keys are paths: each folder becomes a bundle.
    stage::PackedBundles Pack(const std::map<std::string, std::string>& texts) {
        const auto folder = stage::Get<stage::Folders>().Data() / "designs";
        std::filesystem::remove_all(folder);
        std::set<std::string> folders;
        for (const auto& [file, text] : texts) {
            stage::WriteFile(folder / file, text);
            folders.insert(file.substr(0, file.find('/')));
        }
        return stage::PackFolders(folder, {folders.begin(), folders.end()});
    }
    void Publish(const stage::PackedBundles& packed) {
        auto files = packed.files;
        files.emplace("manifest.json", packed.manifest);
        _server.Publish(std::move(files));
    }

    // Restarts the asset service, as a restart of the game does.
    void Open() {
        if (_assets) _assets->Dispose();
        _asked.clear();
        _assets = std::make_shared<AssetBundlesService>();
        _assets->Init(Services(), *_client.GetConfigResolver());
        _assets->InitializeManifest();
    }
    std::string Load(const std::string& name, const std::string& fallback = {}) {
        // Three outcomes stay distinguishable: "never" if no callback came within 40 steps of 0.05
        // seconds (2 seconds), "nothing" if the request failed, and otherwise the text.
        std::string text = "never";
        _assets->LoadAsset<stage::TextAsset>(name,
            stage::InAnyCase([&](const auto& asset) { text = asset.Success() ? asset.Data().Text() : "nothing"; }),
            {.FallbackAsset = fallback});
        Step(0.05, 40);
        return text;
    }

    std::shared_ptr<ABTestingService> _flags;
    std::shared_ptr<AssetBundlesService> _assets;
    std::string _asked;
    std::string _damaged, _stalled;
    std::vector<std::function<void(stage::wire::Answer)>> _unanswered;
};

TEST_F(DeliveryTest, BundlesAreDownloadedOnceAndCached) {
    Publish(Pack({{"winter/poem.txt", "snow"}, {"summer/poem2.txt", "sun"}}));
    Open();
    EXPECT_EQ(Load("poem"), "snow") << "requested before the manifest was loaded";
    // The asset request waited for the manifest, then fetched just the bundle that contains the
    // poem. "summer" is absent because nothing asked for one of its assets.
    EXPECT_EQ(_asked, "ManifestVersion BundleManifest winter ");
    EXPECT_EQ(Load("CommonLoggerConfig", "poem").front(), '{') << "shipped assets must remain available";
    EXPECT_EQ(Load("ballad", "poem"), "snow");

    Open();
    EXPECT_EQ(Load("poem"), "snow");
    EXPECT_EQ(_asked, "ManifestVersion ");

    // A changed bundle gets a new file name, and the old file is deleted. A manifest of an older version of the game is
    // deleted as well.
    const auto cache = stage::Get<stage::Folders>().Data() / "AssetBundles";
    stage::WriteFile(cache / "BundleManifest_1~old.bytes", "spring");
    const auto count = [&] { return std::distance(std::filesystem::directory_iterator(cache), {}); };
    Publish(Pack({{"winter/poem.txt", "ice"}, {"summer/poem2.txt", "sun"}}));
    Open();
    EXPECT_EQ(Load("poem"), "ice");
    EXPECT_EQ(count(), 2) << "only the new manifest and the new bundle remain";
}

TEST_F(DeliveryTest, DamagedBundlesAreNeverUsed) {
    const auto packed = Pack({{"winter/poem.txt", "snow"}});
    Publish(packed);
    for (const char* damaged : {"BundleManifest", "winter"}) {
        _damaged = damaged;
        Open();
        EXPECT_EQ(Load("poem"), "nothing");
    }
    _damaged.clear();
    // The service isn't reopened, so it must not hold on to the failure. The damaged answer was
    // also marked as cacheable for an hour, so the retry must not be served from that copy.
    EXPECT_EQ(Load("poem"), "snow") << "the next request must retry the download";

    // There is one bundle, so the first entry is its file. The copy on the disk is overwritten,
    // and the next start must notice that and download this bundle again, but not the manifest.
    stage::WriteFile(
        stage::Get<stage::Folders>().Data() / "AssetBundles" / packed.files.begin()->first, "a disk's own idea");
    Open();
    EXPECT_EQ(Load("poem"), "snow");
    EXPECT_EQ(_asked, "ManifestVersion winter ");

    // A bundle name that leads out of the cache folder must be refused.
    const std::string outside = "../../outside~" + stage::Md5("x");
    // The name ends with the digest of the published body "x", so name and content agree, and only
    // the path gives a reason to refuse. The new hash "next" makes the client fetch this manifest.
    stage::Json manifest = {{"hash", "next"}, {"assetsMap", {{"poem", outside}}},
        {"bundlesMap", {{outside, {{"bundleName", outside}}}}}, {"bundleNamesMap", {{"poems", outside}}}};
    _server.Publish({{"manifest.json", manifest.dump()}, {"outside~" + stage::Md5("x"), "x"}});
    Open();
    EXPECT_EQ(Load("poem"), "nothing");
    bool isRefused = false;
    _assets->DownloadBundle("poems", stage::InAnyCase([&](const Result<>& result) { isRefused = result.Failed(); }));
    Step(0.05, 40);
    EXPECT_TRUE(isRefused);
    // No "outside" in the log: both ways to the bundle, by asset and by bundle name, were refused
    // before a request was sent.
    EXPECT_EQ(_asked, "ManifestVersion BundleManifest ");
}

constexpr const char *TimeoutFlag = "asset_bundle_download_timeout", *ClearFlag = "clear_all_cached_ab_versions",
                     *LegacyFlag = "UseLegacyHttpRequestForBundles";

// Uses the request method `Tessel`, which may repeat a request after any failure.
class FlaggedDeliveryTest : public DeliveryTest {
protected:
    FlaggedDeliveryTest() : DeliveryTest(RequestMethods::Tessel) {}

    const std::filesystem::path _cache = stage::Get<stage::Folders>().Data() / "AssetBundles";
};

TEST_F(FlaggedDeliveryTest, FlagsControlFailedDownloads) {
    Publish(Pack({{"winter/poem.txt", "snow"}}));
    // Stalled requests are sent three times, or once with the timeout flag. The clear flag removes
    // old versions when the answer was damaged, but after a stall only if the timeout flag is set
    // too. In the last row, the legacy flag leads to the same result as no flags at all.
    const struct {
        ABTestingService::Flags flags;
        bool isStalled;
        std::size_t stalledAttempts;
        bool keepsVersions;
    } Cases[] = {
        {{}, true, 3, true},
        {{}, false, 0, true},
        {{{TimeoutFlag, true}}, true, 1, true},
        {{{ClearFlag, true}}, true, 3, true},
        {{{ClearFlag, true}}, false, 0, false},
        {{{TimeoutFlag, true}, {ClearFlag, true}}, true, 1, false},
        {{{TimeoutFlag, true}, {ClearFlag, true}, {LegacyFlag, true}}, true, 3, true},
    };
    for (const auto& [flags, isStalled, stalledAttempts, keepsVersions] : Cases) {
        SCOPED_TRACE(testing::PrintToString(flags) + (isStalled ? " stalled" : " damaged"));
        _flags->InitFlags(flags);
        _stalled = isStalled ? "winter" : "";
        _damaged = "winter";
        _unanswered.clear();
        Open();
        Step(0.05, 20);
        // Written after the start has had 20 steps, so that the failed download decides their
        // fate. "wintergarden~old" begins with "winter" too and must survive in each row: a bare
        // prefix isn't enough to count as an old version.
        for (const char* const kept : {"winter~old", "wintergarden~old"}) stage::WriteFile(_cache / kept, "ice");
        bool hasFailed = false;
        _assets->DownloadBundle(
            "winter", stage::InAnyCase([&](const Result<>& result) { hasFailed = result.Failed(); }));
        Step(0.05, 600);
        EXPECT_TRUE(hasFailed);
        EXPECT_EQ(_unanswered.size(), stalledAttempts);
        EXPECT_EQ(std::filesystem::exists(_cache / "winter~old"), keepsVersions);
        EXPECT_TRUE(std::filesystem::exists(_cache / "wintergarden~old"));
    }
}

TEST_F(FlaggedDeliveryTest, LegacyDownloadsAreNotCachedOnDisk) {
    const auto packed = Pack({{"winter/poem.txt", "snow"}});
    Publish(packed);
    // The asset service starts before the player signs in, so it uses the flags that the last session has stored.
    ABTestingService().InitFlags({{LegacyFlag, true}});
    Open();
    // The running service keeps the flags it started with. Clearing them here must not switch it
    // back to disk caching, as the last check shows.
    _flags->InitFlags({});
    _damaged = "winter";
    EXPECT_EQ(Load("poem"), "nothing");
    _damaged.clear();
    _asked.clear();
    // Only fetches the bundle. The log is cleared before, so the single "winter " proves that the
    // following `Load` needed no second request.
    _assets->DownloadAssetBundle("poem", [](const Result<>&) {});
    Step(0.05, 20);
    EXPECT_EQ(Load("poem"), "snow");
    EXPECT_EQ(_asked, "winter ") << "the downloaded bundle waits in memory";
    EXPECT_FALSE(std::filesystem::exists(_cache / packed.files.begin()->first));
}

TEST(BundleManifest, IsReadFromJsonAndBytes) {
    ProtoSerializer serializer;
    const auto fromTool =
        BundleManifest::Read(R"({"hash": "one", "bundlesMap": {"a~1": {}}, "since": "tomorrow"})", &serializer);
    ASSERT_TRUE(fromTool.Success()) << "unknown fields of a newer tool are ignored";
    const std::string bytes = fromTool.Data()->Write();
    for (const std::string& form : {bytes, Zip(bytes)})
        EXPECT_TRUE(BundleManifest::Read(form, &serializer).Data()->GetBundle("a~1").Success());
    // An empty text, bytes without their beginning and a zip cut after 12 bytes must give a failed
    // result, not a partial manifest.
    for (const std::string& damaged : {std::string(), bytes.substr(1), Zip(bytes).substr(0, 12)})
        EXPECT_TRUE(BundleManifest::Read(damaged, &serializer).Failed());
}

TEST_F(DeliveryTest, MissingEmbeddedBundlesAreDownloadedOnce) {
    const auto packed = Pack({{"winter/poem.txt", "snow"}});
    stage::Json manifest = stage::Json::parse(packed.manifest);
    // Claims that each bundle ships with the game, though the test provides none. The service must
    // then fall back to a download, and the second start must find the bundle in the cache.
    for (auto& bundle : manifest["bundlesMap"]) bundle["state"] = "Embedded";
    AssetBundlesConfig config = *_client.GetConfigResolver()->GetConfig<AssetBundlesConfig>();
    config.EmbeddedManifest = std::make_shared<stage::TextAsset>(manifest.dump());
    _client.GetConfigResolver()->SetConfig(config);
    Publish(packed);
    for (const char* asked : {"ManifestVersion BundleManifest winter ", "ManifestVersion "}) {
        Open();
        EXPECT_EQ(Load("poem"), "snow");
        EXPECT_EQ(_asked, asked);
    }
}

TEST_F(DeliveryTest, ConcurrentRequestsShareOneDownload) {
    Publish(Pack({{"a/one.txt", "1"}, {"a/two.txt", "2"}}));
    Open();
    Step(0.05, 20);
    _asked.clear();
    std::string journal;
    _assets->DownloadAssetBundle(
        "one", stage::InAnyCase([&](const Result<>& result) { journal += result.Success() ? "there " : "missing "; }));
    _assets->LoadAsset<stage::TextAsset>(
        "two", stage::InAnyCase([&](const auto& text) { journal += text.Data().Text() + ' '; }));
    _assets->DownloadBundle(
        "a", stage::InAnyCase([&](const Result<>& result) { journal += result.Success() ? "loaded " : "failed "; }));
    _assets->DownloadBundle(
        "b", stage::InAnyCase([&](const Result<>& result) { journal += result.Success() ? "loaded " : "unknown "; }));
    Step(0.05, 20);
    // One request serves three callers. "b" is no known bundle and fails without a request, and
    // its "unknown" comes first in the journal although it was asked for last.
    EXPECT_EQ(_asked, "a ");
    EXPECT_EQ(journal, "unknown loaded there 2 ") << "although the first request only wanted to download the bundle";
}

}  // namespace
}  // namespace Foundation
