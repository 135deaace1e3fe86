/*
 * Keeps the client's copy of the two server answers about the player and feeds the inventory from
 * the first one. GetUserStateBefore stores that answer and resets the inventory;
 * UpdateInventoryService then translates the stored answer into items, and GrantWelcomeGift hands
 * out what that call held back. GetUserStateAfter fills the second part, which also holds the list
 * of blocked players that the last functions search and edit. The setters write straight into the
 * stored messages, so the getters return the new values at once.
 */
#include "game/player/user_state_feature.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/player/blocked_user.h"
#include "game/session/bingo_analytics.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

using Before = pellavo::UserStateGetBeforeResponse;

// The server's name for each kind of item, and the list in a bundle that holds items of this kind.
constexpr std::pair<std::string_view, pellavo::CurrencyContainer* (pellavo::CurrenciesContainer::*)()> Currencies[]{
    {"gem", &pellavo::CurrenciesContainer::mutable_gems},
    {"accomplishmentPoint", &pellavo::CurrenciesContainer::mutable_accomplishmentpoints},
    {"goldenSpinToken", &pellavo::CurrenciesContainer::mutable_goldenspintokens},
    {"treasureIslandKey", &pellavo::CurrenciesContainer::mutable_treasureislandkeys},
    {"treasureIslandKeyFragment", &pellavo::CurrenciesContainer::mutable_treasureislandkeyfragments},
    {"treasureIslandBonusChestPaidRewardEntitlement",
        &pellavo::CurrenciesContainer::mutable_treasureislandbonuschestpaidrewardentitlements},
    {"voucherCent", &pellavo::CurrenciesContainer::mutable_vouchercents},
    {"ace", &pellavo::CurrenciesContainer::mutable_aces},
};
// Unlike the currencies above, these items have an id besides their amount, so AddInventory passes
// on the id of each variety.
constexpr std::pair<std::string_view, pellavo::ArtifactContainer* (pellavo::ArtifactsContainer::*)()> Artifacts[]{
    {"carAvatar", &pellavo::ArtifactsContainer::mutable_caravatars},
    {"wildcard", &pellavo::ArtifactsContainer::mutable_wildcards},
    {"carAddon", &pellavo::ArtifactsContainer::mutable_caraddons},
    {"minigameToken", &pellavo::ArtifactsContainer::mutable_minigametokens},
    {"squareMinigameRewardProgress", &pellavo::ArtifactsContainer::mutable_squareminigamerewardprogress},
    {"profilePicture", &pellavo::ArtifactsContainer::mutable_profilepictures},
    {"chest", &pellavo::ArtifactsContainer::mutable_chests},
};

// Appends without looking for an entry with the same id, so adding an id twice gives two entries.
void AddItem(pellavo::ArtifactContainer& container, std::string id, std::int64_t amount) {
    auto& item = *container.add_data();
    item.set_id(std::move(id));
    item.set_amount(amount);
}

// Adds coins, credits and power-ups, the content of a new player's welcome gift.
void AddWelcomeItems(pellavo::Items& items, const Before& state) {
    const auto& info = state.base_info();
    auto& currencies = *items.mutable_container()->mutable_currencies();
    currencies.mutable_coins()->add_data()->set_amount(info.coins());
    currencies.mutable_bingocredits()->add_data()->set_amount(info.bingo_credits());
    currencies.mutable_dailycoins()->add_data()->set_amount(info.daily_coins());
    currencies.mutable_dailybingocredits()->add_data()->set_amount(info.daily_bingo_credits());
    auto& powerUps = *items.mutable_container()->mutable_artifacts()->mutable_powerups();
    for (const auto& powerUp : state.powerups())
        AddItem(powerUps, std::to_string(powerUp.powerup_id()), powerUp.count());
}

// Each table holds pointers to member functions, and calling the matching one creates the list if
// the bundle lacks it. A "gem" entry with varieties of 3 and 4 adds two amounts to the gems; their
// ids are dropped. A type that is in neither table adds nothing.
void AddInventory(pellavo::Items& items, const Before::Inventory& entry) {
    for (const auto& [type, container] : Currencies)
        if (type == entry.type())
            for (const auto& variety : entry.varieties())
                (items.mutable_container()->mutable_currencies()->*container)()->add_data()->set_amount(
                    variety.count());
    for (const auto& [type, container] : Artifacts)
        if (type == entry.type())
            for (const auto& variety : entry.varieties())
                AddItem(*(items.mutable_container()->mutable_artifacts()->*container)(), variety.id(), variety.count());
}

