// Popups of the game that no button in the game opens.
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/collections/collection_feature.h"
#include "game/collections/collection_progress_popup.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/profile/achievements/achievement_popup.h"
#include "game/profile/edit/birthday_popup.h"
#include "game/profile/edit/email_popup.h"
#include "game/profile/edit/main_data_popup.h"
#include "game/sagas/road/bonus_reward_popup.h"
#include "game/sagas/saga_feature.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "tests/game/collections/sample_collections.h"
#include "tools/showroom_game.h"

namespace Showroom {

using namespace Engine;

// Once the player is signed in, adds buttons that put popups on screen directly, with sample data
// where a popup needs it. A press has the controller factory create a controller, which then goes
// to the popup service. The Show helper does both steps in one call; two buttons do them by hand
// because they also need the controller itself. The door at the end makes the page reachable under
// its label.
class SeldomSeen final : public PlayedGame {
    void OnSignedIn() override {
        AddButton("Birthday", [this] { Show<EditProfileBirthdayPopupController>(); });
        AddButton("Name, country, gender", [this] { Show<EditProfileMainDataPopupController>(); });
        AddButton("Email, then birthday", [this] {
            const auto popup = GetService<IControllerFactory>()->Create<EditProfileEmailPopupController>();
            // Set before the popup is shown, on the controller itself, which is why this button
            // can't use the Show helper: it returns nothing.
            popup->ShowBirthdayPopup = true;
            GetService<IPopupService>()->Show(popup);
        });
        AddButton("Achievements complete", [this] {
            Show<AchievementPopupController>(CompletedTier{.Room = "The Harbour Light",
                .Name = "Set 1",
                .Next = "Next: set 2",
                .Reward =
                    GetService<InventoryBingoService>()->Grant(practice::MakeItems({{"coins", 500}, {"gems", 2}})),
                .OnShare = [](bool) {}});
        });
        AddButton("One set", [this] {
            constexpr int KeepersShelf = 101;
            const auto* const collection = GetFeature<CollectionFeature>()->TryGetCollection(KeepersShelf);
            // The holdings are computed from the same collection the popup gets, so the two match.
            Show<CollectionProgressPopupController>(CollectionData{
                .Collection = collection, .UserCollectibles = HoldingsOf(*collection, SampleHoldings::Half)});
        });
        AddButton("Bonus of a saga track", [this] {
            const auto popup = GetService<IControllerFactory>()->Create<BonusRewardAnimationFlyPopupController>();
            // Capturing the controller lets the callback reach the view of this very popup. The
            // result passed in is ignored.
            GetService<IPopupService>()->Show(popup, PopupDisplayMode::Regular, [this, popup](const Result<>&) {
                // Takes the saga's first track, then the last level of that track's last story.
                const auto& track = *GetFeature<SagaFeature>()->GetSagaByHri("fairytalesaga")->Tracks.front();
                auto& last = MakeFrom<TaggedEpisodeView>("sagas/Stop");
                last.Show(track.Stories.back().Levels.back(), {.IsCompleted = true, .IsOpen = true});
                last.Info()->GetObject().Hide();
                popup->View()->SetEpisodeViewImage(last);
            });
        });
    }

    // Only TPopup is named by the caller; the data types are deduced. A CompletedTier argument is
    // moved on to Create, while a call without arguments creates the controller with none.
    template <class TPopup, class... TData>
    void Show(TData... data) {
        GetService<IPopupService>()->Show(GetService<IControllerFactory>()->Create<TPopup>(std::move(data)...));
    }

    // Each call instantiates the template anew. It must contain a TView, as the search result is
    // dereferenced.
    template <class TView>
    static TView& MakeFrom(const char* look) {
        return *stage::Get<stage::Assets>().Load<stage::Template>(look)->Instantiate().Find<TView>();
    }
};

const Door seldomSeen{"Seldom seen", [](ServiceResolver&) {}, EnterGame<SeldomSeen>};

}  // namespace Showroom
