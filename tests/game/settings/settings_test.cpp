// The settings, maintenance and update messages, and analytics.
#include <nlohmann/json.hpp>

#include "framework/core/action_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/sound_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/recovery/pending_maintenance_feature.h"
#include "game/room/room_screen_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_data.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/login_feature.h"
#include "game/settings/settings_feature.h"
#include "practice/features/mail.h"
#include "practice/features/maintenance.h"
#include "practice/features/reports.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/system/device.h"
#include "stage/system/preferences.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Choices are made through the buttons, then read back from the services and features, and read
// again after each restart. A choice that changed only the screen, or only the running game, would
// fail.
TEST(SettingsTest, ChangesApplyImmediatelyAndPersist) {
    Game game;
    game.EnterLobby(2);
    game.Press("Settings");
    game.WaitFor("FullScreen");
    game.Pass(1);
    game.CheckScreen("settings");
    // CompareWithScreen takes pairs of an object's path and its expected content. An empty result
    // means that they all match; otherwise the returned text appears in the failure.
    EXPECT_EQ(CompareWithScreen({{"Account/SignIn", "button-white"}, {"Account/SignOut", ""},
                  {"Account/Sharing", "off"}, {"Mobile/ManyCards", "on"}}),
        "");
    // The space after the number matters: without it, the id 12 would also match a screen that
    // shows "User: 123".
    EXPECT_TRUE(TextAt("Account/UserId")
                    .starts_with("User: " + std::to_string(Game::GetFeature<LoginFeature>()->UserId()) + " "));
    // Each button is pressed once, so each choice ends up opposite to its default. "Effects" is
    // left out on purpose of the comparison below, which expects sounds to be still on.
    for (const char* const choice :
        {"Music", "Voice", "Gender", "Notes", "ManyCards", "Cars", "BrightRooms", "FullScreen"})
        game.Press(choice);
    // The game must ignore the second press of a double tap, and stay in full screen.
    game.TryPress("FullScreen");
    EXPECT_EQ(CompareWithScreen({{"FullScreen/Fill/Object", ""}}), "") << "the button must offer only to leave it";
    EXPECT_TRUE(game.Shows("Leave"));
    // Every volume has its own "Less" button, so the search must first find "MusicVolume" and then
    // look inside it. One press takes the volume from 1.0 to 0.9, which the screen shows as 90%.
    game.Press(*stage::Get<stage::Scene>().Root().Descendant("MusicVolume")->Descendant("Less"));
    EXPECT_FLOAT_EQ(Game::GetService<SoundService>()->MusicUserModifier(), 0.9f);
    EXPECT_TRUE(game.Shows("90%"));
    // The services and features are looked up on every call and the values are copied into the
    // tuple. The same function can therefore be called after a restart, without holding on to
    // objects from before it.
    const auto choices = [] {
        const AudioSwitchSettings sound = Game::GetService<SoundService>()->GetAudioSwitchSettings();
        const auto settings = Game::GetFeature<SettingsFeature>();
        return std::tuple(sound.IsMusicOn, sound.IsSoundOn, sound.IsVoiceMale, settings->IsBuddyNotificationsEnabled(),
            settings->IsOneRowOn(), settings->IsDriveByOn(), Game::GetFeature<RoomScreenFeature>()->ChosenRoomTheme());
    };
    // The button "Notes" has switched notifications about friends on, because they are off by default.
    const std::tuple chosen(false, true, false, true, false, false, std::string("Light"));
    // In the order of the tuple: music is off, sounds are still on, the voice is no longer male,
    // notifications are on, one row is on, cars are off and the theme is "Light". Note that
    // IsOneRowOn is the opposite of "ManyCards": switching many cards off switches one row on.
    EXPECT_EQ(choices(), chosen);
    // The button "Notes" switches notifications off, and then on again.
    for (const bool isOn : {false, true}) {
        // Off comes first, because a toaster from the pass with notifications on could still be
        // visible and spoil the check for its absence. Two presses also bring the choice back to
        // on, as the comparison after the restart expects.
        game.Press("Notes");
        Game::GetService<ToasterService>()->ShowToaster("DefaultToaster", "Ann is online");
        game.Pass(1);
        EXPECT_EQ(game.Shows("Ann is online"), isOn);
    }
    game.StartAgain();
    game.WaitFor("WorldTour");
    EXPECT_EQ(choices(), chosen);

    game.Press("Settings");
    game.Pass(1);
    // The screen must show the stored choices too, not only the services. The voice switch is
    // missing from the tuple above, so this is where its stored value is checked.
    EXPECT_EQ(CompareWithScreen({{"Object/Music", "off"}, {"Object/Effects", "on"}, {"Object/Voice", "off"},
                  {"Sound/Gender", "off"}, {"Mobile/Notes", "on"}, {"Mobile/ManyCards", "off"}, {"Game/Cars", "off"},
                  {"Game/BrightRooms", "on"}, {"MusicVolume/Value", "90%"}, {"EffectsVolume/Value", "100%"}}),
        "");
    // The voice was switched off before the restart. This press switches it on again, so that the
    // press in the loop further down can switch it off.
    game.Press("Voice");
    game.Pass(1);
    // This pointer is fetched after the first restart and used only until the second one. After
    // that, the service must be looked up again.
    const auto sounds = Game::GetService<SoundService>();
    game.Press("Music");
    EXPECT_TRUE(sounds->GetAudioSwitchSettings().IsMusicOn);
    // The first element names std::pair so that the type of the list can be deduced; the second
    // one is then converted to it. The number is how often "Less" is pressed.
    for (const auto& [volume, less] : {std::pair("EffectsVolume", 1), {"VoiceVolume", 2}})
        for (int press = 0; press < less; ++press)
            game.Press(*stage::Get<stage::Scene>().Root().Descendant(volume)->Descendant("Less"));
    // One step gives 1.0 - 0.1 = 0.9 and two steps give 0.8. Neither is exact in binary, so the
    // comparison has to allow for rounding.
    EXPECT_FLOAT_EQ(sounds->SfxUserModifier(), 0.9f);
    EXPECT_FLOAT_EQ(sounds->VoiceUserModifier(), 0.8f);
    EXPECT_EQ(CompareWithScreen({{"EffectsVolume/Value", "90%"}, {"VoiceVolume/Value", "80%"}}), "");
    for (const char* const choice : {"Effects", "Voice"}) {
        game.Press(choice);
        EXPECT_EQ(sounds->GetAudioSwitchSettings().IsSoundOn, false) << choice;
        // After "Effects" is pressed the voice must still be on, and after "Voice" it must be off:
        // the two switches are independent. The string_view makes this a comparison of the text,
        // not of the pointers.
        EXPECT_EQ(sounds->GetAudioSwitchSettings().IsVoiceOn, choice == std::string_view("Effects")) << choice;
    }
    game.Press("Notes");
    // This value can't be reached from 0.9 in steps of 0.1, so finding it after the restart shows
    // that this very call was stored. It is exact in binary, which is why it can be compared below
    // without a tolerance.
    sounds->ChangeSfxVolume(0.25f);
    game.Press("Close");
    game.Pass(1);
    game.Kill();
    game.WaitFor("WorldTour");
    EXPECT_EQ(Game::GetService<SoundService>()->SfxUserModifier(), 0.25f);
    Game::GetService<ToasterService>()->ShowToaster("DefaultToaster", "Ann is online");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("Ann is online")) << "notifications must stay off after a restart";

    // Players with a high loyalty status get premium support.
    Game::GetFeature<LoyaltyFeature>()->StatusPoints = 1'000'000;
    game.Press("Settings");
    game.WaitFor("VIP Support");
    // The button still offers to leave, so the choice of full screen has outlived both restarts.
    EXPECT_TRUE(game.Shows("Leave"));
    // Each value was stored at a different time: the music volume before the first restart, the
    // voice volume before the second, and the volume of effects by a direct call instead of a
    // button.
    EXPECT_EQ(
        CompareWithScreen({{"MusicVolume/Value", "90%"}, {"EffectsVolume/Value", "25%"}, {"VoiceVolume/Value", "80%"}}),
        "");
    game.Press("Support");
    game.WaitFor("Story");
    // The greeting for premium support replaces the usual one, so the usual text must be empty.
    EXPECT_EQ(CompareWithScreen({{"Paper/Usual", ""}}), "");
    EXPECT_TRUE(TextAt("Paper/Vip").starts_with("Your message comes first."));
}

