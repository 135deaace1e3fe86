#include "stage/screen/picture.h"

#include <fstream>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/painter.h"
#include "stage/screen/raster.h"
#include "stage/screen/surface.h"

namespace stage {

Texture TakePicture() {
    Get<Loop>().At(Phase::Layout).Raise();
    Surface& surface = Get<Surface>();
    Texture picture(surface.Width(), surface.Height(), {0, 0, 0, 255});
    Painter& painter = Get<Painter>();
    // The first look tells what stands still and can be drawn on whole pixels.
    painter.Paint();
    Rasterize(painter.Paint(), picture);
    return picture;
}

bool SavePicture(const std::filesystem::path& path) {
    const auto file = TakePicture().EncodePng();
    std::error_code none;
    std::filesystem::create_directories(path.parent_path(), none);
    std::ofstream stream(path, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
    if (stream && !file.empty()) return true;
    LogError("[Stage][Picture] " + path.string() + " cannot be written");
    return false;
}

bool SavePicture(const std::filesystem::path& path, int width, int height) {
    Surface& surface = Get<Surface>();
    const int oldWidth = surface.Width(), oldHeight = surface.Height();
    surface.Resize(width, height);
    const bool isSaved = SavePicture(path);
    surface.Resize(oldWidth, oldHeight);
    return isSaved;
}

}  // namespace stage
