/*
 * Shows another player's car and points, and sends the requests to befriend, unfriend, block or
 * unblock them. OnViewLoaded connects the buttons, and their handlers read the player's data only
 * when pressed, so ShowPlayer must supply it before anyone can press. Every request gets its
 * callback from ThenUpdateButtons, which ends in ShowButtons. That method works out all four
 * buttons from the current friend and block state, so no state is kept here.
 */
#include "game/profile/passport/buddy_tab.h"

#include "framework/texts/currency_utils.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/car.h"
#include "game/friends/block_buddy_controller.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/player/user_state_feature.h"

namespace Engine {

REGISTER_SCREEN(PassportBuddyProfileTabView, PassportBuddyProfileTabController);

void PassportBuddyProfileTabView::OnDataInjected() {
    PassportBaseProfileTabView::OnDataInjected();
    _achievementPointsTxt->SetText(CurrencyUtils::InFull(Data()->AchievementPoints));
    ShowBadges(Data()->Badges);
}

void PassportBuddyProfileTabController::OnViewLoaded() {
    const auto friends = GetFeature<BuddyFeature>();
    Keep(View()->_block->OnClick.Subscribe([this] { Block(); }));
    Keep(View()->_unblock->WhenPressed([this, friends](ResultCallback onAnswer) {
        friends->RequestToUnblockBuddy(Data()->UserId, ThenUpdateButtons(std::move(onAnswer)));
    }));
    Keep(View()->_addFriend->WhenPressed([this, friends](ResultCallback onAnswer) {
        // This request carries the name and picture too, whereas unblocking and unfriending need
        // only the id.
        friends->RequestAddBuddy({.UserId = Data()->UserId,
                                     .Name = Data()->Name,
                                     .FbId = Data()->Picture.Fbuid,
                                     .PictureId = Data()->Picture.PictureId,
                                     .ProfileImageName = Data()->Picture.FileName},
            ThenUpdateButtons(std::move(onAnswer)));
    }));
    Keep(View()->_unfriend->WhenPressed([this, friends](ResultCallback onAnswer) {
        friends->RequestToRemoveBuddy(Data()->UserId, ThenUpdateButtons(std::move(onAnswer)));
    }));
}

// The data goes in first because the next two calls read it. Each call also adds two
// subscriptions, which is why one call is enough.
void PassportBuddyProfileTabController::ShowPlayer(std::shared_ptr<const PassportProfileData> player) {
    InjectData(std::move(player));
    ShowButtons();
    ShowCar();
    // Update the buttons if the two players become friends, or stop being friends, while this passport is open.
    const auto showAnswer = [this](int userId) {
        // The events report changes to any friend, so skip those about other players.
        if (userId == Data()->UserId) ShowButtons();
    };
    const auto friends = GetFeature<BuddyFeature>();
    Keep(friends->OnBuddyAddedEvent.Subscribe(showAnswer));
    Keep(friends->OnBuddyDeletedEvent.Subscribe(showAnswer));
}

void PassportBuddyProfileTabController::ShowCar() {
    // The result may be null. Then the name is emptied and no car is created.
    const auto car = GetFeature<GarageFeature>()->FromSharedCosmetics(Data()->Cosmetics);
    View()->carNameTxt->SetText(car ? car->Avatar->Name : std::string());
    if (car)
        Create<CarAvatarController>()->Init(
            car, View()->carContainer, {.Location = CarAvatarLocation::Passport, .Driver = Data()->Picture});
}

// A stranger gets block and add, a friend gets block and unfriend. While a friend request is
// pending, only block is left. A blocked player can't be added until they are unblocked.
void PassportBuddyProfileTabController::ShowButtons() {
    const int userId = Data()->UserId;
    const bool isBlocked = GetFeature<UserStateFeature>()->IsUserBlocked(userId);
    const auto friends = GetFeature<BuddyFeature>();
    const auto show = [](const stage::Ref<ExtendedButton>& button, bool isShown) {
        button->GetObject().SetActive(isShown);
        // Block turns its button off, so turn it on again here. After a failed attempt the player
        // can then retry.
        button->SetInteractable(true);
    };
    show(View()->_block, !isBlocked);
    show(View()->_unblock, isBlocked);
    show(View()->_addFriend, !isBlocked && !friends->IsYourBuddy(userId) && !friends->IsPendingToAddBuddy(userId));
    // The Messenger can't be removed from the friends.
    show(View()->_unfriend, friends->IsYourBuddy(userId) && !GetFeature<QuibbBuddyFeature>()->IsQuibb(userId));
}

// The answer may come after the passport has closed, and the callback uses this controller, hence
// WhileAlive. `onAnswer` runs first so that ShowButtons has the last word on the buttons.
ResultCallback PassportBuddyProfileTabController::ThenUpdateButtons(ResultCallback onAnswer) {
    return WhileAlive([this, onAnswer = std::move(onAnswer)](const Result<>& answer) {
        onAnswer(answer);
        ShowButtons();
    });
}

// Blocks the player. BlockBuddyController shows a message if that fails.
void PassportBuddyProfileTabController::Block() {
    // Prevents a second press from starting another block before the first is answered.
    View()->_block->SetInteractable(false);
    const PassportProfileData& him = *Data();
    const BlockedUser known(him.Picture.Fbuid, "", him.Name, him.UserId, him.Picture.PictureId, him.Picture.FileName);
    // Nothing else waits for this answer, so the inner callback is empty and only the button
    // update matters.
    Create(std::make_shared<BlockBuddyController>(known))->Initialize(ThenUpdateButtons([](const Result<>&) {}));
}

}  // namespace Engine
