// The player reads, claims and deletes letters, and sends gifts to friends.
#include <algorithm>

#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "game/session/server_time_service.h"
#include "practice/features/mail.h"
#include "practice/features/presents.h"
#include "practice/mail.pb.h"
#include "protocol/cmdDataMailboxMock.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Give(Evening& evening) {
    static constexpr const char* Kinds[] = {"coin", "bingoCredit", "powerUpRank"};
    const auto friends = Game::GetFeature<BuddyFeature>()->Friends();
    if (friends.empty()) return;
    const auto& receiver = friends[static_cast<std::size_t>(evening.Between(0, static_cast<int>(friends.size()) - 1))];
    Game::GetFeature<InboxFeature>()->SendRequest(
        {.Type = "gift", .Receivers = {receiver->UserId}, .GiftType = Kinds[evening.Between(0, 2)]}, {});
}

void GetLetter(Evening& evening) {
    constexpr const char* Kinds[] = {"gift/coin", "gift/bc", "gift/pu", "collectible", "globalCollectible", "buddy",
        "mergeReward", "deposit", "refund", "purchaseCashbackVoucher", "claimPurchase", "emailVerified",
        "engagementKey", "tournamentReward", "system", "vip", "gameSummary"};
    const auto login = Game::GetFeature<LoginFeature>();
    pellavo::MailboxMockRequest request;
    request.set_userid(login->UserId());
    request.set_count(1);
    request.set_type(evening.OneOf(Kinds));
    Game::GetService<ServerService>()->Post<pellavo::MailboxMockResponse>(
        login->MailboxEndPoint() + "/mock", request, {});
}

// Claims gifts from friends, sends some, or asks for some.
void LookAtGifts(Evening& evening) {
    if (!evening.Press("Inbox") || !evening.Press("GiftsTab")) return;
    constexpr const char* Choices[] = {"Claim", "Send", "Ask"};
    if (evening.Press(evening.OneOf(Choices)) && evening.game.Shows("SelectFriendsPopup")) {
        if (evening.Press("All")) evening.Press("Send");
        if (evening.game.Shows("SelectFriendsPopup")) evening.Press("Close");
    }
    evening.Press("Close");
}

const Activities activities{
    {"looks at gifts", 0.5, StateId::Lobby, LookAtGifts},
    {"gets a letter of any kind", 0.4, StateId::Lobby, GetLetter},
    {"claims a letter", 3, StateId::Lobby,
        [](Evening& evening) {
            if (!evening.Press("Inbox") || !evening.Press("Claim")) return;
            evening.Sometimes(0.5) && evening.Press("Claim");
            evening.Press("Close");
        }},
    {"claims all letters", 2, StateId::Lobby,
        [](Evening& evening) { evening.Press("Inbox") && evening.Press("ClaimAll") && evening.Press("Close"); }},
    {"throws a letter away", 1, StateId::Lobby,
        [](Evening& evening) { evening.Press("Inbox") && evening.Press("Bin") && evening.Press("Close"); }},
    {"sends gifts", 3, StateId::Lobby, Give},
};

// Returns how many gifts the player has accepted today, by kind, and how many they have sent to each friend. Leaves out
// counts from an earlier day.
Amounts LimitsOf(const pellavo::SharedLimits& limits) {
    std::map<std::string, std::int64_t> counts;
    const auto count = [&](const std::string& what, const auto& items) {
        for (const auto& item : items)
            if (Game::GetService<ServerTimeService>()->TimeLeft(item.expiresat()) > stage::Ticks::zero())
                counts[what + item.id()] = item.count();
    };
    count("accepted ", limits.giftreceive().items());
    count("sent to ", limits.giftsend().items());
    return counts;
}

// Whether the letter was only just announced, so that the game is about to fetch it.
bool IsOnItsWay(const practice::Player& player, const practice::PostBox& box, const pellavo::MailboxMessage& letter) {
    constexpr std::chrono::milliseconds UntilFetched = std::chrono::seconds{10};
    return std::ranges::count(box.news(), letter.id()) > 0 &&
           letter.createdat() > (player.GetServer().UtcNow().time_since_epoch() - UntilFetched).count();
}

const Comparisons comparisons{
    {"letters",
        []() -> Amounts {
            // Don't compare the letters while there are more on the server: the game loads those only when the player
            // scrolls down to them.
            if (Game::GetFeature<InboxFeature>()->IsThereNext()) return {};
            std::map<std::string, std::int64_t> letters;
            for (const Mailbox& mailbox : Game::GetFeature<InboxFeature>()->Mailboxes())
                for (const auto& letter : mailbox.Messages)
                    // Leave out the Messenger's friend request, which was never sent through the inbox. Also leave out
                    // bulletins, because a bulletin about a sale may reappear after a purchase.
                    if (letter->type != "bulletin" &&
                        (letter->type != "buddy" || letter->senderId != practice::MessengerId))
                        letters[letter->type + " " + letter->id] = 1;
            return letters;
        },
        [](practice::Player& player) -> Amounts {
            std::map<std::string, std::int64_t> letters;
            const auto& box = player.Recall<practice::PostBox>();
            for (const auto& letter : box.letters())
                if (letter.type() != "bulletin" && !IsOnItsWay(player, box, letter))
                    letters[letter.type() + " " + letter.id()] = 1;
            return letters;
        }},
    {"gift limits", [] { return LimitsOf(Game::GetFeature<UserStateFeature>()->UserStateBefore().limits()); },
        [](practice::Player& player) -> Amounts {
            // After midnight, don't compare until the server has sent the new day's limits.
            const auto today = std::chrono::floor<std::chrono::days>(player.GetServer().UtcNow().time_since_epoch());
            if (player.Recall<practice::Presents>().day() != today.count()) return {};
            pellavo::SharedLimits limits;
            practice::DescribeLimits(player, limits);
            return LimitsOf(limits);
        }},
};

}  // namespace
}  // namespace Engine
