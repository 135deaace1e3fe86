// The player in the top bar: the face, the level, and the number of achievements to claim in the passport.
#include "framework/engine.h"
#include "framework/ui/shown.h"
#include "framework/ui/view_controller.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/lobby/newcomer.h"
#include "game/player/profile_picture.h"
#include "game/player/user_level_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class LobbyPlayerInfoView final : public SubView<> {
public:
    stage::Ref<Engine::ProfilePictureView> ProfilePictureView;

    // Shows the full number, without an upper limit like "99+".
    void SetNotification(std::int64_t count) {
        SetShown(_notification, count > 0);
        // The number is optional in the template; without it, the badge only tells that something
        // waits. At 0 the text is still set, but the badge is hidden.
        if (_notificationCount) _notificationCount->SetText(std::to_string(count));
    }

private:
    stage::Ref<stage::Object> _notification;
    stage::Ref<stage::Text> _notificationCount;

    STAGE_DESCRIBE(LobbyPlayerInfoView, (SubView<>), ProfilePictureView, _notification, _notificationCount)
};

class LobbyPlayerInfoController final : public BaseViewController<LobbyPlayerInfoView> {
    void OnViewLoaded() override;
    // Lets rewards that have no counter of their own fly to the player's face.
    void CatchCollectibles();
};

class UserLevelView final : public SubView<> {
public:
    void Init(int level, float progress) {
        _userLevel->SetText(std::to_string(level));
        // The bar is optional, while the text for the level is required. The progress is passed on
        // without being clamped here.
        if (_progressBar) _progressBar->SetFillAmount(progress);
    }

private:
    stage::Ref<stage::Text> _userLevel;
    stage::Ref<stage::Image> _progressBar;

    STAGE_DESCRIBE(UserLevelView, (SubView<>), _userLevel, _progressBar)
};

class UserLevelViewController final : public BaseViewController<UserLevelView> {
    void OnViewLoaded() override;
};

REGISTER_SCREEN(LobbyPlayerInfoView, LobbyPlayerInfoController);
REGISTER_SCREEN(UserLevelView, UserLevelViewController);

void LobbyPlayerInfoController::OnViewLoaded() {
    View()->ProfilePictureView->ShowOwn();
    // IsNewcomer is evaluated once, at this call: a player at level 9 whose tutorial lock is gone
    // qualifies, one at level 10 does not.
    ShowAround(*GetFeatureResolver(), {.TooltipId = "newlobby_tutorial2",
                                          .UseArrow = true,
                                          .Priority = 4,
                                          .HighlightedElements = {View()->ViewTarget()}});
    CatchCollectibles();

    const auto counts = GetFeature<ButtonCounts>();
    // The event names the button whose count has changed, so all others are filtered out. The
    // count itself is read from the feature.
    const auto show = [this, counts](BingoActions button) {
        if (button == BingoActions::ShowPassportPopup) View()->SetNotification(counts->Get(button));
    };
    Keep(counts->OnChanged.Subscribe(show));
    // The subscription only tells of later changes, so the handler is run once by hand for the
    // count that is there already.
    show(BingoActions::ShowPassportPopup);
}

void LobbyPlayerInfoController::CatchCollectibles() {
    // There is no number here to count up, so the animation reports its end at once. Without the
    // call to done, whoever started it would not learn that it is over.
    const CurrencyTargetContext picture{.TargetTransform = View()->ViewTarget(),
        .ViewTransform = View()->GetRect(),
        .CurrencyCountingAnimation = [](std::int64_t, float, const std::function<void()>& done) { done(); }};
    const auto targets = GetFeature<CurrencyAnimationEffectFeature>();
    for (const ItemType type : {ItemType::Collectible, ItemType::Xp, ItemType::Trophies, ItemType::MinigameToken})
        Keep(targets->RegisterCurrencyTarget(type, picture));
}

void UserLevelViewController::OnViewLoaded() {
    const auto levels = GetFeature<UserLevelFeature>();
    // The event brings only the new level. The progress is read from the feature at that moment,
    // so that both are drawn together.
    const auto show = [this, levels](int level) { View()->Init(level, levels->GetUserLevelProgress()); };
    Keep(levels->OnUserLevelChanged.Subscribe(show));
    show(levels->Userlevel());
}

}  // namespace Engine