// Leaves out coins, credits and power-ups, which AddWelcomeItems handles, so that they can be held
// back and aren't counted twice when both bundles are merged.
void AddOwnedItems(pellavo::Items& items, const Before& state) {
    for (const auto& entry : state.inventory()) AddInventory(items, entry);
    auto& boosters = *items.mutable_container()->mutable_timedboosters();
    for (const auto& running : state.timedboosters()) {
        auto& booster = *boosters.add_data();
        booster.set_id(running.id());
        booster.set_variant(running.variety());
        booster.set_charges(running.charges());
        booster.set_expiresat(running.expiresat());
    }
    auto& artifacts = *items.mutable_container()->mutable_artifacts();
    for (const auto& collectible : state.collectibles())
        AddItem(*artifacts.mutable_collectibles(), std::to_string(collectible.collectible_id()), collectible.count());
    // The wheel credits are plain numbers in base_info, not inventory entries, so they get the
    // fixed ids "low" and "high" here. Both are added even if the number is 0.
    AddItem(*artifacts.mutable_wheels(), "low", state.base_info().wheel_low_stakes_credits());
    AddItem(*artifacts.mutable_wheels(), "high", state.base_info().wheel_high_stakes_credits());
}

}  // namespace

// Both messages exist from the start, so the getters can dereference the pointers before the
// server has answered. They then read the defaults of protobuf: 0 for the user id, empty text for
// the names.
UserStateFeature::UserStateFeature()
    : _before(std::make_unique<pellavo::UserStateGetBeforeResponse>()),
      _after(std::make_unique<pellavo::UserStateGetAfterResponse>()) {}
// Defined here because the header only declares the message types, and unique_ptr needs the
// complete types to delete them.
UserStateFeature::~UserStateFeature() = default;

// On failure, or if base_info is missing, the callback gets a failed result while the stored
// state, the inventory and the held-back gift stay as they were. On success the inventory is left
// empty until UpdateInventoryService is called.
void UserStateFeature::GetUserStateBefore(ResultCallback onComplete) {
    auto done = GetService<BingoAnalyticsService>()->Track(EventName::login_info, std::move(onComplete));
    GetSocketService()->Emit<pellavo::UserStateGetBeforeResponse>(
        pellavo::UserStateGetBeforeRequest(), WhileAlive([this, done = std::move(done)](const auto& answer) {
            if (answer.Failed()) return done(answer);
            // The game can't run without the player's basic data.
            if (!answer.Data().has_base_info())
                return done(Result<>::Failure(
                    "the server has not sent the player's base_info, without which the game can't run"));
            Install(answer.Data());
            GetService<InventoryBingoService>()->Reset();
            // Drop an old welcome gift: the new state contains it, and a lobby that is still opening must not grant it
            // again.
            _welcomeGift = nullptr;
            // GetUserId reads the stored state, so this has to come after Install.
            Debugger::Log("UserId " + std::to_string(GetUserId()));
            // Called last, so that the callback finds the new state and an inventory that has been
            // reset.
            done(answer);
        }));
}

// Copies the whole message and raises no event. The inventory doesn't change until
// UpdateInventoryService is called.
void UserStateFeature::Install(const pellavo::UserStateGetBeforeResponse& before) { *_before = before; }

// Builds two bundles from the stored state: the owned items, which go to the inventory now, and
// the welcome items, which go with them or wait in _welcomeGift. A gift still waiting from an
// earlier call is replaced.
void UserStateFeature::UpdateInventoryService(bool updateCurrencies) {
    pellavo::Items items = pellavo::CreateItems();
    AddOwnedItems(items, *_before);
    _welcomeGift = std::make_unique<pellavo::Items>(pellavo::CreateItems());
    AddWelcomeItems(*_welcomeGift, *_before);
    // The exchange leaves _welcomeGift null, so a later GrantWelcomeGift has nothing to grant and
    // the coins can't be added a second time. The old bundle lives until the end of this
    // statement, long enough to be merged.
    if (updateCurrencies) items.MergeFrom(*std::exchange(_welcomeGift, nullptr));
    const auto& clock = stage::Get<stage::Clock>();
    const double begin = clock.RealTime();
    GetService<InventoryBingoService>()->SetData(items);
    Debugger::Log("GetUserStateBefore UpdateInventoryService time MS: " +
                  std::to_string(std::lround((clock.RealTime() - begin) * 1000)));
}

std::shared_ptr<PendingReward> UserStateFeature::GrantWelcomeGift() {
    // The field is emptied before the gift is granted, so another call gets null, even one made
    // while Grant is running.
    const auto gift = std::exchange(_welcomeGift, nullptr);
    return gift ? GetService<InventoryBingoService>()->Grant(*gift) : nullptr;
}

void UserStateFeature::GetUserStateAfter(ResultCallback onComplete) {
    // Also empties the list of blocked players. Whatever the list holds when the answer arrives
    // was therefore added during the request, which the merge below relies on.
    _after->Clear();
    _requestTracker.Fetch<pellavo::UserStateGetAfterResponse>(
        *this, pellavo::UserStateGetAfterRequest(),
        [this](const auto& answer) {
            // Keep the players who were blocked while the request was under way: the answer may not contain them yet.
            const auto blockedMeanwhile = _after->blocked_users();
            *_after = answer.Data();
            // IsUserBlocked already searches the new answer here, so nobody is listed twice. If
            // the answer contains 7 and 9, and 9 and 12 were blocked meanwhile, only 12 is added.
            for (const auto& entry : blockedMeanwhile)
                if (!IsUserBlocked(entry.blocked_user_id())) *_after->add_blocked_users() = entry;
            OnUserStateAfterFetched.Raise(*_after);
        },
        [this, onComplete = std::move(onComplete)](const Result<>& answer) {
            // Success has already raised the event above, so it is raised here only for a failure.
            // Either way, listeners hear of the result before onComplete runs.
            if (answer.Failed()) OnUserStateAfterFetched.Raise(*_after);
            if (onComplete) onComplete(answer);
        });
}

