// The interface of chests that open to show rewards.
#pragma once

#include <functional>

namespace Engine {

class IRevealChest {
public:
    virtual ~IRevealChest() = default;

    // Calls back at the moment when the rewards should appear.
    virtual void Open(std::function<void()> onComplete) = 0;
    virtual void SetVisibility(bool isVisible) = 0;
};

// A chest whose animations are played by other code. That code passes its functions to the constructor, and calls
// PopRewards at the moment when rewards come out.
class ChestOpenBaseLogic final : public IRevealChest {
public:
    using Callback = std::function<void()>;

    // `rewardsLoaded` opens the chest for the first time, `showAgain` opens it again, and `hide` hides it.
    ChestOpenBaseLogic(Callback showAgain, Callback rewardsLoaded, Callback hide)
        : _showAgain(std::move(showAgain)), _rewardsLoaded(std::move(rewardsLoaded)), _hide(std::move(hide)) {}

    void NotifyRewardsLoaded(Callback onChestOpened) {
        _onPopped = std::move(onChestOpened);
        _rewardsLoaded();
    }
    void PopRewards() {
        if (const Callback onPopped = std::exchange(_onPopped, {})) onPopped();
    }
    void Open(Callback onComplete) override {
        _onPopped = std::move(onComplete);
        _showAgain();
    }
    void SetVisibility(bool isVisible) override {
        if (!isVisible) _hide();
    }

private:
    const Callback _showAgain, _rewardsLoaded, _hide;
    Callback _onPopped;
};

}  // namespace Engine
