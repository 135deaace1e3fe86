// The tab "Invited friends", with the progress of each friend and the next reward for the player.
#include <algorithm>

#include "framework/texts/player_texts.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/tabs.h"
#include "game/catalogue/package.h"
#include "game/friends/kin_feature.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/system/numbers.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

// One of a guest's quests.
class KinQuestView final : public BaseEngineBehaviour {
public:
    // Exactly one of the two marks is active: the checkmark for a completed quest, the bullet for
    // an open one.
    void Show(const KinQuest& quest, bool isCompleted) {
        _questDescription->SetText(quest.Description);
        _completedCheckmark->SetActive(isCompleted);
        _bulletMark->SetActive(!isCompleted);
    }

private:
    stage::Ref<stage::Object> _completedCheckmark, _bulletMark;
    stage::Ref<stage::Text> _questDescription;
    STAGE_DESCRIBE(KinQuestView, (BaseEngineBehaviour), _completedCheckmark, _bulletMark, _questDescription)
};
STAGE_REGISTER(KinQuestView);

// The quests of a guest, which unfold below the guest's row.
class KinUserDetailsView final : public BaseEngineBehaviour {
public:
    // Reuses a fixed set of quest views for whichever tier is current. With three views and a tier
    // of two quests, views 0 and 1 are filled and view 2 is hidden. Quests beyond the number of
    // views don't appear, so the asset needs as many views as the longest tier has quests.
    void Show(const KinUser& user, const KinTier& tier) {
        for (std::size_t i = 0; i < _kinQuestViews.size(); ++i) {
            const bool isUsed = i < tier.KinQuests.size();
            _kinQuestViews[i]->GetObject().SetActive(isUsed);
            if (isUsed) _kinQuestViews[i]->Show(tier.KinQuests[i], user.HasCompleted(tier.KinQuests[i]));
        }
    }
    void OpenClose() { Move(!_isOpened); }
    // Does nothing if the panel is closed or already closing, so Refresh can call it on each
    // update without restarting the animation.
    void ClosePanel() {
        if (_isOpened) Move(false);
    }

private:
    void Move(bool isOpened) {
        // This is the state the panel is heading for and changes at once, while _part follows
        // during the animation. A second press in mid-movement therefore reverses it.
        _isOpened = isOpened;
        // Two tweens would both write _part. The new one starts from the current value, so a panel
        // that is reversed at 0.4 moves on from 0.4 without a jump.
        _opening.Kill();
        _opening = stage::Tween::Value(_part, isOpened ? 1.f : 0.f, _panelOpenDuration, [this](float part) {
            _part = part;
            // Half open, at 0.5, a panel height of 188 gives a preferred height of 94 and an alpha
            // of 0.5.
            _showMoreElement->SetPreferredSize({-1, _panelHeight * part});
            _showMoreCanvas->SetAlpha(part);
            // The vertical scale runs from 1 (closed) through 0 to -1 (open), which turns the
            // arrow upside down.
            _arrow->SetLocalScale({1, 1 - 2 * part, 1});
        }).SetTarget(this);
    }

    std::vector<stage::Ref<KinQuestView>> _kinQuestViews;
    stage::Ref<stage::LayoutElement> _showMoreElement;
    stage::Ref<stage::CanvasGroup> _showMoreCanvas;
    stage::Ref<stage::RectTransform> _arrow;
    // A set height, not measured from the quests, so it must leave room for the tier with the most
    // of them.
    float _panelHeight = 188;
    float _panelOpenDuration = 0.5f;
    bool _isOpened = false;
    // How far the list of quests has unfolded, from 0 (closed) to 1 (open).
    float _part = 0;
    stage::Tween _opening;

    STAGE_DESCRIBE(KinUserDetailsView, (BaseEngineBehaviour), _kinQuestViews, _showMoreElement, _showMoreCanvas, _arrow,
        _panelHeight, _panelOpenDuration)
};
STAGE_REGISTER(KinUserDetailsView);

class KinUserItemView final : public BaseView<const KinUser> {
public:
    stage::Ref<ProfilePictureView> _profilePicture;
    stage::Ref<stage::Text> _userName, _userLevel, _kinTier;
    stage::Ref<ImageProgressView> _kinQuestCount;
    stage::Ref<PackageView> _rewardPackage;
    stage::Ref<ClaimButton> _buttonCollect;
    stage::Ref<ExtendedButton> _buttonShowMore;
    stage::Ref<stage::Object> _completedCheckmark;
    // The background of a row with a reward to claim.
    stage::Ref<stage::Object> _canCollectBg;
    stage::Ref<KinUserDetailsView> _detailsView;

    STAGE_DESCRIBE(KinUserItemView, (BaseView<const KinUser>), _profilePicture, _userName, _userLevel, _kinTier,
        _kinQuestCount, _rewardPackage, _buttonCollect, _buttonShowMore, _completedCheckmark, _canCollectBg,
        _detailsView)
};

