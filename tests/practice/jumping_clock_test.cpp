// What happens if the machine's clock is wrong for an evening.
#include <map>
#include <vector>

#include <gtest/gtest.h>

#include "practice/cashback.pb.h"
#include "practice/clock.h"
#include "practice/daily.pb.h"
#include "practice/deeds.h"
#include "practice/features/loyalty.h"
#include "practice/features/season.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/piggy_bank.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/stamp_card.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataDailyClaimFetch.pb.h"
#include "protocol/cmdDataLoyaltyProgramFetch.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataPigBankFetch.pb.h"
#include "protocol/cmdDataPurchaseIntent.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "tests/own_folder.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

constexpr const char* Card = "globalCollectibles/the_good_teapot";

using Owned = std::map<std::string, std::int64_t>;

Owned Look(Player& player) {
    Ask(player, "GlobalCollectionsFetch");
    return {{"card", Held(player, Card)},
        {"stamps",
            Ask<pellavo::UserStateGetAfterResponse>(player, "UserStateGetAfter").punchcard().currentpunchcount()},
        {"change", Ask<pellavo::ShopGetResponse>(player, "ShopGet").cashback().pot()},
        {"piggy bank", Ask<pellavo::PigBankFetchResponse>(player, "PigBankFetch").pigbank().currentbingocredits()},
        {"day", Ask<pellavo::DailyClaimFetchResponse>(player, "DailyClaimFetch").dailyclaim().nextdailyclaimday()},
        {"status", Ask<pellavo::LoyaltyProgramFetchResponse>(player, "LoyaltyProgramFetch").lsp()},
        {"pass", Ask<pellavo::HighwayPassIntroResponse>(player, "HighwayPassIntro").userhighwaypass().ispurchased()}};
}

void Buy(Player& player, const char* pack) {
    pellavo::PurchaseIntentRequest purchase;
    purchase.set_shoppackid(pack);
    purchase.set_provider("bt");
    Ask(player, "PurchaseIntent", purchase);
}

// Uses features that depend on the calendar, as a player does in an evening.
void Play(Player& player) {
    try {
        Ask(player, "DailyClaimClaimDaily");
    } catch (const Refusal&) {
        // Ignore the refusal: the next day of the calendar may not be due yet.
    }
    GainPoints(player, 5);
    Count(player, "rounds");
    const auto letters = player.Recall<PostBox>().letters();
    for (const auto& letter : letters) {
        if (letter.highwaypassid().empty()) continue;
        pellavo::MailboxClaimRequest claim;
        claim.add_payload()->set_id(letter.id());
        Ask(player, "MailboxClaim", claim);
    }
}

// Evenings on which the same player plays on the same machine. Each evening has a server of its own.
class Evenings {
public:
    template <class TVisit>
    void On(int day, const TVisit& visit, int hour = 19) {
        const std::chrono::sys_days wednesday{std::chrono::January / 20 / 2027};
        Server server({.file = _folder / "players.sqlite",
            .start = wednesday + std::chrono::days(day) + std::chrono::hours(hour),
            .seed = 1,
            .trustsUserId = true});
        Player& player = server.SignIn("", _id);
        _id = player.Id();
        LiftToLevel(player, 30);
        visit(player);
        server.Poll(60);
    }

private:
    const OwnFolder _folder;
    int _id = 0;
};

