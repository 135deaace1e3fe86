/*
 * Chooses what the company says and introduces whoever has a given user id. The company's table is
 * read once and stays in memory, so lines and people are passed around as references into it.
 * AnswersTo finds the set of lines that fits a message, and PickUnusedLine draws from a set while
 * each server remembers what is left of it.
 */
#include "practice/company.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <map>
#include <vector>

#include "practice/company_text.h"
#include "practice/features/garage.h"
#include "practice/features/mail.h"
#include "practice/features/tournaments.h"
#include "practice/handlers.h"
#include "practice/json_table.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

// There is room for 100 regulars: one more would get id 201, which FindRegular takes for the first
// newcomer.
constexpr int FirstId = 101, FirstNewcomerId = 201;

// The bots say one half of the lines, then the other. Servers often run for one evening only, and remember nothing. So
// that players don't hear the same lines the next evening, the day decides which half is first.
struct UnusedLines {
    explicit UnusedLines(Server& server)
        : today(static_cast<int>(std::chrono::floor<std::chrono::days>(server.UtcNow()).time_since_epoch().count())) {}
    struct Rest {
        std::vector<const std::string*> lines;
        const std::string* last = nullptr;
        int halvesBegun = 0;
    };
    int today;
    // The key is the address of a set, so callers must pass lines that stay in place, such as
    // those in TheCompany(), and not a copy.
    std::map<const Lines*, Rest> of;
};

// The words of a text in lower case, each with a space on both sides: " hello odile how are you ? "
std::string WordsOf(const std::string& text) {
    std::string words = " ";
    for (const char letter : text) {
        // An apostrophe stays in its word, so "Don't!" becomes " don't ". Other punctuation ends
        // the word.
        const bool isInWord = !std::isspace(static_cast<unsigned char>(letter)) &&
                              (letter == '\'' || !std::ispunct(static_cast<unsigned char>(letter)));
        if (isInWord) words += static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
        else if (words.back() != ' ') words += ' ';
        // A question mark is also a word of its own, so that an answer can ask for it. A space
        // already precedes it here.
        if (letter == '?') words += "? ";
    }
    return words + ' ';
}

}  // namespace

const Company& TheCompany() {
    static const auto company = ReadTable<Company>("company.json", CompanyText);
    return company;
}

const Lines& AnswersTo(const std::string& text) {
    const std::string words = WordsOf(text);
    const auto& answers = TheCompany().answers();
    const auto fits = [&](const Company_Answer& answer) {
        // The spaces make only whole words fit: "hi" isn't found in "this". A phrase such as "how
        // are you" fits too. The words in the table must be in lower case to be found.
        return std::ranges::any_of(
            answer.words(), [&](const std::string& word) { return words.find(' ' + word + ' ') != words.npos; });
    };
    const auto found = std::ranges::find_if(answers, fits);
    // The first answer that fits wins, so their order matters. The last one also serves when none
    // fits, so the table needs at least one.
    return (found == answers.end() ? answers[answers.size() - 1] : *found).lines();
}

const std::string& PickUnusedLine(Server& server, const Lines& lines) {
    auto& unused = server.Part<UnusedLines>();
    auto& [left, last, halvesBegun] = unused.of[&lines];
    while (left.empty()) {
        const int first = (unused.today + halvesBegun++) % 2;
        for (int line = first; line < lines.size(); line += 2) left.push_back(&lines[line]);
    }
    auto chosen = left.begin();
    do chosen = left.begin() + server.Random() % left.size();
    while (*chosen == last && left.size() > 1);
    // Remember the line before erasing, which invalidates `chosen`. The pointer leads into the set
    // itself, so it stays valid.
    last = *chosen;
    left.erase(chosen);
    return *last;
}

int RegularId(int person) { return FirstId + person; }
int NewcomerId(int newcomer) { return FirstNewcomerId + newcomer; }

const Company_Person* FindRegular(int userId) {
    const bool isNewcomer = userId >= FirstNewcomerId;
    const auto& people = isNewcomer ? TheCompany().newcomers() : TheCompany().people();
    // For example, 203 is the newcomer with index 2. Ids outside both tables give null, which
    // IntroduceAnybody uses to tell regulars from others.
    const int person = userId - (isNewcomer ? FirstNewcomerId : FirstId);
    return person >= 0 && person < people.size() ? &people[person] : nullptr;
}

pellavo::NewPlayerJoin IntroduceRegular(int userId) {
    // The id must belong to a regular or a newcomer, because the result isn't checked for null.
    const Company_Person& person = *FindRegular(userId);
    pellavo::NewPlayerJoin join;
    join.set_name(person.name());
    join.set_level(person.level());
    join.set_profilepicture(person.picture());
    join.set_profile_image_name(person.photo());
    join.mutable_setting()->set_user_id(userId);
    // If the car is unknown, the message has no cosmetics at all, instead of empty ones.
    if (FindCar(person.car())) {
        auto& car = *join.mutable_setting()->mutable_cosmetics();
        car.set_caravatar(person.car());
        for (const auto& part : person.parts()) PutOn(car, part);
    }
    return join;
}

// Leaves the level unset. IntroduceAnybody adds it.
pellavo::NewPlayerJoin IntroducePlayer(Player& player) {
    const auto& info = player.Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    pellavo::NewPlayerJoin join;
    join.set_name(info.name());
    join.set_lastname(info.lastname());
    join.set_fbuid(info.fbuid());
    join.set_profilepicture(info.profilepicture());
    join.mutable_setting()->set_user_id(player.Id());
    *join.mutable_setting()->mutable_cosmetics() = CarOf(player);
    return join;
}

pellavo::NewPlayerJoin IntroduceAnybody(Server& server, int userId) {
    if (FindRegular(userId)) return IntroduceRegular(userId);
    pellavo::NewPlayerJoin introduction;
    if (const auto stranger = FindStranger(userId)) {
        // A stranger borrows the picture, level and car of a regular; only the name and the id are
        // their own.
        introduction = IntroduceRegular(stranger->likeness);
        introduction.set_name(stranger->name);
        introduction.mutable_setting()->set_user_id(userId);
        return introduction;
    }
    if (userId == MessengerId) {
        introduction.set_name("The Messenger");
        introduction.set_profilepicture("messenger");
        introduction.set_level(76);
        introduction.mutable_setting()->set_user_id(userId);
        return introduction;
    }
    Player* const player = server.FindPlayer(userId);
    // A player who has left is refused just like an unknown id.
    if (!player || player->HasLeft()) throw Refusal{};
    introduction = IntroducePlayer(*player);
    introduction.set_level(LevelOf(*player));
    return introduction;
}

}  // namespace practice
