// Loads pictures and shapes from files.
#include "stage/assets/assets.h"
#include "stage/core/log.h"
#include "stage/screen/picture_header.h"
#include "stage/screen/texture.h"
#include "stage/screen/vector_picture.h"

namespace stage {

namespace {

const std::vector<std::string> PictureEndings{".png", ".jpg", ".jpeg", ".webp"};

// In pixels. Larger pictures stay packed while they aren't shown.
constexpr int LargestUnpacked = 150 * 150;

std::shared_ptr<Texture> ReadTexture(const AssetFile& file) {
    auto texture = std::make_shared<Texture>();
    const auto bytes = std::as_bytes(std::span(file.bytes));
    const PictureHeader header = ReadPictureHeader(bytes);
    const bool staysPacked = file.mayStayPacked || header.width * header.height > LargestUnpacked;
    if (staysPacked ? texture->DecodeWhenSeen(bytes, file.again) : texture->Decode(bytes)) {
        // Unpack the picture now: a picture that is loaded on its own is usually shown immediately.
        if (!file.mayStayPacked && !file.mayStayPackedIfLarge) texture->Prepare(file.screen);
        return texture;
    }
    LogError("[Stage][Picture] " + file.FileName() + " can't be read as an image; it is left out");
    return nullptr;
}

const AssetLoader loadTextures(TypeInfo::Of<Texture>(), PictureEndings, ReadTexture, AssetLoader::Runs::AnyThread);

const AssetLoader loadSprites(
    TypeInfo::Of<Sprite>(), PictureEndings,
    [](const AssetFile& file) -> std::shared_ptr<Asset> {
        const auto texture = ReadTexture(file);
        return texture ? std::make_shared<Sprite>(texture) : nullptr;
    },
    AssetLoader::Runs::AnyThread);

const AssetLoader loadShapes(TypeInfo::Of<Sprite>(), {".svg"}, [](const AssetFile& file) -> std::shared_ptr<Asset> {
    const auto shape = VectorPicture::Parse(file.bytes, {}, file.FileName());
    return shape ? std::make_shared<Sprite>(file.name, shape) : nullptr;
});

}  // namespace

STAGE_COMPILE(Sprite);

}  // namespace stage
