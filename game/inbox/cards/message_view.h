// The look of a letter in the list. Each template has the parts that its letters need.
#pragma once

#include <optional>

#include "framework/engine.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/collections/generic_collectible.h"
#include "game/inbox/mail_message.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"
#include "stage/screen/text.h"

namespace Engine {

// Faces that lie half over each other, and the number of those that find no place.
class GiftSendersView final : public BaseView<> {
public:
    void Show(const Mailbox::List& senders, bool isShort);

private:
    std::vector<stage::Ref<ProfilePictureView>> _senderAvatars;
    stage::Ref<stage::Object> _fadeCounter;
    stage::Ref<stage::Text> _counter;
    STAGE_DESCRIBE(GiftSendersView, (BaseView<>), _senderAvatars, _fadeCounter, _counter)
};

class MessageView final : public BaseView<const MailMessage> {
public:
    // The words, and what the controller puts into them.
    void SetWords(const std::vector<std::string>& words);

    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<CollectibleView> _collectible;
    // Of the album.
    stage::Ref<stage::Image> _card;
    stage::Ref<GiftSendersView> _senders;
    // So many presents of this kind today, of so many.
    stage::Ref<stage::Text> _limit;
    stage::Ref<TimerText> _timer;
    stage::Ref<PackageView> _package;
    stage::Ref<ClaimButton> _collect;
    stage::Ref<ExtendedButton> _show, _dismiss, _block;
    // In place of the button, with the reason.
    stage::Ref<stage::Object> _lockGroup;
    stage::Ref<stage::Text> _lockLevelText;
    TextFormatter _lockLevel, _lockTier, _lockSagaLevel;

    // There is more room than before, or less.
    stage::Event<> OnResized;
    // On a phone held upright.
    bool IsShort() const { return GetRect()->Width() < 1000; }
    void OnRectResized() override;
    // Until the phone is turned.
    void KeepHeight();

private:
    stage::Ref<stage::Text> _titleMessage, _textMessage;
    TextFormatter _title, _description;
    // Left out of short rows.
    std::vector<stage::Ref<stage::Object>> _onlyWhereWide;
    std::optional<bool> _wasShort;

    STAGE_DESCRIBE(MessageView, (BaseView<const MailMessage>), _profilePictureView, _collectible, _card, _senders,
        _limit, _timer, _package, _collect, _show, _dismiss, _block, _lockGroup, _lockLevelText, _lockLevel, _lockTier,
        _lockSagaLevel, _titleMessage, _textMessage, _title, _description, _onlyWhereWide)
};

}  // namespace Engine
