#include "practice/rooms/rehearsal.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/deeds.h"
#include "practice/features/guides.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/rows.h"
#include "practice/wallet.h"
#include "protocol/cmdDataTutorialComplete.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using State = pellavo::UserStateGetBeforeResponse;

const pellavo::TutorialRoom* FindTutorial(Player& player) {
    return FindRow(Catalogue().tutorialrooms(), player.Recall<State>().tutorialv2().tutorialroom());
}

std::vector<int> MissingSouvenirs(Player& player, int roomId) {
    const auto& all = RowOf(Catalogue().c_collection(), RowOf(Catalogue().c_continent_room(), roomId).collection_id())
                          .collectible_ids();
    std::vector<int> missing;
    std::copy_if(all.begin(), all.end(), std::back_inserter(missing),
        [&](int id) { return Held(player, "collectibles/" + std::to_string(id)) == 0; });
    return missing;
}

// Grants the reward for all souvenirs. Returns an empty bundle if it isn't due yet, or was granted before.
pellavo::Items TakePay(Player& player) {
    const auto* const tutorial = FindTutorial(player);
    if (!tutorial || !MissingSouvenirs(player, tutorial->room()).empty()) return MakeItems({});
    // Count this even if the reward was granted before: earlier versions didn't count it. CountOnce makes sure that
    // merged accounts count it only once.
    CountOnce(player, "sets", "rehearsal");
    if (player.Recall<Tutorial>().ispaid()) return MakeItems({});
    player.Change<Tutorial>().set_ispaid(true);
    for (const auto& prize : Catalogue().c_prize_package())
        if (prize.package().id() == tutorial->completionpackage()) return Grant(player, prize.package().items());
    return MakeItems({});
}

const Handlers rehearsalHandlers{
    Command("TutorialComplete",
        [](Player& player, const pellavo::TutorialCompleteRequest&, pellavo::TutorialCompleteResponse& answer) {
            *answer.mutable_items() = TakePay(player);
        }),
};

}  // namespace

void BeginTutorial(Player& player) {
    if (Catalogue().tutorialrooms().empty()) return;
    auto& tutorial = *player.Change<State>().mutable_tutorialv2();
    tutorial.set_tutorialroom(Catalogue().tutorialrooms(0).id());
    tutorial.set_round(1);
    BeginGuides(player);
}

bool IsTutorialRoom(int roomId) {
    const auto& tutorials = Catalogue().tutorialrooms();
    return std::any_of(
        tutorials.begin(), tutorials.end(), [roomId](const auto& tutorial) { return tutorial.room() == roomId; });
}

void Rehearse(std::vector<int>& balls, const std::vector<Card>& cards) {
    // When the numbers in the middle row of each card are called: 0 is the first ball. `Alone` is for a single card,
    // `Both` for two. The square in the centre is free, so each row needs four balls.
    static constexpr std::size_t Alone[][4] = {{0, 2, 3, 5}}, Both[][4] = {{0, 2, 5, 7}, {1, 4, 10, 13}};
    constexpr int Middle = 2;
    if (cards.empty()) return;
    std::vector<int> called(cards.size() == 1 ? Alone[0][3] + 1 : Both[1][3] + 1);
    std::vector<int> onCards;
    for (std::size_t card = 0; card < cards.size(); ++card) {
        std::vector<int> missing;
        for (const auto& column : cards[card].card()) {
            onCards.insert(onCards.end(), column.numbers().begin(), column.numbers().end());
            const int number = column.numbers(Middle);
            if (number != 0 && std::count(called.begin(), called.end(), number) == 0) missing.push_back(number);
        }
        if (card >= std::size(Both)) continue;
        // If both rows have a number in common, that number already has a place, so the second row needs fewer places.
        // Use its last ones, so that the row isn't complete too early.
        const auto& places = cards.size() == 1 ? Alone[0] : Both[card];
        auto place = std::end(places) - static_cast<std::ptrdiff_t>(missing.size());
        for (const int number : missing) called[*place++] = number;
    }
    // Fill the gaps with numbers that are on none of the cards.
    for (int& number : called) {
        if (number != 0) continue;
        const auto other = std::find_if(balls.begin(), balls.end(), [&](int ball) {
            return std::count(onCards.begin(), onCards.end(), ball) + std::count(called.begin(), called.end(), ball) ==
                   0;
        });
        if (other != balls.end()) number = *other;
    }
    std::erase(called, 0);
    std::erase_if(balls, [&](int ball) { return std::count(called.begin(), called.end(), ball) > 0; });
    balls.insert(balls.begin(), called.begin(), called.end());
}

void AddSouvenirs(Player& player, std::vector<Card>& cards) {
    const auto* const tutorial = FindTutorial(player);
    const std::vector<int> missing = tutorial ? MissingSouvenirs(player, tutorial->room()) : std::vector<int>();
    for (std::size_t i = 0; i < std::min(cards.size(), missing.size()); ++i)
        cards[i].mutable_shadow_card()->set_collectibleid(missing[i]);
}

void EndRehearsal(Player& player, bool hasWon) {
    auto& state = *player.Change<State>().mutable_tutorialv2();
    if (hasWon) state.set_round(state.round() + 1);
}

void PayForTutorial(Player& player) { TakePay(player); }

}  // namespace practice
