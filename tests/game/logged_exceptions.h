// The game logs an exception in a callback and goes on, so a test might not notice it. Therefore each test fails if an
// exception was logged, unless it allows that.
#pragma once

#include <string>

namespace Engine {

// Allows exceptions that contain this text, until the current test ends.
void AllowLoggedException(std::string text);

}  // namespace Engine
