// Achievements on the screen: a panel for each category, and a row for each of its goals.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/profile/achievements/accomplishment_data.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/layout.h"

namespace Engine {

class AccomplishmentItemView final : public BaseView<AccomplishmentData> {
public:
    enum States { InProgress, Claimable, Completed };

    // The present stage, or that there is none left.
    void UpdateState();

    stage::Ref<ClaimButton> _claimBtn;
    stage::Ref<Engine::PackageView> PackageView;

private:
    stage::Ref<stage::Text> _titleText, _descriptionText, _stageText, _pointsText;
    stage::Ref<ImageProgressView> _progressBar;

    STAGE_DESCRIBE(AccomplishmentItemView, (BaseView<AccomplishmentData>), _claimBtn, PackageView, _titleText,
        _descriptionText, _stageText, _pointsText, _progressBar)
};

class AccomplishmentItemController final : public BaseViewController<AccomplishmentItemView, AccomplishmentData> {
public:
    // The next stage is there, or it did not work.
    stage::Event<> OnClaimCompleted;

    bool CanClaim() const { return Data()->CanClaim() && View()->_claimBtn->CanBeUsed(); }
    // As if its button was pressed.
    void Claim() { View()->_claimBtn->OnSubmit(); }

private:
    std::string DefaultAssetName() const override { return "PassportAchievementItem"; }
    void OnViewLoaded() override;
};

class AccomplishmentCategoryView final : public BaseView<AccomplishmentCategoryData> {
public:
    stage::Ref<stage::Button> _expandButton;
    // What its rows stand in.
    stage::Ref<stage::Object> CategoryItems;

    void UpdateNotificationsAndProgress();
    void SetOpen(bool isOpen);
    // It makes room for another one that opens, or comes back.
    void SetShown(bool isShown) { Fold(GetObject(), isShown); }
    // Then it takes no press.
    bool IsMoving() const { return _moving.IsActive(); }

private:
    void OnDataInjected() override;
    // Out, or up until it is gone.
    void Fold(stage::Object& column, bool isShown);

    stage::Ref<stage::Text> _categoryName, _progress;
    stage::Ref<stage::Object> _notification;
    stage::Ref<stage::LayoutElement> _head;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::RectTransform> _arrow;
    // Seconds.
    float _panelOpenDuration = 0.25f;
    // Of its head, in units. Its template shows it closed.
    float _openHeight = 124, _closedHeight = 240;
    stage::Tween _moving;

    STAGE_DESCRIBE(AccomplishmentCategoryView, (BaseView<AccomplishmentCategoryData>), _expandButton, CategoryItems,
        _categoryName, _progress, _notification, _head, _icon, _arrow, _panelOpenDuration)
};

class AccomplishmentCategoryController final
    : public BaseViewController<AccomplishmentCategoryView, AccomplishmentCategoryData> {
public:
    // Its head was pressed.
    stage::Event<> OnPressed;
    // What can be claimed in it has changed.
    stage::Event<> OnClaimableChanged;

    // With all its rows. Those that can't be loaded are missing, and the others stand.
    void Load(ResultCallback onComplete);
    const std::vector<std::shared_ptr<AccomplishmentItemController>>& AccomplishmentItemControllers() const {
        return _items;
    }

private:
    std::string DefaultAssetName() const override { return "AchievementCategoryItem"; }
    void OnViewLoaded() override;
    void LoadItem(const std::shared_ptr<AccomplishmentData>& accomplishment, ResultCallback onComplete);
    void SortItems();

    std::vector<std::shared_ptr<AccomplishmentItemController>> _items;
};

}  // namespace Engine
