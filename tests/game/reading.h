// Reads a screen as players do: all texts, pictures and buttons that they can see.
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "stage/scene/object.h"

namespace Engine {

// Whether the object is active and not transparent. Something else may still cover it.
bool IsSeen(const stage::Object& object);

// Returns a line for each text, picture, button and switch below this object that the player can see, such as
//
//     Inbox/Badge/Number "3"
//     ShopPopup/Pack/Buy button-blue disabled
//
// Leaves out the objects with the names in `without`, and everything below them. To name only the badge of the inbox,
// write "Inbox/Badge".
std::vector<std::string> ReadWidgets(const stage::Object& top, const std::set<std::string>& without = {});

// Returns the first text that the player can see in an object, which is given by its name or path. Empty if there is
// none.
std::string TextAt(std::string_view place);

// What the player must see, by place: {"Total/Coins", "2500"} or {"Paper/Icon", "icons/coins"}. A place is the end of
// an object's path. If the text is empty, the place must be hidden. If several objects have this place, one of them
// must show the text. To check the whole list, write all of them in their order: {"Row(Clone)/Coins", "1000|500|-"}.
// A row of prizes can be compared at once: {"Letter/Prizes", "12 credits, 3 gems"}.
using Sights = std::vector<std::pair<std::string, std::string>>;

// Compares the screen with what the player must see, and returns the differences. Empty if there are none.
std::string CompareWithScreen(const Sights& sights);

// Returns the names of what a guide lights up, such as "Chests". Empty if no guide is shown.
std::string LitByGuide();

// With PELLAVO_READ=FOLDER, appends everything that is on the screen to a file of the current test in that folder. Two
// runs of the same code write the same files, so `diff -r` between two folders shows what a change to the code changes
// for players.
void WriteDownScreen();

}  // namespace Engine
