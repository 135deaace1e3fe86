// Opens passports: the player's own, and those of other players.
#pragma once

#include <map>

#include "framework/core/base_feature.h"
#include "framework/core/command_queue.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/player/passport_view_permission.h"

namespace Engine {

class PassportFeature final : public BaseFeature {
public:
    void ShowPassport(ResultCallback onComplete = {});
    // Opens the passport of any player, including the player's own. While the passport of another player is loading,
    // calls for other players are ignored.
    void ShowFriendPassport(int userId, ResultCallback onComplete = {});

    // Calls back when the server has answered.
    void UpdateProfileVisibility(PassportViewPermission permission, ResultCallback onComplete = {});

private:
    void Initialize() override;
    void FetchAndShow(int userId, ResultCallback onComplete);
    // Returns a random country for a bot, the same one until the client restarts. Only staff see this country: for
    // other players, the passport shows the one that the server has sent.
    int CountryOfBot(int userId);

    bool _isShowingFriend = false;
    CommandQueue _choices;
    std::map<int, int> _seenBotsCountries;
};

}  // namespace Engine
