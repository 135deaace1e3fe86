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
    // What its rows stand in; and while it is closed, those that wait for him.
    stage::Ref<stage::Object> CategoryItems, Next;

    void UpdateNotificationsAndProgress();
    void Open();
    void Close(std::function<void()> onClosed);
    void ShowClosed();
    // It opens or closes, and takes no press.
    bool IsMoving() const { return _moving.IsActive(); }
    void SetClosedHeight(float height);
    // As many as find room in there.
    std::size_t WaitingRows() const;

private:
    void OnDataInjected() override;
    // From closed, 0, to open, 1, or back.
    void Move(float from, float to, std::function<void(float)> fold);

    stage::Ref<stage::Text> _categoryName, _progress;
    stage::Ref<stage::Object> _notification;
    // All of it, and its head alone.
    stage::Ref<stage::LayoutElement> _panel, _head;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::RectTransform> _arrow;
    stage::Ref<stage::CanvasGroup> _categoryCanvas;
    // Seconds.
    float _panelOpenDuration = 0.25f;
    // Units.
    float _openHeight = 124, _closedHeight = 300;
    stage::Tween _moving;

    STAGE_DESCRIBE(AccomplishmentCategoryView, (BaseView<AccomplishmentCategoryData>), _expandButton, CategoryItems,
        Next, _categoryName, _progress, _notification, _panel, _head, _icon, _arrow, _categoryCanvas,
        _panelOpenDuration)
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
    void SetOpen(bool isOpen);
    void SetClosedHeight(float height);
    const std::vector<std::shared_ptr<AccomplishmentItemController>>& AccomplishmentItemControllers() const {
        return _items;
    }

private:
    std::string DefaultAssetName() const override { return "AchievementCategoryItem"; }
    void OnViewLoaded() override;
    void LoadItem(const std::shared_ptr<AccomplishmentData>& accomplishment, ResultCallback onComplete);
    void SortItems();

    bool _isOpen = false;
    std::vector<std::shared_ptr<AccomplishmentItemController>> _items;
};

}  // namespace Engine
