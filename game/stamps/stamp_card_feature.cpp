#include "game/stamps/stamp_card_feature.h"

#include <algorithm>
#include <cmath>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/item_kinds.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/server_time_service.h"
#include "game/stamps/stamp_card_popup.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

STAGE_REGISTER(StampCardAssetConfig);
STAGE_REGISTER(StampCardServerFilterConfig);

namespace {

// Milliseconds from the end of a stamp card's time until the next card is requested.
constexpr std::int64_t BetweenCards = 10'000;

}  // namespace

bool StampCardServerFilterConfig::IsFiltered(int marketingCategory, const pellavo::Items& goods) const {
    return (UseAboveMarketingFilter && marketingCategory > AboveMarketingCategory) ||
           (UseSpecificMarketingFilter &&
               std::ranges::find(SpecificMarketingCategory, marketingCategory) != SpecificMarketingCategory.end()) ||
           (UseIfItemInPackageFilter && std::ranges::any_of(IfItemInPackage,
                                            [&](ItemType type) { return ItemsTypeFinder::ContainsType(goods, type); }));
}

void StampCardFeature::Initialize() {
    GetAssetBundlesService()->LoadAsset<StampCardServerFilterConfig>(
        "StampCardServerFilterConfig", WhileAlive([this](const Result<StampCardServerFilterConfig>& loaded) {
            if (loaded.Success() && loaded.SharedData()) _filter = loaded.SharedData();
            else Debugger::LogError("[Feature][StampCard] StampCardServerFilterConfig could not be loaded");
        }));
    Keep(GetFeature<UserStateFeature>()->OnUserStateAfterFetched.Subscribe([this](const auto& state) {
        if (state.has_punchcard()) SetCard(state.punchcard());
        else _assets.reset();
    }));
    // New players get their first card when they reach a certain level.
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) {
        if (!_card) FetchCard();
    }));
    // Don't open the card before the player has unpacked this purchase.
    Keep(GetService<PaymentsService>()->OnPurchaseCompleted.Subscribe(
        [this](const PurchaseResult&) { _opensOnArrival = false; }));
    for (const char* const type : {"punchcardProgress", "punchcardCompleted"})
        GetFeature<InboxFeature>()->Kind(type).Show = [this](const InboxFeature::Letter& letter, int,
                                                          const ResultCallback& onComplete) {
            ReceiveLetter(letter);
            onComplete({});
        };
}

void StampCardFeature::OnDispose() {
    if (_end) _end->StopTimer();
}

void StampCardFeature::SetCard(const pellavo::Punchcard& card) {
    // Forget the unseen stamps of the previous card, unless they have filled it: the player still has to claim the
    // reward of a full card.
    if (_scheduled && _scheduled->LetterId.empty() && card.endsat() != Card().endsat()) _scheduled.reset();
    _card = std::make_shared<pellavo::Punchcard>(card);
    GetAssetBundlesService()->LoadAsset<StampCardAssetConfig>(
        card.asset().name(), WhileAlive([this, card = _card](const Result<StampCardAssetConfig>& loaded) {
            if (card != _card) return;
            _assets = loaded.Success() ? loaded.SharedData() : nullptr;
            if (!_assets)
                return Debugger::LogError("[Feature][StampCard] the stamp card is not shown: " + card->asset().name() +
                                          " could not be loaded");
            StartEndTimer();
            OnEnable.Raise();
            for (const auto& letter : std::exchange(_letters, {})) Read(*letter);
            // The player unpacked a purchase when the game didn't have a stamp card yet. Show the stamps of that
            // purchase now.
            if (_opensOnArrival) OpenScheduledStampPopup();
        }));
}

void StampCardFeature::FetchCard() {
    _requestTracker.Fetch<pellavo::UserStateGetAfterResponse>(
        *this, pellavo::UserStateGetAfterRequest(), [this](const auto& answer) {
            if (answer.Data().has_punchcard()) SetCard(answer.Data().punchcard());
        });
}

void StampCardFeature::StartEndTimer() {
    if (_end) _end->StopTimer();
    const auto left =
        std::chrono::ceil<std::chrono::milliseconds>(GetService<ServerTimeService>()->TimeLeft(_card->endsat()));
    // Don't start a timer if the card's time is already over: the card is full then, and stays until its reward is
    // claimed.
    if (left.count() <= 0) return;
    const auto end = [this] {
        EndStampCard();
        _end = GetTimerService()->StartTimerMs(BetweenCards, WhileAlive([this] { FetchCard(); }), TimeMode::RealTime);
    };
    _end = GetTimerService()->StartTimerMs(left.count(), WhileAlive(end), TimeMode::RealTime);
}

