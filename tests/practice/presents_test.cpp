/*
 * Follows presents through the post boxes of two players: sending, expiry, return to the sender
 * and refund. Requests go through Ask as a client would send them, while SendMail puts a letter
 * into a box directly. Expiry depends on the server's clock, so the tests move it with Poll and
 * check the mail where a return or a new letter is expected. The results are read from the PostBox
 * and from the wallet.
 */
#include "practice/features/presents.h"

#include <chrono>
#include <set>
#include <string>

#include <gtest/gtest.h>

#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

// The limits must match the bonuses that the loyalty programme promises for each status.
TEST(PresentsTest, HigherStatusAllowsMoreGifts) {
    // Sends one gift on a new server, whose option sets the loyalty points. Returns how many gifts
    // the sender may receive and how many hours the letter lasts. The timestamps are in
    // milliseconds, so 86,400,000 / 3,600,000 = 24.
    const auto look = [](const char* points) {
        Server server{{.seed = 1, .more = {std::string("--points ") + points}}};
        Player &sender = server.SignIn("", 0), &receiver = server.SignIn("", 0);
        LiftToLevel(sender, 20);
        Befriend(sender, receiver.Id());
        pellavo::MailboxSendRequest request;
        request.set_type("gift");
        request.set_gifttype("coin");
        request.add_receiverids(receiver.Id());
        Ask(sender, "MailboxSend", request);
        // The newest letter is the last one, whatever else the new player has been sent.
        const auto& letter = *receiver.Recall<PostBox>().letters().rbegin();
        pellavo::SharedLimits limits;
        DescribeLimits(sender, limits);
        return std::pair(limits.giftreceive().items(0).limit(), (letter.expiresat() - letter.createdat()) / 3'600'000);
    };
    // The two calls differ only in their points, so any difference in the results comes from the
    // status.
    const auto cotton = look("0"), corduroy = look("1500");
    EXPECT_EQ(corduroy.first, cotton.first + 2);
    EXPECT_EQ(cotton.second, 24);
    EXPECT_EQ(corduroy.second, 48);
}

TEST(PresentsTest, WonPrizesDontExpire) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    // Both letters hold the same two gems; only their type decides whether they expire.
    for (const char* const type : {"globalCollectionCompleted", "gift"}) {
        pellavo::MailboxMessage letter;
        letter.set_type(type);
        *letter.mutable_package()->mutable_items() = MakeItems({{"gems", 2}});
        SendMail(player, letter);
    }
    // A month in chrono is an average one of 2,629,746 seconds, so this is 7,889,238 seconds, or
    // about 91 days.
    server.Poll(std::chrono::duration<double>(std::chrono::months(3)).count());
    EXPECT_TRUE(HasMail(player, "globalCollectionCompleted"));
    EXPECT_FALSE(HasMail(player, "gift"));
    // The remaining letter must also show an expiry in the future, not merely stay in the box.
    EXPECT_GT(player.Recall<PostBox>().letters(0).expiresat(), server.UtcNow().time_since_epoch().count());
}

TEST(PresentsTest, UnopenedGiftIsReturned) {
    Server server{{.seed = 1}};
    Player &sender = server.SignIn("", 0), &receiver = server.SignIn("", 0);
    Befriend(sender, receiver.Id());
    // Two of the three are sent below, so the sender keeps one.
    Grant(sender, {{"collectibles/101101", 3}});
    pellavo::MailboxSendRequest request;
    request.set_type("collectible");
    request.set_collectibleid("101101");
    request.add_receiverids(receiver.Id());
    for (int times = 0; times < 2; ++times) Ask(sender, "MailboxSend", request);
    // The limit lies between the two visits: nothing has come back after 6 days, but the refund is
    // there after 8.
    for (const int day : {6, 8}) {
        server.Poll(86400.0 * day);
        CheckMailAfterAnswer(sender);
        server.Poll(86400.0 * day + 10);
        EXPECT_EQ(HasMail(sender, "refund"), day > 7);
    }
    // The gifts must leave the receiver's box when they are returned, or both players could have
    // them.
    EXPECT_EQ(receiver.Recall<PostBox>().letters_size(), 0);
}

TEST(PresentsTest, UnclaimedGiftCardIsReturned) {
    // The gift card must come back in both cases: when the receiver leaves it unclaimed, and when
    // the receiver has blocked the sender and never sees it.
    for (const bool isBlocked : {false, true}) {
        Server server{{.seed = 1}};
        Player &sender = server.SignIn("", 0), &receiver = server.SignIn("", 0);
        Befriend(sender, receiver.Id());
        if (isBlocked)
            receiver.Change<pellavo::UserStateGetAfterResponse>().add_blocked_users()->set_blocked_user_id(sender.Id());
        pellavo::MailboxMessage card;
        card.set_type("pvBucksClaim");
        *card.mutable_package()->mutable_items() = MakeItems({{"voucherCents", 1000}});
        pellavo::MailboxClaimRequest request;
        auto& gift = *request.add_payload();
        // SendMail returns the id of the new letter, which the claim needs.
        gift.set_id(SendMail(sender, card));
        gift.set_action("send");
        gift.set_frienduserid(receiver.Id());
        Ask(sender, "MailboxClaim", request);
        EXPECT_EQ(HasMail(receiver, "pvBucksGift"), !isBlocked);
        // Return the receiver's letters, as if they had closed the account.
        ReturnMail(receiver);
        // The test stops here without a refund, since the lines below read the first letter of the
        // box.
        ASSERT_TRUE(HasMail(sender, "refund"));
        const std::int64_t before = Held(sender, "voucherCents");
        // This changes the id inside the request that was sent before. The action is still "send",
        // with the same friend, but a refund must pay its 1000 cents to the sender all the same.
        gift.set_id(sender.Recall<PostBox>().letters(0).id());
        Ask(sender, "MailboxClaim", request);
        EXPECT_EQ(Held(sender, "voucherCents"), before + 1000);
    }
}

TEST(PresentsTest, TheMessengerBringsAnotherPowerUpEveryDay) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 4);
    // Equal power-ups fall together in a set, so a size of 3 after three days means that no day
    // repeated another.
    std::set<std::string> kinds;
    for (int day = 0; day < 3; ++day) {
        server.Poll(86400.0 * day);
        CheckMailAfterAnswer(player);
        server.Poll(86400.0 * day + 10);
    }
    // No letter is claimed or thrown away during the loop, so the letters of all three days can be
    // read at the end.
    for (const auto& letter : player.Recall<PostBox>().letters())
        for (const auto& entry : letter.package().items().container().artifacts().powerups().data())
            kinds.insert(entry.id());
    EXPECT_EQ(kinds.size(), 3u);
}

}  // namespace
}  // namespace practice
