// What the players drive.
#pragma once

#include <string>

namespace pellavo {
class CarAvatar;
class Items;
class SharedCosmetics;
}  // namespace pellavo

namespace practice {

class Player;

// Before it, he has the car that everybody has, and the car shop is closed.
constexpr int LevelForGarage = 9;

// Nothing for an unknown one.
const pellavo::CarAvatar* FindCar(const std::string& hri);
// Into the slot where this car has room for it; nothing changes when it has none.
void PutOn(pellavo::SharedCosmetics& car, const std::string& part);
// As all others see it.
pellavo::SharedCosmetics CarOf(Player& player);

// Whoever had parts before there were gems for them has gems now, and finds a letter about it.
void BuyBackOldParts(Player& player);

// Cars and their parts are sold once.
bool HasCarOrPart(Player& player, const pellavo::Items& goods);

// One that the car he drives has a place for, and he doesn't have. Nothing when he has them all.
pellavo::Items FindPartForCar(Player& player);

}  // namespace practice
