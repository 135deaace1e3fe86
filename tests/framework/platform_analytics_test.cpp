// Analytics events: how they are sent, and what happens to them if the server doesn't accept them.
#include <set>

#include <nlohmann/json.hpp>

#include "framework/logs/logger_service.h"
#include "framework/net/http_service.h"
#include "framework/net/internet_connection_service.h"
#include "framework/net/proto_serializer.h"
#include "framework/platform/analytics/analytic_service.h"
#include "protocol/cmdDataBiEvent.pb.h"
#include "stage/core/clock.h"
#include "stage/core/json.h"
#include "stage/net/network.h"
#include "stage/system/digest.h"
#include "stage/system/preferences.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

// The stored events lie under this key in the preferences, as JSON text. Tests use it to read them
// or to plant damaged ones.
constexpr const char* LostBatches = "analytics_lost_batches";

// The server that receives events. It accepts them, refuses them, or never answers.
class Gate final : public stage::wire::Service {
public:
    enum Mood { Open, Refusing, Silent };

    void OnRequest(stage::wire::Request post, std::function<void(stage::wire::Answer)> reply) override {
        // Keeping the reply without calling it leaves the request open until the client's own
        // timeout. The length of the list tells how many requests ended this way.
        if (mood == Silent) return silent.push_back(std::move(reply));
        if (mood == Refusing) return reply({.status = 503});
        pellavo::BiEventRequest request;
        request.ParseFromString(post.body);
        sizes += std::to_string(request.events_size()) + (request.isrestored() ? "r " : " ");
        for (const std::string& text : request.events()) events.push_back(nlohmann::json::parse(text));
        reply({});
    }
    void OnSocket(std::string, std::shared_ptr<stage::wire::WebSocket>) override {}

    Mood mood = Open;
    std::vector<nlohmann::json> events;
    // The number of events in each accepted request. "r" marks events that were stored after a failed request.
    std::string sizes;
    std::vector<std::function<void(stage::wire::Answer)>> silent;
};

