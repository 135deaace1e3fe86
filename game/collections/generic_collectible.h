// Shows a collectible in the style of its collection: as an object, a ball, or a piece of a jigsaw.
//
//     // The template has a "collections/Collectible".
//     Create<GenericCollectibleController>(collectible, *View()->_collectible);
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/catalogue/collection.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class CollectibleView final : public BaseView<const GameContentCollectible> {
public:
    // Shows the collectible as a dark silhouette, for players who don't have it, or in its normal colours.
    void ShowSilhouette(bool isSilhouette);

    void OnRectResized() override { PutDown(); }

private:
    void OnDataInjected() override;
    void FindFloor(const stage::Sprite& picture);
    void PutDown();

    stage::Ref<stage::Image> _picture;
    // Whether the object stands at the bottom of its area. Otherwise it is centred.
    bool _stands = false;
    // The share of the image that is empty below the object.
    float _emptyBelow = 0;
    // The face of a ball, with its letter and number.
    stage::Ref<stage::Object> _face;
    stage::Ref<stage::Text> _letter, _number;
    bool _isBall = false;

    STAGE_DESCRIBE(
        CollectibleView, (BaseView<const GameContentCollectible>), _picture, _stands, _face, _letter, _number)
};

class GenericCollectibleController final : public BaseViewController<CollectibleView, const GameContentCollectible> {
    void OnViewLoaded() override {}
};

}  // namespace Engine
