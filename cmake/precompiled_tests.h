// The same for tests of the game.
#pragma once

#include "cmake/precompiled_screens.h"

#include <gtest/gtest.h>
