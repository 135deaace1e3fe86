/*
 * Runs the popups in which a gift card is claimed or given away. The base controller shows the
 * card, claims it at a press, lets the voucher counter run, deposits the reward and, after a
 * pause, calls OnCounted. A friend's card then closes, while the player's own card goes on to
 * LetPointsFly and Finish. Giving a card away passes through ChooseFriend, Ask and Send, and the
 * okay button then joins the same path at LetPointsFly. If claiming or sending fails, AllowClosing
 * offers a way out and the player may try again.
 */
#include "game/offers/gift_card_popups.h"

#include "framework/logs/debugger.h"
#include "framework/texts/player_texts.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/cars/garage_feature.h"
#include "game/inbox/picker/select_friends_popup.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/loyalty/loyalty_button_place.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "game/offers/pv_bucks_feature.h"
#include "game/player/profile_picture.h"
#include "game/shop/view/voucher_counter.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"

namespace Engine {

namespace {

// For labels only: 1250 cents become 12.5. Sums are made in whole cents before the conversion.
float Dollars(std::int64_t cents) { return static_cast<float>(cents) / 100; }

// The letter holds the totals before and after the card, so the gain is their difference: 1200 and
// 1450 give 250. The letter must have a record. Callers treat zero or less as no points.
int PointsOf(const MailMessage& letter) {
    const auto& loyalty = letter.Record->loyalty();
    return static_cast<int>(loyalty.newlsp() - loyalty.previouslsp());
}

}  // namespace

class GiftCardView : public BasePopupView<const MailMessage> {
public:
    void ShowCard(std::int64_t cents, std::int64_t held) {
        auto card = _pvBucksGiftCardConfig ? _pvBucksGiftCardConfig->TryGetGiftByItem(cents) : nullptr;
        // If there is no configuration, or no picture for this amount, the image keeps the sprite
        // it already has.
        if (card) _giftImage->SetSprite(std::move(card));
        // The card's value drops empty decimals, while the balance below keeps two: a card of 1000
        // cents with 250 held shows "$10" and "$12.50".
        _value->SetText(stage::Format("{0:$0.##}", Dollars(cents)));
        _after->SetText(stage::Format("{0:$0.00}", Dollars(held + cents)));
    }

    stage::Ref<VoucherCounterView> _voucherCounterView;
    stage::Ref<ExtendedButton> _claimButton;
    // Shown only after the gift card could not be claimed or given away.
    stage::Ref<stage::Object> _close;
    // Seconds.
    float _delayAfterCountVoucherCents = 2;

private:
    std::shared_ptr<const PVBucksGiftCardConfig> _pvBucksGiftCardConfig;
    stage::Ref<stage::Image> _giftImage;
    // `_value` is what the card is worth, `_after` the player's voucher balance once it has been
    // claimed.
    stage::Ref<stage::Text> _value, _after;