class AnalyticsTest : public ClientTest {
protected:
    // Each configuration is set before the service that uses it is injected, and analytics starts
    // last, when all the services it relies on are in place.
    AnalyticsTest() {
        _network->Listen("gate", _gate);
        stage::Get<stage::Network>().Use(_network);
        Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
        HTTPServiceConfig http;
        http.RequestConfig.HttpDataFormat = HTTPDataFormats::Bytes;
        // A request to a silent server fails after five seconds, short enough for several failures
        // within one test.
        http.RequestConfig.TimeoutMS = 5000;
        _client.GetConfigResolver()->SetConfig(http);
        Inject<IHttpService>(std::make_shared<HTTPService>());
        InternetConnectionConfig internet;
        _client.GetConfigResolver()->SetConfig(internet);
        Inject<InternetConnectionService>(std::make_shared<InternetConnectionService>())->InitializeConnectionCheck();
        Inject<LoggerService>(std::make_shared<LoggerService>());
        Configure(4);
        // Let a tiny amount of time pass before the first event, as in a player's game. The event must not report it as
        // 1e-07.
        Step(1e-7);
        Start();
    }
    // Batching begins with event number `startBatchingAfter`: with 4, the first three events
    // travel alone and later ones in groups of up to three.
    void Configure(int startBatchingAfter) {
        AnalyticsServiceConfig config;
        stage::FromJsonText(R"({ "EnableAnalyticsEmit": true, "_clientGateUri": "http://gate/events" })", config);
        config.AnalyticsEventsBatchCapacity = 3;
        config.StartBatchingAfter = startBatchingAfter;
        _client.GetConfigResolver()->SetConfig(config);
    }
    // Starts analytics, after ending the last session if there was one.
    void Start() {
        // On the first call there is no session to end. Later, the quit signal comes before
        // Dispose, as when a player leaves the game, and the next session can then send what was
        // left unsent.
        if (_analytics) _client.OnClientQuit.Raise(), _analytics->Dispose();
        _analytics = std::make_shared<AnalyticService>();
        _analytics->Init(Services(), *_client.GetConfigResolver());
        _analytics->StartAnalytics();
        Step(0.1, 10);
    }
    void Press(int times) {
        for (int i = 0; i < times; ++i) {
            // The numbers continue through the whole test, across sessions, so that each press can
            // be recognised when it arrives.
            _analytics->Emit(EventName::btn_pressed, EventCategory::completed, {{"name", std::to_string(++_presses)}});
            Step(0.1);
        }
    }
    // Checks that each press was received exactly once. Returns the missing and the repeated ones, or "".
    std::string Presses() const {
        // A multiset keeps duplicates, so an event that was delivered twice is noticed as well as
        // one that was lost.
        std::multiset<int> presses;
        for (const auto& event : _gate.events)
            if (event.at("event_name") == "btn_pressed") presses.insert(std::stoi(event.at("name").get<std::string>()));
        std::string missing, repeated;
        for (int i = 1; i <= _presses; ++i) {
            if (presses.count(i) == 0) missing += " " + std::to_string(i);
            if (presses.count(i) > 1) repeated += " " + std::to_string(i);
        }
        return (missing.empty() ? "" : "missing" + missing) + (repeated.empty() ? "" : "repeated" + repeated);
    }

    const std::shared_ptr<stage::wire::MemoryNetwork> _network = std::make_shared<stage::wire::MemoryNetwork>();
    Gate _gate;
    std::shared_ptr<AnalyticService> _analytics;
    int _presses = 0;
};

TEST_F(AnalyticsTest, FirstEventsAreSentSinglyThenInBatches) {
    EXPECT_EQ(_gate.sizes, "1 ") << "the event of the start";
    // The start itself sends event 1, so these presses are events 2 and 3, the last to be sent
    // singly.
    Press(2);
    EXPECT_EQ(_gate.sizes, "1 1 1 ");
    // These are events 4 to 7. The first three fill a batch, and the seventh waits until its ten
    // seconds have passed.
    Press(4);
    EXPECT_EQ(_gate.sizes, "1 1 1 3 ");
    Step(1, 11);
    EXPECT_EQ(_gate.sizes, "1 1 1 3 1 ") << "no event may wait longer than ten seconds";
    Step(1, 30);
    EXPECT_EQ(_gate.sizes, "1 1 1 3 1 ") << "without events, nothing is sent";
    EXPECT_EQ(_gate.events.back().at("event_id"), "7");
}

// Both presses are among the first three events, which are sent singly, so the newest event has
// arrived when `elapsed` reads it.
TEST_F(AnalyticsTest, ElapsedTimeExcludesDeviceSleep) {
    EXPECT_EQ(_gate.events.front().at("event_elapsed_time"), "0") << "the time must not be written as a power of ten";
    Press(1);
    const auto elapsed = [&] { return std::stod(_gate.events.back().at("event_elapsed_time").get<std::string>()); };
    const double before = elapsed();
    // The device sleeps for an hour. The time that the game reports must not include this hour.
    stage::Get<stage::Clock>().Pass(3600);
    Press(1);
    // Press lets 0.1 s pass after its event, and this is all that may lie between the two times.
    EXPECT_NEAR(elapsed(), before + 0.1, 0.01);
}

// A duration is given in milliseconds and runs from the latest intent, so in the fourth row the
// first 5 s don't count. An outcome uses up its intent: the one after "failed" reports 0. An
// outcome without any intent has no duration, and 50 s are cut to 30 s.
TEST_F(AnalyticsTest, DurationsRunFromIntentToOutcome) {
    using enum EventCategory;
    const struct {
        std::vector<std::pair<EventCategory, double>> steps;
        const char* duration;
    } cases[]{
        {{{completed, 0}}, "none"},
        {{{intent, 2}, {completed, 0}}, "2000"},
        {{{intent, 1}, {failed, 1}, {completed, 0}}, "0"},
        {{{intent, 5}, {intent, 1}, {failed, 0}}, "1000"},
        {{{intent, 50}, {completed, 0}}, "30000"},
    };
    Start();
    for (const auto& row : cases) {
        for (const auto& [category, seconds] : row.steps) {
            _analytics->Emit(EventName::signin, category);
            // The number in each row is the wait after its event, in quarter-second steps; 0 means
            // no wait.
            Step(0.25, static_cast<int>(seconds * 4));
        }
        // The last event may be in a batch that isn't full, which is sent only after ten seconds.
        Step(1, 15);
        EXPECT_EQ(_gate.events.back().value("duration", "none"), row.duration);
    }
}

TEST_F(AnalyticsTest, EventsArriveOnceDespiteFailures) {
    // Eight presses fail and have time to be stored, five more follow during the outage, and the
    // rest come when the server is open again. Refused and unanswered events alike must arrive
    // later, once each.
    const auto away = [&](Gate::Mood mood) {
        _gate.mood = mood;
        Press(8);
        Step(1, 30);
        Press(5);
        _gate.mood = Gate::Open;
        Press(3);
        Step(1, 60);
        // The first accepted request makes the client send its stored events.
        Press(3);
        Step(1, 60);
    };
    away(Gate::Refusing);
    EXPECT_EQ(Presses(), "");
    away(Gate::Silent);
    EXPECT_EQ(Presses(), "");
    // The outage lasts about 31 s. With a timeout of 5 s, requests sent one after another stay
    // below this number, while parallel ones would soon exceed it.
    EXPECT_LE(_gate.silent.size(), 9U) << "only one request at a time";

    _network->SetReachable(false);
    Press(20);
    // The player quits while offline, and restarts the game before the connection is back.
    Start();
    Press(4);
    _network->SetReachable(true);
    Step(1, 60);
    Press(3);
    Step(1, 60);
    EXPECT_EQ(Presses(), "");
    const auto isGoodbye = [](const auto& event) { return event.at("event_name") == "disconnected"; };
    // The old session says goodbye while offline, so this event too must survive the restart, and
    // must not be sent twice.
    EXPECT_EQ(std::count_if(_gate.events.begin(), _gate.events.end(), isGoodbye), 1);
}

TEST_F(AnalyticsTest, OnlyLatestEventsAreStoredWhileRefused) {
    _gate.mood = Gate::Refusing;
    Press(2000);
    _gate.mood = Gate::Open;
    Press(3);
    Step(1, 200);
    // Of 2000 refused events, about the last 500 are kept. The margin allows for the new presses
    // and for events that weren't stored yet.
    EXPECT_GE(_gate.events.size(), 500U);
    EXPECT_LE(_gate.events.size(), 520U);
    EXPECT_EQ(_gate.sizes.find("  "), std::string::npos);
    // Once everything has been delivered, the stored list must be empty, or the next session would
    // send it again.
    EXPECT_EQ(stage::Get<stage::Preferences>().GetString(LostBatches), R"({"LocalLostBatches":[]})");
}

TEST_F(AnalyticsTest, DamagedBatchesAreDiscarded) {
    // The texts go from broken JSON through wrong types at each level to an event with a key but
    // no value. None may prevent the start or hold up new events.
    for (const char* text : {"{", "[]", "5", R"({"LocalLostBatches":[{"LocalLostBatch":5}]})",
             R"({"LocalLostBatches":[{"LocalLostBatch":[{"Name":7}]}]})",
             R"({"LocalLostBatches":[{"LocalLostBatch":[{"Name":"a","Propertie_Keys":["event_id"]}]}]})"}) {
        _client.OnClientQuit.Raise();
        _analytics->Dispose();
        // The old session must be gone before the damaged text is written, or it could store its
        // own events over it. The empty pointer also keeps Start from ending the session a second
        // time.
        _analytics.reset();
        stage::Get<stage::Preferences>().SetString(LostBatches, text);
        Start();
        _gate.events.clear();
        Press(6);
        Step(1, 30);
        EXPECT_GE(_gate.events.size(), 6U) << text;
        TakeErrors();
    }
    // The list of events is cleared for each text, so earlier presses count as missing and only
    // repeats can be checked.
    EXPECT_EQ(Presses().find("repeated"), std::string::npos);
}

TEST_F(AnalyticsTest, RepeatedErrorsAreHashedAndLimited) {
    AnalyticsServiceConfig config;
    config.MaxUniqueErrorReporting = 4;
    config.MaxLogsReporting = 10;
    config.ShortStackCharCount = 40;
    // Errors whose text starts with "Known " are not reported.
    ClientErrorReports reports(config, {"Known "});
    const std::deque<std::string> history{"before", "earlier"};
    const auto report = [&](std::string_view text, std::string_view stack,
                            stage::LogType type = stage::LogType::Error) {
        const auto fields = reports.Report({text, type, stack, "", "", history});
        if (!fields) return std::string("nothing");
        // Only errors carry a hash; a plain log entry is reported without one.
        const auto hash = fields->find("error_short_hash_key");
        return hash == fields->end() ? std::string("log") : std::get<std::string>(hash->second);
    };
    EXPECT_EQ(report("Known trouble", ""), "nothing");
    // The hash covers the text followed directly by the shortened stack.
    EXPECT_EQ(report("a", "stack"), stage::Md5("astack"));
    EXPECT_EQ(report("a", "stack"), "nothing") << "an error that repeats immediately is reported once";
    EXPECT_EQ(report("line", "", stage::LogType::Log), "log");
    EXPECT_EQ(report("a", "stack"), stage::Md5("astack")) << "another error lay between the two";
    // Each byte outside ASCII becomes a question mark, and "ü" has two bytes in UTF-8.
    EXPECT_EQ(report("ü", ""), stage::Md5("??"));
    EXPECT_EQ(report("a", "<Main>c__4b__2(x) end"), stage::Md5("a end"))
        << "generated names change with each build, and are left out";
    // Only the first 40 characters of the stack count, as set in ShortStackCharCount.
    EXPECT_EQ(report("a", std::string(100, 's')), stage::Md5("a" + std::string(40, 's')));
    EXPECT_EQ(report("a", "stack"), "nothing") << "this error has been reported often enough";
    // The first five pass and the sixth is dropped, although all the texts differ: the changing
    // number doesn't make a new error.
    for (int i = 0; i < 5; ++i) EXPECT_NE(report("number " + std::to_string(i), ""), "nothing");
    EXPECT_EQ(report("number 6", ""), "nothing") << "errors with changing texts share one limit";

    // Identical log entries aren't held back when they follow each other. With the one above,
    // these eight make nine, and the next is dropped.
    for (int i = 2; i < 10; ++i) EXPECT_EQ(report("line", "", stage::LogType::Log), "log");
    EXPECT_EQ(report("line", "", stage::LogType::Log), "nothing");
}

}  // namespace
}  // namespace Foundation
