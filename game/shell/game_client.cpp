#include "game/shell/game_client.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/back_handle_service.h"
#include "framework/core/debugger.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/file_logger_service.h"
#include "framework/core/fsm.h"
#include "framework/core/io_service.h"
#include "framework/core/localization_service.h"
#include "framework/core/logger_service.h"
#include "framework/core/mono_service.h"
#include "framework/core/reload_service.h"
#include "framework/core/timer_service.h"
#include "framework/net/connection_service.h"
#include "framework/net/feature_cache.h"
#include "framework/net/http_service.h"
#include "framework/net/internet_connection_service.h"
#include "framework/net/proto_serializer.h"
#include "framework/net/socket_service.h"
#include "framework/platform/asset_bundles_service.h"
#include "framework/platform/background_downloads.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/partners.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/loading_screen.h"
#include "framework/ui/popup_scheduler.h"
#include "framework/ui/reload_screen.h"
#include "framework/ui/scene_transition_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/system_alerts.h"
#include "framework/ui/toaster_service.h"
#include "framework/ui/tooltip_service.h"
#include "framework/ui/view_controller_service.h"
#include "game/boosters/double_achievement_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/inbox/inbox_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/minigames/card_minigame_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/progression/loyalty_feature.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/burst_point_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/round/shadow_tier_feature.h"
#include "game/round_end/end_game_summary_feature.h"
#include "game/round_end/room_leader_board_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/shell/bingo_analytics.h"
#include "game/shell/initialize_connection_state.h"
#include "game/shell/login_feature.h"
#include "game/shell/login_state.h"
#include "game/shell/preloader_feature.h"
#include "game/shell/server_service.h"
#include "game/shell/server_time_service.h"
#include "game/shell/socket_events_mapper.h"
#include "game/shell/state_ids.h"
#include "game/shop/payments_service.h"
#include "game/social/share_feature.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

using namespace Foundation;

GameClient::GameClient(std::function<void()> restart)
    : _restart(std::move(restart)), _appSeed(stage::Get<stage::Random>().NewGuid()) {}

void GameClient::Start() {
    RegisterCoreServices();
    RegisterServices();
    GetServiceResolver()->InitializeServices();
    StartServices();

    // Nothing can be sent or heard before.
    SocketEventsMapper::MapSocketEvents(*GetServiceResolver()->Require<ISocketService>());
    // Each of these starts as it is registered.
    RegisterGameServices();
    RegisterFeatures();
    AddStates();
}

// The others need these while they start. Analytics come first: every service that starts is known to them.
void GameClient::RegisterCoreServices() {
    Add<FileLoggerService>();

    Add<LoggerService>();
    Add<MonoService>();
    Add<IIOService, IOService>();
    Add<ITimerService, TimerService>();
    Add<DeviceService>(_appSeed);
    Add<IHttpService, HTTPService>();
    Add<IAnalyticsService, AnalyticService>();
    Add<InternetConnectionService>();
    Add<IProtoSerializer, ProtoSerializer>();
    Add<ABTestingService>();

    ServiceResolver& services = *GetServiceResolver();
    const auto start = [&]<class T>(std::type_identity<T>) {
        services.AllowEarlyResolve<T>();
        std::dynamic_pointer_cast<IService>(services.Require<T>())->Init(services, *GetConfigResolver());
    };
    start(std::type_identity<IAnalyticsService>());
    start(std::type_identity<ABTestingService>());
    start(std::type_identity<LoggerService>());
    start(std::type_identity<MonoService>());
    start(std::type_identity<IIOService>());
    start(std::type_identity<ITimerService>());
    start(std::type_identity<DeviceService>());
    start(std::type_identity<IHttpService>());
    start(std::type_identity<InternetConnectionService>());
    start(std::type_identity<IProtoSerializer>());

    Add<IBingoAnalyticsService, BingoAnalyticsService>();
    Add<PaymentsService>();
    Add<IMarketingAnalyticsService, MarketingAnalyticsService>();
}

// In the order in which they start.
void GameClient::RegisterServices() {
    Add<FeatureResolver>();
    Add<ClientFSM>();
    Add<FeatureCacheService>();
    Add<ISceneTransitionService, SceneTransitionService>();
    Add<IConnectionService, ConnectionService>();
    Add<ISocketService, SocketService>();
    Add<IAssetBundlesService, AssetBundlesService>();
    Add<BackgroundDownloadAssetBundlesService>();
    Add<IDeepLinkService, DeepLinkService>();
    Add<SoundService>();
    Add<LoadingScreenService>();
    Add<IViewControllerService, ViewControllerService>();
    Add<IReloadScreenService, ReloadScreenService>();
    Add<ISystemAlertsService, SystemAlertsService>();
    Add<IPopupService, PopupService>();
    Add<ToasterService>();
    Add<IActionService, ActionService>();
    Add<ReloadService>();
    Add<TooltipService>();
    Add<IControllerFactory, ControllerFactory>();
    Add<FacebookService>();
    Add<AppsFlyerService>();
    Add<IBackHandleService, BackHandleService>();
    Add<ILocalizationService, LocalizationService>();
    Add<FirebaseCrashlyticsService>();
}

