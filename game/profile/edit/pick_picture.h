// All balls that the player may be: his own, those for sale, and those for later.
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

// `facebook` and `guest` stand for his picture in the social network, and for the place where it would be.
enum class CellState { normal, buy, locked, facebook, guest };
CellState StateOf(const GameContentProfilePicture& picture, int userLevel, bool isOwned);

struct PictureChoice {
    // Nothing for the social network's.
    const GameContentProfilePicture* Picture = nullptr;
};

class PictureItemView final : public BaseView<const PictureChoice> {
public:
    // What he may do with it now.
    void UpdateItem();
    CellState State() const { return _state; }
    // Empty for the social network's.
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
    // The player has chosen it, and may.
    stage::Event<> OnClick;
    // And is his now.
    stage::Event<> OnPurchased;

private:
    void OnViewLoaded() override;
};

class PickPictureView final : public SubView<> {
public:
    stage::Ref<stage::Button> _btnClose, _btnSet;
    // The first cell. The others are copies of it.
    stage::Ref<PictureItemView> _picture;

    STAGE_DESCRIBE(PickPictureView, (SubView<>), _btnClose, _btnSet, _picture)
};

class PickPictureController final : public BaseViewController<PickPictureView> {
public:
    // Another one than he had. Empty for the social network's.
    stage::Event<const std::string&> OnPictureSet;
    stage::Event<> OnCancel;

    void Show(const std::string& pictureId);

private:
    void OnViewLoaded() override;
    void SelectPicture(const std::string& pictureId);

    std::string _former, _selected;
    std::vector<std::shared_ptr<PictureItemController>> _pictureItems;
};

}  // namespace Engine
