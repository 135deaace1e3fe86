/*
 * Turns the round's players into leaderboard rows, and fills each row with its player, friend
 * icons and car. An event only marks the list as stale and drops the sorted order; the next update
 * in which the list is visible sorts again and shows it. The list then asks for rows by index, and
 * each row view raises OnRowChanged once it is filled, which lets its own controller set the car
 * and the friend state. Views are reused for other players, so that controller has to give up one
 * car before it asks for another.
 */
#include "game/room/hud/leader_board_controller.h"

#include "framework/core/mono_service.h"
#include "framework/texts/currency_utils.h"
#include "game/cars/car_avatar_loader_feature.h"
#include "game/cars/car_avatar_view.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/car.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/player/user_state_feature.h"
#include "game/room/hud/leader_board_car_feature.h"
#include "game/room/hud/leader_board_view.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "game/round/shadow_tier_feature.h"

namespace Engine {

STAGE_REGISTER(LeaderBoardList);
REGISTER_SCREEN(LeaderBoardView, LeaderBoardController);
REGISTER_SCREEN(LeaderBoardPlayerView, LeaderboardPlayerController);

void LeaderBoardPlayerView::SetPrize(
    const stage::Ref<stage::Text>& text, const stage::Ref<stage::Object>& whole, std::int64_t amount) {
    constexpr std::int64_t ShortenedFrom = 10'000;
    whole->SetActive(amount >= 1);
    if (amount >= 1) text->SetText(CurrencyUtils::FormatCurrencyDefault(amount, ShortenedFrom));
}

void LeaderBoardPlayerView::OnDataInjected() {
    const LeaderBoardRow& row = *Data();
    _placeIconContainer->SetActive(row.Type != LeaderBoardRow::Type::NoRankPlayer);
    _placeNumber->SetText(std::to_string(row.Rank));
    // With three icons, rank 3 gives place 2 and takes the last of them, while rank 4 gives place
    // 3 and falls back to the shared icon.
    const auto place = static_cast<std::size_t>(row.Rank - 1);
    _placeIcon->SetSprite(place < _placeIcons.size() ? _placeIcons[place] : _defaultPlaceIcon);
    _playerName->SetText(row.Player ? LeaderBoardName(*row.Player) : "Up for grabs");
    _background->SetSprite(row.IsLocalPlayer ? _ownRow : _usualRow);
    _botMarker->SetActive(row.IsBot);
    _profilePicture->GetObject().SetActive(row.Player != nullptr);
    _trophy->SetActive(!row.Player);
    if (row.IsLocalPlayer) _profilePicture->ShowOwn();
    else if (row.Player) _profilePicture->Show(PlayerPicture::Of(*row.Player));
    SetPrize(_coinsText, _coinsPrize, row.Coins);
    SetPrize(_creditsText, _creditsPrize, row.Credits);
    _prizeContent->SetActive(row.Coins >= 1 || row.Credits >= 1);
    OnRowChanged.Raise();
}

void LeaderBoardPlayerView::ShowBuddyState(std::optional<BuddyState> state) {
    // An optional without a value equals none of the states, so nullopt hides all three.
    _addUserButton->GetObject().SetActive(state == BuddyState::NotBuddy);
    _pendingBuddyImage->SetActive(state == BuddyState::PendingAddBuddyRequest);
    _buddyImage->SetActive(state == BuddyState::Buddy);
}

void LeaderBoardController::OnViewLoaded() {
    const auto room = GetFeature<RoomFeature>();
    View()->Rows()->OnNewRow = [this](LeaderBoardPlayerView& row) {
        Create<LeaderboardPlayerController>()->Initialize(row, false);
    };
    View()->Rows()->RowAt = [this](int index) { return RowAt(index); };
    if (View()->CanvasGroup())
        View()->CanvasGroup()->SetInteractable(!GetFeature<TutorialFeature>()->IsTutorialUILock());
    const auto onChange = [this](auto&&...) {
        _isStale = true;
        // Drop the order at once, not in the next update: it holds pointers to players in the
        // data, which may just have changed.
        _order = {};
    };
    Keep(GetFeature<RoomLeaderBoardFeature>()->OnDataChanged.Subscribe(onChange));
    Keep(room->OnGameSubStateChanged.Subscribe(onChange));
    Keep(GetFeature<ShadowTierFeature>()->OnTierChanged.Subscribe(onChange));
    Keep(GetFeature<GarageFeature>()->OnCosmeticsUpdated.Subscribe(onChange));
    const auto buddies = GetFeature<BuddyFeature>();
    Keep(buddies->OnRequestToAddBuddyCompleted.Subscribe(onChange));
    Keep(buddies->OnBuddyAddedEvent.Subscribe(onChange));
    Keep(buddies->OnBuddyDeletedEvent.Subscribe(onChange));
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double) {
        // Wait until the list is visible: a hidden list has no size.
        if (_isStale && View()->GetObject().IsActiveInHierarchy()) RebuildList();
    }));
}

