// The page where players choose their picture. It shows the pictures that they own, those for sale, and those for
// higher levels.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/player/profile_picture.h"
#include "game/shop/view/purchase_button.h"
#include "stage/screen/text.h"

namespace Engine {

struct GameContentProfilePicture;

// `facebook` is the player's picture in the social network, `guest` the empty place for it.
enum class CellState { normal, buy, locked, facebook, guest };
CellState StateOf(const GameContentProfilePicture& picture, int userLevel, bool isOwned);

struct PictureChoice {
    // Null for the picture in the social network.
    const GameContentProfilePicture* Picture = nullptr;
};

class PictureItemView final : public BaseView<const PictureChoice> {
public:
    // Updates what the player can do with this picture.
    void UpdateItem();
    CellState State() const { return _state; }
    // Empty for the picture in the social network.
    const std::string& PictureId() const;
    void SetSelected(bool isSelected) { _selected->SetActive(isSelected); }

    stage::Ref<stage::Button> _button;
    stage::Ref<Engine::ProfilePictureView> ProfilePicture;
    stage::Ref<PurchaseButtonView> _buyButton;

private:
    void OnDataInjected() override;

    stage::Ref<stage::Object> _selected, _fbGuest, _lockedBg;
    stage::Ref<stage::Text> _lockText;
    CellState _state = CellState::normal;

    STAGE_DESCRIBE(PictureItemView, (BaseView<const PictureChoice>), _button, ProfilePicture, _buyButton, _selected,
        _fbGuest, _lockedBg, _lockText)
};

class PictureItemController final : public BaseViewController<PictureItemView, const PictureChoice> {
public:
    // Raised when the player presses a picture that they can use, or the empty place for the one in the social network.
    stage::Event<> OnClick;
    // Raised when the player has bought the picture.
    stage::Event<> OnPurchased;

private:
    void OnViewLoaded() override;
};

class PickPictureView final : public SubView<> {
public:
    stage::Ref<stage::Button> _btnClose, _btnSet;
    // The cell from which the others are copied.
    stage::Ref<PictureItemView> _picture;

    STAGE_DESCRIBE(PickPictureView, (SubView<>), _btnClose, _btnSet, _picture)
};

class PickPictureController final : public BaseViewController<PickPictureView> {
public:
    // Raised when the player has chosen another picture. The id is empty for the one in the social network.
    stage::Event<const std::string&> OnPictureSet;
    stage::Event<> OnCancel;

    void Show(const std::string& pictureId);

private:
    void OnViewLoaded() override;
    void SelectPicture(const std::string& pictureId);

    std::string _initial, _selected;
    std::vector<std::shared_ptr<PictureItemController>> _pictureItems;
};

}  // namespace Engine