int UserStateFeature::GetUserId() const { return _before->base_info().id(); }

std::string UserStateFeature::GetFullName() const {
    return _before->base_info().name() + " " + _before->base_info().lastname();
}

bool UserStateFeature::IsLocalUser(const std::string& fbuid) const { return fbuid == _before->base_info().fbuid(); }

int UserStateFeature::GetPassportViewPermission() const { return _before->base_info().passport_view_permission_id(); }

void UserStateFeature::SetName(const std::string& name) { _before->mutable_base_info()->set_name(name); }

void UserStateFeature::SetProfilePicture(const std::string& profilePicture) {
    _before->mutable_base_info()->set_profilepicture(profilePicture);
    // Raised after the change, so that listeners who read UserStateBefore find the new picture.
    OnProfilePictureChanged.Raise(profilePicture);
}

void UserStateFeature::SetPassportViewPermission(int permissionId) {
    _before->mutable_base_info()->set_passport_view_permission_id(permissionId);
}

void UserStateFeature::SetInvisible(bool isInvisible) { _before->mutable_base_info()->set_isinvisible(isInvisible); }

void UserStateFeature::SetHidePlaying(bool hidePlaying) { _before->mutable_base_info()->set_hideplaying(hidePlaying); }

// The dauber and its color are stored together, so the state never pairs a new dauber with the old
// color between two calls.
void UserStateFeature::SetDauber(int dauberId, int colorId) {
    _before->mutable_base_info()->set_dauber_id(dauberId);
    _before->mutable_base_info()->set_dauber_color_id(colorId);
}

// Replaces the whole limit instead of merging it, so no field of the old one remains. The event
// carries no data; listeners read the new limit from UserStateBefore, which is why it is raised
// last.
void UserStateFeature::UpdateGiftReceiveLimits(const pellavo::SharedLimits_Limit& giftReceive) {
    *_before->mutable_limits()->mutable_giftreceive() = giftReceive;
    OnLimitsChanged.Raise();
}

void UserStateFeature::SetGiftSendLimit(const pellavo::SharedLimits_Limit& giftSend) {
    *_before->mutable_limits()->mutable_giftsend() = giftSend;
    OnLimitsChanged.Raise();
}

void UserStateFeature::SetCollectiblesSendLimit(const pellavo::SharedLimits_Limit& rankedCollectiblesSend) {
    *_before->mutable_limits()->mutable_rankedcollectiblessend() = rankedCollectiblesSend;
    OnLimitsChanged.Raise();
}

// Returns converted copies, so a caller can keep or walk through the list while players are
// blocked or unblocked.
std::vector<BlockedUser> UserStateFeature::GetBlockedList() const {
    const auto& entries = _after->blocked_users();
    return {entries.begin(), entries.end()};
}

// False for everyone until the second part has arrived, except for players added with
// TryAddBlockedUser in the meantime.
bool UserStateFeature::IsUserBlocked(int userId) const {
    return std::any_of(_after->blocked_users().begin(), _after->blocked_users().end(),
        [&](const auto& entry) { return entry.blocked_user_id() == userId; });
}

// Keeps one entry per user id: a player who is already listed gets the new name and pictures in
// place, a new one goes to the end. Raises no event.
void UserStateFeature::TryAddBlockedUser(const BlockedUser& blockedUser) {
    auto& entries = *_after->mutable_blocked_users();
    const auto known =
        std::ranges::find(entries, blockedUser.UserId, [](const auto& entry) { return entry.blocked_user_id(); });
    auto& entry = known == entries.end() ? *entries.Add() : *known;
    entry.set_name(blockedUser.Name);
    entry.set_lastname(blockedUser.LastName);
    entry.set_fbuid(blockedUser.Fbuid);
    entry.set_blocked_user_id(blockedUser.UserId);
    entry.set_profilepicture(blockedUser.ProfilePicture);
    entry.set_profileimagename(blockedUser.ProfileImageName);
}

void UserStateFeature::RemoveFromBlockedList(int blockedUserId) {
    auto& entries = *_after->mutable_blocked_users();
    const auto found = std::find_if(
        entries.begin(), entries.end(), [&](const auto& entry) { return entry.blocked_user_id() == blockedUserId; });
    if (found != entries.end()) entries.erase(found);
    OnRemoveBlockedUser.Raise();
}

}  // namespace Engine
