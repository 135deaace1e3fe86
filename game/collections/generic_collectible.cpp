#include "game/collections/generic_collectible.h"

#include <algorithm>

#include "framework/ui/into_image.h"
#include "framework/ui/shown.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_data.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/theme.h"

namespace Engine {

REGISTER_SCREEN(CollectibleView, GenericCollectibleController);

namespace {

// Returns what share of the image is empty below the object. The object's shadow counts as empty.
float ShareBelow(const stage::Texture& picture) {
    constexpr std::uint8_t Solid = 200;
    const auto pixels = picture.Pixels();
    const auto lowest =
        std::find_if(pixels.rbegin(), pixels.rend(), [](stage::Pixel pixel) { return pixel.a > Solid; });
    return pixels.empty() ? 0 : static_cast<float>(lowest - pixels.rbegin()) / static_cast<float>(pixels.size());
}

}  // namespace

void CollectibleView::OnDataInjected() {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    const auto* const collection = collectibles->TryGetCollectibleCollection(Data()->Id);
    const auto ball = collection ? BallOf(*collection, *Data()) : std::nullopt;
    _isBall = ball.has_value();
    SetShown(_face, _isBall);
    if (ball) {
        _letter->SetText(std::string(1, ball->Letter));
        _number->SetText(std::to_string(ball->Number));
        return _picture->SetSprite(stage::Theme::Current().Shape(ball->Shape));
    }
    // Show nothing until the collectible's own image has loaded. Otherwise the template's generic icon would be visible
    // for a moment.
    _picture->SetSprite(std::make_shared<const stage::Sprite>("", nullptr, stage::Rect()));
    collectibles->LoadCollectibleSprite(
        *Data(), [self = stage::Ref<CollectibleView>(this)](const Result<stage::Sprite>& own) {
            if (!self) return;
            if (!own.HasData()) return ShowWhenLoaded(self->_picture, "icons/collectible");
            self->_picture->SetSprite(own.SharedData());
            if (self->_stands) self->FindFloor(*own.SharedData());
        });
}

void CollectibleView::FindFloor(const stage::Sprite& picture) {
    const auto share = std::make_shared<float>();
    stage::Get<stage::Loop>().InBackground(
        stage::InAnyCase([share, texture = picture.Texture()] { *share = ShareBelow(*texture->Content()); }),
        WhileAlive([this, share] {
            _emptyBelow = *share;
            PutDown();
        }));
}

void CollectibleView::PutDown() {
    if (!_stands) return;
    const stage::Vector2 room = GetRect()->Size();
    const float side = std::min(room.x, room.y);
    GetRect()->SetAnchoredPosition({0, (side - room.y) / 2 - _emptyBelow * side});
}

void CollectibleView::ShowSilhouette(bool isSilhouette) {
    constexpr stage::Color Shade{0, 0, 0, 0.35f};
    _picture->SetColor(isSilhouette ? Shade : stage::Color{1, 1, 1, 1});
    if (!_isBall) return;
    // If the player doesn't have this ball, hide its letter, but keep the number: it shows which ball is missing.
    SetShown(_letter, !isSilhouette);
    _number->SetColor(isSilhouette ? stage::Color{1, 1, 1, 0.6f} : _letter->GetColor());
}

}  // namespace Engine
