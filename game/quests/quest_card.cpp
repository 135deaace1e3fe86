/*
 * Fills a quest's card with its state, reward and pictures, and passes its buttons on to
 * QuestFeature. OnViewLoaded draws the card, subscribes to the buttons and then raises OnLoaded.
 * Refresh can run again later and redraws the card except for its pictures. A claim starts in
 * Claim, waits for the answer and for an opened gift, and ends in the second callback of
 * WhenPressed, which clears `_isClaiming`.
 */
#include "game/quests/quest_card.h"

#include <array>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/utilities.h"
#include "framework/logs/debugger.h"
#include "framework/ui/into_image.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/quests/quest_card_view.h"
#include "game/quests/quest_feature.h"
#include "game/round/room_config.h"
#include "game/season/highway_pass_feature.h"
#include "game/session/server_time_service.h"

namespace Engine {

REGISTER_SCREEN(QuestCardView, QuestCardController);

namespace {

// The images for quests that don't name any.
constexpr std::array DefaultCardIcons{"_green", "_orange", "_pink", "", "_blue", "_purple", "_yellow"};
constexpr std::array DefaultCardTitles{"", "_blue", "_green", "_pink", "_red", "_yellow", "_purple", "_orange"};

std::string AnyIcon() { return std::string("questsIconsAtlas:questscreen_quests_art") + GetRandom(DefaultCardIcons); }
std::string AnyTitle() { return std::string("questsAtlas:questscreen_quests_header") + GetRandom(DefaultCardTitles); }

}  // namespace

void QuestCardController::OnViewLoaded() {
    // Without a quest the card stays unfilled, and OnLoaded is not raised.
    if (!Data()) return;
    Refresh();
    LoadPictures();
    const auto quests = GetFeature<QuestFeature>();
    Keep(View()->OnPlay().Subscribe([this, quests] { quests->Play(Data()->Message.location()); }));
    Keep(View()->OnForfeit().Subscribe([this, quests] { quests->ForfeitQuest(*Data()); }));
    Keep(View()->ClaimBtn()->WhenPressed(
        *this, *View()->PackageView(), [this](RewardCallback onAnswer) { Claim(std::move(onAnswer)); },
        [this] {
            _isClaiming = false;
            OnClaimed.Raise();
        }));
    // Show the reward again: it only contains season points while there is a season.
    Keep(GetFeature<HighwayPassFeature>()->OnActiveSeasonUpdated.Subscribe([this] {
        // ShowReward refills the PackageView that the claim button also works with, so the items
        // must not change during a claim.
        if (!_isClaiming) ShowReward();
    }));
    OnLoaded.Raise();
}

// True if the last Refresh drew a cooldown that has ended since. The next Refresh sets
// `_showsCooldown` anew, so the answer is false again after it.
bool QuestCardController::IsCooldownOver() const {
    return _showsCooldown && !Data()->IsOnCooldown(GetService<ServerTimeService>()->Timestamp());
}

void QuestCardController::Refresh() {
    const std::int64_t now = GetService<ServerTimeService>()->Timestamp();
    // The flag and the view get the same `now`, so they can't disagree about a cooldown that ends
    // during this call.
    _showsCooldown = Data()->IsOnCooldown(now);
    View()->ShowQuest(now, UserRank());
    // Only repeatable quests run out by themselves, and only before they are done. Daily quests end with their board.
    const auto quests = GetFeature<QuestFeature>();
    const QuestModel& quest = *Data();
    const bool runsOut =
        !quest.IsComplete() && !quest.IsOnCooldown(now) && quests->CooldownBoard().Find(quest.PlayerQuestId());
    View()->ShowTimeLeft(runsOut ? quest.Message.endsat() : 0,
        WhileAlive([this, quests] { quests->RemoveQuest(Data()->PlayerQuestId()); }));
    ShowReward();
}

void QuestCardController::ShowReward() {
    GetService<InventoryBingoService>()->Display(Data()->Message.rewarditems(), *View()->PackageView());
}

// ShowQuest multiplies the limit for hidden rewards by this number, so the fallback of 1 leaves
// that limit as it is.
int QuestCardController::UserRank() const {
    const int level = GetFeature<UserLevelFeature>()->Userlevel();
    if (const auto* const tier = GetFeature<LevelTierFeature>()->TryGetLevelTier(level)) return tier->Id;
    Debugger::LogError("[Controller][QuestCard] failed to get level tier", "level: " + std::to_string(level));
    return 1;
}

void QuestCardController::LoadPictures() {
    const auto& quest = Data()->Message;
    // Loads one image by name. `onFailure` may be empty, and a failure is then just logged.
    const auto load = [this](const std::string& name, const stage::Ref<stage::Image>& image,
                          std::function<void()> onFailure) {
        GetAssetBundlesService()->LoadAsset<stage::Sprite>(
            name, WhileAlive([image, name, onFailure = std::move(onFailure)](const Result<stage::Sprite>& sprite) {
                if (sprite.Success()) return IntoImage(image)(sprite);
                Debugger::LogError("[Controller][QuestCard] an image could not be loaded", name);
                if (onFailure) onFailure();
            }));
    };
    // If the icon fails to load, a random default is tried once. That second load gets no
    // `onFailure`, so it can't go on forever. The callback holds a copy of `load` because it may
    // run after this method has returned.
    load(quest.titleimage().empty() ? AnyIcon() : quest.titleimage(), View()->CardIcon(),
        [this, load] { load(AnyIcon(), View()->CardIcon(), {}); });
    const auto& rooms = GetFeature<LobbyRoomFeature>()->RoomConfigs();
    // The ID of a continent could equal that of a room, so other destinations look up 0 instead.
    // If no room is found, the host's image is left as it is.
    const auto room = rooms.find(quest.location().destination() == "room" ? quest.location().id() : 0);
    if (room != rooms.end()) ShowWhenLoaded(View()->Host(), room->second->Host);
    load(quest.titlestripe().empty() ? AnyTitle() : quest.titlestripe(), View()->TitleBack(), {});
}

void QuestCardController::Claim(RewardCallback onAnswer) {
    _isClaiming = true;
    // `self` keeps this controller alive until the answer comes, so `onAnswer` is called even if
    // the card has been closed by then. The view may be gone, hence the checks of View() below.
    GetFeature<QuestFeature>()->CompleteQuest(
        *Data(), [this, self = shared_from_this(), onAnswer = std::move(onAnswer)](const auto& reward) {
            // A failed claim ends here. After a successful one the flag stays set until the
            // reward's animation is over.
            if (!reward) _isClaiming = false;
            const auto pay = [this, self, onAnswer, reward] {
                onAnswer(reward);
                if (reward && View()) View()->DisableClaim();
            };
            // Let the player see what was in the gift before it flies off.
            constexpr float GiftStaysOpen = 0.8f;
            // OpenGift also reveals the reward, so it is called last, after a successful claim is
            // certain. If the claim failed, or there is no gift to look at, `pay` runs at once.
            if (!reward || !View() || !View()->OpenGift()) return pay();
            stage::Tween::Sequence().Wait(GiftStaysOpen).Call(pay).SetTarget(View());
        });
}

void QuestCardController::Hide() {
    // The first call sets the flag, and later ones return here. Without a view there is nothing to
    // animate, and OnHidden is not raised.
    if (std::exchange(_isHiding, true) || !View()) return;
    // OnHidden comes before Dispose, so its listeners still find an undisposed card.
    View()->Hide(WhileAlive([this] {
        OnHidden.Raise();
        Dispose();
    }));
}

}  // namespace Engine
