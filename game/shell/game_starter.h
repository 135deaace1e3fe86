// The boot object: stands in the first scene, starts the client there, and ends with it.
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
    // What throws leaves the player with a message instead of a backdrop for ever.
    void TryOrTell(const std::function<void()>& step);
    void CleanUpLogo();

    // What the player sees until the loading screen stands.
    stage::Ref<stage::Image> _image;
    // What he reads when the install is so damaged that nothing else can tell him.
    stage::Ref<stage::Text> _trouble;
    std::unique_ptr<GameClient> _client;

    STAGE_DESCRIBE(GameStarter, (stage::Component), _image, _trouble)
};

}  // namespace Engine
