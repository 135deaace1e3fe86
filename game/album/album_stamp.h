// A collection as a stamp in the album: its image, progress and prize. The template is "album/AlbumStamp".
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/album/global_collection_model.h"

namespace Engine {

class GlobalCollectionIconView final : public BaseView<> {
public:
    void Show(AlbumCollectionPtr collection);
    // Updates the stamp. Call this when the player's cards or level have changed.
    void Refresh();
    // Shows full progress. The album may have been emptied since the player completed the collection.
    void ShowAllCards();

    const AlbumCollectionPtr& Collection() const { return _collection; }
    const stage::Ref<ExtendedButton>& Button() const { return _button; }

private:
    void ShowHours();

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _frame, _icon;
    stage::Ref<stage::Text> _title, _creditsText, _megaTokensAmount, _unlockLevelText, _notificationText;
    stage::Ref<ImageProgressView> _progress;
    stage::Ref<stage::Object> _credits, _megaTokens, _lock, _complete, _notification, _nowTradable;
    stage::Ref<TimerText> _nowTradableTimer;
    // Shown instead of the title on the stamp of an event.
    stage::Ref<TimerText> _eventTimer;
    // The frames of stamps. Neighbouring stamps have different ones, and the last is for collections that are locked.
    std::vector<std::shared_ptr<const stage::Sprite>> _frames;

    AlbumCollectionPtr _collection;

    STAGE_DESCRIBE(GlobalCollectionIconView, (BaseView<>), _button, _frame, _icon, _title, _creditsText,
        _unlockLevelText, _notificationText, _progress, _credits, _lock, _complete, _notification, _nowTradable,
        _nowTradableTimer, _eventTimer, _megaTokens, _megaTokensAmount, _frames)
};

}  // namespace Engine
