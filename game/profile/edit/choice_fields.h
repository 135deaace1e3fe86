// The fields of a profile that need no typing: the country and the gender.
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/profile/edit/country_flag.h"
#include "stage/screen/text.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class CountryField final : public BaseView<> {
public:
    void Show(int countryId);

private:
    stage::Ref<CountryFlag> _flag;
    stage::Ref<stage::Text> _name;

    STAGE_DESCRIBE(CountryField, (BaseView<>), _flag, _name)
};

class GenderField final : public BaseView<> {
public:
    // "m", "f", "o", or empty.
    std::string Gender() const { return _male->IsOn() ? "m" : _female->IsOn() ? "f" : _other->IsOn() ? "o" : ""; }
    void SetGender(const std::string& gender);

private:
    stage::Ref<stage::Toggle> _male, _female, _other;

    STAGE_DESCRIBE(GenderField, (BaseView<>), _male, _female, _other)
};

}  // namespace Engine
