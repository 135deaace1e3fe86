// The lobby's button for active boosters. It shows them in turn, each with the time left. A press opens a menu of these
// boosters or, if there is only one, the booster's popup.
#include "framework/core/back_handle_service.h"
#include "framework/core/timer_service.h"
#include "framework/ui/action_update_sync_controller.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/booster_countdown.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/happy_hours/happy_hour_popup.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/inventory_bingo_service.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Engine {

// Serves both as the icon in the lobby and as an entry of the menu, so Show can fill either of
// them in the same way.
class HappyHourBoosterIconView final : public BaseView<> {
public:
    stage::Ref<stage::Image> _icon;
    stage::Ref<TimerText> _timer;
    stage::Ref<stage::Button> _button;

    STAGE_DESCRIBE(HappyHourBoosterIconView, (BaseView<>), _icon, _timer, _button)
};
STAGE_REGISTER(HappyHourBoosterIconView);

class HappyHourLobbyButtonView final : public SubView<> {
public:
    stage::Ref<HappyHourBoosterIconView> _lobbyIcon;
    // The menu, the icon that is copied for each booster in the menu, and a button around the menu that closes it.
    stage::Ref<Transition> _menu;
    stage::Ref<HappyHourBoosterIconView> _menuIcon;
    stage::Ref<stage::Button> _besideMenu;
    // How long each booster is shown, and the pause before the next one. Seconds.
    float _activeSeconds = 10, _delayBeforeActive = 0.5f;

    STAGE_DESCRIBE(HappyHourLobbyButtonView, (SubView<>), _lobbyIcon, _menu, _menuIcon, _besideMenu, _activeSeconds,
        _delayBeforeActive)
};

// Works from one list of boosters, which UpdateBoosters rebuilds as a whole whenever something
// calls Refresh. Each rebuild also closes the menu and restarts the cycle, in which ShowNext and
// HideShown start each other through a timer.
class HappyHourLobbyButtonController final : public BaseViewController<HappyHourLobbyButtonView>,
                                             public IBackHandleFeatureListener {
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    // Returns the active boosters that have an icon. Of several double achievements, returns only the one that ends
    // first.
    std::vector<BoosterPtr> Collect() const;
    // Lets a new booster fly to this button, which has to appear first if no other booster is active.
    void AcceptFlight(TimedBoosterAnimEffectController& effect);
    // Updates at most once a frame, even if several boosters change together.
    void Refresh() {
        _refresh->Sync([this] { UpdateBoosters(); });
    }
    void UpdateBoosters();
    void ShowNext();
    void HideShown();
    void Show(HappyHourBoosterIconView& icon, BoosterCountdown& time, const BoosterPtr& booster);
    void OnClick();
    void OpenMenu();
    void CloseMenu();
    BackHandleResult OnBackButtonPressed() override;
    void ShowPopup(const BoosterPtr& booster);

    std::shared_ptr<ActionUpdateSyncController> _refresh;
    std::vector<BoosterPtr> _boosters;
    // Counts the boosters shown since the last update. It may exceed the size of the list, since
    // ShowNext takes the remainder.
    std::size_t _shown = 0;
    bool _isMenuOpen = false;
    // Runs until the shown booster leaves or until the next one comes. Null unless at least two
    // boosters take turns.
    TimerPtr _cycle;
    BoosterCountdown _lobbyTime;
    // One for each icon in the menu, on the heap so that its address stays the same while the
    // vector grows.
    std::vector<std::unique_ptr<BoosterCountdown>> _menuTimes;
    // The copies outlive the closing of the menu, so its closing transition still has something to
    // show. The next opening destroys them.
    std::vector<stage::Ref<HappyHourBoosterIconView>> _menuIcons;
    // The first holds the presses on the menu's icons, the second the changes of the boosters in
    // the list. They are separate because they are renewed at different times.
    stage::Subscriptions _menuButtons, _changes;
};
REGISTER_SCREEN(HappyHourLobbyButtonView, HappyHourLobbyButtonController);

namespace {

// Seconds in which the lobby icon grows to its full size and shrinks to nothing.
constexpr float ComingSeconds = 0.35f, LeavingSeconds = 0.17f;

}  // namespace

