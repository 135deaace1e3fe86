// A collectible on the screen, as its collection draws it: a thing, a ball, a piece of a jigsaw.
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
    // What the player doesn't have shows its outline only.
    void ShowSilhouette(bool isSilhouette);

    void OnRectResized() override { PutDown(); }

private:
    void OnDataInjected() override;
    void FindFloor(const stage::Sprite& picture);
    void PutDown();

    stage::Ref<stage::Image> _picture;
    // On the lower edge of its place, instead of in its middle.
    bool _stands = false;
    // The share of its picture that is empty below it.
    float _emptyBelow = 0;
    // Of a ball.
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
