/*
 * Keeps the summary of a round until its letter is dealt with. MailSummary stores it under the
 * letter's ID. SumUpLate takes it out when the letter is claimed and grants everything in it,
 * while PayOut drops it and sends the prizes on in a new letter.
 */
#include "practice/features/lost_rounds.h"

#include "practice/features/island.h"
#include "practice/features/loyalty.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"

namespace practice {

namespace {

void SumUpLate(Player& player, const pellavo::MailboxClaimRequest_Payload& claim, pellavo::MailboxMessage& letter,
    pellavo::MailboxClaimResponse_Result& result) {
    auto& summaries = *player.Change<LostRounds>().mutable_summaries();
    const auto found = summaries.find(claim.id());
    // Letters that an older version moved from a merged account have no summary. Their prizes are in the package.
    if (found == summaries.end()) return;
    auto& summary = *result.mutable_gamesummary();
    summary = found->second;
    // Erase only after copying, since this invalidates `found`.
    summaries.erase(found);
    // The package repeats the final items, which are granted from the summary below.
    letter.clear_package();
    GainXp(player, summary.deltas().xp(), summary);
    GainPointsForRound(player, summary);
    *summary.mutable_finalitems() = Grant(player, summary.finalitems());
    // Needs the balance of fragments after the grant.
    DescribeFoundKeys(player, summary);
}

void PayOut(Player& player, const pellavo::MailboxMessage& letter) {
    // Only the items survive: the XP and status points of the round are dropped with the summary.
    player.Change<LostRounds>().mutable_summaries()->erase(letter.id());
    pellavo::MailboxMessage prizes;
    prizes.set_type("deposit");
    prizes.set_body("Your prizes from a round you left.");
    *prizes.mutable_package() = letter.package();
    SendMail(player, prizes);
}

const MailClaims lostRoundClaims{{"gameSummary", SumUpLate}};
const MailReturns lostRoundReturns{{"gameSummary", PayOut}};

}  // namespace

void MailSummary(Player& player, int roomId, const pellavo::GameSummaryResponse& summary) {
    pellavo::MailboxMessage letter;
    letter.set_type("gameSummary");
    letter.set_roomid(roomId);
    *letter.mutable_package()->mutable_items() = summary.finalitems();
    // Send the letter first, because its ID is the key for the summary.
    const std::string id = SendMail(player, letter);
    (*player.Change<LostRounds>().mutable_summaries())[id] = summary;
}

}  // namespace practice
