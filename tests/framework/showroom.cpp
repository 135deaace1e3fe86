/*
 * Builds a small client with two fixed screens, a hall and a garden, and one further screen for
 * each registered door. Doors enter themselves into one shared list when they are constructed. The
 * client's constructor later turns each entry into services, a state and its transitions, and the
 * hall turns it into a button. Both derive the number of a door from its position in the list, so
 * the list must be complete before a client is built and must not change its order afterwards.
 * Buttons either perform a transition to another place or ask a feature or service to show
 * something on top.
 */
#include "tests/framework/showroom.h"

#include "framework/assets/asset_folder_service.h"
#include "framework/core/analytics_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/mono_service.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_scheduler.h"
#include "framework/ui/popups/system_alerts.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/popups/tooltip_view.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/view_controller_service.h"
#include "stage/assets/plain_template.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/dropdown.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/scroll_view.h"
#include "stage/widgets/slider.h"
#include "stage/widgets/toggle.h"

namespace Showroom {

using namespace Foundation;

namespace {

// The list is a local static so that it is created on first use. Doors are globals in several
// source files, whose order of construction is not fixed, and a global list might not exist yet
// when the first door arrives.
std::vector<Door>& Doors() {
    static std::vector<Door> doors;
    return doors;
}

// Doors are numbered from 10 upwards, both as ways and as places: the third door has index 2 and
// number 12. The named ways must stay below 10, or they would collide with a door.
constexpr int FirstDoor = static_cast<int>(Way::ThroughFirstDoor);

// Ignores the events that buttons and popups report.
class NoAnalytics final : public BaseService<>, public IAnalyticsService {
    void Emit(const std::string&, EventCategory, AnalyticsFields) override {}
};

}  // namespace

Door::Door(std::string name, decltype(Register) add, decltype(MakeState) makeState)
    : Name(std::move(name)), Register(std::move(add)), MakeState(makeState) {
    // Stores a copy, so the list does not depend on the life of the original. Copying uses the
    // implicit copy constructor, which does not register the door a second time.
    Doors().push_back(*this);
}

std::vector<std::string> Door::Names() {
    std::vector<std::string> names;
    for (const Door& door : Doors()) names.push_back(door.Name);
    return names;
}

class SurpriseGiftPopupView final : public BasePopupView<const Gift> {
public:
    stage::Ref<stage::Text> _message;
    stage::Ref<stage::Button> _thanksButton;
    stage::Ref<stage::Button> _anotherButton;
    STAGE_DESCRIBE(SurpriseGiftPopupView, (BasePopupView<const Gift>), _message, _thanksButton, _anotherButton)
};

class SurpriseGiftPopupController final : public BasePopupController<SurpriseGiftPopupView, const Gift> {
    void OnViewLoaded() override {
        View()->_message->SetText("A gift from " + Data()->From);
        Keep(View()->_thanksButton->OnClick.Subscribe([this] { View()->Close(); }));
        // Each gift on top extends the name of its giver: "Ann" is followed by "Ann's friend" and
        // then "Ann's friend's friend". Popups can be stacked to any depth this way, and a test
        // can tell the layers apart by their text.
        Keep(View()->_anotherButton->OnClick.Subscribe(
            [this] { GetFeature<GiftFeature>()->ShowGiftOnTop({Data()->From + "'s friend"}); }));
    }
};
REGISTER_SCREEN(SurpriseGiftPopupView, SurpriseGiftPopupController);

// Uses the display mode that the popup service has by default, so it does not ask for the open
// popup to be hidden as `ShowGiftOnTop` does.
void GiftFeature::ShowGift(Gift gift) { GetPopupService()->Show(Create<SurpriseGiftPopupController>(std::move(gift))); }

void GiftFeature::ShowGiftOnTop(Gift gift) {
    GetPopupService()->Show(Create<SurpriseGiftPopupController>(std::move(gift)), PopupDisplayMode::OnTopHidePrevious);
}

// A popup with one widget of each kind.
class PartsPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Text> _wordsText;
    stage::Ref<stage::Image> _pictureImage;
    stage::Ref<stage::Button> _goButton;
    stage::Ref<stage::Toggle> _openToggle;
    stage::Ref<stage::Slider> _volumeSlider;
    stage::Ref<stage::SlicedFilledImage> _loudProgress;
    stage::Ref<stage::InputField> _nameField;
    stage::Ref<stage::Dropdown> _colourDropdown;
    stage::Ref<stage::ScrollView> _guestsList;
    STAGE_DESCRIBE(PartsPopupView, (BasePopupView<>), _wordsText, _pictureImage, _goButton, _openToggle, _volumeSlider,
        _loudProgress, _nameField, _colourDropdown, _guestsList)
};

