// The way out of a popup, also of one whose files are lost.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// The cross of a plain popup closes it, as that of its own template would have.
void WirePlainCross(const PopupViewBase& view);

// The template of its cross is missing, and the stand-in may lie anywhere. Or its own template is, unless the back key
// may not close it either and it shows a button. A press beside such a popup closes it, whatever its options say.
bool HasLostItsWayOut(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
