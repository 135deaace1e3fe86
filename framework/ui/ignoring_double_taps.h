// Makes a double tap count as one press. For buttons whose second press undoes the first, such as one that opens and
// closes a panel.
//
//     Keep(button->OnClick.Subscribe(IgnoringDoubleTaps([panel] { panel->SetActive(!panel->IsActive()); })));
#pragma once

#include <utility>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/double_tap.h"

namespace Foundation {

template <class TChange>
auto IgnoringDoubleTaps(TChange change) {
    return [change = std::move(change), last = -stage::DoubleTap::MaxInterval]() mutable {
        const double now = stage::Get<stage::Clock>().RealTime();
        if (now - last < stage::DoubleTap::MaxInterval) return;
        last = now;
        change();
    };
}

}  // namespace Foundation
