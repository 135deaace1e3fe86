// Opens every screen, and checks that nothing is cut off. With PICTURES=1, saves a screenshot of each in
// build/pictures.
#include <filesystem>

#include "framework/states/loading_screen.h"
#include "framework/states/reload_screen.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/collections/collection_feature.h"
#include "game/garage/addon_lists.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/sagas/saga_data.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/story/story_popup.h"
#include "practice/wallet.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/json.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/effects.h"
#include "stage/screen/text.h"
#include "stage/system/device.h"
#include "stage/system/files.h"
#include "stage/widgets/button.h"
#include "stage/widgets/toggle.h"
#include "tests/game/game.h"
#include "tests/game/logged_exceptions.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Lists plain buttons. Unlike an ExtendedButton, they make no sound and aren't reported to analytics.
void ListSilentButtons(const stage::Json& object, const std::string& file, std::vector<std::string>& silent) {
    if (const auto button = object.find("Button"); button != object.end() && button->value("_look", "") != "None")
        silent.push_back(file + ": " + object.value("name", "its root"));
    if (const auto children = object.find("children"); children != object.end())
        for (const auto& child : *children) ListSilentButtons(child, file, silent);
    if (const auto overrides = object.find("overrides"); overrides != object.end())
        for (const auto& part : *overrides) ListSilentButtons(part, file, silent);
}

template <class TData, class T>
void Give(ViewControllerBase& popup, T&& data) {
    dynamic_cast<BaseController<TData, PopupControllerBase>&>(popup).InjectData(
        ShareData<TData>(std::forward<T>(data)));
}

// Gives sample data to screens that can't open without it.
void FillSample(const std::string& view, ViewControllerBase& sample) {
    const auto& content = Game::GetFeature<GameContentFeature>()->GetGameContentModel();
    const auto& souvenir = *Game::GetFeature<CollectionFeature>()->Collections().front()->Collectibles.Find(1)->front();
    const auto& track = *Game::GetFeature<SagaFeature>()->GetSagaByHri("fairytalesaga")->Tracks.front();
    const SagaTrackStory& story = track.Stories.front();
    const SagaEpisode& stop = story.Levels.front();
    constexpr double InTenMinutes = 600;

    if (view == "AchievedCollectiblePopupView" || view == "ConsumeAcePopupView")
        Give<const GameContentCollectible>(sample, souvenir);
    else if (view == "BurstPointView") sample.SetDefaultAssetName("PopcornPot");
    else if (view == "CarAddonSelectPopupView") dynamic_cast<CarAddonSelectPopupController&>(sample).Init([](auto&) {});
    else if (view == "EpisodePopupView")
        Give<EpisodeData>(sample, EpisodeData(track, stop, stop.RollingGroup, story, 0, false));
    else if (view == "PendingMaintenancePopupView")
        Give<const double>(sample, stage::Get<stage::Clock>().RealTime() + InTenMinutes);
    else if (view == "RewardPopupView")
        Give<PendingReward>(
            sample, Game::GetService<InventoryBingoService>()->Grant(practice::MakeItems({{"coins", 500}})));
    else if (view == "RoomUnlockedPopupView") Give<const GameContentRoom>(sample, *content.Rooms.Find(2));
    else if (view == "StoryPopupView") Give<StoryPopupData>(sample, StoryPopupData(track, story, 0));
}

// Opens each screen alone. Leaves out views that are part of another screen, because they are tested with it.
void OpenEach(Game& game, const std::function<void(const std::string& view, const Result<>& opened)>& look) {
    // The samples leave much of the screens empty.
    game.onBrokenPromise = [](const std::string&) {};
    const auto popups = Game::GetService<IPopupService>();
    popups->ChangeBlockState(false);
    for (const ScreenRegistry::Screen& screen : ScreenRegistry::All()) {
        if (dynamic_cast<ISubView*>(stage::Object::CreateDetached("Part")->Add(screen.View()))) continue;
        const std::string& name = screen.View().Name();
        SCOPED_TRACE(name);
        const auto controller = screen.MakeSample();
        Game::GetService<IControllerFactory>()->InjectDependencies(*controller);
        FillSample(name, *controller);
        // Share the result with the callback: if a screen never opens, the callback is called when the game ends, after
        // this function has returned.
        const auto opened = std::make_shared<std::optional<Result<>>>();
        const auto answer = [opened](const Result<>& result) { *opened = result; };
        if (const auto popup = std::dynamic_pointer_cast<PopupControllerBase>(controller))
            popups->Show(popup, PopupDisplayMode::Regular, answer);
        else controller->Initialize(answer);
        game.WaitUntil([&] { return opened->has_value(); }, name);
        game.Pass(1);
        look(name, **opened);
        controller->Dispose();
        game.Pass(0.5);
    }
}

