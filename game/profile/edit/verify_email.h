// Where the code from the letter is typed.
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
    // Where the code has been sent.
    stage::Ref<stage::Text> _address;

    STAGE_DESCRIBE(VerifyEmailView, (SubView<>), _verifyButton, _resendButton, _closeButton, _codeInput, _address)
};

class VerifyEmailController final : public BaseViewController<VerifyEmailView> {
public:
    stage::Event<> OnVerified;

    // The server has sent a code to this address.
    void Verify(const std::string& email);

private:
    void OnViewLoaded() override;

    std::string _email;
};

}  // namespace Engine
