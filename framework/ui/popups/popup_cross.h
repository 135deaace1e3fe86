// The way out of a popup, also of one whose files are lost.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// The cross of a plain popup closes it, as that of its own template would have.
void WirePlainCross(const PopupViewBase& view);

// Then a press beside it closes it. So it is when only a stand-in is left of its cross, which may lie anywhere. When
// only one is left of the whole popup: if the back key closes it as well, or it shows no button.
bool HasLostItsWayOut(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
