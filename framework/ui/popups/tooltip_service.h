#pragma once

#include "framework/core/base_service.h"
#include "framework/states/fsm.h"

namespace Foundation {

// Gives tooltips access to the application's states. No tooltip uses it.
class TooltipService final : public BaseService<> {
public:
    const std::shared_ptr<ClientFSM>& Fsm() const { return _clientFsm; }

private:
    void Initialize() override { _clientFsm = GetService<ClientFSM>(); }
    void OnDispose() override { _clientFsm.reset(); }

    std::shared_ptr<ClientFSM> _clientFsm;
};

}  // namespace Foundation
