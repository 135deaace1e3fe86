// The player's email address. A code verifies it, and the first verification is rewarded. Also the popups that ask for
// an address and for a rating.
#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/mail.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/profile.pb.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "protocol/cmdDataPassportUpdateEmail.pb.h"
#include "protocol/cmdDataPassportVerifyEmail.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using State = pellavo::UserStateGetBeforeResponse;

constexpr int LevelForAddress = 26, LevelForRating = 19;
constexpr std::chrono::days BetweenRatings{7}, AddressCounts{365};

bool IsAddress(const std::string& text) {
    const std::size_t at = text.find('@'), dot = text.rfind('.');
    // Letters of any alphabet are allowed.
    const bool isPlain =
        std::all_of(text.begin(), text.end(), [](unsigned char sign) { return sign > ' ' && sign != ','; });
    return isPlain && at != text.npos && at > 0 && text.find('@', at + 1) == text.npos && dot != text.npos &&
           dot > at + 1 && dot + 2 < text.size();
}

void SendCode(Player& player) {
    auto& check = player.Change<AddressCheck>();
    if (check.code().empty()) check.set_code(std::to_string(100'000 + player.GetServer().Random() % 900'000));
    pellavo::MailboxMessage letter;
    letter.set_type("system");
    // This server sends no real emails, so the code is sent to the inbox. Players close the form to read it there, so
    // the letter says how to open the form again.
    letter.set_body("This is the email to " + check.address() + ". Your code is " + check.code() +
                    ". To type it in, tap the pencil in your passport, then Save.");
    SetSender(player.GetServer(), MessengerId, letter);
    SendMail(player, letter);
}

void UpdateEmail(
    Player& player, const pellavo::PassportUpdateEmailRequest& request, pellavo::PassportUpdateEmailResponse&) {
    constexpr int NoAddress = 301, VerifiedAlready = 302;
    if (!IsAddress(request.email())) throw Refusal{NoAddress};
    auto& info = *player.Change<State>().mutable_base_info();
    if (info.emailverified() && info.email() == request.email()) {
        info.set_emaillastverifiedat(Now(player));
        throw Refusal{VerifiedAlready};
    }
    info.set_email(request.email());
    info.set_emailverified(false);
    player.Change<AddressCheck>().set_address(request.email());
    SendCode(player);
}

void VerifyEmail(
    Player& player, const pellavo::PassportVerifyEmailRequest& request, pellavo::PassportVerifyEmailResponse&) {
    const auto& check = player.Recall<AddressCheck>();
    if (check.code().empty() || request.code() != check.code()) throw Refusal{};
    player.Change<AddressCheck>().clear_code();
    auto& info = *player.Change<State>().mutable_base_info();
    const bool isFirst = info.emaillastverifiedat() == 0;
    info.set_emailverified(true);
    info.set_emaillastverifiedat(Now(player));
    if (!isFirst) return;
    pellavo::MailboxMessage letter;
    letter.set_type("deposit");
    letter.set_body("Thanks for confirming your email.");
    *letter.mutable_package()->mutable_items() =
        RowOf(Catalogue().packages(), Catalogue().mailbox().emailverified().package()).items();
    SendMail(player, letter);
}

void AskForAddress(Player& player) {
    // Don't ask before the first round.
    if (TimesDone(player, "rounds") == 0 || LevelOf(player) < LevelForAddress) return;
    const auto now = player.GetServer().UtcNow().time_since_epoch();
    const auto& info = player.Recall<State>().base_info();
    const std::int64_t askedAt = player.Recall<AddressCheck>().askedat();
    const std::chrono::milliseconds last{std::max(askedAt, info.emaillastverifiedat())};
    if (info.emailverified() ? now - last < AddressCounts : askedAt > 0) return;
    player.Change<AddressCheck>().set_askedat(now.count());
    OpenFeaturePopup(player, "confirmEmail");
}

// Asks for a rating on a day when the player has had the first bingo of a round, and is probably pleased.
void AskForRating(Player& player) {
    const auto now = player.GetServer().UtcNow().time_since_epoch();
    const auto& check = player.Recall<AddressCheck>();
    const auto& guides = player.Recall<State>().guides();
    if (check.lastfirstplace() != Today(player) || LevelOf(player) < LevelForRating ||
        now - std::chrono::milliseconds(check.askedforratingat()) < BetweenRatings ||
        std::count(guides.begin(), guides.end(), "rate_us") == 0)
        return;
    player.Change<AddressCheck>().set_askedforratingat(now.count());
    OpenFeaturePopup(player, "rateUsPopup");
}

const LobbyMailChecks emailMailChecks{AskForAddress, AskForRating};
const DeedListener emailFirstPlaces([](Player& player, const std::string& deed, std::int64_t) {
    if (deed == "first_places") player.Change<AddressCheck>().set_lastfirstplace(Today(player));
});

const Handlers emailHandlers{
    Command("PassportUpdateEmail", UpdateEmail),
    Command("PassportVerifyEmail", VerifyEmail),
};

}  // namespace

}  // namespace practice
