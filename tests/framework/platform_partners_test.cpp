// Partner services: links into the game, crash reports, and purchases, which must never get lost.
#include <sys/wait.h>
#include <csignal>

#include "framework/net/internet_connection_service.h"
#include "framework/platform/firebase_app_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "framework/platform/links/deep_link_service.h"
#include "framework/platform/partners/crash_recorder.h"
#include "framework/platform/partners/practice_store_module.h"
#include "framework/platform/store/engine_purchasing.h"
#include "framework/platform/store/payload_storage.h"
#include "practice/server.h"
#include "stage/core/json.h"
#include "stage/net/network.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"
#include "stage/system/protected_storage.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

// Drives links, crash reports and purchases through the failures that real partners can cause.
// Attribution and Firebase are fakes that the tests control. Purchases run through `StoreRun`, one
// game session with its own network and client, whose callbacks write to `journal`. `StoreTest`
// owns the store server and the device folders, which outlive the sessions, so a purchase can be
// followed through restarts and simulated crashes. Real crashes happen in a forked child process,
// and the parent reads the report.
TEST(LinksTest, FindsParametersInAllLinkFormats) {
    // Contains a link inside the value of "u". Its "pk" is lifted to the top level, but its
    // "U=later" must not join the outer "u", unlike a repeated name within one level.
    const std::string deep = "https://a.b/?u=https%3A%2F%2Fc.d%2F%3Fpk%3Dgift%26U%3Dlater";
    // Names come out in lower case, so "a=1&A=2" is one parameter "a" with the joined value "1,2".
    // A parameter without a name is dropped, but an empty value is kept.
    const struct {
        std::string link;
        // Values are decoded repeatedly, but at most four times. Each round turns "%25" into "%":
        // "%252525" is down to "%" after three rounds, while "%2525252525" still reads "%25" after
        // four.
        LinkParameters parameters;
    } cases[]{
        {"", {}},
        {"https://a.b/path", {}},
        {"https://a.b/?pk=gift#top", {{"pk", "gift"}}},
        {"pellavo://open?PK=gift&sk=", {{"pk", "gift"}, {"sk", ""}}},
        {"pk=a+b&amp;gv=2", {{"pk", "a b"}, {"gv", "2"}}},
        {"a=1&A=2&=3", {{"a", "1,2"}}},
        {deep, {{"u", "https://c.d/?pk=gift&U=later"}, {"pk", "gift"}}},
        {"a=100%252525", {{"a", "100%"}}},
        {"a=100%2525252525", {{"a", "100%25"}}},
        {"a=%7B%22b%22%3A%22http%3A%2F%2Fc.d%3Fe%3D1%22%7D", {{"a", R"({"b":"http://c.d?e=1"})"}}},
        {"pellavo://open?sk=%FF&port=7&gv=%25C3%2528", {{"port", "7"}}},
        {"a=" + std::string(9000, 'x'), {}},
    };
    // Parameters that don't decode to valid UTF-8 are left out without harm to the others: the
    // byte FF is never valid, and "%25C3%2528" becomes the bytes C3 28, where C3 needs a
    // continuation byte. The link with 9000 characters is too long, so it yields no parameters at
    // all.
    for (const auto& row : cases) EXPECT_EQ(ParseLink(row.link), row.parameters) << row.link;

    // A link may contain another link, which may contain a third one, and so on. The parser must limit the depth.
    std::string nested = "end=1";
    // Wraps from the inside out, so "x11" is the outermost name and "end" the innermost. Without a
    // limit, all 13 names would be found.
    for (int i = 0; i < 12; ++i) nested = "x" + std::to_string(i) + "=http://a?" + nested;
    EXPECT_LE(ParseLink(nested).size(), 8U);
}

class FakeAttribution final : public IAttributionSdk {
public:
    void Start(const AppsFlyerConfig&) override {}
    std::string GetAppsFlyerId() const override { return "install"; }
    void GenerateUserInviteLink(const Parameters&) override { OnInviteLinkGenerated.Raise("pellavo://click?a=1"); }
    void SendEvent(const std::string&, const Parameters&) override {}
    void Find(const char* link) {
        OnDeepLinkReceived.Raise({.Status = DeepLinkStatus::FOUND,
            .DeepLink = std::make_shared<const stage::Json>(stage::Json::parse(link))});
    }
};

class PartnersTest : public ClientTest {
protected:
    PartnersTest() { Inject<AppsFlyerService>(std::make_shared<AppsFlyerService>(_sdk)); }

    const std::shared_ptr<FakeAttribution> _sdk = std::make_shared<FakeAttribution>();
};

TEST_F(PartnersTest, SearchReturnsFirstLinkWithAllKeys) {
    const auto links = std::make_shared<DeepLinkService>();
    Inject<IDeepLinkService>(links);
    links->Start();
    std::string told;
    const auto search = [&](const std::string& name, std::vector<std::string> keys) {
        links->GetValuesByKeysAndHierarchyAsync(
            [&told, name](const std::vector<std::string>& values) {
                told += name + ":";
                for (const std::string& value : values) told += value + ",";
            },
            {"click_event", "other"}, std::move(keys));
    };
    search("kin", {"deep_link_value", "deep_link_sub1"});
    search("key", {"pk"});
    // One of two keys isn't enough. The next link has both keys, but outside the objects named in
    // the search, which doesn't count either.
    _sdk->Find(R"({"click_event": {"deep_link_value": "7"}})");
    _sdk->Find(R"({"deep_link_value": "7", "deep_link_sub1": "invite"})");
    EXPECT_EQ(told, "");
    // The number 7 is delivered as the text "7". "PK" doesn't match the key "pk", so the other
    // search goes on. The search "kin" ends here, which is why the 8 in the next link isn't told.
    _sdk->Find(R"({"click_event": {"deep_link_value": 7, "deep_link_sub1": "invite", "PK": "big"}})");
    _sdk->Find(R"({"click_event": {"deep_link_value": 8, "deep_link_sub1": "invite"}})");
    EXPECT_EQ(told, "kin:7,invite,");
    _sdk->Find(R"({"click_event": null, "other": {"pk": "gift"}})");
    EXPECT_EQ(told, "kin:7,invite,") << "the first name that a link contains decides";
    _sdk->Find(R"({"other": {"pk": "gift"}})");
    EXPECT_EQ(told, "kin:7,invite,key:gift,");
    // Links that arrived earlier are kept, so a search that starts late is answered within the
    // call.
    search("late", {"pk"});
    EXPECT_EQ(told, "kin:7,invite,key:gift,late:gift,");
    EXPECT_EQ(TakeErrors().size(), 3U) << "the link with null, once for each search";
}

TEST_F(PartnersTest, ConversionDataIsDeliveredOnceAvailable) {
    const auto service = Services().Require<AppsFlyerService>();
    std::string told;
    const auto note = [&](const Result<stage::Json>& data) {
        told += data.Success() ? data.Data().value("af_status", "") : "failed";
        told += ' ';
    };
    service->GetAppsFlyerConversionData(note);
    service->GetAppsFlyerConversionData(note);
    EXPECT_EQ(told, "");
    _sdk->OnConversionDataSuccess.Raise(R"({"af_status": "Organic"})");
    service->GetAppsFlyerConversionData(note);
    EXPECT_EQ(told, "Organic Organic Organic ");
    // One event and one new call add three notes, so callers that already had a success are told
    // of the later failure too.
    _sdk->OnConversionDataFail.Raise("late");
    service->GetAppsFlyerConversionData(note);
    EXPECT_EQ(told, "Organic Organic Organic failed failed failed ");

    // Values from links must never be logged: they may give access to an account.
    TakeErrors();
    _sdk->OnAppOpenAttribution.Raise(R"({"sk": "4711", "campaign": null})");
    const auto errors = TakeErrors();
    ASSERT_EQ(errors.size(), 1U);
    EXPECT_EQ(errors[0].find("4711"), std::string::npos) << errors[0];
}

// A Firebase that may be unavailable at first. `works` is the number of the first check that succeeds.
class FakeFirebase final : public IFirebaseSdk {
public:
    explicit FakeFirebase(int works) : _works(works) {}
    bool HasGooglePlayServices() const override { return true; }
    void CheckAndFixDependencies(std::function<void(DependencyStatus)> onChecked) override {
        // The check is counted before it throws, and `onChecked` isn't called then. So with
        // `works` at 2, the second check succeeds whether the first one throws or reports
        // `UnavailableUpdating`.
        if (++checks == 1 && isThrowing) throw std::runtime_error("broken");
        onChecked(checks >= _works ? DependencyStatus::Available : DependencyStatus::UnavailableUpdating);
    }
    std::optional<FirebaseApp> DefaultInstance() const override { return FirebaseApp{"app", "project", "id"}; }
    void Log(const std::string&) override {}
    void SetUserId(const std::string&) override {}
    void LogEvent(const std::string&, const Parameters&) override {}
    stage::Subscription OnTokenReceived(std::function<void(const std::string&)>) override { return {}; }
    stage::Subscription OnMessageReceived(std::function<void(const FirebaseMessage&)>) override { return {}; }

    int checks = 0;
    bool isThrowing = false;

private:
    const int _works;
};

TEST_F(PartnersTest, FirebaseStartIsReportedToAllCallers) {
    Inject<InternetConnectionService>(std::make_shared<InternetConnectionService>());
    // A failed check is repeated, but three checks are the limit: an SDK that would work at the
    // ninth check leaves the callers with "-".
    const struct {
        int worksAt;
        bool isThrowing;
        const char* told;
        int checks;
    } cases[]{{1, false, "+++", 1}, {2, false, "+++", 2}, {2, true, "+++", 2}, {9, false, "---", 3}};
    for (const auto& row : cases) {
        const auto sdk = std::make_shared<FakeFirebase>(row.worksAt);
        sdk->isThrowing = row.isThrowing;
        const auto service = std::make_shared<FirebaseAppService>(sdk);
        service->Init(Services(), *_client.GetConfigResolver());
        std::string told;
        const auto note = [&](bool isUsable) { told += isUsable ? '+' : '-'; };
        service->Initialize(note);
        service->Initialize([](bool) { throw std::runtime_error("a bad listener"); });
        service->Initialize(note);
        EXPECT_EQ(told, "");
        Step(0.5, 20);
        service->Initialize(note);
        EXPECT_EQ(told.size(), 2U) << "the callback must not run inside the call";
        Step();
        EXPECT_EQ(told, row.told);
        EXPECT_EQ(sdk->checks, row.checks);
        service->Dispose();
    }
}

// One session of the game on a device whose folder remains for the next session.
class StoreRun {
public:
    StoreRun(practice::Server& server, const std::filesystem::path& data, std::vector<ProductInfo> catalog)
        : stage({.drivenClocks = true, .data = data}) {
        network->Listen("practice", server);
        stage::Get<stage::Network>().Use(network);
        client.GetServiceResolver()->Inject<MonoService>(std::make_shared<MonoService>());
        client.GetServiceResolver()->Inject<ITimerService>(std::make_shared<TimerService>());
        client.GetServiceResolver()->InitializeServices();
        provider = std::make_shared<EnginePurchasingIAPProvider>(
            std::make_shared<PracticeStoreModule>("http://practice/partners"),
            client.GetServiceResolver()->Require<ITimerService>(), IAPConfig());
        const auto note = [this](const char* what) {
            return [this, what](const PurchaseResult& result) {
                journal += std::string(what) + result.Product.Id + (result.Product.Receipt.empty() ? "" : "!");
                journal += result.Payload.empty() ? " " : "/" + result.Payload + " ";
            };
        };
        // The callbacks are set before the store connects, because connecting may already restore
        // purchases from an earlier session.
        provider->Init(note("bought "), note("failed "), note("restored "));
        provider->InitializePurchasing(std::move(catalog));
        // Gives the store time to connect, so `journal` has the restored purchases as soon as the
        // constructor returns. Some tests read it right there.
        Pass();
    }
    void Pass(double seconds = 1) {
        for (double passed = 0; passed < seconds; passed += 0.1) stage::Get<stage::Loop>().Step(0.1);
    }

    // Declared first, so it is created before the network, client and provider, and destroyed
    // after them.
    stage::Stage stage;
    const std::shared_ptr<stage::wire::MemoryNetwork> network = std::make_shared<stage::wire::MemoryNetwork>();
    Client client;
    std::shared_ptr<EnginePurchasingIAPProvider> provider;
    // The results of purchases, such as "bought coins!/intent ". "!" means that there is a receipt, and the text after
    // the slash is the payload.
    std::string journal;
};

class StoreTest : public testing::Test {
protected:
    StoreTest() { std::filesystem::remove_all(_home), std::filesystem::create_directories(_home); }
    ~StoreTest() override { std::filesystem::remove_all(_home); }
    std::filesystem::path Device(const std::string& name) const { return _home / name; }
    // Simulates a crash: the device `next` gets the files that are on the disk at this moment.
    void Kill(const std::string& device, const std::string& next) const {
        // The session that writes the folder goes on running. The copy throws if a file already
        // exists in the target, so each simulated crash needs a fresh device name.
        std::filesystem::copy(Device(device), Device(next), std::filesystem::copy_options::recursive);
    }

    const std::filesystem::path _home =
        std::filesystem::temp_directory_path() / ("pellavo-store-" + std::to_string(::getpid()));
    practice::Server _server{{.seed = 1}};
    const std::vector<ProductInfo> _catalog{{"coins"}, {"gems"}};
};

TEST_F(StoreTest, PurchasesAreRestoredUntilConfirmed) {
    {
        StoreRun shop(_server, Device("first"), _catalog);
        shop.provider->BuyProduct("hats", "never sold");
        shop.provider->BuyProduct("coins", "intent");
        // No step has passed since the purchase, so what is needed to restore it must be on the
        // disk by the time `BuyProduct` returns. Otherwise, the second device couldn't report
        // "restored coins!/intent".
        Kill("first", "second");
        shop.Pass();
        EXPECT_EQ(shop.journal, "failed hats bought coins! ");
    }
    {
        // The game was killed after the payment, before the coins were delivered. At the next start, the shop no longer
        // sells coins, but must still deliver them.
        StoreRun shop(_server, Device("second"), {{"gems"}});
        EXPECT_EQ(shop.journal, "restored coins!/intent ");
    }
    StoreRun shop(_server, Device("second"), _catalog);
    // "coins" is still unconfirmed, so a second purchase fails and the first one is delivered once
    // more. Its payload stays "intent"; "again" must not replace it.
    shop.provider->BuyProduct("coins", "again");
    shop.Pass();
    EXPECT_EQ(shop.journal, "restored coins!/intent failed coins restored coins!/intent ");
    shop.journal.clear();
    shop.provider->ConfirmPendingPurchase("coins");
    EXPECT_FALSE(stage::Get<PayloadStorage>().GetPayload("coins"));
    // Copied right after the confirmation and before the next purchase. The third device must
    // restore nothing, so the confirmation has to be on the disk at once.
    Kill("second", "third");
    shop.provider->BuyProduct("coins", "again");
    shop.Pass();
    EXPECT_EQ(shop.journal, "bought coins! ");
    EXPECT_EQ(StoreRun(_server, Device("third"), _catalog).journal, "");
}

// The purchase fails because the receipt can't be fetched. The player still gets the coins once the store can be
// reached again.
TEST_F(StoreTest, LostReceiptIsDeliveredLater) {
    StoreRun shop(_server, Device("first"), _catalog);
    shop.network->StopListening("practice");
    shop.provider->BuyProduct("coins", "intent");
    shop.Pass(12);
    EXPECT_TRUE(shop.journal.starts_with("failed coins ")) << shop.journal;
    shop.network->Listen("practice", _server);
    shop.journal.clear();
    shop.Pass(12);
    // The failure must not delete the payload, because the later delivery still needs "intent".
    EXPECT_EQ(shop.journal, "restored coins!/intent ");
    shop.provider->ConfirmPendingPurchase("coins");
}

// One purchase is still pending, for example because the player pays in cash. A second purchase of the same product
// must not replace its payload.
TEST_F(StoreTest, PendingPurchaseKeepsItsPayload) {
    StoreRun shop(_server, Device("first"), {});
    // No store answers behind this provider, so the test plays the store and calls the listener
    // itself. `shop` only lends its stage and timers.
    const auto provider = std::make_shared<EnginePurchasingIAPProvider>(std::make_shared<MissingStoreModule>(),
        shop.client.GetServiceResolver()->Require<ITimerService>(), IAPConfig());
    IStoreListener& listener = *provider;
    // "his" is stored first, so "hers" is turned away. Neither failure may clear the payload, not
    // even a cancellation, since it may concern the second attempt and not the pending one.
    for (const auto reason : {PurchaseFailureReason::ExistingPurchasePending, PurchaseFailureReason::UserCancelled}) {
        for (const char* const payload : {"his", "hers"}) provider->BuyProduct("coins", payload);
        listener.OnPurchaseFailed({.Id = "coins"}, reason);
        EXPECT_EQ(stage::Get<PayloadStorage>().GetPayload("coins"), "his");
    }
}

TEST_F(StoreTest, DamagedStoreDataDoesntBlockPurchases) {
    for (const char* text : {"{", "[]", R"({"keys":["coins"],"values":[]})"}) {
        {
            // Writes through the real storage classes, so the damage is in the stored text itself.
            // The inner block ends this stage before `StoreRun` opens the same folder.
            stage::Stage stage({.drivenClocks = true, .data = Device("first")});
            stage::Get<stage::ProtectedStorage>().Save("IAPPayloadStorage", text);
            stage::Get<stage::Preferences>().SetString("practice_store_orders", text);
        }
        StoreRun shop(_server, Device("first"), _catalog);
        shop.provider->BuyProduct("coins", "intent");
        shop.Pass();
        EXPECT_EQ(shop.journal, "bought coins! ") << text;
        shop.provider->ConfirmPendingPurchase("coins");
    }
}

TEST_F(StoreTest, UnreachableStoreIsRetried) {
    StoreRun shop(_server, Device("first"), {});
    int told = 0, failed = 0;
    const auto listening = shop.provider->OnPurchasingInitialized.Subscribe([&](const Result<>& result) {
        ++told;
        failed += result.Failed();
    });
    shop.network->StopListening("practice");
    shop.provider->InitializePurchasing(_catalog);
    // While the store is away, silence is expected: neither success nor failure is told. Retries
    // continue and must connect within about 6 seconds once it is back.
    shop.Pass(12);
    EXPECT_EQ(told, 0);
    shop.network->Listen("practice", _server);
    shop.Pass(6);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(failed, 0);
}

TEST_F(StoreTest, StoreConnectsLateWithoutGameRestart) {
    StoreRun shop(_server, Device("first"), {});
    shop.network->StopListening("practice");
    shop.provider->InitializePurchasing(_catalog);
    // Even after 200 seconds the provider must go on trying. `InitializePurchasing` isn't called
    // again, so a successful try has to come within about 75 seconds of the store's return.
    shop.Pass(200);
    EXPECT_FALSE(shop.provider->IsPurchasingInitialized());
    shop.network->Listen("practice", _server);
    shop.Pass(75);
    EXPECT_TRUE(shop.provider->IsPurchasingInitialized());
}

TEST(CrashTest, CrashReportContainsTheLastLogLines) {
    const auto folder = std::filesystem::temp_directory_path() / ("pellavo-crash-" + std::to_string(::getpid()));
    const auto file = folder / "Logs" / "crash.txt";
    // More notes than fit, and exactly as many as fit.
    for (const auto& [signal, length] : {std::pair{SIGSEGV, 70'000}, std::pair{SIGABRT, 65'521}}) {
        const pid_t child = ::fork();
        // Only the child crashes. If the signal doesn't end it, `_exit` leaves without running the
        // rest of the tests a second time, and the parent sees a normal exit instead of a signal.
        if (child == 0) {
            StartCrashRecorder(file);
            // With its line break, the shorter note has 65,522 bytes. The 14 bytes of the last
            // line bring the total to 65,536, or 64 KiB, the limit that the second case meets
            // exactly.
            NoteForCrash(std::string(static_cast<std::size_t>(length), 'x') + "\n");
            NoteForCrash("the last line\n");
            ::raise(signal);
            ::_exit(0);
        }
        int status = 0;
        ::waitpid(child, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status));
        EXPECT_EQ(WTERMSIG(status), signal);
        const std::string report = stage::ReadFile(file).value_or("");
        EXPECT_NE(report.find("x\nthe last line\n"), report.npos);
        EXPECT_NE(report.find('['), report.npos) << "the report must contain the call stack";
        EXPECT_LT(report.size(), 80'000U);
        std::filesystem::remove_all(folder);
    }
}

}  // namespace
}  // namespace Foundation
