// The stamp card: purchases with real money earn stamps, and a full card earns a reward. The server keeps the card, and
// sends a letter about new stamps. The card opens once the player has unpacked the purchase. When the card's time is
// over, the next card begins.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/inventory/item_type.h"
#include "game/inventory/pending_reward.h"
#include "stage/core/event.h"
#include "stage/screen/texture.h"

namespace pellavo {
class Punchcard;
}

namespace Engine {

class IShopPack;
struct MailMessage;

// How a card looks. The server says which configuration to use.
class StampCardAssetConfig final : public stage::Asset {
public:
    std::string MainPopup;
    // Icons for buttons and parcels. The first says that a purchase earns stamps, the second that these stamps fill the
    // card.
    std::shared_ptr<const stage::Sprite> StampShopSprite, StampFullShopSprite;
    STAGE_DESCRIBE(StampCardAssetConfig, (), MainPopup, StampShopSprite, StampFullShopSprite)
};

// Says which packs earn no stamps. These rules must match the server's.
class StampCardServerFilterConfig final : public stage::Asset {
public:
    bool IsFiltered(int marketingCategory, const pellavo::Items& goods) const;

    bool UseAboveMarketingFilter = false;
    int AboveMarketingCategory = 0;
    bool UseSpecificMarketingFilter = false;
    std::vector<int> SpecificMarketingCategory;
    bool UseIfItemInPackageFilter = false;
    std::vector<ItemType> IfItemInPackage;
    STAGE_DESCRIBE(StampCardServerFilterConfig, (), UseAboveMarketingFilter, AboveMarketingCategory,
        UseSpecificMarketingFilter, SpecificMarketingCategory, UseIfItemInPackageFilter, IfItemInPackage)
};

class StampCardFeature final : public BaseFeature {
public:
    // Raised when the reward of a full stamp card has been claimed, and when a card's time is over.
    stage::Event<> OnStampFinished;
    // Raised when a stamp card has loaded, even if it is the same one as before.
    stage::Event<> OnEnable;
    // Raised with the number of stamps on the card when that may have changed.
    stage::Event<int> OnStampsCountUpdated;

    bool IsEnabled() const { return _assets != nullptr; }
    // The latest stamp card. An empty message if there has been none yet.
    const pellavo::Punchcard& Card() const;
    int GetStampsLeft() const;

    // How many stamps a price earns. `usdToPunchRatio` is the price of one stamp in dollars.
    static int CalculateStamps(int cents, float usdToPunchRatio);
    int CalculateStampCardsFromUsd(int cents) const;
    // Whether this pack earns no stamps.
    bool IsPackFilteredByServer(const IShopPack* pack) const;

    // Takes a letter about new stamps, and keeps it until the card is known.
    void ReceiveLetter(const std::shared_ptr<MailMessage>& letter);
    // Opens the card with its new stamps. Call this when the player has seen what they have bought. If the stamps
    // haven't arrived yet, the card opens as soon as they do.
    void OpenScheduledStampPopup();
    // Whether there are new stamps that the player hasn't seen yet.
    bool StampCardPopupScheduled() const { return _scheduled.has_value(); }
    void OpenStampPopup();
    // Claims the reward of a full card. `letterId` is the letter that came with the last stamp. Calls back with null if
    // the server refuses; otherwise the card has ended.
    void Claim(const std::string& letterId, RewardCallback onComplete);

    // Null if there is no card.
    std::shared_ptr<const stage::Sprite> StampShopSprite() const {
        return _assets ? _assets->StampShopSprite : nullptr;
    }
    std::shared_ptr<const stage::Sprite> StampFullShopSprite() const {
        return _assets ? _assets->StampFullShopSprite : nullptr;
    }

private:
    struct NewStamps {
        int Stamped = 0, JustStamped = 0;
        // The letter with the reward of a full card; empty if the card isn't full.
        std::string LetterId;
    };

    void Initialize() override;
    void OnDispose() override;
    void SetCard(const pellavo::Punchcard& card);
    // Fetches the player's state, and takes only the card from it.
    void FetchCard();
    void StartEndTimer();
    void Read(const MailMessage& letter);
    void ScheduleStampPopup(NewStamps stamps);
    void Open(const NewStamps& stamps, bool byItself);
    void EndStampCard();

    RequestTracker _requestTracker;
    std::shared_ptr<pellavo::Punchcard> _card;
    std::shared_ptr<const StampCardAssetConfig> _assets;
    std::shared_ptr<const StampCardServerFilterConfig> _filter;
    std::vector<std::shared_ptr<MailMessage>> _letters;
    std::optional<NewStamps> _scheduled;
    // Whether the card opens as soon as new stamps arrive, because the player has already unpacked the purchase.
    bool _opensOnArrival = false;
    TimerPtr _end;
};

}  // namespace Engine
