// The popups of gift cards. To close the popup of a new card, the player must claim the card or give it away. If that
// fails, a close button appears.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/friends/buddy_user.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/mail_message.h"

namespace Engine {

class GiftCardView;
class PVBucksReceivedPopup;
class PVBucksRedeemPopup;
class SelectFriendsPopupController;

// Shows a gift card, and claims it when the player presses the button. The amount is then added to the player's
// vouchers.
class GiftCardControllerBase : public PopupControllerBase {
protected:
    void OnViewLoaded() override;
    // Called a moment after the value of the gift card has been added to the player's vouchers.
    virtual void OnCounted(const pellavo::Items& items) = 0;
    // Called when the gift card could not be claimed or given away.
    virtual void AllowClosing();
    virtual const MailMessage& Letter() const = 0;

private:
    void OnClaimed(const std::shared_ptr<PendingReward>& reward);
    stage::Ref<GiftCardView> CardView() const;
};

template <class TView>
using GiftCardController = BaseViewController<TView, const MailMessage, const MailMessage, GiftCardControllerBase>;

// The popup of the player's own gift card. The player can keep the gift card or give it to a friend.
class PVBucksReceivedPopupController final : public GiftCardController<PVBucksReceivedPopup> {
public:
    std::string DefaultAssetName() const override { return "PVBucksReceivedPopup"; }

private:
    void OnViewLoaded() override;
    void AllowClosing() override;
    void OnCounted(const pellavo::Items& items) override;
    const MailMessage& Letter() const override { return *Data(); }

    void AllowChoosing(bool isAllowed);
    void ChooseFriend();
    void Ask(const BuddyUser& buddy);
    void Send(const BuddyUser& buddy, const ResultCallback& onAnswer);
    // If the player gets loyalty points with the card, lets the icon of their loyalty status fly to its place in the
    // lobby. Then calls Finish.
    void LetPointsFly();
    void Finish();

    // The popup in which the player chooses a friend. A weak pointer, because that popup's callbacks keep this
    // controller in memory.
    std::weak_ptr<SelectFriendsPopupController> _picker;
    std::shared_ptr<const pellavo::Items> _claimed;
};

// The popup of a gift card from a friend.
class PVBucksRedeemPopupController final : public GiftCardController<PVBucksRedeemPopup> {
public:
    std::string DefaultAssetName() const override { return "PVBucksRedeemPopup"; }

private:
    void OnViewLoaded() override;
    void OnCounted(const pellavo::Items&) override;
    const MailMessage& Letter() const override { return *Data(); }
};

class PVBucksClaimedPopup;

// Tells the player that this gift card has already been claimed.
class PVBucksClaimedPopupController final : public BasePopupController<PVBucksClaimedPopup> {
public:
    std::string DefaultAssetName() const override { return "PVBucksClaimedPopup"; }

private:
    void OnViewLoaded() override {}
};

}  // namespace Engine
