/*
 * Shows a saved country and gender in the fields of a profile form, with "Not set" for a country
 * id that the catalogue lacks.
 */
#include "game/profile/edit/choice_fields.h"

#include "game/catalogue/profile.h"

namespace Engine {

STAGE_REGISTER(CountryField);
STAGE_REGISTER(GenderField);

void CountryField::Show(int countryId) {
    const GameContentCountry* const country = CountryFlag::FindCountry(countryId);
    if (_flag) _flag->Show(countryId);
    _name->SetText(country ? country->Name : "Not set");
}

// An empty or unknown value switches all three toggles off, and Gender() then returns an empty
// string.
void GenderField::SetGender(const std::string& gender) {
    _male->SetOn(gender == "m");
    _female->SetOn(gender == "f");
    _other->SetOn(gender == "o");
}

}  // namespace Engine
