#pragma once

#include <string>

namespace pellavo {
class CarAvatar;
class Items;
class SharedCosmetics;
}  // namespace pellavo

namespace practice {

class Player;

// The car shop opens at this level.
constexpr int LevelForGarage = 9;

// Null if there is no such car.
const pellavo::CarAvatar* FindCar(const std::string& hri);
// Puts a part on the car, wherever it fits. Does nothing if it doesn't fit.
void PutOn(pellavo::SharedCosmetics& car, const std::string& part);
// The player's car, as others see it.
pellavo::SharedCosmetics CarOf(Player& player);

// With --old-parts, exchanges parts from an earlier version of the game for gems, and tells the player in a letter.
// Does that only once.
void BuyBackOldParts(Player& player);

// Whether the player owns a car or a part in this bundle. Each is sold only once.
bool HasCarOrPart(Player& player, const pellavo::Items& goods);

// A part that fits the player's current car, and that the player doesn't have yet. Empty if there is none.
pellavo::Items FindPartForCar(Player& player);

}  // namespace practice
