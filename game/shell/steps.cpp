/*
 * Defines the ordered lists of steps that load the game, open the lobby and finish a round. An
 * entry names either a feature's method or one of the small functions below, which fetch
 * arguments, adapt results or report completion for calls that take no callback.
 * InitializeConnectionState queues the first four lists. Steps don't pass values to each other but
 * share them through the features, so the order of the entries matters: the player's state, for
 * example, must be fetched before the inventory and the level are set from it.
 */
#include "game/shell/steps.h"

#include "framework/assets/background_downloads.h"
#include "game/album/global_collection_feature.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chests/chest_feature.h"
#include "game/collections/achievement_feature.h"
#include "game/daily/daily_claim_feature.h"
#include "game/daily/reward_calendar_feature.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inbox/gift_center_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/island/treasure_island_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/offers/freebies_feature.h"
#include "game/offers/piggy_bank_feature.h"
#include "game/offers/pv_bucks_feature.h"
#include "game/offers/rolling_sales_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/achievements/accomplishment_feature.h"
#include "game/profile/achievements/badge_feature.h"
#include "game/profile/support/rate_us_feature.h"
#include "game/quests/quest_feature.h"
#include "game/race/card_minigame_feature.h"
#include "game/room/room_screen_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_square_mini_game_feature.h"
#include "game/season/highway_pass_feature.h"
#include "game/session/bingo_analytics.h"
#include "game/session/deep_link_feature.h"
#include "game/session/login_feature.h"
#include "game/session/push_notifications.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "game/stamps/stamp_card_feature.h"
#include "game/tournaments/tournament_feature.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

namespace {

// The login answer decides which version of the content is loaded, so the login data must be there
// before this step runs.
void DownloadGameContent(const ServiceResolver& services, ResultCallback done) {
    const auto& version = OwnerOfStep<LoginFeature>(services)->LoginData()->gamecontentversion();
    // Track takes the callback and returns one that replaces it. Pass on the returned one, or the
    // end of the download would go unrecorded.
    done = services.Require<BingoAnalyticsService>()->Track(
        EventName::client_content, std::move(done), {{"game_content_version", version}});
    OwnerOfStep<GameContentFeature>(services)->DownloadGameContent(version, std::move(done));
}

// Loads the images that many screens share. Otherwise, the first screen that needs one of them, such as the shop, would
// have to wait until all are loaded.
void LoadCurrencySprites(const ServiceResolver& services, const ResultCallback& done) {
    // The coins stand for the whole set: asking for this one image makes the service load the
    // holder that the currencies share. The sprite itself is dropped, since the step only has to
    // tell whether loading worked.
    services.Require<InventoryBingoService>()->GetCurrencySprite("coins", [done](const Result<stage::Sprite>& coins) {
        done(coins.Success()
                 ? Result<>()
                 : Result<>::Failure("CurrencySpritesHolder could not be loaded, or has no image of coins"));
    });
}

void LoadChestLooks(const ServiceResolver& services, ResultCallback done) {
    OwnerOfStep<ChestFeature>(services)->LoadConfigurations(std::move(done));
}

// Reads the state that GetUserStateBefore fetched and the tutorial that InitTutorial prepared, so
// it has to stay behind both in SocketInitialization.
void UpdateInventory(const ServiceResolver& services, const ResultCallback& done) {
    const auto state = OwnerOfStep<UserStateFeature>(services);
    const auto tooltips = OwnerOfStep<TooltipFeature>(services);
    // Hold back a new player's first coins if a guide in the lobby will hand them over.
    const bool isSkipped = tooltips->SkipLobbyTutorial();
    const bool isGiven = tooltips->CheckShowTooltip("newlobby_welcome_gift");
    // The argument is false only if all three hold: the lobby tutorial isn't skipped, the player
    // has 0 xp, and the welcome gift is due to be shown. With 120 xp it is true whatever the guide
    // says, so a returning player's coins aren't held back.
    state->UpdateInventoryService(isSkipped || state->UserStateBefore().base_info().xp() != 0 || !isGiven);
    // Nothing above waits for an answer, so the step can complete right away. Leaving this call
    // out would stall the queue.
    done({});
}

// Derives the level from the xp in the fetched player state. Run it only after GetUserStateBefore;
// the end of the connection state relies on this level to recognize a beginner.
void InitUserLevel(const ServiceResolver& services, const ResultCallback& done) {
    const auto& player = OwnerOfStep<UserStateFeature>(services)->UserStateBefore().base_info();
    OwnerOfStep<UserLevelFeature>(services)->Init(player.xp());
    done({});
}

void InitTournaments(const ServiceResolver& services, const ResultCallback& done) {
    OwnerOfStep<TournamentFeature>(services)->InitTournaments();
    done({});
}

// GetInitialData takes no callback, so the step ends as soon as the call returns and can't report
// a failure of that request.
void GreetFromMessenger(const ServiceResolver& services, const ResultCallback& done) {
    OwnerOfStep<QuibbBuddyFeature>(services)->GetInitialData();
    done({});
}

// The service receives `done` and thereby decides when this step ends.
void RegisterNotifications(const ServiceResolver& services, ResultCallback done) {
    services.Require<PushNotificationService>()->RegisterNotification(
        OwnerOfStep<LoginFeature>(services)->LoginData(), done);
}

}  // namespace

