// What the game reports to its partners: where the player came from, where to send notifications, and how the game
// crashed. Also what it must never report.
#include <sys/wait.h>
#include <csignal>
#include <set>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/platform/analytics/analytic_service.h"
#include "framework/platform/device_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "framework/platform/links/deep_link_service.h"
#include "framework/platform/partners/crash_recorder.h"
#include "framework/platform/store/iap_service.h"
#include "game/session/bingo_analytics.h"
#include "game/session/deep_link_feature.h"
#include "game/session/login_feature.h"
#include "game/session/marketing_analytics.h"
#include "game/session/push_notifications.h"
#include "game/shell/analytics_members.h"
#include "practice/accounts.pb.h"
#include "practice/features/reports.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataPassportUpdateEmail.pb.h"
#include "protocol/cmdDataUtmCampaign.pb.h"
#include "stage/assets/assets.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"
#include "tests/game/evening.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// The tests play against a practice server and then read what arrived there: its Reports part
// files messages under their names, and the tests count the entries and search their text. A link
// is handed to a restart as if the player had opened it, and the test then asks the services of
// the new client what they made of it. The privacy tests turn the question round and look for what
// must be absent from the server's reports, the preferences, the log and the crash file.
class PartnersTest : public testing::Test {
protected:
    // Looking up a name that was never reported adds an empty list, so callers can test for
    // silence without a special case. The reference leads to the server's own list, which grows as
    // more reports arrive.
    std::vector<std::string>& Told(const std::string& what) {
        return _game.server.Part<practice::Reports>().Told[what];
    }
    // This returns as soon as the new client exists, which is before the lobby appears. Tests use
    // the gap to subscribe before the link has been dealt with, and they fetch services again
    // because the restart made a new client.
    void ComeBackBy(const std::string& link) {
        _game.StartAgain(link);
        _game.WaitUntil([] { return Client::BaseInstance() != nullptr; }, "the client to start");
    }

    Game _game;
};

TEST_F(PartnersTest, PushNotificationsAreRegisteredAndTracked) {
    _game.EnterLobby(5);
    ASSERT_EQ(Told("PushNotificationRegisterRequest").size(), 1U);
    EXPECT_NE(Told("PushNotificationRegisterRequest")[0].find("deviceToken: \"notify-"), std::string::npos);
    EXPECT_TRUE(Told("PushNotificationTrackRequest").empty());
    // Taking the errors here makes sure that those counted at the end of the test belong to the
    // start with the link.
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());

    ComeBackBy("pellavo://notification?engKey=gift&hri=evening");
    std::string key;
    // Keys are appended instead of assigned, so a key delivered twice would show up as "giftgift".
    const auto listening = Game::GetService<PushNotificationService>()->OnEngagementKeyReceived.Subscribe(
        [&](const std::string& received) { key += received; });
    _game.WaitFor("WorldTour");
    _game.Pass(5);
    EXPECT_EQ(key, "gift");
    ASSERT_EQ(Told("PushNotificationTrackRequest").size(), 1U);
    EXPECT_NE(Told("PushNotificationTrackRequest")[0].find(R"(payload { hri: "evening" engKey: "gift" })"),
        std::string::npos);
    // The link carries only engKey and hri, and the one error is the complaint about the missing
    // source.
    EXPECT_EQ(_game.TakeErrors().size(), 1U) << "the link doesn't name its source";
}

