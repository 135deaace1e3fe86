/*
 * Runs the popup of the lantern cup, which shows the leaderboard and burns the player's lanterns
 * as soon as it opens. OnViewLoaded fills the view from the slice that
 * CardMinigameLeaderboardFeature already holds, so the slice must be fetched beforehand, and then
 * starts the claim. If the claim succeeds, the bar fills up, the reward screen shows the sum of
 * the rewards, and a click on its button collects them. These steps share _won, which holds the
 * rewards from the server's answer until they are collected.
 */
#include "game/race/screens/card_minigame_lb_progress_popup.h"

#include "framework/texts/currency_utils.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/lists/short_list.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_leaderboard_feature.h"
#include "game/race/screens/card_minigame_stop_bar.h"
#include "game/race/screens/race_clock.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataTournament.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

// A step of the podium.
class CardMinigamePodiumFrameView final : public BaseView<> {
public:
    stage::Ref<stage::Text> playerNameText;
    stage::Ref<stage::RectTransform> carContainer;
    stage::Ref<stage::Object> _isMe;
    STAGE_DESCRIBE(CardMinigamePodiumFrameView, (BaseView<>), playerNameText, carContainer, _isMe)
};
// Has no controller of its own: the popup's controller fills in the fields directly. The same goes
// for the two rows below.
STAGE_REGISTER(CardMinigamePodiumFrameView);

// A row of the leaderboard: a place, its player, and its prize.
class CardMinigamePlayerStripView final : public BaseView<> {
public:
    stage::Ref<stage::Text> playerPositionText, playerNameText, tokensAmountText;
    stage::Ref<PackageView> package;
    stage::Ref<ProfilePictureView> profilePicture;
    // _isMe is shown in the player's own row, _isNextPrize in the row where the next better prize begins.
    stage::Ref<stage::Object> _isMe, _isNextPrize;
    STAGE_DESCRIBE(CardMinigamePlayerStripView, (BaseView<>), playerPositionText, playerNameText, tokensAmountText,
        package, profilePicture, _isMe, _isNextPrize)
};
STAGE_REGISTER(CardMinigamePlayerStripView);

// The prize for a range of places.
class CardMinigameInfoRewardStripView final : public BaseView<> {
public:
    stage::Ref<stage::Text> otherPositionText;
    stage::Ref<PackageView> packageView;
    STAGE_DESCRIBE(CardMinigameInfoRewardStripView, (BaseView<>), otherPositionText, packageView)
};
STAGE_REGISTER(CardMinigameInfoRewardStripView);

class CardMinigameLbProgressPopupView final : public BasePopupView<CardMinigameModel> {
public:
    // The states that OnViewLoaded passes to SetState. NotPlayed is also used if there is no slice
    // at all.
    enum PlayerCardMinigameState { Played, NotPlayed };

    stage::Ref<CardMinigameStopBar> _progressBar;
    stage::Ref<RaceClock> _timerText;
    stage::Ref<ExtendedButton> _closeBtn;
    // Gold, silver, bronze.
    std::vector<stage::Ref<CardMinigamePodiumFrameView>> _podium;
    stage::Ref<ShortList> _players, _prizes;
    // Shows what the player's lanterns have won, until it is claimed.
    stage::Ref<stage::Object> rewardScreen;
    stage::Ref<PackageView> rewardScreenPackage;
    stage::Ref<ExtendedButton> claimRewardButton;
    // The number of rows for which the list of players has room. If there are more players,
    // ShowPlayers starts the list further down.
    std::size_t leaderBoardSectionLength = 6;

    STAGE_DESCRIBE(CardMinigameLbProgressPopupView, (BasePopupView<CardMinigameModel>), _progressBar, _timerText,
        _closeBtn, _podium, _players, _prizes, rewardScreen, rewardScreenPackage, claimRewardButton,
        leaderBoardSectionLength)
};
REGISTER_SCREEN(CardMinigameLbProgressPopupView, CardMinigameLbProgressPopupController);

