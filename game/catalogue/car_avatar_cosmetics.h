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

// Each slot has at most one add-on. Two cars with the same add-ons in a different order aren't equal.
class CarAvatarCosmetics {
public:
    struct Part {
        std::string SlotId;
        // Null if the add-on has been removed.
        const GameContentCarAddon* Addon = nullptr;
    };

    explicit CarAvatarCosmetics(const GameContentCarAvatar& avatar) : Avatar(&avatar) {}

    // Puts the add-on into the slot, or empties the slot if `newAddon` is null. Emptying a slot leaves a gap in the
    // order of Addons(), which the next add-on for any empty slot fills.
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