// Loads all templates, even those that appear only with their data, such as rows and rooms. Leaves out plain/ and
// showroom/, and files that aren't templates.
void LoadEachTemplate() {
    const std::set<std::string> others{"Embedded", "catalogue", "plain", "showroom", "texts"};
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets")) {
        const auto file = entry.path().lexically_relative("assets");
        if (file.extension() == ".json" && !others.contains(*file.begin()))
            stage::Get<stage::Assets>().Load<stage::Template>(file.parent_path() / file.stem());
    }
}

class ScreensTest : public testing::Test {
protected:
    void AnswerSignInWith(void (pellavo::LoginResponse::*flag)(bool)) {
        pellavo::LoginResponse answer;
        answer.set_success(true);
        (answer.*flag)(true);
        _game.proxy.onSignIn = [body = answer.SerializeAsString()](
                                   const ServerProxy::Reply& reply) { reply({.body = body}); };
    }

    Game _game;
};

TEST_F(ScreensTest, SignInFitsAllScreens) {
    _game.WaitFor("Guest");
    _game.Pass(1);
    _game.CheckScreen("sign-in");
    EXPECT_EQ(CompareWithScreen({{"PreLoader(Clone)/Bar", ""}}), "");
    std::string opened;
    const auto links = stage::Get<stage::Device>().OnAddressOpened.Subscribe(
        [&](const std::string& address) { opened += address.substr(address.rfind('/')); });
    _game.Press("Privacy");
    _game.Press("Support");
    EXPECT_EQ(opened, "/privacy/support");

    _game.Press("Facebook");
    _game.WaitFor("OldFriend");
    _game.Pass(1);
    _game.CheckScreen("sign-in-practice");
    _game.Press("Close");

    _game.proxy.onSignIn = [](const ServerProxy::Reply& reply) { reply({.status = 500}); };
    _game.Press("Guest");
    _game.WaitFor("DefaultSystemAlert");
    _game.Pass(1);
    _game.CheckScreen("sign-in-failed");
    _game.Press("Close");

    AnswerSignInWith(&pellavo::LoginResponse::set_maintenance);
    _game.Press("Guest");
    _game.WaitFor("UnderMaintenanceAlert");
    _game.Pass(1);
    _game.CheckScreen("maintenance");
    EXPECT_EQ(CompareWithScreen({{"PreLoader(Clone)/Text", "Server under maintenance"}}), "");
    _game.Press("Close");

    AnswerSignInWith(&pellavo::LoginResponse::set_forceupdate);
    _game.Press("Guest");
    _game.WaitFor("Please update your game.");
    _game.Pass(1);
    _game.CheckScreen("update");
}

