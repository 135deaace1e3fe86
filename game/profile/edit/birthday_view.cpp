/*
 * Turns loosely typed digits into a date: text that changes in the input field goes through
 * Format, and Date reads it back once it is complete.
 */
#include "game/profile/edit/birthday_view.h"

#include <algorithm>
#include <cstdio>

#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(BirthdayView);

std::string BirthdayView::Format(const std::string& typed) {
    constexpr std::size_t AfterMonth = 2, AfterDay = 5;
    std::string text;
    std::copy_if(
        typed.begin(), typed.end(), std::back_inserter(text), [](char sign) { return sign >= '0' && sign <= '9'; });
    // The second place counts the slash inserted first: "01151990" becomes "01/151990", then
    // "01/15/1990". Two digits alone get no slash yet, so the player can delete one without it
    // coming back at once.
    for (const std::size_t place : {AfterMonth, AfterDay})
        if (text.size() > place) text.insert(place, "/");
    return text;
}

void BirthdayView::OnWake() {
    BaseView::OnWake();
    _typing = _inputField->OnValueChanged.Subscribe([this](const std::string& typed) {
        const std::string text = Format(typed);
        if (text == typed) return;
        _inputField->SetTextSilently(text);
        _inputField->MoveCaretToEnd();
    });
}

BirthdayDate BirthdayView::Date() const {
    const std::string& text = _inputField->GetText();
    int month = 0, day = 0, year = 0, end = 0;
    // %n stores how many characters were read and isn't counted in the result, so 3 still means
    // all numbers. The length check rejects leftovers: "01/15/19901" stops after 10 of 11
    // characters.
    const bool isWhole = std::sscanf(text.c_str(), "%2d/%2d/%4d%n", &month, &day, &year, &end) == 3 &&
                         end == static_cast<int>(text.size());
    return isWhole ? BirthdayDate{.Day = day, .Month = month, .Year = year} : BirthdayDate{};
}

void BirthdayView::SetDate(const BirthdayDate& date) {
    _inputField->SetTextSilently(
        date.IsEmpty() ? "" : stage::Format("{0:00}/{1:00}/{2:0000}", date.Month, date.Day, date.Year));
}

void BirthdayView::ShowProblem() { _inputField->ShowProblem("Month, day, year: 05/17/1990"); }

}  // namespace Engine