void GameClient::StartServices() {
    const ServiceResolver& services = *GetServiceResolver();
    std::static_pointer_cast<AssetBundlesService>(services.Require<IAssetBundlesService>())->InitializeManifest();
    services.Require<IPopupService>()->InitializeLoadingScreen();
    services.Require<ToasterService>()->InitToasterCanvas();
    services.Require<InternetConnectionService>()->InitializeConnectionCheck();
    std::static_pointer_cast<ConnectionService>(services.Require<IConnectionService>())->Init();
}

void GameClient::RegisterGameServices() {
    Add<IServerService, ServerService>();
    Add<ServerTimeService>();
    Add<InventoryBingoService>();
    Add<FacebookLoginProvider>();
    Add<MobileAppleLoginProvider>();
    Add<WebAppleLoginProvider>();
    Add<GuestLoginProvider>();
    Add<DebugLoginProvider>();
}

void GameClient::RegisterFeatures() {
    FeatureResolver& features = *GetServiceResolver()->Require<FeatureResolver>();
    features.Inject(std::make_shared<LoginFeature>());
    features.Inject(std::make_shared<GameContentFeature>());
    features.Inject(std::make_shared<UserStateFeature>());
    features.Inject(std::make_shared<UserLevelFeature>());
    features.Inject(std::make_shared<LevelTierFeature>());
    features.Inject(std::make_shared<EndGameSummaryFeature>());
    features.Inject(std::make_shared<InboxFeature>());
    features.Inject(std::make_shared<LoyaltyFeature>());
    features.Inject(std::make_shared<ShareFeature>());
    features.Inject(std::make_shared<PreLoaderFeature>());
    features.Inject(std::make_shared<LobbyRoomFeature>());
    features.Inject(std::make_shared<SagaFeature>());
    features.Inject(std::make_shared<TooltipFeature>());
    features.Inject(std::make_shared<CardMinigameFeature>());
    features.Inject(std::make_shared<SquareMinigameFeature>());
    features.Inject(std::make_shared<RoomFeature>());
    features.Inject(std::make_shared<BallsLineFeature>());
    features.Inject(std::make_shared<BoardFeature>());
    features.Inject(std::make_shared<BingoFeature>());
    features.Inject(std::make_shared<BurstPointFeature>());
    features.Inject(std::make_shared<DaubFeature>());
    features.Inject(std::make_shared<AutoDaubFeature>());
    features.Inject(std::make_shared<PowerUpsFeature>());
    features.Inject(std::make_shared<PregameShopFeature>());
    features.Inject(std::make_shared<ShadowTierFeature>());
    features.Inject(std::make_shared<RoomLeaderBoardFeature>());
    features.Inject(std::make_shared<DoubleAchievementFeature>());
    features.Inject(std::make_shared<CurrencyAnimationEffectFeature>());
    GetServiceResolver()->Require<InventoryBingoService>()->AddAllFeatures();
    features.InitFeatures();
}

void GameClient::AddStates() {
    ClientFSM& fsm = *GetServiceResolver()->Require<ClientFSM>();
    fsm.AddState(StateId::ServerConnection, std::make_shared<LoginState>(), {.IsFallback = true})
        .AddTransition(StateTransitionId::ToInitializeConnection, StateId::InitializeConnection);
    fsm.AddState(StateId::InitializeConnection, std::make_shared<InitializeConnectionState>(),
                 {.IsFallback = true, .IsBlockingPopups = true});
    fsm.SetInitialState(StateId::ServerConnection);
}

void GameClient::RestartApp(std::string_view reason) {
    const ServiceResolver& services = *GetServiceResolver();
    if (const auto analytics = services.Resolve<IAnalyticsService>())
        analytics->Emit(Foundation::EventName::client_restart, EventCategory::completed,
                        {{"reason", std::string(reason)}});
    if (const auto reload = services.Resolve<IReloadScreenService>())
        if (const auto screen = reload->GetReloadScreenController()) screen->Show();
    _restart();
}

}  // namespace Engine
