// Opens passports: the player's own, and anybody else's as far as he shows it.
#pragma once

#include <map>

#include "framework/core/base_feature.h"
#include "framework/core/one_by_one.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Engine {

// Who may see a player's collections.
enum class PassportViewPermission { Private = 1, Friends, Public };
BOOST_DESCRIBE_ENUM(PassportViewPermission, Private, Friends, Public)

class PassportFeature final : public BaseFeature {
public:
    void ShowPassport(ResultCallback onComplete = {});
    // By anybody's id, also the player's own. One at a time: until it is there, further presses are ignored.
    void ShowFriendPassport(int userId, ResultCallback onComplete = {});

    // Calls back when the server has answered.
    void UpdateProfileVisibility(PassportViewPermission permission, ResultCallback onComplete = {});

private:
    void Initialize() override;
    void FetchAndShow(int userId, ResultCallback onComplete);
    // The hall's own people see bots from many countries, and each always from the same.
    int CountryOfBot(int userId);

    bool _isShowingFriend = false;
    OneByOne _choices;
    std::map<int, int> _seenBotsCountries;
};

}  // namespace Engine
