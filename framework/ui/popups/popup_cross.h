// The way out of a popup, also of one whose files are lost.
#pragma once

namespace Foundation {

class PopupViewBase;
struct PopupOptions;

// The cross of a plain popup closes it, as that of its own template would have.
void WirePlainCross(const PopupViewBase& view);

// Its cross is a stand-in, which may lie anywhere. Or all of it is one, and doesn't insist on an answer that it has a
// button for.
bool HasLostItsWayOut(const PopupViewBase& view, const PopupOptions& options);

}  // namespace Foundation
