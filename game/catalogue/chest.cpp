/*
 * Makes a chest record from a catalogue row, whose version decides where the asset name comes
 * from; that name then decides the subtype.
 */
#include "game/catalogue/chest.h"

#include <stdexcept>

#include "content/gcChest.pb.h"

namespace Engine {

namespace {

constexpr int CurrentVersion = 2;

const std::string& FindAsset(const pellavo::Chest& row) {
    if (row.version() < CurrentVersion) return row.texture();
    if (!row.has_asset()) throw std::runtime_error("chests: " + row.hri() + " has no asset");
    return row.asset().name();
}

// Matches the whole name: "chest3" gives Epic, while "chest1" or an unknown name falls through to
// Common.
ChestSubType FindSubType(const std::string& asset) {
    for (const auto type : {ChestSubType::Rare, ChestSubType::Epic, ChestSubType::Legendary, ChestSubType::Mythical})
        if (asset == "chest" + std::to_string(static_cast<int>(type))) return type;
    return ChestSubType::Common;
}

}  // namespace

// Asset is declared before SubType, so it is set when FindSubType reads it.
GameContentChest::GameContentChest(const pellavo::Chest& row)
    : Hri(row.hri()), IsLegacy(row.version() < CurrentVersion), Asset(FindAsset(row)), SubType(FindSubType(Asset)) {}

}  // namespace Engine
