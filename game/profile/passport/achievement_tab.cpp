/*
 * Fills the achievements tab with three parts: the player's own figures, the leaderboard and a
 * list of category panels. OnTabInitialized subscribes to changes and fills the figures, while
 * ShowTab refreshes the leaderboard and starts loading the categories on its first run. Once
 * loaded, the panels report presses and claimable changes back to the controller. They all meet in
 * `_opened`: OpenOrClose sets it, UpdateClaimAll shows the button from it, and ClaimAllInCategory
 * relies on it not being null.
 */
#include "game/profile/passport/achievement_tab.h"

#include <algorithm>

#include "framework/core/utilities.h"
#include "framework/states/fsm.h"
#include "framework/texts/currency_utils.h"
#include "framework/texts/player_texts.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/profile/achievements/accomplishment_feature.h"
#include "game/profile/achievements/accomplishment_views.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"

namespace Engine {

STAGE_REGISTER(FriendLeaderboardItemView);
STAGE_REGISTER(FriendsLeaderboardView);
REGISTER_SCREEN(PassportAchievementTabView, PassportAchievementTabController);

// Starts from the empty row that Disable leaves, then shows what this player needs. The caller
// gives the rank, because it may be the row's position or the player's real place.
void FriendLeaderboardItemView::Enable(const FriendLeaderboardData& data, int rank) {
    constexpr std::size_t LongestName = 14;
    Disable(rank);
    _playerRow->Show();
    _meRow->SetActive(data.IsMe);
    _name->SetText(NameUtils::ForLabel(data.Name, LongestName));
    _score->SetText(CurrencyUtils::InFull(data.Score));
    _level->SetText("Level " + std::to_string(data.Level));
    // The player's own picture isn't a button: that passport is open already.
    _profilePicture->Show(
        {.PictureId = data.ProfilePicture, .Fbuid = data.Fbuid, .UserId = data.IsMe ? 0 : data.UserId});
}

void FriendLeaderboardItemView::Disable(int rank) {
    _rank->SetText(std::to_string(rank));
    _playerRow->Hide();
    _meRow->Hide();
}

// Ranks follow from the position in the list, so the friends must arrive in order of rank. With 5
// rows and 3 friends, rows 4 and 5 show only their numbers.
void FriendsLeaderboardView::UpdateView(const std::vector<FriendLeaderboardData>& friends) {
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const int rank = static_cast<int>(i) + 1;
        i < friends.size() ? _items[i]->Enable(friends[i], rank) : _items[i]->Disable(rank);
    }
    // A player at index 7 of a list for 5 rows wasn't drawn by the loop, so they replace the fifth
    // row and show their own rank instead of 5. At index 4 they already have a row, and nothing
    // changes.
    const auto me = std::ranges::find(friends, true, &FriendLeaderboardData::IsMe);
    if (me != friends.end() && me - friends.begin() >= std::ssize(_items)) _items.back()->Enable(*me, me->Rank);
}

void PassportAchievementTabController::OnTabInitialized() {
    const auto feature = GetFeature<AccomplishmentFeature>();
    const auto update = [this] { UpdateFigures(); };
    Keep(feature->OnAccomplishmentClaimed.Subscribe(update));
    Keep(feature->OnAccomplishmentsProgressed.Subscribe(update));
    // A change in points can also move the player on the leaderboard, so this refreshes both
    // parts. The two events above affect the figures alone.
    Keep(GetService<InventoryBingoService>()->Subscribe(ItemType::AccomplishmentPoints, [this](const auto&) {
        UpdateFigures();
        UpdateFriends();
    }));
    Keep(View()->_claimAll->OnClick.Subscribe([this] { ClaimAllInCategory(); }));
    // The room kept below the list depends on the screen's orientation, so it has to be worked out
    // again after a resize.
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe([this] { UpdateClaimAll(); }));
    UpdateFigures();
}

void PassportAchievementTabController::ShowTab() {
    BaseTabController::ShowTab();
    // Update the leaderboard: the player's name or picture may have changed since the last time.
    UpdateFriends();
    // The flag is set before loading ends. Showing the tab again meanwhile therefore can't start a
    // second load, which would add every category twice.
    if (!std::exchange(_hasStartedInit, true)) LoadCategories();
    GetFeature<TooltipFeature>()->ShowTooltip(
        {.TooltipId = "newlobby_passport8", .Priority = 1}, Fsm()->CurrentState()->Is(StateId::Lobby));
}

