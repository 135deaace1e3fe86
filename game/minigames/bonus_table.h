// Shows the prize for one bonus token, for two bonus tokens, and so on.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/rows/package_view.h"

namespace Engine {

class BonusTableView final : public SubView<> {
public:
    std::vector<stage::Ref<PackageView>> _prizes;
    STAGE_DESCRIBE(BonusTableView, (SubView<>), _prizes)
};

class BonusTableViewController final : public BaseViewController<BonusTableView> {
    void OnViewLoaded() override;
};

}  // namespace Engine