// The content comes first, and the product info follows once it is there. The two image steps run
// side by side. InitializeConnectionState appends the socket connection and the wait for bundles
// with And, so they join whatever group stands last here: a new Then entry at the end would also
// delay the connection.
const Steps LoadContent{
    Then("DownloadGameContent", DownloadGameContent),
    Then("AddProductInfo", Unawaited(&ShopFeature::AddProductInfo)),
    ThenOptional("LoadCurrencySprites", LoadCurrencySprites),
    AndOptional("LoadChestLooks", LoadChestLooks),
};

// The first three entries form a chain: UpdateInventory needs both the player's state and the
// tutorial. The three lookups after it don't depend on each other and share one group.
const Steps SocketInitialization{
    Then("GetUserStateBefore", &UserStateFeature::GetUserStateBefore),
    Then("UpdateTutorial", &TooltipFeature::InitTutorial),
    Then("UpdateInventory", UpdateInventory),
    Then("FindInviter", Unawaited(&KinFeature::GetDeepLinkValueAsync)),
    And("FindFreebies", Unawaited(&FreebiesFeature::GetDeepLinkValueAsync)),
    And("FindGiftCard", Unawaited(&PVBucksFeature::GetDeepLinkValueAsync)),
};

// InitUserLevel reads the player state that SocketInitialization fetches, which is why the
// connection state adds that list before this one. The tiers follow when the level is known.
const Steps InitializePreFeatures{
    Then("InitUserLevel", InitUserLevel),
    Then("InitLevelTiers", &LevelTierFeature::Init),
    Then("FetchServerTime", &ServerTimeService::FetchServerTime),
};

