// The lobby's button for the double achievement that ends first. It shows the icon of the collection, and the time
// left.
#include "framework/ui/into_image.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/booster_countdown.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Engine {

class DoubleAchievementButtonView final : public SubView<> {
public:
    stage::Ref<stage::Image> icon;
    stage::Ref<TimerText> timer;
    stage::Ref<stage::Button> button;

    STAGE_DESCRIBE(DoubleAchievementButtonView, (SubView<>), icon, timer, button)
};

class DoubleAchievementButtonController final : public BaseViewController<DoubleAchievementButtonView> {
    void OnViewLoaded() override {
        auto& boosters = GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement();
        Keep(boosters.OnDeposited.Subscribe([this](const auto&) { Refresh(); }));
        Keep(View()->button->OnClick.Subscribe([this] {
            if (_booster) GetFeature<DoubleAchievementFeature>()->ShowPopup(_booster->Variant);
        }));
        Refresh();
    }
    void OnChildrenDisposed() override { _time.Stop(); }
    // Called at the start, when a booster is granted, and when the booster on this button ends or is used up.
    void Refresh() {
        _booster = GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement().TryGetNearestBooster();
        View()->GetObject().SetActive(_booster != nullptr);
        _time.Show(_booster, View()->timer, WhileAlive([this] { Refresh(); }));
        const auto* const collection =
            _booster ? GetFeature<CollectionFeature>()->TryGetCollection(_booster->Variant) : nullptr;
        if (!collection) return;
        GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*collection, IntoImage(View()->icon));
    }

    TBDoubleAchievement::Ptr _booster;
    BoosterCountdown _time;
};
REGISTER_SCREEN(DoubleAchievementButtonView, DoubleAchievementButtonController);

}  // namespace Engine
