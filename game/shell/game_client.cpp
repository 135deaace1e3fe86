/*
 * Puts the game together: tools, services, features, items and the state machine. Start runs these
 * steps in an order that matters, because later steps require what earlier ones have registered.
 * Features are first all registered, then analytics gets its values, and only then do the features
 * start. The table of states says which state each transition leads to from where. A restart isn't
 * done here: RestartApp reports it, shows the reload screen if there is one, and calls the
 * function that the constructor was given.
 */
#include "game/shell/game_client.h"

#include "framework/core/analytics_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/socket_service.h"
#include "framework/services.h"
#include "framework/states/fsm.h"
#include "framework/states/reload_screen.h"
#include "game/album/global_collection_feature.h"
#include "game/cars/car_avatar_loader_feature.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chat/room_chat_feature.h"
#include "game/collections/collection_feature.h"
#include "game/daily/daily_claim_feature.h"
#include "game/daily/reward_calendar_feature.h"
#include "game/daubers/dauber_feature.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/engagement_key_feature.h"
#include "game/friends/friends_feature.h"
#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"
#include "game/friends/private_chat_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/friends/share_feature.h"
#include "game/garage/garage_screens.h"
#include "game/guide/skip_lobby_tutorial.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/inbox/gift_center_feature.h"
#include "game/inbox/inbox_screens.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/island/treasure_island_feature.h"
#include "game/island/treasure_island_state.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby_screen/lobby_state.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/offers/bulletin_feature.h"
#include "game/offers/freebies_feature.h"
#include "game/offers/piggy_bank_feature.h"
#include "game/offers/pv_bucks_feature.h"
#include "game/offers/rolling_sales_feature.h"
#include "game/payments/payments_service.h"
#include "game/player/level_tier_feature.h"
#include "game/player/profile_picture_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/achievements/accomplishment_feature.h"
#include "game/profile/achievements/badge_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "game/profile/passport/passport_feature.h"
#include "game/profile/support/contact_us_feature.h"
#include "game/profile/support/rate_us_feature.h"
#include "game/quests/quest_feature.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_leaderboard_feature.h"
#include "game/race/room_race_feature.h"
#include "game/recovery/pending_maintenance_feature.h"
#include "game/recovery/reload_feature.h"
#include "game/room/hud/leader_board_car_feature.h"
#include "game/room/room_screen_feature.h"
#include "game/room/room_state.h"
#include "game/room/views_pooling_feature.h"
#include "game/room/wheel/go_to_wheel_feature.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/burst_point_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "game/round/shadow_tier_feature.h"
#include "game/round_end/end_game_state.h"
#include "game/round_end/new_level_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_road_state.h"
#include "game/sagas/saga_square_mini_game_feature.h"
#include "game/season/highway_pass_feature.h"
#include "game/session/app_launch_event.h"
#include "game/session/bingo_actions.h"
#include "game/session/bingo_analytics.h"
#include "game/session/button_counts.h"
#include "game/session/deep_link_feature.h"
#include "game/session/login_feature.h"
#include "game/session/login_state.h"
#include "game/session/marketing_analytics.h"
#include "game/session/preloader_feature.h"
#include "game/session/push_notifications.h"
#include "game/session/server_service.h"
#include "game/session/server_time_service.h"
#include "game/session/socket_events_mapper.h"
#include "game/session/state_ids.h"
#include "game/settings/delete_account_feature.h"
#include "game/settings/merge_account_feature.h"
#include "game/settings/settings_feature.h"
#include "game/shell/all_items.h"
#include "game/shell/analytics_members.h"
#include "game/shell/initialize_connection_state.h"
#include "game/shell/steps.h"
#include "game/shop/purchase_consume_feature.h"
#include "game/shop/shop_feature.h"
#include "game/slots/slot_machine_feature.h"
#include "game/stamps/cashback_feature.h"
#include "game/stamps/stamp_card_feature.h"
#include "game/tools/tools.h"
#include "game/tournaments/tournament_feature.h"
#include "game/wheel/room_wheel_feature.h"
#include "stage/net/web_request.h"

