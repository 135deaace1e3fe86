// Makes sure that the player can close every popup, even one whose template is missing.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// Makes the cross of a plain popup close it. A plain popup replaces one whose template is missing. Does nothing for
// other popups.
void WirePlainCloseButton(const PopupViewBase& view);

// Whether the popup may have no close button, because its own template or that of the button is missing. A press beside
// the popup then closes it, whatever its options say. False for a plain popup that ignores the back key but shows
// another button: the player has to press that button.
bool MayLackCloseButton(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