// The template ui/Parts contains the parts that other screens are made of.
TEST_F(ScreensTest, CommonPartsLoadWithoutErrors) {
    _game.WaitFor("Guest");
    _game.TakeErrors();
    const auto parts = stage::Get<stage::Assets>().Load<stage::Template>("ui/Parts");
    ASSERT_TRUE(parts);
    parts->Instantiate();
    _game.WaitFor("3/5");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// On a disabled button, light text turns dark and loses its shadow, which would smudge it. Text that has its own
// background stays light.
TEST_F(ScreensTest, TextOnDisabledButtonsIsReadable) {
    _game.WaitFor("Guest");
    stage::Object& parts = stage::Get<stage::Assets>().Load<stage::Template>("ui/Parts")->Instantiate();
    stage::Object &play = *parts.Descendant("MainButton"), &later = *parts.Descendant("SecondaryButton");
    const auto& number = *later.Descendant("Badge/Number")->Find<stage::Text>();
    for (const bool isGrey : {true, false}) {
        for (const auto* button : {&play, &later}) button->Find<stage::Button>()->SetInteractable(!isGrey);
        EXPECT_EQ(play.Descendant("Caption")->Find<stage::Shadow>()->IsEnabled(), !isGrey);
        EXPECT_EQ(number.ShownColor(), number.GetColor());
    }
}

TEST_F(ScreensTest, ConnectionScreensFitAllScreens) {
    _game.WaitFor("Guest");
    _game.network->SetFaults({.shortestDelay = 0.3, .longestDelay = 0.3});
    _game.Press("Guest");
    _game.WaitFor("Shuffling");
    _game.CheckScreen("loading");
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    _game.CheckScreen("lobby");

    _game.network->StopListening("practice");
    _game.WaitFor("Reconnecting");
    _game.Pass(2);
    _game.CheckScreen("reconnecting");
    _game.WaitFor("DefaultSystemAlert");
    _game.Pass(1);
    _game.CheckScreen("connection-lost");
    _game.Press("Close");
    _game.CheckScreen("restart");
}

// Opens every registered screen, so that new ones are tested, too.
TEST_F(ScreensTest, EveryScreenOpens) {
    // Wait until the whole lobby has appeared, or the rest would get into the screenshots.
    _game.EnterLobby(0.5);
    stage::Object& scene = stage::Get<stage::Scene>().Root();
    for (std::size_t i = 0; i < scene.ChildCount(); ++i)
        if (scene.Child(i)->FindInChildren<stage::Canvas>()) scene.Child(i)->Hide();
    // These screens aren't popups, and have their own tests. They open only in a room, on a saga's road, or when the
    // server promotes a room or a sale.
    const std::set<std::string> elsewhere{"BallsLineView", "BoardBaseView", "FeaturedRoomButtonView",
        "SagaMainScreenView", "ShopInboxSaleBannerView", "ShopSaleBannerView"};
    AllowLoggedException("there is no Engine::FeaturedRoomData yet");
    OpenEach(_game, [&](const std::string& view, const Result<>& opened) {
        EXPECT_EQ(opened.Success(), !elsewhere.contains(view)) << testing::PrintToString(opened.Messages());
        _game.CheckScreen(view);
        // With two buttons on one object, each would report the press.
        stage::Get<stage::Scene>().Root().ForEach([](stage::Object& object) {
            EXPECT_LE(object.FindAll<stage::Button>().size(), 1u) << "buttons on " << object.Path();
        });
    });
    // A screen opens even if its template names a class or an object that does not exist, so check the log.
    LoadEachTemplate();
    for (const std::string& error : _game.TakeErrors()) EXPECT_FALSE(error.starts_with("[Assets]")) << error;
}

// Half of a desktop is a little higher than wide. All parts of a screen must change to their portrait layout at the
// same width, or they don't fit together here.
TEST(Screens, GameFitsHalfADesktop) {
    Game game([](Game&) { stage::Get<stage::Device>().Pretend(24, false); }, "assets", {.seed = 1, .level = 26});
    const auto look = [&](const std::string& name) {
        game.Pass(1);
        EXPECT_EQ(game.CheckSize(name, "half", 1040, 1080), std::vector<std::string>()) << name;
    };
    game.EnterLobby(1);
    look("lobby");
    game.Press("Player");
    look("passport");
    game.Press("Close");
    game.Press("Play");
    game.WaitFor("Buy 4");
    look("purchase");
    game.Press("Buy 4");
    game.WaitFor("Bingo 4");
    stage::Get<stage::Scene>().Find("BallsToggle")->Find<stage::Toggle>()->SetOn(true);
    look("round");
}

// All files except the common parts disappear while the game runs. Each screen must then open with a plain look, or
// stay closed.
TEST(Screens, ScreensSurviveMissingFiles) {
    namespace fs = std::filesystem;
    const fs::path assets = fs::temp_directory_path() / ("pellavo-lost-assets-" + std::to_string(getpid()));
    fs::copy("assets", assets, fs::copy_options::recursive);
    Game game({}, assets);
    game.EnterLobby(0.5);
    // A screen without its parts may log any exception.
    AllowLoggedException("");
    for (const auto& entry : fs::directory_iterator(assets))
        if (entry.path().filename() != "plain" && entry.path().filename() != "ui") fs::remove_all(entry);
    OpenEach(game, [](const std::string&, const Result<>&) {});
    fs::remove_all(assets);
}

// Buttons whose `_look` is None are allowed. Examples are the squares of a bingo card and the area around a popup.
TEST(Templates, EveryButtonHasSoundAndAnalytics) {
    std::vector<std::string> silent;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets")) {
        const std::string file = entry.path().string();
        if (entry.path().extension() != ".json" || file.starts_with("assets/plain") ||
            file.starts_with("assets/showroom"))
            continue;
        const auto json = stage::Json::parse(stage::ReadFile(file).value_or(""), nullptr, false, true);
        if (json.is_object()) ListSilentButtons(json, file, silent);
    }
    EXPECT_EQ(silent, std::vector<std::string>());
}

