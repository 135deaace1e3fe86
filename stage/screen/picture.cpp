/*
 * Draws the current screen into a texture and saves it as a PNG. The layout phase is raised first,
 * so that the picture shows components in their final places. The version with a size changes the
 * surface for the duration of the picture and then restores it.
 */
#include "stage/screen/picture.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/painter.h"
#include "stage/screen/raster.h"
#include "stage/screen/surface.h"
#include "stage/system/files.h"

namespace stage {

Texture TakePicture() {
    Get<Loop>().At(Phase::Layout).Raise();
    Surface& surface = Get<Surface>();
    Texture picture(surface.Width(), surface.Height(), {0, 0, 0, 255});
    Painter& painter = Get<Painter>();
    // Paint twice: a graphic is only placed on whole pixels if it hasn't moved since it was last painted.
    painter.Paint();
    // The batches are valid only until the next Paint, so they are rasterized at once.
    Rasterize(painter.Paint(), picture);
    return picture;
}

bool SavePicture(const std::filesystem::path& path) {
    const auto png = TakePicture().EncodePng();
    return WriteFile(path, {reinterpret_cast<const char*>(png.data()), png.size()});
}

bool SavePicture(const std::filesystem::path& path, int width, int height) {
    Surface& surface = Get<Surface>();
    const int oldWidth = surface.Width(), oldHeight = surface.Height();
    // This has to come first, because TakePicture takes its size from the surface.
    surface.Resize(width, height);
    const bool isSaved = SavePicture(path);
    surface.Resize(oldWidth, oldHeight);
    return isSaved;
}

}  // namespace stage