// Leaves the list stale while the board or the room has no data, so that later updates try again
// until both are there.
void LeaderBoardController::RebuildList() {
    if (!GetFeature<RoomLeaderBoardFeature>()->Data() || !GetFeature<RoomFeature>()->Data()) return;
    _isStale = false;
    _order = Order();
    View()->Rows()->Show(_order.Count());
}

LeaderBoardOrder LeaderBoardController::Order() const {
    const auto room = GetFeature<RoomFeature>()->Data();
    const auto buddies = GetFeature<BuddyFeature>();
    return {*GetFeature<RoomLeaderBoardFeature>()->Data(),
        {.Prizes = View()->Prizes(),
            .PlayerId = GetFeature<UserStateFeature>()->GetUserId(),
            .MascotId = GetFeature<QuibbBuddyFeature>()->GetQuibbId(),
            .IsBuddy = [buddies](int userId) { return buddies->IsYourBuddy(userId); },
            .Coins = [room](int rank) { return room->BingoRewardCoins(rank); },
            .Credits = [room](int rank) { return room->BingoRewardBingoCredits(rank); }}};
}

std::shared_ptr<const LeaderBoardRow> LeaderBoardController::RowAt(int index) {
    // Sort the players again if they have changed in this frame: the list may be scrolled before RebuildList has run.
    if (_order.Count() == 0) _order = Order();
    // The list may still count the rows of the previous order. If it asks for index 49 when only
    // 48 rows remain, it gets the last one, index 47.
    const auto row = std::make_shared<LeaderBoardRow>(_order.RowAt(std::min(index, _order.Count() - 1)));
    const auto board = GetFeature<RoomLeaderBoardFeature>();
    // Never mark bots in production.
    const bool marksBots = board->GetConfigResolver()->GetEnvironment() != ConfigResolver::Environment::production;
    if (row->Player && marksBots) row->IsBot = board->ShouldShowUserAsBot(row->Player->setting().user_id());
    const auto& room = GetFeature<RoomFeature>()->Data();
    // Zero amounts make the view hide the prize. Only this copy of the row changes, not the one
    // kept in the order.
    if (room->RoomIdConfig && !room->RoomIdConfig->CanShowRewardsInLeaderBoard) row->Coins = row->Credits = 0;
    return row;
}

void LeaderboardPlayerController::OnViewLoaded() {
    Keep(View()->OnRowChanged.Subscribe([this] {
        ConfigureCar();
        ShowBuddyState();
    }));
    Keep(View()->AddUserButton()->OnClick.Subscribe([this] { RequestAddBuddy(); }));
    // ConfigureCar does nothing while cars are blocked, so each row has to catch up when they are
    // unblocked.
    Keep(GetFeature<LeaderBoardCarFeature>()->OnUnblocked.Subscribe([this] { ConfigureCar(); }));
}

