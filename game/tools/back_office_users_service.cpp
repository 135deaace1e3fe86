/*
 * Keeps the ids of the selected developers in the device's preferences and looks up their other
 * data in the configuration. Initialize reads the ids, and SelectUser and UnSelectUser write them
 * back when the selection has changed. Lookups by id go through Fetch, so while the service is
 * disabled nobody is found and nobody can be selected.
 */
#include "game/tools/back_office_users_service.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(BackOfficeUsersServiceConfig);

namespace {

constexpr const char* SelectedUsers = "_selectedBOUsers";

}  // namespace

void BackOfficeUsersService::Initialize() {
    const std::string stored = stage::Get<stage::Preferences>().GetString(SelectedUsers);
    if (stored.empty()) return;
    try {
        // Expects an object such as {"Users":[3,7]}, as SaveSelectedUsers writes it. If the text
        // can't be parsed or the key is missing, this throws before the assignment, and the
        // selection stays empty.
        _selectedUsers = stage::Json::parse(stored).at("Users").get<std::vector<int>>();
    } catch (const std::exception&) {
        Debugger::LogError(
            "[Service][BackOfficeUsers] GetSelectedUsers decode failed", "jsonLen=" + std::to_string(stored.size()));
    }
}

void BackOfficeUsersService::SaveSelectedUsers() const {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(SelectedUsers, stage::Json{{"Users", _selectedUsers}}.dump());
    preferences.Save();
}

std::span<const BackOfficeUser> BackOfficeUsersService::Fetch() const {
    if (!IsEnabled()) return {};
    return GetConfig().BOUsersList;
}

const BackOfficeUser* BackOfficeUsersService::GetUserById(int userId) const {
    const auto users = Fetch();
    const auto found = std::find_if(users.rbegin(), users.rend(), [&](const auto& user) { return user.Id == userId; });
    return found == users.rend() ? nullptr : &*found;
}

std::vector<std::string> BackOfficeUsersService::GetSelectedEmails() const {
    std::vector<std::string> emails;
    // Selected ids that are no longer in the configuration are passed over here, but stay in the
    // selection.
    for (const int id : _selectedUsers)
        if (const BackOfficeUser* const user = GetUserById(id)) emails.push_back(user->Email);
    return emails;
}

void BackOfficeUsersService::SelectUser(int userId) {
    const BackOfficeUser* const user = GetUserById(userId);
    if (!user) return;
    // Keeps each id in the list at most once, and saves only if something was added.
    if (std::ranges::find(_selectedUsers, userId) == _selectedUsers.end()) {
        _selectedUsers.push_back(userId);
        SaveSelectedUsers();
    }
    OnUserSelected.Raise(*user);
}

void BackOfficeUsersService::UnSelectUser(int userId) {
    // Doesn't look the id up, so a developer who has left the configuration can still be removed.
    if (std::erase(_selectedUsers, userId) > 0) SaveSelectedUsers();
}

}  // namespace Engine
