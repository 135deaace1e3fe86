// Makes the cells of a grid as wide as their container.
#pragma once

#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "stage/widgets/layout.h"

namespace Foundation {

class CellSizeAdjusterView final : public SubView<> {
public:
    void CorrectSize();
    void OnRectResized() override { CorrectSize(); }

private:
    stage::Ref<stage::RectTransform> _friendsContent;
    stage::Ref<stage::GridLayout> _gridLayoutGroup;
    STAGE_DESCRIBE(CellSizeAdjusterView, (SubView<>), _friendsContent, _gridLayoutGroup)
};

}  // namespace Foundation
