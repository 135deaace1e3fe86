/*
 * Turns item entries into boosters and files them by origin. Visit is the common path: it finds
 * the catalogue row, builds a new booster, and hands it over with its collection and key.
 * DepositByOrigin stores that booster or renews the held one, while MinutesGained, LoadItemSprite
 * and MakeEffect use it without adding it to a collection. SetData and Deposit both end in
 * DepositByOrigin, and differ in whether the player is told of a gain. Icons are found in
 * HappyHourConfig by the booster's asset name.
 */
#include "game/boosters/timed_booster_feature.h"

#include "content/gcRoomDiscount.pb.h"
#include "content/gcTimedBooster.pb.h"
#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/texts/timer_formatter.h"
#include "game/boosters/happy_hour_config.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/session/server_time_service.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/describe_impl.h"

namespace Engine {

STAGE_REGISTER(TimedBoosterConfig);
STAGE_REGISTER(HappyHourConfig);

namespace {

// Happy hours and room discounts end earlier for the player than for the server, so that a purchase at the last moment
// arrives in time.
constexpr std::chrono::seconds SafetyMargin{2};

constexpr std::int64_t MinutesInAnHour = 60, MinutesInADay = 24 * 60;

std::string Minutes(std::int64_t minutes, const char* blank) {
    return std::to_string(minutes) + "<size=70%>" + blank + "min</size>";
}

}  // namespace

const HappyHourAssetsGroup* HappyHourConfig::TryGetConfigByName(const std::string& assetName) const {
    const auto found = std::ranges::find(_assets, assetName, &HappyHourAssetsGroup::Name);
    if (found != _assets.end()) return &*found;
    Debugger::LogError("[Config][HappyHour] TryGetConfigByName", assetName);
    return nullptr;
}

void TimedBoosterFeature::Initialize() {
    BaseItemFeature::Initialize();
    // Boosters don't notice their own end: without this regular check, OnChanged would not be
    // raised when the time runs out.
    Keep(GetMonoService()->OnSlowUpdate.Subscribe([this](double) {
        _game.CheckExpiry();
        _doubleAchievements.CheckExpiry();
        _daubAlert.CheckExpiry();
        _roomDiscounts.CheckExpiry();
    }));
}

// `TSelf` may be const, so that MinutesGained can read the same collections that DepositByOrigin
// changes.
template <class TSelf, class TVisitor>
bool TimedBoosterFeature::Visit(TSelf& self, const pellavo::ItemTimedBooster& item, const TVisitor& visit) {
    const auto content = self.template GetFeature<GameContentFeature>();
    const pellavo::TimedBooster* const row = content->GetGameContentModel().TimedBoosters.Find(item.id());
    if (!row) {
        Debugger::LogError("[Feature][TimedBooster] TryGetTimedBooster failed", item.id());
        return false;
    }
    // Stays null for other origins and for an unknown variant. A room discount without its row
    // therefore reaches the error at the end.
    const pellavo::RoomDiscount* const discount =
        row->origin() == "roomDiscount" ? content->TryGetRoomDiscount(item.variant()) : nullptr;
    const auto visitOrigin = [&](auto& origin, const std::string& key, stage::Ticks safetyMargin) {
        using Booster = typename std::remove_reference_t<decltype(origin)>::Ptr::element_type;
        const auto booster =
            std::make_shared<Booster>(self.template GetService<ServerTimeService>(), item.expiresat(), safetyMargin);
        booster->Origin = row->origin();
        booster->ID = item.id();
        booster->Hri = row->hri();
        booster->Asset = row->origin() == "achievement" ? "DoubleAchievement" : row->asset().name();
        booster->Variant = item.variant();
        if (discount) {
            booster->VariantAsset = discount->asset().name();
            booster->Rooms.assign(discount->rooms().begin(), discount->rooms().end());
        }
        // Has to come before `visit`: charges start at 0, and a booster without charges doesn't
        // count as active.
        if constexpr (requires { booster->SetCharges(0); }) booster->SetCharges(item.charges());
        visit(origin, key, booster);
        return true;
    };
    // The key decides which grants renew the same object: the row's hri for happy hours, the
    // variant for achievements and room discounts. Two grants for one achievement share a booster,
    // and grants for different achievements run side by side.
    if (row->origin() == "game") return visitOrigin(self._game, row->hri(), SafetyMargin);
    if (row->origin() == "achievement") return visitOrigin(self._doubleAchievements, item.variant(), {});
    if (row->origin() == "daubAlert") return visitOrigin(self._daubAlert, "", {});
    if (discount) return visitOrigin(self._roomDiscounts, item.variant(), SafetyMargin);
    Debugger::LogError(
        "[Feature][TimedBooster] DepositByOrigin TryGetValue failed", row->origin() + " " + item.variant());
    return false;
}

void TimedBoosterFeature::DepositByOrigin(const pellavo::ItemTimedBooster& item, bool isDeposited) {
    // For a grant with minutes, the later end wins: if the held booster ends at 12:00 and the
    // parcel says 11:30, it stays 12:00. When loading, the server's end time is taken as it is,
    // even if it is earlier.
    Visit(*this, item, [&](auto& origin, const std::string& key, const auto& booster) {
        // Don't let new minutes shorten the booster: a player who has bought the same booster twice may open the second
        // parcel first, and its end time already covers both purchases.
        if (const auto held = origin.Find(key); held && isDeposited && item.amount() > 0)
            booster->Extend(std::max(booster->ExpiresAt(), held->ExpiresAt()));
        origin.Deposit(key, booster, isDeposited);
    });
}

void TimedBoosterFeature::SetData(const pellavo::Items& items) {
    // GetItems finishes before the first deposit, so the minutes gained are measured against the
    // old end times.
    for (const auto& item : GetItems(items)) DepositByOrigin(item, false);
}

void TimedBoosterFeature::Deposit(const pellavo::ItemTimedBooster& item) {
    // The booster is stored first, so that code run by the base class already finds the new end
    // time.
    DepositByOrigin(item, true);
    BaseItemFeature::Deposit(item);
}

// Returns the boosters in `items`. If an entry has an end time instead of an amount, its amount is set to the minutes
// that the player gains.
std::vector<pellavo::ItemTimedBooster> TimedBoosterFeature::GetItems(const pellavo::Items& items) const {
    auto boosters = BaseItemFeature::GetItems(items);
    for (auto& item : boosters)
        if (item.amount() == 0) item.set_amount(MinutesGained(item));
    return boosters;
}

std::int64_t TimedBoosterFeature::MinutesGained(const pellavo::ItemTimedBooster& item) const {
    stage::Ticks gain{};
    Visit(*this, item, [&](const auto& origin, const std::string& key, const auto& booster) {
        const auto held = origin.Find(key);
        // An active booster gains the difference between the two ends: from 10 minutes left to 40
        // is a gain of 30. Otherwise the gain counts from now, without the safety margin. It stays
        // 0 if Visit fails.
        gain = held && held->IsActive() ? std::chrono::milliseconds(item.expiresat() - held->ExpiresAt())
                                        : GetService<ServerTimeService>()->TimeLeft(booster->ExpiresAt());
    });
    // Rounded up, so 29 minutes and 10 seconds count as 30.
    return std::chrono::ceil<std::chrono::minutes>(gain).count();
}

BoosterPtr TimedBoosterFeature::TryGetSagaBooster(const std::vector<std::string>& names, std::int64_t closesAt) const {
    for (const std::string& hri : names) {
        const pellavo::TimedBooster* const row = GetFeature<GameContentFeature>()->TryGetTimedBoosterByHri(hri);
        if (!row) continue;
        // Each call makes a separate object that isn't added to `_roomDiscounts`, so the slow
        // update above doesn't check its expiry.
        auto booster = std::make_shared<TimedBoosterUser>(GetService<ServerTimeService>(), closesAt, SafetyMargin);
        booster->Origin = "roomDiscount";
        booster->ID = row->id();
        booster->Hri = row->hri();
        booster->Asset = row->asset().name();
        return booster;
    }
    return nullptr;
}

void TimedBoosterFeature::LoadItemSprite(const pellavo::ItemTimedBooster& item, Style style, SpriteCallback onLoaded) {
    std::string look;
    const bool isKnown =
        Visit(*this, item, [&](const auto&, const auto&, const auto& booster) { look = booster->DefaultAsset(); });
    // Visit calls back before it returns, so `look` is already filled in here.
    if (!isKnown) return onLoaded(Result<stage::Sprite>::Failure("no booster is called " + item.id()));
    if (look.empty()) return BaseItemFeature::LoadItemSprite(item, style, std::move(onLoaded));
    LoadIcon(look, std::move(onLoaded));
}

void TimedBoosterFeature::LoadIcon(const std::string& look, SpriteCallback onLoaded) {
    // `look` is copied because the config may arrive after the caller's string is gone. A failed
    // load, an unknown name and a missing icon all end in the same failure result.
    LoadHHConfig([look, onLoaded = std::move(onLoaded)](const auto& config) {
        const HappyHourAssetsGroup* const group = config ? config->TryGetConfigByName(look) : nullptr;
        onLoaded(group && group->Icon
                     ? Result<stage::Sprite>(group->Icon)
                     : Result<stage::Sprite>::Failure("HappyHourConfig has no icon for the booster " + look));
    });
}

std::shared_ptr<CurrencyAnimationEffectController> TimedBoosterFeature::MakeEffect(
    const pellavo::ItemTimedBooster& item) {
    // If the base class makes another kind of effect, the cast gives null and so does this method.
    const auto effect = std::dynamic_pointer_cast<TimedBoosterAnimEffectController>(BaseItemFeature::MakeEffect(item));
    if (effect) Visit(*this, item, [&](const auto&, const auto&, const auto& booster) { effect->Booster = booster; });
    return effect;
}

// Minutes are shown alone below two hours, so 90 gives 90 min. Below a day, 150 gives 2H30min and
// 120 just 2H. From 1440 on, the formatter takes over.
std::string TimedBoosterFeature::TextFormat(const ItemLayoutConfig&, std::int64_t amount) const {
    if (amount < 2 * MinutesInAnHour) return Minutes(amount, " ");
    if (amount < MinutesInADay) {
        const std::int64_t rest = amount % MinutesInAnHour;
        return std::to_string(amount / MinutesInAnHour) + "H" + (rest ? Minutes(rest, "") : "");
    }
    TimerFormatter days;
    days.UseSuffix = days.EditSuffixSize = days.AutoTrim = days.HrsTrim = true;
    days.PreferredUnitsAmount = days.MinUnitsAmount = 2;
    // The factor of 60 turns minutes into seconds: 1500 becomes 90000.
    return days.FormatTime(static_cast<double>(amount * MinutesInAnHour));
}

}  // namespace Engine