TEST_F(PartnersTest, CampaignIsReportedOnce) {
    _game.EnterLobby(5);
    // A start without a link still produces one conversion report, which calls the player organic.
    ASSERT_EQ(Told("AppsFlyerConversionDataRequest").size(), 1U);
    EXPECT_NE(Told("AppsFlyerConversionDataRequest")[0].find("Organic"), std::string::npos);

    // The parameter is written in mixed case on purpose. The request must still carry it as
    // utm_campaign.
    ComeBackBy("https://pellavo.example/play?UTM_Campaign=spring&utm_source=ads");
    _game.WaitFor("WorldTour");
    _game.Pass(5);
    // The start and the call by hand must together lead to a single campaign request. The platform
    // is switched first, so that the call runs as it would on a web page.
    Game::GetService<DeviceService>()->SetCurrentPlatform(PlatformType::WebGL);
    Game::GetFeature<DeepLinkFeature>()->RegisterOrigin();
    _game.Pass(1);
    ASSERT_EQ(Told("UtmCampaignRequest").size(), 1U);
    // The comparison ends at the opening quote of af_id, because the id itself isn't known to the
    // test.
    EXPECT_TRUE(Told("UtmCampaignRequest")[0].starts_with(R"(utm_campaign: "spring" utm_source: "ads" af_id: ")"));

    // This link has a source but no campaign. The "spring" of the previous visit must not be taken
    // over.
    ComeBackBy("https://pellavo.example/play?utm_source=ads");
    _game.WaitFor("WorldTour");
    EXPECT_FALSE(Game::GetFeature<DeepLinkFeature>()->GetWebUtmCampaign());
}

TEST_F(PartnersTest, InvitationLinkNamesTheInviter) {
    _game.EnterLobby(5);
    std::string invitation;
    const auto attribution = Game::GetService<AppsFlyerService>();
    const auto listening = attribution->OnLinkGenerated.Subscribe([&](const std::string& link) { invitation = link; });
    // The link arrives through OnLinkGenerated and not as a return value, so the subscription
    // comes first and some time has to pass before the link is used.
    attribution->GenerateInviteLink({{"deep_link_value", "7"}, {"af_force_deeplink", "true"}});
    _game.Pass(1);

    ComeBackBy(invitation);
    std::vector<std::string> found;
    // The values are asked for before the lobby appears, and the callback collects them when they
    // are known. They come in the order of the keys: "7" was passed in above, while "invite" was
    // added by the service that made the link.
    Game::GetService<IDeepLinkService>()->GetValuesByKeysAndHierarchyAsync(
        [&](const auto& values) { found.insert(found.end(), values.begin(), values.end()); }, {"click_event"},
        {"deep_link_value", "deep_link_sub1"});
    _game.WaitFor("WorldTour");
    EXPECT_EQ(found, (std::vector<std::string>{"7", "invite"}));
    EXPECT_EQ(Game::GetService<AppsFlyerService>()->DeepLinkEventsArgsList().size(), 1U);
}

TEST_F(PartnersTest, MilestonesAreSentToAdvertisers) {
    _game.EnterLobby(5);
    // Pretend that the player is new. The practice server never reports new players, because their client would use its
    // built-in catalogue, without the latest edits.
    const auto login = Game::GetFeature<LoginFeature>();
    // Change a copy and hand it to the login feature as if the server had just answered, so that
    // the usual path for new players runs.
    pellavo::LoginResponse answer = *login->LoginData();
    answer.set_isnew(true);
    login->OnLoginResponse(Result<pellavo::LoginResponse>(answer));
    _game.Pass(1);
    // at() throws if a partner was told nothing, which ends the test instead of reading past the
    // end of the list.
    for (const char* partner : {"attribution/event", "firebase/event"})
        EXPECT_NE(Told(partner).at(0).find("registration"), std::string::npos) << partner;
    const auto marketing = Game::GetService<IMarketingAnalyticsService>();
    // One call has to reach each partner in its own form: the attribution service gets af_revenue
    // as text, the other one a numeric value with a currency.
    marketing->SendEvent(MarketingAnalyticsEvent::purchase, {{"revenue", "4.99"}});
    marketing->SendOnce(MarketingAnalyticsEvent::first_end_game_summery);
    // The repeated call must have no effect. Registration, purchase and one first_end_game_summery
    // make the three events expected below.
    marketing->SendOnce(MarketingAnalyticsEvent::first_end_game_summery);
    _game.Pass(1);
    ASSERT_EQ(Told("attribution/event").size(), 3U);
    EXPECT_NE(Told("attribution/event")[1].find(R"("name":"af_purchase","parameters":{"af_revenue":"4.99")"),
        std::string::npos);
    EXPECT_NE(Told("firebase/event").at(1).find(R"("currency":"USD","value":4.99)"), std::string::npos);
}

TEST_F(PartnersTest, ACrashIsReportedAtTheNextStart) {
    _game.EnterLobby(5);
    const auto file = stage::Get<stage::Folders>().Logs() / "crash.txt";
    // The last byte is not valid UTF-8, as may happen in a file written during a crash. The check
    // below covers only the text before it, so the report may replace the byte.
    stage::WriteFile(file, "the end \xff");
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    const auto& crashes = _game.server.Part<practice::Reports>().Crashes;
    ASSERT_EQ(crashes.size(), 1U);
    EXPECT_TRUE(crashes[0].starts_with("the end "));
    // The file has to be gone after the report, or the same crash would be reported again at the
    // next start.
    EXPECT_FALSE(std::filesystem::exists(file));
}

// Tells developers who add an event what else it needs.
TEST_F(PartnersTest, EveryEventIsConfigured) {
    const auto config = stage::Get<stage::Assets>().Load<CommonAnalyticsConfig>("Analytics/events");
    // `missing` starts with the names of all enumerators and loses each one that the configuration
    // mentions. `known` holds the keys that the game can fill in.
    std::set<std::string> listed(config->EventsWithDuration.begin(), config->EventsWithDuration.end()), missing, known;
    const auto need = [&](auto, std::string_view name) { missing.emplace(name); };
    stage::ForEachEnumerator<Foundation::EventName>(need);
    stage::ForEachEnumerator<EventName>(need);
    // Merging must not add anything. With the events a and b, a duration for a leaves two names,
    // but a duration for c makes three. This has to happen before the loop below removes names
    // from `missing`.
    listed.insert(missing.begin(), missing.end());
    EXPECT_EQ(listed.size(), missing.size()) << "a duration is configured for an unknown event";
    for (const AnalyticsMember& member : AnalyticsMembers(*Client::BaseInstance()->GetServiceResolver()))
        known.insert(member.Key);
    std::string unknown;
    const auto check = [&](const std::vector<std::string>& keys) {
        for (const std::string& key : keys)
            if (!known.contains(key)) unknown += key + " ";
    };
    check(config->AnalyticsKeys);
    for (const AnalyticsEventConfig& event : config->Events) {
        // erase() returns 0 for a name that no enumerator has, and also for the second entry of
        // the same event, so duplicates are reported as well.
        if (missing.erase(event.EventName) == 0) unknown += event.EventName + " ";
        check(event.AnalyticsKeys);
    }
    EXPECT_EQ(missing, std::set<std::string>()) << "these events are missing in assets/Analytics/events.json";
    EXPECT_EQ(unknown, "") << "these names occur only in assets/Analytics/events.json";
}

TEST(PrivacyTest, NothingIsCollectedInProduction) {
    Game game([](Game&) {
        stage::Get<stage::Preferences>().SetString("environment", "production");
        // The production addresses lead to the practice server too, so anything sent by mistake
        // would arrive where the test can see it.
        stage::Get<BootstrapLoader>().SetShippedDocument(R"({ "payload": { "production": { "assets": "http://practice",
            "cdn": "http://practice", "login": "http://practice", "events": "http://practice" } } })");
    });
    game.EnterLobby(5);
    // The second start gives reports kept from the first one a chance to be sent.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(30);
    const auto& reports = game.server.Part<practice::Reports>();
    EXPECT_TRUE(reports.Events.empty());
    EXPECT_TRUE(reports.Crashes.empty());
    // Every name in this map is a failure, even one with an empty list. It must therefore not be
    // searched with operator[] beforehand, which would add a name.
    for (const auto& [what, told] : reports.Told) ADD_FAILURE() << what;
    const auto& preferences = stage::Get<stage::Preferences>();
    // Nothing may be kept on the device for later either.
    EXPECT_FALSE(preferences.Has("analytics_lost_batches"));
    EXPECT_FALSE(preferences.Has("practice_attribution_id"));
}

