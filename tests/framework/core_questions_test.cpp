/*
 * Checks how a request is repeated after the server has refused it. `Curious` asks through a
 * `RequestTracker`, the practice server refuses as often as `RefuseAndAsk` tells it to, and
 * `onTraffic` notes the minute of each request, counted from `_begin`.
 */
#include "framework/core/base_feature.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/request_tracker.h"
#include "protocol/cmdDataAlive.pb.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

class Curious final : public BaseFeature {
public:
    void Ask() {
        _requestTracker.Fetch<pellavo::AliveResponse>(
            *this, pellavo::AliveRequest(), [this](const auto&) { ++Answers; });
    }
    int Answers = 0;

private:
    RequestTracker _requestTracker;
};

class QuestionsTest : public PracticeTest {
protected:
    QuestionsTest() {
        _socket->MapEvent("AliveResponse", "Alive");
        const auto features = Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
        features->Inject(_curious);
        features->InitFeatures();
        _server.onTraffic = [this](const practice::Traffic& traffic) {
            // Rounding to whole seconds comes before the integer division, so a request at 179.8 s
            // counts as minute 3, not 2.
            if (traffic.kind == practice::Traffic::Request) _minutes.push_back(std::lround(traffic.time - _begin) / 60);
        };
    }

    void RefuseAndAsk(int refusals) {
        constexpr int Refused = 1;
        for (int i = 0; i < refusals; ++i) _server.RefuseNext("Alive", Refused);
        // The old minutes and the start time must be reset before `Ask`, whose first request
        // belongs to minute 0.
        _minutes.clear();
        _begin = _server.Now();
        _curious->Ask();
    }
    void Pass(int minutes) { Step(1, 60 * minutes); }

    const std::shared_ptr<Curious> _curious = std::make_shared<Curious>();
    // The minutes in which the server received a request.
    std::vector<long> _minutes;
    double _begin = 0;
};

TEST_F(QuestionsTest, RefusedRequestsAreRetriedWithBackoff) {
    Connect();
    RefuseAndAsk(4);
    Pass(60);
    // The waits double: 1, 2, 4 and 8 minutes. The fifth request is no longer refused, hence the
    // single answer.
    EXPECT_EQ(_minutes, (std::vector<long>{0, 1, 3, 7, 15}));
    EXPECT_EQ(_curious->Answers, 1);

    // If the client sends another request before the retry is due, the retry must be cancelled.
    RefuseAndAsk(1);
    Step(1, 10);
    _curious->Ask();
    Pass(10);
    EXPECT_EQ(_minutes, (std::vector<long>{0, 0}));

    RefuseAndAsk(1);
    Step(1, 10);
    // The feature goes after 10 s, before the retry is due at one minute.
    _curious->Dispose();
    Pass(10);
    EXPECT_EQ(_minutes, std::vector<long>{0}) << "a disposed feature must not retry its request";
}

}  // namespace
}  // namespace Foundation
