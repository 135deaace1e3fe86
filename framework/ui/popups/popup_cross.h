// Makes sure that the player can close every popup, even one whose template is missing.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// If the popup's template is missing, makes the cross of the plain popup that replaces it close the popup.
void WirePlainCross(const PopupViewBase& view);

// Whether the player may have no other way to close the popup, because its template or that of its cross is missing. A
// press beside such a popup closes it, whatever its options say. The exception is a popup without its template that the
// back key may not close: if it shows a button, that has to be pressed.
bool HasLostItsWayOut(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
