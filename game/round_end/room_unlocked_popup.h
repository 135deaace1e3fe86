// Tells the player that their new level has unlocked a room.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace stage {
class Image;
}

namespace Engine {

class RoomUnlockedPopupView;
struct GameContentRoom;

class RoomUnlockedPopupController final : public BasePopupController<RoomUnlockedPopupView, const GameContentRoom> {
public:
    std::string DefaultAssetName() const override { return "RoomUnlockedPopup"; }

private:
    void OnViewLoaded() override;
    void ShowDirections();
    void ShowPicture(const std::string& name, const stage::Ref<stage::Image>& image);
    void OnOkClicked();
};

}  // namespace Engine