// The text, address and topic of a message must survive closing the form, a failed attempt to send
// and a restart. They may disappear only once the server has confirmed the message.
TEST(SettingsTest, UnsentSupportMessageIsKept) {
    Game game;
    game.EnterLobby(2);
    // Sending an empty message must be refused with a request for a description. The next loop
    // closes that alert, chooses a topic and puts the cursor into "Story", where the text is then
    // typed.
    for (const char* const button : {"Settings", "Support", "Send"}) game.Press(button);
    game.WaitFor("Please provide a description");
    for (const char* const button : {"OKAY", "About", "Something I bought", "Story"}) game.Press(button);
    stage::Get<stage::Input>().FeedText("My lantern is crooked.");
    game.Pass(0.1);
    game.Press("Address");
    stage::Get<stage::Input>().FeedText("ada@pellavo.example");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Paper/Usual", "What can we do for you?"}, {"Paper/Who", "Guest"},
                  {"About/Chosen", "Something I bought"}}),
        "");
    game.PressKey(stage::Key::Escape);
    // The form must be gone before "Support" is pressed again, so that the text is read from a
    // newly opened form and not from the old one.
    game.WaitUntil([&] { return !game.Shows("Story"); }, "the settings to appear");
    game.Press("Support");
    game.WaitFor("My lantern is crooked.");
    EXPECT_TRUE(game.Shows("ada@pellavo.example")) << "support needs the player's address to answer";
    // The request is lost to make sending fail. The note appears within a second all the same, and
    // the alert about the failure follows later and has to replace it.
    game.network->SetFaults({.lostRequests = 1});
    game.Press("Send");
    game.Pass(1);
    EXPECT_TRUE(game.Shows("Your message is on its way.")) << "the player must not wait for the answer";
    game.WaitFor("DefaultSystemAlert");
    game.network->SetFaults({});
    game.Pass(1);
    EXPECT_FALSE(game.Shows("Your message is on its way.")) << "the note must not cover the alert about the failure";
    // Restart the game, as after a long time without a connection. The message to support must still be there.
    Client::RestartApplication("a lost line");
    for (const char* const button : {"Settings", "Support"}) game.Press(button);
    game.WaitFor("My lantern is crooked.");
    EXPECT_TRUE(game.Shows("Something I bought")) << "the chosen topic must be kept";
    // Some support servers confirm a message with a different text.
    game.proxy.onLetter = [](const auto& reply) { reply({.body = "OK"}); };
    // This time the server answers, so "Support" must open an empty form. The body "OK" set above
    // also shows that success doesn't depend on one exact text.
    for (const char* const button : {"Send", "Ok", "Support"}) game.Press(button);
    game.WaitFor("Story");
    EXPECT_FALSE(game.Shows("My lantern is crooked."));
}

