/*
 * Sets up the inbox rows that carry a prize, and claims their letters. The reward row wires its
 * button to the claim; the tournament and souvenir rows run that setup first and then adjust the
 * view. A press goes through Claim to the inbox, and the answer either hands the reward back to
 * the button or closes the row. The collect button's active state doubles as the lock: the
 * souvenir row sets it, and "Claim all" reads it through ClaimableIds.
 */
#include <algorithm>

#include "framework/core/utilities.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/view_controller.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/inbox/cards/message_card.h"
#include "game/inbox/cards/message_view.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/saga_feature.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

// A number of 0, as FindPlace leaves it for a souvenir outside its set, gives "for The Keeper's
// Shelf".
std::string RewardMessageController::DescribePlace(std::ptrdiff_t number, const std::string& set) {
    return number > 0 ? "no. " + std::to_string(number) + " of " + set : "for " + set;
}

void RewardMessageController::OnViewLoaded() {
    MessageController::OnViewLoaded();
    const auto view = View();
    const auto claim = [this](const RewardCallback& onAnswer) { Claim(onAnswer); };
    const auto close = [this] { Close(); };
    // A template without a package view has nowhere to show the items, so the button is wired
    // without one.
    if (!view->_package) return Keep(view->_collect->WhenPressed(*this, claim, close));
    GetService<InventoryBingoService>()->Display(
        ItemsAggregator::Aggregate(Data()->Record->package().items()), *view->_package);
    Keep(view->_collect->WhenPressed(*this, *view->_package, claim, close));
}

std::vector<std::string> RewardMessageController::ClaimableIds() const {
    // Anything that deactivates the button also takes the letter out of "Claim all". The view must
    // be loaded before this is called.
    const bool isLocked = !View()->_collect->GetObject().IsActive();
    return _isClaiming || IsClosing() || isLocked ? std::vector<std::string>() : std::vector{Data()->id};
}

void RewardMessageController::Claim(const RewardCallback& onAnswer) {
    // Never reset, so ClaimableIds leaves this letter out from the first press on, whatever the
    // answer is.
    _isClaiming = true;
    const InboxFeature::ClaimCallback show = WhileAlive([this, onAnswer](const Result<ClaimedMail>& claimed) {
        if (claimed.Failed()) {
            GetService<ISystemAlertsService>()->ShowSmartAlertMessage(
                AlertInfo{.Message = "Nothing is lost. This letter will be back next time you look."});
            return Close();
        }
        // Keep the row's height: the prizes disappear for a moment, and are shown again before they fly to their
        // counters.
        View()->KeepHeight();
        onAnswer(claimed.Data().Reward);
    });
    // Also close the letter's own popup. It may have opened because the player closed the inbox before the answer
    // arrived.
    Inbox()->ClaimRequest(Data()->id, "", [show, inbox = Inbox(), id = Data()->id](const Result<ClaimedMail>& claimed) {
        // This callback holds the inbox and the id, not the row, so the popup is removed even if
        // the row is gone by the time the answer arrives.
        show(claimed);
        inbox->RemoveMailboxPopup(id);
    });
}

// Returns a single value: the whole sentence goes into {0}.
std::vector<std::string> TournamentMessageController::Words() const {
    constexpr int Usual = 1;
    const auto& tournament = Data()->Record->tournament();
    const std::string place = DisplayWithSuffix(tournament.playerrank());
    if (tournament.type() != Usual) return {"You're a Bingo Master. Claim the " + place + " place prize"};
    return {Data()->Record->has_package() ? "Tournament ended! Claim the " + place + " place prize!"
                                          : "Tournament ended! Thank you for participating!"};
}

void TournamentMessageController::OnViewLoaded() {
    RewardMessageController::OnViewLoaded();
    if (Data()->HasItems()) return;
    // Letters without items need a template with a package view: unlike the base method, this line
    // uses it without a check.
    View()->_package->GetObject().Hide();
    View()->_collect->SetButtonText("Got it");
}

// The collection that a souvenir belongs to, and the level and tier that the player needs to claim it.
struct CollectibleMessageController::Place {
    // Borrowed pointers, not owned. Either may be null if the lookup by id finds nothing.
    const GameContentCollectible* Collectible = nullptr;
    const GameContentCollection* Collection = nullptr;
    // Stays 0 if the collection has no room, so that no level is too low.
    int UnlockLevel = 0;
    int Tier = 0, TierReached = 0;
    // The souvenir's number in its set, counted from 1. 0 if the set doesn't contain the souvenir.
    std::ptrdiff_t Number = 0;
    // Whether the collection belongs to a saga. Each of its tiers is then an episode.
    bool IsOfSaga = false;
};

