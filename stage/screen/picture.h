// Screenshots, with or without a window.
#pragma once

#include <filesystem>

#include "stage/screen/texture.h"

namespace stage {

// Returns the screen as a player would see it now.
Texture TakePicture();

// Saves the screen as a PNG file, and creates missing folders. If the file can't be written, logs an error and returns
// false.
bool SavePicture(const std::filesystem::path& path);

// Saves the screen as it looks at another size, such as that of a phone.
bool SavePicture(const std::filesystem::path& path, int width, int height);

}  // namespace stage
