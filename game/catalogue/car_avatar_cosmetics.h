// A configured car, with everything that screens need to draw it.
#pragma once

#include <string>
#include <vector>

namespace pellavo {
class SharedCosmetics;
}

namespace Engine {

struct GameContentCarAddon;
struct GameContentCarAvatar;

// A car and the add-ons on it, at most one in each slot. IsEqualTo compares only the add-ons, in the order of Addons(),
// and not the car.
class CarAvatarCosmetics {
public:
    struct Part {
        std::string SlotId;
        // Null if the add-on has been removed.
        const GameContentCarAddon* Addon = nullptr;
    };

    explicit CarAvatarCosmetics(const GameContentCarAvatar& avatar) : Avatar(&avatar) {}

    // Puts the add-on into the slot, or empties the slot if `newAddon` is null. In Addons(), a new add-on takes the
    // place of one that was removed before.
    void SetAddon(const std::string& slotId, const GameContentCarAddon* newAddon);
    // Null if the slot is empty. The car then shows its own part there.
    const GameContentCarAddon* GetAddon(const std::string& slotId) const;
    std::vector<Part> Addons() const;

    std::string GenerateHash() const;
    bool IsEqualTo(const CarAvatarCosmetics& other) const { return GenerateHash() == other.GenerateHash(); }
    bool IsTrophy() const;
    pellavo::SharedCosmetics ToSharedCosmetics() const;

    const GameContentCarAvatar* Avatar;

private:
    std::vector<Part> _parts;
    std::vector<std::size_t> _freePlaces;
};

}  // namespace Engine
