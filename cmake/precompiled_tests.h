// The precompiled headers for tests.
#pragma once

#include "cmake/precompiled_screens.h"

#include <gtest/gtest.h>
