// Precompiled headers for sources that use features and screens: those for messages, and what nine out of ten of these
// sources include anyway.
#pragma once

#include "cmake/precompiled_messages.h"

#include "framework/core/base_feature.h"
#include "framework/core/operations_queue.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/motion/tween.h"
