// Badges, countries and pictures that players can show on their profile.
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
    // Creates the entry for players without a country. Its DisplayOrderId puts it before all countries.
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
    // False if the picture is free for all players.
    bool Purchasable;
    int UnlockLevel;
    // The id of the shop pack that sells the picture.
    const std::string& ShopPack;
};

}  // namespace Engine
