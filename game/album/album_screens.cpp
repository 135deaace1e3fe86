// The part of GlobalCollectionFeature that opens popups.
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/album/album_popup.h"
#include "game/album/collectible_popups.h"
#include "game/album/completion_popups.h"
#include "game/album/global_collection_feature.h"
#include "game/album/replay_popups.h"
#include "game/album/reward_queue.h"
#include "game/album/wildcard_popup.h"
#include "game/catalogue/shop_pack.h"
#include "game/friends/buddy_user.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/purchase_result.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataWildcardClaim.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

// The album

void GlobalCollectionFeature::ShowPopup(const std::string& albumHri) { Show({.Album = albumHri, .Collection = {}}); }
void GlobalCollectionFeature::ShowPopupAtCollection(const AlbumCollectionPtr& collection) {
    Show({.Album = collection->Album().Hri, .Collection = collection});
}

void GlobalCollectionFeature::Show(AlbumVisit visit) {
    if (!_isActive || IsLocked()) return;
    if (std::exchange(_isPopupOpen, true)) return;
    const auto popup = Create<GlobalCollectionPopupController>(std::move(visit));
    _popupClosing = popup->OnClose.Subscribe([this](const PopupControllerBase&) { _isPopupOpen = false; });
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, WhileAlive([this](const Result<>& shown) {
        if (shown.Failed()) _isPopupOpen = false;
    }));
}

void GlobalCollectionFeature::ShowCollectiblePopup(const AlbumCollectiblePtr& collectible) {
    GetPopupService()->Show(
        Create<GlobalCollectionCollectiblePopupController>(collectible), PopupDisplayMode::OnTopShowPrevious);
}

void GlobalCollectionFeature::ShowReplayAlbumPopup(const AlbumPtr& album) {
    GetPopupService()->Show(Create<ReplayAlbumController>(album), PopupDisplayMode::OnTopShowPrevious);
}

// Called after each purchase. If the player has paid to restart a completed album, empties it, as the server does.
void GlobalCollectionFeature::OnPurchased(const PurchaseResult& result) {
    for (const AlbumPtr& album : _albums) {
        if (!album->ShopPack || album->ShopPack->Id() != result.Data().shoppackid()) continue;
        album->Reset();
        OnReplayAlbumPurchased.Raise(*album);
        // Fetch the albums again. The player now has the prize for this album, so the server may offer a different
        // prize for completing it again.
        return FetchGlobalCollectionAlbums({});
    }
}

void GlobalCollectionFeature::ShowFound(const AlbumCollectiblePtr& collectible) {
    std::string look = "GlobalCollectibleFoundPopup_" + collectible->Collection().Name;
    std::erase(look, ' ');
    const auto make = [this, collectible, look = std::move(look)] {
        auto popup = Create<GlobalCollectibleFoundPopupController>(collectible);
        popup->SetConfigAssetName(look);
        return popup;
    };
    _rewards->Add(collectible->Hri, make, true);
}

// Doubles for friends

void GlobalCollectionFeature::SendGlobalCollectibleToFriend(const AlbumCollectiblePtr& collectible) {
    GetFeature<InboxFeature>()->ShowSelectFriendsPopup(ItemType::Collectible, collectible->Count - 1,
        WhileAlive([this, collectible](const std::vector<BuddyUser>& friends) { SendTo(collectible, friends); }),
        [assets = GetAssetBundlesService(), hri = collectible->Hri](ResultCallbackOf<stage::Sprite> onLoaded) {
            assets->LoadAsset<stage::Sprite>("collectibles/" + hri, std::move(onLoaded));
        });
}

// Takes the cards from the player immediately, and gives them back if they can't be sent.
void GlobalCollectionFeature::SendTo(const AlbumCollectiblePtr& collectible, const std::vector<BuddyUser>& friends) {
    std::vector<int> receivers;
    for (const BuddyUser& receiver : friends) receivers.push_back(receiver.UserId);
    const auto add = [this, hri = collectible->Hri](std::int64_t count) {
        pellavo::Item item;
        item.set_id(hri);
        item.set_amount(count);
        Deposit(item);
    };
    add(-std::ssize(friends));
    GetFeature<InboxFeature>()->SendRequest(
        {.Type = "globalCollectible", .Receivers = receivers, .CollectibleId = collectible->Hri},
        WhileAlive([this, add, collectible, friends](const Result<>& sent) {
            if (sent.Failed()) {
                add(std::ssize(friends));
                return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            }
            const std::string to =
                friends.size() == 1 ? friends.front().Name : std::to_string(friends.size()) + " friends";
            GetService<ToasterService>()->ShowResult(
                "ToasterInbox", collectible->Name + " has been sent to " + to + "!");
        }));
}

// Wildcards

