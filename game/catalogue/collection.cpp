/*
 * Copies numbers and flags from catalogue rows into records and binds the reference members to
 * strings inside those rows, so a row must outlive its record. The links between records stay
 * empty here: GameContentParser fills them in once the linked records exist.
 */
#include "game/catalogue/collection.h"

#include "content/gcAchievement.pb.h"
#include "content/gcCard.pb.h"
#include "content/gcCollectible.pb.h"
#include "content/gcCollection.pb.h"

namespace Engine {

namespace {

constexpr int WorldTourDisplay = 5;

// Sorts the entries by their keys, which are numbers: maps in protocol messages have no order.
stage::OrderedMap<std::string, std::string> SortByNumber(const google::protobuf::Map<std::string, std::string>& map) {
    // Works on a copy, because the map is const and can't be sorted in place.
    std::vector<std::pair<std::string, std::string>> entries(map.begin(), map.end());
    std::sort(entries.begin(), entries.end(), [](const auto& a, const auto& b) {
        // Compares lengths first, so "9" comes before "10"; as plain text, "10" would be first.
        // This is the order of the numbers as long as they are not negative and have no leading
        // zeros.
        return std::pair(a.first.size(), a.first) < std::pair(b.first.size(), b.first);
    });
    stage::OrderedMap<std::string, std::string> sorted;
    for (auto& [number, value] : entries) sorted.Add(std::move(number), std::move(value));
    return sorted;
}

}  // namespace

GameContentCollectible::GameContentCollectible(const pellavo::Collectible& row)
    : Id(row.id()),
      Name(row.name()),
      TextureName(row.texture()),
      Rank(row.rank()),
      RollingGroupId(row.rolling_group_id()),
      ObtainableInMuseum(row.obtainable_in_museum()),
      IsExclusive(row.sendable() == 0) {}

// IsWorldTour reads the member CollectionDisplayTypeId, not the row, so that member must stay
// declared before it.
GameContentCollection::GameContentCollection(const pellavo::Collection& row)
    : Id(row.id()),
      Name(row.name()),
      IconTexture(row.icon_texture()),
      PuzzleTexture(row.puzzle_texture()),
      CollectiblesTradeupRatio(row.collectibles_tradeup_ratio()),
      CollectionDisplayTypeId(row.collection_display_type_id()),
      IsWorldTour(CollectionDisplayTypeId == WorldTourDisplay),
      ShowInPassport(row.show_in_passport() == 1),
      FbStoryRequestEnabled(row.fb_story_request_enabled() == 1),
      FbStoryShareEnabled(row.fb_story_share_enabled() == 1),
      SendToFriendEnabled(row.send_to_friend_enabled() == 1),
      RollingGroupsCompletionAchievementIds(SortByNumber(row.rolling_groups_completion_achievement_ids())) {}

GameContentAchievement::GameContentAchievement(const pellavo::Achievement& row)
    : Id(row.id()),
      Name(row.name()),
      TextureId(row.texture()),
      FbStoryShareEnabled(row.fb_story_share_enabled() == 1) {}

GameContentCard::GameContentCard(const pellavo::Card& row)
    : Id(row.id()), Hri(row.hri()), CollectibleId(row.collectibleid()), Pack(row.pack()) {}

}  // namespace Engine
