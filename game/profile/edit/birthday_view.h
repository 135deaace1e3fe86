// An input field for a date: month, day and year. Players only need to type the digits.
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/profile/edit/birthday_date.h"
#include "stage/widgets/input_field.h"

namespace Engine {

class BirthdayView final : public BaseView<> {
public:
    // Returns an empty date unless there are three numbers.
    BirthdayDate Date() const;
    bool IsHalfTyped() const { return !_inputField->GetText().empty() && Date().IsEmpty(); }
    void SetDate(const BirthdayDate& date);
    // Shows that the date is wrong, and how to type it.
    void ShowProblem();

    // Turns "01151990" into "01/15/1990", and removes everything that isn't a digit.
    static std::string Format(const std::string& typed);

private:
    void OnWake() override;

    stage::Ref<stage::InputField> _inputField;
    stage::Subscription _typing;

    STAGE_DESCRIBE(BirthdayView, (BaseView<>), _inputField)
};

}  // namespace Engine
