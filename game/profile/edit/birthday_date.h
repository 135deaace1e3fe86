#pragma once

namespace Engine {

// A date as the player has typed it. The server checks whether there is such a day.
struct BirthdayDate {
    int Day = 0, Month = 0, Year = 0;

    // Whether the player hasn't entered a date.
    bool IsEmpty() const { return Day == 0 || Month == 0 || Year == 0; }
    bool operator==(const BirthdayDate&) const = default;

    // Reads year, month and day, in the server's order. Returns an empty date unless there are three numbers.
    template <class Numbers>
    static BirthdayDate FromList(const Numbers& numbers) {
        return numbers.size() == 3 ? BirthdayDate{numbers[2], numbers[1], numbers[0]} : BirthdayDate{};
    }
};

}  // namespace Engine
