// The double achievement that ends first, in the lobby.
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/booster_countdown.h"
#include "game/boosters/double_achievement_feature.h"
#include "stage/widgets/button.h"

namespace Engine {

class DoubleAchievementButtonView final : public SubView<> {
public:
    stage::Ref<TimerText> timer;
    stage::Ref<stage::Button> button;

    STAGE_DESCRIBE(DoubleAchievementButtonView, (SubView<>), timer, button)
};

class DoubleAchievementButtonController final : public BaseViewController<DoubleAchievementButtonView> {
    void OnViewLoaded() override {
        auto& boosters = GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement();
        // A new booster may end sooner than the one shown, or be the first after the button was
        // hidden, so the choice is made again.
        Keep(boosters.OnDeposited.Subscribe([this](const auto&) { Refresh(); }));
        // `Variant` holds the achievement id, which the popup uses to put this booster's card in
        // front.
        Keep(View()->button->OnClick.Subscribe([this] {
            if (_booster) GetFeature<DoubleAchievementFeature>()->ShowPopup(_booster->Variant);
        }));
        Refresh();
    }
    void OnChildrenDisposed() override { _time.Stop(); }
    // Also when it is used up.
    void Refresh() {
        // Looked up afresh at each call. With boosters ending at 10:00 and 11:00, the button shows
        // the first one until 10:00, then the second, and hides once neither is active.
        _booster = GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement().TryGetNearestBooster();
        View()->GetObject().SetActive(_booster != nullptr);
        _time.Show(_booster, View()->timer, WhileAlive([this] { Refresh(); }));
    }

    TBDoubleAchievement::Ptr _booster;
    BoosterCountdown _time;
};
REGISTER_SCREEN(DoubleAchievementButtonView, DoubleAchievementButtonController);

}  // namespace Engine
