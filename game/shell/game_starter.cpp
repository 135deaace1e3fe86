#include "game/shell/game_starter.h"

#include "framework/assets/asset_paths.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/net/proto_serializer.h"
#include "game/shell/game_client.h"
#include "protocol/bundleManifestModel.pb.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/system/digest.h"

namespace Engine {

STAGE_REGISTER(GameStarter);

GameStarter::GameStarter() = default;
GameStarter::~GameStarter() = default;

void GameStarter::OnWake() {
    if (Client::BaseInstance()) {
        stage::LogError("Client singleton already exists - destroying duplicate!");
        return GetObject().Destroy();
    }
    GetObject().SetPersistent(true);
    // End the client between two frames: any service may request a restart in the middle of its work. Replace the scene
    // before the next frame, too, because the objects of the old scene look for services in every frame.
    const auto restart = [self = stage::Ref<GameStarter>(this)] {
        stage::Get<stage::Loop>().BetweenFrames(stage::InAnyCase([self] {
            self->_client.reset();
            self->GetObject().Destroy();
        }));
        stage::Get<stage::Scene>().Load(stage::Get<stage::Assets>().Load<stage::Template>("scenes/first"));
    };
    RunOrShowError([&] { _client = std::make_unique<GameClient>(restart); });
    // Prepare what the client will need soon: the paths of all assets, and the large tables that are needed for hashes
    // and for logging.
    stage::Get<AssetPaths>();
    stage::Get<stage::Loop>().InBackground([] { stage::Md5(""); });
    stage::Get<stage::Loop>().InBackground([] { LogText(messages::BundleManifestModel()); });
    const auto start = [self = stage::Ref<GameStarter>(this)] {
        if (!self || !self->_client || stage::Get<stage::Loop>().IsQuitting()) return;
        self->RunOrShowError([&] {
            self->_client->Start();
            self->CleanUpLogo();
        });
    };
    stage::Get<BootstrapLoader>().Ready([start] {
        // Draw a frame before the client starts, so that the player sees the first scene immediately.
        if (stage::Get<stage::Clock>().FrameCount() > 0) start();
        else stage::Get<stage::Loop>().BetweenFrames(stage::InAnyCase(start));
    });
}

void GameStarter::RunOrShowError(const std::function<void()>& step) {
    try {
        step();
    } catch (...) {
        stage::LogCurrentException("[Client] the game can't start");
        if (_startError) _startError->GetObject().Show();
    }
}

void GameStarter::OnDestroy() { _client.reset(); }

void GameStarter::CleanUpLogo() {
    if (!_image) return;
    std::exchange(_image, nullptr)->GetObject().Parent()->Destroy();
    stage::Get<stage::Assets>().UnloadUnused();
}

}  // namespace Engine
