// Sample letters for developers. The developer tools request single ones, and `--letters` sends one of each kind.
#include <functional>

#include "practice/company.h"
#include "practice/features/friends.h"
#include "practice/features/lost_rounds.h"
#include "practice/features/mail.h"
#include "practice/handlers.h"
#include "practice/mail.pb.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataMailboxCustomMock.pb.h"
#include "protocol/cmdDataMailboxMock.pb.h"

namespace practice {

namespace {

using Letter = pellavo::MailboxMessage;

const Option option{"--letters", "sends players who sign in a letter of each kind"};

// The developer tools' name for a sample, the letter's type, and what is in it.
struct Sample {
    // Compared in full with the type in a request to /mock, so "gift/coin" finds a sample and
    // "gift" doesn't.
    const char* name;
    const char* type;
    // Empty for samples that aren't gifts.
    const char* giftType;
    // Item keys and amounts. If there are none, the letter gets a text instead of a package.
    std::vector<std::pair<std::string, std::int64_t>> items;
};
const std::vector<Sample>& Samples() {
    // Built at the first call, so it doesn't depend on the order in which static objects of other
    // files are initialised.
    static const std::vector<Sample> samples{
        {"gift/coin", "gift", "coin", {{"coins", 200}}},
        {"gift/bc", "gift", "bingoCredit", {{"bingoCredits", 1}}},
        {"gift/pu", "gift", "powerUpRank", {{"powerups/3", 1}}},
        {"collectible", "collectible", "", {{"collectibles/101102", 1}}},
        {"globalCollectible", "globalCollectible", "", {{"globalCollectibles/fog_bell", 1}}},
        {"buddy", "buddy", "", {}},
        {"mergeReward", "mergeReward", "", {{"coins", 1000}}},
        {"deposit", "deposit", "", {{"coins", 1000}}},
        {"refund", "refund", "", {{"coins", 500}, {"gems", 2}}},
        {"purchaseCashbackVoucher", "purchaseCashbackVoucher", "", {{"voucherCents", 50}}},
        {"claimPurchase", "claimPurchase", "", {{"gems", 20}}},
        {"emailVerified", "emailVerified", "", {{"bingoCredits", 20}}},
        {"engagementKey", "engagementKey", "", {{"coins", 1000}}},
        {"tournamentReward", "tournamentReward", "", {{"gems", 2}}},
        {"system", "system", "", {}},
        {"vip", "vip", "", {}},
        {"gameSummary", "gameSummary", "", {{"coins", 300}}},
    };
    return samples;
}

// Gives the letter the layout of a news popup: an image, a title, the items and a button.
void WriteAsNews(const std::string& title, Letter& letter) {
    auto& asset = *letter.mutable_asset();
    asset.set_name("BulletinPopup");
    // Returns a reference to the new entry, so that the calls below can fill in the field that
    // suits it: a value, items or a text. A returned copy would lose those changes.
    const auto add = [&](const char* key, const char* type) -> auto& {
        auto& entry = *asset.add_context();
        entry.set_key(key);
        entry.set_type(type);
        return entry;
    };
    add("picture", "").set_value("lobby/places/rehearsal");
    add("title", "").set_value(title);
    *add("goods", "claim").mutable_items() = letter.package().items();
    add("go", "claim").set_text("Claim");
}

// Builds the sample's items first, as both kinds of letter need them. A game summary then goes its
// own way through MailSummary, and the other types are filled in here and sent with SendMail.
void SendSample(Player& player, const Sample& sample) {
    pellavo::Items items;
    for (const auto& item : sample.items) items.MergeFrom(MakeItems({item}));
    // Both sides would be plain pointers without the std::string, and == would compare addresses
    // instead of text.
    if (sample.type == std::string("gameSummary")) {
        pellavo::GameSummaryResponse summary;
        *summary.mutable_finalitems() = items;
        return MailSummary(player, 1, summary);
    }
    Letter letter;
    letter.set_type(sample.type);
    letter.set_gifttype(sample.giftType);
    if (sample.items.empty()) letter.set_body("The curtain has been washed. Mind your sleeves.");
    // Set for all types that get this far, not just for "tournamentReward".
    letter.mutable_tournament()->set_id("daily");
    letter.mutable_tournament()->set_type(1);
    letter.mutable_tournament()->set_playerrank(2);
    // The remainder picks a person from the company, the same one each time for this player: with
    // 12 people, player 30 gets number 6. The company must not be empty.
    const int sender = RegularId(player.Id() % TheCompany().people_size());
    SetSender(player.GetServer(), sender, letter);
    if (letter.type() == "buddy") letter.set_chatsessionid(ChatSession(player.Id(), sender));
    // Calling mutable_package() would mark the package as present even with nothing in it, so
    // letters without items skip this.
    if (!sample.items.empty()) *letter.mutable_package()->mutable_items() = items;
    // Must come after the package is filled, since WriteAsNews copies the goods from there.
    if (letter.type() == "mergeReward") {
        WriteAsNews("Your accounts are combined", letter);
        letter.set_isnondismissible(true);
    }
    SendMail(player, letter);
}

void SendSamples(Player& player) {
    // Without the option, the mark isn't set, so a player who was here before still gets the
    // letters once the option is turned on.
    if (!option.Of(player.GetServer()) || player.Recall<SampleLetters>().aresent()) return;
    // Marked before sending, so that a check for mail that happens while the letters go out can't
    // start a second set.
    player.Change<SampleLetters>().set_aresent(true);
    for (const Sample& sample : Samples()) SendSample(player, sample);
}

const MailChecks sampleLetterMailChecks{SendSamples};
// All players may request sample letters from this server. A real server would allow it only for staff.
const Handlers sampleLetterHandlers{
    // A letter about the end of a season.
    Post("/mock/custom",
        [](Player& asker, const pellavo::MailboxCustomMockRequest& request, pellavo::MailboxCustomMockResponse&) {
            const auto& message = request.message();
            const auto season = message.args().find("highwayPassId");
            // A request without a season is refused before a letter is made. The id matters later:
            // season.cpp uses it to find the player's progress when a letter about a season's end
            // is claimed or returned.
            if (season == message.args().end()) throw Refusal{};
            Letter letter;
            letter.set_type(message.type());
            letter.set_highwaypassid(season->second);
            SendMail(asker, letter);
        }),
    Post("/mock",
        [](Player& asker, const pellavo::MailboxMockRequest& request, pellavo::MailboxMockResponse&) {
            // The recipient is the player named in the request, who may be someone other than the
            // asker. /mock/custom writes to the asker.
            Player* const player = asker.GetServer().FindPlayer(request.userid());
            if (!player) throw Refusal{};
            // Names in the list are unique, so at most one sample is sent, `count` times:
            // "gift/pu" with a count of 3 gives three letters. An unknown name or a count of zero
            // or less sends nothing and isn't refused.
            for (const Sample& sample : Samples())
                for (int i = 0; sample.name == request.type() && i < request.count(); ++i) SendSample(*player, sample);
        }),
};

}  // namespace

}  // namespace practice
