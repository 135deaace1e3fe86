#pragma once

#include "stage/core/event.h"

namespace stage {

class Text;

// Raised when a text in the scene is measured for the first time, and again after its words or its font have changed.
// Handlers must not change anything.
Event<const Text&>& OnTextMeasured();

}  // namespace stage
