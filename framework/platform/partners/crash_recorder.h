// Records what the program was doing when it crashed, in a file for the next start.
#pragma once

#include <filesystem>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

// Makes the program write this file when it crashes. The file contains the last notes, and then the stack.
void StartCrashRecorder(const std::filesystem::path& file);
// Adds a text to the notes for the crash file, which keeps the last 64 KB. The text must already be redacted.
void NoteForCrash(std::string_view text);

}  // namespace Foundation
