// The categories of the lobby's bottom bar that lead to continents: the world tour, and tours that are open for a
// limited time.
#include "framework/states/loading_screen.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby_screen/category_button.h"
#include "game/lobby_screen/continent_buttons.h"
#include "game/lobby_screen/lobby_screen.h"
#include "stage/motion/clip_player.h"
#include "stage/motion/routine.h"
#include "stage/screen/effects.h"
#include "stage/screen/text.h"

namespace Engine {

// A category that loads the buttons of its continents from separate templates.
class ContinentsButtonView : public CategoryButtonView {
public:
    const std::vector<int>& ContinentIds() const { return _continentIds; }
    // `isCurrent`: whether the lobby shows one of the continents of this category.
    void MarkCurrent(bool isCurrent) {
        SetShown(_currentPlate, isCurrent);
        if (!_title) return;
        _title->SetColor(isCurrent ? _currentTitleColor : _titleColor);
        if (auto* const shadow = _title->GetObject().Find<stage::Shadow>()) shadow->SetEnabled(!isCurrent);
    }

private:
    std::vector<int> _continentIds;
    stage::Ref<stage::Object> _currentPlate;
    stage::Ref<stage::Text> _title;
    stage::Color _titleColor{1, 1, 1, 1}, _currentTitleColor;
    STAGE_DESCRIBE(ContinentsButtonView, (CategoryButtonView), _continentIds, _currentPlate, _title, _titleColor,
        _currentTitleColor)
};
class ToursButtonView final : public ContinentsButtonView {
    STAGE_DESCRIBE(ToursButtonView, (ContinentsButtonView))
};
class WorldTourButtonView final : public ContinentsButtonView {
    STAGE_DESCRIBE(WorldTourButtonView, (ContinentsButtonView))
};

template <class TView>
class ContinentsButtonController final : public BaseButtonController<TView> {
    using Base = BaseButtonController<TView>;

    int Count() const override { return _continentButtonGroup ? _continentButtonGroup->ContinentCount() : 0; }
    void OnViewLoaded() override {
        _continentButtonGroup = this->template Create<ContinentButtonGroupController>(
            ContinentBtnGroupData{this->View()->ContentContainer(), this->View()->ContinentIds()});
        Base::OnViewLoaded();
        _continentButtonGroup->Initialize();
        _continentButtonGroup->LoadContinents();
        this->Keep(this->template GetFeature<LobbyRoomFeature>()->OnContinentUpdated.Subscribe([this] { Mark(); }));
        Mark();
    }
    void Mark() {
        const int continentId = this->template GetFeature<LobbyRoomFeature>()->Continent().Id;
        this->View()->MarkCurrent(std::ranges::count(this->View()->ContinentIds(), continentId) > 0);
    }
    // If the button is pressed before all continents are loaded, the category opens as soon as they are.
    void OnButtonClick() override {
        if (!_continentButtonGroup->IsLoading()) return Base::OnButtonClick();
        this->ShowLoadingScreen();
        _opening = _continentButtonGroup->OnContinentsLoaded.Subscribe([this] {
            _opening.End();
            this->HideLoadingScreen();
            Base::OnButtonClick();
        });
    }
    void CreateContent() override { _continentButtonGroup->CreateButtons(); }
    void ReleaseContent() override { _continentButtonGroup->Release(); }

    std::shared_ptr<ContinentButtonGroupController> _continentButtonGroup;
    stage::Subscription _opening;
};

using ToursButtonController = ContinentsButtonController<ToursButtonView>;
using WorldTourButtonController = ContinentsButtonController<WorldTourButtonView>;
REGISTER_SCREEN(ToursButtonView, ToursButtonController);
REGISTER_SCREEN(WorldTourButtonView, WorldTourButtonController);

// The world tour in the second version of the bottom bar. Its template contains the buttons of its continents. Its icon
// alternates between the tour and the continent that the player has reached.
class WorldTourV2ButtonView final : public CategoryButtonView {
public:
    // The continents, in the tour's order. Despite their names, ContinentButtonViews returns the images for the icon,
    // and ContinentViews the buttons that are visible while the category is open.
    const std::vector<stage::Ref<BaseContinentButtonView>>& ContinentButtonViews() const {
        return _continentButtonViews;
    }
    const std::vector<stage::Ref<BaseContinentButtonView>>& ContinentViews() const { return _continentViews; }

    void StartIconAnimation();
    void StopIconAnimation();
    void OnEnable() override {
        if (_isAnimated) StartIconAnimation();
    }

private:
    stage::Routine AlternateIcons();

