// The categories of the lobby's bottom bar that lead to new rooms and to events.
#include "framework/ui/shown.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/booster_countdown.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby_screen/category_button.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/login_feature.h"
#include "game/session/server_countdown.h"
#include "stage/screen/text.h"

namespace Engine {

// Ties a room to the continent it is reached through. It keeps only a pointer to the room, so the
// catalogue's rooms must outlive the buttons made from it.
struct FeaturedRoomData {
    // `Room` is never null.
    explicit FeaturedRoomData(const GameContentRoom& room) : Room(&room) {}

    const GameContentRoom* Room;
    // Stays 0 if no continent lists the room. ChooseRooms fills it in, and the click handlers pass
    // it to SetContinent.
    int ContinentId = 0;
};

class FeaturedRoomButtonView final : public BaseView<const FeaturedRoomData> {
public:
    stage::Ref<TimerText> DoubleAchievementTimer;

    void ShowName(const std::string& name) { _titleTxt->SetText(name); }
    void ShowLock(bool isLocked);
    void SetIcon(std::shared_ptr<const stage::Sprite> icon) { _icon->SetSprite(std::move(icon)); }
    const stage::Ref<TimerText>& TimeLeft() const { return _timerText; }
    const stage::Ref<stage::Button>& Button() const { return _button; }

private:
    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Image> _icon;
    stage::Color _disabledColor{0.67f, 0.67f, 0.67f, 1};
    stage::Color _activeColor{1, 1, 1, 1};
    stage::Ref<stage::Text> _titleTxt;
    stage::Ref<stage::Object> _lock;
    stage::Ref<TimerText> _timerText;

    STAGE_DESCRIBE(FeaturedRoomButtonView, (BaseView<const FeaturedRoomData>), DoubleAchievementTimer, _button, _icon,
        _disabledColor, _activeColor, _titleTxt, _lock, _timerText)
};

// Runs one button of the New category. The name and the lock are set once when the view loads,
// while the double achievement timer is renewed whenever a booster is deposited.
class FeaturedRoomButtonController final : public BaseViewController<FeaturedRoomButtonView, const FeaturedRoomData> {
    std::string DefaultAssetName() const override { return "FeaturedRoom"; }
    void OnViewLoaded() override;
    void ShowDoubleAchievement();

    BoosterCountdown _doubleAchievement;
};
REGISTER_SCREEN(FeaturedRoomButtonView, FeaturedRoomButtonController);

// Changes only the look. The button can still be pressed, so a press on a locked room also reaches
// the lobby's SetContinent.
void FeaturedRoomButtonView::ShowLock(bool isLocked) {
    SetShown(_lock, isLocked);
    _icon->SetColor(isLocked ? _disabledColor : _activeColor);
}

void FeaturedRoomButtonController::OnViewLoaded() {
    const GameContentRoom& room = *Data()->Room;
    const auto lobby = GetFeature<LobbyRoomFeature>();
    View()->ShowName(room.Name);
    // Reaching UnlockLevelId itself is enough: if it is 20, the lock shows at level 19 and is gone
    // at level 20.
    View()->ShowLock(GetFeature<UserLevelFeature>()->Userlevel() < room.UnlockLevelId);
    Keep(View()->Button()->OnClick.Subscribe(
        [this, lobby] { lobby->SetContinent(Data()->ContinentId, Data()->Room->Id); }));
    // When the countdown ends, the button disposes of itself but stays in the category's
    // _buttonControllers. ReleaseContent then calls Dispose on it again, so Dispose has to bear a
    // second call.
    CountDownTo(View()->TimeLeft(), lobby->ClosesSoonAt(room), WhileAlive([this] {
        // Staff accounts keep seeing rooms that have closed.
        if (!GetFeature<LoginFeature>()->IsSystemUser()) Dispose();
    }));

    const auto& collections = GetFeature<GameContentFeature>()->GetGameContentModel().CollectionsById;
    if (const GameContentCollection* collection = collections.Find(room.CollectionId))
        GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(
            *collection, InAnyCase([this](const Result<stage::Sprite>& icon) {
                // The icon may arrive after the button is gone, for example when the category was
                // emptied in the meantime, so the view is touched only while the controller isn't
                // disposed. A failed load leaves the old icon.
                if (icon.Success() && !IsDisposed()) View()->SetIcon(icon.SharedData());
            }));
    Keep(GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement().OnDeposited.Subscribe(
        [this](const auto&) { ShowDoubleAchievement(); }));
    ShowDoubleAchievement();
}

// Looks the booster up by room each time instead of taking it from the event, so it doesn't matter
// which room a deposit was for.
void FeaturedRoomButtonController::ShowDoubleAchievement() {
    const auto booster = GetFeature<DoubleAchievementFeature>()->TryGetRoomBooster(Data()->Room->Id);
    const auto timer = View()->DoubleAchievementTimer;
    if (!timer) return;
    timer->GetObject().SetActive(booster != nullptr);
    _doubleAchievement.Show(booster, timer, [timer] { timer->GetObject().Hide(); });
}

// New rooms

class NewCategoryButtonView final : public CategoryButtonView {
public:
    int MaxFeaturedRooms() const { return _maxFeaturedRooms; }
    const FeaturedRoomButtonView& FeaturedRoomTemplate() const { return *_featuredRoomPrefab; }

private:
    stage::Ref<FeaturedRoomButtonView> _featuredRoomPrefab;
    int _maxFeaturedRooms = 6;
    STAGE_DESCRIBE(NewCategoryButtonView, (CategoryButtonView), _featuredRoomPrefab, _maxFeaturedRooms)
};

// The list in _rooms is chosen once and stays, while the buttons in _buttonControllers come and go
// with CreateContent and ReleaseContent. Count therefore gives the number of rooms even when no
// button exists.
class NewCategoryButtonController final : public BaseButtonController<NewCategoryButtonView> {
    int Count() const override { return static_cast<int>(_rooms.size()); }
    void OnViewLoaded() override;
    void ChooseRooms();
    void OnButtonClick() override;
    void CreateContent() override;
    void ReleaseContent() override {
        // std::exchange empties the member before the first Dispose, so a repeated call finds
        // nothing left to dispose of.
        for (const auto& button : std::exchange(_buttonControllers, {})) button->Dispose();
    }

