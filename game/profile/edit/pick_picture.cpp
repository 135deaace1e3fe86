/*
 * Shows the profile pictures and lets the player choose or buy one. The cells are built once, when
 * the page loads, and the state of a cell decides whether a press selects it, starts a purchase or
 * does nothing. Cells report presses and completed purchases to the page, which remembers the
 * selected id and marks the cell that has it. The choice is passed on through OnPictureSet when
 * the player presses the set button.
 */
#include "game/profile/edit/pick_picture.h"

#include <algorithm>

#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/profile.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_by_id.h"
#include "game/inventory/pending_reward.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

REGISTER_SCREEN(PictureItemView, PictureItemController);
REGISTER_SCREEN(PickPictureView, PickPictureController);

namespace {

// The cast gives null if the inventory has no feature of this type for pictures. The picture then
// counts as not owned.
bool IsOwned(const InventoryBingoService& inventory, const std::string& pictureId) {
    const auto pictures =
        std::dynamic_pointer_cast<AvatarPictureFeature>(inventory.GetItemFeature(ItemType::ProfilePicture));
    return pictures && pictures->IsPicturePresent(pictureId);
}

}  // namespace

// The level is checked first, so a picture that the player owns is still locked below its level.
// With an UnlockLevel of 10, level 9 gives `locked` and level 10 goes on to the second check. A
// picture without a shop pack needs no purchase and is `normal` even if it isn't owned.
CellState StateOf(const GameContentProfilePicture& picture, int userLevel, bool isOwned) {
    if (userLevel < picture.UnlockLevel) return CellState::locked;
    return isOwned || picture.ShopPack.empty() ? CellState::normal : CellState::buy;
}

const std::string& PictureItemView::PictureId() const {
    // The method returns a reference, so the empty id needs an object that outlives the call.
    static const std::string none;
    return Data()->Picture ? Data()->Picture->Id : none;
}

void PictureItemView::OnDataInjected() {
    const std::string& fbuid = GetFeature<UserStateFeature>()->UserStateBefore().base_info().fbuid();
    if (Data()->Picture) ProfilePicture->Show({.PictureId = PictureId()});
    else ProfilePicture->Show({.Fbuid = fbuid});
    // The button gets its pack whatever the state of the cell, because UpdateItem only shows or
    // hides it. Without a picture or a matching pack, nothing is injected.
    if (const auto* const pack =
            Data()->Picture ? GetFeature<GameContentFeature>()->TryGetShopPackById(Data()->Picture->ShopPack) : nullptr)
        _buyButton->InjectShopPack(*pack);
    UpdateItem();
}

// Works out the state afresh from the player's level and inventory, then switches the parts of the
// cell to match. It runs when the data arrives and again after a purchase, which turns `buy` into
// `normal`.
void PictureItemView::UpdateItem() {
    if (Data()->Picture)
        _state = StateOf(*Data()->Picture, GetFeature<UserLevelFeature>()->Userlevel(),
            IsOwned(*GetService<InventoryBingoService>(), PictureId()));
    else
        _state = GetFeature<UserStateFeature>()->UserStateBefore().base_info().fbuid().empty() ? CellState::guest
                                                                                               : CellState::facebook;
    _fbGuest->SetActive(_state == CellState::guest);
    ProfilePicture->GetObject().SetActive(_state != CellState::guest);
    _lockedBg->SetActive(_state == CellState::locked);
    _buyButton->GetObject().SetActive(_state == CellState::buy);
    // Picture can't be null here: `locked` comes from StateOf alone, which is called just for
    // cells with a picture.
    if (_state == CellState::locked) _lockText->SetText("Level " + std::to_string(Data()->Picture->UnlockLevel));
}

void PictureItemController::OnViewLoaded() {
    // Locked cells ignore the press. The empty place for the social network's picture does raise
    // OnClick, with an empty id.
    Keep(View()->_button->OnClick.Subscribe([this] {
        // A press anywhere on a picture that is for sale counts as a press on its price.
        if (View()->State() == CellState::buy) View()->_buyButton->Button->OnSubmit();
        else if (View()->State() != CellState::locked) OnClick.Raise();
    }));
    Keep(View()->_buyButton->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
        if (result.Failed()) return;
        // Show no parcel, because the player sees the picture here.
        result.TakeReward()->Deposit();
        const auto inventory = GetService<InventoryBingoService>();
        // Add the picture itself if the server has listed only the items that are sold together with it.
        if (!IsOwned(*inventory, View()->PictureId())) {
            pellavo::Items picture;
            AddEntry(picture, ItemType::ProfilePicture, 1, View()->PictureId());
            inventory->Deposit(picture);
        }
        // This has to follow the deposits, because the state depends on what the inventory holds.
        // OnPurchased comes last, so the page selects a cell that is already up to date.
        View()->UpdateItem();
        OnPurchased.Raise();
    }));
}

void PickPictureController::OnViewLoaded() {
    View()->GetObject().Hide();
    Keep(View()->_btnSet->OnClick.Subscribe([this] {
        View()->GetObject().Hide();
        OnPictureSet.Raise(_selected);
    }));
    Keep(View()->_btnClose->OnClick.Subscribe([this] {
        View()->GetObject().Hide();
        OnCancel.Raise();
    }));

    // Pictures that can't be bought are listed only if the player owns them at this moment. Those
    // for higher levels are listed too, and their cells show as locked.
    std::vector<PictureChoice> choices;
    for (const auto& [id, picture] : GetFeature<GameContentFeature>()->GetGameContentModel().ProfilePictures)
        if (picture->Purchasable || IsOwned(*GetService<InventoryBingoService>(), picture->Id))
            choices.push_back({picture});
    // Sorts in descending order: a picture with DisplayOrderId 20 comes before one with 10.
    std::ranges::stable_sort(
        choices, std::greater(), [](const auto& choice) { return choice.Picture->DisplayOrderId; });
    // Added after the sort, because its Picture is null and the sort reads DisplayOrderId through
    // that pointer.
    choices.insert(choices.begin(), PictureChoice());

    PictureItemView& first = *View()->_picture;
    // The cell in the layout serves just as a pattern and stays hidden. Its copies are shown one
    // by one in the loop below.
    first.GetObject().Hide();
    _pictureItems = Populate<PictureItemController>(first, *first.GetObject().Parent(), choices);
    for (const auto& item : _pictureItems) {
        item->View()->GetObject().Show();
        // The item's own events store this function, so a shared pointer in it would make the item
        // keep itself alive. A purchase selects the picture just as a press does.
        const auto select = [this, weak = std::weak_ptr(item)] { SelectPicture(weak.lock()->View()->PictureId()); };
        Keep(item->OnClick.Subscribe(select));
        Keep(item->OnPurchased.Subscribe(select));
    }
}

// The initial id has to be stored before SelectPicture, which compares with it to decide whether
// the set button can be pressed.
void PickPictureController::Show(const std::string& pictureId) {
    _initial = pictureId;
    View()->GetObject().Show();
    SelectPicture(pictureId);
}

void PickPictureController::SelectPicture(const std::string& pictureId) {
    _selected = pictureId;
    View()->_btnSet->SetInteractable(pictureId != _initial);
    for (const auto& item : _pictureItems) {
        PictureItemView& ball = *item->View();
        // The empty place has the same empty id as the social network's picture. Without the check
        // of the state, it would be marked as chosen for a player who has no picture at all.
        ball.SetSelected(ball.PictureId() == pictureId && ball.State() != CellState::guest);
    }
}

}  // namespace Engine
