// A field for a date: month, day and year. Whoever types only needs digits.
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/profile/edit/birthday_date.h"
#include "stage/widgets/input_field.h"

namespace Engine {

class BirthdayView final : public BaseView<> {
public:
    // Empty unless there are three numbers.
    BirthdayDate Date() const;
    bool IsHalfTyped() const { return !_inputField->GetText().empty() && Date().IsEmpty(); }
    void SetDate(const BirthdayDate& date);
    // The server did not take it.
    void ShowProblem();

    // "01151990" becomes "01/15/1990"; whatever is no digit goes.
    static std::string Format(const std::string& typed);

private:
    void OnWake() override;

    stage::Ref<stage::InputField> _inputField;
    stage::Subscription _typing;

    STAGE_DESCRIBE(BirthdayView, (BaseView<>), _inputField)
};

}  // namespace Engine
