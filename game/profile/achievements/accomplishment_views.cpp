/*
 * Shows achievements as panels that fold open, one for each category, with a row for each
 * achievement. A category controller loads its panel, then the rows, and sorts them. A row sends
 * its claim to AccomplishmentFeature, redraws itself and raises OnClaimCompleted, upon which the
 * category sorts its rows again. The feature's events refresh the numbers on the panels. A press
 * on a panel is only reported through OnPressed; opening and closing is up to whoever listens.
 */
#include "game/profile/achievements/accomplishment_views.h"

#include <algorithm>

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
    // Complete is tested first, since the last stage of a complete achievement can still have full
    // progress and would look claimable.
    SetState(accomplishment.IsComplete() ? Completed : accomplishment.IsStageComplete() ? Claimable : InProgress);
    _titleText->SetText(stage.title());
    _descriptionText->SetText(stage.description());
    // In stage 3 of 5 this reads "2/5", because the current stage isn't counted until it is
    // claimed. A complete achievement reads "5/5".
    _stageText->SetText(stage::Format("{0}/{1}", accomplishment.CompletedStages(), stage.laststage()));
    _pointsText->SetText("+" + CurrencyUtils::InFull(accomplishment.Points()) + " points");
    _pointsText->GetObject().SetActive(!accomplishment.IsComplete());
    _progressBar->SetProgress(static_cast<float>(stage.currentprogress()), static_cast<float>(stage.maxprogress()));
    _claimBtn->GetObject().SetActive(accomplishment.CanClaim());
    _claimBtn->SetInteractable(true);
    // Remove the former stage's rewards first. A complete achievement has none left to show.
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
    // Update the row when there is progress: the player may be looking at it when a stage is completed.
    Keep(feature->OnAccomplishmentsProgressed.Subscribe([this] {
        // UpdateState makes the button interactable again, so a row whose button is switched off,
        // as during a claim, is left alone. It is redrawn when the claim completes.
        if (View()->_claimBtn->IsInteractable()) View()->UpdateState();
    }));
}

void AccomplishmentCategoryView::OnDataInjected() {
    _categoryName->SetText(Data()->Name);
    ShowWhenLoaded(_icon, Data()->IconAssetName);
    UpdateNotificationsAndProgress();
}

void AccomplishmentCategoryView::UpdateNotificationsAndProgress() {
    _progress->SetText(stage::Format("{0}/{1}", Data()->SumCompletedStages(), Data()->SumLastStages()));
    _notification->SetActive(Data()->SumClaimableAccomplishments() > 0);
}

void AccomplishmentCategoryView::SetOpen(bool isOpen) {
    SetUnfolded(*CategoryItems, isOpen);
    const auto resize = [this](float height) { _head->SetPreferredSize({-1, height}); };
    // Start from the present height, not from a fixed one, so that the head doesn't jump if it is
    // still moving.
    const float height = _head->PreferredSize(stage::Axis::Vertical);
    Tweens().Register(stage::Tween::Value(height, isOpen ? _openHeight : _closedHeight, _panelOpenDuration, resize)
                          .SetEase(stage::Ease::OutQuad));
    Tweens().Register(stage::Tween::Rotate(_arrow, isOpen ? 180 : 0, _panelOpenDuration).SetEase(stage::Ease::OutBack));
}

