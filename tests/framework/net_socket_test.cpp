#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

TEST_F(PracticeTest, AnswersReachTheirCallerAndAllListeners) {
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