TEST(JumpingClockTest, CostsThePlayerNothing) {
    for (const std::vector<int>& wrongDays : {std::vector{-365}, {-1}, {365}, {-365, 365, -365}, {365, 365, 365},
             {365, 400}, {-365, -300}, {2, -69}, {-1081}}) {
        SCOPED_TRACE(testing::PrintToString(wrongDays));
        Evenings evenings;
        Owned before;
        evenings.On(0, [&](Player& player) {
            Look(player);
            Grant(player, {{Card, 2}, {"highwayPassTokens/" + SeasonId(player.GetServer()), 1}});
            player.Change<StampCard>().set_stamps(7);
            player.Change<ChangeJar>().set_stamps(3);
            player.Change<ChangeJar>().set_cents(90);
            player.Change<MoneyBox>().set_credits(200);
            player.Change<DailyRewards>().set_days(9);
            player.Change<DailyRewards>().set_nextdayat(Now(player));
            GainPoints(player, 15'000);
            Play(player);
            before = Look(player);
        });
        EXPECT_EQ(before["day"], 11);
        for (const int day : wrongDays)
            evenings.On(day, [](Player& player) {
                Look(player);
                Play(player);
            });
        // The player has missed a day. The calendar must not start again because of that.
        evenings.On(2, [&](Player& player) {
            for (const auto& [what, amount] : Look(player)) EXPECT_GE(amount, before[what]) << what;
        });
        // More than four weeks after the first evening, there must be a new album, stamp card, change jar and season,
        // and the calendar must begin again.
        evenings.On(1 + 28, [&](Player& player) {
            const Owned after = Look(player);
            for (const char* const what : {"card", "stamps", "change", "pass"}) EXPECT_EQ(after.at(what), 0) << what;
            EXPECT_EQ(after.at("day"), 1);
        });
    }
}

TEST(JumpingClockTest, GrantsNothingTwice) {
    for (const int wrongDay : {-365, 365}) {
        SCOPED_TRACE(wrongDay);
        Evenings evenings;
        for (const int stamps : {5, 4}) {
            evenings.On(0, [&](Player& player) {
                Look(player);
                player.Change<ChangeJar>().set_stamps(stamps);
                player.Change<ChangeJar>().set_cents(90);
                player.Change<MoneyBox>().set_credits(200);
            });
            evenings.On(wrongDay, [](Player& player) {
                Look(player);
                Buy(player, "money_box");
                if (player.Recall<ChangeJar>().stamps() == 5) Ask(player, "CashbackClaim");
            });
            evenings.On(0, [&](Player& player) {
                const Owned after = Look(player);
                // With the clock behind, the player still had the same piggy bank and change jar, and emptied both.
                // With the clock ahead, they had new ones, and the old ones must be unchanged. A full change jar is an
                // exception: it is kept for later weeks, so the player has emptied it, too.
                EXPECT_EQ(after.at("piggy bank"), wrongDay < 0 ? 100 : 200);
                EXPECT_EQ(after.at("change"), wrongDay < 0 || stamps == 5 ? 0 : 90);
            });
        }
    }
}

TEST(JumpingClockTest, DoesntReduceTheLoyaltyStatus) {
    const auto look = [](Player& player) {
        return Ask<pellavo::LoyaltyProgramFetchResponse>(player, "LoyaltyProgramFetch");
    };
    for (const int hoursAhead : {2, 25, 24 * 29}) {
        SCOPED_TRACE(hoursAhead);
        Evenings evenings;
        for (const int day : {0, 25}) {
            evenings.On(
                day, [](Player& player) { GainPoints(player, 2000); }, 19 + hoursAhead);
            evenings.On(day, [&](Player& player) {
                EXPECT_EQ(look(player).statusshieldexpiresat(),
                    Now(player) + std::chrono::milliseconds(std::chrono::days(30)).count());
            });
        }
    }
    // Now the player stays away for longer than the shield lasts.
    std::vector<int> points;
    // In an evening, the client requests the status again and again.
    const auto lookOften = [&](Player& player) {
        for (int minute = 0; minute < 5; ++minute) {
            player.GetServer().Poll(60 * minute);
            look(player);
        }
    };
    for (const int wrongDay : {0, -365, -29, 365}) {
        Evenings evenings;
        evenings.On(0, [](Player& player) { GainPoints(player, 14'000); });
        evenings.On(wrongDay, lookOften);
        evenings.On(33, [&](Player& player) { points.push_back(look(player).lsp()); });
    }
    EXPECT_EQ(points, std::vector(4, 11'200));
    // Points that were gained while the clock was behind are kept.
    Evenings evenings;
    int gained = 0;
    for (const int day : {0, -365, -364, 1})
        evenings.On(day, [&](Player& player) {
            lookOften(player);
            GainPoints(player, 5);
            gained = look(player).lsp();
        });
    EXPECT_EQ(gained, 20);
    // A shield that was set while the clock was a year ahead must not protect points that are gained later, even if the
    // clock was wrong on the player's first evening.
    using Gains = std::vector<std::pair<int, int>>;
    for (const auto& [gains, left] :
        {std::pair{Gains{{0, 100}, {365, 5}, {1, 14'000}}, 11'280}, {Gains{{365, 5}, {0, 5}, {1, 14'000}}, 11'208}}) {
        Evenings ahead;
        for (const auto& [day, points] : gains) ahead.On(day, [points](Player& player) { GainPoints(player, points); });
        ahead.On(33, [&](Player& player) { EXPECT_EQ(look(player).lsp(), left); });
    }
}

TEST(JumpingClockTest, KeepsTheStampCard) {
    Evenings evenings;
    evenings.On(0, [](Player& player) {
        Look(player);
        player.Change<StampCard>().set_stamps(10);
    });
    // The next stamp card begins on day 5.
    for (const int day : {5, 1, 5})
        evenings.On(day, [&](Player& player) {
            const auto state = Ask<pellavo::UserStateGetAfterResponse>(player, "UserStateGetAfter");
            EXPECT_EQ(state.has_punchcard(), day == 5);
        });
}

}  // namespace
}  // namespace practice
