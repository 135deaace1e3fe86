// Makes sure that the player can close every popup, even one whose template is missing.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// If the popup's template is missing, makes the cross of the plain popup that replaces it close the popup.
void WirePlainCloseButton(const PopupViewBase& view);

// Whether a press beside the popup has to close it, whatever its options say, because its template or that of its cross
// is missing. False if the back key may not close the popup, and the plain popup that replaces it shows a button: then
// the player has to press that.
bool MayLackCloseButton(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
