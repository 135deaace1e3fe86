// What players can show of themselves.
#pragma once

#include <string>

namespace pellavo {
class Badge;
class Country;
class ProfilePicture;
}  // namespace pellavo

namespace Engine {

struct GameContentBadge {
    explicit GameContentBadge(const pellavo::Badge& row);

    const std::string& Id;
    const std::string& AssetName;
    const std::string& Name;
    const std::string& Description;
};

struct GameContentCountry {
    explicit GameContentCountry(const pellavo::Country& row);
    // No country: the first entry of every list to choose from.
    GameContentCountry();

    int DisplayOrderId;
    const std::string& Code;
    const std::string& Name;
    int Id;
};

struct GameContentProfilePicture {
    explicit GameContentProfilePicture(const pellavo::ProfilePicture& row);

    const std::string& Id;
    const std::string& FileName;
    const std::string& Name;
    int DisplayOrderId;
    // Without it the picture is free for all.
    bool Purchasable;
    int UnlockLevel;
    // The id of the pack that sells it.
    const std::string& ShopPack;
};

}  // namespace Engine
