#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/collections/collectible_item_feature.h"
#include "stage/screen/text.h"

namespace Engine {

class RoomCollectionProgressIconView final : public BaseView<> {
public:
    void Show(const CollectionTier& tier, bool showsTier) {
        if (_totalCollectibles)
            _totalCollectibles->SetText(std::to_string(tier.Achieved) + _separator + std::to_string(tier.Total));
        if (_tier) _tier->SetText(showsTier ? std::to_string(tier.Tier) : "");
    }
    const stage::Ref<ExtendedButton>& PuzzleButton() const { return _puzzleButton; }

private:
    stage::Ref<stage::Text> _totalCollectibles, _tier;
    stage::Ref<ExtendedButton> _puzzleButton;
    std::string _separator = "/";
    STAGE_DESCRIBE(RoomCollectionProgressIconView, (BaseView<>), _totalCollectibles, _tier, _puzzleButton, _separator)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::RoomCollectionProgressIconView);

}  // namespace stage
