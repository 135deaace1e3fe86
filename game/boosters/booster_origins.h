// The player's boosters, grouped by what they apply to. If a booster is granted again, its existing object is updated.
// A booster that has ended is kept, because the server may still extend it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/boosters/timed_booster.h"
#include "game/inventory/rows/item_pair.h"
#include "stage/core/ordered_map.h"

namespace Engine {

using BoosterPtr = std::shared_ptr<TimedBoosterUser>;

template <class TBooster = TimedBoosterUser>
class TBBase {
public:
    using Booster = TBooster;
    using Ptr = std::shared_ptr<TBooster>;

    // Raised when the player gets a booster, but not when all of the player's items are loaded from the server.
    stage::Event<const Ptr&> OnDeposited;

    Ptr Find(const std::string& key) const {
        const Ptr* const found = _boosters.Find(key);
        return found ? *found : nullptr;
    }
    std::vector<Ptr> GetAllActiveSortedByExpiration() const {
        std::vector<Ptr> active;
        for (const auto& [key, booster] : _boosters)
            if (booster->IsActive()) active.push_back(booster);
        std::ranges::stable_sort(active, {}, &TimedBoosterUser::ExpiresAt);
        return active;
    }
    // The active booster that ends first. Null if none is active.
    Ptr TryGetFirst() const {
        const auto active = GetAllActiveSortedByExpiration();
        return active.empty() ? nullptr : active.front();
    }

    void Deposit(const std::string& key, const Ptr& booster, bool isDeposited) {
        const Ptr held = Find(key);
        if (held) Renew(*held, *booster);
        else _boosters.Add(key, booster);
        if (isDeposited) OnDeposited.Raise(held ? held : booster);
    }
    void CheckExpiry() {
        for (const auto& [key, booster] : _boosters) booster->CheckExpiry();
    }

protected:
    using Boosters = stage::OrderedMap<std::string, Ptr>;
    const Boosters& All() const { return _boosters; }

private:
    static void Renew(TBooster& held, const TBooster& granted) {
        if constexpr (requires { held.SetCharges(0); }) held.SetCharges(granted.Charges());
        held.Extend(granted.ExpiresAt());
    }

    Boosters _boosters;
};

// Happy hours, such as double chests or double XP.
class TBGame final : public TBBase<> {
public:
    // An active booster with this asset name, or null.
    BoosterPtr TryGetByName(const std::string& assetName) const;
    bool HasDoubleChestsHH() const { return TryGetByName("DoubleChests") != nullptr; }
};

class TBRoomDiscount final : public TBBase<> {
public:
    // The active discount for this room, or null. If there are several, the one that the player got first.
    BoosterPtr TryGetActiveByRoom(int roomId) const;
};

// The daub alert, which shows players the numbers that they have missed.
class TBDaubAlert final : public TBBase<> {
public:
    explicit TBDaubAlert(const class TimedBoosterFeature& feature) : _feature(feature) {}

    // Beginners have the daub alert for free.
    static bool IsFreeAt(int level) { return level < 10; }
    bool HasFreeDaubAlert() const;
    bool IsBoosterActive() const { return Booster() && Booster()->IsActive(); }
    bool IsAvailable() const { return HasFreeDaubAlert() || IsBoosterActive(); }
    BoosterPtr Booster() const { return Find({}); }

private:
    const TimedBoosterFeature& _feature;
};

// Double prizes for completing a tier of a collection. The key is the achievement of that tier.
class TBDoubleAchievement final : public TBBase<TimedRecurrenceBoosterUser> {
public:
    // Null unless the booster is active and has charges left.
    Ptr TryGetBooster(const std::string& achievementId) const {
        const Ptr booster = Find(achievementId);
        return booster && booster->IsActive() ? booster : nullptr;
    }
    Ptr TryGetNearestBooster() const { return TryGetFirst(); }
    // The kinds of items that are doubled.
    static ItemMultiplierEffect GetMultipliedTypes() {
        return {2, {ItemType::Coins, ItemType::BingoCredits, ItemType::GoldenSpinToken}};
    }
};

}  // namespace Engine
