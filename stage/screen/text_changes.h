#pragma once

#include "stage/core/event.h"

namespace stage {

class Text;

// Raised for each text in the scene whenever it is measured anew: when it is first seen, and after each change. Whoever
// listens changes nothing.
Event<const Text&>& OnTextMeasured();

}  // namespace stage