namespace {

// Returns a text such as "#4-10".
std::string PlacesOf(const CardMinigameLbRewardInterval& range) {
    // A single place gets no dash: 1 to 1 gives "#1".
    const std::string first = "#" + std::to_string(range.From);
    return range.From == range.To ? first : first + "-" + std::to_string(range.To);
}

}  // namespace

void CardMinigameLbProgressPopupController::OnPreLoadAssets(ResultCallback onComplete) {
    GetFeature<ChestFeature>()->LoadConfigurations(std::move(onComplete));
}

void CardMinigameLbProgressPopupController::OnViewLoaded() {
    Keep(View()->claimRewardButton->OnClick.Subscribe([this] { Collect(); }));
    // Shows the progress from before the claim. Fill moves the bar on once the server has
    // answered.
    View()->_progressBar->Show(*Data());
    // The score is -1 if the player hasn't won any lanterns yet.
    const auto& slice = GetFeature<CardMinigameLeaderboardFeature>()->TournamentSliceData();
    // A slice is missing if its fetch failed or the tournament isn't active. A score of 0 counts
    // as played.
    const bool hasPlayed = slice && slice->score() != -1;
    View()->SetState(hasPlayed ? CardMinigameLbProgressPopupView::Played : CardMinigameLbProgressPopupView::NotPlayed);
    // Do this after SetState: if the race is over, the clock hides texts that promise prizes.
    View()->_timerText->Show(*Data());
    // hasPlayed implies that there is a slice, so it can be dereferenced here.
    if (hasPlayed) {
        ShowPlayers(*slice);
        ShowPrizes();
    }
    // Lanterns are burnt even if the leaderboard isn't shown, because the claim doesn't depend on
    // the slice. This comes last, when the bar that the answer will fill is already set up.
    Claim();
}

void CardMinigameLbProgressPopupController::ShowPlayers(const pellavo::TournamentLeaderboardSliceResponse& slice) {
    const auto& players = slice.leaderboardslice();
    // Hides all steps first, so that those without a player stay hidden. With two players, there
    // is no bronze step.
    for (const auto& frame : View()->_podium) frame->GetObject().Hide();
    // The index of a player is also the step of the podium, so this relies on the slice beginning
    // with the best players in order.
    for (int i = 0; i < std::min<int>(players.size(), std::ssize(View()->_podium)); ++i) {
        const auto& frame = View()->_podium[static_cast<std::size_t>(i)];
        frame->GetObject().Show();
        frame->playerNameText->SetText(NameUtils::ForLabel(players[i].name(), std::string::npos));
        SetShown(frame->_isMe, players[i].isme());
        // Without cosmetics, the step shows the name but no car.
        if (auto cosmetics = GetFeature<GarageFeature>()->FromSharedCosmetics(players[i].cosmetics()))
            Create<CarAvatarController>()->Init(std::move(cosmetics), frame->carContainer,
                {.Location = CarAvatarLocation::MyRides,
                    .Driver = PlayerPicture{.PictureId = players[i].profilepicture(), .Fbuid = players[i].fbuid()}});
    }

    // If there isn't room for everybody, leave out players who are on the podium.
    const int length = static_cast<int>(View()->leaderBoardSectionLength);
    // With room for 6 rows, 6 players are all listed. Of 8 players, the first 2 are left out, and
    // of 12 only the first 3, so the list still has 9 rows. Nobody who is missing from the podium
    // is dropped.
    const int first = players.size() > length ? std::min(players.size() - length, 3) : 0;
    const auto intervals = GetFeature<CardMinigameLeaderboardFeature>()->GetRewardIntervals();
    View()->_players->Show<CardMinigamePlayerStripView>(
        std::vector(players.begin() + first, players.end()), [&](CardMinigamePlayerStripView& row, const auto& player) {
            row.playerPositionText->SetText("#" + std::to_string(player.rank()));
            row.tokensAmountText->SetText(CurrencyUtils::InFull(player.score()));
            row._isMe->SetActive(player.isme());
            // Such a row stands for a place to reach, not for a person. It keeps its position,
            // lanterns and prize, but shows neither a name nor a picture.
            row._isNextPrize->SetActive(player.isinnextrank());
            row.profilePicture->GetObject().SetActive(!player.isinnextrank());
            row.playerNameText->SetText(
                player.isinnextrank() ? "" : NameUtils::ForLabel(player.name(), std::string::npos));
            if (!player.isinnextrank())
                row.profilePicture->Show({.PictureId = player.profilepicture(), .Fbuid = player.fbuid()});
            // Null if no range contains the rank. Then, or if the range has no package, nothing is
            // displayed as the prize of this row.
            const auto* const range = FindRangeContainingPoint(intervals, player.rank());
            if (range && range->Package)
                GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(*range->Package), *row.package);
        });
}

