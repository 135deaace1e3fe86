#include "game/sagas/episode_popup.h"

#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/room.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "stage/screen/text.h"

namespace Engine {

class EpisodePopupView final : public BasePopupView<EpisodeData> {
public:
    stage::Ref<stage::Text> _titleText;
    stage::Ref<ExtendedButton> _playBtn;

    STAGE_DESCRIBE(EpisodePopupView, (BasePopupView<EpisodeData>), _titleText, _playBtn)
};

REGISTER_SCREEN(EpisodePopupView, EpisodePopupController);

void EpisodePopupController::OnViewLoaded() {
    View()->_titleText->SetText(Data()->Episode->Name);
    Keep(View()->_playBtn->WhenPressed([this](ResultCallback done) {
        GetFeature<SagaFeature>()->SetLastPlayedEpisode(*Data());
        GetFeature<RoomFeature>()->JoinRoom(Data()->Track->Room->Id, std::move(done));
    }));
}

}  // namespace Engine
