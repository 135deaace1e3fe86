// The base of all effects that fly to a square and change it: a free daub, a bonus, an explosion.
//
// Change the round's data before you start an effect. PlayOnSquare calls `landed` when the effect should have arrived,
// even if the card is out of view or the template is missing. Anything that has to wait for the effect belongs in that
// callback.
//
// A controller has one template, and shows a copy of it for each effect, unless Play::Look names another template.
// Several effects can play at the same time.
//
// To add an effect, add a template to assets/room/effects/, with its sparks and its sound. What a power-up does is in
// play/power_up_kinds.cpp or play/power_up_choices.cpp, and on the server in practice/rooms/power_ups.cpp.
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

// Returns a function that returns the current place of `thing` or, once `thing` is gone, its last place.
std::function<stage::Vector3()> PlaceOf(const stage::Ref<stage::RectTransform>& thing);

class RoomGameAnimationController : public BaseController<> {
public:
    // Call this before Initialize.
    void SetDefaultAssetName(std::string assetName) { _assetName = std::move(assetName); }

    // False while the card is scrolled out of view.
    bool IsCardVisible(int cardPosition) const;

protected:
    struct Target {
        int CardPosition = 0;
        // The square's data. With it, the effect finds the square even after a shuffle.
        std::shared_ptr<SquareData> Square;
    };
    struct Play {
        Target To;
        // Returns the place where the effect starts. If empty, the effect starts at the square itself.
        std::function<stage::Vector3()> From;
        // Seconds.
        float Delay = 0;
        // Multiplies the length of the effect: with 2, it takes twice as long.
        float DurationFactor = 1;
        // Called before the effect's first frame.
        std::function<void(RoomEffectView& view)> Prepare;
        // The template of this effect. If null, the controller's own template is used.
        std::shared_ptr<const stage::Template> Look;
        // Whether the effect is shown without its sound, because several effects share one sound.
        bool IsSilent = false;
        // Whether the effect is shown even if its card is out of view, because it crosses the screen.
        bool IsAlwaysSeen = false;
    };
    void PlayOnSquare(const Play& play, std::function<void()> landed);
    // Find a square or a card on the board. Both functions return null if the card is gone.
    std::shared_ptr<SquareController> Find(const Target& target) const;
    std::shared_ptr<ICardController> FindCard(int cardPosition) const;

    // Completes immediately: a round doesn't wait for templates.
    void OnInitialize(ResultCallback operationComplete) override;

    // `delay` is in seconds. Doesn't call back if the controller has been disposed by then.
    void StartTimer(float delay, std::function<void()> onComplete);
    // Shows a copy of the template on the board and removes it when it has finished. Null if there is no template.
    RoomEffectView* Show(const stage::RectTransform& target, const Play& play);

    std::shared_ptr<BoardController> Board() const;
    std::shared_ptr<FreeDaubController> FreeDaubs() const;

private:
    void PlaySound(const RoomEffectView& view);

    std::string _assetName;
    std::shared_ptr<const stage::Template> _look;
    // The frame in which the last sound began. Effects that start in the same frame play only one sound.
    std::int64_t _lastSoundFrame = -1;
};

}  // namespace Engine