namespace Engine {

// RestartApp calls `restart` without a check, so it must not be empty.
GameClient::GameClient(std::function<void()> restart) : _restart(std::move(restart)) {}
// Quit while this is still a GameClient: services and features use it while they end.
GameClient::~GameClient() { QuitApplication(); }

void GameClient::Start() {
    Tools::AddTo(*this);
    // Everything below gets its services from the resolver, so the framework's own services have
    // to be there first.
    StartServices(*this);
    // The result is kept in a member, so that it outlives this method.
    _launchReport = SendAppLaunched(*GetServiceResolver(), *GetConfigResolver());
    // Do this before the client sends a command to the game server, or registers for a push.
    SocketEventsMapper::MapSocketEvents(*GetServiceResolver()->Require<ISocketService>());
    // Keep this order: the items that AddFeatures adds require the InventoryBingoService from
    // AddServices. The states come last, when the features have started.
    AddServices();
    AddFeatures();
    AddStates();
}

// Each service starts as soon as it is added.
void GameClient::AddServices() {
    ServiceResolver& services = *GetServiceResolver();
    // Because of the immediate start, a service that requires another one while it starts has to
    // be added after it.
    services.Add<BingoAnalyticsService, PaymentsService>();
    services.Add<As<IMarketingAnalyticsService, MarketingAnalyticsService>>();
    services.Add<ServerService, ServerTimeService, PushNotificationService>();
    services.Add<InventoryBingoService>();
    services.Add<FacebookLoginProvider, MobileAppleLoginProvider, WebAppleLoginProvider>();
    services.Add<GuestLoginProvider, DebugLoginProvider>();
}

// Features start and end in this order, but none relies on it: all of them are registered before the first one starts.
void GameClient::AddFeatures() {
    // These calls only register the features; InitFeatures below starts them. Some are required by
    // name further down: AnalyticsMembers needs LoginFeature, LobbyRoomFeature, UserLevelFeature,
    // LevelTierFeature, LoyaltyFeature, CardPurchaseFeature and BallsLineFeature. Take one of them
    // off the list only together with the entries that read it.
    FeatureResolver& features = *GetServiceResolver()->Require<FeatureResolver>();
    features.Add<LoginFeature, GameContentFeature, PendingMaintenanceFeature>();
    features.Add<UserStateFeature, UserLevelFeature, ViewsPoolingFeature, LevelTierFeature>();
    features.Add<RoomFeature, DaubFeature, BingoFeature, BallsLineFeature, AutoDaubFeature, ShadowTierFeature>();
    // SettingsFeature uses BoardFeature, ShareFeature and LeaderBoardCarFeature, which are added
    // further down. It may, because it asks for them only when one of their settings is read or
    // changed, and not while it is being registered.
    features.Add<PowerUpsFeature, ContactUsFeature, SettingsFeature, PreLoaderFeature, RoomWheelFeature>();
    features.Add<DailyClaimFeature, RewardCalendarFeature, TooltipFeature, QuestFeature>();
    features.Add<ShopFeature, PurchaseConsumeFeature, GarageFeature, GarageScreens>();
    features.Add<CardMinigameFeature, TournamentFeature>();
    features.Add<BoardFeature, RoomLeaderBoardFeature, CurrencyAnimationEffectFeature>();
    features.Add<GiftCenterFeature, InboxFeature, BuddyFeature, FriendsFeature, PrivateChatFeature>();
    features.Add<EndGameSummaryFeature, EditProfileFeature, LoyaltyFeature, PassportFeature>();
    features.Add<SquareMinigameFeature, DauberFeature, EngagementKeyFeature, PregameShopFeature>();
    features.Add<SagaFeature, LobbyRoomFeature, GlobalCollectionFeature>();
    features.Add<AccomplishmentFeature, BadgeFeature, ProfilePictureFeature, TutorialFeature>();
    features.Add<RoomChatFeature, DeepLinkFeature, ReloadFeature, SlotMachineFeature, LeaderBoardCarFeature>();
    features.Add<KinFeature, InviteFeature, CashbackFeature, BurstPointFeature, RateUsFeature, PiggyBankFeature>();
    features.Add<DoubleAchievementFeature, CollectionFeature, CarAvatarLoaderFeature, HighwayPassFeature>();
    features.Add<QuibbBuddyFeature, DeleteAccountFeature, MergeAccountFeature, CardMinigameLeaderboardFeature>();
    features.Add<PVBucksFeature, StampCardFeature, FreebiesFeature, SagaSquareMiniGameFeature>();
    features.Add<ShareFeature, TreasureIslandFeature, RollingSalesFeature>();
    features.Add<TradeFeature, SkipLobbyTutorialFeature, ButtonCounts>();
    features.Add<TokenTargets, CardPurchaseFeature, RoomScreenFeature, InboxScreens, BulletinFeature>();
    features.Add<NewLevelFeature, RoomRaceFeature, GoToWheelFeature>();
    // Items are features as well. Add them before the call of AnalyticsMembers, which requires the
    // features for coins, gems, bingo credits and power-ups, and before InitFeatures.
    AddAllItems(*GetServiceResolver());

    // Start analytics first: the events that features report while they start need the player's data, too.
    const auto analytics = GetServiceResolver()->Require<IAnalyticsService>();
    // The members are functions that read a value later, so it does no harm that no feature has
    // started yet. An event sent during InitFeatures reads what the features hold at that moment.
    analytics->AddMembers(AnalyticsMembers(*GetServiceResolver()));
    analytics->StartAnalytics();
    features.InitFeatures();
    // Features can bind their own actions while they start, as SettingsFeature does. The actions
    // that belong to no feature follow here.
    BindServiceActions(*GetServiceResolver());
}

void GameClient::AddStates() {
    // Each AddTransition belongs to the state added just before it and says where that state goes
    // for the given id. The same id can be listed for many states: ToCardsPurchasing leads to Room
    // from every state except ServerConnection.
    ClientFSM& fsm = *GetServiceResolver()->Require<ClientFSM>();
    // The start of the game, with a single way out. No transition leads back here, nor to
    // InitializeConnection from anywhere else.
    fsm.AddState(StateId::ServerConnection, std::make_shared<LoginState>(), {.IsFallback = true})
        .AddTransition(StateTransitionId::ToInitializeConnection, StateId::InitializeConnection);
    // The only state that blocks popups. It leads to the lobby or straight into a room, but not to
    // Saga, TreasureIsland or EndGame.
    fsm.AddState(StateId::InitializeConnection, std::make_shared<InitializeConnectionState>(),
           {.IsFallback = true, .IsBlockingPopups = true})
        .AddTransition(StateTransitionId::ToLobby, StateId::Lobby)
        .AddTransition(StateTransitionId::ToCardsPurchasing, StateId::Room);
    // ToLobby is listed for the lobby itself, so the lobby can be entered again from the lobby.
    // Room, Saga, EndGame and TreasureIsland each have such a transition to themselves, too.
    fsm.AddState(StateId::Lobby, std::make_shared<LobbyState>(OpenLobby, FirstLobby), {.IsFallback = true})
        .AddTransition(StateTransitionId::ToLobby, StateId::Lobby)
        .AddTransition(StateTransitionId::ToCardsPurchasing, StateId::Room)
        .AddTransition(StateTransitionId::ToSaga, StateId::Saga)
        .AddTransition(StateTransitionId::ToTreasureIsland, StateId::TreasureIsland)
        .AddTransition(StateTransitionId::ToEndGame, StateId::EndGame);
    // Don't set IsFallback for the room: players leave their room before they enter another one, so they can't come
    // back if that fails.
    fsm.AddState(StateId::Room, std::make_shared<RoomState>())
        .AddTransition(StateTransitionId::ToLobby, StateId::Lobby)
        .AddTransition(StateTransitionId::ToSaga, StateId::Saga)
        .AddTransition(StateTransitionId::ToEndGame, StateId::EndGame)
        .AddTransition(StateTransitionId::ToTreasureIsland, StateId::TreasureIsland)
        .AddTransition(StateTransitionId::ToCardsPurchasing, StateId::Room);
    // Lobby, Room and Saga lead to the same five states. A new state that should be reachable from
    // all three needs a line in each of them.
    fsm.AddState(StateId::Saga, std::make_shared<SagaRoadState>(), {.IsFallback = true})
        .AddTransition(StateTransitionId::ToLobby, StateId::Lobby)
        .AddTransition(StateTransitionId::ToSaga, StateId::Saga)
        .AddTransition(StateTransitionId::ToTreasureIsland, StateId::TreasureIsland)
        .AddTransition(StateTransitionId::ToCardsPurchasing, StateId::Room)
        .AddTransition(StateTransitionId::ToEndGame, StateId::EndGame);
    // Has no way to TreasureIsland: the player gets there by way of the lobby, a saga or a room.
    // Like the room, this state isn't a fallback.
    fsm.AddState(StateId::EndGame, std::make_shared<EndGameState>(EndGame))
        .AddTransition(StateTransitionId::ToLobby, StateId::Lobby)
        .AddTransition(StateTransitionId::ToSaga, StateId::Saga)
        .AddTransition(StateTransitionId::ToCardsPurchasing, StateId::Room)
        .AddTransition(StateTransitionId::ToEndGame, StateId::EndGame);
    // Has no transition to EndGame, which is reached only from Lobby, Room, Saga and EndGame
    // itself. This state isn't a fallback either.
    fsm.AddState(StateId::TreasureIsland, std::make_shared<TreasureIslandState>())
        .AddTransition(StateTransitionId::ToLobby, StateId::Lobby)
        .AddTransition(StateTransitionId::ToSaga, StateId::Saga)
        .AddTransition(StateTransitionId::ToCardsPurchasing, StateId::Room)
        .AddTransition(StateTransitionId::ToTreasureIsland, StateId::TreasureIsland);
    // Comes last, when the state that it names and all transitions have been added.
    fsm.SetInitialState(StateId::ServerConnection);
}

void GameClient::RestartApp(std::string_view reason) {
    const ServiceResolver& services = *GetServiceResolver();
    // Both services are looked up with Resolve and checked, so that a restart goes ahead even if
    // one of them isn't there. The reason is copied into a string, so the event doesn't depend on
    // the caller's text.
    if (const auto analytics = services.Resolve<IAnalyticsService>())
        analytics->Emit(
            Foundation::EventName::client_restart, EventCategory::completed, {{"reason", std::string(reason)}});
    // Show the screen before the restart begins, so that the player sees it in the meantime.
    // Without a controller, the restart goes on without a screen.
    if (const auto reload = services.Resolve<IReloadScreenService>())
        if (const auto screen = reload->GetReloadScreenController()) screen->Show();
    // Keep this last: the function comes from outside and may end this client, so no member should
    // be used after it.
    _restart();
}

}  // namespace Engine
