// The whole screen of a saga: the road of a track, the row of all tracks, and the ways to the story and to the lobby.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class SagaMainScreenView;

class SagaMainScreenController final : public BaseViewController<SagaMainScreenView> {
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
};

}  // namespace Engine
