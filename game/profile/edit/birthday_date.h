#pragma once

namespace Engine {

// As it was typed: whether there is such a day, the server judges.
struct BirthdayDate {
    int Day = 0, Month = 0, Year = 0;

    // Nobody has told it yet.
    bool IsEmpty() const { return Day == 0 || Month == 0 || Year == 0; }
    bool operator==(const BirthdayDate&) const = default;

    // Year, month and day, as the server lists them. Empty for any other number of numbers.
    template <class Numbers>
    static BirthdayDate FromList(const Numbers& numbers) {
        return numbers.size() == 3 ? BirthdayDate{numbers[2], numbers[1], numbers[0]} : BirthdayDate{};
    }
};

}  // namespace Engine
