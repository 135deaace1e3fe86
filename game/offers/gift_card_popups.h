// What opens for a gift card. It stays until the player has decided, or the card has gone elsewhere.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/friends/buddy_user.h"
#include "game/inbox/mail_message.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class GiftCardView;
class PVBucksReceivedPopup;
class PVBucksRedeemPopup;
class SelectFriendsPopupController;

// Shows the card, and counts its money to the player's.
class GiftCardControllerBase : public PopupControllerBase {
protected:
    void OnViewLoaded() override;
    // The money is there.
    virtual void OnCounted(const pellavo::Items& items) = 0;
    // Nothing has come of it: he may leave the card alone now.
    virtual void AllowClosing();
    virtual const MailMessage& Letter() const = 0;

private:
    void OnClaimed(const std::shared_ptr<PendingReward>& reward);
    stage::Ref<GiftCardView> CardView() const;
};

template <class TView>
using GiftCardController = BaseViewController<TView, const MailMessage, const MailMessage, GiftCardControllerBase>;

// His own: he keeps it, or gives it to a friend.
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
    // To his curtain in the lobby, which may rise with them.
    void LetPointsFly();
    void Finish();

    // Holds this one until it is over.
    std::weak_ptr<SelectFriendsPopupController> _picker;
    std::shared_ptr<const pellavo::Items> _claimed;
};

// From a friend.
class PVBucksRedeemPopupController final : public GiftCardController<PVBucksRedeemPopup> {
public:
    std::string DefaultAssetName() const override { return "PVBucksRedeemPopup"; }

private:
    void OnViewLoaded() override;
    void OnCounted(const pellavo::Items&) override;
    const MailMessage& Letter() const override { return *Data(); }
};

class PVBucksClaimedPopup;

// Somebody else was faster.
class PVBucksClaimedPopupController final : public BasePopupController<PVBucksClaimedPopup> {
public:
    std::string DefaultAssetName() const override { return "PVBucksClaimedPopup"; }

private:
    void OnViewLoaded() override {}
};

}  // namespace Engine