// The answer to the first message arrives while a second one is already written. It may clear only
// the message that it confirms, not whatever the form holds at that moment.
TEST(SettingsTest, NewSupportMessageSurvivesTheLastAnswer) {
    Game game;
    game.EnterLobby(2);
    ServerProxy::Reply answer;
    // The reply is stored instead of called, so the first message stays unanswered until the test
    // calls it. The letter must have reached the server by then, or there would be nothing to
    // call.
    game.proxy.onLetter = [&](const ServerProxy::Reply& reply) { answer = reply; };
    game.Press("Settings");
    const auto write = [&](const char* words) {
        for (const char* const button : {"Support", "Story"}) game.Press(button);
        stage::Get<stage::Input>().FeedText(words);
        game.Pass(0.1);
    };
    write("My lantern is crooked.");
    for (const char* const button : {"Send", "Ok"}) game.Press(button);
    write("My car squeaks.");
    answer({.body = "OK"});
    game.Pass(1);
    // Closing and reopening the form shows that the second text was really kept, and wasn't just
    // left standing in the open form.
    game.PressKey(stage::Key::Escape);
    game.WaitUntil([&] { return !game.Shows("Story"); }, "the settings to appear");
    game.Press("Support");
    game.WaitFor("My car squeaks.");
}

// A player who doesn't like the game can say why. The others rate it, and aren't asked again.
TEST(SettingsTest, OpinionIsAskedUntilTheGameIsRated) {
    Game game;
    game.EnterLobby(2);
    std::string story;
    game.proxy.onLetter = [&](const ServerProxy::Reply& reply) {
        // The text is appended, not assigned, so that a message sent twice would give "sentsent"
        // and fail the comparison below.
        story += "sent";
        reply({.body = "OK"});
    };
    const auto ask = [&] {
        // The server opens the popup each time, so it is the game that decides whether to show the
        // question. The result is false when the question hasn't appeared after the wait.
        practice::OpenFeaturePopup(game.OnServer(), "rateUsPopup");
        game.Pass(2);
        return game.Shows("Do you like it here?");
    };
    EXPECT_TRUE(ask());
    game.Press("No");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "What's missing?"}}), "");
    game.Press("Words");
    stage::Get<stage::Input>().FeedText("Too few lanterns.");
    game.Pass(0.1);
    game.Press("Submit");
    game.Pass(1);
    EXPECT_EQ(story, "sent");
    EXPECT_EQ(CompareWithScreen({{"Paper/Thanks", "That helps us more than applause, Guest."}}), "");
    game.Press("Ok");
    game.Pass(1);
    // A complaint doesn't count as a rating, so the question must come back.
    EXPECT_TRUE(ask());
    game.Press("Yes");
    game.Pass(1);
    EXPECT_FALSE(ask());
    // The first refusal to ask could come from memory alone. The restart shows that the rating was
    // stored.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(2);
    EXPECT_FALSE(ask());
}