// Nobody sets the parts of this chest or listens to this switch, because they have no controller here. Every test must
// notice such faults.
TEST_F(ScreensTest, PartsThatWereNeverSetAreReported) {
    std::string faults;
    _game.onBrokenPromise = [&](const std::string& what) { faults += what + '\n'; };
    _game.WaitFor("Guest");
    _game.Pass(1);
    EXPECT_EQ(faults, "");
    for (const char* const part : {"album/GlobalCollectionTradeChest", "settings/Switch"})
        stage::Get<stage::Assets>().Load<stage::Template>(part)->Instantiate();
    // Most tests of a screen end like this.
    _game.Pass(1);
    std::ignore = _game.CheckAllSizes("unset");
    _game.WaitFor("Guest");
    for (const std::string fault : {"_tradeDuplicatesPrice was never set", "_chestImg has no picture",
             "_tradeButton does nothing when it is pressed"})
        EXPECT_NE(faults.find("GlobalCollectionTradeChestView." + fault), std::string::npos) << fault << " in\n"
                                                                                             << faults;
    EXPECT_NE(faults.find("Switch(Clone): does nothing when it is pressed"), std::string::npos) << faults;
}

TEST_F(ScreensTest, TextsAcrossEachOtherAreReported) {
    _game.WaitFor("Guest");
    _game.Pass(1);
    const stage::Object& caption = *stage::Get<stage::Scene>().Find("Guest")->Descendant("Caption");
    caption.Clone(caption.Parent()).Find<stage::Text>()->SetText("Play alone");
    const std::vector<std::string> faults = _game.CheckSize("crossing", "phone", 2400, 1080);
    ASSERT_EQ(faults.size(), 1u) << testing::PrintToString(faults);
    EXPECT_TRUE(faults.front().starts_with("phone: \"Play alone\" (")) << faults.front();
}

// Other languages need more space than English.
TEST_F(ScreensTest, LoadingNotesAndAlertsFitAllScreens) {
    _game.WaitFor("Guest");
    const auto waiting = Game::GetService<LoadingScreenService>()->CreateLoadingScreen(true);
    waiting->ShowLoadingScreen([] {});
    _game.Pass(2);
    _game.CheckScreen("waiting");
    waiting->HideLoadingScreen();

    const auto notes = Game::GetService<ToasterService>();
    notes->ShowToaster(
        "DefaultToaster", "Ann, Bob und siebzehn weitere Freunde spielen gerade im Garten und warten dort auf dich");
    _game.Pass(1);
    _game.CheckScreen("note");

    Game::GetService<ISystemAlertsService>()->ShowAlertMessage("Keine Verbindung zum Spielserver möglich",
        "Wir haben die Verbindung zum Spielserver verloren. Bitte überprüfe deine Internetverbindung, warte einen kurzen "
        "Augenblick und versuche es danach noch einmal. Dein Spielstand ist gespeichert.",
        "Verbindung wiederherstellen");
    _game.Pass(1);
    _game.CheckScreen("long-alert");

    Game::GetService<IReloadScreenService>()->GetReloadScreenController()->Show();
    _game.CheckScreen("reload");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
