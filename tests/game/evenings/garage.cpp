// Buys cars, dresses them, and drives another one every evening.
#include "game/garage/garage_feature.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

constexpr const char* Cars[] = {"tin_runabout", "pocket_roadster", "sunday_coupe", "velvet_comet", "golden_encore"};
constexpr const char* Parts[] = {"wheels_wooden", "wheels_whitewall", "wheels_gilded", "flag_pennant", "flag_winner",
    "confetti_trail", "soap_bubbles", "Next wheels", "Next flag"};

void BuyCar(Evening& evening) {
    if (!evening.Press(std::string("Pack ") + evening.OneOf(Cars))) return;
    if (evening.Sometimes(0.6)) evening.Press("Buy");
    if (evening.game.Shows("Drive home")) evening.Press("Drive home");
    else if (evening.game.Shows("CarPurchasePopup")) evening.Press(evening.Sometimes(0.7) ? "Back" : "Close");
}

void Dress(Evening& evening) {
    if (!evening.Press("MyCarsTab")) return;
    if (evening.Sometimes(0.6)) evening.Press(evening.OneOf(Cars));
    if (evening.Sometimes(0.7)) evening.Press("ExtrasTab");
    for (int parts = evening.Between(0, 3); parts > 0; --parts) evening.Press(evening.OneOf(Parts));
    if (evening.game.Shows("Drive this one")) return void(evening.Press("Drive"));
    if (!evening.game.Shows("BuyParts") || !evening.Press("BuyParts")) return;
    if (evening.Sometimes(0.3)) return void(evening.Press("Close"));
    evening.Press("Pay");
    evening.game.Pass(evening.Sometimes(0.5) ? 3 : 0.2);
}

const Doings doings{{"goes to the garage", 0.4, StateId::Lobby, [](Evening& evening) {
                         if (!evening.Press("MyCar")) return;
                         if (evening.Sometimes(0.5)) BuyCar(evening);
                         if (evening.Sometimes(0.8)) Dress(evening);
                         if (evening.Sometimes(0.1)) return evening.StartAgain();
                         evening.Press("Close");
                     }}};

// Nobody drives what he has not paid for.
const Comparisons comparisons{
    {"unpaid parts on his car",
        [] {
            const auto garage = Game::GetFeature<GarageFeature>();
            const auto car = garage->GetCurrentCarCosmetics();
            return car ? static_cast<int>(garage->GetAddonsForPurchase(*car).size()) : 0;
        },
        [](practice::Player&) { return 0; }},
};

}  // namespace
}  // namespace Engine
