/*
 * Plays the celebration of a completed set as a chain of timed tweens. Play picks the host or the
 * framed postcard, starts loading it and closes the curtains. Once they hide the stage, the view
 * shows it, lets the controller start the flights, and opens the curtains again. The controller
 * then waits until flights and curtains are done before it calls back. All waits are computed from
 * the constants below, not from the tweens themselves, so a changed duration must be used in both
 * places.
 */
#include "game/collections/collection_achievement.h"

#include <cmath>
#include <numbers>

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/into_image.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_feature.h"
#include "game/collections/collection_type_view.h"
#include "game/round/room_config.h"
#include "stage/motion/tween.h"

namespace Engine {

namespace {

// Seconds.
constexpr float CurtainTime = 0.35f, FlightTime = 0.45f, BetweenFlights = 0.05f;

// The size of the largest collectible, as a fraction of the ring's size.
constexpr float LargestThing = 0.3f;

}  // namespace

class CollectionAchievementView final : public BaseView<const CollectionData> {
public:
    stage::Ref<stage::Image> _host, _picture;
    stage::Ref<stage::Object> _frame;

    // Closes the curtains, calls back while they hide the stage, and opens them again.
    void Close(std::function<void()> onClosed) {
        // Hidden until the curtains have met, so that the host or postcard isn't seen too early.
        _stage->Hide();
        for (const auto& curtain : {_left, _right}) {
            const stage::Vector2 place = curtain->AnchoredPosition();
            // The curtains start one width outside and move to 0: with a width of 400, the left
            // one starts at -400 and the right one at 400.
            const float away = curtain == _left ? -curtain->Width() : curtain->Width();
            curtain->SetAnchoredPosition({away, place.y});
            Tweens().Register(stage::Tween::MoveAnchoredX(curtain, 0, CurtainTime).SetEase(stage::Ease::OutSine));
        }
        // Waits as long as the curtains move. Open comes after onClosed, so that whatever the
        // callback adds is in place before anything can be seen.
        Tweens().Register(stage::Tween::Sequence().Wait(CurtainTime).Call([this, onClosed = std::move(onClosed)] {
            _stage->Show();
            onClosed();
            Open();
        }));
    }

    // Flies copies of the collectibles from their cells into the ring, where they stay.
    void FlyIntoRing(const std::vector<stage::Ref<CollectibleCellView>>& cells) {
        const auto count = static_cast<float>(cells.size());
        const stage::Vector2 room = _ring->Size();
        const float around = std::numbers::pi_v<float> * std::min(room.x, room.y);
        // Things shrink when the ring gets crowded, so that together they fill at most 0.8 of its
        // circumference. In a ring of 400 by 400, 5 things get the full 120, but 12 get about 84.
        // The max avoids a division by zero when there are no cells.
        const float size = std::min(LargestThing * std::min(room.x, room.y), 0.8f * around / std::max(count, 1.0f));
        for (std::size_t i = 0; i < cells.size(); ++i) {
            const auto& picture = cells[i]->Picture();
            stage::Object& thing = picture->GetObject().Clone(&_ring->GetObject());
            stage::RectTransform& rect = *thing.GetRect();
            const stage::Vector2 former = picture->GetRect()->Size();
            // Anchored to the centre, so that the target computed below counts from the middle of
            // the ring.
            rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
            rect.SetSize({size, size});
            rect.SetPosition(picture->GetTransform().Position());
            // The copy already has its final size, and the scale makes it look as large as the
            // original at first. A picture of 150 with a size of 100 starts at 1.5 and shrinks to
            // 1 in flight.
            rect.SetLocalScale(stage::Vector3{1, 1, 1} * (std::min(former.x, former.y) / size));
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / count;
            // The first thing goes to x 0 and the largest y, the others follow at equal angles.
            // Subtracting the size keeps them inside the ring's edges.
            const stage::Vector2 place{std::sin(angle) * (room.x - size) / 2, std::cos(angle) * (room.y - size) / 2};
            const float delay = BetweenFlights * static_cast<float>(i);
            Tweens().Register(
                stage::Tween::MoveAnchored(rect, place, FlightTime).SetDelay(delay).SetEase(stage::Ease::OutBack));
            Tweens().Register(stage::Tween::Scale(rect, 1, FlightTime).SetDelay(delay));
        }
    }

private:
    void Open() {
        for (const auto& curtain : {_left, _right}) {
            const float away = (curtain == _left ? -1.0f : 1.0f) * curtain->Width();
            // The curtain is captured by value, because the list of the loop is gone when the
            // tween ends.
            Tweens().Register(stage::Tween::MoveAnchoredX(curtain, away, CurtainTime)
                                  .SetEase(stage::Ease::InSine)
                                  .OnComplete([curtain] { curtain->GetObject().Hide(); }));
        }
    }

    stage::Ref<stage::RectTransform> _left, _right, _ring;
    // The objects that appear behind the closed curtains, and are visible when these open.
    stage::Ref<stage::Object> _stage;

    STAGE_DESCRIBE(CollectionAchievementView, (BaseView<const CollectionData>), _host, _picture, _frame, _left, _right,
        _ring, _stage)
};
REGISTER_SCREEN(CollectionAchievementView, CollectionAchievementController);

void CollectionAchievementController::Play(stage::Ref<const CollectionTypeView> set, std::function<void()> onComplete) {
    const bool isPuzzle = IsPuzzle(*Data()->Collection);
    const auto view = View();
    view->_frame->SetActive(isPuzzle);
    view->_host->GetObject().SetActive(!isPuzzle);
    // Loading starts before the curtains close, which gives the image time to arrive while the
    // stage is hidden.
    if (isPuzzle)
        GetFeature<CollectibleItemFeature>()->LoadPostcard(
            *Data()->Collection, Data()->Tier, IntoImage(view->_picture));
    else
        GetAssetBundlesService()->LoadAsset<stage::Sprite>(
            GetFeature<CollectionFeature>()->LookOfRoom(*Data()->Collection)->Host, IntoImage(view->_host));
    view->Close([this, isPuzzle, set = std::move(set), onComplete = std::move(onComplete)] {
        if (!isPuzzle && set) View()->FlyIntoRing(set->Cells());
        // For 12 collectibles this is 0.45 + 12 * 0.05 = 1.05 seconds, and the last flight ends at
        // 1.0. A puzzle has no flights, so the max below makes it wait 0.35 seconds for the
        // curtains to open.
        const float flights = isPuzzle ? 0 : FlightTime + BetweenFlights * static_cast<float>(Data()->Set().size());
        Tweens().Register(stage::Tween::Sequence().Wait(std::max(flights, CurtainTime)).Call(onComplete));
    });
}

}  // namespace Engine
