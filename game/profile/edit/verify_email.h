// The page where players enter the code from the e-mail that verifies their address.
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/screen/text.h"
#include "stage/widgets/input_field.h"

namespace Engine {

class VerifyEmailView final : public SubView<> {
public:
    stage::Ref<ExtendedButton> _verifyButton, _resendButton;
    stage::Ref<stage::Button> _closeButton;
    stage::Ref<stage::InputField> _codeInput;
    // The address that the code was sent to.
    stage::Ref<stage::Text> _address;

    STAGE_DESCRIBE(VerifyEmailView, (SubView<>), _verifyButton, _resendButton, _closeButton, _codeInput, _address)
};

class VerifyEmailController final : public BaseViewController<VerifyEmailView> {
public:
    stage::Event<> OnVerified;

    // Opens the page, after the server has sent a code to this address.
    void Verify(const std::string& email);

private:
    void OnViewLoaded() override;

    std::string _email;
};

}  // namespace Engine
