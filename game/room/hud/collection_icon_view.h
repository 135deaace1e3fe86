/*
 * Shows how much of a set of collectibles the player has, and which set it is. Show writes
 * everything from the given tier and the view doesn't keep the tier, so call Show again after each
 * change.
 */
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/shown.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/collections/collectible_item_feature.h"
#include "stage/screen/text.h"

namespace Engine {

class RoomCollectionProgressIconView final : public BaseView<> {
public:
    void Show(const CollectionTier& tier, bool showsTier) {
        // With 3 of 12 and the default separator, this gives "3/12". Both texts are optional: a
        // layout may leave out either one.
        if (_totalCollectibles)
            _totalCollectibles->SetText(std::to_string(tier.Achieved) + _separator + std::to_string(tier.Total));
        // Clears the text if no tier is shown, so that the number of an earlier set doesn't stay.
        if (_tier) _tier->SetText(showsTier ? "Set " + std::to_string(tier.Tier) : "");
        SetShown(_withoutTier, !showsTier);
    }
    const stage::Ref<ExtendedButton>& PuzzleButton() const { return _puzzleButton; }

private:
    stage::Ref<stage::Text> _totalCollectibles, _tier;
    // Shown instead of the number of the set, if there is no number to show.
    stage::Ref<stage::Object> _withoutTier;
    stage::Ref<ExtendedButton> _puzzleButton;
    std::string _separator = "/";
    STAGE_DESCRIBE(RoomCollectionProgressIconView, (BaseView<>), _totalCollectibles, _tier, _withoutTier, _puzzleButton,
        _separator)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::RoomCollectionProgressIconView);

}  // namespace stage