    STAGE_DESCRIBE(GiftCardView, (BasePopupView<const MailMessage>), _voucherCounterView, _claimButton, _close,
        _delayAfterCountVoucherCents, _pvBucksGiftCardConfig, _giftImage, _value, _after)
};

// The base controller doesn't know the exact view type, so it casts. This relies on derived
// controllers using a view that is a GiftCardView, as both popups below do.
stage::Ref<GiftCardView> GiftCardControllerBase::CardView() const { return GetView().As<GiftCardView>(); }

void GiftCardControllerBase::OnViewLoaded() {
    CardView()->ShowCard(PVBucksFeature::ValueOf(Letter()),
        GetService<InventoryBingoService>()->GetAmount(ItemType::Voucher)->GetAmount());
    CardView()->_close->Hide();
    Keep(CardView()->_claimButton->WhenPressed([this](const ResultCallback& onAnswer) {
        // A close button left from a failed attempt must go while the new claim is under way.
        CardView()->_close->Hide();
        GetFeature<PVBucksFeature>()->Claim(
            Letter().id, WhileAlive([this, onAnswer](const std::shared_ptr<PendingReward>& reward) {
                // The button gets its answer first, before the next step can close the popup. A
                // null reward means that the claim failed.
                onAnswer(reward ? Result<>() : Result<>::Failure("the gift card could not be claimed"));
                if (reward) OnClaimed(reward);
                else AllowClosing();
            }));
    }));
}

void GiftCardControllerBase::AllowClosing() { CardView()->_close->Show(); }

void GiftCardControllerBase::OnClaimed(const std::shared_ptr<PendingReward>& reward) {
    const auto& cents = reward->Items().container().currencies().vouchercents().data();
    // Must be checked before `cents[0]` is read below. Without an amount there is nothing to
    // count, so the popup closes at once.
    if (cents.empty()) {
        Debugger::LogError("[Controller][PVBucks] OnClaimed, VoucherCents null or empty ", Letter().id);
        return PopupView()->Close();
    }
    GetSoundService()->LoadAndPlaySound("sfx_claimGoods");
    // Read before the deposit, so that the counter starts from the old balance: with 250 held and
    // a card of 1000, it gets 250 and 1000. After the deposit, the card would be counted twice.
    const std::int64_t held = GetService<InventoryBingoService>()->GetAmount(ItemType::Voucher)->GetAmount();
    CardView()->_voucherCounterView->AnimateCent(held, cents[0].amount(), WhileAlive([this, reward] {
        reward->Deposit();
        // The callback holds the reward, because its items are still needed when the pause is
        // over.
        GetTimerService()->StartTimer(CardView()->_delayAfterCountVoucherCents,
            WhileAlive([this, reward] { OnCounted(reward->Items()); }), TimeMode::RealTime);
    }));
}

// The player's own gift card

class PVBucksReceivedPopup final : public GiftCardView {
public:
    // `_sendButton` also serves as a state: a friend chosen in the picker is accepted only while
    // this button is interactable.
    stage::Ref<ExtendedButton> _sendButton, _okayButton;
    // `_claimContainer` is visible while the player chooses what to do with the gift card, `_notifyContainer` when a
    // friend has received it, and `_vipContainer` if the player also gets loyalty points.
    stage::Ref<stage::Object> _claimContainer, _notifyContainer, _vipContainer;
    // Filled in only when the gift has gone through, together with `_buddyNameText`.
    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _buddyNameText, _vipText;
    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyAssets;
    // Icons of the player's loyalty status. `_vipIcon` flies to `_vipPlaceholder`. If the lobby's loyalty
    // button is visible, the placeholder is first moved onto that button.
    stage::Ref<stage::Image> _vipIcon, _vipPlaceholder;
    // The flight, the growing and the shrinking run one after another, so with these defaults they
    // take 0.6 + 0.2 + 0.4 = 1.2 in all. `_vipAnimationScale` is a size, not a duration.
    float _vipAnimDuration = 0.6f, _vipAnimationScale = 1.2f, _vipAnimationUpscaleTime = 0.2f,
          _vipAnimationDownscaleTime = 0.4f;

    STAGE_DESCRIBE(PVBucksReceivedPopup, (GiftCardView), _sendButton, _okayButton, _claimContainer, _notifyContainer,
        _vipContainer, _profilePictureView, _buddyNameText, _vipText, _loyaltyAssets, _vipIcon, _vipPlaceholder,
        _vipAnimDuration, _vipAnimationScale, _vipAnimationUpscaleTime, _vipAnimationDownscaleTime)
};
REGISTER_SCREEN(PVBucksReceivedPopup, PVBucksReceivedPopupController);

// A gift card that the player wants to send to a friend. They must confirm this first, because it can't be undone.
struct GiftCardConfirmation {
    std::int64_t Cents = 0;
    BuddyUser Buddy;
    // Must call `onAnswer` when the outcome is known, since the confirmation closes only then.
    std::function<void(ResultCallback onAnswer)> OnConfirm;
};

class PvGiftConfirmationView final : public BasePopupView<const GiftCardConfirmation> {
public:
    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _buddyNameText, _giftedAmountText;
    TextFormatter _giftedAmountFormatter;
    stage::Ref<ExtendedButton> _sendButton, _cancelButton;

