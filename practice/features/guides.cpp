#include "practice/features/guides.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/album.h"
#include "practice/features/daily.h"
#include "practice/features/mail.h"
#include "practice/features/quests.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "protocol/cmdDataPlayerGuidesSet.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using State = pellavo::UserStateGetBeforeResponse;

// Where the first guide of a subject appears. OnOpenedScreen: on the screen that it explains, when the player has
// opened it. InTheLobby: in the lobby, as the only lesson of this visit. Invitation: in a popup in the lobby, as the
// only lesson of this visit. InTheRoom: in a room, as the only lesson of this round.
enum class Opening { OnOpenedScreen, InTheLobby, Invitation, InTheRoom };

struct Subject {
    int level;
    Opening opening;
    std::vector<const char*> guides;
    // Players who have done this deed `times` times know the subject, and get no guides for it. The deed can also be
    // the name of another guide: it is done when the player has read that guide.
    const char* deed = nullptr;
    int times = 1;
    // Another guide, which the player must have read before getting these. Null if there is none.
    const char* after = nullptr;

    const char* Id() const { return guides.front(); }
    bool IsLesson() const { return opening == Opening::InTheLobby || opening == Opening::Invitation; }
    // Whether the guide explains basic parts of the lobby. From LevelOfRegulars on, players know these parts, and the
    // client no longer shows such guides.
    bool IsForNewcomers() const { return std::string_view(Id()).starts_with("newlobby_tutorial"); }
    static constexpr int LevelOfRegulars = 10;
};

const std::vector<Subject>& Subjects() {
    using enum Opening;
    static const std::vector<Subject> all{
        {1, OnOpenedScreen,
            {"newlobby_welcome", "newlobby_welcome_gift", "buy_card", "daub", "daub_instantBingo", "bingo",
                "scroll_down", "tutorial_car"}},
        {1, OnOpenedScreen, {"newlobby_shop", "newlobby_shop1", "newlobby_shop2"}},
        {2, OnOpenedScreen, {"powerup", "powerup_joker", "powerup_shuffle"}},
        {LevelForAlbum, InTheLobby, {"gc_chest_icon", "gc_claim_end"}, "chests"},
        {LevelForAlbum, InTheLobby, {"newlobby_tutorial", "newlobby_tutorial3"}, "rooms", 3},
        {LevelForAlbum, InTheLobby, {"gc_album_icon"}, "gc_collection"},
        {LevelForAlbum, OnOpenedScreen, {"gc_collection", "gc_mega_reward"}},
        {LevelForAlbum, OnOpenedScreen, {"gc_shop_chests"}, "free_chests"},
        {LevelForDailyCoins, InTheLobby, {"newlobby_tutorial5", "newlobby_dailyrewardpopup"}, "daily_coins"},
        {LevelForDailyCoins, OnOpenedScreen, {"newlobby_weeklyrewardpopup"}},
        {5, InTheRoom, {"newlobby_shadowtier"}, "higher_stakes"},
        {5, OnOpenedScreen,
            {"newlobby_dailyspinpopup", "gc_trade_button", "gc_trade_chest", "gc_wildcard", "tooltip_kin_1",
                "tooltip_kin_2", "tooltip_kin_3"}},
        {LevelForQuests, Invitation, {"questsPopup"}, "quests"},
        {4, InTheLobby, {"newlobby_tutorial4"}, "letters"},
        {6, InTheLobby, {"newlobby_tutorial2"}, "newlobby_passport1"},
        {4, OnOpenedScreen, {"newlobby_passport1", "newlobby_passport6", "newlobby_passport8"}},
        // The passport's first page has one guide at a time. Players who know its other pages aren't led there.
        {4, OnOpenedScreen, {"newlobby_passport2"}, nullptr, 1, "newlobby_passport1"},
        {4, OnOpenedScreen, {"newlobby_passport3"}, nullptr, 1, "newlobby_passport2"},
        {4, OnOpenedScreen, {"newlobby_passport5"}, "newlobby_passport6", 1, "newlobby_passport3"},
        {4, OnOpenedScreen, {"newlobby_passport7"}, "newlobby_passport8"},
        {9, InTheLobby, {"garage_lobby"}, "garage_carshop"},
        {9, OnOpenedScreen, {"garage_carshop", "garage_mycars"}},
        {13, InTheLobby, {"highway_lobby_button"}, "highway_bottom_screen"},
        {13, OnOpenedScreen, {"highway_bottom_screen", "highway_claim_on_first_level"}},
        {15, OnOpenedScreen, {"highway_unlock_premium_lane_button"}},
    };
    return all;
}

