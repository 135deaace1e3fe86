#include "game/collections/generic_collectible.h"

#include "framework/ui/into_image.h"
#include "framework/ui/shown.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_data.h"

namespace Engine {

REGISTER_SCREEN(CollectibleView, GenericCollectibleController);

void CollectibleView::OnDataInjected() {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    // Nothing is there until its own picture is: the usual one would flash up.
    _picture->SetSprite(std::make_shared<const stage::Sprite>("", nullptr, stage::Rect()));
    collectibles->LoadCollectibleSprite(*Data(), [picture = _picture](const Result<stage::Sprite>& own) {
        if (!picture) return;
        if (own.HasData()) picture->SetSprite(own.SharedData());
        else ShowSoon(picture, "icons/collectible");
    });
    const auto* const collection = collectibles->TryGetCollectibleCollection(Data()->Id);
    const auto ball = collection ? BallOf(*collection, *Data()) : std::nullopt;
    _isBall = ball.has_value();
    SetShown(_face, _isBall);
    if (!ball) return;
    _letter->SetText(std::string(1, ball->Letter));
    _number->SetText(std::to_string(ball->Number));
}

void CollectibleView::ShowSilhouette(bool isSilhouette) {
    constexpr stage::Color Shade{0, 0, 0, 0.35f};
    _picture->SetColor(isSilhouette ? Shade : stage::Color{1, 1, 1, 1});
    SetShown(_face, _isBall && !isSilhouette);
}

}  // namespace Engine