    std::vector<std::shared_ptr<FeaturedRoomButtonController>> _buttonControllers;
    std::vector<FeaturedRoomData> _rooms;
};
REGISTER_SCREEN(NewCategoryButtonView, NewCategoryButtonController);

void NewCategoryButtonController::OnViewLoaded() {
    // Comes before the base class's turn, so that Count is already right there.
    ChooseRooms();
    BaseButtonController::OnViewLoaded();
}

// Collects the featured rooms that may be shown, in display order, and then finds their
// continents. It appends to _rooms without clearing it, so it must run only once.
void NewCategoryButtonController::ChooseRooms() {
    const GameContentModel& model = GetFeature<GameContentFeature>()->GetGameContentModel();
    const auto lobby = GetFeature<LobbyRoomFeature>();
    for (const auto& [id, room] : model.Rooms)
        if (room->FeaturedRoomsDisplayOrderId > 0 && lobby->IsRoomShowable(*room)) _rooms.emplace_back(*room);
    // Rooms with equal order ids keep the order they have in the model.
    std::ranges::stable_sort(
        _rooms, {}, [](const FeaturedRoomData& data) { return data.Room->FeaturedRoomsDisplayOrderId; });
    const int most = View()->MaxFeaturedRooms();
    // The list is cut only after sorting, so that the lowest order ids survive: of 8 rooms with a
    // limit of 6, the last 2 go.
    if (std::ssize(_rooms) > most) _rooms.erase(_rooms.begin() + most, _rooms.end());
    // Matches rooms by address, not by id. If several continents list the same room, the last one
    // visited wins.
    for (const auto& [id, continent] : model.Continents)
        for (FeaturedRoomData& data : _rooms)
            if (std::ranges::count(continent->Rooms, data.Room) > 0) data.ContinentId = id;
}

void NewCategoryButtonController::OnButtonClick() {
    // Moves the lobby to the continent of the first room in display order, without naming a room.
    // The check is needed because front() is undefined on an empty vector.
    if (!_rooms.empty())
        GetFeature<LobbyRoomFeature>()->SetContinent(_rooms.front().ContinentId, LobbyRoomFeature::NoRoom);
    BaseButtonController::OnButtonClick();
}

void NewCategoryButtonController::CreateContent() {
    for (const FeaturedRoomData& room : _rooms) {
        stage::Object& copy =
            View()->FeaturedRoomTemplate().GetObject().Clone(&View()->ContentContainer()->GetObject());
        copy.SetName("To " + room.Room->Name);
        copy.Show();
        const auto button = Create<FeaturedRoomButtonController>(std::make_shared<const FeaturedRoomData>(room));
        button->Initialize(*copy.Find<FeaturedRoomButtonView>());
        _buttonControllers.push_back(button);
    }
}

// Events

class EventsCategoryButtonView final : public CategoryButtonView {
public:
    // The templates of the buttons. Each button decides for itself whether it is visible.
    const std::vector<stage::Ref<ViewBase>>& EventButtons() const { return _eventButtons; }

private:
    std::vector<stage::Ref<ViewBase>> _eventButtons;
    STAGE_DESCRIBE(EventsCategoryButtonView, (CategoryButtonView), _eventButtons)
};

class EventsCategoryButtonController final : public BaseButtonController<EventsCategoryButtonView> {
    int Count() const override { return _count; }
    void OnViewLoaded() override {
        CountSagas();
        Keep(GetFeature<SagaFeature>()->OnSagasFetchedLate.Subscribe([this] { CountSagas(); }));
        BaseButtonController::OnViewLoaded();
    }
    void CountSagas() {
        // Counts the sagas, not the buttons that CreateContent makes. Without any saga, the whole
        // category is hidden.
        _count = GetFeature<SagaFeature>()->SagasCount();
        View()->GetObject().SetActive(_count > 0);
    }
    void CreateContent() override;
    void ReleaseContent() override {
        for (const auto& button : std::exchange(_eventButtons, {})) button->Dispose();
    }

    int _count = 0;
    std::vector<std::shared_ptr<ViewControllerBase>> _eventButtons;
};
REGISTER_SCREEN(EventsCategoryButtonView, EventsCategoryButtonController);

void EventsCategoryButtonController::CreateContent() {
    for (const auto& view : View()->EventButtons()) {
        // The view's own type decides which controller it gets. Empty entries and types without a
        // registered controller are skipped.
        const auto* screen = view ? ScreenRegistry::FindForView(view->GetType()) : nullptr;
        if (!screen || !screen->MakeController) continue;
        const std::shared_ptr<ViewControllerBase> controller = Create(screen->MakeController());
        if (const auto button = std::dynamic_pointer_cast<IEventButtonController>(controller))
            button->Initialize(*view, *View()->ContentContainer());
        // Kept even if it isn't an IEventButtonController, so that ReleaseContent disposes of it
        // too.
        _eventButtons.push_back(controller);
    }
}

}  // namespace Engine
