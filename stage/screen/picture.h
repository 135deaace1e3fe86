// Pictures of the screen, with and without a window.
#pragma once

#include <filesystem>

#include "stage/screen/texture.h"

namespace stage {

// The screen as a player would see it now.
Texture TakePicture();

// A PNG file; its folder is made. False, and a line in the log, when it cannot be written.
bool SavePicture(const std::filesystem::path& path);

// At another size: a phone's, a tablet's. The screen is laid out for it, drawn, and put back.
bool SavePicture(const std::filesystem::path& path, int width, int height);

}  // namespace stage
