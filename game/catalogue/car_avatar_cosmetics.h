// One configured car: what every screen that draws one is given.
#pragma once

#include <string>
#include <vector>

namespace pellavo {
class SharedCosmetics;
}

namespace Engine {

struct GameContentCarAddon;
struct GameContentCarAvatar;

// At most one part for each slot. Their order tells two configurations apart.
class CarAvatarCosmetics {
public:
    struct Part {
        std::string SlotId;
        // Nothing while the place is free.
        const GameContentCarAddon* Addon = nullptr;
    };

    explicit CarAvatarCosmetics(const GameContentCarAvatar& avatar) : Avatar(&avatar) {}

    // Nothing takes off what the slot has. The next new part then comes to its place.
    void SetAddon(const std::string& slotId, const GameContentCarAddon* newAddon);
    // Nothing where the car shows its own part.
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
