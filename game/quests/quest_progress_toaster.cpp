/*
 * Shows a toaster whose bar runs from a quest's old progress to its current one, and a second
 * toaster if the quest is complete. The first callback fills in the card and stores a reference to
 * the view, and the second starts the animation through that reference. When the bar of a complete
 * quest has filled up, an icon replaces the reward.
 */
#include "game/quests/quest_progress_toaster.h"

#include "framework/ui/popups/toaster_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/quests/quest_models.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/system/format.h"

namespace Engine {

using stage::Tween;

class QuestProgressView final : public BaseToasterView {
public:
    void InitializeCard(const QuestModel& quest, std::int64_t oldProgress) {
        _title->SetText(quest.Message.title());
        _description->SetText(quest.Message.description());
        _from = oldProgress;
        _to = quest.CurrentProgress();
        // MaxProgress is at least 1, so Fill doesn't divide by zero.
        _whole = quest.MaxProgress();
        GetService<InventoryBingoService>()->Display(quest.Message.rewarditems(), *_reward);
        Fill(_from);
    }

    void ShowProgress() {
        Tweens().Register(Tween::Value(_from, _to, _animDuration, [this](std::int64_t progress) { Fill(progress); })
                              .SetTarget(this)
                              .OnComplete([this] { OnProgressFilled(); }));
    }

private:
    void Fill(std::int64_t progress) {
        _progress->SetFillAmount(static_cast<float>(progress) / static_cast<float>(_whole));
        _progressText->SetText(stage::Format("{0}/{1}", progress, _whole));
    }

    void OnProgressFilled() {
        // A quest at 3 of 5 ends here and keeps its reward in view. One at 5 of 5 goes on to the
        // icon.
        if (_to < _whole) return;
        _reward->GetObject().Hide();
        _completedIcon->GetObject().Show();
        // Start at no size, so that the icon visibly grows to 1.
        _completedIcon->SetLocalScale({0, 0, 1});
        Tweens().Register(Tween::Scale(_completedIcon, 1, _completeShowDuration).SetEase(stage::Ease::OutBack));
    }

    stage::Ref<stage::Text> _title, _description, _progressText;
    stage::Ref<stage::Image> _progress;
    stage::Ref<stage::RectTransform> _completedIcon;
    stage::Ref<PackageView> _reward;
    float _animDuration = 1, _completeShowDuration = 0.3f;
    std::int64_t _from = 0, _to = 0, _whole = 1;

    STAGE_DESCRIBE(QuestProgressView, (BaseToasterView), _title, _description, _progressText, _progress, _completedIcon,
        _reward, _animDuration, _completeShowDuration)
};
STAGE_REGISTER(QuestProgressView);

void ShowQuestProgress(ToasterService& toasters, const QuestModel& quest, std::int64_t oldProgress) {
    // Both callbacks share this holder, because the view is known only once the first one runs.
    // They get a copy of the quest, so later changes to the shared quest don't alter the note.
    const auto shown = std::make_shared<stage::Ref<QuestProgressView>>();
    toasters.ShowToaster<QuestProgressView>(
        "QuestProgressToaster", "",
        [shown, quest, oldProgress](QuestProgressView& view) {
            *shown = &view;
            view.InitializeCard(quest, oldProgress);
        },
        [shown](const Result<>&) {
            // There is nothing to animate if the first callback hasn't set the view.
            if (*shown) (*shown)->ShowProgress();
        });
    if (quest.IsComplete()) toasters.ShowToaster("ToasterQuest", quest.Message.title());
}

}  // namespace Engine
