// Numbers on the badges of buttons, such as the letters in the inbox. Several features may add to the same button's
// number: the badge shows the sum.
//
//     GetFeature<ButtonCounts>()->Set(BingoActions::ShowInbox, *this, GetInboxMessagesCount());
#pragma once

#include <cstdint>
#include <map>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace Engine {

enum class BingoActions;

class ButtonCounts final : public BaseFeature {
public:
    stage::Event<BingoActions> OnChanged;

    void Set(BingoActions button, const BaseFeature& owner, std::int64_t count) {
        std::int64_t& shown = _counts[button][&owner];
        if (std::exchange(shown, count) != count) OnChanged.Raise(button);
    }
    std::int64_t Get(BingoActions button) const {
        std::int64_t sum = 0;
        if (const auto counts = _counts.find(button); counts != _counts.end())
            for (const auto& [owner, count] : counts->second) sum += count;
        return sum;
    }

private:
    std::map<BingoActions, std::map<const BaseFeature*, std::int64_t>> _counts;
};

}  // namespace Engine
