// Gift cards: from a link, for a friend, and already claimed.
#include <array>
#include <set>

#include "game/friends/buddy_feature.h"
#include "game/loyalty/loyalty_button_place.h"
#include "game/offers/pv_bucks_feature.h"
#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "stage/assets/assets.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

constexpr const char* Link = "pellavo://click?deep_link_value=10-7f3a&deep_link_sub1=pvbucks";

class GiftCardsTest : public testing::Test {
protected:
    GiftCardsTest() : _game([](Game&) {}, "assets", {.seed = 1, .level = 16, .more = {"--points 450"}}) {
        _game.EnterLobby();
    }

    Game _game;
};

TEST_F(GiftCardsTest, LinkGrantsItsGiftCardOnce) {
    _game.StartAgain(Link);
    _game.WaitFor("PVBucksReceivedPopup");
    _game.Pass(1);
    _game.CheckScreen("offers-gift-card");
    EXPECT_EQ(
        CompareWithScreen({{"Card/GiftCard", "offers/gift-card-10"}, {"GiftCard/Value", "$10"}, {"Spend/Held", "$2.00"},
            {"Spend/After", "$12.00"}, {"Points/Number", "+100"}, {"Points/Curtain", "progression/loyalty/linen"}}),
        "");
    // The player follows the link again without having claimed the card.
    _game.StartAgain(Link);
    _game.WaitFor("PVBucksReceivedPopup");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("PVBucksClaimedPopup"));
    // After a refusal the card is still there, and the popup can be closed.
    _game.server.RefuseNext("MailboxClaim", 1);
    const std::int64_t before = Game::Held(ItemType::Voucher);
    _game.Press("Keep");
    _game.Press("Ok");
    EXPECT_EQ(Game::Held(ItemType::Voucher), before);
    // Until the player decides, the card waits in the inbox.
    _game.Press("Close");
    _game.Press("Inbox");
    _game.WaitFor("Your gift card is here");
    _game.Press("Open");
    _game.Press("Keep");
    SoundRecorder sounds(_game);
    EXPECT_FALSE(_game.Shows("Close")) << "the popup can't be closed while the card is being claimed";
    _game.TryPress("Give");
    _game.WaitUntil([&] { return Game::Held(ItemType::Voucher) == before + 1000; }, "vouchers for ten dollars");
    EXPECT_TRUE(sounds.Heard("sfx_claimGoods"));
    EXPECT_FALSE(_game.Shows("The Messenger")) << "a kept card can't be given to a friend";
    const auto haveFlown = [] {
        const stage::Vector3 button = stage::Get<LoyaltyButtonPlace>().Lobby->Position();
        return std::ranges::all_of(std::array{"Points/Curtain", "CurtainPlace"}, [&](const char* picture) {
            const stage::Object* const flying = stage::Get<stage::Scene>().Find(picture);
            const stage::Vector3 place = flying ? flying->GetTransform().Position() : stage::Vector3();
            return flying && std::abs(place.x - button.x) < 1 && std::abs(place.y - button.y) < 1;
        });
    };
    _game.WaitUntil(haveFlown, "the points to fly to the loyalty button");
    _game.WaitFor("LoyaltyReachTierPopup");
    _game.WaitUntil([&] { return !_game.Shows("PVBucksReceivedPopup"); }, "the lobby to appear");
    EXPECT_EQ(practice::Held(_game.OnServer(), "voucherCents"), Game::Held(ItemType::Voucher));

    // When the client restarts, for example because the player was away, it must not say that the card has already been
    // claimed.
    Client::RestartApplication("User is AFK");
    _game.WaitUntil([&] { return !_game.Shows("WorldTour"); }, "the client to restart");
    _game.WaitFor("WorldTour");
    _game.Pass(3);
    EXPECT_FALSE(_game.Shows("PVBucksClaimedPopup"));

    // The player follows the same link again, and gets no second gift card.
    _game.StartAgain(Link);
    _game.WaitFor("PVBucksClaimedPopup");
    _game.CheckScreen("offers-gift-card-claimed");
    _game.Press("Got it");
}

TEST_F(GiftCardsTest, GiftCardCanBeSentToAFriend) {
    Guest bob(_game.server, "Bob");
    practice::Befriend(_game.OnServer(), bob.Id());
    const std::int64_t before = Game::Held(ItemType::Voucher);
    _game.StartAgain(Link);
    _game.Press("Give");
    _game.Press("Bob");
    _game.Press("Send");
    _game.WaitFor("PvBucksConfirmationView");
    _game.CheckScreen("offers-gift-card-confirmation");
    EXPECT_EQ(CompareWithScreen({{"PvBucksConfirmationView/Paper/Name", "Bob"}, {"Friend/Ball", "balls/ball_violet"},
                  {"PvBucksConfirmationView/Paper/Amount", "gets your $10 card."}}),
        "");
    // The player returns to the list of friends, and then sends the gift card after all.
    _game.Press("Back");
    _game.Pass(1);
    _game.Press("Send");
    _game.Press("Send it");
    _game.WaitFor("Given");
    EXPECT_EQ(CompareWithScreen({{"Given/Name", "Bob"}, {"Paper/Spend", ""}, {"Choice/Keep", ""}}), "");
    _game.CheckScreen("offers-gift-card-given");
    _game.Press("Got it");
    _game.WaitUntil([&] { return !_game.Shows("PVBucksReceivedPopup"); }, "the lobby to appear");
    EXPECT_EQ(Game::Held(ItemType::Voucher), before);
    practice::Player& receiver = *_game.server.FindPlayer(bob.Id());
    EXPECT_TRUE(practice::HasMail(receiver, "pvBucksGift"));
    EXPECT_FALSE(practice::HasMail(_game.OnServer(), "pvBucksClaim"));
}

