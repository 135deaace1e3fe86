#include "practice/features/quests.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <functional>
#include <vector>

#include <nlohmann/json.hpp>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/mail.h"
#include "practice/features/sagas.h"
#include "practice/features/season.h"
#include "practice/handlers.h"
#include "practice/json_table.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/quests.pb.h"
#include "practice/quests_text.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/rooms.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataQuestComplete.pb.h"
#include "protocol/cmdDataQuestFetch.pb.h"
#include "protocol/cmdDataQuestForfeit.pb.h"
#include "protocol/cmdDataQuestProgress.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/system/files.h"

namespace practice {

namespace {

using std::chrono::milliseconds;
using std::chrono::minutes;

using Planned = QuestPlan::Quest;
using Quest = QuestBoards::Quest;
using Quests = google::protobuf::RepeatedPtrField<Quest>;

constexpr int RoundsOfTheDay[] = {3, 6, 10}, RoundsOfRepeatable = 2, RepeatableQuests = 2;
constexpr int SwapsADay = 1;
constexpr std::int64_t Rest = milliseconds(minutes{30}).count();
// Repeatable quests show a countdown in the last hour of a day.
constexpr std::int64_t LastHour = milliseconds(minutes{60}).count();
constexpr std::int64_t HalfADay = milliseconds(std::chrono::hours{12}).count();
constexpr const char *DailyBoard = "daily", *CooldownBoard = "cooldown";

const QuestPlan& TheQuestPlan() {
    static const auto plan = ReadTable<QuestPlan>("quests.json", QuestsText);
    return plan;
}

// Null if the quest is no longer in quests.json.
const Planned* FindPlanned(const std::string& name) {
    const auto& quests = TheQuestPlan().quests();
    const auto found = std::ranges::find(quests, name, [](const Planned& quest) { return quest.name(); });
    return found == quests.end() ? nullptr : &*found;
}

bool IsDone(const Quest& quest) { return quest.progress() >= FindPlanned(quest.name())->times(); }
bool IsResting(const Player& player, const Quest& quest) { return Now(player) < quest.restsuntil(); }

// Rooms for quests

// The room where the player is. In the lobby, the last room that they entered, not counting sagas' rooms.
int RoomOf(Player& player) {
    const Instance* const seat = player.GetServer().Part<Rooms>().FindSeat(player);
    return seat ? seat->Rules().id
                : player.Recall<pellavo::UserStateGetBeforeResponse>()
                      .base_info()
                      .last_visited_room()
                      .continent_room_id();
}

bool IsOpen(Player& player, const pellavo::ContinentRoom& room) {
    const auto* const opening = FindRow(Catalogue().rooms(), room.id());
    const auto opensAt = opening ? opening->allplatformsopensat() : 0;
    return room.unlock_level_id() <= LevelOf(player) && room.unlock_achievement_id() == 0 &&
           !IsTutorialRoom(room.id()) && opensAt != 0 && opensAt <= Now(player);
}

// Whether the quest names this room or its continent. A quest that names no place can be done in any room.
bool IsNamedBy(const Planned& quest, const pellavo::ContinentRoom& room) {
    return (quest.room() == 0 || quest.room() == room.id()) &&
           (quest.continent() == 0 || quest.continent() == room.continent_id());
}

// Whether a room that the quest names is open to the player. If the quest names none, any open room will do.
bool IsOpen(Player& player, const Planned& quest) {
    return std::ranges::any_of(Catalogue().c_continent_room(),
        [&](const auto& room) { return IsNamedBy(quest, room) && IsOpen(player, room); });
}

bool CanHappenIn(const pellavo::ContinentRoom& room, const Planned& quest) {
    constexpr int NoPowerUps = 2;
    if (quest.deed() == "powerups" && room.room_type() == NoPowerUps) return false;
    const auto* const rules = FindRow(Catalogue().rooms(), room.id());
    return quest.patterns().empty() || (rules && rules->patterngroup() == quest.patterns());
}

// Where the quest's button leads: to the player's latest room, or to the first room where the quest can be done if it
// isn't possible there. Empty if the quest isn't done in a room: it then has no button.
pellavo::Quest::Location Destination(Player& player, const Planned& quest) {
    pellavo::Quest::Location location;
    if (quest.deed() == "chests") return location;
    const auto& rooms = Catalogue().c_continent_room();
    const auto isGoodPlace = [&](const pellavo::ContinentRoom& room) {
        return IsNamedBy(quest, room) && !IsSagaRoom(room.id()) && IsOpen(player, room) && CanHappenIn(room, quest);
    };
    const auto* const latest = FindRow(rooms, RoomOf(player));
    const auto first = std::ranges::find_if(rooms, isGoodPlace);
    location.set_destination("room");
    location.set_id(latest && isGoodPlace(*latest) ? latest->id() : first != rooms.end() ? first->id() : 1);
    return location;
}

// The picture of the quest. It shows the place that the quest names, with the same picture as in the lobby. If the
// quest names no place, it shows the deed.
std::string TitleImage(const Planned& quest, const pellavo::Quest::Location& location) {
    if (quest.room() == 0 && quest.continent() == 0) return "quests/deeds/" + quest.deed();
    if (quest.continent() != 0) return "quests/continent-" + std::to_string(quest.continent());
    const auto file = stage::ReadFile("assets/lobby/rooms/LobbyRoomId_" + std::to_string(location.id()) + ".json");
    const auto room = nlohmann::json::parse(file.value_or(""), nullptr, false, true);
    return room.is_object() ? room.value("Postcard", "") : "";
}

// Choosing quests

Quest MakeQuest(QuestBoards& boards, const Planned& planned) {
    Quest quest;
    boards.set_lastnumber(boards.lastnumber() + 1);
    quest.set_id(std::to_string(boards.lastnumber()));
    quest.set_name(planned.name());
    return quest;
}

// Adds a quest that takes this many rounds and is possible for the player. No other open quest may count the same deed.
// Skips the quest that was added last, and the one that the player last swapped. Adds nothing if no quest is left.
void DrawQuest(Player& player, QuestBoards& boards, Quests& board, int rounds) {
    std::string& latest = (*boards.mutable_latest())[rounds];
    std::vector<const Planned*> choice;
    for (const Planned& planned : TheQuestPlan().quests()) {
        const auto isTaken = [&](const Quest& quest) {
            return quest.name() == planned.name() ||
                   (!IsDone(quest) && FindPlanned(quest.name())->deed() == planned.deed());
        };
        if (planned.rounds() == rounds && planned.name() != latest && planned.name() != boards.unwanted() &&
            std::ranges::none_of(boards.daily(), isTaken) && std::ranges::none_of(boards.repeatable(), isTaken) &&
            IsOpen(player, planned))
            choice.push_back(&planned);
    }
    if (choice.empty()) return;
    const Planned& drawn = *choice[player.GetServer().Random() % choice.size()];
    *board.Add() = MakeQuest(boards, drawn);
    latest = drawn.name();
}

// The player's boards, with new quests if a new day has begun. Completed quests stay until they are claimed.
QuestBoards& BoardsOf(Player& player) {
    auto& boards = player.Change<QuestBoards>();
    // Midnight moves by a few hours when the player travels or the clocks change. That doesn't begin a new day.
    const std::int64_t later = NextMidnight(player) - boards.endsat();
    const bool isNewDay = LevelOf(player) >= LevelForQuests && (later >= HalfADay || later < -HalfADay);
    const auto goes = [&](const Quest& quest) { return !FindPlanned(quest.name()) || (isNewDay && !IsDone(quest)); };
    for (Quests* const board : {boards.mutable_daily(), boards.mutable_repeatable()})
        board->erase(std::remove_if(board->begin(), board->end(), goes), board->end());
    if (!isNewDay) return boards;
    boards.set_endsat(NextMidnight(player));
    boards.set_swaps(0);
    for (const int rounds : RoundsOfTheDay) DrawQuest(player, boards, *boards.mutable_daily(), rounds);
    while (boards.repeatable_size() < RepeatableQuests) {
        const int before = boards.repeatable_size();
        DrawQuest(player, boards, *boards.mutable_repeatable(), RoundsOfRepeatable);
        if (boards.repeatable_size() == before) break;
    }
    return boards;
}

// Describing quests

// The reward. Coins depend on the player's level tier when the quest was first shown, so that the player gets what was
// promised.
pellavo::Items RewardForQuest(const Quest& quest) {
    const int rounds = FindPlanned(quest.name())->rounds();
    if (rounds == RoundsOfRepeatable)
        return MakeItems({{"bingoCredits", 2}, {"highwayPassPoints", quest.haspoints() ? 5 : 0}});
    return AtTier(quest.tier(),
        MakeItems({{"coins", 200}, {"powerupRanks/1", 2}, {"gems", rounds == *std::rbegin(RoundsOfTheDay) ? 1 : 0},
            {"highwayPassPoints", quest.haspoints() ? 20 : 0}}));
}

// The coloured stripe above a quest. Quests that were drawn one after the other have different colours.
std::string StripeOf(const Quest& quest) {
    static constexpr const char* Colours[] = {"_blue", "", "_red", "_green", "_yellow", "_pink", "_orange"};
    const std::string stripe = "questsAtlas:questscreen_quests_header";
    return stripe + Colours[static_cast<std::size_t>(std::stoi(quest.id())) % std::size(Colours)];
}

pellavo::Quest DescribeQuest(Player& player, Quest& quest, bool isRepeatable) {
    if (quest.tier() == 0) {
        quest.set_tier(std::max(LevelTierOf(player), 1));
        quest.set_haspoints(HasSeason(player));
    }
    quest.set_told(quest.progress());
    const Planned& planned = *FindPlanned(quest.name());
    pellavo::Quest told;
    told.set_id(planned.name());
    told.set_playerquestid(quest.id());
    told.set_questboardid(isRepeatable ? CooldownBoard : DailyBoard);
    told.set_title(planned.name());
    told.set_description(WithTimes(planned.text(), planned.times()));
    told.set_currentprogress(quest.progress());
    told.set_maxprogress(planned.times());
    told.set_endsat(NextMidnight(player));
    told.set_showexpirationtimer(isRepeatable && told.endsat() - Now(player) < LastHour);
    told.set_forfeitable(!isRepeatable && !IsDone(quest));
    *told.mutable_rewarditems() = RewardForQuest(quest);
    *told.mutable_location() = Destination(player, planned);
    if (told.location().destination().empty()) told.set_requirementinfo("In the lobby");
    // A quest that counts rounds says by itself how long it takes.
    else if (planned.deed() != "rounds")
        told.set_requirementinfo("About " + std::to_string(planned.rounds()) + " rounds");
    told.set_titleimage(TitleImage(planned, told.location()));
    told.set_titlestripe(StripeOf(quest));
    told.mutable_asset()->set_name("QuestCard");
    if (IsResting(player, quest)) {
        told.set_cooldownstartedat(quest.restssince());
        told.set_cooldownexpiresat(quest.restsuntil());
    }
    return told;
}

// Commands

void FetchQuests(Player& player, const pellavo::QuestFetchRequest& request, pellavo::QuestFetchResponse& answer) {
    const bool isRepeatable = request.questboardtype() == CooldownBoard;
    if (!isRepeatable && request.questboardtype() != DailyBoard) throw Refusal{};
    answer.set_id(request.questboardtype());
    answer.set_type(request.questboardtype());
    answer.set_minlevel(LevelForQuests);
    answer.set_endsat(NextMidnight(player));
    auto& boards = BoardsOf(player);
    for (Quest& quest : isRepeatable ? *boards.mutable_repeatable() : *boards.mutable_daily())
        *answer.add_quests() = DescribeQuest(player, quest, isRepeatable);
    if (isRepeatable) return;
    answer.set_forfeitable(true);
    answer.set_forfeitcount(boards.swaps());
    answer.set_forfeitcountmax(SwapsADay);
}

auto FindQuest(Quests& board, const std::string& id) {
    return std::ranges::find(board, id, [](const Quest& quest) { return quest.id(); });
}

void Complete(Player& player, const pellavo::QuestCompleteRequest& request, pellavo::QuestCompleteResponse& answer) {
    auto& boards = BoardsOf(player);
    const auto daily = FindQuest(*boards.mutable_daily(), request.playerquestid());
    if (daily != boards.mutable_daily()->end()) {
        if (!IsDone(*daily)) throw Refusal{};
        const pellavo::Items reward = RewardForQuest(*daily);
        boards.mutable_daily()->erase(daily);
        *answer.mutable_items() = Grant(player, reward);
        return;
    }
    const auto repeatable = FindQuest(*boards.mutable_repeatable(), request.playerquestid());
    if (repeatable == boards.mutable_repeatable()->end() || !IsDone(*repeatable)) throw Refusal{};
    const pellavo::Items reward = RewardForQuest(*repeatable);
    repeatable->set_progress(0);
    repeatable->set_told(0);
    repeatable->set_tier(0);
    repeatable->set_restssince(Now(player));
    repeatable->set_restsuntil(Now(player) + Rest);
    auto& rest = *answer.add_cooldowns();
    rest.set_playerquestid(repeatable->id());
    rest.set_cooldownstartedat(repeatable->restssince());
    rest.set_cooldownexpiresat(repeatable->restsuntil());
    *answer.mutable_items() = Grant(player, reward);
}

void Swap(Player& player, const pellavo::QuestForfeitRequest& request, pellavo::QuestForfeitResponse& answer) {
    auto& boards = BoardsOf(player);
    auto& daily = *boards.mutable_daily();
    const auto given = FindQuest(daily, request.playerquestid());
    if (given == daily.end() || IsDone(*given) || boards.swaps() >= SwapsADay) throw Refusal{};
    const int count = daily.size();
    DrawQuest(player, boards, daily, FindPlanned(given->name())->rounds());
    if (daily.size() == count) throw Refusal{};
    boards.set_swaps(boards.swaps() + 1);
    const auto unwanted = FindQuest(daily, request.playerquestid());
    boards.set_unwanted(unwanted->name());
    daily.erase(unwanted);
    *answer.mutable_quest() = DescribeQuest(player, daily[daily.size() - 1], false);
}

const Handlers questHandlers{
    Command("QuestFetch", FetchQuests),
    Command("QuestComplete",
        [](Player& player, const pellavo::QuestCompleteRequest& request, pellavo::QuestCompleteResponse& answer) {
            Complete(player, request, answer);
            Count(player, "quests");
        }),
    Command("QuestForfeit", Swap),
};

// Progress

// Whether the player is in a round that hasn't been summed up yet.
bool IsPlaying(Player& player) {
    return player.IsInRoom() && player.GetServer().Part<Rooms>().Of(player).HasOpenRound(player);
}

void SendQuests(Player& player) {
    if (!player.IsConnected() || LevelOf(player) < LevelForQuests || IsPlaying(player)) return;
    pellavo::QuestProgress progress;
    auto& boards = BoardsOf(player);
    for (Quests* const board : {boards.mutable_daily(), boards.mutable_repeatable()})
        for (Quest& quest : *board) {
            if (quest.told() == quest.progress()) continue;
            quest.set_told(quest.progress());
            auto& entry = *progress.add_progress();
            entry.set_playerquestid(quest.id());
            entry.set_currentprogress(static_cast<int>(quest.progress()));
        }
    if (!progress.progress().empty()) player.Push(progress);
}

const DeedListener count([](Player& player, const std::string& deed, std::int64_t times) {
    if (LevelOf(player) < LevelForQuests) return;
    auto& boards = BoardsOf(player);
    const auto* const found = FindRow(Catalogue().c_continent_room(), RoomOf(player));
    const auto& place = found ? *found : pellavo::ContinentRoom::default_instance();
    for (Quests* const board : {boards.mutable_daily(), boards.mutable_repeatable()})
        for (Quest& quest : *board) {
            const Planned& planned = *FindPlanned(quest.name());
            if (planned.deed() != deed || IsDone(quest) || IsResting(player, quest) ||
                (planned.room() != 0 && planned.room() != place.id()) ||
                (planned.continent() != 0 && planned.continent() != place.continent_id()))
                continue;
            quest.set_progress(std::min(quest.progress() + times, planned.times()));
        }
    Later(player, 0, SendQuests);
});

// Players who were offline are notified when they are back.
const MailChecks questMailChecks{SendQuests};

// When two accounts are merged, keep the newer boards. Add the completed quests from the older ones, so that their
// rewards can still be claimed.
const Joining joinedQuests([](Player& from, Player& to) {
    if (LevelOf(to) < LevelForQuests) return;
    QuestBoards other = from.Recall<QuestBoards>();
    auto& boards = to.Change<QuestBoards>();
    if (boards.endsat() < other.endsat()) boards.Swap(&other);
    for (const Quests* const board : {&other.daily(), &other.repeatable()})
        for (Quest quest : *board) {
            if (!FindPlanned(quest.name()) || !IsDone(quest)) continue;
            boards.set_lastnumber(boards.lastnumber() + 1);
            quest.set_id(std::to_string(boards.lastnumber()));
            *boards.add_daily() = quest;
        }
});

}  // namespace

}  // namespace practice
