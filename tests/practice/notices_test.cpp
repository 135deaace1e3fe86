/*
 * Simulates days of visits and checks which notices land in a player's post box, and how often. A
 * visit moves the clock with Poll, records deeds such as a finished round, calls
 * CheckMailAfterAnswer, and polls again a moment later; only then are the letters read. Letters
 * are thrown away once seen, so that a letter found later must be a new one. The deeds have to be
 * counted before the mail is checked, as some notices depend on them.
 */
#include <algorithm>
#include <map>
#include <string>

#include <gtest/gtest.h>

#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/album.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "tests/own_folder.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

TEST(NoticesTest, DailyPlayerGetsEachNoticeOnce) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 60);
    std::map<std::string, int> times;
    for (int day = 0; day < 30; ++day) {
        // Poll expects seconds since the start, not the time since the last call: day 2 is 172800.
        const double morning = day * 24 * 3600;
        server.Poll(morning);
        Count(player, "rounds");
        CheckMailAfterAnswer(player);
        server.Poll(morning + 1);
        // This is a copy, since the loop below throws letters away while it runs.
        const auto letters = player.Recall<PostBox>().letters();
        for (const auto& letter : letters) {
            if (letter.asset().name() != "BulletinPopup") continue;
            ++times[letter.hri()];
            // The client does this when the player closes a notice.
            if (!letter.isnondismissible()) ThrowAway(player, letter.id());
        }
    }
    // The counts are kept by the name of the notice, so a second letter with the same name on any
    // of the 30 days fails here.
    for (const auto& [news, count] : times) EXPECT_EQ(count, 1) << news;
    EXPECT_TRUE(times.contains("grove_by_night")) << "the last notice never arrived";
}

TEST(NoticesTest, NewAlbumNoticeWaitsForARound) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 5);
    // Simulates one visit on the given day and returns whether the album notice was there. A
    // notice that is found is thrown away, so that the next call can't see it again.
    const auto lookIn = [&](double day, bool plays) {
        server.Poll(day * 24 * 3600);
        Ask(player, "GlobalCollectionsFetch");
        if (plays) Count(player, "rounds");
        CheckMailAfterAnswer(player);
        server.Poll(day * 24 * 3600 + 1);
        const auto letters = player.Recall<PostBox>().letters();
        const auto news = std::ranges::find(letters, "new_album", &pellavo::MailboxMessage::hri);
        if (news == letters.end()) return false;
        ThrowAway(player, news->id());
        return true;
    };
    EXPECT_FALSE(lookIn(0, true)) << "a first album needs no notice";
    // The player now owns a card of the first album, and so has something that the next album
    // replaces.
    Grant(player, DrawCards(player, 1));
    // The album is fetched on this visit, but no round is played. The notice must be held back,
    // not lost: it is expected a day later, after a round.
    EXPECT_FALSE(lookIn(35, false)) << "the notice must wait for a round";
    EXPECT_TRUE(lookIn(36, true));
    EXPECT_FALSE(lookIn(37, true)) << "the notice must come only once";
}

TEST(NoticesTest, FilledAlbumNeedsNoNotice) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 30);
    // The same days as in the test above, with a round on each, so that only the number of cards
    // differs.
    for (const int day : {0, 35, 36}) {
        server.Poll(day * 24 * 3600);
        Ask(player, "GlobalCollectionsFetch");
        // The cards must be granted before the mail is checked, or the new album would still be
        // empty at that moment.
        Grant(player, DrawCards(player, 100));
        Count(player, "rounds");
        CheckMailAfterAnswer(player);
        server.Poll(day * 24 * 3600 + 1);
        for (const auto& letter : player.Recall<PostBox>().letters()) EXPECT_NE(letter.hri(), "new_album") << day;
    }
}

TEST(NoticesTest, TravellingWestRepeatsNoAlbumNotice) {
    // All five servers use the database in this folder, one after the other. Each is destroyed at
    // the end of its pass, before the next one opens the file.
    const OwnFolder folder;
    int id = 0, times = 0;
    // Between the second start and the third one, the player travels from a time zone ten hours ahead of UTC to one ten
    // hours behind it. There, it is still the day before.
    for (const auto& [hour, zone] : {std::pair(-24, 10), {1, 10}, {3, -10}, {24, -10}, {48, -10}}) {
        // Counted from the fifth Monday, the local times are -24 + 10 = -14, 1 + 10 = 11, 3 - 10 =
        // -7, 24 - 10 = 14 and 48 - 10 = 38 hours. The third start goes back across midnight, and
        // the fourth reaches the same local day for the second time.
        Server server({.file = folder / "players.sqlite",
            .start = FirstMonday + std::chrono::days(28) + std::chrono::hours(hour),
            .zone = std::chrono::hours(zone),
            .seed = 1,
            .trustsUserId = true});
        Player& player = server.SignIn("", id);
        // The first pass signs in with 0 and gets a new id. The later ones use that id to find the
        // same player in the file.
        id = player.Id();
        LiftToLevel(player, 5);
        Ask(player, "GlobalCollectionsFetch");
        Grant(player, DrawCards(player, 1));
        Count(player, "rounds");
        CheckMailAfterAnswer(player);
        server.Poll(1);
        const auto letters = player.Recall<PostBox>().letters();
        for (const auto& letter : letters) {
            times += letter.hri() == "new_album";
            // Whatever is left in the box would be stored and counted again after the next start.
            ThrowAway(player, letter.id());
        }
        server.Poll(2);
    }
    EXPECT_EQ(times, 1);
}

TEST(NoticesTest, RatingIsRequestedAfterAFirstPlace) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    Ask(player, "UserStateGetBefore");
    LiftToLevel(player, 20);
    // Simulates one visit, with or without a first place, and returns whether the player was asked
    // for a rating. The question is thrown away, so that each call sees only a new one.
    const auto isAsked = [&](int day, bool isFirst) {
        server.Poll(day * 24 * 3600);
        if (isFirst) Count(player, "first_places");
        CheckMailAfterAnswer(player);
        server.Poll(day * 24 * 3600 + 1);
        const auto letters = player.Recall<PostBox>().letters();
        const auto question = std::ranges::find(letters, "rateUsPopup", &pellavo::MailboxMessage::featuretype);
        if (question == letters.end()) return false;
        ThrowAway(player, question->id());
        return true;
    };
    EXPECT_TRUE(isAsked(0, true));
    EXPECT_FALSE(isAsked(3, true)) << "the question must not come again so soon";
    EXPECT_FALSE(isAsked(35, false)) << "a player who has just returned must not be asked";
    // The visit on day 35 makes this one the second in a row, and this time there is a first place
    // as well.
    EXPECT_TRUE(isAsked(36, true));
}

}  // namespace
}  // namespace practice
