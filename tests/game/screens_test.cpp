// Every screen, where people see it: nothing is cut off. With PICTURES=1 each is drawn into build/pictures for a look.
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
#include "protocol/cmdDataLogin.pb.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/json.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/system/files.h"
#include "stage/widgets/button.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Names the buttons that neither click nor move under a finger, and that analytics never hear of.
void ListSilentButtons(const stage::Json& object, const std::string& file, std::vector<std::string>& silent) {
    if (const auto button = object.find("Button"); button != object.end() && button->value("_look", "") != "None")
        silent.push_back(file + ": " + object.value("name", "its root"));
    if (const auto children = object.find("children"); children != object.end())
        for (const auto& child : *children) ListSilentButtons(child, file, silent);
    if (const auto overrides = object.find("overrides"); overrides != object.end())
        for (const auto& part : *overrides) ListSilentButtons(part, file, silent);
}

// Each alone, and with empty data. Parts are left out: they are seen where they belong.
void OpenEach(Game& game, const std::function<void(const stage::TypeInfo& view)>& look) {
    const auto popups = Game::GetService<IPopupService>();
    popups->ChangeBlockState(false);
    for (const ScreenRegistry::Screen& screen : ScreenRegistry::All()) {
        if (dynamic_cast<ISubView*>(stage::Object::CreateDetached("Part")->Add(screen.View()))) continue;
        const std::string& name = screen.View().Name();
        SCOPED_TRACE(name);
        const auto controller = screen.MakeSample();
        Game::GetService<IControllerFactory>()->InjectDependencies(*controller);
        bool isAnswered = false;
        const auto answer = [&](const Result<>&) { isAnswered = true; };
        if (const auto popup = std::dynamic_pointer_cast<PopupControllerBase>(controller))
            popups->Show(popup, PopupDisplayMode::Regular, answer);
        else controller->Initialize(answer);
        game.WaitUntil([&] { return isAnswered; }, name);
        game.Pass(1);
        look(screen.View());
        controller->Dispose();
        game.Pass(0.5);
    }
}

class ScreensTest : public testing::Test {
protected:
    void AnswerSignInWith(void (pellavo::LoginResponse::*flag)(bool)) {
        pellavo::LoginResponse answer;
        answer.set_success(true);
        (answer.*flag)(true);
        _game.door.onSignIn = [body = answer.SerializeAsString()](
                                  const Doorman::Reply& reply) { reply({.body = body}); };
    }

    Game _game;
};

TEST_F(ScreensTest, TheWayIn) {
    _game.WaitFor("Guest");
    _game.Pass(1);
    _game.Look("sign-in");

    _game.Press("Facebook");
    _game.WaitFor("OldFriend");
    _game.Pass(1);
    _game.Look("sign-in-practice");
    _game.Press("Close");

    _game.door.onSignIn = [](const Doorman::Reply& reply) { reply({.status = 500}); };
    _game.Press("Guest");
    _game.WaitFor("DefaultSystemAlert");
    _game.Pass(1);
    _game.Look("sign-in-failed");
    _game.Press("Close");

    AnswerSignInWith(&pellavo::LoginResponse::set_maintenance);
    _game.Press("Guest");
    _game.WaitFor("UnderMaintenanceAlert");
    _game.Pass(1);
    _game.Look("maintenance");
    _game.Press("Close");

    AnswerSignInWith(&pellavo::LoginResponse::set_forceupdate);
    _game.Press("Guest");
    _game.WaitFor("Please update your game.");
    _game.Pass(1);
    _game.Look("update");
}

// What all others are made of.
TEST_F(ScreensTest, ThePartsAreWhole) {
    _game.WaitFor("Guest");
    _game.TakeErrors();
    const auto parts = stage::Get<stage::Assets>().Load<stage::Template>("ui/Parts");
    ASSERT_TRUE(parts);
    parts->Instantiate();
    _game.WaitFor("3 of 5");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(ScreensTest, TheConnection) {
    _game.WaitFor("Guest");
    _game.network->SetFaults({.shortestDelay = 0.3, .longestDelay = 0.3});
    _game.Press("Guest");
    _game.WaitFor("Shuffling");
    _game.Look("loading");
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    _game.Look("lobby");

    _game.network->StopListening("practice");
    _game.WaitFor("Reconnecting");
    _game.Pass(2);
    _game.Look("reconnecting");
    _game.WaitFor("DefaultSystemAlert");
    _game.Pass(1);
    _game.Look("connection-lost");
    _game.Press("Close");
    _game.Look("restart");
}

// Nobody adds a line for a new screen: each opens here.
TEST_F(ScreensTest, EveryScreenOpens) {
    // What is still on its way would come into the pictures.
    _game.EnterLobby(0.5);
    stage::Object& scene = stage::Get<stage::Scene>().Root();
    for (std::size_t i = 0; i < scene.ChildCount(); ++i)
        if (scene.Child(i)->FindInChildren<stage::Canvas>()) scene.Child(i)->Hide();
    OpenEach(_game, [this](const stage::TypeInfo& view) {
        _game.Look(view.Name());
        // Each of them would report the press.
        stage::Get<stage::Scene>().Root().ForEach([](stage::Object& object) {
            EXPECT_LE(object.FindAll<stage::Button>().size(), 1u) << "buttons on " << object.Path();
        });
    });
}

// Their files have gone while the game runs, all but the common parts: each is drawn plainly.
TEST(Screens, EachMayLoseItsFiles) {
    namespace fs = std::filesystem;
    const fs::path assets = fs::temp_directory_path() / ("pellavo-lost-assets-" + std::to_string(getpid()));
    fs::copy("assets", assets, fs::copy_options::recursive);
    Game game({}, assets);
    game.EnterLobby(0.5);
    for (const auto& entry : fs::directory_iterator(assets))
        if (entry.path().filename() != "plain" && entry.path().filename() != "ui") fs::remove_all(entry);
    OpenEach(game, [](const stage::TypeInfo&) {});
    fs::remove_all(assets);
}

// What only catches a press beside everything else has no look.
TEST(Templates, EveryButtonIsHeard) {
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

// Other languages take more room than English.
TEST_F(ScreensTest, WhatComesAtAnyTime) {
    _game.WaitFor("Guest");
    const auto waiting = Game::GetService<LoadingScreenService>()->CreateLoadingScreen(true);
    waiting->ShowLoadingScreen([] {});
    _game.Pass(2);
    _game.Look("waiting");
    waiting->HideLoadingScreen();

    const auto notes = Game::GetService<ToasterService>();
    notes->ShowToaster(
        "DefaultToaster", "Ann, Bob und siebzehn weitere Freunde spielen gerade im Garten und warten dort auf dich");
    _game.Pass(1);
    _game.Look("note");

    Game::GetService<ISystemAlertsService>()->ShowAlertMessage("Keine Verbindung zum Spielserver möglich",
        "Wir haben die Verbindung zum Spielserver verloren. Bitte überprüfe deine Internetverbindung, warte einen kurzen "
        "Augenblick und versuche es danach noch einmal. Dein Spielstand ist gespeichert.",
        "Verbindung wiederherstellen");
    _game.Pass(1);
    _game.Look("long-alert");

    Game::GetService<IReloadScreenService>()->GetReloadScreenController()->Show();
    _game.Look("reload");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
