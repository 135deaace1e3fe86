// Lets the player close a popup even if its template, or the template of its close button, is missing.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// Makes the close button of a plain popup work. A plain popup replaces one whose template is missing. Does nothing for
// other popups.
void WirePlainCloseButton(const PopupViewBase& view);

// Whether a missing template may have left the popup without a proper close button. The player can then close the popup
// by pressing beside it, even if its options forbid that.
bool MayLackCloseButton(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