CollectibleMessageController::Place CollectibleMessageController::FindPlace() const {
    const auto& collectibles = Data()->Record->package().items().container().artifacts().collectibles().data();
    // The first collectible alone decides. An empty list gives id 0, and so does an id that
    // doesn't start with a number, because atoi returns 0 for it.
    const int id = collectibles.empty() ? 0 : std::atoi(collectibles[0].id().c_str());
    const auto inventory = GetFeature<CollectibleItemFeature>();
    Place place{.Collectible = GetFeature<GameContentFeature>()->GetGameContentModel().Collectibles.Find(id),
        .Collection = inventory->TryGetCollectibleCollection(id)};
    // The defaults then leave the souvenir unlocked: the level needed is 0, and tier 0 of 0 counts
    // as reached.
    if (!place.Collection) return place;
    if (place.Collection->Room) place.UnlockLevel = place.Collection->Room->UnlockLevelId;
    place.Tier = inventory->GetCollectibleTier(*place.Collection, id);
    if (const auto* const set = place.Collection->Collectibles.Find(place.Tier)) {
        // Compares pointers, not ids, so the set must refer to the same objects as the content
        // model. For the third entry, found - begin is 2 and Number becomes 3.
        const auto found = std::ranges::find(*set, place.Collectible);
        if (found != set->end()) place.Number = found - set->begin() + 1;
    }
    place.TierReached = inventory->GetCurrentTier(*place.Collection).Tier;
    place.IsOfSaga = GetFeature<SagaFeature>()->TryGetSagaByCollection(place.Collection->Id) != nullptr;
    return place;
}

std::vector<std::string> CollectibleMessageController::Words() const {
    const Place place = FindPlace();
    std::string home = place.Collection ? place.Collection->Name : "collection";
    if (place.IsOfSaga) {
        const auto sagas = GetFeature<SagaFeature>();
        // The achievement ids are keyed by the tier as text, so tier 2 looks up "2". Without an
        // entry, the collection's own name stays.
        const auto* const achievement =
            place.Collection->RollingGroupsCompletionAchievementIds.Find(std::to_string(place.Tier));
        if (achievement) home = sagas->GetEpisodeName(*achievement) + " in " + sagas->GetStoryName(*achievement);
    }
    // The order must match the templates: {0} is the sender, {1} the souvenir, {2} its place. If
    // no collection was found, {2} is "for collection".
    return {NameUtils::ForLabel(Data()->senderName, std::string::npos),
        place.Collectible ? place.Collectible->Name : "collectible", DescribePlace(place.Number, home)};
}

void CollectibleMessageController::OnViewLoaded() {
    RewardMessageController::OnViewLoaded();
    const auto view = View();
    const Place place = FindPlace();
    // The shared_ptr is built with an empty owner, so it never deletes the souvenir. The content
    // model must therefore outlive the view's use of it.
    if (place.Collectible)
        view->_collectible->InjectData(
            std::shared_ptr<const GameContentCollectible>(std::shared_ptr<void>(), place.Collectible));
    // Reaching the level exactly is enough. With level 12 and an unlock level of 20, the row is
    // locked and its text names 20.
    const bool isEarly = GetFeature<UserLevelFeature>()->Userlevel() < place.UnlockLevel;
    const bool isLocked = isEarly || place.TierReached < place.Tier;
    view->_collect->GetObject().SetActive(!isLocked);
    view->_lockGroup->SetActive(isLocked);
    // A missing level takes precedence over a missing tier. If the level suffices but tier 2 is
    // reached and 3 is needed, the text names 3, in the saga's wording if the collection belongs
    // to one.
    const TextFormatter& reason = isEarly ? view->_lockLevel : place.IsOfSaga ? view->_lockSagaLevel : view->_lockTier;
    view->_lockLevelText->SetText(
        reason.GetFormattedString({std::to_string(isEarly ? place.UnlockLevel : place.Tier)}));
}

// The three controllers share one view class, so a part that a template lacks has to be checked
// before use.
REGISTER_SCREEN(MessageView, RewardMessageController);
REGISTER_SCREEN(MessageView, TournamentMessageController);
REGISTER_SCREEN(MessageView, CollectibleMessageController);

}  // namespace Engine
