// What the program was doing when it died, in a file that the next start finds.
#pragma once

#include <filesystem>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

// From now on a crash writes the file: the last notes, then where the program was.
void StartCrashRecorder(const std::filesystem::path& file);
// Keeps the last 64 KB. They were redacted before they came here.
void NoteForCrash(std::string_view text);

}  // namespace Foundation
