#include "game/session/socket_events_mapper.h"

#include <string_view>

#include "framework/core/socket_service.h"

namespace Engine::SocketEventsMapper {

namespace {

// clang-format off

// The answer to "QuestFetch" is a QuestFetchResponse.
constexpr const char* Commands[] = {
    "UserStateGetBefore", "UserStateGetAfter", "BuddyBlock", "BuddyReport", "GameSummary", "RoomInfo", "DaubBomb",
    "EngagementKeyActivate", "CreateEngagementKey", "InstantBingo", "JackpotComplete", "PregameShopPurchase",
    "FacebookInvite", "FacebookStoryFetch", "UsePowerupCoins", "UsePowerupHouses", "UsePowerupBingoCredits",
    "UsePowerupDoubleDaub", "UsePowerupDoublePayout", "UsePowerupDoubleXP", "UsePowerupShuffle", "UsePowerupJoker",
    "UsePowerupNitro", "UsePowerupInstantBingo", "SimulateGiftAcceptedMock", "QuestFetch", "QuestComplete",
    "QuestForfeit", "PlayerGuidesSet", "WheelSpin", "AceClaim", "DailyClaimFetch", "DailyClaimClaimDaily",
    "DailyClaimClaimSpin", "DailyClaimClaimVc", "GoldenSpinFetch", "GoldenSpinClaim", "MailboxSend", "MailboxClaim",
    "ShopGet", "PurchaseIntent", "GiftCenterFetch", "ChatHistoryFetch", "ChatMessageRead", "ChatMessageSend",
    "ChatSessionsFetch", "PassportFetch", "PassportUpdateEmail", "PassportVerifyEmail", "PassportUpdateGender",
    "PassportUpdateBirthday", "PassportUpdateDisplayName", "PassportUpdateProfilePicture", "PassportUpdateCountry",
    "BulletinBoardTrigger", "BuddyRemove", "BuddyFavorite", "BuddyUnblock", "BuddyFetch", "CollectibleTradeAll",
    "CollectibleTradeUp", "PassportUpdatePermissionView", "PassportUpdateDaub", "LoyaltyProgramFetch",
    "CollectibleInfo", "ShopPurchaseDauber", "GiftCenterClaim", "CraftItem", "CashbackModifierGet", "SagaBonusRoomSet",
    "AccomplishmentFetch", "AccomplishmentClaim", "BadgeFetch", "GarageFetchCosmetics", "GarageUpdateCosmetics",
    "KinLeaderClaim", "KinAdd", "InviterBoard", "KinLeaderBoard", "InviterClaimSlot", "CardMinigameFetch", "SagasFetch",
    "RoomRotationFetch", "GlobalCollectionsFetch", "WildcardClaim", "TradeShopClaimChest", "TradeShopClearCooldown",
    "ChestUnlock", "TimedClaimClaim", "SquareMinigameRewardClaim", "AbstractMinigameClaim", "AbstractMinigameStart",
    "RiskMinigameRoll", "RiskMinigameClaim", "ShopPurchase", "ShopifyOrderActivate", "PvBucksClaim",
    "CardMinigameProgress", "AchievementInfo", "TutorialComplete", "TutorialSkip", "SlotMachineSpin",
    "PregameSlotsFetch", "CashbackClaim", "PigBankFetch", "HighwayPassIntro", "HighwayPassClaimRewards",
    "PassportUpdateIsInvisible", "PassportUpdateHidePlaying", "Alive", "TreasureIslandGet", "TreasureIslandUnlockChest",
    "TreasureIslandClaimBonusChest", "RollingSaleGet", "RollingSaleClaimFreeOffer", "ShopPackFetch",
};

constexpr struct {
    const char* Type;
    const char* EventName;
} NamedDifferently[] = {
    {"BingoResponse", "bingo"},
    {"DaubResponse", "daub"},
    {"JoinRoomResponse", "join_room"},
    {"LeaveRoomResponse", "leave_room"},
    {"PurchaseAutoDaubResponse", "purchase_auto_daub"},
    {"PurchaseCardsResponse", "purchase_cards"},
    {"ChatMsgResponse", "chat_msg"},
    {"UsePowerupDaubsResponse", "UsePowerupDaub"},
};

constexpr const char* Pushes[] = {
    "ChatMsg", "Reimburse", "InstanceBingoChange", "InstanceInfoChange", "InstanceStateChange", "NewPlayerJoin",
    "PlayerLeft", "QuestProgress", "BuddyAdd", "MailboxAdd", "MailboxMessagesAdded", "BuddyDelete", "BuddyIsOnline",
    "BuddyInRoom", "TournamentScore", "GiftAccepted", "PlayerStateChange", "PowerupAddInGame", "InstanceAboutToClose",
    "ShopPurchaseConsume", "CollectionComplete", "AccomplishmentProgress", "BadgeProgress", "Reload",
    "PendingMaintenance", "KinProgress", "KinAdded", "KinTierCompleted", "KinUpdateLevel", "KinUpdateNickname",
    "KinUpdateProvider", "KinUpdateProfilePicture", "InviteeAdded", "InviteeUpdateNickname", "InviteeUpdateProvider",
    "InviteeUpdateProfilePicture", "ChatMessage", "BuddyLevelUp", "BuddyLevelTierUp",
};

// clang-format on

}  // namespace

void MapSocketEvents(ISocketService& socketService) {
    for (const std::string command : Commands) socketService.MapEvent(command + "Response", command);
    for (const auto& [type, eventName] : NamedDifferently) socketService.MapEvent(type, eventName);
    for (const char* const push : Pushes) socketService.MapEvent(push, push);
}

}  // namespace Engine::SocketEventsMapper
