// The tab "Invite" with the front row. Each player who has followed an invitation takes a seat there, which earns the
// player one reward.
#include <algorithm>

#include "framework/core/utilities.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/tabs.h"
#include "game/catalogue/package.h"
#include "game/friends/invite_feature.h"
#include "game/friends/rewards/drop_into_seat.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"
#include "game/session/server_countdown.h"
#include "stage/screen/canvas.h"
#include "stage/system/numbers.h"

namespace Engine {

class SlotView final : public BaseView<> {
public:
    // The number of the seat, from 1.
    int _slotId = 0;
    // The picture of the guest, which falls into the seat.
    stage::Ref<ProfilePictureView> _profilePicture;
    stage::Ref<stage::Text> _userName;
    // The backgrounds of an empty seat, of one with a reward to claim, and of any taken seat.
    stage::Ref<stage::Object> _emptySlotBg, _canCollectBg, _regularBg;
    stage::Ref<stage::Object> _completedCheckmark;
    stage::Ref<PackageView> _rewardPackage;
    stage::Ref<ClaimButton> _buttonCollect;
    stage::Ref<ExtendedButton> _slotButton;

    STAGE_DESCRIBE(SlotView, (BaseView<>), _slotId, _profilePicture, _userName, _emptySlotBg, _canCollectBg, _regularBg,
        _completedCheckmark, _rewardPackage, _buttonCollect, _slotButton)
};

class SlotController final : public BaseViewController<SlotView> {
public:
    // Raised when the claimed reward has reached its counters.
    stage::Event<> OnSlotClaimEnd;

    void Refresh() {
        // Don't change the seat while its reward is flying.
        if (_isCollecting) return;
        const auto invitations = GetFeature<InviteFeature>();
        const pellavo::SharedInvitee* const invitee = invitations->TryGetSlotUser(View()->_slotId);
        // Only guests who arrive while the player is watching fall into their seat.
        const bool isNew = _isShown && invitee && invitee->userid() != _userId;
        _isShown = true;
        _userId = invitee ? invitee->userid() : std::string();
        const bool canCollect = invitee && !invitee->ispackageclaimed();
        ShowSeat(invitee, canCollect);
        ShowReward();
        if (isNew) DropIntoSeat(View()->_profilePicture, *GetSoundService());
    }

private:
    void OnViewLoaded() override {
        const auto view = View();
        Keep(GetFeature<InviteFeature>()->OnInviteeUpdated.Subscribe([this](const std::string& userId) {
            if (userId == _userId) Refresh();
        }));
        Keep(view->_buttonCollect->WhenPressed(
            *this, *view->_rewardPackage,
            [this](const RewardCallback& onAnswer) {
                _isCollecting = true;
                const auto invitations = GetFeature<InviteFeature>();
                const RewardCallback show = WhileAlive([this, onAnswer](const auto& reward) {
                    _isCollecting = reward != nullptr;
                    onAnswer(reward);
                });
                // Close the popup that announces this guest, because it offers the same reward. It can be open if the
                // player left this tab before the server answered.
                invitations->ClaimSlot(_userId, [show, invitations, userId = _userId](const auto& reward) {
                    if (reward) invitations->SlotCollected(userId);
                    show(reward);
                });
            },
            [this] {
                _isCollecting = false;
                Refresh();
                OnSlotClaimEnd.Raise();
            }));
    }

    void ShowSeat(const pellavo::SharedInvitee* invitee, bool canCollect) {
        constexpr std::size_t LongestName = 14;
        const auto view = View();
        view->_emptySlotBg->SetActive(!invitee);
        view->_regularBg->SetActive(invitee);
        view->_canCollectBg->SetActive(canCollect);
        view->_completedCheckmark->SetActive(invitee && !canCollect);
        view->_buttonCollect->GetObject().SetActive(canCollect);
        view->_buttonCollect->SetInteractable(true);
        view->_slotButton->GetObject().SetActive(!invitee);
        view->_profilePicture->GetObject().SetActive(invitee);
        if (!invitee) return view->_userName->SetText(DisplayWithSuffix(view->_slotId) + " friend");
        view->_userName->SetText(NameUtils::ForLabel(invitee->nickname(), LongestName));
        view->_profilePicture->Show({.PictureId = invitee->profilepictureid(),
            .Fbuid = invitee->provider().puid(),
            .UserId = stage::ReadNumber(invitee->userid()).value_or(0)});
    }

    void ShowReward() {
        View()->_rewardPackage->Clear();
        const GameContentPackage* const package = GetFeature<InviteFeature>()->TryGetSlotPackage(View()->_slotId);
        if (package) GetService<InventoryBingoService>()->Display(package->Items, *View()->_rewardPackage);
    }

    std::string _userId;
    bool _isShown = false;
    bool _isCollecting = false;
};
REGISTER_SCREEN(SlotView, SlotController);

class InviteTabContentView final : public BaseTabContentView<> {
public:
    std::vector<stage::Ref<SlotView>> _slots;
    stage::Ref<ExtendedButton> _inviteButton;
    // The curtain that covers the row during its cooldown, with the time left.
    stage::Ref<stage::Object> _coolDown;
    stage::Ref<TimerText> _coolDownTimer;
    stage::Ref<stage::CanvasGroup> _boardGroup;
    STAGE_DESCRIBE(
        InviteTabContentView, (BaseTabContentView<>), _slots, _inviteButton, _coolDown, _coolDownTimer, _boardGroup)
};

class InviteTabController final : public BaseTabController<InviteTabContentView> {
    void OnViewLoaded() override {
        const auto invitations = GetFeature<InviteFeature>();
        for (const auto& slot : View()->_slots) {
            const auto controller = Create<SlotController>();
            controller->Initialize(*slot);
            Keep(controller->OnSlotClaimEnd.Subscribe([this] { RefreshAll(); }));
            Keep(slot->_slotButton->OnClick.Subscribe([this] { Invite(); }));
            _slotControllers.push_back(controller);
        }
        Keep(View()->_inviteButton->OnClick.Subscribe([this] { Invite(); }));
        Keep(invitations->OnInviteeAdded.Subscribe([this](const auto&) { RefreshAll(); }));
        Keep(invitations->OnCooldownChange.Subscribe([this] { CheckCoolDown(); }));
        RefreshAll();
        CheckCoolDown();
    }

    void RefreshAll() {
        for (const auto& slot : _slotControllers) slot->Refresh();
    }

    void CheckCoolDown() {
        const auto invitations = GetFeature<InviteFeature>();
        const bool isOnCooldown = invitations->IsCooldown();
        View()->_coolDown->SetActive(isOnCooldown);
        View()->_boardGroup->SetInteractable(!isOnCooldown);
        // Hide the guests: their feet would be visible below the curtain.
        View()->_boardGroup->SetAlpha(isOnCooldown ? 0.0f : 1.0f);
        if (!isOnCooldown) return;
        CountDownTo(View()->_coolDownTimer, invitations->Cooldown(), WhileAlive([this] {
            CheckCoolDown();
            RefreshAll();
        }));
    }

    // Opens only one invitation at a time, whether the player presses a free seat or the button.
    void Invite() {
        if (std::exchange(_isInviting, true)) return;
        View()->_inviteButton->SetInteractable(false);
        GetFeature<InviteFeature>()->SendInvite(WhileAlive([this](const Result<>&) {
            _isInviting = false;
            View()->_inviteButton->SetInteractable(true);
        }));
    }

    std::vector<std::shared_ptr<SlotController>> _slotControllers;
    bool _isInviting = false;
};
REGISTER_SCREEN(InviteTabContentView, InviteTabController);

}  // namespace Engine