// The first group holds independent requests that can run together, which keeps the loading time
// short. From InitTutorial on, the order counts: the room configurations are loaded before the
// lobby rooms are set up from them, and the mail waits for both. Put a new request into the first
// group unless it needs the result of another.
const Steps FetchFeatures{
    Then("GetUserStateAfter", Unawaited(&UserStateFeature::GetUserStateAfter)),
    AndOptional("FetchAchievementPayouts", &AchievementFeature::FetchAchievementRewards),
    AndOptional("FetchGlobalCollections", &GlobalCollectionFeature::FetchGlobalCollectionAlbums),
    And("FetchGarage", &GarageFeature::Init),
    AndOptional("FetchSagas", &SagaFeature::FetchSagas),
    And("FetchDailyRewards", &DailyClaimFeature::Init),
    And("FetchLoyalty", &LoyaltyFeature::FetchLoyalty),
    And("FetchQuests", Unawaited(&QuestFeature::FetchAllQuests)),
    And("FetchShops", Unawaited(&ShopFeature::RequestShopUpdate)),
    And("FetchCashbackModifier", Unawaited(&ShopFeature::FetchCashbackModifier)),
    And("FetchPiggyBank", Unawaited(&PiggyBankFeature::Fetch)),
    And("FetchTreasureIsland", Unawaited(&TreasureIslandFeature::CallTreasureIslandGet)),
    // Fetch these before the lobby: some players go straight to a room, for example to join a friend.
    And("FetchBuddies", Unawaited(&BuddyFeature::FetchBuddies)),
    And("FetchAccomplishments", Unawaited(&AccomplishmentFeature::FetchAccomplishments)),
    And("FetchBadges", Unawaited(&BadgeFeature::FetchBadges)),
    Then("InitTutorial", &TutorialFeature::CheckTutorial),
    Then("LoadRoomConfigs", &LobbyRoomFeature::LoadRoomConfigs),
    Then("InitLobbyRoomFeature", &LobbyRoomFeature::Init),
    // Do this before the inbox is fetched: it may contain a letter that asks whether the player likes the game.
    Then("InitRateUs", &RateUsFeature::Init),
    // Do this when the rooms are known: the inbox may contain the summary of an unfinished round, which can be shown
    // only if its room is in the lobby.
    Then("GetInitialMail", &InboxFeature::FetchInitialMail),
    And("GetGiftCenter", Unawaited(&GiftCenterFeature::FetchGiftCenter)),
    Then("InitTournaments", InitTournaments),
    Then("FetchHallOfFame", Unawaited(&TournamentFeature::FetchHOFLeaderboard)),
};

// All entries belong to one group, so none may rely on another having finished, and their order
// here promises nothing about which popup comes first.
const Steps OpenLobby{
    And("ShowRewardCalendar", &RewardCalendarFeature::ShowRewardCalendarPopup),
    And("FollowSagas", &SagaFeature::Init),
    And("FetchActiveSeason", Unawaited(&HighwayPassFeature::FetchActiveSeason)),
    And("OpenStampCard", Unawaited(&StampCardFeature::OpenScheduledStampPopup)),
    And("FetchParcelTrain", Unawaited(&RollingSalesFeature::TryToFetchActiveSale)),
};

// Unlike OpenLobby, this is a pure chain: each entry starts after the one before it, which spreads
// the work out while the player is already in the lobby. A slow entry therefore holds up the ones
// below it.
const Steps FirstLobby{
    Then("GreetFromMessenger", GreetFromMessenger),
    Then("InitRoomAssetsPool", Unawaited(&RoomScreenFeature::InitRoomAssetsPool)),
    Then("StartBackgroundDownloads", Unawaited(&BackgroundDownloadAssetBundlesService::StartBackgroundDownload)),
    Then("RegisterOrigin", Unawaited(&DeepLinkFeature::RegisterOrigin)),
    Then("RegisterNotifications", RegisterNotifications),
    Then("FetchFrontRow", Unawaited(&InviteFeature::InitializeInviteBoard)),
    Then("FetchGuests", Unawaited(&KinFeature::GetKinLeaderBoard)),
    Then("OfferWildcards", Unawaited(&GlobalCollectionFeature::ClaimActivatedWildcards)),
};

// Three features handle the summary of the same round one after another, so their results don't
// compete for the player's attention. Keep them as Then entries: with And, they would all start
// together.
const Steps EndGame{
    Then("CollectMinigameTokens", &SquareMinigameFeature::HandleEndGameSummary),
    Then("CollectLanterns", &CardMinigameFeature::HandleEndGameSummary),
    Then("ShowLabelPrizes", &SagaSquareMiniGameFeature::HandleEndGameSummary),
};

}  // namespace Engine
