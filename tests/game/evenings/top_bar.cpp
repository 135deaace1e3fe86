// The test compares the amounts in the top bar with the server's.
#include "framework/texts/currency_utils.h"
#include "game/shop/counters/currency_button.h"
#include "practice/wallet.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/text.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

constexpr std::pair<const char*, const char*> Counters[] = {
    {"Coins", "coins"}, {"Credits", "bingoCredits"}, {"Gems", "gems"}};

// Reads an amount: "52.4K" is 52400.
std::int64_t Read(const std::string& text) {
    const std::int64_t unit = text.ends_with('K') ? 1'000 : text.ends_with('M') ? 1'000'000 : 1;
    std::string digits = text;
    std::erase(digits, ',');
    return std::llround(std::strtod(digits.c_str(), nullptr) * static_cast<double>(unit));
}

// Whether the counter is visible. A hidden one may belong to a screen that is covered at the moment.
bool IsInSight(const stage::Object& object) {
    return object.IsActiveInHierarchy() && object.Find<CurrencyButtonViewBase>() &&
           stage::GroupStateOf(object).alpha > 0;
}

Amounts InTopBar() {
    std::map<std::string, std::int64_t> shown;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        for (const auto& [counter, item] : Counters)
            if (object.Name() == counter && IsInSight(object))
                if (const stage::Object* const amount = object.Descendant("Amount"))
                    shown.emplace(item, Read(amount->Find<stage::Text>()->GetText()));
    });
    if (shown.size() < std::size(Counters)) return {};
    return shown;
}

Amounts OnServer(practice::Player& player) {
    constexpr std::int64_t LimitToFormat = 10000;
    std::map<std::string, std::int64_t> held;
    for (const auto& [counter, item] : Counters)
        held[item] = Read(CurrencyUtils::FormatCurrencyDefault(practice::Held(player, item), LimitToFormat));
    return held;
}

const Comparisons comparisons{{"the top bar's numbers", InTopBar, OnServer}};

}  // namespace
}  // namespace Engine
