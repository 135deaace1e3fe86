// Every purchase for money is worth some stamps, and a full card a reward. The server keeps the card, and writes
// letters about each stamp; the card opens once whoever has bought something has unpacked it. The next card comes when
// its time is over.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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

// The server names it, and it says how the card looks.
class StampCardAssetConfig final : public stage::Asset {
public:
    std::string MainPopup;
    // On buttons and parcels: of a purchase that brings stamps, and of one that fills the card.
    std::shared_ptr<const stage::Sprite> StampShopSprite, StampFullShopSprite;
    STAGE_DESCRIBE(StampCardAssetConfig, (), MainPopup, StampShopSprite, StampFullShopSprite)
};

// Which packs earn no stamps. The server has the same rules.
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
    // The card has ended, paid or not; there is one; and how many stamps are on it now.
    stage::Event<> OnStampFinished;
    stage::Event<> OnEnable;
    stage::Event<int> OnStampsCountUpdated;

    bool IsEnabled() const { return _assets != nullptr; }
    // Empty while there is none.
    const pellavo::Punchcard& Card() const;
    int GetStampsLeft() const;

    // What a price is worth. `usdToPunchRatio`: dollars for one stamp.
    static int CalculateStamps(int cents, float usdToPunchRatio);
    int CalculateStampCardsFromUsd(int cents) const;
    // Some packs earn none.
    bool IsPackFilteredByServer(const IShopPack* pack) const;

    // A letter about new stamps. It waits until the card is known.
    void ReceiveLetter(const std::shared_ptr<MailMessage>& letter);
    // Whoever has shown what was bought calls it. New stamps that are still on their way open the card when they come.
    void OpenScheduledStampPopup();
    // The card still shows what was on it before.
    bool StampCardPopupScheduled() const { return _scheduled.has_value(); }
    void OpenStampPopup();
    // What a full card is worth, by the letter that came with it. Then the card has ended.
    void Claim(const std::string& letterId, RewardCallback onComplete);

    // As buttons and parcels show them. Nothing while it is off.
    std::shared_ptr<const stage::Sprite> StampShopSprite() const {
        return _assets ? _assets->StampShopSprite : nullptr;
    }
    std::shared_ptr<const stage::Sprite> StampFullShopSprite() const {
        return _assets ? _assets->StampFullShopSprite : nullptr;
    }

private:
    struct NewStamps {
        int Stamped = 0, JustStamped = 0;
        // That brings what a full card is worth.
        std::string LetterId;
    };

    void Initialize() override;
    void OnDispose() override;
    void SetCard(const pellavo::Punchcard& card);
    // The server tells of one with all else about the player, which is of no interest here.
    void AskForCard();
    void EndInTime();
    void Read(const MailMessage& letter);
    void ScheduleStampPopup(NewStamps stamps);
    void Open(const NewStamps& stamps, bool byItself);
    void EndStampCard();

    Questions _questions;
    std::shared_ptr<pellavo::Punchcard> _card;
    std::shared_ptr<const StampCardAssetConfig> _assets;
    std::shared_ptr<const StampCardServerFilterConfig> _filter;
    std::vector<std::shared_ptr<MailMessage>> _letters;
    std::optional<NewStamps> _scheduled;
    // What was bought has been seen, and its stamps have not come yet.
    bool _isAwaited = false;
    TimerPtr _end;
};

}  // namespace Engine
