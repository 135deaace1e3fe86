/*
 * Registers and starts the framework's services in three stages. The core services start first,
 * one by one, because the others rely on them while starting. The remaining services are then
 * registered and initialized together. Last come the steps that need other services to be running
 * already, such as starting deep links and checking the connection. The order of the lists
 * matters, so a service should be placed after those it uses in its own Initialize.
 */
#include "framework/services.h"

#include "framework/assets/asset_delivery.h"
#include "framework/assets/background_downloads.h"
#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/back_handle_service.h"
#include "framework/core/client.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/io_service.h"
#include "framework/core/mono_service.h"
#include "framework/core/timer_service.h"
#include "framework/logs/file_logger_service.h"
#include "framework/logs/logger_service.h"
#include "framework/net/command_channel.h"
#include "framework/net/connection_service.h"
#include "framework/net/feature_cache.h"
#include "framework/net/http_service.h"
#include "framework/net/internet_connection_service.h"
#include "framework/net/proto_serializer.h"
#include "framework/platform/analytics/analytic_service.h"
#include "framework/platform/crash_reports.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/firebase_app_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "framework/platform/links/deep_link_service.h"
#include "framework/platform/partners/partners.h"
#include "framework/platform/share_sheet.h"
#include "framework/platform/store/iap_service.h"
#include "framework/platform/vibrate_service.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/states/reload_screen.h"
#include "framework/states/reload_service.h"
#include "framework/states/scene_transition_service.h"
#include "framework/texts/localization_service.h"
#include "framework/ui/chat/chat_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_scheduler.h"
#include "framework/ui/popups/system_alerts.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/popups/tooltip_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/view_controller_service.h"
#include "framework/ui/widgets/video_play_service.h"

namespace Foundation {

namespace {

// Starts the given services from left to right: the fold over the comma operator guarantees this
// order. Each type must have been added to the resolver before.
template <class... TServices>
void StartEarly(ServiceResolver& services, ConfigResolver& configs) {
    // The empty type_identity tag carries the type into the lambda. The service type itself
    // couldn't be passed by value, as it may be an abstract interface.
    const auto start = [&]<class T>(std::type_identity<T>) {
        // Must precede Require, which runs here before InitializeServices.
        services.AllowEarlyResolve<T>();
        // Init is reached through IService, which an interface such as ITimerService need not
        // derive from, hence the dynamic cast. The implementation must derive from IService, or
        // the cast yields null.
        std::dynamic_pointer_cast<IService>(services.Require<T>())->Init(services, configs);
    };
    (start(std::type_identity<TServices>()), ...);
}

// Starts the services that all other services need when they start.
void StartCoreServices(ServiceResolver& services, ConfigResolver& configs) {
    // FileLoggerService is registered here but isn't in the list below, so StartEarly doesn't
    // start it.
    services.Add<FileLoggerService, LoggerService, MonoService, IOService, As<ITimerService, TimerService>,
        DeviceService, As<IHttpService, HTTPService>, As<IAnalyticsService, AnalyticService>, InternetConnectionService,
        As<IProtoSerializer, ProtoSerializer>, ABTestingService>();
    // The order of this list decides the start, not the order of registration above: analytics and
    // A/B testing come first, before the logger. The types are the ones under which the services
    // were registered, so ITimerService stands here and not TimerService.
    StartEarly<IAnalyticsService, ABTestingService, LoggerService, MonoService, IOService, ITimerService, DeviceService,
        IHttpService, InternetConnectionService, IProtoSerializer>(services, configs);
}

// Adds the framework's other services. They start in this order.
void AddServices(ServiceResolver& services) {
    services.Add<FeatureResolver, ClientFSM, FeatureCacheService>();
    services.Add<As<ISceneTransitionService, SceneTransitionService>, As<IConnectionService, ConnectionService>>();
    services.Add<As<ISocketService, SocketService>, As<IAssetBundlesService, AssetBundlesService>>();
    services.Add<BackgroundDownloadAssetBundlesService, As<IDeepLinkService, DeepLinkService>, SoundService>();
    services.Add<LoadingScreenService, As<IViewControllerService, ViewControllerService>>();
    services.Add<As<IReloadScreenService, ReloadScreenService>, As<ISystemAlertsService, SystemAlertsService>>();
    services.Add<As<IPopupService, PopupService>, ToasterService, As<IActionService, ActionService>>();
    services.Add<ReloadService, TooltipService, As<IControllerFactory, ControllerFactory>>();
    // Made once, then divided among the four services below. These take their partner module as a
    // constructor argument, so they are built here and injected as finished objects.
    const Partners partners = MakePartners();
    // Without the argument, IAPService would use MissingStoreModule, which reports that purchasing
    // is unavailable.
    services.Inject<IAPService>(std::make_shared<IAPService>(partners.Store));
    services.Inject<FacebookService>(std::make_shared<FacebookService>(partners.Facebook));
    services.Inject<AppsFlyerService>(std::make_shared<AppsFlyerService>(partners.Attribution));
    services.Add<As<IBackHandleService, BackHandleService>, As<ILocalizationService, LocalizationService>>();
    services.Add<As<IChatService, ChatService>, As<IVideoPlayService, VideoPlayService>>();
    services.Inject<FirebaseAppService>(std::make_shared<FirebaseAppService>(partners.Firebase));
    // ShareSheet starts without a GiveToMessenger function, so it offers the Messenger only after
    // other code has set one.
    services.Add<FirebaseCrashlyticsService, ShareSheet, VibrateService>();
}

}  // namespace

// Call this once the client has both of its resolvers, as they are dereferenced without a check.
void StartServices(Client& client) {
    ServiceResolver& services = *client.GetServiceResolver();
    StartCoreServices(services, *client.GetConfigResolver());
    AddServices(services);
    // Comes after all registrations, so that a service can find the others while it starts.
    // IAPService, for example, asks DeviceService for the platform.
    services.InitializeServices();

    // The static cast isn't checked at run time. It holds only while AddServices registers
    // AssetBundlesService for this interface; another implementation would need a change here too.
    // The same applies to ConnectionService below.
    std::static_pointer_cast<AssetBundlesService>(services.Require<IAssetBundlesService>())->InitializeManifest();
    services.Require<IDeepLinkService>()->Start();
    services.Require<IPopupService>()->InitializeLoadingScreen();
    services.Require<ToasterService>()->InitToasterCanvas();
    services.Require<InternetConnectionService>()->InitializeConnectionCheck();
    std::static_pointer_cast<ConnectionService>(services.Require<IConnectionService>())->Init();
}

}  // namespace Foundation