// The Messenger's introduction to friends. From this level on, it comes before all other lessons.
constexpr int LevelForFriends = 8;
constexpr const char* Story[] = {"tooltip_lobby_quibb_request", "tooltip_quibb_request", "tooltip_quibb_joined",
    "tooltip_quibb_join_room", "tooltip_quibb_hide_location", "tooltip_quibb_invisible"};
// If the player has not read a lesson after this many visits to the lobby, another lesson replaces it: the button that
// the unread lesson explains may be missing.
constexpr int VisitsToRead = 3;

template <class TList>
bool HasGuide(const TList& guides, const std::string& id) {
    return std::ranges::find(guides, id) != guides.end();
}

// Adds a guide. Returns false if the player has had it already.
bool AddGuide(Player& player, const char* id) {
    if (HasGuide(player.Recall<Tutorial>().guides(), id)) return false;
    player.Change<State>().add_guides(id);
    player.Change<Tutorial>().add_guides(id);
    return true;
}

bool IsDue(Player& player, const Subject& subject, int level) {
    return subject.level <= level && (!subject.IsForNewcomers() || level < Subject::LevelOfRegulars) &&
           (!subject.deed || TimesDone(player, subject.deed) < subject.times) &&
           (!subject.after || HasRead(player, subject.after));
}

// Adds guides after a round. Returns false if there is nothing new.
bool AddGuidesAfterRound(Player& player, int level, bool isLevelNew) {
    const int before = player.Recall<Tutorial>().guides_size();
    bool isTelling = false;
    for (const Subject& subject : Subjects()) {
        if (!IsDue(player, subject, level)) continue;
        if (subject.opening != Opening::OnOpenedScreen && !HasGuide(player.Recall<Tutorial>().guides(), subject.Id())) {
            // Add at most one lesson, and none if the player has just reached a new level: that already opens a popup
            // before the next cards.
            if (isTelling || subject.opening != Opening::InTheRoom || isLevelNew) continue;
            isTelling = true;
        }
        if (subject.opening == Opening::Invitation) continue;
        for (const char* const guide : subject.guides) AddGuide(player, guide);
    }
    return player.Recall<Tutorial>().guides_size() > before;
}

bool IsUnread(Player& player, const std::string& guide) { return HasGuide(player.Recall<State>().guides(), guide); }

// Whether the latest lesson is still unread and due.
bool IsReading(Player& player, int level) {
    const std::string& latest = player.Recall<Tutorial>().lesson();
    const auto isUnread = [&](const char* guide) { return IsUnread(player, guide); };
    if (latest == Story[0]) return std::ranges::any_of(Story, isUnread);
    const auto lesson = std::ranges::find(Subjects(), latest, &Subject::Id);
    return lesson != Subjects().end() && IsUnread(player, latest) && IsDue(player, *lesson, level);
}

void Erase(google::protobuf::RepeatedPtrField<std::string>& guides, const std::string& id) {
    guides.erase(std::remove(guides.begin(), guides.end(), id), guides.end());
}

// Takes back the latest lesson if it is unread. The player gets it again after all other lessons.
void PutOffLesson(Player& player) {
    const auto lesson = std::ranges::find(Subjects(), player.Recall<Tutorial>().lesson(), &Subject::Id);
    if (lesson == Subjects().end() || !IsUnread(player, lesson->Id())) return;
    for (const char* const guide : lesson->guides) {
        Erase(*player.Change<State>().mutable_guides(), guide);
        Erase(*player.Change<Tutorial>().mutable_guides(), guide);
    }
}

