// Runs the whole game in a test: without a window, on clocks that the test drives, and with a practice server in the
// same thread. Even hours of play take only a moment, and can be repeated exactly.
//
//     Game game;
//     game.Press("Guest");
//     game.WaitFor("WorldTour");
//     game.TakePicture("connected");
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <source_location>
#include <string>

#include <gtest/gtest.h>

#include "framework/core/client.h"
#include "framework/core/feature_resolver.h"
#include "game/inventory/item_type.h"
#include "game/session/state_ids.h"
#include "practice/server.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"
#include "stage/wire/memory_network.h"

namespace Engine {

class Promises;

// Passes the game's requests on to the practice server. A test can set onSignIn, onContent or onLetter to give its own
// answers to sign-ins, requests for content, or letters to support.
class ServerProxy final : public stage::wire::Service {
public:
    explicit ServerProxy(practice::Server& server) : _server(server) {}

    using Reply = std::function<void(stage::wire::Answer answer)>;
    std::function<void(Reply reply)> onSignIn, onContent, onLetter;

    void OnRequest(stage::wire::Request request, Reply reply) override {
        if (onSignIn && request.url == "/user/signin") return onSignIn(std::move(reply));
        if (onLetter && request.url == "/mail/support") return onLetter(std::move(reply));
        if (onContent && request.url.starts_with("/content/game")) return onContent(std::move(reply));
        _server.OnRequest(std::move(request), std::move(reply));
    }
    void OnSocket(std::string url, std::shared_ptr<stage::wire::WebSocket> socket) override {
        _server.OnSocket(std::move(url), std::move(socket));
    }
    void OnRestart() override { _server.OnRestart(); }

private:
    practice::Server& _server;
};

class Game {
public:
    // `prepare` runs before the first frame of each start. It sets up what should be different in this test.
    explicit Game(std::function<void(Game&)> prepare = {}, std::filesystem::path assets = "assets",
        practice::Options options = {.seed = 1});
    ~Game();

    // Closes the game and starts it again, perhaps with a link. The device keeps its files.
    void StartAgain(std::string link = {});
    // Kills the game: everything that it hasn't written yet is lost. Then the game starts again, on this device or on
    // another one.
    void Kill(int nextDevice = 0);
    void Pass(double seconds);

    // Whether the screen shows an object with this name, or a text that contains it. To look for a guide, pass the key
    // of its text, such as "guide.daub".
    bool Shows(const std::string& nameOrText) const;
    // Presses an object with this name, or a button with this text. If it can't be reached yet, waits until it can, and
    // has stopped moving. Throws after two minutes of the game's time, and says what covers it.
    void Press(const std::string& name);
    // Presses the object as soon as the game accepts another press. Throws immediately if something covers the object.
    void Press(const stage::Object& object);
    // Presses the object without waiting. Returns false if nothing has this name, if something else covers it, or if
    // the game would ignore the press because it follows another one too quickly.
    bool TryPress(const std::string& name);
    bool TryPress(const stage::Object& object);
    // Taps the place of the last press again, even if something else is there now.
    void TapSamePlaceAgain() { Touch(_lastPlace); }
    // Presses the object, and keeps tapping at the same place for about twelve seconds, like an impatient player.
    void TapRepeatedly(const std::string& name);
    // Touches the point `from`, and moves the finger up by this many pixels, or down if `up` is negative.
    void Swipe(stage::Vector2 from, float up);
    // Presses a key. The device's back button is Escape.
    void PressKey(stage::Key key);
    // Whether a press would reach the object now. False if something covers it, or if the game would ignore the press
    // because it follows another one too quickly.
    bool CanPress(const stage::Object& object) const;
    // Waits until the screen shows this object or text. Throws after two minutes of the game's time, and says what the
    // screen shows instead.
    void WaitFor(const std::string& nameOrText);
    void WaitUntil(const std::function<bool()>& isTrue, const std::string& what);

    // Signs in as a guest, and waits in the lobby for this many seconds.
    void EnterLobby(double seconds = 0);

    // Saves a screenshot as build/pictures/<name>.png.
    void TakePicture(const std::string& name) const;
    // Checks the screen in the sizes of phones, tablets and a desktop. Fails if a text doesn't fit, if two texts are
    // written across each other, if a reward's icon sticks out, or if a "Close" button is covered. With PICTURES=1,
    // saves a screenshot in each size.
    void CheckScreen(const std::string& name, std::source_location place = std::source_location::current());
    // Like CheckScreen, but returns the faults instead of failing, for tests that allow some of them.
    [[nodiscard]] std::vector<std::string> CheckAllSizes(const std::string& name);
    // Checks the screen in a single size, which it keeps afterwards. Returns the faults.
    [[nodiscard]] std::vector<std::string> CheckSize(
        const std::string& name, const std::string& device, int width, int height);
    // Returns all visible texts, in the order of the scene's objects.
    std::string ReadScreen() const;

    // OnServer returns the player's data on the practice server. Held returns how many items of this type the player
    // has in the game, without rewards that are still on their way to a counter.
    practice::Player& OnServer();
    static std::int64_t Held(ItemType type);

    // Returns the errors, exceptions and warnings in the log since the last call.
    std::vector<std::string> TakeErrors() { return std::exchange(_errors, {}); }

    template <class T>
    static std::shared_ptr<T> GetService() {
        return Client::BaseInstance()->GetServiceResolver()->template Require<T>();
    }
    template <class T>
    static std::shared_ptr<T> GetFeature() {
        return GetService<FeatureResolver>()->template Require<T>();
    }

    // Takes longer frames while nothing moves, to save time.
    bool skipsIdleFrames = false;
    // Called after each frame. It can throw an exception to interrupt the test while it waits.
    std::function<void()> afterFrame;

    // Called when a button charges or grants anything other than what it shows, such as another price. If the function
    // is empty, the test fails.
    std::function<void(const std::string& what)> onBrokenPromise;

    const std::uint64_t seed;
    practice::Server server;
    ServerProxy proxy{server};
    const std::shared_ptr<stage::wire::MemoryNetwork> network = std::make_shared<stage::wire::MemoryNetwork>(seed);

private:
    void Start(std::string link = {});
    void Stop();
    void RunFrame(double seconds);
    std::filesystem::path DeviceFolder() const;
    void Touch(stage::Vector2 place);
    const stage::Object* FindPressable(const std::string& name) const;
    std::string WhyNotPressed(const std::string& name) const;
    bool BecomesTrue(const std::function<bool()>& isTrue);
    [[noreturn]] void Fail(const std::string& what) const;
    double FrameSeconds() const;
    std::string ReadLatestErrors() const;

    const std::function<void(Game&)> _prepare;
    const std::filesystem::path _assets, _data;
    std::uint64_t _starts = 0;
    int _device = 0;
    std::set<int> _usedDevices;
    // How long the game ran before its latest start, in seconds.
    double _earlierStarts = 0;
    double _lastPress = 0;
    stage::Vector2 _lastPlace;
    std::optional<stage::Stage> _stage;
    stage::Subscriptions _subscriptions;
    std::shared_ptr<Promises> _promises;
    std::vector<std::string> _errors;
};

// Whether the game is in this state. False while it restarts.
bool IsIn(StateId state);

}  // namespace Engine