TEST(SettingsTest, SettingsScrollOnAnUprightPhone) {
    Game game;
    game.EnterLobby(2);
    // The size changes before the settings open, so they are laid out for the narrow screen from
    // the start.
    stage::Get<stage::Surface>().Resize(1080, 2340);
    game.Press("Settings");
    for (const char* const choice : {"Gender", "ManyCards"}) game.Press(choice);
    // The swipe starts at x = 540, the middle of a screen 1080 wide. It brings "HomePage", further
    // along the list, within reach.
    game.Swipe({540, 900}, 600);
    // Wait until the list stands still: a touch would only stop it.
    game.Pass(2);
    std::string opened;
    const auto listening =
        stage::Get<stage::Device>().OnAddressOpened.Subscribe([&](const std::string& address) { opened = address; });
    game.Press("HomePage");
    // Only the end of the address is compared, so the test doesn't depend on the server's name.
    EXPECT_TRUE(opened.ends_with("/home")) << opened;
}

TEST(SettingsTest, RoomSettingsApplyAndLeadToTheLobby) {
    Game game;
    game.EnterLobby(2);
    const auto openSettings = [&] {
        game.Press("Play");
        game.WaitFor("Buy 1");
        game.Press("Settings");
        game.WaitFor("ToLobby");
        game.Pass(1);
    };
    openSettings();
    // The color of the painting stands for the light in the room. It is read as a copy, so the
    // value taken before the press stays unchanged for the comparison.
    const auto light = [] {
        return stage::Get<stage::Scene>().Root().Descendant("Painting")->Find<stage::Image>()->GetColor();
    };
    const stage::Color before = light();
    game.Press("BrightRooms");
    game.Pass(0.5);
    EXPECT_GT(light().g, before.g);
    // No cards have been bought yet, so the button leads straight to the lobby without a question.
    game.Press("ToLobby");
    game.WaitFor("WorldTour");
    game.Pass(2);

    // During a round, the button that leads to the lobby first asks the player whether to give up the round.
    openSettings();
    game.Press("Close");
    game.Press("Buy 1");
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PreGame; },
        "the bought cards");
    // The settings open before the round begins and stay open while it starts. The button must
    // therefore go by the state at the moment of the press, not by the state when the settings
    // were opened.
    game.Press("Settings");
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    game.Press("ToLobby");
    game.WaitFor("Stay");
    game.Pass(1);
    // The question must take the place of the settings, not lie on top of them.
    EXPECT_FALSE(game.Shows("ToLobby"));
    game.Press("Leave");
    game.WaitFor("WorldTour");
}