void AccomplishmentCategoryView::SetUnfolded(stage::Object& column, bool isShown) {
    // The column must be visible while it moves, even when it is being folded.
    column.Show();
    const auto unfold = [&column, &rows = column.FindOrAdd<stage::ColumnLayout>(),
                            &room = column.FindOrAdd<stage::LayoutElement>(),
                            &canvas = column.FindOrAdd<stage::CanvasGroup>()](float part) {
        const float height = part * rows.PreferredSize(stage::Axis::Vertical);
        // Below 1 the height is forced: with rows 600 high, a part of 0.25 gives 150. At 1 the
        // value -1 lifts the override, so the column can follow its rows again.
        room.SetPreferredSize({-1, part < 1 ? height : -1});
        canvas.SetAlpha(part);
        // The layout has a minimum height. To make the column even shorter, scale it down.
        const float least = std::max(rows.MinSize(stage::Axis::Vertical), 1.f);
        // With a least height of 200, a height of 150 gives a scale of 0.75, while 300 is capped
        // at 1. The lower bound of 1 above prevents a division by zero.
        column.GetRect()->SetLocalScale({1, std::min(height / least, 1.f), 1});
    };
    // The tween begins at fully folded or fully unfolded, whatever the present state, so a call in
    // the middle of a move would jump. SetOpen and SetShown share _moving, and IsMoving reports
    // the latest of them.
    _moving = Tweens().Register(stage::Tween::Value(isShown ? 0 : 1, isShown ? 1 : 0, _panelOpenDuration, unfold)
                                    .SetEase(stage::Ease::OutQuad));
    // Deactivate a folded column only at the end, or it would vanish without moving.
    _moving.OnComplete([&column, isShown] { column.SetActive(isShown); });
}

void AccomplishmentCategoryController::Load(ResultCallback onComplete) {
    OperationsQueue queue = CreateOperationQueue();
    // The panel comes first, because the rows are put into its CategoryItems. The empty step gives
    // the rows something to run alongside.
    queue.Then([this](ResultCallback done) { Initialize(std::move(done)); }).Then([](ResultCallback done) {
        done({});
    });
    for (const auto& accomplishment : Data()->Accomplishments)
        queue.And([this, accomplishment](ResultCallback done) { LoadItem(accomplishment, std::move(done)); });
    queue
        .Finally([this, onComplete = std::move(onComplete)](const Result<>& result) {
            // The rows arrive in the order in which they finish loading, so they are sorted once
            // at the end.
            if (result.Success()) SortItems();
            onComplete(result);
        })
        .Run("AccomplishmentCategoryController.Load");
}

void AccomplishmentCategoryController::LoadItem(
    const std::shared_ptr<AccomplishmentData>& accomplishment, ResultCallback onComplete) {
    const auto item = Create<AccomplishmentItemController>(accomplishment);
    // The callback holds the item, which keeps the row's controller alive until its view has
    // loaded.
    item->Initialize([this, item, onComplete = std::move(onComplete)](const Result<>& loaded) {
        // Add the row, unless the player has closed the passport in the meantime.
        if (loaded.Success() && item->View()) {
            item->View()->GetObject().SetParent(View()->CategoryItems.Get(), stage::Reparent::KeepLocal);
            Keep(item->OnClaimCompleted.Subscribe([this] {
                SortItems();
                OnClaimableChanged.Raise();
            }));
            _items.push_back(item);
        }
        // Report success even if the row failed, so that one bad row doesn't make the whole
        // category fail.
        onComplete({});
    });
}

void AccomplishmentCategoryController::OnViewLoaded() {
    if (!Data()) return;
    Keep(View()->_expandButton->OnClick.Subscribe([this] {
        if (!View()->IsMoving()) OnPressed.Raise();
    }));
    const auto feature = GetFeature<AccomplishmentFeature>();
    // The feature's events don't say which achievement changed, so this also runs for changes in
    // other categories.
    const auto update = [this] {
        View()->UpdateNotificationsAndProgress();
        OnClaimableChanged.Raise();
    };
    Keep(feature->OnAccomplishmentClaimed.Subscribe(update));
    Keep(feature->OnAccomplishmentsProgressed.Subscribe(update));
}

void AccomplishmentCategoryController::SortItems() {
    std::ranges::stable_sort(_items, {}, [](const auto& item) { return item->Data()->DisplayOrder(); });
    // Moving each row to the end in turn leaves the rows on screen in the order of _items. Each
    // item here has a view, because LoadItem adds no others.
    for (const auto& item : _items) item->View()->GetObject().SetAsLastSibling();
}

}  // namespace Engine
