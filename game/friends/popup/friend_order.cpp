/*
 * Filters and orders friend lists for display. Both functions take the list by value, drop the
 * names that don't match, and then sort by a tuple computed for each friend. Smaller tuples come
 * first, and false comes before true.
 */
#include "game/friends/popup/friend_order.h"

#include <algorithm>
#include <tuple>

#include "game/friends/buddy_user.h"
#include "stage/system/text.h"

namespace Engine {

std::vector<BuddyFeature::Buddy> ArrangeFriends(std::vector<BuddyFeature::Buddy> friends, const FriendOrder& order) {
    constexpr std::int64_t Day = 24 * 60 * 60 * 1000;
    std::erase_if(
        friends, [&](const BuddyFeature::Buddy& buddy) { return !stage::FindIgnoringCase(buddy->Name, order.Search); });
    std::ranges::stable_sort(friends, {}, [&](const BuddyFeature::Buddy& buddy) {
        const std::string name = stage::ToLower(buddy->Name);
        // The first three parts are equal for everyone, so the name decides, and a request
        // precedes a friend of the same name. Both returns need the same tuple type.
        if (!order.Search.empty()) return std::tuple(0, false, std::int64_t{0}, name, !buddy->IsMessageRequest());
        const int end = buddy->UserId != order.MascotId ? 0 : order.IsMascotFirst ? -1 : 1;
        const bool isAsking = buddy->IsMessageRequest();
        // Put friends who are playing first, then others who are online, and then those who left most recently.
        const std::int64_t away = std::max<std::int64_t>(0, order.Now - buddy->LastLoginAt);
        // Someone who left two hours ago gets 2 + 7,200,000. After a day the value stops growing,
        // so those friends are sorted by name.
        const std::int64_t presence = isAsking          ? 0
                                      : buddy->IsOnline ? (buddy->BuddyRoom.State ? 0 : 1)
                                                        : 2 + std::min(away, Day);
        // The first part is 0 for friends and -1 for requests. The mascot gets -2 at the top or 2
        // at the end, and one less while asking.
        return std::tuple(end * 2 - isAsking, !isAsking && buddy->UnreadCount == 0, presence, name, false);
    });
    return friends;
}

std::vector<BuddyFeature::Buddy> FindFriends(std::vector<BuddyFeature::Buddy> friends, const std::string& search) {
    const auto place = [&](const BuddyFeature::Buddy& buddy) { return stage::FindIgnoringCase(buddy->Name, search); };
    std::erase_if(friends, [&](const BuddyFeature::Buddy& buddy) { return !place(buddy); });
    std::ranges::stable_sort(friends, {}, [&](const BuddyFeature::Buddy& buddy) {
        // During a search the first part is false for everyone, so favourites lose their lead and
        // the position of the match decides.
        return std::tuple(search.empty() && !buddy->IsFavorite, place(buddy), stage::ToLower(buddy->Name));
    });
    return friends;
}

}  // namespace Engine
