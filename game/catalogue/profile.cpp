/*
 * Turns catalogue rows for badges, countries and pictures into objects that copy the numbers and
 * refer to the row's texts.
 */
#include "game/catalogue/profile.h"

#include "content/gcBadge.pb.h"
#include "content/gcCountry.pb.h"
#include "content/gcProfilePicture.pb.h"

namespace Engine {

GameContentBadge::GameContentBadge(const pellavo::Badge& row)
    : Id(row.id()), AssetName(row.assetname()), Name(row.name()), Description(row.description()) {}

GameContentCountry::GameContentCountry(const pellavo::Country& row)
    : DisplayOrderId(row.display_order_id()), Code(row.code()), Name(row.name()), Id(row.id()) {}

// Refers to the texts of the default message, which lives as long as the program. A temporary row
// would leave Code and Name dangling.
GameContentCountry::GameContentCountry() : GameContentCountry(pellavo::Country::default_instance()) {
    DisplayOrderId = -1;
}

// If `purchasable` isn't set, protobuf returns its default message, so UnlockLevel and ShopPack
// can still be read.
GameContentProfilePicture::GameContentProfilePicture(const pellavo::ProfilePicture& row)
    : Id(row.id()),
      FileName(row.filename()),
      Name(row.displayname()),
      DisplayOrderId(row.displayorder()),
      Purchasable(row.has_purchasable()),
      UnlockLevel(row.purchasable().unlocklevel()),
      ShopPack(row.purchasable().shoppack()) {}

}  // namespace Engine
