/*
 * Fits the cells to the container's width inside the grid's padding, once the view has loaded and
 * after each resize.
 */
#include "framework/ui/lists/cell_size_adjuster.h"

namespace Foundation {

class CellSizeAdjusterController final : public BaseViewController<CellSizeAdjusterView> {
    void OnViewLoaded() override { View()->CorrectSize(); }
};
REGISTER_SCREEN(CellSizeAdjusterView, CellSizeAdjusterController);

void CellSizeAdjusterView::CorrectSize() {
    if (!_friendsContent || !_gridLayoutGroup) return;
    const stage::Padding padding = _gridLayoutGroup->GetPadding();
    // A container 300.7 wide with 10 of padding on both sides gives 280.
    const float width = std::floor(_friendsContent->Width()) - padding.Along(stage::Axis::Horizontal);
    _gridLayoutGroup->SetCellSize({width, _gridLayoutGroup->CellSize().y});
}

}  // namespace Foundation
