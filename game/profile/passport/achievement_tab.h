// The second tab of the player's own passport: achievements, and a leaderboard of friends.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/tabs.h"
#include "game/player/profile_picture.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

class AccomplishmentCategoryController;
struct FriendLeaderboardData;

class FriendLeaderboardItemView final : public BaseView<> {
public:
    void Enable(const FriendLeaderboardData& data, int rank);
    // Shows an empty place on the leaderboard.
    void Disable(int rank);

private:
    stage::Ref<ProfilePictureView> _profilePicture;
    stage::Ref<stage::Text> _rank, _name, _score, _level;
    stage::Ref<stage::Object> _playerRow, _meRow;

    STAGE_DESCRIBE(
        FriendLeaderboardItemView, (BaseView<>), _profilePicture, _rank, _name, _score, _level, _playerRow, _meRow)
};

class FriendsLeaderboardView final : public BaseView<> {
public:
    // Shows the friends with the most points. If the player isn't among them, the last row shows the player.
    void UpdateView(const std::vector<FriendLeaderboardData>& friends);

private:
    std::vector<stage::Ref<FriendLeaderboardItemView>> _items;

    STAGE_DESCRIBE(FriendsLeaderboardView, (BaseView<>), _items)
};

class PassportAchievementTabView final : public BaseTabContentView<> {
public:
    stage::Ref<stage::Text> _pointsText, _completedText, _rankText;
    // The list that contains the panels of all categories.
    stage::Ref<stage::ScrollView> _list;
    stage::Ref<stage::Object> _content;
    stage::Ref<ExtendedButton> _claimAll;
    stage::Ref<FriendsLeaderboardView> _friendsLeaderboardView;

    STAGE_DESCRIBE(PassportAchievementTabView, (BaseTabContentView<>), _pointsText, _completedText, _rankText, _list,
        _content, _claimAll, _friendsLeaderboardView)
};

class PassportAchievementTabController final : public BaseTabController<PassportAchievementTabView> {
public:
    void ShowTab() override;

private:
    using Category = std::shared_ptr<AccomplishmentCategoryController>;

    void OnTabInitialized() override;
    void OnChildrenDisposed() override;
    void LoadCategories();
    // Opens or closes a category. The others are hidden while one is open.
    void OpenOrClose(AccomplishmentCategoryController& category);
    void ClaimAllInCategory();
    void UpdateFigures();
    void UpdateClaimAll();
    void UpdateFriends();

    std::vector<Category> _categories;
    // The open category. Null while all are closed.
    AccomplishmentCategoryController* _opened = nullptr;
    bool _hasStartedInit = false;
};

}  // namespace Engine
