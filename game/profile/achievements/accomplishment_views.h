// The views of achievements: a panel for each category, and a row for each achievement in it.
#pragma once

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

    // Shows the current stage, or that all are complete.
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
    // Raised after a claim, when the next stage is shown.
    stage::Event<> OnClaimCompleted;

    bool CanClaim() const { return Data()->CanClaim() && View()->_claimBtn->CanBeUsed(); }
    // Claims as if the button had been pressed.
    void Claim() { View()->_claimBtn->OnSubmit(); }

private:
    std::string DefaultAssetName() const override { return "PassportAchievementItem"; }
    void OnViewLoaded() override;
};

class AccomplishmentCategoryView final : public BaseView<AccomplishmentCategoryData> {
public:
    stage::Ref<stage::Button> _expandButton;
    // The parent of the rows.
    stage::Ref<stage::Object> CategoryItems;

    void UpdateNotificationsAndProgress();
    void SetOpen(bool isOpen);
    // Hides the panel while another one is open, or shows it again.
    void SetShown(bool isShown) { SetUnfolded(GetObject(), isShown); }
    // Whether the panel is opening or closing. It ignores presses then.
    bool IsMoving() const { return _moving.IsActive(); }

private:
    void OnDataInjected() override;
    // Unfolds a column, or folds it until it disappears.
    void SetUnfolded(stage::Object& column, bool isShown);

    stage::Ref<stage::Text> _categoryName, _progress;
    stage::Ref<stage::Object> _notification;
    stage::Ref<stage::LayoutElement> _head;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::RectTransform> _arrow;
    // Seconds.
    float _panelOpenDuration = 0.25f;
    // The height of the panel's head while the panel is open, and while it is closed.
    float _openHeight = 124, _closedHeight = 240;
    stage::Tween _moving;

    STAGE_DESCRIBE(AccomplishmentCategoryView, (BaseView<AccomplishmentCategoryData>), _expandButton, CategoryItems,
        _categoryName, _progress, _notification, _head, _icon, _arrow, _panelOpenDuration)
};

class AccomplishmentCategoryController final
    : public BaseViewController<AccomplishmentCategoryView, AccomplishmentCategoryData> {
public:
    // Raised when the panel's head is pressed.
    stage::Event<> OnPressed;
    // Raised when the rewards to claim in this category may have changed.
    stage::Event<> OnClaimableChanged;

    // Loads the panel and all its rows. Rows that can't be loaded are left out.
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
