// The one road of everything that flies onto a square and does something there: a free daub, a bonus, an explosion.
//
// The round's data have changed before. The picture follows, and `landed` runs when it should have arrived: by the
// clock, whether or not the card can be seen and whatever is missing. What follows from the effect hangs on that alone.
//
// One controller has one template; each play shows a copy of its own, and several may play at once.
//
// A new look is a template in assets/room/effects/, sparks and sound with it. Power-ups stand in one table,
// play/power_up_kinds.cpp; their other side is practice/rooms/power_ups.cpp.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace stage {
class Template;
}

namespace Engine {

class BoardController;
class FreeDaubController;
class ICardController;
class RoomEffectView;
class SquareController;
struct SquareData;

// Where something flies from: wherever it is by then.
std::function<stage::Vector3()> PlaceOf(const stage::Ref<stage::RectTransform>& thing);

class RoomGameAnimationController : public BaseController<> {
public:
    // Before it is initialized.
    void SetDefaultAssetName(std::string assetName) { _assetName = std::move(assetName); }

    // Also true where all cards are on the screen.
    bool IsCardVisible(int cardPosition) const;

protected:
    struct Target {
        int CardPosition = 0;
        // Followed wherever a shuffle brings it.
        std::shared_ptr<SquareData> Square;
    };
    struct Play {
        Target To;
        // Asked when the play begins. Without it, from the square itself.
        std::function<stage::Vector3()> From;
        // Seconds.
        float Delay = 0;
        // 2 takes twice as long.
        float Speed = 1;
        // Before the first frame.
        std::function<void(RoomEffectView& view)> Prepare;
        // In place of the controller's own.
        std::shared_ptr<const stage::Template> Look;
        // Where one sound speaks for many.
        bool IsSilent = false;
        // It passes over the screen, even if its card is out of sight.
        bool IsAlwaysSeen = false;
    };
    void PlayOnSquare(const Play& play, std::function<void()> landed);
    // Nothing once the card has gone.
    std::shared_ptr<SquareController> Find(const Target& target) const;
    std::shared_ptr<ICardController> FindCard(int cardPosition) const;

    // Ready at once: a round waits for no picture.
    void OnInitialize(ResultCallback operationComplete) override;

    // Steps of a play; none follows once the controller has ended. Seconds.
    void StartTimer(float delay, std::function<void()> onComplete);
    // A copy on the board, which goes by itself. Nothing when the template is missing.
    RoomEffectView* Show(const stage::RectTransform& target, const Play& play);

    std::shared_ptr<BoardController> Board() const;
    std::shared_ptr<FreeDaubController> FreeDaubs() const;

private:
    void PlaySound(const RoomEffectView& view);

    std::string _assetName;
    std::shared_ptr<const stage::Template> _look;
    // Equal sounds of one frame sound once.
    std::int64_t _lastSoundFrame = -1;
};

}  // namespace Engine