    std::vector<stage::Ref<BaseContinentButtonView>> _continentButtonViews, _continentViews;
    stage::Ref<stage::ClipPlayer> _anim;
    std::shared_ptr<const stage::AnimationClip> _showIconClip, _showContinentClip;
    // How many seconds the icon shows the continent (`_iconTimer`), and then the tour (`_continentTimer`).
    float _iconTimer = 3, _continentTimer = 3;
    stage::Ref<stage::RectTransform> _showIconContainer, _showContinentContainer;
    bool _isAnimated = false;
    stage::RoutineHandle _iconAnimation;

    STAGE_DESCRIBE(WorldTourV2ButtonView, (CategoryButtonView), _continentButtonViews, _continentViews, _anim,
        _showIconClip, _showContinentClip, _iconTimer, _continentTimer, _showIconContainer, _showContinentContainer)
};

class WorldTourV2ButtonController final : public BaseButtonController<WorldTourV2ButtonView> {
    int Count() const override { return static_cast<int>(View()->ContinentViews().size()); }
    void OnViewLoaded() override;
    void FindCurrentStage();
    void CreateContent() override;
    void ReleaseContent() override;

    ContinentHighlight _highlight;
    int _currentContinentId = 0;
};
REGISTER_SCREEN(WorldTourV2ButtonView, WorldTourV2ButtonController);

void WorldTourV2ButtonView::StartIconAnimation() {
    _isAnimated = true;
    _iconAnimation.Stop();
    if (_anim && _showIconClip && _showContinentClip) _iconAnimation = stage::StartRoutine(*this, AlternateIcons());
}

void WorldTourV2ButtonView::StopIconAnimation() {
    _isAnimated = false;
    _iconAnimation.Stop();
    const auto setWidth = [](const stage::Ref<stage::RectTransform>& container, float width) {
        if (container) container->SetLocalScale({width, container->LocalScale().y, 0});
    };
    setWidth(_showIconContainer, 1);
    setWidth(_showContinentContainer, 0);
}

stage::Routine WorldTourV2ButtonView::AlternateIcons() {
    _anim->AddClip(_showIconClip, "icon");
    _anim->AddClip(_showContinentClip, "continent");
    while (true) {
        _anim->Play("continent");
        co_await stage::WaitForSeconds(_showContinentClip->Length + _iconTimer);
        _anim->Play("icon");
        co_await stage::WaitForSeconds(_showIconClip->Length + _continentTimer);
    }
}

void WorldTourV2ButtonController::OnViewLoaded() {
    FindCurrentStage();
    std::vector<std::shared_ptr<ContinentButtonController>> buttons;
    for (const auto& view : View()->ContinentViews()) {
        buttons.push_back(Create<ContinentButtonController>());
        buttons.back()->Initialize(*view);
    }
    const auto lobby = GetFeature<LobbyRoomFeature>();
    _highlight.Set(std::move(buttons), lobby->Continent().Id);
    Keep(lobby->OnContinentUpdated.Subscribe([this, lobby = lobby.get()] {
        const int continentId = lobby->Continent().Id;
        if (_highlight.MoveTo(continentId)) GetSoundService()->LoadAndPlayMusic(LobbyMusicName(continentId));
    }));
    ReleaseContent();
    BaseButtonController::OnViewLoaded();
}

// Finds the first continent that isn't complete, or the last one if all are complete.
void WorldTourV2ButtonController::FindCurrentStage() {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    stage::Ref<BaseContinentButtonView> shown;
    for (const auto& stop : View()->ContinentButtonViews()) {
        _currentContinentId = stop->ContinentId();
        const bool isComplete = collectibles->IsContinentComplete(_currentContinentId);
        if (isComplete || stop->ShowProgress()) shown = stop;
        if (!isComplete) break;
    }
    if (!shown || !shown->ShowProgress()) return;
    shown->GetObject().Show();
    View()->StartIconAnimation();
}

void WorldTourV2ButtonController::CreateContent() {
    GetFeature<LobbyRoomFeature>()->SetContinent(_currentContinentId, LobbyRoomFeature::NoRoom);
    View()->StopIconAnimation();
    for (const auto& view : View()->ContinentViews()) view->GetObject().Show();
}

void WorldTourV2ButtonController::ReleaseContent() {
    for (const auto& view : View()->ContinentViews()) view->GetObject().Hide();
    View()->StartIconAnimation();
}

}  // namespace Engine