void CardMinigameLbProgressPopupController::ShowPrizes() {
    // This is a copy, so removing a range doesn't affect the tournament's own list, which
    // ShowPlayers also uses.
    auto intervals = GetFeature<CardMinigameLeaderboardFeature>()->GetRewardIntervals();
    // Leave out the last range of places, which has no prize.
    if (!intervals.empty()) intervals.pop_back();
    View()->_prizes->Show<CardMinigameInfoRewardStripView>(intervals, [this](CardMinigameInfoRewardStripView& row,
                                                                          const CardMinigameLbRewardInterval& range) {
        row.otherPositionText->SetText(PlacesOf(range));
        if (range.Package)
            GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(*range.Package), *row.packageView);
    });
}

void CardMinigameLbProgressPopupController::Claim() {
    const auto races = GetFeature<CardMinigameFeature>();
    // Passes a copy of the race, so that the request keeps its own progress whatever happens to
    // the popup's model while the bar fills up.
    races->ClaimMinigame(
        std::make_shared<const CardMinigameModel>(*Data()), WhileAlive([this, races](const auto& claim) {
            // After a refusal, the bar stays where it is and the close button still works, since
            // it is disabled only below.
            if (!claim) return races->ShowRefusal(*Data());
            // Keeps the player from closing the popup with this button before the reward screen
            // had a chance to appear.
            View()->_closeBtn->SetInteractable(false);
            // Takes the rewards out of the claim before Fill receives it, so the bar finds an
            // empty list and the popup alone decides when they are collected. If the popup is
            // destroyed early, _won releases them, and uncollected rewards are deposited on
            // destruction.
            _won = std::exchange(claim->Rewards, {});
            View()->_progressBar->Fill(*this, SharedData(), claim, [this] {
                View()->_closeBtn->SetInteractable(true);
                ShowWon();
            });
        }));
}

void CardMinigameLbProgressPopupController::ShowWon() {
    pellavo::Items sum;
    // Adds up the rewards of all stops on the way, and the bonus if there is one, because the
    // reward screen shows them as a single prize.
    for (const auto& reward : _won) sum.MergeFrom(reward->Items());
    // If nothing was won, the reward screen stays hidden. An empty _won also ends here, so front()
    // below has an element.
    if (!pellavo::Any(sum)) return;
    View()->rewardScreen->Show();
    _won.front()->ShowIn(*View()->rewardScreenPackage, ItemsAggregator::Aggregate(sum));
}

// Animates only the first reward, because its icons already show the sum of all rewards. The others are added to the
// inventory without an animation.
void CardMinigameLbProgressPopupController::Collect() {
    // Disabled at once, because a second click would collect the same reward again, or call
    // front() on a list that has been cleared.
    View()->claimRewardButton->SetInteractable(false);
    _won.front()->Collect(*this, [this] {
        // Releases the other rewards, which are deposited when they are destroyed. This waits
        // until the first one has been collected, so that it stays in _won during its animation.
        _won.clear();
        View()->rewardScreen->Hide();
    });
}

}  // namespace Engine
