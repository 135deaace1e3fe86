// Makes sure that the player can close every popup, even one whose template is missing.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// Makes the cross of a plain popup close it. A plain popup replaces one whose template is missing. Does nothing for
// other popups.
void WirePlainCloseButton(const PopupViewBase& view);

// Whether the popup may have no close button, because the template of the popup or of the button is missing. The player
// can then close the popup by pressing beside it, even if its options forbid that. Returns false for a plain popup that
// ignores the back key but has another button: the player has to press that button.
bool MayLackCloseButton(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
