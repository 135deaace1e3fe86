// Those who build the game, and which of them the person with the device has chosen: they get his logs.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "stage/core/event.h"

namespace Engine {

struct BackOfficeUser {
    int Id = 0;
    std::string Name;
    std::string Email;
    // Where he listens to logs.
    int Port = 9000;
    std::string IPAddress = "127.0.0.1";
    STAGE_DESCRIBE(BackOfficeUser, (), Id, Name, Email, Port, IPAddress)
};

class BackOfficeUsersServiceConfig final : public BaseServiceConfig {
public:
    std::vector<BackOfficeUser> BOUsersList;
    STAGE_DESCRIBE(BackOfficeUsersServiceConfig, (BaseServiceConfig), BOUsersList)
};

// The choice lasts from run to run.
class BackOfficeUsersService final : public BaseService<BackOfficeUsersServiceConfig> {
public:
    // Also when he was chosen before.
    stage::Event<const BackOfficeUser&> OnUserSelected;

    // Nobody while it is switched off.
    std::span<const BackOfficeUser> Fetch() const;
    const std::vector<int>& GetSelectedUsersIds() const { return _selectedUsers; }
    std::vector<std::string> GetSelectedEmails() const;
    // Nothing happens for somebody who is not in the list.
    void SelectUser(int userId);
    void UnSelectUser(int userId);
    // Nothing when there is none. Of two with one id the later counts.
    const BackOfficeUser* GetUserById(int userId) const;

private:
    void Initialize() override;
    void SaveSelectedUsers() const;

    std::vector<int> _selectedUsers;
};

}  // namespace Engine
