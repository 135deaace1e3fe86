#pragma once

#include "stage/core/event.h"

namespace stage {

class Text;

// Raised for each text in the scene when it is measured: when it is first seen, and after each change. Handlers must
// not change anything.
Event<const Text&>& OnTextMeasured();

}  // namespace stage
