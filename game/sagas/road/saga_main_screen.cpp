#include "game/sagas/road/saga_main_screen.h"

#include "game/catalogue/saga.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class SagaMainScreenView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _closeBtn, _playBtn;
    stage::Ref<stage::Text> _title;

    STAGE_DESCRIBE(SagaMainScreenView, (BaseView<>), _closeBtn, _playBtn, _title)
};

REGISTER_SCREEN(SagaMainScreenView, SagaMainScreenController);

void SagaMainScreenController::OnInitialize(ResultCallback operationComplete) {
    if (!GetFeature<SagaFeature>()->CurrentTrack())
        return operationComplete(Result<>::Failure("nobody has said which saga"));
    BaseViewController::OnInitialize(std::move(operationComplete));
}

void SagaMainScreenController::OnViewLoaded() {
    const auto sagas = GetFeature<SagaFeature>();
    Keep(View()->_closeBtn->OnClick.Subscribe([sagas] { sagas->GoToLobbyState({}); }));
    Keep(View()->_playBtn->OnClick.Subscribe(
        [this, sagas] { GetFeature<RoomFeature>()->JoinRoom(sagas->CurrentTrack()->Room->Id); }));
    View()->_title->SetText(sagas->CurrentSaga()->Title);
}

}  // namespace Engine
