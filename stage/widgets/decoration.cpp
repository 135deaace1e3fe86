#include "stage/core/stage.h"
#include "stage/motion/clip_player.h"
#include "stage/widgets/rest.h"

namespace stage {

// In a template, beside a clip that goes round only to be nice: it rests between two rounds when nobody touches the
// screen.
class Decoration final : public Component {
public:
    void OnUpdate() override {
        auto* const player = Find<ClipPlayer>();
        if (!player || player->States().empty()) return;
        const float rounds = std::floor(player->States().front().NormalizedTime());
        const bool isNewRound = std::exchange(_rounds, rounds) != rounds;
        if (!Get<Rest>().IsResting()) player->SetEnabled(true);
        else if (isNewRound) player->SetEnabled(false);
    }

private:
    float _rounds = 0;

    STAGE_DESCRIBE(Decoration, (Component))
};
STAGE_REGISTER(Decoration);

}  // namespace stage