// ShowBuddyState offers the button only if the row has a player other than the local one, so the
// row and its player can be dereferenced here.
void LeaderboardPlayerController::RequestAddBuddy() {
    const pellavo::NewPlayerJoin& player = *View()->Data()->Player;
    GetFeature<BuddyFeature>()->RequestAddBuddy({.UserId = player.setting().user_id(),
        .Name = player.name(),
        .FbId = player.fbuid(),
        .PictureId = player.profilepicture(),
        .ProfileImageName = player.profile_image_name()});
    ShowBuddyState();
}

// A blocked user gets no icon, even if they are a friend. Friendship is checked before a pending
// request, and the mascot counts as a friend.
void LeaderboardPlayerController::ShowBuddyState() {
    const auto row = View()->Data();
    if (!row || !row->Player || row->IsLocalPlayer) return View()->ShowBuddyState({});
    const int userId = row->Player->setting().user_id();
    if (GetFeature<UserStateFeature>()->IsUserBlocked(userId)) return View()->ShowBuddyState({});
    const auto buddies = GetFeature<BuddyFeature>();
    View()->ShowBuddyState(buddies->IsYourBuddy(userId) || GetFeature<QuibbBuddyFeature>()->IsQuibb(userId)
                               ? BuddyState::Buddy
                           : buddies->IsPendingToAddBuddy(userId) ? BuddyState::PendingAddBuddyRequest
                                                                  : BuddyState::NotBuddy);
}

void LeaderboardPlayerController::ConfigureCar() {
    // Return before `_currentCar` changes. Otherwise the call after unblocking would take the car
    // for one that is already requested, and never load it.
    if (GetFeature<LeaderBoardCarFeature>()->IsBlocked()) return;
    const auto row = View()->Data();
    const auto garage = GetFeature<GarageFeature>();
    std::optional<CarAvatarCosmetics> cosmetics;
    if (row && row->Player)
        cosmetics = row->IsLocalPlayer ? garage->GetCurrentCarCosmetics()
                                       : garage->FromSharedCosmetics(row->Player->setting().cosmetics());
    // The player's own car needs no driver here: it shows their current picture.
    std::optional<PlayerPicture> driver;
    if (cosmetics && !row->IsLocalPlayer) driver = PlayerPicture::Of(*row->Player);
    const std::string car = cosmetics ? cosmetics->Avatar->AssetName + " " + cosmetics->GenerateHash() : std::string();
    // Remove the id, so that a tap on the driver doesn't open the player's profile.
    if (driver) driver->UserId = 0;
    // Set the driver before comparing the cars: if the same car is still loading, `_car` is null,
    // and ShowCar picks up the new driver when the car arrives.
    _driver = std::move(driver);
    if (std::exchange(_currentCar, car) == car) {
        if (_car) _car->SetDriver(_driver);
        return;
    }
    // This also cancels the request for the old car, so it has to come before LoadCar. Both use
    // this controller as the key, and a later cancel would remove the new request.
    ReleaseCar();
    if (cosmetics)
        GetFeature<LeaderBoardCarFeature>()->LoadCar(
            this, *cosmetics, [this](const stage::Ref<CarAvatarView>& loaded) { ShowCar(loaded); });
}

void LeaderboardPlayerController::ShowCar(const stage::Ref<CarAvatarView>& car) {
    _car = car;
    // `_currentCar` keeps its value, so the row doesn't ask for the same missing car again until
    // it has shown a different one.
    if (!_car) return;
    _car->SetDriver(_driver);
    _car->PlaceIn(*View()->CarAvatarContainer());
}

// Runs on disposal too: the callback passed to LoadCar holds a bare pointer to this controller, so
// the request must not outlive it.
void LeaderboardPlayerController::ReleaseCar() {
    GetFeature<LeaderBoardCarFeature>()->CancelLoadCar(this);
    GetFeature<CarAvatarLoaderFeature>()->ReturnCarAvatarViewToPool(std::exchange(_car, {}));
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::LeaderBoardView);

}  // namespace stage