// Settings with an invalid value count as missing, whether the value is a text or a number.
TEST(SettingsTest, InvalidValuesAreIgnored) {
    for (const bool isText : {false, true}) {
        Game game([&](Game&) {
            // The preferences are filled in the function given to the new game, before the test
            // enters the lobby. Each pass starts its own game, so texts and numbers never mix.
            auto& preferences = stage::Get<stage::Preferences>();
            for (const char* const name : {"SoundEnabled", "MusicEnabled", "VoiceEnabled", "VoiceMale",
                     "musicUserVolume", "sfxUserVolume", "voiceUserVolume", "LastChosenRoomTheme", OneRowKey,
                     "enable_notifications", "buddy_notifications", "enable_share", "LastLoginMethod", "environment",
                     "reload_state", "reload_room_state", "reload_saga_state", "reload_player"})
                isText ? preferences.SetString(name, "\xff{") : preferences.SetInt(name, -777);
        });
        game.EnterLobby(2);
        game.Press("Settings");
        game.WaitFor("ToLobby");
        game.Press("ManyCards");
        game.Press("BrightRooms");
        game.Press("Close");
        game.Press("Play");
        game.WaitFor("Buy 1");
        // The steps above open the screens that use these choices. The only error tolerated is the
        // one about the environment's name; any other fails the test.
        for (const std::string& error : game.TakeErrors())
            EXPECT_NE(error.find("Failed to parse environmentName"), error.npos) << error;
    }
}

TEST(ConnectionTest, SlowConnectionIsShown) {
    Game game;
    game.EnterLobby(2);
    const auto look = [&](const char* const place) {
        // The sign must be absent at the start, or the wait below would succeed without the new
        // delay. The function ends by waiting until it disappears, which prepares the next place.
        EXPECT_FALSE(game.Shows("Waves")) << place;
        // With equal limits every delay is the same, so the sign doesn't depend on chance.
        game.network->SetFaults({.shortestDelay = 0.8, .longestDelay = 0.8});
        game.WaitFor("Waves");
        game.CheckScreen(std::string("slow-") + place);
        game.network->SetFaults({});
        game.WaitUntil([&] { return !game.Shows("Waves"); }, "the connection to recover");
    };
    look("lobby");
    game.Press("Play");
    game.WaitFor("Buy 4");
    look("room");
    // Checking the room has used up some time, so the test waits for a break with more than 5 left
    // on its timer, enough to buy cards before the round.
    game.WaitUntil([&] { return Game::GetFeature<RoomFeature>()->Data()->IntermissionTimer > 5; }, "the next break");
    game.Press("Buy 4");
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    game.Pass(2);
    look("round");
}

TEST(UpdateTest, OutdatedGameMustBeUpdated) {
    Game game({}, "assets", {.seed = 1, .demandsUpdate = true});
    game.Press("Guest");
    game.WaitFor("Please update your game.");
    game.Pass(1);
    std::string opened;
    const auto listening =
        stage::Get<stage::Device>().OnAddressOpened.Subscribe([&](const std::string& address) { opened = address; });
    game.Press("Close");
    EXPECT_NE(opened, "");
    // Opening the address must not let the player into the game: the demand for an update is still
    // there afterwards.
    game.Pass(5);
    EXPECT_TRUE(game.Shows("Application update needed"));
}

