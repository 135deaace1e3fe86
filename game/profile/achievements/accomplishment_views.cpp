#include "game/profile/achievements/accomplishment_views.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "framework/texts/currency_utils.h"
#include "framework/ui/into_image.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/profile/achievements/accomplishment_feature.h"
#include "stage/motion/tween.h"
#include "stage/system/format.h"

namespace Engine {

REGISTER_SCREEN(AccomplishmentItemView, AccomplishmentItemController);
REGISTER_SCREEN(AccomplishmentCategoryView, AccomplishmentCategoryController);

void AccomplishmentItemView::UpdateState() {
    const AccomplishmentData& accomplishment = *Data();
    const pellavo::Quest& stage = accomplishment.Quest();
    SetState(accomplishment.IsComplete() ? Completed : accomplishment.IsStageComplete() ? Claimable : InProgress);
    _titleText->SetText(stage.title());
    _descriptionText->SetText(stage.description());
    _stageText->SetText(stage::Format("{0}/{1}", accomplishment.CompletedStages(), stage.laststage()));
    _pointsText->SetText("+" + CurrencyUtils::InFull(accomplishment.Points()) + " points");
    _pointsText->GetObject().SetActive(!accomplishment.IsComplete());
    _progressBar->SetProgress(static_cast<float>(stage.currentprogress()), static_cast<float>(stage.maxprogress()));
    _claimBtn->GetObject().SetActive(accomplishment.CanClaim());
    _claimBtn->SetInteractable(true);
    PackageView->Clear();
    if (!accomplishment.IsComplete()) GetService<InventoryBingoService>()->Display(stage.rewarditems(), *PackageView);
}

void AccomplishmentItemController::OnViewLoaded() {
    if (!Data()) return;
    View()->UpdateState();
    const auto feature = GetFeature<AccomplishmentFeature>();
    Keep(View()->_claimBtn->WhenPressed(
        *this, *View()->PackageView,
        [this, feature](
            RewardCallback onAnswer) { feature->ClaimAccomplishment(Data()->Quest().id(), std::move(onAnswer)); },
        [this] {
            View()->UpdateState();
            OnClaimCompleted.Raise();
        }));
    // A stage may be reached while he looks at it.
    Keep(feature->OnAccomplishmentsProgressed.Subscribe([this] {
        if (View()->_claimBtn->IsInteractable()) View()->UpdateState();
    }));
}

void AccomplishmentCategoryView::OnDataInjected() {
    _categoryName->SetText(Data()->Name);
    ShowSoon(_icon, Data()->IconAssetName);
    UpdateNotificationsAndProgress();
}

void AccomplishmentCategoryView::UpdateNotificationsAndProgress() {
    _progress->SetText(stage::Format("{0}/{1}", Data()->SumCompletedStages(), Data()->SumLastStages()));
    _notification->SetActive(Data()->SumClaimableAccomplishments() > 0);
}

void AccomplishmentCategoryView::Open() {
    CategoryItems->Show();
    Next->Hide();
    _head->SetPreferredSize({-1, _openHeight});
    Move(0, 1, [](float) {});
}

void AccomplishmentCategoryView::Close(std::function<void()> onClosed) {
    // The others come up as it folds.
    Move(1, 0, [this, height = GetRect()->Height()](float part) {
        _panel->SetPreferredSize({-1, std::lerp(_closedHeight, height, part)});
    });
    _moving.OnComplete([this, onClosed = std::move(onClosed)] {
        ShowClosed();
        onClosed();
    });
}

void AccomplishmentCategoryView::ShowClosed() {
    CategoryItems->Hide();
    Next->Show();
    _head->SetPreferredSize({-1, _closedHeight});
    _panel->SetPreferredSize({-1, -1});
}

void AccomplishmentCategoryView::Move(float from, float to, std::function<void(float)> fold) {
    const auto unfold = [this, fold = std::move(fold)](float part) {
        _categoryCanvas->SetAlpha(part);
        CategoryItems->GetRect()->SetLocalScale({1, part, 1});
        fold(part);
    };
    _moving =
        Tweens().Register(stage::Tween::Value(from, to, _panelOpenDuration, unfold).SetEase(stage::Ease::OutQuad));
    Tweens().Register(stage::Tween::Rotate(_arrow, 180 * to, _panelOpenDuration).SetEase(stage::Ease::OutBack));
}

void AccomplishmentCategoryView::SetClosedHeight(float height) {
    _closedHeight = height;
    if (!CategoryItems->IsActive()) _head->SetPreferredSize({-1, height});
}

std::size_t AccomplishmentCategoryView::WaitingRows() const {
    constexpr float Row = 168;
    return static_cast<std::size_t>(std::max((_closedHeight - _openHeight) / Row, 1.f));
}

void AccomplishmentCategoryController::Load(ResultCallback onComplete) {
    OperationsQueue queue = CreateOperationQueue();
    queue.Then([this](ResultCallback done) { Initialize(std::move(done)); }).Then([](ResultCallback done) {
        done({});
    });
    for (const auto& accomplishment : Data()->Accomplishments)
        queue.And([this, accomplishment](ResultCallback done) { LoadItem(accomplishment, std::move(done)); });
    queue
        .Finally([this, onComplete = std::move(onComplete)](const Result<>& result) {
            if (result.Success()) SortItems();
            onComplete(result);
        })
        .Run("AccomplishmentCategoryController.Load");
}

void AccomplishmentCategoryController::LoadItem(
    const std::shared_ptr<AccomplishmentData>& accomplishment, ResultCallback onComplete) {
    const auto item = Create<AccomplishmentItemController>(accomplishment);
    item->Initialize([this, item, onComplete = std::move(onComplete)](const Result<>& loaded) {
        // He may have closed the passport meanwhile.
        if (loaded.Success() && item->View()) {
            item->View()->GetObject().SetParent(View()->CategoryItems.Get(), stage::Reparent::KeepLocal);
            Keep(item->OnClaimCompleted.Subscribe([this] {
                SortItems();
                OnClaimableChanged.Raise();
            }));
            _items.push_back(item);
        }
        onComplete({});
    });
}

void AccomplishmentCategoryController::OnViewLoaded() {
    if (!Data()) return;
    View()->ShowClosed();
    Keep(View()->_expandButton->OnClick.Subscribe([this] {
        if (!View()->IsMoving()) OnPressed.Raise();
    }));
    const auto feature = GetFeature<AccomplishmentFeature>();
    const auto update = [this] {
        View()->UpdateNotificationsAndProgress();
        OnClaimableChanged.Raise();
    };
    Keep(feature->OnAccomplishmentClaimed.Subscribe(update));
    Keep(feature->OnAccomplishmentsProgressed.Subscribe(update));
}

void AccomplishmentCategoryController::SetOpen(bool isOpen) {
    const auto sort = [this, isOpen] {
        _isOpen = isOpen;
        SortItems();
    };
    if (!isOpen) return View()->Close(WhileAlive(sort));
    View()->Open();
    sort();
}

void AccomplishmentCategoryController::SetClosedHeight(float height) {
    View()->SetClosedHeight(height);
    SortItems();
}

void AccomplishmentCategoryController::SortItems() {
    const auto place = [](const auto& item, const stage::Ref<stage::Object>& parent) {
        item->View()->GetObject().SetParent(parent.Get(), stage::Reparent::KeepLocal);
        item->View()->GetObject().SetAsLastSibling();
    };
    std::ranges::stable_sort(_items, {}, [](const auto& item) { return item->Data()->DisplayOrder(); });
    for (const auto& item : _items) place(item, View()->CategoryItems);
    if (_isOpen) return;
    auto waiting = _items;
    std::ranges::stable_sort(waiting, {}, [](const auto& item) { return item->Data()->WayLeft(); });
    for (const auto& item : waiting | std::views::take(View()->WaitingRows())) place(item, View()->Next);
}

}  // namespace Engine
