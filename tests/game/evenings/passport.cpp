// The player edits the profile, claims achievements, and looks at the passports of other players.
#include "game/friends/buddy_feature.h"
#include "game/player/profile_picture.h"
#include "game/profile/achievements/accomplishment_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "practice/achievements.pb.h"
#include "practice/profile.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/widgets/input.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Types into a field of the open popup. A field that can't be pressed is skipped quietly, so
// callers needn't check for it.
void Write(Evening& evening, const char* field, const char* text) {
    if (!evening.game.TryPress(field)) return;
    evening.game.Pass(0.2);
    // The text goes to the shared input and doesn't name a field. The press above must therefore
    // have selected the field, and the short waits let the game handle the press and then the
    // text.
    stage::Get<stage::Input>().FeedText(text);
    evening.game.Pass(0.2);
}

// Opens a list with the given button, presses one to three things in it at random, and then mostly
// confirms. The random presses may already have closed the list, hence the check for "Choose"
// before either button is pressed.
void ChooseAnother(Evening& evening, const char* button) {
    if (!evening.Press(button)) return;
    evening.game.Pass(1);
    for (int looks = evening.Between(1, 3); looks > 0; --looks) evening.PressAnything();
    if (evening.game.Shows("Choose")) evening.Press(evening.Sometimes(0.8) ? "Choose" : "Close");
}

// Enters an e-mail address, and the code that is sent to it.
void EnterEmailAddress(Evening& evening) {
    // Half of the time the input is no address at all, to try the refusal as well. The attempt
    // ends below as soon as "Save" or the code field can't be pressed.
    Write(evening, "Address", evening.Sometimes(0.5) ? "ada@example.org" : "x");
    if (!evening.Press("Save") || !evening.Press("CodeField")) return;
    // Takes the code straight from the practice server's record, since the test has no mailbox to
    // read it from. This has to come after "Save", so that the code belongs to the address just
    // entered.
    stage::Get<stage::Input>().FeedText(evening.game.OnServer().Recall<practice::AddressCheck>().code());
    evening.game.Pass(0.2);
    evening.Press("Verify");
}

// Changes a random selection of the profile's fields in one visit. All six changes are skipped in
// about 5% of visits (0.4 * 0.7 * 0.7 * 0.6 * 0.6 * 0.7), so saving an unchanged profile is
// covered, too.
void Edit(Evening& evening) {
    constexpr const char* Genders[] = {"She", "He", "They"};
    if (!evening.Press("Player") || !evening.Press("Edit")) return;
    evening.game.Pass(1);
    if (evening.Sometimes(0.6)) Write(evening, "NameField", " Ada");
    if (evening.Sometimes(0.3)) Write(evening, "Birthday", "05/17/1990");
    if (evening.Sometimes(0.3)) evening.Press(evening.OneOf(Genders));
    if (evening.Sometimes(0.4)) ChooseAnother(evening, "Country");
    if (evening.Sometimes(0.4)) ChooseAnother(evening, "ChangePicture");
    if (evening.Sometimes(0.3)) EnterEmailAddress(evening);
    if (evening.Press(evening.Sometimes(0.8) ? "Save" : "Close")) evening.game.Pass(1);
    // Saving or closing may leave popups open. The limit of two keeps the loop finite even if a
    // popup doesn't go away.
    for (int popups = 2; popups > 0 && evening.game.Shows("Close"); --popups) evening.Press("Close");
}

void ClaimAchievements(Evening& evening) {
    if (!evening.Press("Player") || !evening.Press("AchievementsTab")) return;
    evening.Press(evening.Sometimes(0.5) ? "At the table" : "On the tour");
    // Prefers claiming everything at once and falls back to a single reward. Having nothing to
    // claim is normal, so the buttons are looked for before they are pressed.
    if (evening.game.Shows("ClaimAll")) evening.Press("ClaimAll");
    else if (evening.game.Shows("Claim")) evening.Press("Claim");
    evening.Press("Close");
}

// Presses one of the visible profile pictures, for example on the leaderboard or in the chat.
void LookAtSomebody(Evening& evening) {
    // Each face gets an even chance in turn: if all can be pressed, the first is chosen in 50% of
    // cases, the second in 25%, the third in 12.5%, and sometimes none is. The function returns
    // after the first successful press, because the press may change the scene and the remaining
    // pointers in the list may no longer be valid.
    for (ProfilePictureView* const face : stage::Get<stage::Scene>().Root().FindAllInChildren<ProfilePictureView>())
        if (evening.Sometimes(0.5) && evening.game.TryPress(face->GetObject())) {
            evening.game.Pass(1);
            if (evening.game.Shows("PassportBuddyPopup")) evening.Press("Close");
            return;
        }
}

const Activities activities{
    {"saves a changed profile", 0.5, StateId::Lobby, Edit},
    {"claims rewards of achievements", 0.5, StateId::Lobby, ClaimAchievements},
    {"looks at the passport of a player", 0.3, StateId::Room, LookAtSomebody},
};

// Amounts hold numbers, so texts are compared by their hash. Standard hashes are only comparable
// within one run of the program, which suffices here because both sides are computed in the same
// run. With a 64-bit hash, the shift leaves 48 bits, so the result is never negative.
std::int64_t Digest(const std::string& text) { return static_cast<std::int64_t>(std::hash<std::string>()(text) >> 16); }

const Comparisons comparisons{
    {"profile fields",
        [] {
            const auto profile = Game::GetFeature<EditProfileFeature>();
            // The keys must match those on the server's side below. Only the year of the birthday
            // is compared, so a difference in day or month goes unnoticed.
            return Amounts({{"name", Digest(profile->Nickname())}, {"picture", Digest(profile->ProfilePictureId())},
                {"country", profile->CountryId()}, {"birthday", profile->Birthday().Year}});
        },
        [](practice::Player& player) {
            const auto& info = player.Recall<pellavo::UserStateGetBeforeResponse>().base_info();
            // The first number of the server's birthday is the year. Without a birthday the list
            // is empty and has no first element, so 0 stands for the missing year.
            return Amounts({{"name", Digest(info.name())}, {"picture", Digest(info.profilepicture())},
                {"country", info.country_id()}, {"birthday", info.birthday().empty() ? 0 : info.birthday(0)}});
        }},
    {"achievements",
        []() -> Amounts {
            // The game requests friends and achievements at the same time. If the friends haven't arrived yet, the
            // achievements may be missing, too.
            if (!Game::GetFeature<BuddyFeature>()->IsInitialised()) return {};
            const auto achievements = Game::GetFeature<AccomplishmentFeature>();
            return Amounts({{"stages", achievements->SumCompletedStages()}, {"points", achievements->MyScore()}});
        },
        [](practice::Player& player) {
            // The server records claimed stages per deed, whereas the game reports one total.
            // Deeds with 2 and 3 claimed stages add up to 5. The points come from the player's
            // wallet instead.
            std::int64_t stages = 0;
            for (const auto& [deed, claimed] : player.Recall<practice::Achieved>().claimed()) stages += claimed;
            return Amounts({{"stages", stages}, {"points", practice::Held(player, "accomplishmentPoints")}});
        }},
};

}  // namespace
}  // namespace Engine
