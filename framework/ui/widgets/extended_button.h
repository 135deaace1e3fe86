// The usual button of the game. It makes a click sound, grows under the pointer, shrinks for a moment when it is
// pressed, and reports presses to analytics.
//
//     Keep(View()->_joinButton->WhenPressed([this](ResultCallback done) { GetFeature<Clubs>()->Join(_id, done); }));
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/core/result.h"
#include "framework/core/service_access.h"
#include "framework/ui/view_target.h"
#include "framework/ui/widgets/graphic_scale_governor.h"
#include "stage/sound/audio_clip.h"
#include "stage/widgets/button.h"

namespace stage {
class Text;
}

namespace Foundation {

// Whether an action button closes the popup in front, and when.
enum class AutomaticClose { Disabled, Before, After };
BOOST_DESCRIBE_ENUM(AutomaticClose, Disabled, Before, After)

class ExtendedButton : public stage::Button, public IViewTarget, public ServiceAccess<ExtendedButton> {
public:
    // Raised by each press while the button is enabled, with any mouse button or finger.
    stage::Event<const stage::PointerEvent&> OnPointerDownEvent;

    // Disables the button when it is pressed, and calls `ask`, which sends a request and has to call back once. After a
    // failure, an alert is shown and the player can try again. After a success, the button stays disabled until
    // SetInteractable(true) is called.
    stage::Subscription WhenPressed(std::function<void(ResultCallback onAnswer)> ask);

    stage::Ref<stage::RectTransform> ViewTarget() const override { return _viewTarget; }
    // Returns the button's text. Null for a button that shows only an image.
    const stage::Ref<stage::Text>& GetButtonText() const { return ButtonText; }
    bool SupportText() const { return static_cast<bool>(ButtonText); }
    virtual void SetButtonText(const std::string& text);

    void EnableAnalytics(bool enable) { _emitAnalytics = enable; }
    void EnableHoverScale(bool value, bool immediately = false);
    // OnPointerFocused makes the button grow as if the pointer were over it. OnPointerUnfocused ends that.
    void OnPointerFocused();
    void OnPointerUnfocused();

    virtual void Validate(Result<>& result);

    static std::shared_ptr<ServiceResolver> GetServiceResolver();

    void OnWake() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnPointerDown(const stage::PointerEvent& event) override;
    void OnPointerClick(const stage::PointerEvent& event) override;
    void OnPointerEnter(const stage::PointerEvent& event) override;
    void OnPointerExit(const stage::PointerEvent& event) override;

protected:
    // Called before a press runs the function that was passed to WhenPressed. Returns false if the player has to do
    // something else first.
    virtual bool CanSendRequest() { return true; }
    void ShowState(stage::WidgetState state, bool immediately) override;
    AutomaticClose GetAutomaticClose() const { return _automaticClose; }

private:
    void Report();
    void PlayClickSound();

    bool _enableSound = true;
    std::shared_ptr<const stage::AudioClip> _clickSound;
    // Removes all subscribers of OnClick after the first click.
    bool _deactivateOnClick = false;
    AutomaticClose _automaticClose = AutomaticClose::Disabled;
    // The object that is scaled. If null, the button itself.
    stage::Ref<stage::RectTransform> _viewTarget;
    stage::Ref<stage::Text> ButtonText;
    // Uses the values below instead of those that all buttons share.
    bool UseCustomSettings = false;
    stage::Vector3 HoverScale{1.05f, 1.05f, 1.05f};
    stage::Ease HoverEase = stage::Ease::OutSine;
    float HoverEffectDuration = 0.2f;
    stage::Vector3 PunchScale{-0.2f, -0.2f, -0.2f};
    float PunchEffectDuration = 0.2f;
    GraphicScaleGovernor _graphicScaleGovernor;
    bool _emitAnalytics = true;

    bool _hasStarted = false;
    bool _hasPointerFocused = false;
    bool _isDisabled = false;
    bool _isAwaitingAnswer = false;

    STAGE_DESCRIBE(ExtendedButton, (stage::Button), SetButtonText, _enableSound, _clickSound, _deactivateOnClick,
        _automaticClose, _viewTarget, ButtonText, UseCustomSettings, HoverScale, HoverEase, HoverEffectDuration,
        PunchScale, PunchEffectDuration, _graphicScaleGovernor, _emitAnalytics)
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::ExtendedButton);
}
