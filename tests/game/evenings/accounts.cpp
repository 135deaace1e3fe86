// The player changes settings, follows links, and plays with different accounts: as a guest, signed in, or after
// merging both. Sometimes the player deletes the account.
#include "practice/accounts.pb.h"
#include "practice/features/maintenance.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void ChangeSomething(Evening& evening) {
    constexpr const char* Choices[] = {"Music", "Effects", "Voice", "MusicVolume", "Gender", "Notes", "ManyCards",
        "BrightRooms", "FullScreen", "ToLobby"};
    if (!evening.Press("Settings")) return;
    evening.Press(Choices[evening.Between(0, static_cast<int>(std::size(Choices)) - 1)]);
    evening.Press("Close");
}

// Whether there is enough time left for the player to change accounts and still join a last round.
bool IsEarly(const Evening& evening) { return evening.game.network->Now() < 18 * 60; }

void PressInSettings(Evening& evening, const std::string& button, const std::string& answer) {
    if (evening.Press("Settings") && evening.Press(button)) evening.Press(answer);
}

// Whether the player has a second account from another device, and still enough time to switch to it.
bool HasTwoAccounts(const Evening& evening) { return evening.game.seed % 4 == 1 && IsEarly(evening); }

void SignInWithOtherAccount(Evening& evening) {
    if (!HasTwoAccounts(evening)) return;
    if (!evening.Press("Settings") || !evening.Press("SignIn")) return;
    // The game restarts. Then the social network asks who the player is, unless they are still logged in there.
    for (int attempt = 0; attempt < 3 && !evening.game.Shows("Merge"); ++attempt) evening.Press("OldFriend");
    evening.Press(evening.Sometimes(0.5) ? "Merge" : "Keep");
}

void SignOut(Evening& evening) {
    if (HasTwoAccounts(evening)) PressInSettings(evening, "SignOut", "Out");
}

void FollowLink(Evening& evening) {
    constexpr const char* Links[] = {"pellavo://open?pk=gift",
        "pellavo://click?deep_link_value=7&deep_link_sub1=invite",
        "pellavo://notification?engKey=gift&origin=push&hri=hello", "pellavo://open?pk=%ZZ&pk=&&==%00"};
    evening.StartAgain(Links[evening.Between(0, static_cast<int>(std::size(Links)) - 1)]);
}

void DeleteAccount(Evening& evening) {
    if (IsEarly(evening)) PressInSettings(evening, "Delete", "ForGood");
}

void WriteToSupport(Evening& evening) {
    if (!evening.Press("Settings") || !evening.Press("Support") || !evening.Press("Story")) return;
    stage::Get<stage::Input>().FeedText("My lantern is crooked.");
    evening.game.Pass(0.1);
    evening.Press("Send") && evening.Press("Ok");
}

void AnnounceMaintenance(Evening& evening) {
    if (IsEarly(evening)) evening.game.server.Part<practice::Maintenance>().Announce();
}

const Activities activities{
    {"changes a setting", 0.3, StateId::Lobby, ChangeSomething},
    {"changes a setting in the room", 0.3, StateId::Room, ChangeSomething},
    {"follows a link", 0.05, StateId::Lobby, FollowLink},
    {"wants to use another account", 2, StateId::Lobby, SignInWithOtherAccount},
    {"connects with Facebook", 5, StateId::ServerConnection,
        [](Evening& evening) {
            if (evening.Press("Facebook")) evening.Press("OldFriend");
        }},
    {"signs out", 2, StateId::Lobby, SignOut},
    {"writes to support", 0.1, StateId::Lobby, WriteToSupport},
    {"leaves and deletes the account", 0.05, StateId::Lobby, DeleteAccount},
    {"hears that maintenance begins soon", 0.05, StateId::Lobby, AnnounceMaintenance},
};

// Counts the guest accounts that have XP. Each of them must still be in use on a device, unless it was merged or
// deleted.
int CountGuests(practice::Server& server) {
    int guests = 0;
    server.FindPlayer([&](const practice::Account& account) {
        practice::Player& player = *server.FindPlayer(account.userid());
        guests += account.socialid().empty() && !account.serverkey().empty() &&
                  player.Recall<pellavo::UserStateGetBeforeResponse>().base_info().xp() > 0;
        return false;
    });
    return guests;
}

const Comparisons comparisons{
    {"guest accounts that no device uses", [] { return Amounts(0); },
        [](practice::Player& player) {
            return Amounts(std::max(CountGuests(player.GetServer()) - Evening::CountPlayers(), 0));
        }},
};

}  // namespace
}  // namespace Engine
