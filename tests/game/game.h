// The whole game as a player has it, but without a window, on driven clocks, and with a practice server in the same
// thread. An evening takes a moment, and repeats exactly.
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

// The practice server, with somebody at its door who may answer sign-ins or letters in its place, or hand out content.
class Doorman final : public stage::wire::Service {
public:
    explicit Doorman(practice::Server& server) : _server(server) {}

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
    // `prepare` runs before the first frame of each start, for whatever shall be different this time.
    explicit Game(std::function<void(Game&)> prepare = {}, std::filesystem::path assets = "assets",
        practice::Options options = {.seed = 1});
    ~Game();

    // The player closes the game and starts it again, perhaps by a link. The device keeps what it knows.
    void StartAgain(std::string link = {});
    // Its process is killed: whatever it had not written by now is lost. Then somebody plays on, by this device or
    // another.
    void Kill(int nextDevice = 0);
    void Pass(double seconds);

    // An object as its template names it, or a part of what the player reads. Guides go by their key, "guide.daub".
    bool Shows(const std::string& nameOrText) const;
    // By its name, or what a button says. As a finger does, as soon as it can be reached and stands still. Throws after
    // two minutes of the game's time, and says what lies over it.
    void Press(const std::string& name);
    void Press(const stage::Object& object);
    // Now. False when there is nothing of this name, or something else lies over it.
    bool TryPress(const std::string& name);
    bool TryPress(const stage::Object& object);
    // Once more where he has pressed last, whatever lies there now.
    void TapThereAgain() { Touch(_lastPlace); }
    // Presses it, and goes on tapping at its place for ten seconds, as whoever is impatient.
    void TapOn(const std::string& name);
    // A finger that touches there, and moves so many points up; down when they are negative.
    void Swipe(stage::Vector2 from, float up);
    // A key of the keyboard, or of the device: back is Escape.
    void Strike(stage::Key key);
    // Whether a finger would reach it.
    bool CanPress(const stage::Object& object) const;
    // Throws after two minutes of the game's time, and says what the screen shows instead.
    void WaitFor(const std::string& nameOrText);
    void WaitUntil(const std::function<bool()>& isTrue, const std::string& what);

    // As a guest, who then looks at it for so many seconds.
    void EnterLobby(double seconds = 0);

    // build/pictures/<name>.png
    void TakePicture(const std::string& name) const;
    // On a phone and a tablet held either way, and a desktop: fails where a text finds no room, or a prize runs over
    // the edge of what it stands on. With PICTURES=1 it takes a picture of each.
    void Look(const std::string& name, std::source_location place = std::source_location::current());
    // For whoever excuses some of those texts.
    [[nodiscard]] std::vector<std::string> LookAtAllSizes(const std::string& name);
    // The same in one more size, which the screen keeps.
    [[nodiscard]] std::vector<std::string> LookAtSize(
        const std::string& name, const std::string& device, int width, int height);
    // All that can be read, from top to bottom.
    std::string ReadScreen() const;

    // The player himself, as the practice server knows him; and how much he owns, as his top bar shows it.
    practice::Player& OnServer();
    static std::int64_t Held(ItemType type);

    // Errors, exceptions and warnings since the last call.
    std::vector<std::string> TakeErrors() { return std::exchange(_errors, {}); }

    template <class T>
    static std::shared_ptr<T> GetService() {
        return Client::BaseInstance()->GetServiceResolver()->template Require<T>();
    }
    template <class T>
    static std::shared_ptr<T> GetFeature() {
        return GetService<FeatureResolver>()->template Require<T>();
    }

    // Longer frames wherever nothing moves: an evening need not look smooth.
    bool isHasty = false;
    // What this throws ends whatever the test is doing.
    std::function<void()> afterFrame;

    const std::uint64_t seed;
    practice::Server server;
    Doorman door{server};
    const std::shared_ptr<stage::wire::MemoryNetwork> network = std::make_shared<stage::wire::MemoryNetwork>(seed);

private:
    void Start(std::string link = {});
    void Stop();
    void RunFrame(double seconds);
    std::filesystem::path DeviceFolder() const;
    void Touch(stage::Vector2 place);
    const stage::Object* FindPressable(const std::string& name) const;
    std::string WhyNotPressed(const std::string& name) const;
    bool ComesTrue(const std::function<bool()>& isTrue);
    [[noreturn]] void Fail(const std::string& what) const;
    double FrameSeconds() const;
    std::string ReadLatestErrors() const;

    const std::function<void(Game&)> _prepare;
    const std::filesystem::path _assets, _data;
    std::uint64_t _starts = 0;
    int _device = 0;
    std::set<int> _usedDevices;
    // Seconds.
    double _earlierStarts = 0;
    double _lastPress = 0;
    stage::Vector2 _lastPlace;
    std::optional<stage::Stage> _stage;
    stage::Subscriptions _subscriptions;
    std::vector<std::string> _errors;
};

// Which of its large states the game is in. None while it restarts.
bool IsIn(StateId state);

}  // namespace Engine