// Collects secrets that must not appear in a log, in a stored report or after a crash.
class Secrets {
public:
    void Add(const std::string& name, const std::string& secret) {
        // An empty secret would be found in every text, and a very short one by chance. A failed
        // check only leaves this method: the test goes on without that secret, but counts as
        // failed.
        ASSERT_GT(secret.size(), 5U) << name;
        _all.emplace_back(name, secret);
    }
    // Returns the names of the secrets found, each followed by a space, or an empty string if
    // there are none.
    std::string FindIn(const std::string& text) const {
        std::string found;
        for (const auto& [name, secret] : _all)
            if (text.find(secret) != text.npos) found += name + " ";
        return found;
    }

private:
    std::vector<std::pair<std::string, std::string>> _all;
};

TEST(PrivacyTest, LogsAndReportsContainNoSecrets) {
    constexpr const char* Sk = "known-sk-4711";
    constexpr const char* Mail = "ada.lovelace@pellavo.example";
    Evening evening(4);
    Game& game = evening.game;
    std::string logs;
    // Listening begins before the restart, so that the lines which deal with the link and its key
    // are collected too.
    const auto listening =
        stage::OnLogLine().Subscribe([&](const stage::LogLine& line) { logs += line.text + line.stack + '\n'; });
    game.StartAgain(std::string("pellavo://open?gv=1&sk=") + Sk);
    EXPECT_EQ(evening.Play(5), "");

    Secrets secrets;
    secrets.Add("sk", Sk);
    secrets.Add("mail", Mail);
    // The account is read after playing, so the secrets are those that the server holds for the
    // session just played.
    const practice::Account& account = game.OnServer().GetAccount();
    secrets.Add("server key", account.serverkey());
    secrets.Add("jwt", account.jwt());
    secrets.Add("token", account.longlivedtoken());

    pellavo::PassportUpdateEmailRequest request;
    request.set_email(Mail);
    // The address goes out in a real request, so it would be caught if requests were logged with
    // their contents.
    Game::GetService<ISocketService>()->Emit<pellavo::PassportUpdateEmailResponse>(request, {});
    const auto store = Game::GetService<IAPService>();
    std::string receipt;
    // The receipt is made during the purchase, so it has to be caught here. If the purchase fails,
    // the receipt stays empty and Secrets::Add reports it.
    store->OnPurchaseSucceed = [&](const Foundation::PurchaseResult& result) { receipt = result.Product.Receipt; };
    auto& provider = dynamic_cast<EnginePurchasingIAPProvider&>(*store->Provider());
    provider.InitializePurchasing({{"coins"}});
    game.Pass(1);
    provider.BuyProduct("coins", "intent");
    game.Pass(1);
    secrets.Add("receipt", receipt);

    // Log errors that contain all secrets, while no report can be sent.
    game.network->SetReachable(false);
    game.Pass(10);
    // The secrets appear in several shapes: as JSON fields, as parameters of an address and,
    // below, as a plain name with a value. Each shape has to be recognized.
    Debugger::LogError("the purchase failed",
        "{\"receipt\":\"" + receipt + "\",\"email\":\"" + Mail + "\"} http://practice/?jwt=" + account.jwt());
    Debugger::LogError(std::string("no answer from http://practice/?sk=") + Sk + " serverKey=" + account.serverkey());
    game.Pass(15);

    EXPECT_EQ(secrets.FindIn(logs), "");
    const std::string batches = stage::Get<stage::Preferences>().GetString("analytics_lost_batches");
    // Check first that the error was stored at all. Otherwise, finding no secrets in the batches
    // would prove nothing.
    EXPECT_NE(batches.find("the purchase failed"), std::string::npos);
    EXPECT_EQ(secrets.FindIn(batches), "");
    for (const std::string& event : game.server.Part<practice::Reports>().Events)
        EXPECT_EQ(secrets.FindIn(event), "") << event;
    const auto folder = stage::Get<stage::Folders>().Logs(), crash = folder / "crash.txt";
    // The crash has to happen in a child process, because the signal ends the process that raises
    // it. The child starts with a copy of this process's memory, including the lines logged so
    // far, and the parent waits for its end before reading the file.
    const pid_t child = ::fork();
    if (child == 0) StartCrashRecorder(crash), ::raise(SIGSEGV);
    ::waitpid(child, nullptr, 0);
    EXPECT_NE(stage::ReadFile(crash).value_or("").find("the purchase failed"), std::string::npos);
    // All files in the folder are searched, not only the crash log. Entries that can't be read
    // count as empty.
    for (const auto& file : std::filesystem::directory_iterator(folder))
        EXPECT_EQ(secrets.FindIn(stage::ReadFile(file.path()).value_or("")), "") << file.path();
}

}  // namespace
}  // namespace Engine
