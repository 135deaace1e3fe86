#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataQuestProgress.pb.h"
#include "protocol/cmdDataReload.pb.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

class SocketTest : public PracticeTest {
protected:
    SocketTest() {
        _socket->MapEvent("AliveResponse", "Alive");
        _socket->MapEvent("QuestProgress", "QuestProgress");
    }
};

TEST_F(SocketTest, AnswersReachTheirCallerAndAllListeners) {
    Connect();
    std::shared_ptr<const pellavo::AliveResponse> answer, heard;
    const auto subscription =
        _socket->Register<pellavo::AliveResponse>([&](const auto& response) { heard = response.SharedData(); });
    EXPECT_EQ(_socket->Emit<pellavo::AliveResponse>(pellavo::AliveRequest(),
                                                    [&](const auto& response) { answer = response.SharedData(); }),
              0);
    Step(0.01, 3);
    ASSERT_TRUE(answer);
    EXPECT_GT(answer->servertime(), 0);
    EXPECT_EQ(answer, heard) << "decoded once";
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Foundation