class PartsPopupController final : public BasePopupController<PartsPopupView> {
    void OnViewLoaded() override {
        // The subscription below reports changes only, so the button's first state has to be set
        // by hand.
        View()->_goButton->SetInteractable(false);
        Keep(
            View()->_openToggle->OnValueChanged.Subscribe([this](bool on) { View()->_goButton->SetInteractable(on); }));
        // The value goes to the progress bar without scaling, so the range of the slider in the
        // template has to suit a fill amount.
        Keep(View()->_volumeSlider->OnValueChanged.Subscribe(
            [this](float v) { View()->_loudProgress->SetFillAmount(v); }));
        // Every submitted name sets the problem text, and an accepted one sets it to nothing.
        // Submitting "Theo" and then "Thea" thus replaces the complaint about the first name.
        Keep(View()->_nameField->OnSubmitted.Subscribe([this](const std::string& name) {
            View()->_nameField->ShowProblem(name == "Theo" ? "This name is taken" : "");
        }));
        // Creates the rows "Guest 1" to "Guest 60" directly under the content of the scroll view,
        // which gives it plenty to scroll.
        for (int guest = 1; guest <= 60; ++guest)
            stage::PlainPart("Button", "Guest " + std::to_string(guest))
                ->Instantiate(&View()->_guestsList->Content()->GetObject());
    }
};
REGISTER_SCREEN(PartsPopupView, PartsPopupController);

class HallView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _giftsButton, _alertButton, _loadingButton, _noteButton, _partsButton, _gardenButton;
    STAGE_DESCRIBE(
        HallView, (BaseView<>), _giftsButton, _alertButton, _loadingButton, _noteButton, _partsButton, _gardenButton)
};

class HallController final : public BaseViewController<HallView> {
    void OnViewLoaded() override {
        On(View()->_giftsButton, [this] {
            // Asks for three popups in a single press, so the popup service receives the second
            // and the third before the player can have closed the first.
            for (const char* friendName : {"Ann", "Bob", "Cid"}) GetFeature<GiftFeature>()->ShowGift({friendName});
        });
        On(View()->_alertButton, [this] {
            GetService<ISystemAlertsService>()->ShowAlertMessage(
                "Good evening", "The garden closes at ten", "Thank you");
        });
        On(View()->_loadingButton, [this] {
            ShowLoadingScreen();
            // The callback holds a shared pointer to the controller, because the player's screen
            // may be gone when the three seconds are over. The object then still exists,
            // `IsDisposed` can be asked, and a disposed controller leaves the loading screen
            // alone.
            GetTimerService()->StartTimer(3, stage::InAnyCase([this, self = shared_from_this()] {
                if (!IsDisposed()) HideLoadingScreen();
            }));
        });
        On(View()->_noteButton,
            [this] { GetService<ToasterService>()->ShowToaster("DefaultToaster", "Ann is in the garden"); });
        On(View()->_partsButton, [this] { GetPopupService()->Show(Create<PartsPopupController>()); });
        On(View()->_gardenButton, [this] { Fsm()->PerformTransition(Way::ToGarden); });
        // Adds one button for each door, next to the fixed ones: the garden button's parent
        // becomes the parent of the new buttons, so the template needs no change when a door is
        // added.
        for (std::size_t i = 0; i < Doors().size(); ++i) {
            stage::Object& button =
                stage::PlainPart("Button", Doors()[i].Name)->Instantiate(View()->_gardenButton->GetObject().Parent());
            // The index is captured by value, since `i` has moved on by the time the button is
            // pressed. The way is 10 plus the index, which must match the numbers that the
            // client's constructor hands out.
            On(button.Find<stage::Button>(),
                [this, i] { Fsm()->PerformTransition(static_cast<Way>(FirstDoor + static_cast<int>(i))); });
        }
    }
    void On(const stage::Ref<stage::Button>& button, std::function<void()> pressed) {
        Keep(button->OnClick.Subscribe(std::move(pressed)));
    }
};
REGISTER_SCREEN(HallView, HallController);

