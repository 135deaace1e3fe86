#include "stage/core/stage.h"
#include "stage/motion/clip_player.h"
#include "stage/widgets/idle_animations.h"

namespace stage {

// Pauses a decorative clip when the player hasn't touched the screen for a while. The clip first plays to the end of
// its current loop.
class Decoration final : public Component {
public:
    void OnUpdate() override {
        auto* const player = Find<ClipPlayer>();
        if (!player || player->States().empty()) return;
        const float rounds = std::floor(player->States().front().NormalizedTime());
        const bool isNewRound = std::exchange(_rounds, rounds) != rounds;
        if (!Get<IdleAnimations>().ArePaused()) player->SetEnabled(true);
        else if (isNewRound) player->SetEnabled(false);
    }

private:
    float _rounds = 0;

    STAGE_DESCRIBE(Decoration, (Component))
};
STAGE_REGISTER(Decoration);

}  // namespace stage
