// A player's face. So far everybody has that of a ball, in a colour that goes with his picture's name.
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/screen/image.h"

namespace Engine {

class ProfilePictureView final : public BaseView<> {
public:
    // The picture by this id, or, without one, that of the social network's user.
    void Show(const std::string& profilePictureId, const std::string& fbuid);

private:
    stage::Ref<stage::Image> _picture;
    std::vector<std::shared_ptr<const stage::Sprite>> _balls;

    STAGE_DESCRIBE(ProfilePictureView, (BaseView<>), _picture, _balls)
};

class ProfilePictureController final : public BaseViewController<ProfilePictureView> {
public:
    void Init(std::string profilePictureId, std::string fbuid);

private:
    void OnViewLoaded() override;

    std::string _profilePictureId, _fbuid;
};

}  // namespace Engine