void PassportAchievementTabController::LoadCategories() {
    // No category is open yet, so this hides the button while the panels load.
    UpdateClaimAll();
    ShowLoadingScreen();
    OperationsQueue queue = CreateOperationQueue();
    for (const AccomplishmentCategoryData& data : GetFeature<AccomplishmentFeature>()->AccomplishmentsCategories()) {
        const Category category = Create<AccomplishmentCategoryController>(data);
        queue.AndOptional([category](ResultCallback done) { category->Load(std::move(done)); });
        _categories.push_back(category);
    }
    queue
        .Finally([this](const Result<>&) {
            HideLoadingScreen();
            // Drop the categories without a view before the loop below, which uses the view of
            // each one left.
            std::erase_if(_categories, [](const Category& category) { return !category->ViewLoaded(); });
            for (const Category& category : _categories) {
                category->View()->GetObject().SetParent(View()->_content.Get(), stage::Reparent::KeepLocal);
                // Captures a reference, not the shared pointer, so that a category doesn't own
                // itself through its own event. `_categories` keeps it alive.
                Keep(category->OnPressed.Subscribe([this, &pressed = *category] { OpenOrClose(pressed); }));
                Keep(category->OnClaimableChanged.Subscribe([this] { UpdateClaimAll(); }));
            }
        })
        .Run("PassportAchievementTabController.Init");
}

// Only `_opened` decides between opening and closing. That is enough because the other panels are
// hidden while one is open, so the next press must come from the open one.
void PassportAchievementTabController::OpenOrClose(AccomplishmentCategoryController& category) {
    const bool opens = !_opened;
    _opened = opens ? &category : nullptr;
    category.View()->SetOpen(opens);
    for (const Category& other : _categories)
        if (other.get() != &category) other->View()->SetShown(!opens);
    // Panels have just appeared or disappeared, so the old scroll position no longer fits the
    // content.
    View()->_list->SetVerticalPosition(1);
    UpdateClaimAll();
}

// Shows the button that claims all rewards of the open category, if there are at least two.
void PassportAchievementTabController::UpdateClaimAll() {
    const auto canClaim = [](const auto& item) { return item->CanClaim(); };
    // `_opened` is tested first because it is null while all categories are closed. One claimable
    // reward gives 1 > 1, so the button stays hidden; two show it.
    const bool isShown = _opened && std::ranges::count_if(_opened->AccomplishmentItemControllers(), canClaim) > 1;
    View()->_claimAll->GetObject().SetActive(isShown);
    // On an upright screen, make room for the button below the list.
    constexpr float Room = 150;
    // The offset is also set back to 0, or the gap would remain after the button is hidden or the
    // screen is turned.
    View()->_list->GetRect()->SetOffsetMin({0, isShown && stage::Get<stage::Surface>().IsUpright() ? Room : 0});
}

// Needs an open category, which holds because the button is visible only then. Each item is asked
// again right before its claim, since earlier claims may have changed it.
void PassportAchievementTabController::ClaimAllInCategory() {
    // Copy the list: its order changes while rewards are being claimed.
    for (const auto& item : std::vector(_opened->AccomplishmentItemControllers()))
        if (item->CanClaim()) item->Claim();
    UpdateClaimAll();
}

void PassportAchievementTabController::UpdateFigures() {
    const auto feature = GetFeature<AccomplishmentFeature>();
    View()->TabButton()->SetCount(feature->SumClaimableAccomplishments());
    View()->_pointsText->SetText(CurrencyUtils::InFull(feature->MyScore()));
    View()->_completedText->SetText(std::to_string(feature->SumCompletedStages()));
    // The last two characters must be the suffix, so the text needs at least two. "21st" has four
    // characters, so the tag goes in at index 2 and gives "21<sup>st".
    std::string rank = DisplayWithSuffix(feature->Rank());
    View()->_rankText->SetText(rank.insert(rank.size() - 2, "<sup>"));
}

void PassportAchievementTabController::UpdateFriends() {
    View()->_friendsLeaderboardView->UpdateView(GetFeature<AccomplishmentFeature>()->GetFriendsLeaderboard());
}

// Stops the guide that ShowTab started, so that it doesn't outlast the tab. The two ids must stay
// the same.
void PassportAchievementTabController::OnChildrenDisposed() {
    GetFeature<TooltipFeature>()->ForcefullyStop({"newlobby_passport8"});
}

}  // namespace Engine