// The player sends the gift card to a friend, and tries to go back before the server's slow answer arrives.
TEST_F(GiftCardsTest, GiftCardBeingSentCantBeKept) {
    _game.StartAgain(Link);
    for (const char* const step : {"Give", "The Messenger", "Send"}) _game.Press(step);
    // After a refusal, the player can close the popup. While the gift card is being sent again, they must not be able
    // to.
    _game.server.RefuseNext("MailboxClaim", 1);
    for (const char* const step : {"Send it", "Ok", "Send"}) _game.Press(step);
    _game.server.DelayNext("MailboxClaim", 8);
    for (const char* const step : {"Send it", "Back", "Send"}) _game.Press(step);
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("PvBucksConfirmationView"));
    _game.PressKey(stage::Key::Escape);
    _game.Press("Keep");
    EXPECT_FALSE(_game.Shows("Close")) << "the popup can't be closed while the card is being sent";
    _game.WaitFor("Given");
    _game.Pass(3);
    EXPECT_FALSE(_game.Shows("Nothing is lost"));
}

TEST_F(GiftCardsTest, GiftCardCanBeSentToTheMessenger) {
    // This gift card comes without status points.
    pellavo::MailboxMessage card;
    card.set_type("pvBucksClaim");
    *card.mutable_package()->mutable_items() = practice::MakeItems({{"voucherCents", 500}});
    practice::SendMail(_game.OnServer(), card);
    _game.WaitFor("PVBucksReceivedPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"GiftCard/Value", "$5"}, {"Points/Number", ""}}), "");
    for (const char* const step : {"Give", "The Messenger", "Send", "Send it"}) _game.Press(step);
    _game.WaitFor("Given");
    _game.Press("Got it");
    // The next gift card comes with status points, which the server has already added.
    card.mutable_loyalty()->set_previouslsp(450);
    card.mutable_loyalty()->set_newlsp(500);
    practice::SendMail(_game.OnServer(), card);
    _game.WaitFor("+50");
    EXPECT_EQ(CompareWithScreen({{"Points/Curtain", "progression/loyalty/linen"}}), "");
}

TEST_F(GiftCardsTest, GiftCardsFromFriendsOpenInTurn) {
    const std::int64_t before = Game::Held(ItemType::Voucher);
    for (const int cents : {500, 2500}) {
        pellavo::MailboxMessage gift;
        gift.set_type("pvBucksGift");
        *gift.mutable_package()->mutable_items() = practice::MakeItems({{"voucherCents", cents}});
        practice::SetSender(_game.server, practice::MessengerId, gift);
        practice::SendMail(_game.OnServer(), gift);
    }
    _game.WaitFor("PVBucksRedeemPopup");
    _game.Pass(1);
    _game.CheckScreen("offers-gift-card-from-friend");
    EXPECT_EQ(
        CompareWithScreen({{"Card/GiftCard", "offers/gift-card-5"}, {"GiftCard/Value", "$5"}, {"Spend/Held", "$2.00"},
            {"Spend/After", "$7.00"}, {"Paper/Words", "The Messenger thought of you."}, {"Friend/Ball", "hosts/m76"}}),
        "");
    _game.Press("Claim");
    std::set<std::string> counted;
    const auto hasArrived = [&] {
        counted.insert(TextAt("Spend/Held"));
        return Game::Held(ItemType::Voucher) == before + 500;
    };
    _game.WaitUntil(hasArrived, "vouchers for five dollars");
    EXPECT_EQ(*counted.begin() + " to " + *counted.rbegin(), "$2.00 to $7.00");
    EXPECT_GT(*std::next(counted.rbegin()), "$6") << "the number must not jump at the end";
    _game.WaitFor("$25");
    EXPECT_EQ(CompareWithScreen({{"GiftCard/Value", "$25"}, {"Spend/Held", "$7.00"}, {"Spend/After", "$32.00"}}), "");
    _game.Press("Claim");
    _game.WaitUntil([&] { return Game::Held(ItemType::Voucher) == before + 3000; }, "vouchers for all thirty dollars");
    EXPECT_EQ(practice::Held(_game.OnServer(), "voucherCents"), Game::Held(ItemType::Voucher));
}

// The image of a gift card is also used for values that are one cent higher or lower.
TEST(GiftCardLooksTest, EachValueHasItsPicture) {
    stage::Stage stage{{.drivenClocks = true}};
    const auto cards = stage::Get<stage::Assets>().Load<PVBucksGiftCardConfig>("offers/GiftCards");
    for (const int cents : {500, 999, 1001, 2500, 5000}) EXPECT_TRUE(cards->TryGetGiftByItem(cents)) << cents;
    for (const int cents : {0, 997, 1002, 7500}) EXPECT_FALSE(cards->TryGetGiftByItem(cents)) << cents;
}

}  // namespace
}  // namespace Engine