// Stamps for purchases

const pellavo::Punchcard& StampCardFeature::Card() const {
    return _card ? *_card : pellavo::Punchcard::default_instance();
}

int StampCardFeature::GetStampsLeft() const { return Card().punchcountrequired() - Card().currentpunchcount(); }

int StampCardFeature::CalculateStamps(int cents, float usdToPunchRatio) {
    constexpr int Forgiven = 10;
    // Round halves to the nearest even number, as the server does.
    const int centsForAStamp = static_cast<int>(std::nearbyint(usdToPunchRatio * 100.0f));
    return centsForAStamp == 0 ? 0 : (cents + Forgiven) / centsForAStamp;
}

int StampCardFeature::CalculateStampCardsFromUsd(int cents) const {
    return CalculateStamps(cents, Card().usdtopunchratio());
}

bool StampCardFeature::IsPackFilteredByServer(const IShopPack* pack) const {
    const auto* const known = dynamic_cast<const GameContentShopPack*>(pack);
    return known && _filter && _filter->IsFiltered(known->MarketingCategory, known->Package->Items);
}

// New stamps

void StampCardFeature::ReceiveLetter(const std::shared_ptr<MailMessage>& letter) {
    if (IsEnabled()) Read(*letter);
    else _letters.push_back(letter);
}

void StampCardFeature::Read(const MailMessage& letter) {
    // Claiming a letter deletes it. Leave the letter of a full card until the player has seen the card: if the game
    // ends before that, the letter is shown again at the next start.
    const bool isFull = letter.type == "punchcardCompleted";
    const auto& card = letter.Record->punchcard();
    const int before = letter.Record->previouspunchcount();
    const int now = isFull ? card.punchcountrequired() : card.currentpunchcount();
    if (!isFull) GetFeature<InboxFeature>()->ClaimRequest(letter.id, "", {});
    // Ignore stamps for an earlier card, unless they have filled it.
    if (!isFull && card.endsat() != Card().endsat()) return;
    ScheduleStampPopup({before, now - before, isFull ? letter.id : std::string()});
}

void StampCardFeature::Claim(const std::string& letterId, RewardCallback onComplete) {
    GetFeature<InboxFeature>()->ClaimRequest(
        letterId, "", InAnyCase([this, onComplete = std::move(onComplete)](const Result<ClaimedMail>& claimed) {
            if (claimed.Success()) {
                EndStampCard();
                // Usually, a timer requests the next stamp card when the time of this one is over. If the time was over
                // before the claim, there is no such timer: request the next card here.
                if (GetService<ServerTimeService>()->TimeLeft(Card().endsat()).count() <= 0) FetchCard();
            }
            if (onComplete) onComplete(claimed.Success() ? claimed.Data().Reward : nullptr);
        }));
}

void StampCardFeature::ScheduleStampPopup(NewStamps stamps) {
    if (std::exchange(_opensOnArrival, false)) return Open(stamps, true);
    // Combine the stamps of several purchases, whose letters may arrive in any order.
    if (_scheduled) {
        const int now = std::max(_scheduled->Stamped + _scheduled->JustStamped, stamps.Stamped + stamps.JustStamped);
        stamps.Stamped = std::min(_scheduled->Stamped, stamps.Stamped);
        stamps.JustStamped = now - stamps.Stamped;
        if (stamps.LetterId.empty()) stamps.LetterId = _scheduled->LetterId;
    }
    _scheduled = std::move(stamps);
}

void StampCardFeature::OpenScheduledStampPopup() {
    if (!IsEnabled() || !_scheduled) {
        _opensOnArrival = true;
        return;
    }
    Open(*std::exchange(_scheduled, {}), true);
}

void StampCardFeature::OpenStampPopup() { Open({.Stamped = _card->currentpunchcount()}, false); }

void StampCardFeature::Open(const NewStamps& stamps, bool byItself) {
    if (!IsEnabled()) return;
    // Take the higher number: the letter may be older than the card that the server has sent.
    _card->set_currentpunchcount(std::max(_card->currentpunchcount(), stamps.Stamped + stamps.JustStamped));
    OnStampsCountUpdated.Raise(_card->currentpunchcount());
    const auto popup = Create<StampCardMainPopupController>();
    popup->SetConfigAssetName(_assets->MainPopup);
    popup->Init(stamps.Stamped, stamps.JustStamped, stamps.LetterId);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.CloseOnBlockerClick = false, .WaitsWhileBusy = byItself});
}

void StampCardFeature::EndStampCard() {
    _assets.reset();
    OnStampFinished.Raise();
}

}  // namespace Engine
