// Where players change how others see them. So far nobody can.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace Engine {

class EditProfileFeature final : public BaseFeature {
public:
    // With the id of the new picture.
    stage::Event<const std::string&> OnAvatarChanged;
};

}  // namespace Engine
