#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/item_type.h"

namespace stage {
class Sprite;
}

namespace Engine {

struct BuddyUser;

// Settings for the popup in which the player chooses friends, and sends something to them.
struct FriendsChoice {
    ItemType Gift = ItemType::Unrecognized;
    // The number of friends that can be selected.
    std::int64_t Limit = 1;
    std::function<void(const std::vector<BuddyUser>& chosen)> OnSend;
    // Loads an image for something that isn't one of the usual gifts.
    std::function<void(ResultCallbackOf<stage::Sprite> onLoaded)> LoadPicture;
    // Keeps the popup open, because the caller asks the player for confirmation first. The caller must close it.
    bool WaitsForConfirmation = false;
};

}  // namespace Engine