void HappyHourLobbyButtonController::OnViewLoaded() {
    const auto view = View();
    // Stay hidden until UpdateBoosters finds an active booster or one comes flying.
    view->GetObject().Hide();
    view->_menu->GetObject().Hide();
    view->_menuIcon->GetObject().Hide();
    _refresh = Create<ActionUpdateSyncController>();
    _refresh->Initialize();
    Keep(view->_lobbyIcon->_button->OnClick.Subscribe([this] { OnClick(); }));
    Keep(view->_besideMenu->OnClick.Subscribe([this] { CloseMenu(); }));
    // A change in the player's time boosts and the arrival of the configuration can both alter the
    // list. Each leads to Refresh instead of a direct update, so they count as one if they come in
    // the same frame.
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::TimeBoost, [this](const IItemAmountFeature&) { Refresh(); }));
    GetFeature<TimedBoosterFeature>()->LoadHHConfig(WhileAlive([this](const auto&) { Refresh(); }));
    Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
        [this](const std::shared_ptr<TimedBoosterAnimEffectController>& effect) {
            // Ignore the daub alert: it flies to a counter of its own.
            if (effect->Booster && effect->Booster->Origin != "daubAlert") AcceptFlight(*effect);
        }));
}

void HappyHourLobbyButtonController::OnChildrenDisposed() {
    if (_cycle) _cycle->StopTimer();
    _lobbyTime.Stop();
    _menuTimes.clear();
    // These handlers capture `this` without WhileAlive, and a booster can outlive the button.
    _changes.End();
    // An open menu is registered for the back button with a reference to this controller, so it
    // must be closed before the controller goes.
    CloseMenu();
}

// The order here is also the order of the cycle and of the menu: room discounts, the double
// achievement, then the boosters from GameSummery. Only within a group does the earliest to end
// come first.
std::vector<BoosterPtr> HappyHourLobbyButtonController::Collect() const {
    const auto feature = GetFeature<TimedBoosterFeature>();
    std::vector<BoosterPtr> boosters = feature->RoomDiscounts().GetAllActiveSortedByExpiration();
    // One double achievement is enough, because its popup has cards for the others, too.
    if (const auto achievement = feature->DoubleAchievements().TryGetNearestBooster()) boosters.push_back(achievement);
    for (const auto& booster : feature->GameSummery().GetAllActiveSortedByExpiration()) boosters.push_back(booster);
    std::erase_if(boosters, [&](const BoosterPtr& booster) { return !feature->HasIcon(*booster); });
    return boosters;
}

void HappyHourLobbyButtonController::AcceptFlight(TimedBoosterAnimEffectController& effect) {
    const auto& place = View()->_lobbyIcon;
    // Such a booster would be left out of the list, so it gets no place to land here either.
    if (!GetFeature<TimedBoosterFeature>()->HasIcon(*effect.Booster)) return;
    // Without other boosters the icon is still blank, so fill it before the flight arrives.
    // Otherwise leave the cycle alone.
    if (_boosters.empty()) Show(*place, _lobbyTime, effect.Booster);
    View()->GetObject().Show();
    // The button itself is shown now, but a hidden parent can still keep it off the screen. The
    // flight gets a target only if the button is really visible.
    if (View()->GetObject().IsActiveInHierarchy())
        effect.ContinueEffect({.TargetTransform = place->GetRect(), .ViewTransform = View()->GetRect()});
}

void HappyHourLobbyButtonController::UpdateBoosters() {
    _boosters = Collect();
    // Follow all boosters: those that aren't shown at the moment can end, too.
    _changes.End();
    for (const BoosterPtr& booster : _boosters) _changes += booster->OnChanged.Subscribe([this] { Refresh(); });
    // Start with the first booster again, since the old position means nothing in the new list.
    _shown = 0;
    View()->GetObject().SetActive(!_boosters.empty());
    // The entries of an open menu were made from the previous list.
    CloseMenu();
    ShowNext();
}

