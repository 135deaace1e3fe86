/*
 * Shows a prize that waits in a letter, and claims it. The base controller does the common work:
 * text, prize, claim and what follows the claim. Its subclasses supply the name, the follow-up
 * and, for a collection, the postmark animation. `Init` must be called before the view loads,
 * because the loading step already reads the name and the collection.
 */
#include "game/album/completion_popups.h"

#include "framework/texts/text_formatter.h"
#include "framework/ui/sound_service.h"
#include "game/album/album_stamp.h"
#include "game/album/global_collection_feature.h"
#include "game/album/prize_car.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/inbox_feature.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/motion/tween.h"

namespace Engine {

// Three controllers share this view with different templates. The code checks
// `_carAvatarContainer` before using it, while the stamp and the postmark are used only for a
// complete collection.
class AlbumPrizePopupView final : public BasePopupView<const MailMessage> {
public:
    stage::Ref<ClaimButton> _claimBtn;
    stage::Ref<stage::Text> _description;
    TextFormatter _descriptionFormat;
    stage::Ref<PackageView> _reward;
    // The place for a car among the prizes.
    stage::Ref<stage::RectTransform> _carAvatarContainer;
    // The stamp of a complete collection, and the postmark that falls on it.
    stage::Ref<GlobalCollectionIconView> _stamp;
    stage::Ref<stage::RectTransform> _postmark;

    STAGE_DESCRIBE(AlbumPrizePopupView, (BasePopupView<const MailMessage>), _claimBtn, _description, _descriptionFormat,
        _reward, _carAvatarContainer, _stamp, _postmark)
};
REGISTER_SCREEN(AlbumPrizePopupView, GlobalCollectionCompletePopupController);
REGISTER_SCREEN(AlbumPrizePopupView, AlbumCompletePopupController);
REGISTER_SCREEN(AlbumPrizePopupView, MegaRewardCompletePopupController);

void AlbumPrizePopupController::OnViewLoaded() {
    const auto view = View();
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    // `Name` is virtual, so each kind of popup puts its own name into the same format.
    view->_description->SetText(view->_descriptionFormat.GetFormattedString({Name()}));
    ShowReward();
    Keep(view->_claimBtn->WhenPressed(
        *this, *view->_reward, [this](const RewardCallback& onAnswer) { Claim(onAnswer); },
        [this] { View()->Close(); }));
}

void AlbumPrizePopupController::ShowReward() {
    if (!Data()) return;
    // A copy, because the car is taken out of it while the letter must stay as it is.
    pellavo::Items reward = Data()->Record->package().items();
    // Without a place for a car, the reward is displayed whole. With one, the car is shown there
    // by its own controller.
    if (const auto& place = View()->_carAvatarContainer) {
        const auto cosmetics = ExtractCar(reward, *GetFeature<GarageFeature>());
        place->GetObject().SetActive(cosmetics.has_value());
        if (cosmetics) Create<CarAvatarController>()->Init(cosmetics, place);
    }
    GetService<InventoryBingoService>()->Display(reward, *View()->_reward);
}

// Splits the answer into two parts. `show` touches the popup and is guarded by `WhileAlive`, while
// the follow-up must run even if the popup has closed.
void AlbumPrizePopupController::Claim(const RewardCallback& onAnswer) {
    const InboxFeature::ClaimCallback show = WhileAlive([this, onAnswer](const Result<ClaimedMail>& claimed) {
        if (claimed.Data().Reward) {
            GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
            return onAnswer(claimed.Data().Reward);
        }
        // The claim brought no reward, so lead the player to the prize and close, without calling
        // `onAnswer`.
        GetFeature<InboxFeature>()->ShowWherePrizeIs(*Data());
        View()->Close();
    });
    // `AfterClaim` is called here, while the popup surely exists, and only the function it returns
    // waits for the answer. That function must not use `this`.
    GetFeature<InboxFeature>()->ClaimRequest(
        Data()->id, "", [show, afterClaim = AfterClaim()](const Result<ClaimedMail>& claimed) {
            // Comes before `show`, and only after a claim that brought a reward.
            if (claimed.Data().Reward) afterClaim();
            show(claimed);
        });
}

// Fetches the albums again after the claim: their prizes may have changed, and the album may have restarted while the
// prize was waiting. The player must see the new prize before paying to start the album again.
std::function<void()> AlbumPrizePopupController::AfterClaim() const {
    return [albums = GetFeature<GlobalCollectionFeature>()] { albums->FetchGlobalCollectionAlbums({}); };
}

// Drops the postmark on the stamp, which then shakes.
void GlobalCollectionCompletePopupController::OnViewLoaded() {
    constexpr float Wait = 0.4f, Fall = 0.1f, Shake = 0.2f;
    // The base fills in the text, the prize and the claim button, which are needed even if there
    // is no collection to stamp.
    AlbumPrizePopupController::OnViewLoaded();
    const auto view = View();
    if (!_collection) return;
    view->_stamp->Show(_collection);
    view->_stamp->ShowAllCards();
    const auto& mark = view->_postmark;
    // The mark waits unseen at twice its size. It appears after 0.4 seconds, shrinks to normal
    // size by 0.5, when the sound plays, and the stamp shakes until 0.7.
    mark->GetObject().Hide();
    mark->SetLocalScale({2, 2, 1});
    Tweens().Register(stage::Tween::Sequence()
                          .Wait(Wait)
                          .Call([mark] { mark->GetObject().Show(); })
                          .Append(stage::Tween::Scale(mark, 1, Fall).SetEase(stage::Ease::InQuad))
                          .Call(WhileAlive([this] { GetSoundService()->LoadAndPlaySound("sfx_album_postmark"); }))
                          .Append(stage::Tween::PunchScale(view->_stamp, {0.05f, -0.05f, 0}, Shake, 8)));
}

// Each album has its own template, whose name must be set before the popup loads its view. The
// album must not be null.
void AlbumCompletePopupController::Init(AlbumPtr album) {
    _album = std::move(album);
    SetConfigAssetName(_album->Asset);
}

// Replaces the base's follow-up, so the albums aren't fetched from here. The function holds the
// letter itself, because the popup may be gone when the answer comes.
std::function<void()> MegaRewardCompletePopupController::AfterClaim() const {
    const auto albums = GetFeature<GlobalCollectionFeature>();
    return [albums, letter = SharedData()] { albums->UpdateMegaReward(*letter); };
}

}  // namespace Engine
