// Gift cards: money for the shop, as a card with a bow. One comes by a link, for the player to keep or to give away; or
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
#include "game/inbox/mail_message.h"
#include "game/inventory/pending_reward.h"
#include "stage/assets/asset.h"
#include "stage/screen/texture.h"

namespace Foundation {
class PopupControllerBase;
}

namespace Engine {

// How a card looks, by its value in cents.
struct PVBucksGiftCardPair {
    std::shared_ptr<const stage::Sprite> Sprite;
    std::int64_t Price = 0;
    STAGE_DESCRIBE(PVBucksGiftCardPair, (), Sprite, Price)
};

class PVBucksGiftCardConfig final : public stage::Asset {
public:
    // Nothing for a value that nobody has drawn.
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

    // Cents that are in it; 0 when it is no gift card.
    static std::int64_t ValueOf(const MailMessage& letter);

    // The card of the link that has led the player here, now or later in this run.
    void GetDeepLinkValueAsync();
    // The card comes by letter, if nobody else has had it.
    void Activate(const std::string& uid);

    // Both popups stay until the player has decided.
    void ShowClaimPopup(const Letter& letter);
    // From friends: one after the other.
    void EnqueueGiftPopup(const Letter& letter);

    // Without a reward the card was refused.
    void Claim(const std::string& letterId, RewardCallback onComplete);
    void Send(const std::string& letterId, int friendId, ResultCallback onComplete);

private:
    void OnRefused(const std::string& uid, int errorCode);
    void ShowGiftPopup();
    void ShowCard(const std::shared_ptr<PopupControllerBase>& popup, const std::string& letterId, bool isInRoomToo);

    // The first one is on the screen.
    std::deque<Letter> _giftQueue;
    stage::Subscription _mail;
};

}  // namespace Engine
