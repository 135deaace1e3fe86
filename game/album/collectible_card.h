// An album card on any screen: on its page, among doubles, in a chest, or among the choices of a wildcard. It updates
// itself when the number of the player's copies changes. The template is "album/GlobalCollectionCollectible".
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

// `Reward` shows the card as if the player had it. `Chest` also says whether it is new, and how many were found.
enum class GlobalCollectibleDisplayType { Normal, Reward, Chest };

// Lets the player go to the room in which a trophy is won. Shows `play`, or `disabledPlay` if the room is locked. Hides
// both if `roomId` is 0.
stage::Subscription OfferTrophyRoom(int roomId, ExtendedButton& play, ExtendedButton& disabledPlay);

class GlobalCollectionCollectibleView final : public BaseView<> {
public:
    void Show(AlbumCollectiblePtr collectible, GlobalCollectibleDisplayType type = GlobalCollectibleDisplayType::Normal,
        std::int64_t won = 1);

    const AlbumCollectiblePtr& Collectible() const { return _collectible; }
    const stage::Ref<ExtendedButton>& Button() const { return _button; }
    // Whether the card has the sign for cards that can't be sent. Cards of an event never have it.
    bool IsUnsendable() const { return _unsendable->IsActive(); }

private:
    void Refresh();
    void ShowTrophy();
    void ShowHours();

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _frame, _picture, _rarityStars;
    stage::Ref<stage::Text> _title;
    // The card's frames and the colours of its title, one for each rarity. The last frame and the last colour are for
    // cards that the player doesn't have.
    std::vector<std::shared_ptr<const stage::Sprite>> _frames;
    std::vector<stage::Color> _titleColors;
    std::vector<std::shared_ptr<const stage::Sprite>> _stars;
    stage::Ref<stage::Object> _duplicatesCounter, _newRibbon, _trophy, _unsendable, _nowTradable;
    stage::Ref<stage::Text> _duplicatesCounterText;
    stage::Ref<TimerText> _nowTradableTimer;
    // Shown instead of the image if the player doesn't have an event's trophy yet: a text that says how to win it, and
    // the button for going to its room.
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
