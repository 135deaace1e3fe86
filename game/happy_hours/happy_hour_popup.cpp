/*
 * Shows one booster with its icon, texts and remaining time, until the player confirms or the time
 * is up. The static Show creates the controller and hands it the booster before the popup service
 * gets it, so the booster is there when the view loads. The icon and texts wait for the
 * configuration, while the countdown starts without it.
 */
#include "game/happy_hours/happy_hour_popup.h"

#include <set>

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "stage/screen/image.h"
#include "stage/system/format.h"

namespace Engine {

class HappyHourPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _title, _description;
    stage::Ref<TimerText> _timerText;
    stage::Ref<ExtendedButton> _okButton;

    STAGE_DESCRIBE(HappyHourPopupView, (BasePopupView<>), _icon, _title, _description, _timerText, _okButton)
};
REGISTER_SCREEN(HappyHourPopupView, HappyHourPopupController);

void HappyHourPopupController::Show(const ServiceResolver& services, std::shared_ptr<TimedBoosterUser> booster) {
    const auto popup = services.Require<IControllerFactory>()->Create<HappyHourPopupController>();
    popup->_booster = std::move(booster);
    services.Require<IPopupService>()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
}

void HappyHourPopupController::OnViewLoaded() {
    Keep(View()->_okButton->OnClick.Subscribe([this] { View()->Close(); }));
    // The button is connected before this check, so the popup can be closed even without a
    // booster.
    if (!_booster) return;
    GetFeature<TimedBoosterFeature>()->LoadHHConfig(WhileAlive([this](const auto& config) {
        const HappyHourAssetsGroup* const group =
            config ? config->TryGetConfigByName(_booster->DefaultAsset()) : nullptr;
        // Without a matching group, the icon and the texts stay as the view has them. The
        // countdown doesn't depend on this.
        if (!group) return;
        View()->_icon->SetSprite(group->Icon);
        View()->_title->SetText(group->Title);
        View()->_description->SetText(stage::Format(group->Description, ContinentNames()));
    }));
    _time.Show(_booster, View()->_timerText, WhileAlive([this] { View()->Close(); }));
}

// The names of the continents where the booster applies.
std::string HappyHourPopupController::ContinentNames() const {
    const GameContentModel& content = GetFeature<GameContentFeature>()->GetGameContentModel();
    std::string names;
    std::set<int> named;
    // Several rooms can lie on one continent, which is named only once, at its first room. Rooms
    // on the continents A, B and A give "A, B". Ids that aren't in the catalogue are passed over,
    // and without any known room the result is empty.
    for (const int id : _booster->Rooms) {
        const GameContentRoom* const room = content.Rooms.Find(id);
        const GameContentContinent* const continent = room ? content.Continents.Find(room->ContinentId) : nullptr;
        if (continent && named.insert(room->ContinentId).second) names += (names.empty() ? "" : ", ") + continent->Name;
    }
    return names;
}

}  // namespace Engine