// Draws one friend's row from the data it was last given. InjectData stores new data in any case,
// but draws it only if the view is loaded and no claim is running; otherwise OnViewLoaded or the
// end of the claim catches up.
class KinUserItemController final : public BaseViewController<KinUserItemView, const KinUser> {
public:
    void InjectData(std::shared_ptr<const KinUser> user) override {
        BaseViewController::InjectData(std::move(user));
        // While a claimed reward is flying, the row still shows it. The next reward appears afterwards.
        if (ViewLoaded() && !_isCollecting) Refresh();
    }

private:
    void OnViewLoaded() override {
        const auto view = View();
        if (Data()) Refresh();
        Keep(view->_buttonShowMore->OnClick.Subscribe(
            IgnoringDoubleTaps([this] { View()->_detailsView->OpenClose(); })));
        Keep(view->_buttonCollect->WhenPressed(
            *this, *view->_rewardPackage,
            [this](const RewardCallback& onAnswer) {
                // Set before the request, because an update of this friend may arrive earlier than
                // the answer and would replace the reward on display.
                _isCollecting = true;
                GetFeature<KinFeature>()->KinClaim(
                    Data()->RewardTier(), Data()->UserId, WhileAlive([this, onAnswer](const auto& reward) {
                        // A null reward means that the claim failed, so updates may be drawn
                        // again. The flag is set before onAnswer: if that ran the final callback
                        // at once, the reverse order would leave the flag on and the row frozen.
                        _isCollecting = reward != nullptr;
                        onAnswer(reward);
                    }));
            },
            [this] {
                _isCollecting = false;
                Refresh();
            }));
    }

    // Puts the row into one of three states. While quests are open, it shows the level and the
    // button that unfolds them; with a reward to claim, the claim button and its background
    // replace both; when done, a checkmark replaces step and progress.
    void Refresh() {
        const KinUser& user = *Data();
        const KinTier* const tier = GetFeature<KinFeature>()->TryGetTier(user.RewardTier());
        // A tier that can't be found counts as done, so canCollect is false and no claim is
        // offered for it.
        const bool isDone = user.IsFullyCollected() || !tier;
        const bool canCollect = !isDone && user.IsTierCompleted();
        const auto view = View();
        view->_profilePicture->Show({.PictureId = user.ProfilePictureId,
            .Fbuid = user.Puid,
            .UserId = stage::ReadNumber(user.UserId).value_or(0)});
        view->_userName->SetText(NameUtils::ForLabel(user.Nickname, LongestName));
        view->_userLevel->SetText("Level " + std::to_string(user.Level));
        view->_userLevel->GetObject().SetActive(!canCollect);
        view->_kinTier->SetText(isDone ? "" : "Step " + std::to_string(user.CurrentTier));
        view->_completedCheckmark->SetActive(isDone);
        view->_canCollectBg->SetActive(canCollect);
        view->_buttonCollect->GetObject().SetActive(canCollect);
        view->_buttonCollect->SetInteractable(true);
        view->_buttonShowMore->GetObject().SetActive(!isDone && !canCollect);
        view->_kinQuestCount->GetObject().SetActive(!isDone);
        // Must come before the early return below, or a row without a tier would keep its previous
        // reward.
        view->_rewardPackage->Clear();
        // The button that folds the quests is hidden in these two states, so the player couldn't
        // close an open panel.
        if (isDone || canCollect) view->_detailsView->ClosePanel();
        if (!tier) return;
        view->_kinQuestCount->SetProgress(
            static_cast<float>(user.GetProgressCount(*tier)), static_cast<float>(tier->KinQuests.size()));
        view->_detailsView->Show(user, *tier);
        if (tier->Package) GetService<InventoryBingoService>()->Display(tier->Package->Items, *view->_rewardPackage);
    }

    static constexpr std::size_t LongestName = 24;
    bool _isCollecting = false;
};
REGISTER_SCREEN(KinUserItemView, KinUserItemController);

class KinTabContentView final : public BaseTabContentView<> {
public:
    // The heading above the list, and the text that is shown if the list is empty.
    stage::Ref<stage::Object> _header, _emptyText;
    stage::Ref<stage::Object> _content;
    // The row from which all others are copied.
    stage::Ref<KinUserItemView> _kinFriend;
    STAGE_DESCRIBE(KinTabContentView, (BaseTabContentView<>), _header, _emptyText, _content, _kinFriend)
};

// Keeps one controller for each row. Friends known at loading get their rows at once, later ones
// through OnKinAdded, and an update redraws only the row concerned.
class KinTabController final : public BaseTabController<KinTabContentView> {
    void OnViewLoaded() override {
        const auto kin = GetFeature<KinFeature>();
        View()->_kinFriend->GetObject().Hide();
        Keep(kin->OnKinAdded.Subscribe([this](const KinUser& user) { CreateUser(user); }));
        Keep(kin->OnKinUpdated.Subscribe([this](const std::string& userId) { UpdateData(userId); }));
        for (const KinUser& user : kin->GetKinUsers()) CreateUser(user);
        // CreateUser does this for each row, but without friends it never runs, and the text for
        // the empty list would not be set.
        InitText();
    }

    void InitText() const {
        View()->_header->SetActive(!_kinControllers.empty());
        View()->_emptyText->SetActive(_kinControllers.empty());
    }

    void CreateUser(const KinUser& user) {
        const auto view = ShowCopy(*View()->_kinFriend, View()->_content.Get());
        _kinControllers.push_back(Create<KinUserItemController>(user, *view));
        InitText();
    }

    void UpdateData(const std::string& userId) {
        // Each controller gets its data in CreateUser, so Data() can be read here without a check.
        const auto item = std::ranges::find(
            _kinControllers, userId, [](const auto& controller) { return controller->Data()->UserId; });
        const KinUser* const user = GetFeature<KinFeature>()->GetUser(userId);
        // The row receives its own copy of the user, so later changes in KinFeature reach it only
        // through another update. If the id has no row or no user, nothing happens.
        if (item != _kinControllers.end() && user) (*item)->InjectData(std::make_shared<const KinUser>(*user));
    }

    std::vector<std::shared_ptr<KinUserItemController>> _kinControllers;
};
REGISTER_SCREEN(KinTabContentView, KinTabController);

}  // namespace Engine