class GardenView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _hallButton, _hintButton;
    stage::Ref<TooltipView> _tooltip;
    STAGE_DESCRIBE(GardenView, (BaseView<>), _hallButton, _hintButton, _tooltip)
};

class GardenController final : public BaseViewController<GardenView> {
    void OnViewLoaded() override {
        // The tooltip is part of the view from the start, so it has to be hidden until the player
        // asks for the hint.
        View()->_tooltip->Hide();
        Keep(View()->_hallButton->OnClick.Subscribe([this] { Fsm()->PerformTransition(Way::ToHall); }));
        Keep(View()->_hintButton->OnClick.Subscribe([this] {
            View()->_tooltip->SetText("The way back is to the left");
            View()->_tooltip->Show();
        }));
    }
};
REGISTER_SCREEN(GardenView, GardenController);

// The order matters: first all services are injected, then they are initialised together, then
// features are added and started, and finally the states are connected. Steps that look up a
// service or feature rely on the earlier ones.
Client::Client() {
    ServiceResolver& services = *GetServiceResolver();
    services.Inject<MonoService>(std::make_shared<MonoService>());
    services.Inject<ITimerService>(std::make_shared<TimerService>());
    // Takes the place of real analytics, so code that reports events finds a service and needs no
    // special case for the showroom.
    services.Inject<IAnalyticsService>(std::make_shared<NoAnalytics>());
    services.Inject<IBackHandleService>(std::make_shared<BackHandleService>());
    services.Inject<IAssetBundlesService>(std::make_shared<AssetFolderService>());
    const auto features = services.Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
    const auto fsm = services.Inject<ClientFSM>(std::make_shared<ClientFSM>());
    services.Inject<IControllerFactory>(std::make_shared<ControllerFactory>());
    services.Inject<IViewControllerService>(std::make_shared<ViewControllerService>());
    services.Inject<SoundService>(std::make_shared<SoundService>());
    services.Inject<LoadingScreenService>(std::make_shared<LoadingScreenService>());
    services.Inject<ISystemAlertsService>(std::make_shared<SystemAlertsService>());
    const auto popups = services.Inject<IPopupService>(std::make_shared<PopupService>());
    const auto toasters = services.Inject<ToasterService>(std::make_shared<ToasterService>());
    // Runs after the fixed services are all injected, so that one service can find another
    // whatever their order above. The loading screen and the toaster canvas are set up only after
    // this.
    services.InitializeServices();
    popups->InitializeLoadingScreen();
    toasters->InitToasterCanvas();

    features->Inject(std::make_shared<GiftFeature>());
    // Doors may add features through the `FeatureResolver`, so it must be injected by now. This
    // must also come before `InitFeatures`, which starts the features of the doors together with
    // the gifts.
    for (const Door& door : Doors()) door.Register(services);
    features->InitFeatures();

    FSMState& hall = fsm->AddState(Place::Hall, std::make_shared<PlaceState<HallController>>(), {.IsFallback = true});
    hall.AddTransition(Way::ToGarden, Place::Garden);
    // The same number serves as the way and as the place of a door: the first gets 10 and the
    // second 11. Neither enum has names for these later values, but an enum class is based on int
    // and can hold them.
    for (int place = FirstDoor; const Door& door : Doors()) {
        hall.AddTransition(static_cast<Way>(place), static_cast<Place>(place));
        // A door leads only back to the hall. To get from one door to another, the player has to
        // pass through the hall.
        fsm->AddState(static_cast<Place>(place), door.MakeState(), {.IsFallback = true})
            .AddTransition(Way::ToHall, Place::Hall);
        ++place;
    }
    fsm->AddState(Place::Garden, std::make_shared<PlaceState<GardenController>>(), {.IsFallback = true})
        .AddTransition(Way::ToHall, Place::Hall);
    // Comes last, when every state and transition that the hall's buttons use has been added.
    fsm->SetInitialState(Place::Hall);
}

}  // namespace Showroom
