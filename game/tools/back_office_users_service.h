// The developers of the game, and which of them are selected to receive the logs of this device. The selection is kept
// when the game restarts.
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
    // The port at which this developer receives logs.
    int Port = 9000;
    std::string IPAddress = "127.0.0.1";
    STAGE_DESCRIBE(BackOfficeUser, (), Id, Name, Email, Port, IPAddress)
};

class BackOfficeUsersServiceConfig final : public BaseServiceConfig {
public:
    std::vector<BackOfficeUser> BOUsersList;
    STAGE_DESCRIBE(BackOfficeUsersServiceConfig, (BaseServiceConfig), BOUsersList)
};

class BackOfficeUsersService final : public BaseService<BackOfficeUsersServiceConfig> {
public:
    // Raised even if the user was selected before.
    stage::Event<const BackOfficeUser&> OnUserSelected;

    // Returns all developers, or none if the service is disabled.
    std::span<const BackOfficeUser> Fetch() const;
    const std::vector<int>& GetSelectedUsersIds() const { return _selectedUsers; }
    std::vector<std::string> GetSelectedEmails() const;
    // Does nothing if the id isn't in the list.
    void SelectUser(int userId);
    void UnSelectUser(int userId);
    // Returns null if no user in the list has this id. If several have it, returns the last one.
    const BackOfficeUser* GetUserById(int userId) const;

private:
    void Initialize() override;
    void SaveSelectedUsers() const;

    std::vector<int> _selectedUsers;
};

}  // namespace Engine
