/*
 * Merges the old and the new table of rooms into one object per room, and converts continents and
 * their groups. Flags and special cases are worked out here once, so that users of the model
 * needn't know the raw values. Texts stay references into the rows, which must outlive the
 * objects. The lists of rooms, collectibles and other linked data start empty.
 */
#include "game/catalogue/room.h"

#include "content/gcContinent.pb.h"
#include "content/gcContinentGroup.pb.h"
#include "content/gcContinentRoom.pb.h"
#include "content/gcRoom.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// The id of a continent group that no longer exists. Continents that still name it now belong to group 1.
constexpr int FormerGroup = 11;

// The new table decides if it says exactly "yes" or "no". Any other text, such as that of an empty
// message, leaves the decision to the old table: there 1 means yes, and "no" in the new table
// overrules it.
bool IsForHighRollers(const pellavo::ContinentRoom& row, const pellavo::Room& newer) {
    if (newer.ishighrollersroom() == "yes") return true;
    return newer.ishighrollersroom() != "no" && row.is_high_rollers_room() == 1;
}

}  // namespace

// Members are initialised in the order of their declaration, so Id must stay declared before
// IsSagaRoom, and RoomType before IsTutorialRoom. Id 59999 is no saga room, 60000 is one. The cast
// accepts numbers without a name in the enum, such as 5. A MaxClientVersion that can't be read as
// a number becomes 0, which means no limit.
GameContentRoom::GameContentRoom(const pellavo::ContinentRoom& row, const pellavo::Room& newer)
    : Id(row.id()),
      Name(row.name()),
      ContinentId(row.continent_id()),
      CollectionId(row.collection_id()),
      CardPriceCurrencyId(row.card_price_currency_id()),
      UnlockLevelId(row.unlock_level_id()),
      UnlockAchievementId(row.unlock_achievement_id()),
      MaxShadowTier(row.max_shadow_tier()),
      IntermissionShowPattern(row.intermission_show_pattern()),
      FeaturedRoomsDisplayOrderId(row.featured_rooms_display_order_id()),
      IsHighRollersRoom(IsForHighRollers(row, newer)),
      RoomType(static_cast<Engine::RoomType>(row.room_type())),
      IsTutorialRoom(RoomType == Engine::RoomType::Tutorial),
      IsSagaRoom(Id >= SagasRoomIdsRange),
      AssetName(newer.asset()),
      Hri(newer.hri()),
      PowerupCooldown(newer.powerupcooldown()),
      SinglePlayer(newer.singleplayer()),
      IntermissionInMs(newer.intermissioninms()),
      DelayBetweenBallsInMs(newer.delaybetweenballsinms()),
      RollingGroupLimitSystem(newer.rollinggrouplimitsystem()),
      RollingGroupLimit(newer.rollinggrouplimit()),
      MinClientVersions(newer.minclientversions()),
      MaxClientVersion(stage::ReadNumber(newer.maxclientversion()).value_or(0)),
      ShowUnlockPopup(newer.showunlockpopup()),
      WebappStartsAt(newer.webappopensat()),
      AllStartsAt(newer.allplatformsopensat()),
      AllEndsAt(newer.allplatformsclosesat()) {}

// Only 1 counts as active. A continent with group 11 gets group 1, and other group ids are kept.
GameContentContinent::GameContentContinent(const pellavo::Continent& row)
    : Id(row.id()),
      Name(row.name()),
      Description(row.description()),
      IsActive(row.is_active() == 1),
      DisplayOrderId(row.display_order_id()),
      LobbyTexture(row.lobby_texture()),
      CollectionId(row.collection_id()),
      ContinentGroupId(row.continent_group_id() == FormerGroup ? 1 : row.continent_group_id()) {}

GameContentContinentGroup::GameContentContinentGroup(const pellavo::ContinentGroup& row)
    : Id(row.id()), Name(row.name()) {}

}  // namespace Engine