void HappyHourLobbyButtonController::ShowNext() {
    // An update can come while a timer is running. If that timer weren't stopped, two cycles would
    // run side by side.
    if (_cycle) std::exchange(_cycle, nullptr)->StopTimer();
    if (_boosters.empty()) return _lobbyTime.Stop();
    // With 3 boosters, the counts 0, 1, 2, 3 select the entries 0, 1, 2, 0.
    Show(*View()->_lobbyIcon, _lobbyTime, _boosters[_shown++ % _boosters.size()]);
    // Grow back to full size, as HideShown may have shrunk the icon.
    Tweens().Register(stage::Tween::Scale(View()->_lobbyIcon, 1, ComingSeconds).SetEase(stage::Ease::OutBack));
    if (_boosters.size() > 1)
        _cycle = GetTimerService()->StartTimer(View()->_activeSeconds, WhileAlive([this] { HideShown(); }));
}

void HappyHourLobbyButtonController::HideShown() {
    Tweens().Register(stage::Tween::Scale(View()->_lobbyIcon, 0, LeavingSeconds).SetEase(stage::Ease::InBack));
    // The pause begins once the icon is gone: 0.17 + 0.5 = 0.67 seconds by default. With the 10
    // seconds before it, each booster's turn takes 10.67 seconds.
    _cycle =
        GetTimerService()->StartTimer(LeavingSeconds + View()->_delayBeforeActive, WhileAlive([this] { ShowNext(); }));
}

void HappyHourLobbyButtonController::Show(
    HappyHourBoosterIconView& icon, BoosterCountdown& time, const BoosterPtr& booster) {
    GetFeature<TimedBoosterFeature>()->LoadIcon(booster->DefaultAsset(), IntoImage(icon._icon));
    // When the time is up, the whole list is collected again, whether the countdown belongs to the
    // lobby icon or to the menu.
    time.Show(booster, icon._timer, WhileAlive([this] { Refresh(); }));
}

void HappyHourLobbyButtonController::OnClick() {
    // The list can be empty although the button is visible, because AcceptFlight shows it before
    // the new booster is in the list. A press then does nothing.
    if (_boosters.size() > 1) OpenMenu();
    else if (!_boosters.empty()) ShowPopup(_boosters.front());
}

void HappyHourLobbyButtonController::OpenMenu() {
    // Clear away what the last opening has left. The countdowns go before the icons, because they
    // write to the icons' timer texts.
    _menuButtons.End();
    _menuTimes.clear();
    for (const auto& icon : std::exchange(_menuIcons, {}))
        if (icon) icon->GetObject().Destroy();
    for (const BoosterPtr& booster : _boosters) {
        const auto icon = _menuIcons.emplace_back(ShowCopy(*View()->_menuIcon));
        Show(*icon, *_menuTimes.emplace_back(std::make_unique<BoosterCountdown>()), booster);
        // The handler keeps its own pointer to the booster, so it doesn't depend on what happens
        // to the list later.
        _menuButtons += icon->_button->OnClick.Subscribe([this, booster] { ShowPopup(booster); });
    }
    _isMenuOpen = true;
    // From now on the back button closes the menu. CloseMenu has to undo this registration.
    GetService<IBackHandleService>()->Register(*this, BackHandlePriority::Popup);
    View()->_menu->StartTransition(Transition::TransitionType::In, {});
}

void HappyHourLobbyButtonController::CloseMenu() {
    // Many paths lead here, often with the menu closed already. The flag makes sure that each
    // opening is undone once.
    if (!std::exchange(_isMenuOpen, false)) return;
    // Unlike in OpenMenu, the service may be missing here, since this also runs while the button
    // is disposed of.
    if (const auto back = GetService<IBackHandleService>()) back->Unregister(*this);
    View()->_menu->StartTransition(Transition::TransitionType::Out, {});
}

BackHandleResult HappyHourLobbyButtonController::OnBackButtonPressed() {
    CloseMenu();
    return BackHandleResult::Handled;
}

void HappyHourLobbyButtonController::ShowPopup(const BoosterPtr& booster) {
    CloseMenu();
    // Double achievements share a popup with a card for each, and the variant tells which card
    // comes to the front. Other boosters get a popup for themselves.
    if (booster->Origin == "achievement") GetFeature<DoubleAchievementFeature>()->ShowPopup(booster->Variant);
    else HappyHourPopupController::Show(*GetServiceResolver(), booster);
}

}  // namespace Engine
