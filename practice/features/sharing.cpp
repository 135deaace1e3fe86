// Links that players share. A player who follows a link gets a gift. Some links also bring a gift to the player who
// made them.
#include <algorithm>

#include "practice/features/accounts.h"
#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/features/presents.h"
#include "practice/guests.pb.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataCreateEngagementKey.pb.h"
#include "protocol/cmdDataEngagementKeyActivate.pb.h"
#include "protocol/cmdDataFacebookInvite.pb.h"
#include "protocol/cmdDataFacebookStoryFetch.pb.h"
#include "stage/system/numbers.h"
#include "stage/wire/address.h"

namespace practice {

namespace {

constexpr int MostKeys = 100;
constexpr int PresentCoins = 200;

bool HasKey(const google::protobuf::RepeatedPtrField<std::string>& keys, const std::string& key) {
    return std::find(keys.begin(), keys.end(), key) != keys.end();
}

void AddKey(google::protobuf::RepeatedPtrField<std::string>& keys, const std::string& key) {
    if (keys.size() >= MostKeys) keys.erase(keys.begin());
    *keys.Add() = key;
}

void AddLink(Player& maker, const std::string& key, const auto& shared) {
    SharedLinks& links = maker.Change<SharedLinks>();
    if (links.keys_size() >= MostKeys) links.mutable_asked()->erase(links.keys(0));
    AddKey(*links.mutable_keys(), key);
    if (shared.itemtype() == "currency") (*links.mutable_asked())[key] = stage::ReadNumber(shared.itemid()).value_or(0);
}

void TakeKey(
    Player& player, const pellavo::CreateEngagementKeyRequest& request, pellavo::CreateEngagementKeyResponse&) {
    if (request.uid().empty()) throw Refusal{};
    AddLink(player, request.uid(), request);
}

Player* FindMaker(const Server& server, const std::string& key) {
    for (Player* const player : server.Players())
        if (HasKey(player->Recall<SharedLinks>().keys(), key)) return player;
    return nullptr;
}

// Sends the player a gift for following another player's link. If that player has asked for a gift with the link, they
// get it now. Does nothing if the player has followed the link before.
void FollowLink(
    Player& player, const pellavo::EngagementKeyActivateRequest& request, pellavo::EngagementKeyActivateResponse&) {
    Player* const maker = FindMaker(player.GetServer(), request.key());
    if (!maker || maker == &player || HasKey(player.Recall<SharedLinks>().followed(), request.key())) return;
    AddKey(*player.Change<SharedLinks>().mutable_followed(), request.key());
    pellavo::MailboxMessage letter;
    letter.set_type("engagementKey");
    letter.mutable_key()->set_uid(request.key());
    *letter.mutable_package()->mutable_items() = AtTier(player, {{"coins", PresentCoins}});
    SetSender(player.GetServer(), maker->Id(), letter);
    SendMail(player, letter);
    const auto& asked = maker->Recall<SharedLinks>().asked();
    if (const auto present = asked.find(request.key()); present != asked.end() && !HasBlocked(*maker, player.Id()))
        SendPresent(*maker, present->second, player.Id());
}

void MakeStoryLink(
    Player& player, const pellavo::FacebookStoryFetchRequest& request, pellavo::FacebookStoryFetchResponse& answer) {
    const std::string id = std::to_string(player.Id());
    if (request.sharetype() == "invite") {
        const stage::wire::Query invitation{{"deep_link_value", id}, {"deep_link_sub1", "invite"}};
        return answer.set_sharelink("pellavo://click?" + stage::wire::ToText(invitation));
    }
    const std::string key = "story-" + id + "-" + std::to_string(player.GetServer().Random());
    AddLink(player, key, request);
    answer.set_sharelink("pellavo://share?" +
                         stage::wire::ToText({{"object_type_name", request.itemtype()},
                             {"share_type_name", request.sharetype()}, {"object_id", request.itemid()}, {"pk", key}}));
}

const Handlers sharingHandlers{
    Command("CreateEngagementKey", TakeKey),
    Command("EngagementKeyActivate", FollowLink),
    Command("FacebookStoryFetch", MakeStoryLink),
    // There is nothing to do: the social network has already notified the invited friends.
    Command("FacebookInvite", [](Player&, const pellavo::FacebookInviteRequest&, pellavo::FacebookInviteResponse&) {}),
};

// When two accounts are merged, a link that either of them has followed gives no second gift, and the links of both
// accounts still work.
const Joining joinedLinks(
    [](Player& from, Player& to) { to.Change<SharedLinks>().MergeFrom(from.Recall<SharedLinks>()); });

}  // namespace

}  // namespace practice
