#include "practice/features/presents.h"

#include <chrono>

#include <gtest/gtest.h>

#include "practice/features/friends.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataMailboxSend.pb.h"

namespace practice {
namespace {

// As the box office promises.
TEST(PresentsTest, AFinerCurtainBringsMorePresentsAndLongerLetters) {
    const auto look = [](const char* points) {
        Server server{{.seed = 1, .more = {std::string("--points ") + points}}};
        Player &sender = server.SignIn("", 0), &receiver = server.SignIn("", 0);
        LiftToLevel(sender, 20);
        Befriend(sender, receiver.Id());
        pellavo::MailboxSendRequest request;
        request.set_type("gift");
        request.set_gifttype("coin");
        request.add_receiverids(receiver.Id());
        (*Handlers::FindCommand("MailboxSend"))(sender, Encode(request));
        const auto& letter = *receiver.Recall<PostBox>().letters().rbegin();
        pellavo::SharedLimits limits;
        TellLimits(sender, limits);
        return std::pair(limits.giftreceive().items(0).limit(), (letter.expiresat() - letter.createdat()) / 3'600'000);
    };
    const auto cotton = look("0"), corduroy = look("1500");
    EXPECT_EQ(corduroy.first, cotton.first + 2);
    EXPECT_EQ(cotton.second, 24);
    EXPECT_EQ(corduroy.second, 48);
}

}  // namespace
}  // namespace practice