// Begins the next lesson that is due. Returns false if there is none.
bool TeachNext(Player& player, int level) {
    const auto& subjects = Subjects();
    auto& tutorial = player.Change<Tutorial>();
    const auto isNew = [&](const Subject& subject) {
        return subject.IsLesson() && IsDue(player, subject, level) && !HasGuide(tutorial.guides(), subject.Id());
    };
    const auto latest = std::ranges::find(subjects, tutorial.lesson(), &Subject::Id);
    auto next = latest == subjects.end() ? latest : std::find_if(latest + 1, subjects.end(), isNew);
    if (next == subjects.end()) next = std::ranges::find_if(subjects, isNew);
    if (next == subjects.end()) return false;
    tutorial.set_lesson(next->Id());
    if (next->opening == Opening::Invitation) {
        tutorial.add_guides(next->Id());
        OpenFeaturePopup(player, next->Id());
    } else {
        for (const char* const guide : next->guides) AddGuide(player, guide);
    }
    return true;
}

// Marks a guide as read. Returns false if it was read already, or isn't due yet.
bool MarkGuideRead(Player& player, const std::string& guide) {
    auto& guides = *player.Change<State>().mutable_guides();
    const auto unread = std::ranges::find(guides, guide);
    if (unread == guides.end()) return false;
    guides.erase(unread);
    return true;
}

const DeedListener skippedByDeeds([](Player& player, const std::string& deed, std::int64_t) {
    for (const Subject& subject : Subjects()) {
        if (!subject.deed || subject.deed != deed || TimesDone(player, deed) < subject.times ||
            !MarkGuideRead(player, subject.Id()))
            continue;
        SendGuides(player);
    }
});

const Handlers guideHandlers{
    Command("PlayerGuidesSet",
        [](Player& player, const pellavo::PlayerGuidesSetRequest& request, pellavo::PlayerGuidesSetResponse&) {
            if (MarkGuideRead(player, request.name())) Count(player, request.name());
        }),
};

// When two accounts are merged, guides that were read in either of them count as read.
const Joining joinedGuides([](Player& from, Player& to) {
    const Tutorial had = from.Recall<Tutorial>();
    auto& tutorial = to.Change<Tutorial>();
    // Do nothing if the account has no guides yet: it gets a copy of the guest's guides after this function.
    if (tutorial.guides().empty()) return;
    tutorial.set_ispaid(tutorial.ispaid() || had.ispaid());
    for (const std::string& guide : had.guides()) {
        const bool isUnread = IsUnread(from, guide), isNew = !HasGuide(tutorial.guides(), guide);
        if (isNew) tutorial.add_guides(guide);
        if (isNew && isUnread) to.Change<State>().add_guides(guide);
        if (!isUnread) MarkGuideRead(to, guide);
    }
});

}  // namespace

void BeginGuides(Player& player) { AddGuidesAfterRound(player, 1, false); }

bool AddGuides(Player& player, int level, bool isLevelNew, pellavo::PlayerStateChange& push) {
    if (!player.Recall<State>().has_tutorialv2() || !AddGuidesAfterRound(player, level, isLevelNew)) return false;
    *push.mutable_guides()->mutable_guides() = player.Recall<State>().guides();
    return true;
}

bool BeginLesson(Player& player) {
    if (!player.Recall<State>().has_tutorialv2()) return false;
    auto& tutorial = player.Change<Tutorial>();
    const int level = LevelOf(player);
    const bool beginsStory = level >= LevelForFriends && !HasGuide(tutorial.guides(), Story[0]);
    tutorial.set_visitstoread(std::max(tutorial.visitstoread() - 1, 0));
    if (!beginsStory && tutorial.visitstoread() > 0 && IsReading(player, level)) return false;
    PutOffLesson(player);
    tutorial.set_visitstoread(VisitsToRead);
    if (!beginsStory) return TeachNext(player, level);
    tutorial.set_lesson(Story[0]);
    for (const char* const guide : Story) AddGuide(player, guide);
    return true;
}

void SendGuides(Player& player) {
    pellavo::PlayerStateChange push;
    *push.mutable_guides()->mutable_guides() = player.Recall<State>().guides();
    player.PushAfterAnswer(push);
}

bool HasRead(Player& player, const char* guide) {
    const auto& state = player.Recall<State>();
    return !state.has_tutorialv2() ||
           (HasGuide(player.Recall<Tutorial>().guides(), guide) && !HasGuide(state.guides(), guide));
}

}  // namespace practice