TEST(MaintenanceTest, PlayerIsWarnedAndCanReturnAfterwards) {
    Game game;
    game.EnterLobby(2);
    game.server.Part<practice::Maintenance>().Announce();
    game.WaitFor("PendingMaintenancePopup");
    game.Pass(1);
    game.CheckScreen("maintenance");
    // This is 118 seconds. The exact value depends on the time passed since the announcement, so
    // another wait above this line would change it.
    EXPECT_EQ(CompareWithScreen({{"TimeLeft/Time", "01m 58s"}}), "");
    auto& input = stage::Get<stage::Input>();
    input.FeedMouseMove({8, 300});
    // Button down and button up are separate steps with time between them, so that the game sees a
    // full press.
    for (const bool isDown : {true, false}) {
        input.FeedMouseButton(stage::MouseButton::Left, isDown);
        game.Pass(0.1);
    }
    game.WaitUntil([&] { return !game.Shows("PendingMaintenancePopup"); }, "the popup to close by a press beside it");
    // Announce the maintenance once more. The game shows a second popup only after a delay, and not at all once the
    // maintenance has begun.
    Game::GetFeature<PendingMaintenanceFeature>()->TryShowMaintenancePopup(120'000);
    // Of the 118 seconds shown above, at most 18 are left after this wait. The maintenance
    // therefore begins during the next wait.
    game.Pass(100);
    EXPECT_FALSE(game.Shows("PendingMaintenancePopup"));
    game.WaitUntil([&] { return game.server.Part<practice::Maintenance>().IsResting(); }, "the maintenance to begin");
    game.WaitFor("Connection lost");
    game.Press("Reconnect");
    game.WaitFor("UnderMaintenanceAlert");
    // "Close" is pressed only when the server is back, because it must then lead to the lobby.
    game.WaitUntil([&] { return !game.server.Part<practice::Maintenance>().IsResting(); }, "the maintenance to end");
    game.Press("Close");
    game.WaitFor("WorldTour");
}

// Every reported event has a line in assets/Analytics/events.json.
TEST(AnalyticsTest, EventsDescribeThePlayersActions) {
    Game game;
    game.EnterLobby(2);
    game.Press("Play");
    game.WaitFor("Buy 4");
    const auto room = Game::GetFeature<RoomFeature>();
    // The id is copied while the player is still in the room, for comparison with the reported
    // event after he has left.
    const std::string instance = room->Data()->InstanceId;
    // The player leaves before the bingo cards have arrived.
    game.server.DelayNext("purchase_cards", 2);
    game.Press("Buy 4");
    // The answer is delayed by 2, and the player leaves after 0.5, so the purchase is still open
    // when he goes. The long wait below lets the late answer and the reports arrive.
    game.Pass(0.5);
    room->LeaveRoom();
    game.WaitFor("WorldTour");
    game.Pass(30);
    for (const std::string& error : game.TakeErrors())
        EXPECT_EQ(error.find("There is no analytics config"), error.npos);

    std::map<std::string, nlohmann::json> events;
    std::map<std::string, std::vector<int>> statesReached;
    for (const std::string& text : game.server.Part<practice::Reports>().Events) {
        const auto event = nlohmann::json::parse(text);
        const std::string category = event.at("event_category");
        // The key joins name and category, as in "join_room intent". An event that repeats
        // replaces the earlier one, so the checks below see the last of each kind.
        events[event.at("event_name").get<std::string>() + " " + category] = event;
        if (event.contains("to")) statesReached[category].push_back(event.at("to"));
        EXPECT_TRUE(event.contains("app_seed")) << text;
    }
    // Every state that was intended must also have been reached, in the same order. Intended
    // states 1, 2 and a completed state 1 alone would differ.
    EXPECT_EQ(statesReached["completed"], statesReached["intent"]);
    for (const char* name :
        {"appLaunched complete", "app_start completed", "signin completed", "lobby_shown completed"})
        EXPECT_TRUE(events.contains(name)) << name;
    const nlohmann::json& lobby = events["lobby_shown completed"];
    // A missing field yields the default 0, which fails both this check and the one for coins.
    EXPECT_EQ(lobby.value("user_level", 0), 1);
    EXPECT_GT(lobby.value("coins", 0), 0);
    EXPECT_TRUE(lobby.contains("duration"));
    // Events must name the room and the number of cards that the player requests, not those of the last round.
    EXPECT_EQ(events["join_room intent"].value("room_id", 0), room->Data()->RoomId);
    EXPECT_EQ(events["join_room completed"].value("instance_id", ""), instance);
    EXPECT_EQ(events["purchase_cards intent"].value("card_count", 0), 4);
    EXPECT_TRUE(events["purchase_cards intent"].contains("catchup"));
    EXPECT_TRUE(events["purchase_cards completed"].contains("game_id"));
}

}  // namespace
}  // namespace Engine