    STAGE_DESCRIBE(PvGiftConfirmationView, (BasePopupView<const GiftCardConfirmation>), _profilePictureView,
        _buddyNameText, _giftedAmountText, _giftedAmountFormatter, _sendButton, _cancelButton)
};

// Asks before a card is sent. Cancelling closes the popup without calling OnConfirm. Sending hands
// over to OnConfirm and closes after the answer, whether it is a success or a failure, because the
// popup of the card deals with the outcome.
class PvGiftConfirmationController final
    : public BasePopupController<PvGiftConfirmationView, const GiftCardConfirmation> {
public:
    std::string DefaultAssetName() const override { return "PvBucksConfirmationView"; }

private:
    void OnViewLoaded() override {
        const auto view = View();
        view->_profilePictureView->Show(Data()->Buddy.Picture());
        view->_buddyNameText->SetText(NameUtils::ForLabel(Data()->Buddy.ShortName(), std::string::npos));
        view->_giftedAmountText->SetText(view->_giftedAmountFormatter.GetFormattedString({Dollars(Data()->Cents)}));
        Keep(view->_cancelButton->OnClick.Subscribe([this] { View()->Close(); }));
        Keep(view->_sendButton->WhenPressed([this](const ResultCallback& onAnswer) {
            Data()->OnConfirm(WhileAlive([this, onAnswer](const Result<>& answer) {
                // The button is answered while its view is still open, and only then does the
                // popup close.
                onAnswer(answer);
                View()->Close();
            }));
        }));
    }
};
REGISTER_SCREEN(PvGiftConfirmationView, PvGiftConfirmationController);

void PVBucksReceivedPopupController::OnViewLoaded() {
    const auto view = View();
    // Once the player has chosen to keep the gift card, don't let them give it away.
    Keep(view->_claimButton->OnClick.Subscribe([this] { View()->_sendButton->SetInteractable(false); }));
    GiftCardControllerBase::OnViewLoaded();
    const auto curtain = LoyaltyFeatureAssets::GetTierIconByLevel(
        view->_loyaltyAssets, GetFeature<LoyaltyFeature>()->CurrentStatusData().Level);
    // Both images show the same icon, so the one that fades out in flight seems to reappear at its
    // destination.
    for (const auto& icon : {view->_vipIcon, view->_vipPlaceholder}) icon->SetSprite(curtain);
    // Without a gain the container is hidden, and the "+0" set below is never seen.
    view->_vipContainer->SetActive(PointsOf(Letter()) > 0);
    view->_vipText->SetText("+" + std::to_string(PointsOf(Letter())));
    Keep(view->_sendButton->OnClick.Subscribe([this] { ChooseFriend(); }));
    // This button belongs to the notice that a friend has received the card. Nothing was claimed
    // on that path, so `_claimed` is still null when Finish runs.
    Keep(view->_okayButton->OnClick.Subscribe([this] { LetPointsFly(); }));
}

void PVBucksReceivedPopupController::AllowClosing() {
    GiftCardControllerBase::AllowClosing();
    // A claim turns off the send button, and sending turns off both. After a failure both must
    // work again, so that the player can retry or choose the other way.
    AllowChoosing(true);
}

void PVBucksReceivedPopupController::AllowChoosing(bool isAllowed) {
    for (const auto& button : {View()->_claimButton, View()->_sendButton}) button->SetInteractable(isAllowed);
}

void PVBucksReceivedPopupController::ChooseFriend() {
    const auto picker = Create<SelectFriendsPopupController>(FriendsChoice{.Gift = ItemType::Voucher,
        .OnSend = WhileAlive([this](const std::vector<BuddyUser>& chosen) {
            // One card goes to one friend, so only the first one chosen counts. The button is
            // checked again because a claim or an earlier gift may have started since the picker
            // opened.
            if (!chosen.empty() && View()->_sendButton->IsInteractable()) Ask(chosen.front());
        }),
        .WaitsForConfirmation = true});
    // Remembered so that Send can close the picker once the gift has succeeded.
    _picker = picker;
    GetPopupService()->Show(picker, PopupDisplayMode::OnTopShowPrevious);
}

void PVBucksReceivedPopupController::Ask(const BuddyUser& buddy) {
    // Captures a copy of the friend, since the reference points into the picker's list and the
    // answer comes later.
    const auto send = WhileAlive([this, buddy](const ResultCallback& onAnswer) { Send(buddy, onAnswer); });
    GetPopupService()->Show(Create<PvGiftConfirmationController>(GiftCardConfirmation{
                                .Cents = PVBucksFeature::ValueOf(Letter()), .Buddy = buddy, .OnConfirm = send}),
        PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

void PVBucksReceivedPopupController::Send(const BuddyUser& buddy, const ResultCallback& onAnswer) {
    // Don't let the player choose again: they may close the confirmation before the server has answered.
    AllowChoosing(false);
    // It may be visible from an earlier failure, and the popup shouldn't be closed while the
    // outcome is open.
    View()->_close->Hide();
    GetFeature<PVBucksFeature>()->Send(
        Letter().id, buddy.UserId, WhileAlive([this, buddy, onAnswer](const Result<>& answer) {
            // This lets the confirmation close itself before the popup of the card changes.
            onAnswer(answer);
            // The picker stays as it is, so another friend can be chosen.
            if (answer.Failed()) return AllowClosing();
            // The player may have closed the picker in the meantime, so it can be gone or already
            // disposed.
            if (const auto picker = _picker.lock(); picker && !picker->IsDisposed()) picker->PopupView()->Close();
            View()->_profilePictureView->Show(buddy.Picture());
            View()->_buddyNameText->SetText(NameUtils::ForLabel(buddy.FullName(), std::string::npos));
            // The card went to someone else, so the player's own balance has nothing to count.
            View()->_voucherCounterView->GetObject().Hide();
            View()->_claimContainer->Hide();
            View()->_notifyContainer->Show();
        }));
}

void PVBucksReceivedPopupController::OnCounted(const pellavo::Items& items) {
    // A copy, because Finish runs after the animation, when the reward may be gone. That it is set
    // also tells Finish that the player kept the card.
    _claimed = std::make_shared<const pellavo::Items>(items);
    LetPointsFly();
}

// Reached from OnCounted after a claim and from the okay button after a gift, so it hides the
// containers of both.
void PVBucksReceivedPopupController::LetPointsFly() {
    const auto view = View();
    view->_claimContainer->Hide();
    view->_notifyContainer->Hide();
    if (PointsOf(Letter()) <= 0) return Finish();
    stage::Transform& place = view->_vipPlaceholder->GetTransform();
    stage::Transform& icon = view->_vipIcon->GetTransform();
    // If the lobby has no such button, or it is hidden, the placeholder stays where the popup has
    // it.
    if (const auto& curtain = stage::Get<LoyaltyButtonPlace>().Lobby)
        if (curtain->GetObject().IsActiveInHierarchy()) place.SetPosition(curtain->Position());
    const float flight = view->_vipAnimDuration, up = view->_vipAnimationUpscaleTime;
    // Append starts a step after the previous one, and Join runs alongside it. First the icon
    // flies, shrinks and fades. X starts fast and Y slowly, so the path is a curve. Then the
    // placeholder appears while growing to `_vipAnimationScale`, and finally it settles back to 1.
    // Finish must come last, because it closes the popup.
    stage::Tween::Sequence()
        .Append(stage::Tween::MoveX(icon, place.Position().x, flight).SetEase(stage::Ease::OutQuad))
        .Join(stage::Tween::MoveY(icon, place.Position().y, flight).SetEase(stage::Ease::InQuart))
        .Join(stage::Tween::Scale(icon, 0.2f, flight).SetEase(stage::Ease::InCirc))
        .Join(stage::Tween::Fade(view->_vipIcon, 0, flight).SetEase(stage::Ease::InExpo))
        .Append(stage::Tween::Fade(view->_vipPlaceholder, 1, up))
        .Join(stage::Tween::Scale(place, view->_vipAnimationScale, up).SetEase(stage::Ease::OutCirc))
        .Append(stage::Tween::Scale(place, 1, view->_vipAnimationDownscaleTime).SetEase(stage::Ease::OutCirc))
        .SetTarget(view.Get())
        .OnComplete([this] { Finish(); });
}

void PVBucksReceivedPopupController::Finish() {
    const auto& loyalty = Letter().Record->loyalty();
    // Only a card that was kept can bring a car. After a gift there are no items to look through.
    if (_claimed) GetFeature<GarageFeature>()->ShowPurchasedCar(*_claimed, 100);
    // Takes both totals, such as 1200 and 1450, not the gain. It is also called when they are
    // equal.
    GetFeature<LoyaltyFeature>()->ShowAchievements(static_cast<int>(loyalty.previouslsp()),
        static_cast<int>(loyalty.newlsp()), PopupDisplayMode::OnTopShowPrevious, 1000);
    View()->Close();
}

// A gift card from a friend

class PVBucksRedeemPopup final : public GiftCardView {
public:
    stage::Ref<ProfilePictureView> _playerInfoView;
    // The pattern into which the sender's name is put. `_subtitleTMP` shows the result.
    TextFormatter _subtitle;
    stage::Ref<stage::Text> _subtitleTMP;
    STAGE_DESCRIBE(PVBucksRedeemPopup, (GiftCardView), _playerInfoView, _subtitle, _subtitleTMP)
};
REGISTER_SCREEN(PVBucksRedeemPopup, PVBucksRedeemPopupController);

void PVBucksRedeemPopupController::OnViewLoaded() {
    GiftCardControllerBase::OnViewLoaded();
    View()->_playerInfoView->Show(Letter().Sender());
    const std::string sender = NameUtils::ForLabel(Letter().senderName, std::string::npos);
    View()->_subtitleTMP->SetText(View()->_subtitle.GetFormattedString({sender}));
}

// A friend's card has no loyalty step here, so the popup closes as soon as the pause after the
// count is over.
void PVBucksRedeemPopupController::OnCounted(const pellavo::Items&) { View()->Close(); }

// Has no fields to fill, which is why its controller does nothing when the view has loaded.
class PVBucksClaimedPopup final : public BasePopupView<> {
    STAGE_DESCRIBE(PVBucksClaimedPopup, (BasePopupView<>))
};
REGISTER_SCREEN(PVBucksClaimedPopup, PVBucksClaimedPopupController);

}  // namespace Engine
