// The whole game without a window, and a practice server in the same thread. A test presses what a player would press.
#pragma once

#include <gtest/gtest.h>

#include "framework/core/client.h"
#include "framework/core/feature_resolver.h"
#include "framework/net/bootstrap_loader.h"
#include "practice/server.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/scene/scene.h"
#include "stage/screen/text.h"
#include "stage/widgets/pointer.h"
#include "stage/wire/memory_network.h"

namespace Engine {

// The practice server, with somebody at its door who may answer sign-ins in its place.
class Doorman final : public stage::wire::Service {
public:
    // The members follow from this reference: the server must outlive the Doorman. GameTest
    // ensures that by declaring _server before _door.
    explicit Doorman(practice::Server& server) : _server(server) {}

    using Reply = std::function<void(stage::wire::Answer answer)>;
    std::function<void(Reply reply)> onSignIn;

    void OnRequest(stage::wire::Request request, Reply reply) override {
        const bool isSignIn = request.url == "/user/signin";
        // The reply is moved in just one of the two branches, so whoever answers is its owner.
        // While onSignIn is empty, sign-ins go to the server like all other requests.
        isSignIn && onSignIn ? onSignIn(std::move(reply)) : _server.OnRequest(std::move(request), std::move(reply));
    }
    void OnSocket(std::string url, std::shared_ptr<stage::wire::WebSocket> socket) override {
        _server.OnSocket(std::move(url), std::move(socket));
    }
    void OnRestart() override { _server.OnRestart(); }

private:
    practice::Server& _server;
};

class GameTest : public testing::Test {
protected:
    // The members are ready before this body runs, so stage::Get already finds the stage. The
    // network has to be in place before StartGame.
    GameTest() {
        stage::Get<stage::Network>().Use(_network);
        _network->Listen("practice", _door);
        // The server has no thread of its own. It moves on only when the loop runs a step, and it
        // gets its time from the stage's clock.
        _serverFrame = stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] {
            _server.Poll(stage::Get<stage::Clock>().RealTime());
        });
        // Both addresses name the host "practice", under which the network listens for the door
        // above.
        stage::Get<Foundation::BootstrapLoader>().SetShippedDocument(
            R"({"payload": {"development": {"login": "http://practice", "assets": "http://practice"}}})");
    }

    void StartGame() {
        stage::Get<stage::Scene>().Load(stage::Get<stage::Assets>().Load<stage::Template>("scenes/first"));
    }

    // Time passes in whole slices of 0.05 seconds, rounded up: Step(0.12) runs three slices, so
    // 0.15 seconds. Zero or less runs none.
    void Step(double seconds) {
        for (; seconds > 0; seconds -= 0.05) stage::Get<stage::Loop>().Step(0.05);
    }
    // False when it takes longer than a player would wait.
    bool WaitUntil(const std::function<bool()>& condition, double seconds = 60) {
        // The condition is checked before each slice and once more at the end. On success it
        // therefore runs twice in a row, and should have no side effects.
        for (; seconds > 0 && !condition(); seconds -= 0.05) Step(0.05);
        return condition();
    }

    // Part of a label is enough, and labels under an inactive object don't count.
    static bool Shows(std::string_view text) {
        for (const stage::Text* label : stage::Get<stage::Scene>().Root().FindAllInChildren<stage::Text>())
            if (label->GetObject().IsActiveInHierarchy() && label->GetText().find(text) != std::string::npos) return true;
        return false;
    }
    // By the object's name. False when there is nothing of the kind that a finger could reach.
    static bool Press(std::string_view name) {
        stage::Object* const object = stage::Get<stage::Scene>().Find(name);
        return object && stage::Get<stage::Pointers>().Click(*object);
    }

    template <class T>
    static std::shared_ptr<T> Feature() {
        return Foundation::Client::BaseInstance()->GetServiceResolver()->Require<Foundation::FeatureResolver>()->Require<T>();
    }
    template <class T>
    static std::shared_ptr<T> Service() {
        return Foundation::Client::BaseInstance()->GetServiceResolver()->Require<T>();
    }

    stage::Stage _stage{{.drivenClocks = true}};
    const std::shared_ptr<stage::wire::MemoryNetwork> _network = std::make_shared<stage::wire::MemoryNetwork>();
    practice::Server _server{{.seed = 1}};
    Doorman _door{_server};
    // Declared last, so it is destroyed first, while the server that its callback polls still
    // exists.
    stage::Subscription _serverFrame;
};

}  // namespace Engine
