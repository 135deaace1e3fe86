/*
 * Checks how bots choose their lines: AnswersTo finds the list of replies for a message, and
 * PickUnusedLine goes through a list without early repeats.
 */
#include "practice/company.h"

#include <chrono>
#include <set>

#include <gtest/gtest.h>

#include "practice/server.h"

namespace practice {
namespace {

TEST(CompanyTest, FriendsReplyToTheMessage) {
    // Texts in one row must share a list of replies, and different rows must not. The "hi" inside
    // "This" and "history" is no greeting, and a greeting with a question has a row of its own.
    const std::vector<const char*> alike[] = {
        {"Hello Odile!", "hi", "Good evening, everybody."},
        {"Are you coming?", "Hi! Is this seat taken?"},
        {"Thank you so much", "THANKS!!"},
        {"I have to go. Bye!", "good   night", "Thanks, see you tomorrow?"},
        {"Hello! How are you?"},
        {"This is history.", "", "\xF0\x9F\x98\x80"},
    };
    std::set<const Lines*> kinds;
    for (const auto& texts : alike) {
        // Compares addresses, because the same list object is expected, not just equal lines.
        for (const char* const text : texts) EXPECT_EQ(&AnswersTo(text), &AnswersTo(texts.front())) << text;
        kinds.insert(&AnswersTo(texts.front()));
    }
    EXPECT_EQ(kinds.size(), std::size(alike));
}

TEST(CompanyTest, LinesRepeatOnlyAfterAllOthers) {
    Server server({.seed = 1});
    const Lines& errands = TheCompany().errands();
    std::string last;
    for (int evening = 0; evening < 30; ++evening) {
        std::set<std::string> said;
        for (int i = 0; i < errands.size(); ++i) {
            const std::string& line = PickUnusedLine(server, errands);
            // Also compares the last line of one evening with the first of the next.
            EXPECT_NE(line, std::exchange(last, line));
            said.insert(line);
        }
        EXPECT_EQ(said.size(), 4U);
    }
}

// A server that is restarted for the next evening doesn't know what the bots said the evening before.
TEST(CompanyTest, LinesDifferOnTheNextEvening) {
    const Lines& lines = TheCompany().bingos();
    std::set<std::string> said;
    for (const int day : {0, 1}) {
        // Both servers have the same seed and differ only in their date. Each takes half of the
        // lines, so two days fit without a repeat.
        Server server({.start = Options{}.start + std::chrono::days(day), .seed = 1});
        for (int i = 0; i < lines.size() / 2; ++i) EXPECT_TRUE(said.insert(PickUnusedLine(server, lines)).second);
    }
}

}  // namespace
}  // namespace practice
