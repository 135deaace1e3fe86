// The album's button in the top bar. New album cards and seals fly to it.
#include "framework/ui/into_image.h"
#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/album/global_collection_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "stage/screen/text.h"

namespace Engine {

namespace {

// In an album's last days, the button shows the time left.
constexpr std::chrono::days LastDays{14};

// The kinds of items that fly to the album.
constexpr ItemType Collected[] = {
    ItemType::GlobalCollectible, ItemType::UnlockedGlobalCollectible, ItemType::GlobalCollectionMegaReward};

}  // namespace

class AlbumLobbyButtonView final : public SubView<> {
public:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Object> _notification;
    stage::Ref<stage::Text> _countText;
    // The time until the main album ends. Hidden until the album's last days.
    stage::Ref<TimerText> _timer;

    STAGE_DESCRIBE(AlbumLobbyButtonView, (SubView<>), _button, _icon, _notification, _countText, _timer)
};

class AlbumLobbyButtonController final : public BaseViewController<AlbumLobbyButtonView> {
    void OnViewLoaded() override {
        const auto feature = GetFeature<GlobalCollectionFeature>();
        Keep(feature->OnFeatureActivated.Subscribe([this] { Refresh(); }));
        Keep(feature->OnTimedCollectionChanged.Subscribe([this] { Refresh(); }));
        Keep(feature->OnExpired.Subscribe([this] { View()->GetObject().Hide(); }));
        Keep(feature->OnCollectibleAdded.Subscribe([this](const std::string&) { CountNews(); }));
        Keep(feature->OnCollectionViewed.Subscribe([this] { CountNews(); }));
        Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { Refresh(); }));
        Keep(View()->_button->OnClick.Subscribe([this] { Open(); }));
        const auto targets = GetFeature<CurrencyAnimationEffectFeature>();
        for (const ItemType type : Collected)
            Keep(targets->RegisterCurrencyTarget(
                type, {.TargetTransform = View()->_icon->GetRect(), .ViewTransform = View()->GetRect()}));
        Refresh();
    }

    void Refresh() {
        const auto feature = GetFeature<GlobalCollectionFeature>();
        View()->GetObject().SetActive(feature->IsActive() && !feature->IsLocked());
        const bool endsSoon = GetService<ServerTimeService>()->TimeLeft(feature->EndsAt()) < LastDays;
        CountDownTo(View()->_timer, endsSoon ? feature->EndsAt() : 0);
        ShowLook();
        CountNews();
    }

    // While an event is running, the button shows the event's image.
    void ShowLook() {
        const AlbumPtr timed = GetFeature<GlobalCollectionFeature>()->TimedCollection();
        ShowWhenLoaded(View()->_icon, timed ? "album/tabs/" + timed->Asset + "_LobbyButton" : "icons/albums");
    }

    void CountNews() {
        const auto feature = GetFeature<GlobalCollectionFeature>();
        const int news = feature->GetNewCollectiblesCount();
        View()->_notification->SetActive(news > 0);
        View()->_countText->SetText(std::to_string(news));
        const auto guides = GetFeature<TooltipFeature>();
        const bool isDue = !guides->CheckShowTooltip("gc_chest_icon") && feature->HasAnyCollectibles() &&
                           View()->GetObject().IsActive();
        guides->ShowTooltip({.TooltipId = "gc_album_icon",
                                .Priority = 1,
                                .HighlightedElements = {View()->ViewTarget()},
                                .DisplayOnPopup = false},
            isDue);
    }

    // During the weekend saga, opens the album that belongs to the saga.
    void Open() {
        const auto feature = GetFeature<GlobalCollectionFeature>();
        const auto sagas = GetFeature<SagaFeature>();
        const GameContentSaga* const saga = sagas->IsSaga() ? sagas->CurrentSaga() : nullptr;
        const AlbumPtr album = saga && saga->Hri == "weekendsaga" ? feature->TryGetSagaWeekendAlbum() : nullptr;
        feature->ShowPopup(album ? album->Hri : "");
    }
};
REGISTER_SCREEN(AlbumLobbyButtonView, AlbumLobbyButtonController);

// A small album for screens that don't have the album's button. It is visible while new cards or seals fly to it.
class AlbumCurrencyTargetView final : public SubView<> {
public:
    stage::Ref<stage::Object> _album;
    STAGE_DESCRIBE(AlbumCurrencyTargetView, (SubView<>), _album)
};

class AlbumCurrencyTargetController final : public BaseViewController<AlbumCurrencyTargetView> {
    void OnViewLoaded() override {
        const auto targets = GetFeature<CurrencyAnimationEffectFeature>();
        View()->_album->Hide();
        for (const ItemType type : Collected)
            Keep(targets->RegisterCurrencyTarget(type, {.TargetTransform = View()->GetRect(),
                                                           .ViewTransform = View()->GetRect(),
                                                           .ShownMeanwhile = View()->_album}));
    }
};
REGISTER_SCREEN(AlbumCurrencyTargetView, AlbumCurrencyTargetController);

}  // namespace Engine
