// A component in the first scene. It starts the client, and ends it.
#pragma once

#include <functional>
#include <memory>

#include "stage/scene/component.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class GameClient;

class GameStarter final : public stage::Component {
public:
    GameStarter();
    ~GameStarter() override;

    void OnWake() override;
    void OnDestroy() override;

private:
    // Runs the step. If it throws, tells the player that the game can't start.
    void RunOrShowError(const std::function<void()>& step);
    void CleanUpLogo();

    // The image that is shown until the loading screen appears.
    stage::Ref<stage::Image> _image;
    // The message for an installation that is too damaged to show any other.
    stage::Ref<stage::Text> _startError;
    std::unique_ptr<GameClient> _client;

    STAGE_DESCRIBE(GameStarter, (stage::Component), _image, _startError)
};

}  // namespace Engine