void GlobalCollectionFeature::ClaimActivatedWildcards() {
    if (!_isActive) return;
    for (const auto& wildcard : std::exchange(_activatedWildcards, {})) OfferWildcard(wildcard);
    OnWildcardsChanged.Raise();
}

void GlobalCollectionFeature::OfferWildcard(const pellavo::ItemActivatedWildcard& wildcard) {
    _rewards->Add(wildcard.uid(), [this, wildcard]() -> std::shared_ptr<PopupControllerBase> {
        // Show nothing if the wildcard has already been used: its last popup may have closed before the server's
        // answer.
        if (_usedWildcards.contains(wildcard.uid())) return nullptr;
        auto popup = Create<GlobalCollectionWildcardPopupController>(wildcard);
        _wildcardClosing = popup->OnClose.Subscribe([this, wildcard](const PopupControllerBase&) {
            if (_usedWildcards.contains(wildcard.uid())) return;
            // The popup has closed, but the player hasn't used the wildcard, so let the album offer it again. Remove it
            // from the list first: the server may have added it there in the meantime, and it must not be listed twice.
            std::erase_if(_activatedWildcards, [&](const auto& other) { return other.uid() == wildcard.uid(); });
            _activatedWildcards.push_back(wildcard);
            OnWildcardsChanged.Raise();
        });
        return popup;
    });
}

void GlobalCollectionFeature::ClaimWildCard(
    const std::string& uid, const std::string& collectibleHri, ResultCallback onComplete) {
    pellavo::WildcardClaimRequest request;
    request.set_uid(uid);
    request.set_globalcollectible(collectibleHri);
    GetFeature<TradeFeature>()->Claim<pellavo::WildcardClaimResponse>(
        request, InAnyCase([this, uid, onComplete = std::move(onComplete)](const auto& answer, const auto& reward) {
            if (reward) {
                reward->Deposit();
                _usedWildcards.insert(uid);
            }
            // The player has used the wildcard, so remove it from the list of unused ones. It is still there if its
            // popup was closed before the server's answer.
            if (reward && std::erase_if(_activatedWildcards, [&](const auto& other) { return other.uid() == uid; }) > 0)
                OnWildcardsChanged.Raise();
            onComplete(answer);
        }));
}

// Prizes

// Adds the prize's popup to the queue of rewards. The queue skips the popup if the player has already claimed the
// prize.
void GlobalCollectionFeature::OfferPrize(const std::string& id, const std::shared_ptr<MailMessage>& letter,
    std::function<std::shared_ptr<PopupControllerBase>()> makePopup) {
    _rewards->Add(id, [this, letter = letter->id, makePopup = std::move(makePopup)] {
        return GetFeature<InboxFeature>()->TryGetSavedMessage(letter) ? makePopup() : nullptr;
    });
}

void GlobalCollectionFeature::ShowCollectionCompletePopup(const std::shared_ptr<MailMessage>& letter) {
    const AlbumCollectionPtr collection = TryGetCollection(letter->Record->globalcollection());
    if (collection) collection->IsCompleted = true;
    const bool isOver =
        !collection || (collection->Album().IsEvent &&
                           !GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(0, collection->Album().EndsAt));
    if (isOver || !letter->Record->has_package()) return ClaimWithoutPopup(*letter);
    OfferPrize(collection->Hri, letter, [this, collection, letter] {
        auto popup = Create<GlobalCollectionCompletePopupController>(letter);
        popup->Init(collection);
        return popup;
    });
}

void GlobalCollectionFeature::ShowAlbumCompleted(const std::shared_ptr<MailMessage>& letter) {
    const auto album = std::ranges::find(
        _albums, letter->Record->globalcollectionalbum(), [](const AlbumPtr& known) { return known->Hri; });
    if (album == _albums.end()) return ClaimWithoutPopup(*letter);
    (*album)->IsCompleted = true;
    OfferPrize((*album)->Hri, letter, [this, album = *album, letter] {
        auto popup = Create<AlbumCompletePopupController>(letter);
        popup->Init(album);
        return popup;
    });
}

void GlobalCollectionFeature::ShowMegaRewardCompleted(const std::shared_ptr<MailMessage>& letter) {
    // Subtract 1: the letter names the next tier, not the one that the player has completed.
    OfferPrize(GrandPrizeId(letter->Record->megareward().currenttier() - 1), letter,
        [this, letter] { return Create<MegaRewardCompletePopupController>(letter); });
}

void GlobalCollectionFeature::UpdateMegaReward(const MailMessage& letter) {
    _megaReward.Parse(letter.Record->has_megareward() ? &letter.Record->megareward() : nullptr);
    OnMegaRewardUpdated.Raise();
}

void GlobalCollectionFeature::ClaimWithoutPopup(const MailMessage& letter) const {
    GetFeature<InboxFeature>()->ClaimRequest(letter.id, "", [](const Result<ClaimedMail>&) {});
}

}  // namespace Engine
