// Gift cards, which give the player vouchers for the shop. Players get a card from a link, to keep or to give away, or
// from a friend.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/mail_message.h"
#include "stage/assets/asset.h"
#include "stage/screen/texture.h"

namespace Foundation {
class PopupControllerBase;
}

namespace Engine {

// The picture for gift cards of one value, in cents.
struct PVBucksGiftCardPair {
    std::shared_ptr<const stage::Sprite> Sprite;
    std::int64_t Price = 0;
    STAGE_DESCRIBE(PVBucksGiftCardPair, (), Sprite, Price)
};

class PVBucksGiftCardConfig final : public stage::Asset {
public:
    // Null if there is no picture for this value.
    std::shared_ptr<const stage::Sprite> TryGetGiftByItem(std::int64_t cents) const;

private:
    std::vector<PVBucksGiftCardPair> _giftCardPairs;
    // Cents.
    float _tolerance = 2;
    STAGE_DESCRIBE(PVBucksGiftCardConfig, (), _giftCardPairs, _tolerance)
};

class PVBucksFeature final : public BaseFeature {
public:
    using Letter = std::shared_ptr<MailMessage>;

    // The value of a letter's gift card in cents; 0 if it has none.
    static std::int64_t ValueOf(const MailMessage& letter);

    // Activates the gift card from the link that the player has followed. If there is no link yet, waits for one while
    // the game runs.
    void GetDeepLinkValueAsync();
    // Requests the gift card with this id. The card arrives as a letter, unless it has already been claimed.
    void Activate(const std::string& uid);

    // Shows the player's own gift card.
    void ShowClaimPopup(const Letter& letter);
    // Shows a gift card from a friend, as soon as the player has closed the gift cards that arrived earlier, and isn't
    // in a room.
    void EnqueueGiftPopup(const Letter& letter);

    // Calls back with null if the server refuses or doesn't answer.
    void Claim(const std::string& letterId, RewardCallback onComplete);
    void Send(const std::string& letterId, int friendId, ResultCallback onComplete);

private:
    void Initialize() override;
    void OnRefused(const std::string& uid, int errorCode);
    void ShowGiftPopup();
    void ShowCard(const std::shared_ptr<PopupControllerBase>& popup, const std::string& letterId, bool isInRoomToo);

    // Gift cards from friends. The popup of the first one is open, or waits until it can open.
    std::deque<Letter> _giftQueue;
    stage::Subscription _mail;
};

}  // namespace Engine
