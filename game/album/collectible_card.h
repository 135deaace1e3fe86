// A card of the album, wherever it is seen: on its page, among doubles, out of a chest, in a wildcard's fan. It follows
// the player's count by itself. Templates have a "album/Card".
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/album/global_collection_model.h"
#include "stage/core/event.h"
#include "stage/scene/object.h"

namespace Engine {

// Rewards are shown as if the player had them; those of a chest say whether they are new, and how many came.
enum class GlobalCollectibleDisplayType { Normal, Reward, Chest };

// The way to the room in which a trophy is won: one of the two buttons shows, the second while that room is locked.
// Neither for room 0.
stage::Subscription OfferTrophyRoom(int roomId, ExtendedButton& play, ExtendedButton& disabledPlay);

class GlobalCollectionCollectibleView final : public BaseView<> {
public:
    void Show(AlbumCollectiblePtr collectible, GlobalCollectibleDisplayType type = GlobalCollectibleDisplayType::Normal,
        std::int64_t won = 1);

    const AlbumCollectiblePtr& Collectible() const { return _collectible; }
    const stage::Ref<ExtendedButton>& Button() const { return _button; }
    // Whether it bears the mark of those that can't be sent. An event's card never does.
    bool IsUnsendable() const { return _unsendable->IsActive(); }

private:
    void Refresh();
    void ShowTrophy();
    void ShowHours();

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _frame, _picture, _rarityStars;
    stage::Ref<stage::Text> _title;
    // By rank; of frames and colours, the last one is for a card that he misses.
    std::vector<std::shared_ptr<const stage::Sprite>> _frames;
    std::vector<stage::Color> _titleColors;
    std::vector<std::shared_ptr<const stage::Sprite>> _stars;
    stage::Ref<stage::Object> _duplicatesCounter, _newRibbon, _trophy, _unsendable, _nowTradable;
    stage::Ref<stage::Text> _duplicatesCounterText;
    stage::Ref<TimerText> _nowTradableTimer;
    // In the picture's place on an event's missing trophy: how it is won, and the way there.
    stage::Ref<stage::Text> _descriptionText;
    stage::Ref<ExtendedButton> _playBtn, _disabledPlayBtn;

    AlbumCollectiblePtr _collectible;
    GlobalCollectibleDisplayType _type{};
    std::int64_t _won = 1;
    stage::Subscription _changes, _play;

    STAGE_DESCRIBE(GlobalCollectionCollectibleView, (BaseView<>), _button, _frame, _picture, _title, _frames,
        _titleColors, _rarityStars, _stars, _duplicatesCounter, _newRibbon, _trophy, _unsendable, _nowTradable,
        _duplicatesCounterText, _nowTradableTimer, _descriptionText, _playBtn, _disabledPlayBtn)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::GlobalCollectionCollectibleView);
}
