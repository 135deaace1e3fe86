/*
 * Keeps a car's parts in a list where a removed part leaves a gap for a later one. SetAddon
 * maintains the gaps, and Addons filters them out for hashing and sharing. The order matters,
 * because GenerateHash joins slots and add-ons in list order.
 */
#include "game/catalogue/car_avatar_cosmetics.h"

#include "game/catalogue/car.h"
#include "protocol/sharedCosmetics.pb.h"

namespace Engine {

void CarAvatarCosmetics::SetAddon(const std::string& slotId, const GameContentCarAddon* newAddon) {
    // A gap keeps its old slot ID, so entries without an add-on must be skipped. Otherwise a part
    // could land in a gap that is still listed as free, and be overwritten later.
    const auto worn = std::find_if(
        _parts.begin(), _parts.end(), [&](const Part& part) { return part.Addon && part.SlotId == slotId; });
    if (worn != _parts.end()) {
        worn->Addon = newAddon;
        if (!newAddon) _freePlaces.push_back(static_cast<std::size_t>(worn - _parts.begin()));
    } else if (newAddon && _freePlaces.empty()) {
        _parts.push_back({slotId, newAddon});
    } else if (newAddon) {
        // The latest gap is filled first. With skin, flag and wheels, removing the flag frees
        // place 1, and new particles then go between skin and wheels.
        _parts[_freePlaces.back()] = {slotId, newAddon};
        _freePlaces.pop_back();
    }
}

const GameContentCarAddon* CarAvatarCosmetics::GetAddon(const std::string& slotId) const {
    for (const Part& part : _parts)
        if (part.Addon && part.SlotId == slotId) return part.Addon;
    return nullptr;
}

std::vector<CarAvatarCosmetics::Part> CarAvatarCosmetics::Addons() const {
    std::vector<Part> worn = _parts;
    std::erase_if(worn, [](const Part& part) { return !part.Addon; });
    return worn;
}

std::string CarAvatarCosmetics::GenerateHash() const {
    std::string hash;
    for (const Part& part : Addons()) hash += part.SlotId + part.Addon->Hri;
    return hash;
}

bool CarAvatarCosmetics::IsTrophy() const {
    return std::any_of(
        _parts.begin(), _parts.end(), [](const Part& part) { return part.Addon && part.Addon->IsTrophy; });
}

pellavo::SharedCosmetics CarAvatarCosmetics::ToSharedCosmetics() const {
    pellavo::SharedCosmetics shared;
    shared.set_caravatar(Avatar->Hri);
    for (const Part& part : Addons()) {
        auto& slot = *shared.add_slots();
        slot.set_id(part.SlotId);
        slot.set_caraddon(part.Addon->Hri);
    }
    return shared;
}

}  // namespace Engine
